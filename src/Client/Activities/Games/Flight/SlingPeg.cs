namespace Nuvra.Activities.Flight;

/// <summary>A strap: it holds, flickers, or is gone for a moment.</summary>
public class SlingPeg : Component
{
    [Bind("Sprite")] private SceneObject m_normal = null!;
    [Bind("SpriteLit")] private SceneObject m_lit = null!;
    [Bind("SpriteDark")] private SceneObject m_dark = null!;
    private float m_blinkSpeed;
    private float m_blinkStartTime;

    /// <summary>When it comes back; -1 if it is there.</summary>
    private float m_turnBackAt = -1;

    [Bind(".")] public Collider Collider { get; private set; } = null!;

    public bool IsBlinking => m_blinkSpeed > 0;
    public bool IsDark => m_dark.Active;

    public void TurnNormal()
    {
        Rest();
        Show(m_normal);
    }

    public void TurnLight()
    {
        Rest();
        Show(m_lit);
    }

    /// <param name="turnBackIn">Seconds; 0 for never.</param>
    public void TurnDark(float turnBackIn)
    {
        Rest();
        if (turnBackIn > 0)
            m_turnBackAt = App.Clock.Time + turnBackIn;
        Show(m_dark);
    }

    /// <param name="speed">Seconds for each look.</param>
    public void StartBlinking(float speed)
    {
        Show(m_lit);
        m_blinkSpeed = speed;
        m_blinkStartTime = App.Clock.Time;
    }

    protected override void OnFrameStep()
    {
        if (IsBlinking)
            Show((int)((App.Clock.Time - m_blinkStartTime) / m_blinkSpeed) % 2 == 0 ? m_lit : m_normal);
        if (m_turnBackAt > 0 && App.Clock.Time >= m_turnBackAt)
            TurnNormal();
    }

    private void Rest()
    {
        m_blinkSpeed = 0;
        m_turnBackAt = -1;
    }

    private void Show(SceneObject look)
    {
        m_normal.Active = look == m_normal;
        m_lit.Active = look == m_lit;
        m_dark.Active = look == m_dark;
        Collider.Enabled = look != m_dark;
    }
}

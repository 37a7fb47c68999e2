namespace Nuvra.Activities.Diner;

/// <summary>Points, napkins, the guest with the patience that is left, and the way out.</summary>
public abstract class CounterScreen : MenuScreen
{
    [Bind("ScoreLabel")] private CountingNumber m_score = null!;
    [Bind("Strikes")] private SceneObject m_strikes = null!;
    [Bind("PatienceBar")] private ProgressBar m_patience = null!;
    [Bind("PatienceBar/Fill")] private SpriteWidget m_patienceFill = null!;
    [Bind("Moments")] private Moments m_moments = null!;
    [Bind("Banner")] private Banner m_banner = null!;
    [Bind("/")] private CounterActivity m_activity = null!;

    /// <summary>The text that says why it is over.</summary>
    [Field] private string m_lastWords = "";

    [Bind("Customer")] public CounterCustomer Customer { get; private set; } = null!;

    protected override void OnButtonClicked(string name)
    {
        if (name.EndsWith("ExitButton", StringComparison.Ordinal))
            m_activity.Abort();
    }

    public void Reset()
    {
        m_moments.Clear();
        m_banner.Clear();
        m_score.Set(0);
        foreach (var marker in m_strikes.Children)
            marker.Active = true;
    }

    /// <param name="points">What came last.</param>
    public void SetScore(int score, int points)
    {
        m_score.Value = score;
        m_moments.Play("Points", text: $"+{points}");
    }

    /// <summary>Each guest who waits too long eats a napkin.</summary>
    public void SetStrikes(int strikes)
    {
        for (var i = 0; i < strikes; i++)
            m_strikes.Children[i].Active = false;
        if (strikes == m_strikes.Children.Count)
            m_banner.Show(StringManager.Format(m_lastWords));
    }

    /// <param name="left">0 to 1.</param>
    public void ShowPatience(float left, Color color)
    {
        m_patience.Value = left;
        m_patienceFill.Color = color;
    }
}

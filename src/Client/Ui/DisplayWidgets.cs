using System.Numerics;

namespace Nuvra.Client.Ui;

/// <summary>Turns an icon while something loads.</summary>
public class SpinnerWidget : Component
{
    public enum State
    {
        Stop = 0,
        Play = 1,
    }

    private const float DEGREES_PER_SECOND = -180;

    private Label? m_loadingLabel;
    private SpriteWidget? m_pivotIcon;
    private SpriteWidget? m_spinningIcon;
    private State m_state;

    public void Init(string text)
    {
        Binding.BindComponent(this, ref m_loadingLabel, "LoadingLabel");
        Binding.BindComponent(this, ref m_pivotIcon, "PivotIcon");
        Binding.BindComponent(this, ref m_spinningIcon, "SpinningIcon");
        m_loadingLabel!.Text = text;
    }

    public void Spin() => SetState(State.Play);

    public void Stop() => SetState(State.Stop);

    public void SetState(State state)
    {
        m_state = state;
        foreach (var part in new Component?[] { m_loadingLabel, m_pivotIcon, m_spinningIcon })
            if (part != null)
                part.Object.Active = state == State.Play;
    }

    /// <summary>Offered by callers that have a picture at hand; the spinner shows only itself.</summary>
    public void SetTexture(Texture? texture) => _ = texture;

    protected override void OnLateStep()
    {
        if (m_state == State.Play)
            m_spinningIcon?.Object.Turn(new Vector3(0, 0, DEGREES_PER_SECOND * App.Clock.Delta));
    }
}

/// <summary>Turns its picture by a tween while something loads.</summary>
public class RotatingLoader : Component
{
    public enum State
    {
        Initializing = 0,
        Playing = 1,
        Paused = 2,
    }

    [Field] private bool m_autoStart;
    private TweenRotation? m_rotator;
    private State m_state;
    private float m_speed;
    private bool m_initialized;

    public State state => m_state;

    /// <param name="speed">Seconds for one round.</param>
    /// <param name="autoStart">Turns at once.</param>
    public void Init(float speed, bool autoStart)
    {
        if (!m_initialized)
            Binding.BindComponent(this, ref m_rotator, "Rotator");
        m_speed = speed;
        SetState(autoStart ? State.Playing : State.Paused);
        m_initialized = true;
    }

    public void Play() => SetState(State.Playing);

    public void Pause() => SetState(State.Paused);

    public void SetState(State state)
    {
        if (m_rotator == null)
            return;
        m_rotator.Duration = state == State.Playing ? m_speed : 0;
        if (state == State.Playing)
            m_rotator.PlayForward();
        m_state = state;
    }

    protected override void OnStarted()
    {
        if (m_autoStart)
            Init(1, true);
    }

    protected override void OnEnabled()
    {
        if (m_autoStart)
            SetState(State.Playing);
    }

    protected override void OnDisabled() => SetState(State.Paused);
}

/// <summary>A white flash over everything, as of a camera.</summary>
public class Flash : Component
{
    public enum State
    {
        Stop = 0,
        Play = 1,
    }

    private const float FLASH_BLINK_DURATION = 1.5f;

    private SpriteWidget? m_flash;
    private State m_state;
    private float m_flashTimer;
    private float m_flashDurationLimit = FLASH_BLINK_DURATION;

    protected override void OnStarted()
    {
        Binding.BindComponent(this, ref m_flash, "Flash");
        SetState(m_state);
    }

    public void Play(float duration)
    {
        m_flashDurationLimit = duration;
        SetState(State.Play);
    }

    public void SetState(State state)
    {
        m_state = state;
        m_flashTimer = 0;
        SetAlpha(state == State.Play ? 1 : 0);
    }

    protected override void OnLateStep()
    {
        m_flashTimer += App.Clock.RealDelta;
        if (m_state != State.Play)
            return;
        SetAlpha(Easing.Apply(1, 0, m_flashTimer, m_flashDurationLimit, EasingType.OUT_CUBIC));
        if (m_flashTimer >= m_flashDurationLimit)
            SetState(State.Stop);
    }

    private void SetAlpha(float alpha)
    {
        if (m_flash != null)
            m_flash.Color = m_flash.Color.WithAlpha(alpha);
    }
}

/// <summary>Turns a row round for those who read from right to left: what stands at its left goes to its right, and a grid or a progress bar fills from there.</summary>
public class ReadingDirection : Component
{
    /// <summary>1 for those who read to the right, -1 to the left.</summary>
    public static int Sign => Game.instance?.GetLocale() == "he_IL" ? -1 : 1;

    protected override void OnCreated()
    {
        if (Sign > 0)
            return;
        if (Object.Get<Grid>() is { } grid)
            grid.Cell = grid.Cell with { X = -grid.Cell.X };
        foreach (var part in Object.Children)
        {
            part.LocalPosition = part.LocalPosition with { X = -part.LocalPosition.X };
            if (part.Get<Anchors>() is { } edges)
                (edges.Left, edges.Right) = (Turned(edges.Right), Turned(edges.Left));
            if (part.Get<Label>() is { Align: not TextAlign.Center } label)
                label.Align = label.Align == TextAlign.Left ? TextAlign.Right : TextAlign.Left;
            if (part.Get<ProgressBar>() != null && part.Child("Fill")?.Get<SpriteWidget>() is { } fill)
                fill.FillFrom = Side.Right;
        }
    }

    private static Vector2? Turned(Vector2? edge) => edge is { } tied ? new Vector2(1 - tied.X, -tied.Y) : null;
}

/// <summary>An arrow that leads back points against the way one reads, like that to the page before.</summary>
public class BackArrow : Component
{
    protected override void OnCreated() => Object.LocalScale *= new Vector3(ReadingDirection.Sign, 1, 1);
}

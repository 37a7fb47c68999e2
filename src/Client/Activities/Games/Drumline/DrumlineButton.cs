namespace Nuvra.Activities.Drumline;

/// <summary>A drum. Somebody sleeps in it.</summary>
public class DrumlineButton : Component
{
    public enum State
    {
        Idle = 0,
        Glowing = 1,
        BadFeedback = 2,
    }

    [Bind("Bad")] private SceneObject m_badFeedback = null!;
    [Bind("Bad")] private Tween m_badPop = null!;
    [Bind("Glow")] private SceneObject m_glow = null!;

    /// <summary>The skin gives way.</summary>
    [Bind("Skin")] private Tween m_bounce = null!;
    private float m_feedbackDuration;
    private float m_timer;
    private State m_state;

    protected override void OnCreated() => SetGlow(false);

    public void SetState(State state)
    {
        m_timer = 0;
        m_state = state;
        m_badFeedback.Active = state == State.BadFeedback;
        if (state == State.Glowing)
            m_glow.Active = true;
        if (state != State.Idle)
            m_bounce.Replay();
        if (state == State.BadFeedback)
            m_badPop.Replay();
    }

    /// <summary>It stays so until it is changed.</summary>
    public void SetGlow(bool on)
    {
        SetState(State.Idle);
        if (on && !m_glow.Active)
            m_bounce.Replay();
        m_glow.Active = on;
    }

    /// <param name="duration">Seconds.</param>
    public void Glow(float duration)
    {
        m_feedbackDuration = duration;
        SetState(State.Glowing);
    }

    /// <inheritdoc cref="Glow"/>
    public void BadFeedback(float duration)
    {
        m_feedbackDuration = duration;
        SetState(State.BadFeedback);
    }

    protected override void OnFrameStep()
    {
        m_timer += App.Clock.Delta;
        if (m_state != State.Idle && m_timer >= m_feedbackDuration)
            SetGlow(false);
    }
}

using System.Numerics;

namespace Nuvra.Activities.FourInRow;

/// <summary>A guest of the hotel. Its name says whose it is.</summary>
public class FourInRowToken : Component
{
    public enum State
    {
        Idle = 0,
        Falling = 1,
        HighlightDelay = 2,
        Highlighted = 3,
    }

    private const float FALL_DURATION_UNIT = 0.2f;
    private const float MIN_FALL_DURATION = 0.4f;
    private const float MAX_FALL_DURATION = 1.25f;
    private const float HIGHLIGHT_DURATION = 1;
    private const float HIGHLIGHT_DELAY = 0.2f;
    private const float HIGHLIGHT_SCALE = 1.2f;

    [Bind("Guest")] private ClipPlayer m_clips = null!;
    [Bind("Feathers")] private Particles m_feathers = null!;
    private State m_state;
    private float m_timer;
    private Vector3 m_from;
    private Vector3 m_to;
    private float m_duration;

    public bool falling => m_state == State.Falling;

    public void Fall(Vector3 from, Vector3 to)
    {
        Object.Position = m_from = from;
        m_to = to;
        m_duration = Math.Clamp(Vector3.Distance(from, to) * FALL_DURATION_UNIT, MIN_FALL_DURATION, MAX_FALL_DURATION);
        SetState(State.Falling);
        m_clips.Play("Fall");
    }

    /// <summary>Starts the pillow fight.</summary>
    /// <param name="index">Place in the row; one after the other joins in.</param>
    public void Highlight(int index)
    {
        // News that comes in a heap tells of the win before it has landed here.
        if (falling)
            Object.Position = m_to;
        m_from = Object.LocalScale;
        m_to = m_from * HIGHLIGHT_SCALE;
        m_duration = index * HIGHLIGHT_DELAY;
        SetState(State.HighlightDelay);
    }

    /// <summary>Sits up to see what is going on.</summary>
    public void WakeUp()
    {
        if (m_state == State.Idle)
            m_clips.CrossFade("Awake", 0.3f);
    }

    /// <summary>For the one beside the turn sign, which is glad when it is its turn.</summary>
    public void SetEager(bool isEager) => m_clips.CrossFade(isEager ? "Eager" : "Rest", 0.25f);

    private void SetState(State state)
    {
        m_state = state;
        m_timer = 0;
    }

    protected override void OnFrameStep()
    {
        m_timer += App.Clock.RealDelta;
        switch (m_state)
        {
            case State.Falling:
                Object.Position = Easing.Apply(EasingType.OUT_BOUNCE, m_from, m_to, Math.Min(m_timer, m_duration), m_duration);
                if (m_timer < m_duration)
                    break;
                SetState(State.Idle);
                m_clips.Play("Land");
                m_clips.Queue("Rest");
                break;
            case State.HighlightDelay when m_timer >= m_duration:
                SetState(State.Highlighted);
                m_clips.CrossFade("Fight", 0.1f);
                m_feathers.Play();
                break;
            case State.Highlighted:
                Object.LocalScale = Pulse.Apply(m_from, m_to, m_timer, HIGHLIGHT_DURATION, PulseType.CUBIC, PulseMode.LOOP);
                break;
        }
    }
}

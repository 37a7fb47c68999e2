namespace Nuvra.Client.Ui;

/// <summary>Covers the whole interface. Fading in uncovers it, fading out covers it.</summary>
public class MenuFader : Component
{
    public enum State
    {
        HIDDEN = 0,
        FADING_IN = 1,
        SHOWING = 2,
        FADING_OUT = 3,
    }

    public delegate void AnimationOverCallback();

    /// <summary>A slow frame counts as this long, so that a fade never jumps.</summary>
    private const float LONGEST_STEP = 1 / 30f;

    private State m_state;
    private float m_timer;
    private Panel? m_panel;
    private float m_duration;
    private AnimationOverCallback? m_callback;

    public static MenuFader? Instance { get; private set; }

    public bool animating => m_state is State.FADING_IN or State.FADING_OUT;

    protected override void OnCreated()
    {
        m_panel = Object.Require<Panel>();
        Instance = this;
        Stage.Scenes.KeepForever(Object);
        SetState(State.HIDDEN);
    }

    protected override void OnDestroyed()
    {
        if (Instance == this)
            Instance = null;
    }

    public void Show() => SetState(State.SHOWING);

    public void Hide() => SetState(State.HIDDEN);

    public void FadeIn(float duration, AnimationOverCallback? callback) => Fade(State.FADING_IN, State.HIDDEN, duration, callback);

    public void FadeOut(float duration, AnimationOverCallback? callback) => Fade(State.FADING_OUT, State.SHOWING, duration, callback);

    private void Fade(State fading, State end, float duration, AnimationOverCallback? callback)
    {
        m_duration = duration;
        m_callback = callback;
        if (duration > 0)
            SetState(fading);
        else
            End(end);
    }

    private void End(State end)
    {
        // In this order the callback may begin the next fade.
        SetState(end);
        m_callback?.Invoke();
    }

    private void SetState(State state)
    {
        m_state = state;
        m_timer = 0;
        m_panel!.Alpha = state is State.FADING_IN or State.SHOWING ? 1 : 0;
        Object.Active = state != State.HIDDEN;
    }

    protected override void OnFrameStep()
    {
        if (!animating)
            return;
        m_timer += Math.Min(App.Clock.RealDelta, LONGEST_STEP);
        m_panel!.Alpha = m_state == State.FADING_OUT
            ? Easing.Apply(0, 1, m_timer, m_duration, EasingType.OUT_CUBIC)
            : Easing.Apply(1, 0, m_timer, m_duration, EasingType.IN_CUBIC);
        if (m_timer >= m_duration)
            End(m_state == State.FADING_OUT ? State.SHOWING : State.HIDDEN);
    }
}

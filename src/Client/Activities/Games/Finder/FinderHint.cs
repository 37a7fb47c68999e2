namespace Nuvra.Activities.Finder;

/// <summary>The ring around something that is wanted. It stays with it when the sand is moved.</summary>
public class FinderHint : StateComponent<FinderHint.State>
{
    public enum State
    {
        Disabled = 0,
        FadeIn = 1,
        FadeOut = 2,
        Showing = 3,
    }

    [Bind(".")] private Panel m_hintOverlay = null!;
    private FinderConfig m_config = null!;
    private SceneObject? m_found;
    private float m_showTime;

    public void Init(FinderConfig config)
    {
        m_config = config;
        SetState(State.Disabled);
    }

    public void Show(SceneObject found, int size, int duration)
    {
        m_found = found;
        m_showTime = duration;
        Object.Position = found.Position;
        Object.LocalScale = new(size, size, 1);
        Object.Active = true;
        SetState(State.FadeIn);
    }

    public void Disable() => SetState(State.FadeOut);

    protected override void OnEnter(State state)
    {
        if (state is State.Disabled or State.FadeIn)
            m_hintOverlay.Alpha = 0;
        if (state == State.Disabled)
            Object.Active = false;
        else if (state == State.FadeOut)
            ActivityBase.PlayMusic(m_config.Sounds.Music);
    }

    protected override void OnStep()
    {
        if (m_found is { Live: true })
            Object.Position = m_found.Position;
        var time = m_config.Settings.hintFadeTime;
        if (m_state == State.Showing)
        {
            if (m_timer > m_showTime)
                SetState(State.FadeOut);
            return;
        }
        var share = time > 0 ? Math.Min(m_timer / time, 1) : 1;
        m_hintOverlay.Alpha = m_state == State.FadeIn ? share : 1 - share;
        if (m_timer > time)
            SetState(m_state == State.FadeIn ? State.Showing : State.Disabled);
    }
}

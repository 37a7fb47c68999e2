namespace Nuvra.Client.Activities;

/// <summary>
/// Something that is always in one of several states. What happens once happens when a state begins; the step asks whether
/// it is time for the next one. It stands still until <see cref="SetState"/> is called for the first time.
/// </summary>
public abstract class StateComponent<TState> : Component where TState : struct, Enum
{
    protected TState m_state;

    /// <summary>Seconds in the state.</summary>
    protected float m_timer;
    private bool m_begun;

    public TState state => m_state;

    public void SetState(TState state)
    {
        m_begun = true;
        m_state = state;
        m_timer = 0;
        OnEnter(state);
    }

    protected virtual void OnEnter(TState state) { }

    /// <summary>Once a frame.</summary>
    protected virtual void OnStep() { }

    protected sealed override void OnFrameStep()
    {
        if (!m_begun)
            return;
        m_timer += App.Clock.Delta;
        OnStep();
    }
}

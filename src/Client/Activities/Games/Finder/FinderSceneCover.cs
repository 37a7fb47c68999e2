using System.Numerics;

namespace Nuvra.Activities.Finder;

/// <summary>The wave: it comes over the beach, takes everything with it, and leaves other things.</summary>
public class FinderSceneCover : StateComponent<FinderSceneCover.State>
{
    public enum State
    {
        Idle = 0,
        MovingDown = 1,
        MovingUp = 2,
        Waiting = 3,
    }

    private FinderConfig m_config = null!;
    private Vector3 m_startPos;

    /// <summary>The beach is hidden.</summary>
    public event Action? OnSceneCoverWaitingEvent;

    public void Init(FinderConfig config)
    {
        m_config = config;
        m_startPos = Object.LocalPosition;
    }

    /// <summary>The wave of a play that has ended is gone.</summary>
    public void Clear()
    {
        Object.LocalPosition = m_startPos;
        SetState(State.Idle);
    }

    protected override void OnEnter(State state)
    {
        if (state == State.MovingDown)
            ActivityBase.PlaySound(m_config.Sounds.WavesIn);
        else if (state == State.MovingUp)
            ActivityBase.PlaySound(m_config.Sounds.WavesOut);
        else if (state == State.Waiting)
            OnSceneCoverWaitingEvent?.Invoke();
    }

    protected override void OnStep()
    {
        var settings = m_config.Settings;
        if (m_state == State.MovingDown)
            Move(Vector3.Zero, State.Waiting);
        else if (m_state == State.MovingUp)
            Move(m_startPos, State.Idle);
        else if (m_state == State.Waiting && m_timer > settings.waterWaitTime)
            SetState(State.MovingUp);
    }

    /// <summary>Each time from where it is: a wave gets faster.</summary>
    private void Move(Vector3 target, State next)
    {
        var time = m_config.Settings.waterMoveTime;
        Object.LocalPosition = m_timer >= time ? target : Easing.Apply(EasingType.LINEAR, Object.LocalPosition, target, m_timer, time);
        if (m_timer > time)
            SetState(next);
    }
}

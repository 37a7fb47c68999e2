using System.Numerics;

namespace Nuvra.Activities.Finder;

/// <summary>The crab who lives here looks out from under the wrong thing. No, that is his.</summary>
public class FinderFailIndicator : StateComponent<FinderFailIndicator.State>
{
    public enum State
    {
        Idle = 0,
        Growing = 1,
        Shrinking = 2,
    }

    private const float SCALE_TIME = 0.25f;

    private static readonly Vector3 MIN_SIZE = new(0.1f, 0.1f, 1);

    public void Show(Vector3 place)
    {
        Object.Active = true;
        Object.Position = place;
        Object.LocalScale = MIN_SIZE;
        SetState(State.Growing);
    }

    protected override void OnEnter(State state)
    {
        if (state == State.Idle)
            Object.Active = false;
    }

    protected override void OnStep()
    {
        var share = Math.Min(m_timer / SCALE_TIME, 1);
        Object.LocalScale = Vector3.Lerp(MIN_SIZE, Vector3.One, m_state == State.Growing ? share : 1 - share);
        if (m_timer > SCALE_TIME)
            SetState(m_state == State.Growing ? State.Shrinking : State.Idle);
    }
}

using System.Numerics;

namespace Nuvra.Activities.MatchThree;

/// <summary>A vegetable on the board. The name of its object is the number of its kind.</summary>
public class MatchThreeUnit : StateComponent<MatchThreeUnit.State>, IMatchThreeUnit
{
    public enum State
    {
        IDLE = 0,
        SWAPPING = 1,
        COMPRESSING = 5,

        /// <summary>Waits until it is its turn to drop in.</summary>
        ENTERING_INITIAL = 6,
        ENTERING = 7,
        SHUFFLING_CONTRACTING = 8,
        SHUFFLING_EXPANDING = 9,
        FALLING = 10,
    }

    private const float SWAP_DURATION = 0.25f;
    private const float SHUFFLE_DURATION = 1;

    // Seconds for each unit of the way.
    private const float COMPRESS_PACE = 0.35f;
    private const float ENTER_INITIAL_PACE = 0.2f;
    private const float ENTER_PACE = 0.1f;
    private const float FALL_PACE = 0.35f;

    private const float ENTER_INITIAL_MAJOR_OFFSET = 0.25f;
    private const float ENTER_INITIAL_MINOR_OFFSET = 0.1f;

    /// <summary>Below the picture, in the soup.</summary>
    private const float Y_BOTTOM = -1;
    private const float FORWARD_ZINDEX = -1;
    private const int FALLING_DEPTH = 20;
    private const float HELD_SCALE = 1.2f;

    private static readonly Vector3 s_shuffleCenter = new(0, 0.14f, 0);

    [Bind("Look")] private SpriteWidget m_look = null!;
    [Bind("Look")] private TweenScale m_pop = null!;
    [Bind("/Game/Soup")] private MatchThreeSoup m_soup = null!;
    private Vector3 m_animationStartPos;
    private Vector3 m_animationEndPos;
    private float m_animationDuration;
    private float m_fallAngle;
    private float m_enterDelay;

    public string color => Object.Name;

    private string gladName => color + "-glad";

    public bool animating => Object.Active && m_state != State.IDLE;

    /// <summary>It comes out of the pool as if it were new.</summary>
    public void Appear()
    {
        m_look.Name = color;
        m_look.Depth = 0;
        m_look.Object.LocalScale = Vector3.One;
        SetState(State.IDLE);
    }

    public void ShowHeld(bool isHeld)
    {
        m_look.Name = isHeld ? gladName : color;
        m_look.Object.LocalScale = new Vector3(isHeld ? HELD_SCALE : 1);
    }

    public void Swap(Vector3 newWorldPos) => Move(State.SWAPPING, Object.Position, newWorldPos, SWAP_DURATION);

    public void Compress(Vector3 newWorldPos) =>
        Move(State.COMPRESSING, Object.Position, newWorldPos, COMPRESS_PACE * Vector3.Distance(Object.Position, newWorldPos));

    public void Enter(Vector3 from, Vector3 to) => Move(State.ENTERING, from, to, ENTER_PACE * Vector3.Distance(from, to));

    /// <summary>One after the other: by columns, and in a column from the bottom.</summary>
    public void EnterInitial(Vector3 from, Vector3 to, int majorTick, int minorTick)
    {
        m_enterDelay = majorTick * ENTER_INITIAL_MAJOR_OFFSET + minorTick * ENTER_INITIAL_MINOR_OFFSET;
        Move(State.ENTERING_INITIAL, from, to, ENTER_INITIAL_PACE * Vector3.Distance(from, to));
    }

    public void Shuffle(Vector3 newWorldPos) => Move(State.SHUFFLING_CONTRACTING, Object.Position, newWorldPos, SHUFFLE_DURATION);

    /// <summary>Jumps off the board, glad that it may, and is gone.</summary>
    public void Fall(SceneObject newParent)
    {
        Object.SetParent(newParent);
        m_look.Name = gladName;
        m_look.Depth = FALLING_DEPTH;
        m_pop.Replay();
        m_fallAngle = Stage.Random.Range(160f, 200f);
        var start = Object.Position with { Z = FORWARD_ZINDEX };
        Move(State.FALLING, start, start with { Y = Y_BOTTOM }, (start.Y - Y_BOTTOM) * FALL_PACE * Stage.Random.Range(0.8f, 1.2f));
    }

    protected override void OnStep()
    {
        switch (m_state)
        {
            case State.SWAPPING or State.COMPRESSING:
                Ease(m_animationEndPos, EasingType.IN_OUT_QUADRATIC);
                break;
            case State.ENTERING or State.SHUFFLING_EXPANDING:
                Ease(m_animationEndPos, EasingType.OUT_QUADRATIC);
                break;
            case State.ENTERING_INITIAL:
                if (m_timer >= m_enterDelay)
                    SetState(State.ENTERING);
                return;
            case State.SHUFFLING_CONTRACTING:
                Ease(s_shuffleCenter, EasingType.IN_QUADRATIC);
                if (m_timer >= m_animationDuration)
                    Move(State.SHUFFLING_EXPANDING, Object.Position, m_animationEndPos, SHUFFLE_DURATION);
                return;
            case State.FALLING:
                Ease(m_animationEndPos, EasingType.IN_QUADRATIC);
                Object.LocalEuler = new Vector3(0, 0, Easing.Apply(0, m_fallAngle, m_timer, m_animationDuration, EasingType.IN_QUADRATIC));
                if (m_timer >= m_animationDuration)
                {
                    m_soup.Splash(Object.Position.X);
                    Object.Active = false;
                }
                return;
            default:
                return;
        }
        if (m_timer >= m_animationDuration)
            SetState(State.IDLE);
    }

    private void Move(State state, Vector3 from, Vector3 to, float duration)
    {
        Object.Position = m_animationStartPos = from;
        m_animationEndPos = to;
        m_animationDuration = duration;
        SetState(state);
    }

    private void Ease(Vector3 to, EasingType curve) =>
        Object.Position = Vector3.Lerp(m_animationStartPos, to, Easing.Apply(0, 1, m_timer, m_animationDuration, curve));
}

using System.Numerics;
using Side = Nuvra.Activities.LeafLeap.LeafLeapActivity.Side;

namespace Nuvra.Activities.LeafLeap;

/// <summary>Moves an avatar from leaf to leaf: up to the next one, or after a wrong choice down to the nearest one of that side.</summary>
public class LeafLeapPlayer : StateComponent<LeafLeapPlayer.State>
{
    public enum State
    {
        Idle = 0,
        JumpStart = 1,
        Jump = 2,
        JumpLand = 3,
        FallRiseStart = 4,
        FallRise = 5,
        Fall = 6,
        Dazed = 7,
    }

    public enum Animation
    {
        Idle = 0,
        JumpStart = 1,
        JumpIdle = 2,
        JumpEnd = 3,
        Fall = 4,
        StandUp = 5,
    }

    /// <summary>In rows, above where it begins.</summary>
    private const float PLAYER_JUMP_HEIGHT = 2;

    private static readonly Dictionary<Animation, string> animations = new()
    {
        [Animation.Idle] = "Leaf_idle", [Animation.JumpStart] = "Leaf_jump_start", [Animation.JumpIdle] = "Leaf_jump_idle",
        [Animation.JumpEnd] = "Leaf_jump_land", [Animation.Fall] = "Leaf_falling", [Animation.StandUp] = "Leaf_standup",
    };

    private AvatarVisual m_avatarVisual = null!;
    private float m_startX, m_startY, m_midX, m_midY, m_endX, m_endY;
    private float m_fallTime;

    /// <summary>Where it stands, or will stand after its move.</summary>
    public int level { get; private set; }

    public float x => Object.LocalPosition.X;

    /// <summary>The same for its place beside the stem.</summary>
    public float landingX => IsIdle ? x : m_endX;

    public bool IsIdle => m_state == State.Idle;
    public bool IsDazed => m_state == State.Dazed;

    private static LeafLeapConfig config => LeafLeapActivity.instance!.config;

    /// <summary>Stands on the ground. The look must be there.</summary>
    public void Init(AvatarVisual avatarVisual)
    {
        m_avatarVisual = avatarVisual;
        SetState(State.Idle);
    }

    public void Jump(int to, Side toSide) => Jump(level, x, to, toSide);

    public void Jump(int from, float fromX, int to, Side toSide)
    {
        Aim(from, fromX, to, toSide);
        SetState(State.JumpStart);
    }

    public void Fall(int to, Side toSide) => Fall(level, x, to, toSide);

    public void Fall(int from, float fromX, int to, Side toSide)
    {
        Aim(from, fromX, to, toSide);
        m_fallTime = (from - to + 1) * config.FALL_TIME_PER_LEVEL;
        SetState(State.FallRiseStart);
    }

    /// <summary>Places it at once.</summary>
    public void Set(int toLevel, float toX)
    {
        level = toLevel;
        Place(toX, GetY(toLevel));
        SetState(State.Idle);
    }

    public static float GetX(Side side) => side == Side.Left ? config.SIDE_OFFSET : -config.SIDE_OFFSET;

    public static float GetY(int level) => level * config.ROW_HEIGHT;

    private void Aim(int from, float fromX, int to, Side toSide)
    {
        (m_startX, m_startY) = (fromX, GetY(from));
        (m_endX, m_endY) = (GetX(toSide), GetY(to));
        (m_midX, m_midY) = ((m_startX + m_endX) / 2, m_startY + PLAYER_JUMP_HEIGHT * config.ROW_HEIGHT);
        level = to;
    }

    protected override void OnEnter(State state) => m_avatarVisual.avatarAnimation?.CrossFade(animations[state switch
    {
        State.JumpStart or State.FallRiseStart => Animation.JumpStart,
        State.Jump or State.FallRise => Animation.JumpIdle,
        State.JumpLand => Animation.JumpEnd,
        State.Fall => Animation.Fall,
        State.Dazed => Animation.StandUp,
        _ => Animation.Idle,
    }]);

    protected override void OnStep()
    {
        switch (m_state)
        {
            case State.JumpStart:
                Leave(config.JUMP_START_TIME, State.Jump);
                break;
            case State.Jump:
                Move(m_startX, m_midX, m_startY, m_midY, config.JUMP_IDLE_TIME, EasingType.OUT_QUADRATIC);
                Leave(config.JUMP_IDLE_TIME, State.JumpLand);
                break;
            case State.JumpLand:
                Move(m_midX, m_endX, m_midY, m_endY, config.JUMP_LAND_TIME, EasingType.IN_QUADRATIC);
                Leave(config.JUMP_LAND_TIME, State.Idle);
                break;
            case State.FallRiseStart:
                Leave(config.JUMP_START_TIME, State.FallRise);
                break;
            case State.FallRise:
                Move(m_startX, m_endX, m_startY, m_midY, config.JUMP_IDLE_TIME, EasingType.OUT_QUADRATIC);
                Leave(config.JUMP_IDLE_TIME, State.Fall);
                break;
            case State.Fall:
                Move(x, x, m_midY, m_endY, m_fallTime, EasingType.IN_QUADRATIC);
                Leave(m_fallTime, State.Dazed);
                break;
            case State.Dazed:
                Leave(config.DAZE_TIME, State.Idle);
                break;
        }
    }

    private void Leave(float after, State next)
    {
        if (m_timer >= after)
            SetState(next);
    }

    /// <summary>Sideways steadily; a slow frame goes no further than the end.</summary>
    private void Move(float fromX, float toX, float fromY, float toY, float duration, EasingType rise)
    {
        var time = Math.Min(m_timer, duration);
        Place(Easing.Apply(fromX, toX, time, duration, EasingType.LINEAR), Easing.Apply(fromY, toY, time, duration, rise));
    }

    private void Place(float toX, float toY) => Object.LocalPosition = new Vector3(toX, toY, Object.LocalPosition.Z);
}

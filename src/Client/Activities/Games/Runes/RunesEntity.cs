using System.Numerics;

namespace Nuvra.Activities.Runes;

/// <summary>A stone. Its back looks at the player at 0 degrees, its face at 180.</summary>
public class RunesEntity : StateComponent<RunesEntity.State>
{
    public enum State
    {
        Disabled = 0,
        Idle = 1,
        FlyIn = 2,
        Flip = 3,
        WaitAndFlip = 4,
        FlyOut = 5,
    }

    /// <summary>So many times as far away from the middle it comes from, and goes to.</summary>
    private const float FAR = 5;

    [Bind(".")] private Collider m_collider = null!;
    [Bind(".")] private RunesFloatEffect m_floatEffect = null!;
    [Bind("FrontIcon")] private MeshRenderer m_frontIcon = null!;
    private RunesGame m_game = null!;
    private RunesSettings m_settings = null!;
    private Vector3 m_origin;
    private Vector3 m_target;
    private float m_angle;
    private bool m_flipReveal;

    public RunesType Type { get; private set; }
    public bool IsMoving => m_state is State.FlyIn or State.FlyOut;
    public bool IsFlipping => m_state is State.Flip or State.WaitAndFlip;

    /// <param name="position">Where it lies; it comes flying, unless that is the middle.</param>
    public void Init(RunesGame game, RunesType type, Mesh? face, Vector3 position)
    {
        m_game = game;
        m_settings = game.Config.Settings;
        Type = type;
        m_frontIcon.Mesh = face;
        m_floatEffect.Init(m_settings);
        m_angle = 0;
        Object.LocalEuler = Vector3.Zero;
        m_target = position;
        Object.LocalPosition = position * FAR;
        SetState(position == Vector3.Zero ? State.Idle : State.FlyIn);
    }

    /// <param name="isRevealing">It cannot be pressed afterwards.</param>
    public void Flip(bool isRevealing)
    {
        m_flipReveal = isRevealing;
        SetState(State.Flip);
    }

    public void WaitAndFlip()
    {
        m_flipReveal = false;
        SetState(State.WaitAndFlip);
    }

    public void StartFloating() => m_floatEffect.StartFloating();

    protected override void OnCreated() => m_collider.Pressed += _ =>
    {
        if (m_state == State.Idle)
            m_game.OnRuneSelected(this);
    };

    protected override void OnEnter(State state)
    {
        m_origin = Object.LocalPosition;
        if (state == State.FlyOut)
            m_floatEffect.SetState(RunesFloatEffect.State.Disabled);
    }

    protected override void OnStep()
    {
        switch (m_state)
        {
            case State.FlyIn or State.FlyOut:
                var to = m_state == State.FlyIn ? m_target : m_origin * FAR;
                var way = Math.Min(1, m_timer / m_settings.initMoveTime);
                Object.LocalPosition = Vector3.Lerp(m_origin, to, way * way);
                if (way < 1)
                    break;
                if (m_state == State.FlyIn)
                    Flip(isRevealing: true);
                else
                    SetState(State.Disabled);
                break;
            case State.Flip:
                var turned = Math.Min(1, m_timer / m_settings.flipTime);
                Object.LocalEuler = new Vector3(0, m_angle + 180 * turned, 0);
                if (turned < 1)
                    break;
                m_angle = (m_angle + 180) % 360;
                SetState(m_flipReveal ? State.Disabled : State.Idle);
                m_game.OnRuneFlipped();
                break;
            case State.WaitAndFlip when m_timer >= m_settings.flipDelay:
                SetState(State.Flip);
                break;
        }
    }
}

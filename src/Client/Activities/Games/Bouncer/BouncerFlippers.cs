namespace Nuvra.Activities.Bouncer;

/// <summary>Two swim fins at the edges that flap whenever something is pressed.</summary>
public class BouncerFlippers : StateComponent<BouncerFlippers.State>
{
    public enum State
    {
        Disabled = 0,
        Loading = 1,
        Idle = 2,
        Flap = 3,
        DeFlap = 4,
    }

    /// <summary>Degrees by which they hang down.</summary>
    private const float IDLE_ANGLE = 40;

    [Bind("FlipperRight")] private SceneObject m_right = null!;
    [Bind("FlipperLeft")] private SceneObject m_left = null!;
    private float m_startingAngle;
    private float m_angle = IDLE_ANGLE;
    private float m_flapSpeed;
    private float m_deFlapSpeed;

    public void Init(float height, float flapSpeed, float deFlapSpeed)
    {
        (m_flapSpeed, m_deFlapSpeed) = (flapSpeed, deFlapSpeed);
        Object.LocalPosition = Object.LocalPosition with { Y = height };
        Disable();
    }

    public void Enable()
    {
        Turn(IDLE_ANGLE);
        SetState(State.Idle);
    }

    public void Disable() => SetState(State.Disabled);

    public void AdjustToLevel(float left, float right)
    {
        Place(m_right, right);
        Place(m_left, left);

        void Place(SceneObject flipper, float x)
        {
            if (flipper.Position.X != x)
                flipper.Position = m_right.Position with { X = x };
        }
    }

    protected override void OnEnter(State state)
    {
        if (state is State.Disabled or State.Idle)
            m_right.Active = m_left.Active = state == State.Idle;
        else if (state == State.Flap)
            m_startingAngle = m_angle;
    }

    protected override void OnStep()
    {
        switch (m_state)
        {
            case State.Flap:
                Turn(Easing.Apply(m_startingAngle, 0, m_timer, m_flapSpeed, EasingType.LINEAR));
                if (m_timer >= m_flapSpeed)
                    SetState(State.DeFlap);
                break;
            case State.DeFlap:
                Turn(Easing.Apply(0, IDLE_ANGLE, m_timer, m_deFlapSpeed, EasingType.LINEAR));
                if (m_timer >= m_deFlapSpeed)
                    SetState(State.Idle);
                break;
        }
        // On the way back, too: who holds the finger down keeps them up.
        if (m_state is State.Idle or State.DeFlap && (Stage.Input.AnyKeyWentDown || Stage.Input.PointerWentDown || Stage.Input.PointerIsDown))
            SetState(State.Flap);
    }

    private void Turn(float angle)
    {
        m_angle = angle;
        m_right.LocalRotation = Poses.Euler(0, 0, angle);
        m_left.LocalRotation = Poses.Euler(0, 0, -angle);
    }
}

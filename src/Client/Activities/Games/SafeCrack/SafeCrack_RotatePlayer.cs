using System.Numerics;

namespace Nuvra.Activities.SafeCrack;

/// <summary>Turns the wheel. The first tap starts it, each further one sends it the other way.</summary>
public class SafeCrack_RotatePlayer : StateComponent<SafeCrack_RotatePlayer.State>
{
    public enum State
    {
        Disabled = 0,
        Idle = 1,
        StartRotating = 2,
        ChangeDirection = 3,
    }

    private int m_direction;
    private float m_angle;

    /// <summary>A tap has sent it the other way.</summary>
    public event Action? ChangedRotation;

    /// <summary>Degrees a frame.</summary>
    public float Speed { get; set; }

    /// <summary>By how many degrees it is turned to the left.</summary>
    public float Angle
    {
        get => m_angle;
        set
        {
            m_angle = (value % 360 + 360) % 360;
            Object.LocalEuler = new Vector3(0, 0, m_angle);
        }
    }

    public bool Turning => m_state is State.StartRotating or State.ChangeDirection;

    public void OnClick()
    {
        if (Turning)
        {
            m_direction = -m_direction;
            SetState(State.ChangeDirection);
            ChangedRotation?.Invoke();
        }
        else if (m_state == State.Idle)
        {
            m_direction = -1;
            SetState(State.StartRotating);
        }
    }

    protected override void OnStep()
    {
        if (Turning)
            Angle += Speed * m_direction;
    }
}

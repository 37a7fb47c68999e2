using System.Numerics;

namespace Nuvra.Activities.Bouncer;

/// <summary>Tells what it touches, and when somebody taps it. It moves in a plane, but tumbles about all axes.</summary>
public class BouncerBall : Component
{
    /// <summary>Degrees a second that a torque of 1 gives to the ball in the one step for which it acts.</summary>
    private const float SPIN_OF_TORQUE = 22;

    /// <summary>Share of the tumbling that is lost in a second.</summary>
    private const float SPIN_DRAG = 0.4f;

    [Bind(".")] private Body m_body = null!;

    /// <summary>Larger than the ball, for small hands.</summary>
    [Bind("Finger")] private SphereCollider m_finger = null!;
    [Bind("WhiteFootball")] private SphereCollider m_whiteBall = null!;
    [Bind("YellowFootball")] private SphereCollider m_yellowBall = null!;
    private Vector3 m_tumbling;
    private Quaternion m_turn = Quaternion.Identity;

    public event Action<BouncerBall, Impact>? BallCollisionEvent;
    public event Action<BouncerBall>? BallClickedEvent;

    public Body ballRigidBody => m_body;

    protected override void OnCreated()
    {
        m_finger.Pressed += _ => BallClickedEvent?.Invoke(this);
        m_whiteBall.Hit += impact => BallCollisionEvent?.Invoke(this, impact);
        m_yellowBall.Hit += impact => BallCollisionEvent?.Invoke(this, impact);
    }

    public bool IsUnder(Ray finger) => m_finger.Raycast(finger, float.MaxValue, out _);

    public void SetWhite() => Wear(m_whiteBall, m_yellowBall);

    public void SetYellow() => Wear(m_yellowBall, m_whiteBall);

    public void Turn(Vector3 torque)
    {
        m_body.Spin += new Vector3(0, 0, torque.Z * SPIN_OF_TORQUE);
        m_tumbling += new Vector3(torque.X, torque.Y, 0) * SPIN_OF_TORQUE;
    }

    public void StopTurning() => m_body.Spin = m_tumbling = Vector3.Zero;

    protected override void OnFrameStep()
    {
        if (m_tumbling.LengthSquared() < 1)
            return;
        var seconds = App.Clock.Delta;
        m_turn = Quaternion.Normalize(Poses.Euler(m_tumbling * seconds) * m_turn);
        m_tumbling *= 1 - SPIN_DRAG * seconds;
        m_whiteBall.Object.LocalRotation = m_yellowBall.Object.LocalRotation = m_turn;
    }

    private static void Wear(Collider shown, Collider hidden)
    {
        hidden.Object.Active = false;
        shown.Object.Active = true;
    }
}

using System.Numerics;

namespace Nuvra.Activities.Flight;

/// <summary>The moth. The pointer lifts it, and each second it gets faster.</summary>
public class SiderunnerPlayer : Component
{
    public enum State
    {
        Idle = 0,
        Moving = 1,
        Released = 2,
        Stopped = 3,
    }

    /// <summary>Bodies that fly faster jump over what they should hit.</summary>
    private const float FASTEST = 70;

    /// <summary>Half its height, kept free below the ceiling and above the floor.</summary>
    private const float MARGIN = 0.6f;

    private const float SLACK = 0.05f;

    private const float SMACK = 500;
    private const float SMACK_HEIGHT = 0.15f;

    /// <summary>On the ground, this brings it to rest within one and a half seconds.</summary>
    private const float LANDED_DRAG = 7;

    /// <summary>How far the camera stays behind after the landing.</summary>
    private const float LEAD = 6;

    /// <summary>Degrees that it leans for each unit of speed up or down.</summary>
    private const float LEAN = 3.2f;

    [Bind("JetEffect")] private Particles m_jetEffect = null!;
    [Bind("MagnetFX")] private SceneObject m_magnetEffect = null!;
    [Bind("DoubleFX")] private SceneObject m_doubleEffect = null!;
    [Bind("Look")] private SceneObject m_look = null!;
    [Bind("Look")] private Onlooker m_mood = null!;
    [Bind(".")] private Body m_rigidbody = null!;
    [Bind(".")] private SphereCollider m_collider = null!;
    private Camera m_camera = null!;
    private SiderunnerConfig? m_config;
    private State m_state;
    private Vector3 m_cameraVector;
    private float m_topClamp, m_bottomClamp;
    private bool m_jets;

    public event Action<SiderunnerCollectible>? OnItemCollected;
    public event Action<SiderunnerObstacle>? OnObstacleHit;

    /// <summary>It bounced off something, at this point.</summary>
    public event Action<Vector3>? OnColliderHit;

    public Vector3 Position { get => m_rigidbody.Position; set => m_rigidbody.Position = value; }

    protected override void OnCreated()
    {
        m_collider.Entered += OnEntered;
        m_collider.Hit += OnHit;
        SetState(State.Idle);
    }

    public void Init(SiderunnerConfig config, Camera camera, float topClampY, float bottomClampY)
    {
        (m_config, m_camera) = (config, camera);
        m_cameraVector = Position - camera.Object.Position;
        (m_topClamp, m_bottomClamp) = (topClampY - MARGIN, bottomClampY + MARGIN);
    }

    public void SetState(State state)
    {
        m_state = state;
        switch (state)
        {
            case State.Idle:
                SetJet(false);
                m_rigidbody.GravityScale = m_rigidbody.Drag = m_rigidbody.SpinDrag = 0;
                m_rigidbody.Turns = false;
                m_rigidbody.Velocity = m_rigidbody.Spin = Vector3.Zero;
                Object.Rotation = Quaternion.Identity;
                m_mood.SetMood("Waiting");
                break;
            case State.Moving:
                m_rigidbody.GravityScale = 1;
                Accelerate(m_config!.startingSpeed);
                m_mood.SetMood("Flying");
                break;
            case State.Released:
                m_rigidbody.Turns = true;
                m_mood.SetMood("Falling");
                break;
            case State.Stopped:
                m_rigidbody.Drag = m_rigidbody.SpinDrag = LANDED_DRAG;
                m_mood.SetMood("Landed");
                break;
        }
    }

    /// <summary>For each frame in which it is called.</summary>
    public void AddForce(bool up) => m_rigidbody.Push(new Vector3(0, (up ? 1 : -1) * m_config!.accelerationY * App.Clock.Delta * 100, 0));

    public void Accelerate(float value) => m_rigidbody.Push(new Vector3(value, 0, 0));

    public void SetJet(bool on)
    {
        if (m_jets == on)
            return;
        m_jets = on;
        if (on)
            m_jetEffect.Play();
        else
            m_jetEffect.Stop();
    }

    /// <summary>Something has hit it: it tumbles on, up and forward.</summary>
    public void Smack()
    {
        var (sin, cos) = MathF.SinCos(Stage.Random.Range(10f, 80f) * Poses.DegreesToRadians);
        m_rigidbody.Push(new Vector3(cos, sin, 0) * SMACK);
        // The push meets it above its middle. It turns like a disc.
        var inertia = m_rigidbody.Mass * m_collider.Radius * m_collider.Radius / 2;
        m_rigidbody.Spin -= new Vector3(0, 0, SMACK_HEIGHT * cos * SMACK * Clock.PhysicsStep / inertia / Poses.DegreesToRadians);
    }

    public bool IsStill() => m_rigidbody.Velocity.LengthSquared() == 0 && m_rigidbody.Spin.LengthSquared() == 0;

    public void SetPowerup(SiderunnerActivity.Powerup type)
    {
        m_magnetEffect.Active = type == SiderunnerActivity.Powerup.Magnet;
        m_doubleEffect.Active = type == SiderunnerActivity.Powerup.DoubleCoins;
    }

    protected override void OnPhysicsStep()
    {
        if (m_state != State.Moving)
            return;
        Accelerate(m_config!.accelerationX);
        var velocity = m_rigidbody.Velocity;
        // It slows down before the edges: putting it back there in each frame would make the picture judder.
        var rise = Math.Min(m_config.floatCap, (m_topClamp - Position.Y) / Clock.PhysicsStep);
        var fall = Math.Max(-m_config.fallCap, (m_bottomClamp - Position.Y) / Clock.PhysicsStep);
        m_rigidbody.Velocity = new Vector3(Math.Min(velocity.X, FASTEST), Math.Max(fall, Math.Min(velocity.Y, rise)), 0);
    }

    protected override void OnLateStep()
    {
        if (m_config == null)
            return;
        var seer = m_camera.Object;
        var place = Object.Position;
        if (m_state == State.Stopped)
        {
            if (place.X - seer.Position.X > LEAD)
                seer.Position = seer.Position with { X = place.X - LEAD };
            return;
        }
        seer.Position = seer.Position with { X = place.X - m_cameraVector.X };
        var height = Math.Clamp(Position.Y, m_bottomClamp, m_topClamp);
        if (MathF.Abs(height - Position.Y) > SLACK)
        {
            Position = Position with { Y = height };
            m_rigidbody.Velocity = m_rigidbody.Velocity with { Y = 0 };
        }
        m_look.LocalEuler = new Vector3(0, 0, m_state == State.Moving ? m_rigidbody.Velocity.Y * LEAN : 0);
    }

    private void OnEntered(Collider other)
    {
        if (other.Object.Get<SiderunnerCollectible>() is { } item)
            OnItemCollected?.Invoke(item);
        if (other.Object.Get<SiderunnerObstacle>() is { } obstacle)
            OnObstacleHit?.Invoke(obstacle);
    }

    private void OnHit(Impact impact)
    {
        OnColliderHit?.Invoke(impact.Point);
        if (m_state == State.Released)
            SetState(State.Stopped);
    }
}

using System.Numerics;

namespace Nuvra.Activities.Flight;

/// <summary>The goat. One pulls it away from its strap and lets go; in flight it grabs whatever strap it touches.</summary>
public class SlingPlayer : Component
{
    public enum State
    {
        Init = 0,
        Hanging = 1,
        Dragging = 2,
        Flying = 3,
        Launching = 4,
        Dead = 5,
    }

    private const float SMOOTH_TIME = 0.15f;

    /// <summary>Units behind the camera at which it is out of the picture.</summary>
    private const float OUT_OF_VIEW = 6;

    /// <summary>Pixels that a window has for the pull: in a larger one the view moves as far, and the strap stays in it.</summary>
    private const float PULL_HEIGHT = 720;

    /// <summary>Shoulders from the goat's middle, hands from the strap's.</summary>
    private static readonly Vector3 s_shoulder = new(0.3f, 0.3f, 0);
    private static readonly Vector3 s_hand = new(0.15f, 0, 0);

    [Bind("RightHand")] private LineWidget m_rightHand = null!;
    [Bind("LeftHand")] private LineWidget m_leftHand = null!;
    [Bind("Head")] private SceneObject m_goatHead = null!;
    [Bind("Dead")] private SceneObject m_goatDead = null!;
    [Bind("Grip")] private Collider m_grip = null!;
    [Bind(".")] private Body m_rigidbody = null!;
    [Bind(".")] private SphereCollider m_circleCollider = null!;
    [Bind(".")] private BoxCollider m_boxCollider = null!;
    [Bind(".")] private SlingJoint2D m_slingJoint = null!;
    [Field] private bool m_surprise;

    private SlingActivity? m_activity;
    private SlingConfig m_config = new();
    private Camera m_camera = null!;
    private State m_state;
    private float m_timer, m_currentTimeToBlink;
    private Vector3 m_cameraVector, m_cameraVelocity;
    private SceneObject m_hangObject = null!;
    private SlingPeg m_lastPegHeld = null!;
    private Vector3 m_lastHangPoint;

    public event Action<SlingCollectible>? OnItemCollected;

    /// <summary>With the point at which it was met, or zero.</summary>
    public event Action<SlingObstacle, Vector3>? OnObstacleHit;
    public event Action<Vector3>? OnColliderHit;

    /// <summary>The strap from which it hangs at the beginning.</summary>
    [Field] public SceneObject? hangObject { get; set; }

    public bool IsFlying => m_state == State.Flying;
    public bool IsFalling => IsFlying && m_rigidbody.Velocity.Y <= 0;
    public bool IsVisible => Position.Y > m_camera.Object.Position.Y - OUT_OF_VIEW;
    public float Speed => m_rigidbody.Velocity.Length();
    public Vector3 Position { get => m_rigidbody.Position; set => m_rigidbody.Position = value; }

    /// <summary>It may leave the window while it is held, but there a pull ends.</summary>
    private Vector2 pointer => Vector2.Clamp(Stage.Input.Pointer, Vector2.Zero, Stage.Size);

    private Collider activeCollider => m_surprise ? m_boxCollider : m_circleCollider;

    protected override void OnCreated()
    {
        m_boxCollider.Enabled = m_surprise;
        m_circleCollider.Enabled = !m_surprise;
        activeCollider.Entered += OnEntered;
        activeCollider.Hit += OnHit;
        activeCollider.Splashed += OnSplashed;
        m_grip.Pressed += OnPressed;
    }

    public void Init(SlingActivity activity, SlingConfig config, Camera camera)
    {
        (m_activity, m_config, m_camera) = (activity, config, camera);
        m_cameraVector = Position - camera.Object.Position;
        SetState(State.Init);
    }

    public void SetState(State state)
    {
        App.Log.Info($"[SlingPlayer] State - {state}");
        m_state = state;
        m_timer = 0;
        switch (state)
        {
            case State.Init:
                ShowLook(isDead: false);
                m_rigidbody.Kind = BodyKind.Fixed;
                m_rigidbody.Velocity = Vector3.Zero;
                Object.Rotation = Quaternion.Identity;
                // From where the last play ended, it would rush back through the dark.
                (m_camera.Object.Position, m_cameraVelocity) = (Position - m_cameraVector, Vector3.Zero);
                HangTo(hangObject!);
                break;
            case State.Hanging:
                activeCollider.Trigger = true;
                m_slingJoint.ConnectedRigidBody = m_hangObject;
                m_slingJoint.Enabled = true;
                ShowArms(true);
                m_lastHangPoint = m_hangObject.Position;
                m_currentTimeToBlink = m_activity!.GetTimeToBlink();
                break;
            case State.Dragging:
                m_rigidbody.Kind = BodyKind.Fixed;
                m_rigidbody.Velocity = Vector3.Zero;
                break;
            case State.Launching:
                Free();
                m_rigidbody.Push((m_hangObject.Position - Position) with { Z = 0 } * m_config.releaseForceMultiplier);
                ActivityBase.PlaySound(m_config.soundRelease);
                break;
            case State.Flying:
                Free();
                activeCollider.Trigger = false;
                ShowArms(false);
                if (!m_lastPegHeld.IsDark)
                    m_lastPegHeld.TurnNormal();
                break;
            case State.Dead:
                Free();
                ShowArms(false);
                activeCollider.Trigger = true;
                ShowLook(isDead: !m_surprise);
                break;
        }
    }

    /// <summary>Takes hold of a strap.</summary>
    public void HangTo(SceneObject peg)
    {
        m_hangObject = peg;
        m_lastPegHeld = peg.GetAll<SlingPeg>(withInactive: true)[0];
        SetState(State.Hanging);
    }

    private void Free()
    {
        m_rigidbody.Kind = BodyKind.Free;
        m_slingJoint.Enabled = false;
    }

    private void ShowLook(bool isDead) => (m_goatHead.Active, m_goatDead.Active) = (!isDead, isDead);

    private void ShowArms(bool on) => m_rightHand.Object.Active = m_leftHand.Object.Active = on;

    // ---- Each frame

    protected override void OnFrameStep()
    {
        if (m_activity == null)
            return;
        m_timer += App.Clock.Delta;
        if (m_state == State.Dragging)
            Drag();
        if (m_state is State.Hanging or State.Dragging or State.Launching)
        {
            DrawArm(m_rightHand, 1);
            DrawArm(m_leftHand, -1);
            MoveCamera(m_lastHangPoint);
        }
        else if (m_state == State.Flying)
            MoveCamera(Object.Position);
        if (m_state is State.Hanging or State.Dragging && Position.Y > 0)
            WearPeg();
    }

    private void Drag()
    {
        var ray = m_camera.RayThrough(pointer);
        Position = ray.Origin with { Z = Position.Z };
        if (Stage.Input.PointerIsDown)
            return;
        // Nothing tells when it passes a strap that it has not left.
        SetState(activeCollider.Touches(m_lastPegHeld.Collider) ? State.Hanging : State.Launching);
        if (m_state == State.Hanging)
            m_rigidbody.Kind = BodyKind.Free;
    }

    private void DrawArm(LineWidget arm, float side)
    {
        arm.From = arm.Object.FromWorld(Object.Position + s_shoulder with { X = s_shoulder.X * side });
        arm.To = arm.Object.FromWorld(m_hangObject.Position + s_hand * side);
    }

    private void MoveCamera(Vector3 target)
    {
        var offset = 0f;
        // How far it goes into the upper or the lower third.
        var height = pointer.Y / Stage.Size.Y;
        if (m_activity!.LandscapeMode && m_state is State.Dragging or State.Launching)
            offset = (Math.Clamp(height, 1 / 3f, 2 / 3f) - height) * PULL_HEIGHT / m_config.pullFactor;
        var seer = m_camera.Object;
        seer.Position = Smoothing.Towards(seer.Position, new Vector3(offset, target.Y - m_cameraVector.Y, seer.Position.Z), ref m_cameraVelocity, SMOOTH_TIME, App.Clock.Delta);
    }

    /// <summary>A strap holds for a while, flickers, and lets go.</summary>
    private void WearPeg()
    {
        if (m_timer > m_currentTimeToBlink + m_config.timeOfBlinking)
        {
            m_lastPegHeld.TurnDark(m_config.timeToRestore);
            SetState(State.Flying);
        }
        else if (m_timer > m_currentTimeToBlink && !m_lastPegHeld.IsBlinking)
            m_lastPegHeld.StartBlinking(m_config.blinkSpeed);
    }

    // ---- What it meets

    /// <summary>A quick tug ends just out of the strap's reach, and it is back there before anybody noticed that it had left: then nothing tells that it enters.</summary>
    protected override void OnPhysicsStep()
    {
        if (m_state == State.Launching && activeCollider.Touches(m_lastPegHeld.Collider))
            PassPeg();
    }

    /// <summary>Only a strong pull leaves the strap.</summary>
    private void PassPeg() => SetState(Speed >= m_config.breakVelocity ? State.Flying : State.Hanging);

    private void OnPressed(RayHit hit)
    {
        if (m_state == State.Hanging)
            SetState(State.Dragging);
    }

    private void OnEntered(Collider other)
    {
        var met = other.Object;
        if (met.Get<SlingPeg>() is { } peg)
        {
            if (m_state == State.Launching && peg == m_lastPegHeld)
                PassPeg();
            else if (m_state == State.Flying)
                HangTo(met);
        }
        else if (met.Get<SlingCollectible>() is { } item && m_state != State.Dragging)
            OnItemCollected?.Invoke(item);
        else if (met.Get<SlingObstacle>() is { } obstacle)
            OnObstacleHit?.Invoke(obstacle, Vector3.Zero);
    }

    private void OnHit(Impact impact)
    {
        if (impact.Other.Object.Get<SlingObstacle>() is { } obstacle)
            OnObstacleHit?.Invoke(obstacle, impact.Point);
        else
            OnColliderHit?.Invoke(impact.Point);
    }

    private void OnSplashed(Particles drops, Vector3 point)
    {
        if (drops.Object.Get<SlingObstacle>() is { } obstacle)
            OnObstacleHit?.Invoke(obstacle, point);
    }
}

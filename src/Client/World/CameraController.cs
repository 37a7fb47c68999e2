using System.Numerics;

namespace Nuvra.Client.World;

/// <summary>Moves the zone's camera: with the player's avatar, from volume to volume, and never out of its bounds.</summary>
[Order(100)]
public class CameraController : Component
{
    private const float DEFAULT_FOV = 31;

    private readonly List<CameraTrigger> m_visitedTriggers = [];
    private Camera m_camera = null!;
    private CameraBounds m_bounds = new();
    private CameraState m_zoneParams = new() { fov = DEFAULT_FOV };
    private CameraState m_prevParams = new();
    private CameraState m_currParams = new();
    private CameraTransition? m_transition;
    private SceneObject? m_target;
    private float m_timer;

    // How it looks while nothing covers the window.
    private float m_angle;
    private Quaternion m_rotation;

    protected override void OnCreated()
    {
        m_camera = Object.Require<Camera>();
        m_currParams = m_zoneParams;
        ApplyParams();
    }

    protected override void OnEnabled()
    {
        ZoneManager.OnZoneCreated += OnZoneCreated;
        ZoneManager.OnZoneDestroyed += m_visitedTriggers.Clear;
        CameraTrigger.OnCameraTriggerEnter += OnCameraTriggerEnter;
        CameraTrigger.OnCameraTriggerExit += OnCameraTriggerExit;
    }

    protected override void OnDisabled()
    {
        ZoneManager.OnZoneCreated -= OnZoneCreated;
        ZoneManager.OnZoneDestroyed -= m_visitedTriggers.Clear;
        CameraTrigger.OnCameraTriggerEnter -= OnCameraTriggerEnter;
        CameraTrigger.OnCameraTriggerExit -= OnCameraTriggerExit;
    }

    protected override void OnLateStep()
    {
        if (!m_target.Exists())
            m_target = Player.instance?.avatar?.Object;
        if (m_transition == null)
            ApplyParams();
        else
            Move(m_transition);
        var place = Object.Position;
        Object.Position = place with { X = Math.Clamp(place.X, m_bounds.xMin, m_bounds.xMax), Z = Math.Clamp(place.Z, m_bounds.zMin, m_bounds.zMax) };
    }

    private void Move(CameraTransition transition)
    {
        m_timer += App.Clock.Delta;
        var (from, to) = (GetAbsTargetPosition(m_prevParams), GetAbsTargetPosition(m_currParams));
        Object.Position = Begun(transition.position) ? Easing.Apply(transition.position.easing, from, to, Time(transition.position), transition.position.duration) : from;
        if (Begun(transition.rotation))
            m_rotation = Easing.Apply(
                transition.rotation.easing, Poses.Euler(m_prevParams.rotation), Poses.Euler(m_currParams.rotation), Time(transition.rotation), transition.rotation.duration);
        if (Begun(transition.fov))
            m_angle = Easing.ApplyAngle(m_prevParams.fov, AngleOf(m_currParams), Time(transition.fov), transition.fov.duration, transition.fov.easing);
        Look();
        if (m_timer < transition.duration)
            return;
        m_transition = null;
        ApplyParams();

        bool Begun(CameraFieldTransition field) => m_timer >= field.delay;
        float Time(CameraFieldTransition field) => m_timer - field.delay;
    }

    private void ApplyParams()
    {
        (m_angle, m_rotation) = (AngleOf(m_currParams), Poses.Euler(m_currParams.rotation));
        Look();
        Object.Position = GetAbsTargetPosition(m_currParams);
    }

    /// <summary>
    /// While a keyboard takes the lower part of the window, the picture is cut and not shrunk. It loses as much sky as ground:
    /// whoever writes sees the own figure whole, and above it what friends say meanwhile.
    /// </summary>
    private void Look()
    {
        m_camera.Angle = m_angle * (1 - m_camera.Viewport.Y);
        Object.Rotation = m_rotation;
    }

    /// <summary>A zone need not say anything of its camera.</summary>
    private static float AngleOf(CameraState state) => state.fov > 0 ? state.fov : DEFAULT_FOV;

    private Vector3 GetAbsTargetPosition(CameraState state) => state.followPlayer && m_target.Exists() ? m_target.Position + state.position : state.position;

    /// <summary>Goes from where the camera is now to another pose.</summary>
    private void Begin(CameraState target, CameraTransition transition)
    {
        m_prevParams = new CameraState
        {
            followPlayer = m_currParams.followPlayer, fov = m_angle, rotation = Poses.ToEuler(m_rotation),
            position = m_currParams.followPlayer && m_target.Exists() ? Object.Position - m_target.Position : Object.Position,
        };
        m_currParams = target;
        m_transition = transition;
        m_timer = 0;
    }

    private void OnZoneCreated(ZoneModel zone)
    {
        m_visitedTriggers.Clear();
        m_zoneParams = m_currParams = zone.cameraState;
        m_bounds = zone.cameraBounds;
        m_bounds.Normalize();
        m_transition = null;
        ApplyParams();
    }

    private void OnCameraTriggerEnter(CameraTrigger trigger)
    {
        if (m_visitedTriggers.Contains(trigger))
            return;
        m_visitedTriggers.Add(trigger);
        Begin(trigger.camParams, trigger.inTransition);
    }

    private void OnCameraTriggerExit(CameraTrigger trigger)
    {
        var wasLast = m_visitedTriggers.LastOrDefault() == trigger;
        if (m_visitedTriggers.Remove(trigger) && wasLast)
            Begin(m_visitedTriggers.LastOrDefault()?.camParams ?? m_zoneParams, trigger.outTransition);
    }
}

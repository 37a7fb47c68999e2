namespace Nuvra.Client.World;

/// <summary>How one value of the zone's camera moves to its target; times in seconds.</summary>
public sealed class CameraFieldTransition
{
    public float delay { get; set; }
    public float duration { get; set; }
    public EasingType easing { get; set; }
    public float totalDuration => delay + duration;
}

/// <summary>How the zone's camera moves from one pose to another.</summary>
public sealed class CameraTransition
{
    public CameraFieldTransition position { get; set; } = new();
    public CameraFieldTransition rotation { get; set; } = new();
    public CameraFieldTransition fov { get; set; } = new();
    public float duration => Math.Max(position.totalDuration, Math.Max(rotation.totalDuration, fov.totalDuration));
}

/// <summary>A volume that gives the zone's camera another pose while the player is in it.</summary>
public class CameraTrigger : Component
{
    private List<Collider> m_colliders = [];

    public static event Action<CameraTrigger>? OnCameraTriggerEnter;
    public static event Action<CameraTrigger>? OnCameraTriggerExit;

    public CameraState camParams { get; set; } = new();
    public CameraTransition inTransition { get; set; } = new();
    public CameraTransition outTransition { get; set; } = new();

    protected override void OnCreated()
    {
        m_colliders = Object.GetAll<Collider>(withInactive: true);
        foreach (var collider in m_colliders)
        {
            collider.Trigger = true;
            collider.Entered += OnEntered;
            collider.Exited += OnExited;
        }
    }

    protected override void OnDestroyed()
    {
        foreach (var collider in m_colliders)
        {
            collider.Entered -= OnEntered;
            collider.Exited -= OnExited;
        }
    }

    private void OnEntered(Collider other)
    {
        if (other.Object.Tag == PlayerAvatar.LOCAL_PLAYER_TAG)
            OnCameraTriggerEnter?.Invoke(this);
    }

    private void OnExited(Collider other)
    {
        if (other.Object.Tag == PlayerAvatar.LOCAL_PLAYER_TAG)
            OnCameraTriggerExit?.Invoke(this);
    }
}

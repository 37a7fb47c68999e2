namespace Nuvra.Client.World;

/// <summary>How one value of the zone's camera moves to its target; times in seconds.</summary>
public sealed class CameraFieldTransition
{
    public float delay { get; set; }
    public float duration { get; set; }
    public EasingType easing { get; set; }
}

/// <summary>How the zone's camera moves from one pose to another.</summary>
public sealed class CameraTransition
{
    public CameraFieldTransition? position { get; set; }
    public CameraFieldTransition? rotation { get; set; }
    public CameraFieldTransition? fov { get; set; }
}

/// <summary>NOT BUILT YET: a volume that gives the zone's camera another pose. It holds its values and reports nobody.</summary>
public class CameraTrigger : Component
{
    public CameraState? camParams { get; set; }
    public CameraTransition? inTransition { get; set; }
    public CameraTransition? outTransition { get; set; }
}

using System.Numerics;

namespace Nuvra.Engine;

/// <summary>
/// A shape that can be touched and hit by rays. Colliders that are moved by code notice each other if one of them is a
/// trigger.
/// </summary>
public abstract class Collider : Component
{
    private bool m_trigger;

    /// <summary>Middle of the shape in the object's own space.</summary>
    [Field] public Vector3 Center { get; set; }

    /// <summary>Others pass through it, and both are told. It may change at any time: who touches already does not enter anew.</summary>
    [Field]
    public bool Trigger
    {
        get => m_trigger;
        set
        {
            if (m_trigger == value)
                return;
            m_trigger = value;
            // Its body has gained or lost a solid shape.
            if (Running)
                Stage.Physics.Switches++;
        }
    }

    /// <summary>Another collider came into touch with this one.</summary>
    public event Action<Collider>? Entered;

    /// <summary>It was there in the last physics step, and still is.</summary>
    public event Action<Collider>? Stayed;

    /// <summary>It left, was switched off, or is gone.</summary>
    public event Action<Collider>? Exited;

    /// <summary>This one and another, both parts of a <see cref="Body"/>, have met: speeds are those after the bounce.</summary>
    public event Action<Impact>? Hit;

    /// <summary>The player presses it: nothing of the interface lies before it, and nothing nearer waits to be pressed.</summary>
    public event Action<RayHit>? Pressed;

    /// <summary>A particle that minds colliders (<see cref="Particles.Hits"/>) has met it, at this point of the world; it is gone then.</summary>
    public event Action<Particles, Vector3>? Splashed;

    /// <summary>A box along the world's axes around the shape.</summary>
    public abstract Bounds Bounds { get; }

    /// <summary>Where a ray first meets the shape; not if it begins inside.</summary>
    public abstract bool Raycast(Ray ray, float length, out RayHit hit);

    public bool Touches(Collider other) => Shapes.Touch(this, other);

    /// <summary>How often it was switched on: switching off and on ends what it touched, however quick it was.</summary>
    internal int Wakings { get; private set; }

    protected internal override void OnEnabled()
    {
        Wakings++;
        Stage.Physics.Switches++;
    }

    protected internal override void OnDisabled() => Stage.Physics.Switches++;

    internal bool IsPressable => Pressed != null;

    internal bool CanBeSplashed => Splashed != null;

    internal void Splash(Particles particles, Vector3 point) => Splashed?.Invoke(particles, point);

    internal void Press(RayHit hit) => Pressed?.Invoke(hit);

    internal void Enter(Collider other) => Entered?.Invoke(other);

    internal bool HearsStaying => Stayed != null;

    internal void Stay(Collider other) => Stayed?.Invoke(other);

    internal void Exit(Collider other) => Exited?.Invoke(other);

    internal void Meet(Impact impact) => Hit?.Invoke(impact);

    /// <summary>How much larger the object makes lengths; a size of 0 on an axis is a flat shape, not a fault.</summary>
    protected Vector3 Stretch => Vector3.Abs(Object.Scale);
}

/// <summary>Two solid things met.</summary>
/// <param name="Own">The collider that is told.</param>
/// <param name="Other">The one that it met.</param>
/// <param name="Point">Where.</param>
/// <param name="Normal">Points away from the other one.</param>
public readonly record struct Impact(Collider Own, Collider Other, Vector3 Point, Vector3 Normal);

/// <summary>What a ray met.</summary>
public readonly record struct RayHit(Collider Collider, Vector3 Point, Vector3 Normal, float Distance);

[Element("boxCollider")]
public sealed class BoxCollider : Collider
{
    [Field] public Vector3 Size { get; set; } = Vector3.One;

    internal Vector3 Middle => Object.ToWorld(Center);

    internal Vector3 Half => Vector3.Max(Size * Stretch / 2, new Vector3(1e-4f));

    public override Bounds Bounds
    {
        get
        {
            var half = Half;
            var rotation = Object.Rotation;
            var extent = Vector3.Abs(Vector3.Transform(Vector3.UnitX, rotation)) * half.X
                + Vector3.Abs(Vector3.Transform(Vector3.UnitY, rotation)) * half.Y
                + Vector3.Abs(Vector3.Transform(Vector3.UnitZ, rotation)) * half.Z;
            return new Bounds(Middle - extent, Middle + extent);
        }
    }

    public override bool Raycast(Ray ray, float length, out RayHit hit)
    {
        hit = default;
        var rotation = Object.Rotation;
        var back = Quaternion.Inverse(rotation);
        var origin = Vector3.Transform(ray.Origin - Middle, back);
        var direction = Vector3.Transform(ray.Direction, back);
        var half = Half;
        var enter = float.MinValue;
        var leave = float.MaxValue;
        var side = 0;
        for (var axis = 0; axis < 3; axis++)
        {
            if (MathF.Abs(direction[axis]) < 1e-8f)
            {
                if (MathF.Abs(origin[axis]) > half[axis])
                    return false;
                continue;
            }
            var near = (-half[axis] * MathF.Sign(direction[axis]) - origin[axis]) / direction[axis];
            var far = (half[axis] * MathF.Sign(direction[axis]) - origin[axis]) / direction[axis];
            if (near > enter)
            {
                enter = near;
                side = axis;
            }
            leave = Math.Min(leave, far);
        }
        if (enter > leave || enter < 0 || enter > length)
            return false;
        var normal = Vector3.Zero;
        normal[side] = -MathF.Sign(direction[side]);
        hit = new RayHit(this, ray.At(enter), Vector3.Transform(normal, rotation), enter);
        return true;
    }
}

/// <summary>What spheres and capsules have in common: everything within a radius of a line.</summary>
public abstract class RoundCollider : Collider
{
    [Field] public float Radius { get; set; } = 0.5f;

    /// <summary>The ends of the line in the world.</summary>
    internal abstract (Vector3 A, Vector3 B) Core { get; }

    internal abstract float WorldRadius { get; }

    public override Bounds Bounds
    {
        get
        {
            var (a, b) = Core;
            var radius = new Vector3(WorldRadius);
            return new Bounds(Vector3.Min(a, b) - radius, Vector3.Max(a, b) + radius);
        }
    }

    public override bool Raycast(Ray ray, float length, out RayHit hit)
    {
        hit = default;
        var (a, b) = Core;
        var radius = WorldRadius;
        if (Vector3.Distance(ray.Origin, Shapes.Nearest(a, b, ray.Origin)) <= radius)
            return false;
        var distance = Math.Min(Sphere(ray, a, radius), Math.Min(Sphere(ray, b, radius), Side(ray, a, b, radius)));
        // A miss is as far away as can be, and so may be the length.
        if (distance > length || distance == float.MaxValue)
            return false;
        var point = ray.At(distance);
        hit = new RayHit(this, point, Vector3.Normalize(point - Shapes.Nearest(a, b, point)), distance);
        return true;
    }

    private static float Sphere(Ray ray, Vector3 center, float radius)
    {
        var way = ray.Origin - center;
        var along = Vector3.Dot(way, ray.Direction);
        var root = along * along - way.LengthSquared() + radius * radius;
        var distance = root < 0 ? -1 : -along - MathF.Sqrt(root);
        return distance >= 0 ? distance : float.MaxValue;
    }

    private static float Side(Ray ray, Vector3 a, Vector3 b, float radius)
    {
        var axis = b - a;
        if (axis.LengthSquared() < 1e-10f)
            return float.MaxValue;
        var length = axis.Length();
        axis /= length;
        // Seen along the axis, the side is a circle.
        var way = ray.Origin - a;
        var flatWay = way - axis * Vector3.Dot(way, axis);
        var flatDirection = ray.Direction - axis * Vector3.Dot(ray.Direction, axis);
        var square = flatDirection.LengthSquared();
        if (square < 1e-10f)
            return float.MaxValue;
        var along = Vector3.Dot(flatWay, flatDirection);
        var root = along * along - square * (flatWay.LengthSquared() - radius * radius);
        if (root < 0)
            return float.MaxValue;
        var distance = (-along - MathF.Sqrt(root)) / square;
        var height = Vector3.Dot(ray.At(distance) - a, axis);
        return distance >= 0 && height >= 0 && height <= length ? distance : float.MaxValue;
    }
}

[Element("sphereCollider")]
public sealed class SphereCollider : RoundCollider
{
    internal override (Vector3 A, Vector3 B) Core => (Object.ToWorld(Center), Object.ToWorld(Center));

    internal override float WorldRadius => Radius * Math.Max(Stretch.X, Math.Max(Stretch.Y, Stretch.Z));
}

/// <summary>An upright pill.</summary>
[Element("capsuleCollider")]
public sealed class CapsuleCollider : RoundCollider
{
    /// <summary>From end to end.</summary>
    [Field] public float Height { get; set; } = 2;

    internal override (Vector3 A, Vector3 B) Core
    {
        get
        {
            var middle = Object.ToWorld(Center);
            var half = Object.Up * Math.Max(0, Height * Stretch.Y / 2 - WorldRadius);
            return (middle - half, middle + half);
        }
    }

    internal override float WorldRadius => Radius * Math.Max(Stretch.X, Stretch.Z);
}

/// <summary>An outline on the ground or in the interface, as data: nothing bumps into it.</summary>
[Element("polygonCollider")]
public sealed class PolygonCollider : Component
{
    /// <summary>Corners in the object's own space: points="0 0  4 0  4 3".</summary>
    [Field] public List<Vector2> Points { get; set; } = [];
}

using System.Numerics;

namespace Nuvra.Engine;

/// <summary>
/// A circle cast in the plane of x and y: the circle flies straight on and says what it meets first, however far it comes in
/// a frame. For balls that give way to things which don't; what falls and piles up is a <see cref="Body"/>.
/// </summary>
/// <param name="From">Its middle at the beginning.</param>
/// <param name="Direction">Of length 1.</param>
/// <param name="Length">How far it flies.</param>
/// <param name="Radius">Its own.</param>
public readonly record struct SweptCircle(Vector2 From, Vector2 Direction, float Length, float Radius)
{
    /// <summary>Its middle after some way.</summary>
    public Vector2 At(float distance) => From + Direction * distance;

    /// <summary>
    /// The first of all solid colliders of some layers: where they touch, the normal towards the circle, and how far that came.
    /// </summary>
    /// <param name="own">The circle's own collider, if it has one.</param>
    public bool Meets(Stage stage, out RayHit hit, uint layers = Layers.All, Collider? own = null)
    {
        hit = default;
        var found = false;
        var way = this;
        var colliders = stage.Lookup.All<Collider>();
        for (var i = 0; i < colliders.Count; i++)
        {
            var collider = colliders[i];
            if (collider == own || collider.Trigger || !collider.Running || (layers & 1u << collider.Object.Layer) == 0 || !way.Meets(collider, out var nearer))
                continue;
            hit = nearer;
            way = way with { Length = nearer.Distance };
            found = true;
        }
        return found;
    }

    /// <summary>
    /// Whether it flies into a collider. One that it touches already and leaves, or whose inside it is in, lets it go.
    /// </summary>
    public bool Meets(Collider collider, out RayHit hit)
    {
        hit = default;
        // Nearly all of many are out of reach.
        if (collider is OutlineCollider && Vector2.DistanceSquared(From, Vector2.Clamp(From, Outlines.Flat(collider.Bounds.Min), Outlines.Flat(collider.Bounds.Max))) > (Length + Radius) * (Length + Radius))
            return false;
        Span<Vector2> outline = stackalloc Vector2[OutlineCollider.MostCorners];
        outline = outline[..Outlines.Take(collider, outline, out var rounding)];
        if (outline.Length == 0)
            return false;
        if (!Meets(outline, rounding, out var distance, out var normal))
            return false;
        hit = new RayHit(collider, new Vector3(At(distance) - normal * Radius, 0), new Vector3(normal, 0), distance);
        return true;
    }

    /// <param name="outline">Corners of a shape without hollows, counter-clockwise.</param>
    /// <param name="rounding">How far the shape reaches beyond them.</param>
    private bool Meets(ReadOnlySpan<Vector2> outline, float rounding, out float distance, out Vector2 normal)
    {
        var reach = Radius + rounding;
        distance = float.MaxValue;
        normal = default;

        if (Outlines.Holds(outline, From))
            return false;
        var apart = Outlines.From(outline, From);
        if (apart.LengthSquared() <= reach * reach)
        {
            distance = 0;
            normal = Vector2.Normalize(apart);
            return Vector2.Dot(Direction, apart) < 0;
        }

        for (var i = 0; i < outline.Length; i++)
        {
            var way = From - outline[i];
            var along = Vector2.Dot(way, Direction);
            var root = along * along - way.LengthSquared() + reach * reach;
            if (along < 0 && root >= 0 && -along - MathF.Sqrt(root) is var toCorner && toCorner < distance)
            {
                distance = toCorner;
                normal = Vector2.Normalize(way + Direction * toCorner);
            }

            var side = outline[(i + 1) % outline.Length] - outline[i];
            if (side == Vector2.Zero)
                continue;
            var outward = Vector2.Normalize(Outlines.Outward(side));
            var speed = -Vector2.Dot(Direction, outward);
            var height = Vector2.Dot(way, outward) - reach;
            if (speed <= 0 || height < 0 || height / speed >= distance)
                continue;
            var share = Vector2.Dot(way + Direction * (height / speed), side) / side.LengthSquared();
            if (share is < 0 or > 1)
                continue;
            distance = height / speed;
            normal = outward;
        }
        return distance <= Length;
    }
}

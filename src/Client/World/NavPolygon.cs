using System.Numerics;
using Clipper2Lib;

namespace Nuvra.Client.World;

/// <summary>The navigation mesh: the ground on which avatars can walk, at height 0: a border, and holes where something stands.</summary>
public sealed class NavPolygon
{
    /// <summary>Whole numbers in a metre.</summary>
    private const int SCALE_TO_INT_FACTOR = 1000;

    /// <summary>
    /// Millimetres by which a way may overstep a border. Ways run along edges and around corners, where the least rounding would
    /// otherwise bar them.
    /// </summary>
    private const int PLAY = 2;

    /// <summary>A closed line that no way crosses, with the rectangle around it, which tells at once of most that they are elsewhere.</summary>
    private readonly record struct Limit(Vector2[] points, Vector2 low, Vector2 high);

    private readonly Limit[] m_limits;

    private NavPolygon(Paths64 paths)
    {
        contours = [.. paths.Select(static path => path.Select(static point => new Vector3(point.X, 0, point.Y) / SCALE_TO_INT_FACTOR).ToArray())];
        m_limits = [.. Clipper.InflatePaths(paths, PLAY, JoinType.Miter, EndType.Polygon).Select(static path =>
        {
            Vector2[] points = [.. path.Select(static point => new Vector2(point.X, point.Y) / SCALE_TO_INT_FACTOR)];
            return new Limit(points, points.Aggregate(Vector2.Min), points.Aggregate(Vector2.Max));
        })];
    }

    /// <summary>The border first, counter-clockwise, then the holes, the other way round.</summary>
    public Vector3[][] contours { get; }

    /// <summary>Cuts obstacles out of a floor; none if nothing is left.</summary>
    public static NavPolygon? Cut(PolygonCollider floor, IEnumerable<PolygonCollider> obstacles)
    {
        var parts = new PolyTree64();
        Clipper.BooleanOp(ClipType.Difference, [ToPath(floor)], [.. obstacles.Select(ToPath)], parts, FillRule.NonZero);
        // Of a floor that falls apart the largest part counts: there is no way to the others.
        return parts.Cast<PolyPath64>().MaxBy(static part => part.Area()) is { } ground
            ? new NavPolygon([ground.Polygon!, .. ground.Cast<PolyPath64>().Select(static hole => hole.Polygon!)]) : null;
    }

    /// <summary>The object's rotation does not count: a collider's own axes are those of the ground.</summary>
    private static Path64 ToPath(PolygonCollider collider)
    {
        var (place, scale) = (collider.Object.Position, collider.Object.LocalScale);
        Path64 path = [.. collider.Points.Select(point => new Point64(
            (place.X + scale.X * point.X) * SCALE_TO_INT_FACTOR, (place.Z + scale.Z * point.Y) * SCALE_TO_INT_FACTOR))];
        // Where two overlap that were drawn in opposite directions, there would be ground again.
        return Clipper.IsPositive(path) ? path : Clipper.ReversePath(path);
    }

    public bool Contains(Vector3 position)
    {
        var inside = false;
        foreach (var limit in m_limits)
        {
            if (position.Z < limit.low.Y || position.Z > limit.high.Y || position.X > limit.high.X)
                continue;
            var previous = limit.points[^1];
            foreach (var current in limit.points)
            {
                if (previous.Y > position.Z != current.Y > position.Z
                    && position.X < previous.X + (position.Z - previous.Y) / (current.Y - previous.Y) * (current.X - previous.X))
                    inside = !inside;
                previous = current;
            }
        }
        return inside;
    }

    /// <summary>Nothing bars the straight way between two points that lie inside.</summary>
    public bool InLineOfSight(Vector3 start, Vector3 end)
    {
        var (from, to) = (new Vector2(start.X, start.Z), new Vector2(end.X, end.Z));
        var (low, high) = (Vector2.Min(from, to), Vector2.Max(from, to));
        foreach (var limit in m_limits)
        {
            if (low.X > limit.high.X || high.X < limit.low.X || low.Y > limit.high.Y || high.Y < limit.low.Y)
                continue;
            var previous = limit.points[^1];
            var wasLeft = IsLeft(from, to, previous);
            foreach (var current in limit.points)
            {
                var isLeft = IsLeft(from, to, current);
                if (isLeft != wasLeft && IsLeft(previous, current, from) != IsLeft(previous, current, to))
                    return false;
                (previous, wasLeft) = (current, isLeft);
            }
        }
        return true;
    }

    /// <summary>The nearest point on any edge.</summary>
    public Vector3 NearestValidPoint(Vector3 position)
    {
        var nearest = position;
        var least = float.MaxValue;
        foreach (var contour in contours)
        {
            var previous = contour[^1];
            foreach (var current in contour)
            {
                var way = current - previous;
                var point = previous + way * Math.Clamp(Vector3.Dot(position - previous, way) / way.LengthSquared(), 0, 1);
                if (Vector3.DistanceSquared(point, position) is var distance && distance < least)
                    (nearest, least) = (point, distance);
                previous = current;
            }
        }
        return nearest;
    }

    private static bool IsLeft(Vector2 from, Vector2 to, Vector2 point) => (to.X - from.X) * (point.Y - from.Y) > (to.Y - from.Y) * (point.X - from.X);
}

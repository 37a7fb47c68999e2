using System.Numerics;
using Clipper2Lib;

namespace Nuvra.Client.World;

/// <summary>The ground on which avatars can walk, at height 0: a border, and holes where something stands.</summary>
public sealed class NavPolygon
{
    /// <summary>Metres within which a point counts as lying on an edge.</summary>
    private const float EPSILON = 0.5f;

    /// <summary>A point further than this from all edges lies on none: from the tolerance of <see cref="EPSILON"/>.</summary>
    private const float REACH = 0.36f;

    private const int SCALE_TO_INT_FACTOR = 100;

    /// <summary>A closed line with the rectangle around it, which tells at once of most things that they are elsewhere.</summary>
    private readonly record struct Contour(Vector3[] points, Vector2 low, Vector2 high)
    {
        public bool Touches(Vector2 otherLow, Vector2 otherHigh) => otherLow.X <= high.X && otherHigh.X >= low.X && otherLow.Y <= high.Y && otherHigh.Y >= low.Y;
    }

    private readonly Contour[] m_contours;

    public NavPolygon(Vector3[] hull, params Vector3[][] holes) => m_contours = [.. holes.Prepend(hull).Select(static points => new Contour(
        points,
        points.Aggregate(new Vector2(float.MaxValue), static (low, point) => Vector2.Min(low, new(point.X, point.Z))),
        points.Aggregate(new Vector2(float.MinValue), static (high, point) => Vector2.Max(high, new(point.X, point.Z)))))];

    /// <summary>The border first, then the holes.</summary>
    public IEnumerable<Vector3[]> contours => m_contours.Select(static contour => contour.points);

    /// <summary>Cuts obstacles out of a floor; none if nothing is left.</summary>
    public static NavPolygon? Cut(PolygonCollider floor, IEnumerable<PolygonCollider> obstacles)
    {
        var left = Clipper.Difference([ToPath(floor)], new Paths64(obstacles.Select(ToPath)), FillRule.NonZero);
        if (left.Count == 0)
            return null;
        // A floor that falls apart keeps its largest part.
        var border = left.MaxBy(Clipper.Area)!;
        return new NavPolygon(ToPoints(border), [.. left.Where(path => path != border).Select(ToPoints)]);
    }

    /// <summary>The object's rotation does not count: a collider's own axes are those of the ground.</summary>
    private static Path64 ToPath(PolygonCollider collider)
    {
        var (place, scale) = (collider.Object.Position, collider.Object.LocalScale);
        return [.. collider.Points.Select(point => new Point64(
            (long)((place.X + scale.X * point.X) * SCALE_TO_INT_FACTOR), (long)((place.Z + scale.Y * point.Y) * SCALE_TO_INT_FACTOR)))];
    }

    private static Vector3[] ToPoints(Path64 path) =>
        [.. path.Select(static point => new Vector3(point.X / (float)SCALE_TO_INT_FACTOR, 0, point.Y / (float)SCALE_TO_INT_FACTOR))];

    /// <summary>A point on any edge counts as inside.</summary>
    public bool Contains(Vector3 position)
    {
        var place = new Vector2(position.X, position.Z);
        for (var i = 1; i < m_contours.Length; i++)
            if (m_contours[i].Touches(place - new Vector2(REACH), place + new Vector2(REACH)) && Inside(m_contours[i].points, position, false))
                return false;
        return Inside(m_contours[0].points, position, true);
    }

    /// <summary>The straight way between two points that lie inside meets no edge, nor leads through a hole.</summary>
    public bool InLineOfSight(Vector3 start, Vector3 end)
    {
        var low = new Vector2(Math.Min(start.X, end.X), Math.Min(start.Z, end.Z));
        var high = new Vector2(Math.Max(start.X, end.X), Math.Max(start.Z, end.Z));
        foreach (var contour in m_contours)
        {
            if (!contour.Touches(low, high))
                continue;
            var previous = contour.points[^1];
            foreach (var current in contour.points)
            {
                if (LineSegmentsCross(start, end, previous, current))
                    return false;
                previous = current;
            }
        }
        return Contains((start + end) / 2);
    }

    /// <summary>The nearest point on one of the two edges at the corner that is nearest.</summary>
    public Vector3 NearestValidPoint(Vector3 position)
    {
        var (nearest, index, distance) = (m_contours[0].points, 0, float.MaxValue);
        foreach (var contour in contours)
            for (var i = 0; i < contour.Length; i++)
                if (Vector3.DistanceSquared(contour[i], position) is var other && other < distance)
                    (nearest, index, distance) = (contour, i, other);
        var corner = nearest[index];
        var forward = NearestPointOnLineSegment(position, corner, nearest[(index + 1) % nearest.Length]);
        var back = NearestPointOnLineSegment(position, corner, nearest[(index + nearest.Length - 1) % nearest.Length]);
        return Vector3.DistanceSquared(forward, position) < Vector3.DistanceSquared(back, position) ? forward : back;
    }

    internal static bool Inside(Vector3[] points, Vector3 position, bool toleranceOnOutside)
    {
        if (points.Length < 3)
            return false;
        var inside = false;
        var previous = points[^1];
        foreach (var current in points)
        {
            var around = Vector3.Distance(previous, position) + Vector3.Distance(current, position);
            if (around * around - Vector3.DistanceSquared(current, previous) < EPSILON)
                return toleranceOnOutside;
            var (left, right) = previous.X <= current.X ? (previous, current) : (current, previous);
            if (left.X < position.X && position.X <= right.X
                && (position.Z - left.Z) * (right.X - left.X) < (position.X - left.X) * (right.Z - left.Z))
                inside = !inside;
            previous = current;
        }
        return inside;
    }

    /// <summary>Touching is not crossing.</summary>
    internal static bool LineSegmentsCross(Vector3 a, Vector3 b, Vector3 c, Vector3 d)
    {
        double denominator = (b.X - a.X) * (d.Z - c.Z) - (b.Z - a.Z) * (d.X - c.X);
        double r = (a.Z - c.Z) * (d.X - c.X) - (a.X - c.X) * (d.Z - c.Z);
        double s = (b.X - a.X) * (a.Z - c.Z) - (b.Z - a.Z) * (a.X - c.X);
        return denominator != 0 && r != 0 && s != 0 && r / denominator is > 0 and < 1 && s / denominator is > 0 and < 1;
    }

    private static Vector3 NearestPointOnLineSegment(Vector3 point, Vector3 a, Vector3 b)
    {
        var way = b - a;
        var length = way.X * way.X + way.Z * way.Z;
        var t = length == 0 ? 0 : Math.Clamp(((point.X - a.X) * way.X + (point.Z - a.Z) * way.Z) / length, 0, 1);
        return new Vector3(a.X + t * way.X, 0, a.Z + t * way.Z);
    }
}

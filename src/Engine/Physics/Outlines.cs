/*
 * Reduces colliders to corner lists in the plane of x and y and answers whether two of them touch.
 * Touch lets Take fill a buffer for each, then asks whether one lies inside the other, whether a
 * corner comes near enough to an edge, and whether edges cross. The loops join the last corner to
 * the first, and the inside test needs corners in counter-clockwise order.
 */
using System.Numerics;

namespace Nuvra.Engine;

/// <summary>
/// Colliders as seen along z: corners without hollows, counter-clockwise, and a rounded edge around them. A ball has one
/// corner, a pill two.
/// </summary>
internal static class Outlines
{
    /// <returns>How many corners were written; 0 for what has no outline.</returns>
    public static int Take(Collider collider, Span<Vector2> corners, out float rounding)
    {
        rounding = 0;
        switch (collider)
        {
            case BoxCollider box:
                var half = box.Half;
                var right = Flat(box.Object.Right) * half.X;
                // A quarter turn counter-clockwise from the right side, so the four corners keep
                // that order whichever way the flattened side points.
                var up = Vector2.Normalize(new Vector2(-right.Y, right.X)) * half.Y;
                var middle = Flat(box.Middle);
                (corners[0], corners[1], corners[2], corners[3]) = (middle - right - up, middle + right - up, middle + right + up, middle - right + up);
                return 4;
            case OutlineCollider outline:
                outline.Corners.CopyTo(corners);
                return outline.Corners.Length;
            case RoundCollider round:
                var (a, b) = round.Core;
                (corners[0], corners[1]) = (Flat(a), Flat(b));
                rounding = round.WorldRadius;
                return a == b ? 1 : 2;
            default:
                return 0;
        }
    }

    public static bool Touch(Collider a, Collider b)
    {
        Span<Vector2> own = stackalloc Vector2[OutlineCollider.MostCorners];
        Span<Vector2> other = stackalloc Vector2[OutlineCollider.MostCorners];
        own = own[..Take(a, own, out var reach)];
        other = other[..Take(b, other, out var rounding)];
        reach += rounding;
        // One corner is enough for Holds: if others lie outside, edges cross or a corner is near.
        // Roundings of 1 and 2 give a reach of 3, so squared distances up to 9 touch.
        return Holds(own, other[0]) || Holds(other, own[0]) || Near(own, other, reach) || Near(other, own, reach) || Cross(own, other);
    }

    /// <summary>Whether a point is inside; lines and points hold nothing.</summary>
    public static bool Holds(ReadOnlySpan<Vector2> outline, Vector2 point)
    {
        // For the side (4, 0) from (0, 0), outward is (0, -4): the point (1, 1) gives -4 and is
        // inside, while one on the edge gives 0 and is outside.
        for (var i = 0; i < outline.Length; i++)
            if (Vector2.Dot(point - outline[i], Outward(outline[(i + 1) % outline.Length] - outline[i])) >= 0)
                return false;
        return outline.Length > 2;
    }

    /// <summary>From the nearest point of the outline's edge to a point.</summary>
    public static Vector2 From(ReadOnlySpan<Vector2> outline, Vector2 point)
    {
        var least = new Vector2(float.MaxValue);
        for (var i = 0; i < outline.Length; i++)
        {
            var side = outline[(i + 1) % outline.Length] - outline[i];
            var way = point - outline[i];
            // Takes away the part along the side, held between its ends: side (4, 0) and way (6,
            // 3) give 1.5, held to 1, which leaves (2, 3). The floor avoids 0 / 0 for a lone
            // corner, whose side has no length.
            way -= side * Math.Clamp(Vector2.Dot(way, side) / Math.Max(side.LengthSquared(), 1e-10f), 0, 1);
            if (way.LengthSquared() < least.LengthSquared())
                least = way;
        }
        return least;
    }

    public static Vector2 Outward(Vector2 side) => new(side.Y, -side.X);

    public static Vector2 Flat(Vector3 place) => new(place.X, place.Y);

    private static bool Near(ReadOnlySpan<Vector2> outline, ReadOnlySpan<Vector2> points, float reach)
    {
        foreach (var point in points)
            if (From(outline, point).LengthSquared() <= reach * reach)
                return true;
        return false;
    }

    /// <summary>Two that lie across each other, with all corners outside.</summary>
    private static bool Cross(ReadOnlySpan<Vector2> a, ReadOnlySpan<Vector2> b)
    {
        for (var i = 0; i < a.Length; i++)
            for (var j = 0; j < b.Length; j++)
            {
                var (from, to, start, end) = (a[i], a[(i + 1) % a.Length], b[j], b[(j + 1) % b.Length]);
                // The ends of each side must lie strictly to both sides of the other. Ends that
                // only touch give 0 here; Near finds them at distance 0.
                if (Side(from, to, start) * Side(from, to, end) < 0 && Side(start, end, from) * Side(start, end, to) < 0)
                    return true;
            }
        return false;

        static float Side(Vector2 from, Vector2 to, Vector2 point) => Vector2.Dot(Outward(to - from), point - from);
    }
}

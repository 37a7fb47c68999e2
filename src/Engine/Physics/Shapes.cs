using System.Numerics;

namespace Nuvra.Engine;

/// <summary>Whether shapes overlap.</summary>
internal static class Shapes
{
    private const int SearchSteps = 24;

    public static bool Touch(Collider a, Collider b) => (a, b) switch
    {
        (OutlineCollider, _) or (_, OutlineCollider) => Outlines.Touch(a, b),
        (BoxCollider box, BoxCollider other) => Touch(box, other),
        (BoxCollider box, RoundCollider round) => Touch(box, round),
        (RoundCollider round, BoxCollider box) => Touch(box, round),
        (RoundCollider round, RoundCollider other) => Touch(round, other),
        _ => false,
    };

    /// <summary>The point of a line nearest to another point.</summary>
    public static Vector3 Nearest(Vector3 a, Vector3 b, Vector3 point)
    {
        var way = b - a;
        var square = way.LengthSquared();
        return square < 1e-10f ? a : a + way * Math.Clamp(Vector3.Dot(point - a, way) / square, 0, 1);
    }

    /// <summary>From a point to the shape; 0 or less inside.</summary>
    public static float DistanceTo(Collider collider, Vector3 point)
    {
        if (collider is RoundCollider round)
        {
            var (a, b) = round.Core;
            return Vector3.Distance(point, Nearest(a, b, point)) - round.WorldRadius;
        }
        if (collider is OutlineCollider outline)
        {
            var flat = Outlines.Flat(point);
            var depth = point.Z - outline.Bounds.Min.Z;
            return new Vector3(Outlines.Holds(outline.Corners, flat) ? Vector2.Zero : Outlines.From(outline.Corners, flat), depth).Length();
        }
        var box = (BoxCollider)collider;
        var place = Vector3.Transform(point - box.Middle, Quaternion.Inverse(box.Object.Rotation));
        return new Target(true, -box.Half, box.Half).From(place);
    }

    private static bool Touch(RoundCollider a, RoundCollider b)
    {
        var (start, end) = a.Core;
        var (otherStart, otherEnd) = b.Core;
        return Least(start, end, new Target(false, otherStart, otherEnd)) <= a.WorldRadius + b.WorldRadius;
    }

    private static bool Touch(BoxCollider box, RoundCollider round)
    {
        var back = Quaternion.Inverse(box.Object.Rotation);
        var (middle, half) = (box.Middle, box.Half);
        var (a, b) = round.Core;
        return Least(Vector3.Transform(a - middle, back), Vector3.Transform(b - middle, back), new Target(true, -half, half)) <= round.WorldRadius;
    }

    /// <summary>A line between two points, or the box between two corners.</summary>
    private readonly record struct Target(bool IsBox, Vector3 A, Vector3 B)
    {
        public float From(Vector3 point) => Vector3.Distance(point, IsBox ? Vector3.Clamp(point, A, B) : Nearest(A, B, point));
    }

    /// <summary>The least of a distance along a line; it has one valley only, since the shapes have no hollows.</summary>
    private static float Least(Vector3 a, Vector3 b, in Target target)
    {
        if (a == b)
            return target.From(a);
        var (low, high) = (0f, 1f);
        for (var i = 0; i < SearchSteps; i++)
        {
            var third = (high - low) / 3;
            if (target.From(Vector3.Lerp(a, b, low + third)) < target.From(Vector3.Lerp(a, b, high - third)))
                high -= third;
            else
                low += third;
        }
        return target.From(Vector3.Lerp(a, b, (low + high) / 2));
    }

    /// <summary>Two boxes are apart if some direction has a gap between their shadows.</summary>
    private static bool Touch(BoxCollider a, BoxCollider b)
    {
        var way = b.Middle - a.Middle;
        Span<Vector3> sides = stackalloc Vector3[6];
        Fill(sides, a);
        Fill(sides[3..], b);
        for (var i = 0; i < 6; i++)
            if (IsApart(sides[i]))
                return false;
        for (var i = 0; i < 3; i++)
            for (var j = 3; j < 6; j++)
                if (IsApart(Vector3.Cross(sides[i], sides[j])))
                    return false;
        return true;

        bool IsApart(Vector3 axis) => axis.LengthSquared() > 1e-8f && MathF.Abs(Vector3.Dot(way, axis)) > Reach(a, axis) + Reach(b, axis);

        static float Reach(BoxCollider box, Vector3 axis)
        {
            var local = Vector3.Abs(Vector3.Transform(axis, Quaternion.Inverse(box.Object.Rotation)));
            return Vector3.Dot(local, box.Half);
        }

        static void Fill(Span<Vector3> sides, BoxCollider box)
        {
            sides[0] = box.Object.Right;
            sides[1] = box.Object.Up;
            sides[2] = box.Object.Forward;
        }
    }
}

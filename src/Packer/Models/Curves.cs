using System.Numerics;

namespace Nuvra.Packer;

/// <summary>Smooth lines and steps, of which shapes are made.</summary>
internal static class Curves
{
    /// <summary>0 before <paramref name="from"/>, 1 after <paramref name="to"/>, and a soft way between; from may be the larger.</summary>
    public static float Step(float from, float to, float x)
    {
        x = Math.Clamp((x - from) / (to - from), 0, 1);
        return x * x * (3 - 2 * x);
    }

    /// <summary>A place on the smooth line through points, t from 0 to 1.</summary>
    public static Vector3 Through(IReadOnlyList<Vector3> points, float t)
    {
        if (points.Count == 1)
            return points[0];
        var (i, part) = Place(points.Count, t);
        var (b, c) = (points[i], points[i + 1]);
        return Blend(i > 0 ? points[i - 1] : b * 2 - c, b, c, i + 2 < points.Count ? points[i + 2] : c * 2 - b, part);
    }

    public static float Through(IReadOnlyList<float> values, float t)
    {
        if (values.Count == 1)
            return values[0];
        var (i, part) = Place(values.Count, t);
        var (b, c) = (values[i], values[i + 1]);
        var before = i > 0 ? values[i - 1] : b * 2 - c;
        var after = i + 2 < values.Count ? values[i + 2] : c * 2 - b;
        return Blend(new Vector3(before), new Vector3(b), new Vector3(c), new Vector3(after), part).X;
    }

    /// <summary>A place on the straight lines between points.</summary>
    public static Vector3 Straight(IReadOnlyList<Vector3> points, float t)
    {
        var (i, part) = Place(points.Count, t);
        return Vector3.Lerp(points[i], points[i + 1], part);
    }

    private static (int Index, float Part) Place(int count, float t)
    {
        var place = Math.Clamp(t, 0, 1) * (count - 1);
        var index = Math.Min((int)place, count - 2);
        return (index, place - index);
    }

    private static Vector3 Blend(Vector3 a, Vector3 b, Vector3 c, Vector3 d, float t) =>
        0.5f * (2 * b + (c - a) * t + (2 * a - 5 * b + 4 * c - d) * (t * t) + (3 * b - a - 3 * c + d) * (t * t * t));
}

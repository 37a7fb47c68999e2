using System.Numerics;
using SkiaSharp;

namespace Nuvra.Packer;

/// <summary>Closed lines in a plane.</summary>
internal static class Outline
{
    /// <summary>Follows SVG path data, whose y grows downwards, and gives so many points, counter-clockwise with y up; null for data that is no path.</summary>
    public static List<Vector2>? FromPath(string data, Vector2 middle, float scale, int count)
    {
        using var path = SKPath.ParseSvgPathData(data);
        if (path == null)
            return null;
        using var measure = new SKPathMeasure(path, false);
        if (measure.Length <= 0)
            return null;
        var points = new List<Vector2>();
        for (var i = 0; i < count; i++)
        {
            measure.GetPosition(measure.Length * i / count, out var at);
            points.Add(new Vector2(at.X - middle.X, middle.Y - at.Y) * scale);
        }
        var area = 0f;
        for (var i = 0; i < count; i++)
            area += Cross(points[i], points[(i + 1) % count]);
        if (area < 0)
            points.Reverse();
        return points;
    }

    /// <summary>Triangles that fill a counter-clockwise outline: ears are cut off until nothing is left.</summary>
    public static List<int> Fill(IReadOnlyList<Vector2> outline)
    {
        var left = Enumerable.Range(0, outline.Count).ToList();
        var triangles = new List<int>();
        while (left.Count > 3)
        {
            // A line that crosses itself may have no ear: then any corner goes, and the loop still ends.
            var ear = Math.Max(0, Enumerable.Range(0, left.Count).FirstOrDefault(IsEar, -1));
            triangles.AddRange([left[(ear + left.Count - 1) % left.Count], left[ear], left[(ear + 1) % left.Count]]);
            left.RemoveAt(ear);
        }
        triangles.AddRange(left);
        return triangles;

        bool IsEar(int i)
        {
            var (a, b, c) = (outline[left[(i + left.Count - 1) % left.Count]], outline[left[i]], outline[left[(i + 1) % left.Count]]);
            if (Cross(b - a, c - a) <= 1e-12f)
                return false;
            foreach (var index in left)
            {
                var p = outline[index];
                if (p != a && p != b && p != c && Cross(b - a, p - a) >= 0 && Cross(c - b, p - b) >= 0 && Cross(a - c, p - c) >= 0)
                    return false;
            }
            return true;
        }
    }

    private static float Cross(Vector2 a, Vector2 b) => a.X * b.Y - a.Y * b.X;
}

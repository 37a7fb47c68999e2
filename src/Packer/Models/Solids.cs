using System.Numerics;

namespace Nuvra.Packer;

/// <summary>The plain shapes: balls, boxes, tubes and the like. Counts are corners round or along a shape.</summary>
internal static class Solids
{
    /// <summary>The direction so many radians from the crown (+y), turned from the front (+z) towards +x.</summary>
    public static Vector3 Direction(float fromCrown, float fromFront) => new(
        MathF.Sin(fromCrown) * MathF.Sin(fromFront), MathF.Cos(fromCrown), MathF.Sin(fromCrown) * MathF.Cos(fromFront));

    public static Shape Ball(Vector3 radius, int around, int down)
    {
        var ball = new Shape();
        for (var row = 0; row <= down; row++)
            for (var i = 0; i <= around; i++)
            {
                // The seam lies at the back, and a texture's middle at the front.
                var direction = Direction(MathF.PI * row / down, MathF.PI - MathF.Tau * i / around);
                ball.Add(direction * radius, Vector3.Normalize(direction / radius), new Vector2(i / (float)around, row / (float)down));
            }
        ball.JoinRows(down + 1, around + 1);
        return ball;
    }

    /// <summary>A box whose edges are rounded by a radius. Its texture lies on front and back.</summary>
    public static Shape Box(Vector3 size, float round, int corner)
    {
        round = Math.Min(round, Math.Min(size.X, Math.Min(size.Y, size.Z)) / 2);
        var inner = size / 2 - new Vector3(round);
        // An eighth of a ball on each corner of the inner box, joined by flat sides.
        var columns = new List<(float Angle, int X, int Z)>();
        for (var quarter = 0; quarter < 4; quarter++)
            for (var i = 0; i <= corner; i++)
                columns.Add(((quarter + i / (float)corner) * MathF.PI / 2, quarter < 2 ? 1 : -1, quarter is 0 or 3 ? 1 : -1));
        columns.Add((MathF.Tau, 1, 1));
        var rows = new List<(float Angle, int Y)>();
        for (var half = 0; half < 2; half++)
            for (var i = 0; i <= corner; i++)
                rows.Add(((half + i / (float)corner) * MathF.PI / 2, half == 0 ? 1 : -1));
        var box = new Shape();
        foreach (var row in rows)
            foreach (var column in columns)
            {
                var normal = Direction(row.Angle, column.Angle);
                var point = normal * round + inner * new Vector3(column.X, row.Y, column.Z);
                box.Add(point, normal, new Vector2(0.5f - point.X / size.X, 0.5f - point.Y / size.Y));
            }
        box.JoinRows(rows.Count, columns.Count);
        var last = (rows.Count - 1) * columns.Count;
        foreach (var lid in (int[])[0, last])
        {
            var step = corner + 1;
            box.Triangles.AddRange([lid, lid + step, lid + 2 * step, lid, lid + 2 * step, lid + 3 * step]);
        }
        return box;
    }

    /// <summary>Stands on y = 0; both rims are rounded.</summary>
    public static Shape Cylinder(float bottom, float top, float height, float round, int around, int corner)
    {
        round = Math.Min(round, Math.Min(height / 2, Math.Max(bottom, top)));
        var line = new List<(float Radius, float Y, float Out, float Up)> { (0, 0, 0, -1) };
        for (var i = 0; i <= corner; i++)
        {
            var (sin, cos) = MathF.SinCos(MathF.PI / 2 * i / corner);
            line.Add((Math.Max(0, bottom - round + round * sin), round - round * cos, sin, -cos));
        }
        for (var i = 0; i <= corner; i++)
        {
            var (sin, cos) = MathF.SinCos(MathF.PI / 2 * i / corner);
            line.Add((Math.Max(0, top - round + round * cos), height - round + round * sin, cos, sin));
        }
        line.Add((0, height, 0, 1));
        var cylinder = new Shape();
        foreach (var (radius, y, outwards, up) in line)
            for (var i = 0; i <= around; i++)
            {
                var (sin, cos) = MathF.SinCos(MathF.PI - MathF.Tau * i / around);
                cylinder.Add(new Vector3(radius * sin, y, radius * cos), new Vector3(outwards * sin, up, outwards * cos), new Vector2(i / (float)around, 1 - y / height));
            }
        cylinder.JoinRows(line.Count, around + 1);
        return cylinder;
    }

    /// <summary>A ring that lies flat.</summary>
    public static Shape Torus(float radius, float thickness, int around, int section)
    {
        var torus = new Shape();
        for (var row = 0; row <= section; row++)
            for (var i = 0; i <= around; i++)
            {
                var (up, outwards) = MathF.SinCos(MathF.Tau * row / section);
                var (sin, cos) = MathF.SinCos(MathF.PI - MathF.Tau * i / around);
                var normal = new Vector3(outwards * sin, up, outwards * cos);
                torus.Add(new Vector3(radius * sin, 0, radius * cos) + normal * thickness, normal, new Vector2(i / (float)around, row / (float)section));
            }
        torus.JoinRows(section + 1, around + 1);
        return torus;
    }

    /// <summary>Pleats round a lathe: none at <paramref name="From"/> of its outline, full from <paramref name="To"/> on.</summary>
    public readonly record struct Folds(int Count, float Strength, float From, float To);

    /// <summary>An outline of (radius, y) turned round the y axis. A texture runs round it, evenly from top to bottom.</summary>
    public static Shape Lathe(IReadOnlyList<Vector2> outline, bool smooth, float depth, Folds folds, int around, int along)
    {
        var line = outline.Select(point => new Vector3(point, 0)).ToArray();
        var shape = Shape.Sheet(around, along, (u, v) =>
        {
            var point = smooth ? Curves.Through(line, v) : Curves.Straight(line, v);
            var radius = Math.Max(0, point.X);
            if (folds.Count > 0)
                radius *= 1 + folds.Strength * MathF.Sin(u * MathF.Tau * folds.Count) * Curves.Step(folds.From, folds.To, v);
            var (sin, cos) = MathF.SinCos(MathF.PI - MathF.Tau * u);
            return new Vector3(radius * sin, point.Y, radius * cos * depth);
        });
        var (bottom, top) = (outline.Min(point => point.Y), outline.Max(point => point.Y));
        for (var i = 0; i < shape.Uvs.Count; i++)
            shape.Uvs[i] = shape.Uvs[i] with { Y = top > bottom ? (top - shape.Points[i].Y) / (top - bottom) : 0 };
        return shape;
    }

    /// <summary>A round line through points, with a radius for each or for a few places along it, and round ends.</summary>
    /// <param name="flat">Height of its section as a share of its width.</param>
    /// <param name="start">How far the first end stands out: 1 for a half ball, near 0 for the hem of a sleeve.</param>
    public static Shape Tube(IReadOnlyList<Vector3> points, IReadOnlyList<float> radii, float flat, float start, float end, int around, int along)
    {
        // Rings of a round end: thick tubes need more.
        var cap = Math.Max(3, around / 4);
        var rings = new List<(Vector3 Center, Vector3 Way, float Radius, float Lean)>();
        for (var i = 0; i < cap; i++)
        {
            var (sin, cos) = MathF.SinCos(MathF.PI / 2 * i / cap);
            rings.Add((points[0] - Way(0) * radii[0] * cos * start, Way(0), radii[0] * sin, -cos));
        }
        for (var i = 0; i <= along; i++)
        {
            var t = i / (float)along;
            rings.Add((Curves.Through(points, t), Way(t), Math.Max(0.002f, Curves.Through(radii, t)), 0));
        }
        for (var i = cap - 1; i >= 0; i--)
        {
            var (sin, cos) = MathF.SinCos(MathF.PI / 2 * i / cap);
            rings.Add((points[^1] + Way(1) * radii[^1] * cos * end, Way(1), radii[^1] * sin, cos));
        }
        var tube = new Shape();
        var side = Vector3.Cross(MathF.Abs(Way(0.5f).Y) > 0.9f ? Vector3.UnitZ : Vector3.UnitY, rings[0].Way);
        for (var ring = 0; ring < rings.Count; ring++)
        {
            var (center, way, radius, lean) = rings[ring];
            // Each ring takes over the direction of the one before, so that the tube does not twist.
            side = Vector3.Normalize(side - way * Vector3.Dot(side, way));
            var up = Vector3.Cross(way, side);
            for (var i = 0; i <= around; i++)
            {
                var (sin, cos) = MathF.SinCos(MathF.Tau * i / around);
                var outwards = Vector3.Normalize(side * cos * flat + up * sin);
                tube.Add(center + (side * cos + up * sin * flat) * radius,
                    Vector3.Normalize(outwards * MathF.Sqrt(Math.Max(0, 1 - lean * lean)) + way * lean),
                    new Vector2(i / (float)around, ring / (rings.Count - 1f)));
            }
        }
        tube.JoinRows(rings.Count, around + 1);
        return tube;

        Vector3 Way(float t)
        {
            var way = Curves.Through(points, Math.Min(t + 0.01f, 1)) - Curves.Through(points, Math.Max(t - 0.01f, 0));
            return way.LengthSquared() < 1e-14f ? Vector3.UnitY : Vector3.Normalize(way);
        }
    }

    /// <summary>An outline in the plane of x and y made into a slab with rounded edges. Its texture lies on front and back.</summary>
    public static Shape Extrude(IReadOnlyList<Vector2> outline, float depth, float round, int corner)
    {
        var count = outline.Count;
        round = Math.Min(round, depth / 2);
        var outwards = new Vector2[count];
        for (var i = 0; i < count; i++)
        {
            var way = outline[(i + 1) % count] - outline[(i + count - 1) % count];
            outwards[i] = way.LengthSquared() < 1e-12f ? Vector2.UnitY : Vector2.Normalize(new Vector2(way.Y, -way.X));
        }
        var (min, max) = (outline.Aggregate(Vector2.Min), outline.Aggregate(Vector2.Max));
        var size = Vector2.Max(max - min, new Vector2(1e-6f));
        var slab = new Shape();
        for (var row = 0; row <= 2 * corner + 1; row++)
        {
            var front = row <= corner;
            var (sin, cos) = MathF.SinCos(MathF.PI / 2 * (front ? row : 2 * corner + 1 - row) / corner);
            var z = (depth / 2 - round + round * cos) * (front ? 1 : -1);
            for (var i = 0; i <= count; i++)
            {
                var place = outline[i % count] - outwards[i % count] * round * (1 - sin);
                slab.Add(new Vector3(place, z), new Vector3(outwards[i % count] * sin, front ? cos : -cos),
                    new Vector2((max.X - place.X) / size.X, (max.Y - place.Y) / size.Y));
            }
        }
        slab.JoinRows(2 * corner + 2, count + 1);
        var back = (2 * corner + 1) * (count + 1);
        foreach (var index in Outline.Fill(outline))
            slab.Triangles.Add(index);
        foreach (var index in Outline.Fill(outline))
            slab.Triangles.Add(back + index);
        return slab;
    }
}

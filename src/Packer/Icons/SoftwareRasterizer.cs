using System.Buffers;
using System.Numerics;
using System.Runtime.Intrinsics;
using Nuvra.Engine;

namespace Nuvra.Packer;

/// <summary>
/// Draws a figure on the processor as the shader "surface" does on the card, on a clear ground and as large as fits. What
/// changes there must change here.
/// </summary>
internal sealed class SoftwareRasterizer
{
    /// <summary>Points along each side of a pixel, and of a block of them that gets its colour at once.</summary>
    private const int Fineness = 4;
    private const int Block = 2;
    private const uint AllPoints = 0b1111;

    /// <summary>Share of the picture that stays free at each side.</summary>
    private const float Margin = 0.05f;

    /// <summary>The viewer's distance, in sizes of the figure: enough to see some depth.</summary>
    private const float Distance = 3;

    /// <summary>
    /// Width of every outline that a material of the usual width has, as a share of the picture: a ring looks like a coat
    /// then, though it is much smaller.
    /// </summary>
    private const float OutlineWidth = 0.014f;
    private const float UsualOutline = 0.0085f;

    /// <summary>Metres by which something see-through counts as nearer, lest it sink into what it lies on.</summary>
    private const float Lift = 0.004f;

    /// <summary>Where the points of a block are.</summary>
    private static readonly Vector128<float> s_columns = Vector128.Create(0f, 1, 0, 1);
    private static readonly Vector128<float> s_rows = Vector128.Create(0f, 0, 1, 1);

    private static readonly Lighting s_light = new();
    private static readonly Vector3 s_toKey = -Vector3.Normalize(s_light.KeyDirection);
    private static readonly Vector3 s_toFill = -Vector3.Normalize(s_light.FillDirection);
    private static readonly Vector3 s_toRim = -Vector3.Normalize(s_light.RimDirection);
    private static readonly Vector3 s_keyShine = Vector3.Normalize(s_toKey + Vector3.UnitZ);
    private static readonly Vector3 s_rimShine = Vector3.Normalize(s_toRim + Vector3.UnitZ);

    private enum Pass
    {
        Solid,
        Outline,
        SeeThrough,
    }

    /// <summary>A corner in the picture.</summary>
    /// <param name="X">Points from the left.</param>
    /// <param name="Y">Points from the top.</param>
    /// <param name="Nearness">One by the distance from the viewer, which runs evenly over the picture.</param>
    /// <param name="Depth">The same, for what hides what.</param>
    private readonly record struct Point(float X, float Y, float Nearness, float Depth);

    private readonly int m_size;
    private readonly Vector4[] m_colors;
    private readonly float[] m_depths;

    /// <summary>Points by which the outline of what shows here reaches out.</summary>
    private readonly byte[] m_reaches;
    private readonly Vector3 m_center;
    private readonly float m_distance;
    private readonly Plane m_cut;

    /// <summary>Points for a metre at the figure's middle, and where that middle is.</summary>
    private readonly float m_scale;
    private readonly Vector2 m_middle;

    private SoftwareRasterizer(Figure figure, int size)
    {
        m_size = size * Fineness;
        m_colors = Rent<Vector4>();
        m_depths = Rent<float>();
        m_reaches = Rent<byte>();
        var bounds = figure.Bounds;
        m_center = bounds.Center;
        m_cut = figure.Cut;
        m_distance = Math.Max(1e-3f, bounds.Size.Length()) * Distance;
        (m_scale, m_middle) = (1, default);
        var (min, max) = (new Vector2(float.MaxValue), new Vector2(float.MinValue));
        foreach (var place in figure.Places)
        {
            var point = Project(place, 0);
            (min, max) = (Vector2.Min(min, new Vector2(point.X, point.Y)), Vector2.Max(max, new Vector2(point.X, point.Y)));
        }
        m_scale = m_size * (1 - 2 * (Margin + OutlineWidth)) / Math.Max(1e-6f, Math.Max(max.X - min.X, max.Y - min.Y));
        m_middle = new Vector2(m_size / 2f) - (min + max) / 2 * m_scale;
    }

    /// <summary>Hundreds of figures are drawn, each on 20 MB: that room is used again.</summary>
    private T[] Rent<T>()
    {
        var room = ArrayPool<T>.Shared.Rent(m_size * m_size);
        Array.Clear(room, 0, m_size * m_size);
        return room;
    }

    public static Picture Draw(Figure figure, int size)
    {
        figure = figure.Rounded();
        var rasterizer = new SoftwareRasterizer(figure, size);
        var solid = figure.Parts.Where(static part => part.Material.Surface is Surface.Lit or Surface.Unlit).OrderBy(static part => part.Material.Order).ThenBy(static part => part.Layer).ToList();
        foreach (var part in solid)
            rasterizer.Draw(part, Pass.Solid);
        rasterizer.Surround();
        foreach (var part in solid)
            if (part.Material.Outline > 0)
                rasterizer.Draw(part, Pass.Outline);
        foreach (var part in figure.Parts.Except(solid).OrderBy(static part => part.Material.Order).ThenBy(static part => part.Indices.Average(index => part.Corners[index].Place.Z)))
            rasterizer.Draw(part, Pass.SeeThrough);
        var picture = rasterizer.Shrink();
        ArrayPool<Vector4>.Shared.Return(rasterizer.m_colors);
        ArrayPool<float>.Shared.Return(rasterizer.m_depths);
        ArrayPool<byte>.Shared.Return(rasterizer.m_reaches);
        return picture;
    }

    private Point Project(Vector3 place, float lift)
    {
        var from = place - m_center;
        var nearness = 1 / (m_distance - from.Z);
        var scale = m_scale * m_distance * nearness;
        return new Point(m_middle.X - from.X * scale, m_middle.Y - from.Y * scale, nearness, 1 / (m_distance - from.Z - lift));
    }

    private void Draw(Figure.Part part, Pass pass)
    {
        var outline = pass == Pass.Outline ? OutlineWidth * m_size / m_scale * part.Material.Outline / UsualOutline : 0;
        var points = Array.ConvertAll(part.Corners, corner =>
            Project(corner.Place + corner.Normal * (outline * (corner.Color >> 24) / 255), pass switch { Pass.SeeThrough => Lift, Pass.Outline => -outline / 2, _ => 0 }));
        for (var i = 0; i < part.Indices.Length; i += 3)
        {
            var (a, b, c) = (part.Indices[i], part.Indices[i + 1], part.Indices[i + 2]);
            var area = Area(points[a], points[b], points[c].X, points[c].Y);
            // Only the far side of an outline shows.
            if (area > 0 ? pass != Pass.Outline : area < 0 && (pass == Pass.Outline || part.Material.TwoSided))
                Fill(part, pass, a, b, c, points, area);
        }
    }

    private static float Area(Point a, Point b, float x, float y) => (b.X - a.X) * (y - a.Y) - (b.Y - a.Y) * (x - a.X);

    private void Fill(Figure.Part part, Pass pass, int first, int second, int third, Point[] points, float area)
    {
        var (a, b, c) = (points[first], points[second], points[third]);
        // The shares of the corners, which change evenly over the picture.
        var across = new Vector3(b.Y - c.Y, c.Y - a.Y, a.Y - b.Y) / area;
        var down = new Vector3(c.X - b.X, a.X - c.X, b.X - a.X) / area;
        var start = new Vector3(Area(b, c, 0.5f, 0.5f), Area(c, a, 0.5f, 0.5f), Area(a, b, 0.5f, 0.5f)) / area;
        var nearness = new Vector3(a.Nearness, b.Nearness, c.Nearness);
        var reach = (byte)(OutlineWidth * m_size * part.Material.Outline / UsualOutline * (part.Corners[first].Color >> 24) / 255);
        var (left, right) = Range(a.X, b.X, c.X);
        var (top, bottom) = Range(a.Y, b.Y, c.Y);
        var (startU, startV, startW) = (Vector128.Create(start.X), Vector128.Create(start.Y), Vector128.Create(start.Z));
        var (acrossU, acrossV, acrossW) = (Vector128.Create(across.X), Vector128.Create(across.Y), Vector128.Create(across.Z));
        for (var y = top; y < bottom; y += Block)
        {
            var rows = Vector128.Create((float)y) + s_rows;
            var (downU, downV, downW) = (down.X * rows, down.Y * rows, down.Z * rows);
            for (var x = left; x < right; x += Block)
            {
                // The four points of a block at once: most lie outside, or behind something.
                var columns = Vector128.Create((float)x) + s_columns;
                var u = startU + acrossU * columns + downU;
                var v = startV + acrossV * columns + downV;
                var w = startW + acrossW * columns + downW;
                var outside = Vector128.LessThan(Vector128.MinNative(u, Vector128.MinNative(v, w)), Vector128<float>.Zero);
                if (outside.ExtractMostSignificantBits() == AllPoints)
                    continue;
                var depths = u * a.Depth + v * b.Depth + w * c.Depth;
                var (upper, lower) = (y * m_size + x, (y + 1) * m_size + x);
                var present = Vector128.Create(m_depths[upper], m_depths[upper + 1], m_depths[lower], m_depths[lower + 1]);
                var hidden = outside | Vector128.LessThan(depths, present);
                var shown = ~hidden.ExtractMostSignificantBits() & AllPoints;
                if (shown == 0)
                    continue;
                var point = BitOperations.TrailingZeroCount(shown);
                var shares = new Vector3(u[point], v[point], w[point]) * nearness;
                shares /= Vector3.Dot(shares, Vector3.One);
                if (Plane.DotCoordinate(m_cut, part.Corners[first].Place * shares.X + part.Corners[second].Place * shares.Y + part.Corners[third].Place * shares.Z) > 0)
                    continue;
                var color = Shade(part, pass, first, second, third, shares.X, shares.Y, shares.Z);
                for (; shown != 0; shown &= shown - 1)
                {
                    point = BitOperations.TrailingZeroCount(shown);
                    var place = (point < Block ? upper : lower) + point % Block;
                    // Colours have their alpha multiplied in.
                    if (pass == Pass.SeeThrough)
                        m_colors[place] = Vector4.Min(Vector4.One, color + m_colors[place] * (1 - color.W));
                    else
                        (m_colors[place], m_depths[place], m_reaches[place]) = (color, depths[point], reach);
                }
            }
        }

        // Whole blocks: the first and the one after the last.
        (int, int) Range(float a, float b, float c) => (
            (int)Math.Clamp(MathF.Min(a, MathF.Min(b, c)), 0, m_size) / Block * Block,
            (int)Math.Clamp(MathF.Ceiling(MathF.Max(a, MathF.Max(b, c))), 0, m_size));
    }

    /// <summary>
    /// Draws the line around all of it. Where clothes are open, below a hat or at a hem, the far side of their outline is not
    /// there to show.
    /// </summary>
    private void Surround()
    {
        // Where several points reach the last one counts. Backwards that is the first, and each place gets its colour once.
        for (var y = m_size - 2; y > 0; y--)
            for (var x = m_size - 2; x > 0; x--)
            {
                var place = y * m_size + x;
                if (m_reaches[place] is not (> 0 and var reach) || m_depths[place - 1] > 0 && m_depths[place + 1] > 0 && m_depths[place - m_size] > 0 && m_depths[place + m_size] > 0)
                    continue;
                var color = Line(m_colors[place].AsVector3());
                for (var row = Math.Max(0, y - reach); row <= Math.Min(m_size - 1, y + reach); row++)
                {
                    var half = (int)MathF.Sqrt(reach * reach - (row - y) * (row - y));
                    var (first, last) = (Math.Max(0, x - half), Math.Min(m_size - 1, x + half));
                    foreach (ref var present in m_colors.AsSpan(row * m_size + first, last - first + 1))
                        if (present.W == 0)
                            present = color;
                }
            }
    }

    private static Vector4 Line(Vector3 color) => new(Vector3.Lerp(color * 0.55f, s_light.Outline, 0.62f), 1);

    /// <summary>The colour of a point of a triangle, of which its corners have these shares.</summary>
    private static Vector4 Shade(Figure.Part part, Pass pass, int first, int second, int third, float u, float v, float w)
    {
        ref readonly var a = ref part.Corners[first];
        ref readonly var b = ref part.Corners[second];
        ref readonly var c = ref part.Corners[third];
        var material = part.Material;
        var color = (Unpack(a.Color) * u + Unpack(b.Color) * v + Unpack(c.Color) * w) * (1 / 255f);
        if (pass != Pass.SeeThrough)
            color.W = 1;
        color *= new Vector4(material.Color.R, material.Color.G, material.Color.B, material.Color.A);
        color = new Vector4(color.AsVector3() * color.W, color.W);
        if (material.Texture is { } texture)
            color *= Read(texture.Levels[0], (a.Uv * u + b.Uv * v + c.Uv * w) * material.TextureScale + material.TextureOffset, material.Wrap);
        var rgb = color.AsVector3();
        if (pass == Pass.Outline)
            return Line(rgb);
        if (material.Surface is Surface.Lit or Surface.LitTransparent)
        {
            var normal = Vector3.Normalize(a.Normal * u + b.Normal * v + c.Normal * w);
            if (material.TwoSided && normal.Z < 0)
                normal = -normal;
            var key = MathF.Max(0, Vector3.Dot(normal, s_toKey));
            var rim = MathF.Max(0, Vector3.Dot(normal, s_toRim));
            rgb *= s_light.Ambient + s_light.KeyColor * key + s_light.FillColor * MathF.Max(0, Vector3.Dot(normal, s_toFill)) + s_light.RimColor * rim;
            if (material.Shine > 0 && key > 0)
                rgb += s_light.KeyColor * (MathF.Pow(MathF.Max(0, Vector3.Dot(normal, s_keyShine)), material.ShinePower) * material.Shine * 1.5f * color.W);
            if (material.Shine > 0 && rim > 0)
                rgb += s_light.RimColor * (MathF.Pow(MathF.Max(0, Vector3.Dot(normal, s_rimShine)), material.ShinePower) * material.Shine * 0.75f * color.W);
        }
        return Vector4.Min(Vector4.One, new Vector4(rgb, pass == Pass.Solid ? 1 : color.W));
    }

    private static Vector4 Unpack(uint color) => Vector128.ConvertToSingle(Vector128.WidenLower(Vector128.WidenLower(Vector128.CreateScalar(color).AsByte())).AsInt32()).AsVector4();

    private static Vector4 Read(Picture picture, Vector2 uv, bool wrap)
    {
        var x = uv.X * picture.Width - 0.5f;
        var y = uv.Y * picture.Height - 0.5f;
        var (left, top) = ((int)MathF.Floor(x), (int)MathF.Floor(y));
        return Vector4.Lerp(
            Vector4.Lerp(At(left, top), At(left + 1, top), x - left),
            Vector4.Lerp(At(left, top + 1), At(left + 1, top + 1), x - left), y - top) * (1 / 255f);

        Vector4 At(int column, int row)
        {
            column = wrap ? (column % picture.Width + picture.Width) % picture.Width : Math.Clamp(column, 0, picture.Width - 1);
            row = wrap ? (row % picture.Height + picture.Height) % picture.Height : Math.Clamp(row, 0, picture.Height - 1);
            return Unpack(BitConverter.ToUInt32(picture.Pixels, (row * picture.Width + column) * 4));
        }
    }

    /// <summary>Makes one pixel out of all its points.</summary>
    private Picture Shrink()
    {
        var picture = new Picture(m_size / Fineness, m_size / Fineness);
        for (var y = 0; y < picture.Height; y++)
            for (var x = 0; x < picture.Width; x++)
            {
                var sum = Vector4.Zero;
                for (var row = 0; row < Fineness; row++)
                    for (var column = 0; column < Fineness; column++)
                        sum += m_colors[(y * Fineness + row) * m_size + x * Fineness + column];
                sum = sum * (255f / (Fineness * Fineness)) + new Vector4(0.5f);
                var place = (y * picture.Width + x) * 4;
                (picture.Pixels[place], picture.Pixels[place + 1], picture.Pixels[place + 2], picture.Pixels[place + 3]) = ((byte)sum.X, (byte)sum.Y, (byte)sum.Z, (byte)sum.W);
            }
        return picture;
    }
}

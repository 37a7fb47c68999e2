using System.Numerics;
using Nuvra.Engine;

namespace Nuvra.Packer;

/// <summary>
/// Shapes that text cannot say well: the avatars' head and what follows its curve. All of them lie round the head's
/// middle. Angles are degrees from the front, positive towards +x, and degrees from the crown.
/// </summary>
internal static class FigureShapes
{
    private const float HalfWidth = 0.405f;
    private const float HalfHeight = 0.352f;
    private const float HalfDepth = 0.362f;

    /// <summary>Width and height of the square that a face is drawn on, in metres.</summary>
    private const float FaceSize = 0.84f;

    /// <summary>Where the skin is in a direction: between ball and box, fuller at the cheeks, narrower on top.</summary>
    private static Vector3 Skin(Vector3 direction)
    {
        const float Power = 2.45f;
        var (x, y, z) = (MathF.Abs(direction.X), MathF.Abs(direction.Y), MathF.Abs(direction.Z));
        var p = direction / MathF.Pow(MathF.Pow(x, Power) + MathF.Pow(y, Power) + MathF.Pow(z, Power), 1 / Power);
        var cheeks = 1 + 0.045f * Curves.Step(0.15f, -0.55f, p.Y) - 0.05f * Curves.Step(0.3f, 1, p.Y);
        return new Vector3(p.X * HalfWidth * cheeks, p.Y * HalfHeight, p.Z * HalfDepth);
    }

    private static Vector3 Direction(float fromFront, float fromCrown) =>
        Solids.Direction(fromCrown * Poses.DegreesToRadians, fromFront * Poses.DegreesToRadians);

    public static Shape Head(int around, int down) =>
        Shape.Sheet(around, down, (u, v) => Skin(Direction(u * 360, v * 180)));

    /// <summary>A patch just over the skin for one face out of a sheet of faces.</summary>
    public static Shape Face(int column, int row, int columns, int rows, int around, int down)
    {
        var face = Shape.Sheet(around, down, (u, v) => Skin(Direction(-66 + 132 * u, 43 + 103 * v)) * 1.003f, Vector3.UnitZ);
        face.ProjectFromFront(Vector2.Zero, new Vector2(FaceSize));
        for (var i = 0; i < face.Uvs.Count; i++)
            face.Uvs[i] = (face.Uvs[i] + new Vector2(column, row)) / new Vector2(columns, rows);
        return face;
    }

    /// <summary>A head of hair: from the crown down to a hairline, thinning at its edge.</summary>
    /// <param name="Line">Pairs of an angle from the front and one from the crown; both sides are alike when none is negative.</param>
    /// <param name="Thickness">In metres.</param>
    /// <param name="Strands">Waves round the head.</param>
    /// <param name="Ripple">Their height as a share of the hair's thickness.</param>
    /// <param name="Scallops">Degrees by which the hairline follows the strands.</param>
    /// <param name="Fullness">More thickness away from the crown, in metres.</param>
    public sealed record HairStyle(IReadOnlyList<Vector2> Line, float Thickness, int Strands, float Ripple, float Scallops, float Fullness);

    public static Shape Hair(HairStyle style, int around, int down)
    {
        const float EdgeAngle = 12;
        const int EdgeRows = 3;
        const float Whorl = 40;
        const float WhorlEnd = 60;
        // For each part of the ripple.
        const float Dark = 1.4f;
        var edgeFrom = 1 - EdgeRows / (float)down;
        var longest = style.Line.Max(place => place.Y);
        var hair = Shape.Sheet(around, down, (u, v) =>
        {
            var fromFront = u * 360;
            var strand = Strand(u);
            var full = Hairline(style.Line, fromFront) + style.Scallops * (MathF.Pow(strand, 0.6f) - 0.5f) - EdgeAngle;
            var edge = Math.Max(0, (v - edgeFrom) / (1 - edgeFrom));
            // The rows of all strands lie side by side; those that a short one does not need gather at its end. Rows that
            // each strand spread for itself would cut through the head where a fringe meets longer hair.
            var fromCrown = Math.Min(v / edgeFrom, 1) * (longest - EdgeAngle);
            var near = full * 0.1f;
            var beyond = (fromCrown - full + near) / near;
            if (beyond > 0)
                fromCrown = full - near + near * beyond / (1 + beyond);
            if (edge > 0)
                fromCrown += (full + EdgeAngle - fromCrown) * edge;
            fromCrown = Math.Max(0.06f, fromCrown);
            // Strands leave the crown in a whorl.
            var direction = Direction(fromFront + Whorl * Curves.Step(WhorlEnd, 0, fromCrown), fromCrown);
            var ripple = 1 + style.Ripple * (strand - 0.5f) * 2 * Curves.Step(0, 45, fromCrown);
            var thickness = style.Thickness * ripple + style.Fullness * Curves.Step(0, 60, fromCrown);
            return Skin(direction) + direction * thickness * (MathF.Sqrt(Math.Max(0, 1 - edge * edge)) * 1.12f - 0.12f);
        });
        // From afar the relief is too fine to be seen, the dark between the strands is not.
        hair.Shades = [.. hair.Uvs.Select(uv => 1 - Dark * style.Ripple * MathF.Pow(1 - Strand(uv.X), 3) * Depth(uv.X) * Curves.Step(0.02f, 0.25f, uv.Y))];
        return hair;

        float Strand(float u) => MathF.Abs(MathF.Cos(u * MathF.PI * style.Strands));

        // All gaps alike would make a pumpkin.
        float Depth(float u) => 0.65f + 0.35f * MathF.Cos(2.4f * MathF.Floor(u * style.Strands));
    }

    private static float Hairline(IReadOnlyList<Vector2> line, float fromFront)
    {
        if (fromFront > 180)
            fromFront -= 360;
        if (line[0].X >= 0)
            fromFront = MathF.Abs(fromFront);
        if (fromFront <= line[0].X)
            return line[0].Y;
        for (var i = 1; i < line.Count; i++)
            if (fromFront <= line[i].X)
                return float.Lerp(line[i - 1].Y, line[i].Y, Curves.Step(line[i - 1].X, line[i].X, fromFront));
        return line[^1].Y;
    }

    /// <summary>A thick lock that lies on the head: places on it as pairs of angles, and a radius for each.</summary>
    public static Shape Lock(IReadOnlyList<Vector2> way, IReadOnlyList<float> radii, float above, int around, int along)
    {
        // Round, it would stand out like a knob.
        const float Flat = 0.55f;
        var hair = Solids.Tube([.. way.Select(place => Skin(Direction(place.X, place.Y)) + Direction(place.X, place.Y) * above)], radii, 1, 1, 1, around, along);
        hair.Warp(static point =>
        {
            var skin = Skin(Vector3.Normalize(point));
            return Vector3.Lerp(skin, point, Flat);
        });
        return hair;
    }

    /// <summary>Balls spread evenly over the head down to a hairline.</summary>
    public static Shape Curls(IReadOnlyList<Vector2> line, int count, float radius, int around, int down)
    {
        const float GoldenAngle = 137.508f;
        var curls = new Shape();
        for (var i = 0; i < count; i++)
        {
            var fromFront = i * GoldenAngle % 360;
            var fromCrown = MathF.Acos(1 - 1.62f * (i + 0.5f) / count) / Poses.DegreesToRadians;
            if (fromCrown > Hairline(line, fromFront))
                continue;
            var middle = Skin(Direction(fromFront, fromCrown)) * 1.10f + new Vector3(0, 0.015f, 0);
            // A little larger and smaller in turn, so that they do not look like a machine's.
            var ball = Solids.Ball(new Vector3(radius * (1 + 0.15f * MathF.Sin(i * 7))), around, down);
            var first = curls.Points.Count;
            for (var corner = 0; corner < ball.Points.Count; corner++)
                curls.Add(middle + ball.Points[corner], ball.Normals[corner], ball.Uvs[corner]);
            curls.Triangles.AddRange(ball.Triangles.Select(index => first + index));
        }
        return curls;
    }
}

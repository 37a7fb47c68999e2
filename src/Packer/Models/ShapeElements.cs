/*
 * Builds shapes from elements of a model's text. A table links each element name to a function
 * that reads the element's attributes and hands them to the shape builders; Make looks the name up
 * and runs that function, and Bend then changes the finished shape in place by further attributes
 * of the same element. The detail factor passes through Round, which turns it into numbers of
 * corners. Where input is faulty, the code reports it on the element and goes on with values that
 * still give a shape.
 */
using System.Numerics;
using Nuvra.Engine;

namespace Nuvra.Packer;

/// <summary>The shapes that a model's text can name, with their attributes.</summary>
internal static class ShapeElements
{
    /// <summary>
    /// Ordinal order makes names case-sensitive and gives Names the same sequence under every
    /// culture.
    /// </summary>
    private static readonly SortedDictionary<string, Func<ModelElement, float, Shape>> s_shapes = new(StringComparer.Ordinal)
    {
        ["ball"] = (e, detail) => Solids.Ball(Positive(e, "radius"), Round(20, detail), Round(13, detail)),
        ["box"] = (e, detail) => Solids.Box(Positive(e, "size"), Math.Max(0.001f, e.Number("round", 0.05f)), Round(2, detail, 1)),
        ["cylinder"] = (e, detail) =>
        {
            // A single number serves both ends; of several, only the first and the last count.
            var radii = e.Numbers("radius");
            return Solids.Cylinder(radii[0], radii[^1], e.Number("height"), Math.Max(0.001f, e.Number("round", 0.02f)), Round(20, detail), Round(2, detail, 1));
        },
        ["torus"] = (e, detail) => Solids.Torus(e.Number("radius"), e.Number("thickness"), Round(24, detail), Round(9, detail)),
        ["lathe"] = (e, detail) =>
        {
            var profile = e.Points("profile", 2, 2);
            var folds = e.Numbers("folds", 4, [0, 0, 0, 1]);
            // Each fold gets four corners around, fewer below detail 1 but no more above it: 12
            // folds at detail 1 give 48 instead of 22, at detail 0.5 they give 24. Lengthwise
            // there is at least one row for each section of the profile.
            return Solids.Lathe([.. profile.Select(point => new Vector2(point.X, point.Y))], e.Text("corners") != "sharp", e.Number("depth", 1),
                new Solids.Folds((int)folds[0], folds[1], folds[2], folds[3]),
                Math.Max(Round(22, detail), (int)(folds[0] * 4 * Math.Min(1, detail))), Round(1.7f * profile.Length, detail, profile.Length - 1));
        },
        ["tube"] = (e, detail) =>
        {
            var points = e.Points("points", 3, 2);
            var ends = e.Numbers("ends", -1, [1]);
            // Two points make a straight tube, for which 2 sections do; otherwise each stretch
            // between points gets 4, so 4 points give 12 at detail 1.
            return Solids.Tube(points, Radii(e), e.Number("flat", 1), ends[0], ends[^1], Round(10, detail), Round(points.Length == 2 ? 2 : 4 * (points.Length - 1), detail, 1));
        },
        ["extrude"] = (e, detail) =>
        {
            var outline = Outline.FromPath(e.Text("path") ?? "", e.Pair("middle", Vector2.Zero), e.Number("unit", 0.01f), Round(48, detail, 8));
            if (outline == null)
                e.Fault("<extrude> needs path, an outline written like the data of an SVG path");
            // After a fault a triangle takes the outline's place, counter-clockwise like the
            // outlines that FromPath gives.
            return Solids.Extrude(outline ?? [Vector2.Zero, Vector2.UnitX, Vector2.UnitY], e.Number("depth"), Math.Max(0.001f, e.Number("round", 0.01f)), Round(2, detail, 1));
        },
        ["sheet"] = (e, detail) =>
        {
            // Lies flat and faces up; its texture's upper edge lies towards -z, where a zone camera looks.
            var size = e.Pair("size");
            var parts = e.Count("parts", 1, 200);
            var times = e.Pair("texture", Vector2.One);
            // u runs against x because +x is on the left when looking towards -z; otherwise the
            // picture would be mirrored.
            var sheet = Shape.Sheet(parts, parts, (u, v) => new Vector3((0.5f - u) * size.X, 0, (v - 0.5f) * size.Y), Vector3.UnitY);
            // Sheet gives coordinates from 0 to 1; a texture of "3 2" stretches them to 3 across
            // and 2 down.
            for (var i = 0; i < sheet.Uvs.Count; i++)
                sheet.Uvs[i] *= times;
            return sheet;
        },
        ["head"] = (_, detail) => FigureShapes.Head(Round(29, detail), Round(21, detail)),
        ["face"] = (e, detail) =>
        {
            var (cell, cells) = (e.Pair("cell", Vector2.Zero), e.Pair("cells", Vector2.One));
            return FigureShapes.Face((int)cell.X, (int)cell.Y, Math.Max(1, (int)cells.X), Math.Max(1, (int)cells.Y), Round(16, detail), Round(14, detail));
        },
        ["hair"] = (e, detail) =>
        {
            // 14 strands get 56 corners around at detail 1 and 28 at detail 0.5 or less, since the
            // factor never drops below 1.
            var strands = e.Count("strands", 14, 60);
            var style = new FigureShapes.HairStyle(Hairline(e), e.Number("thickness", 0.05f), strands, e.Number("ripple", 0.1f), e.Number("scallops", 5), e.Number("fullness", 0));
            // An even number of corners for each strand keeps all strands alike.
            return FigureShapes.Hair(style, strands * Math.Max(1, (int)MathF.Round(2 * detail)) * 2, Round(16, detail));
        },
        ["lock"] = (e, detail) =>
        {
            var way = e.Points("way", 2, 2);
            return FigureShapes.Lock([.. way.Select(place => new Vector2(place.X, place.Y))], Radii(e), e.Number("above", 0.05f), Round(10, detail), Round(4 * (way.Length - 1), detail));
        },
        ["curls"] = (e, detail) => FigureShapes.Curls(Hairline(e), e.Count("count", 80), e.Number("radius", 0.092f), Round(9, detail), Round(6, detail)),
        ["shore"] = (e, detail) =>
        {
            var (at, colors) = (e.Numbers("at", -1, [0]), e.Colors("colors"));
            // Shore reads both lists with one index, so their lengths must agree.
            if (colors.Length != at.Length)
            {
                // With a single pair Shore has nothing to blend and paints the whole ring white.
                e.Fault("<shore> takes as many colors as distances in at");
                (at, colors) = ([0], [Color.White]);
            }
            // Shore divides by tile, hence its lower limit.
            var coast = new Nature.Coast(e.Pair("size"), e.Number("from"), e.Number("to"), e.Number("ragged", 0), e.Number("slope", 0), Math.Max(0.01f, e.Number("tile", 4)), at, colors);
            return Nature.Shore(coast, Round(96, detail), Round(e.Count("rows", 12, 100), detail, 1));
        },
        ["palm-leaf"] = (e, detail) => Nature.PalmLeaf(e.Number("length", 1.8f), e.Number("width", 0.36f), e.Number("rise", 0.5f), Round(20, detail), Round(6, detail)),
    };

    public static IEnumerable<string> Names => s_shapes.Keys;

    /// <summary>The shape that an element describes; null for an unknown one.</summary>
    /// <param name="detail">1 suits a figure in a zone.</param>
    public static Shape? Make(ModelElement element, float detail) =>
        s_shapes.TryGetValue(element.Name, out var make) ? make(element, detail) : null;

    /// <summary>Changes a finished shape: first narrower or wider towards its top, then waves, then a bend over its height.</summary>
    public static void Bend(ModelElement element, Shape shape)
    {
        var taper = element.Number("taper", 1);
        var wave = element.Pair("wave", Vector2.Zero);
        var bend = element.Pair("bend", Vector2.Zero) * Poses.DegreesToRadians;
        // Middle x and y, then width and height. The picture is laid on before any warp, so that
        // it bends along with the surface; without a positive size the shape keeps its own
        // coordinates.
        var uv = element.Numbers("front", 4, [0, 0, 0, 0]);
        if (uv[2] > 0 && uv[3] > 0)
            shape.ProjectFromFront(new Vector2(uv[0], uv[1]), new Vector2(uv[2], uv[3]));
        // Needs at least one point, as Min throws on an empty list. Bottom and height are measured
        // once and serve all the warps below.
        var low = shape.Points.Min(point => point.Y);
        // The lower limit keeps a flat shape from dividing by zero.
        var height = Math.Max(1e-4f, shape.Points.Max(point => point.Y) - low);
        // Scales x and z about the y axis, not about the shape's own middle: a taper of 0.5 leaves
        // 0.75 of the width at half height.
        if (taper != 1)
            shape.Warp(point => point * new Vector3(float.Lerp(1, taper, (point.Y - low) / height), 1, float.Lerp(1, taper, (point.Y - low) / height)));
        // The first number is the swing along z, the second the wave's length along x: "0.02 0.5"
        // moves a point at x = 0.125 by 0.02.
        if (wave.X != 0 && wave.Y > 0)
            shape.Warp(point => point + new Vector3(0, 0, wave.X * MathF.Sin(point.X / wave.Y * MathF.Tau)));
        if (bend.X != 0)
            shape.Warp(point => Bent(point, bend.X, false));
        // Comes after the bend towards z and works on its result, so swapping the two changes the
        // shape.
        if (bend.Y != 0)
            shape.Warp(point => Bent(point, bend.Y, true));

        // The upright middle line becomes part of a circle with the same length.
        Vector3 Bent(Vector3 point, float angle, bool sideways)
        {
            // The angle must not be 0, which the callers check. A height of 1 bent by 90 degrees
            // gives a radius of 0.637, and the top of the middle line ends 0.637 up and 0.637
            // across.
            var radius = height / angle;
            var (sin, cos) = MathF.SinCos((point.Y - low) / radius);
            var across = sideways ? point.X : point.Z;
            // Must be worked out before the next line overwrites across.
            var y = low + (radius - across) * sin;
            across = radius - (radius - across) * cos;
            return sideways ? new Vector3(across, y, point.Z) : new Vector3(point.X, y, across);
        }
    }

    /// <summary>
    /// Halves go to the even number: 13 corners at detail 0.5 make 6. The least value wins over
    /// small details, so callers that can do with fewer than 5 pass their own.
    /// </summary>
    private static int Round(float corners, float detail, int least = 5) => Math.Max(least, (int)MathF.Round(corners * detail));

    private static Vector3 Positive(ModelElement element, string name)
    {
        // One side of 0 or less is enough to replace all three by 1.
        var size = element.Size(name);
        if (Math.Min(size.X, Math.Min(size.Y, size.Z)) <= 0)
        {
            element.Fault($"{name} must be more than 0");
            return Vector3.One;
        }
        return size;
    }

    private static float[] Radii(ModelElement element) => element.Numbers("radii");

    private static Vector2[] Hairline(ModelElement element) => [.. element.Points("line", 2, 2).Select(place => new Vector2(place.X, place.Y))];
}

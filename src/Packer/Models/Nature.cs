using System.Numerics;
using Nuvra.Engine;

namespace Nuvra.Packer;

/// <summary>Shapes of plants that text cannot say well.</summary>
internal static class Nature
{
    private static readonly Color s_rib = Color.Parse("#B9EE6A");
    private static readonly Color s_leaf = Color.Parse("#4CC04A");
    private static readonly Color s_tip = Color.Parse("#1E9A57");

    /// <summary>A folded leaf from the middle towards +z: it rises, then droops, and its edge is notched.</summary>
    public static Shape PalmLeaf(float length, float width, float rise, int along, int across)
    {
        var leaf = Shape.Sheet(along, across, (u, v) =>
        {
            var side = v * 2 - 1;
            var half = width * MathF.Pow(Math.Max(0, MathF.Sin(MathF.PI * Math.Clamp(0.06f + u * 0.94f, 0, 1))), 0.75f);
            half *= 1 - 0.22f * (Math.Max(0, u) * 9 % 1) * Curves.Step(0, 0.2f, u);
            return new Vector3(side * half, rise * MathF.Sin(u * 2.1f) * 1.05f - 1.15f * u * u - 0.34f * MathF.Abs(side) * half, u * length * (1 - 0.18f * u));
        }, Vector3.UnitY);
        leaf.Colors = [.. leaf.Points.Zip(leaf.Uvs, (point, uv) =>
            Color.Lerp(MathF.Abs(point.X) < 0.028f ? s_rib : s_leaf, s_tip, Curves.Step(0.1f, 1, uv.X) * 0.7f))];
        return leaf;
    }

    /// <summary>
    /// A ring along the coast of a small island: sand, sea or foam, from one distance off the coast line to another
    /// (less than 0 is on land, half the island's depth is its middle). Its colours go over into each other at the distances given; its texture repeats.
    /// </summary>
    /// <param name="Size">Width and depth of the island in metres.</param>
    /// <param name="Ragged">Metres by which both edges swing, as foam does.</param>
    /// <param name="Slope">Metres by which it sinks from half a metre on land to a metre and a half off the coast.</param>
    /// <param name="Tile">Size of its texture in metres.</param>
    public sealed record Coast(Vector2 Size, float From, float To, float Ragged, float Slope, float Tile, IReadOnlyList<float> At, IReadOnlyList<Color> Colors);

    public static Shape Shore(Coast coast, int around, int outwards)
    {
        var distances = new List<float>();
        var ring = Shape.Sheet(around, outwards, (u, v) =>
        {
            var angle = u * MathF.Tau;
            var swing = coast.Ragged * (0.65f + 0.45f * MathF.Sin(angle * 19) + 0.25f * MathF.Sin(angle * 43 + 2));
            var distance = Distance(v, swing);
            return Around(angle, distance) with { Y = -coast.Slope * Curves.Step(-0.5f, 1.5f, distance) };
        }, Vector3.UnitY);
        for (var i = 0; i < ring.Points.Count; i++)
        {
            distances.Add(Distance(ring.Uvs[i].Y, 0));
            ring.Uvs[i] = new Vector2(-ring.Points[i].X, ring.Points[i].Z) / coast.Tile;
        }
        ring.Colors = [.. distances.Select(ColorAt)];
        return ring;

        // Close rows near the coast, wide ones far out or inland.
        float Distance(float v, float swing)
        {
            var (from, to) = (coast.From - swing, coast.To + swing);
            return -from > to ? to - (to - from) * (1 - v) * (1 - v) : from + (to - from) * v * v;
        }

        Vector3 Around(float angle, float distance)
        {
            var (sin, cos) = MathF.SinCos(angle);
            var half = coast.Size / 2;
            var radius = 1 / MathF.Pow(MathF.Pow(MathF.Abs(sin) / half.X, 2.6f) + MathF.Pow(MathF.Abs(cos) / half.Y, 2.6f), 1 / 2.6f);
            radius *= 1 + 0.030f * MathF.Sin(angle * 3 + 1) + 0.018f * MathF.Sin(angle * 5 + 2) + 0.007f * MathF.Sin(angle * 11);
            // On land everything draws together, so that the middle is one point.
            return new Vector3(sin, 0, cos) * (distance > 0 ? radius + distance : radius * Math.Max(0, 1 + distance / Math.Min(half.X, half.Y)));
        }

        Color ColorAt(float distance)
        {
            for (var i = 1; i < coast.At.Count; i++)
                if (distance < coast.At[i])
                    return Color.Lerp(coast.Colors[i - 1], coast.Colors[i], Curves.Step(coast.At[i - 1], coast.At[i], distance));
            return coast.Colors[^1];
        }
    }
}

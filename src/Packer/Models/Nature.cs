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
            var half = width * MathF.Pow(MathF.Sin(MathF.PI * Math.Clamp(0.06f + u * 0.94f, 0, 1)), 0.75f);
            half *= 1 - 0.22f * (Math.Max(0, u) * 9 % 1) * Curves.Step(0, 0.2f, u);
            return new Vector3(side * half, rise * MathF.Sin(u * 2.1f) * 1.05f - 1.15f * u * u - 0.34f * MathF.Abs(side) * half, u * length * (1 - 0.18f * u));
        }, Vector3.UnitY);
        leaf.Colors = [.. leaf.Points.Zip(leaf.Uvs, (point, uv) =>
            Color.Lerp(MathF.Abs(point.X) < 0.028f ? s_rib : s_leaf, s_tip, Curves.Step(0.1f, 1, uv.X) * 0.7f))];
        return leaf;
    }
}

using System.Numerics;

namespace Nuvra.Engine;

/// <summary>A line between two points of its object's own space, with round ends: an arm, a string, a rail.</summary>
[Element("line")]
public sealed class LineWidget : Widget
{
    private const int Corners = 16;

    private static readonly int[] s_fan = [.. Enumerable.Range(1, Corners - 2).SelectMany(static i => new[] { 0, i, i + 1 })];

    [Field] public Vector3 From { get; set; }
    [Field] public Vector3 To { get; set; }

    [Field] public float Width { get; set; } = 0.1f;

    /// <summary>How much broader the rim is on each side.</summary>
    [Field] public float Rim { get; set; }
    [Field] public Color RimColor { get; set; } = Color.Black;

    protected internal override void Draw(DrawList list, float alpha, float pixelsPerUnit)
    {
        if (Rim > 0)
            Draw(list, Width / 2 + Rim, RimColor.WithAlpha(RimColor.A * alpha));
        Draw(list, Width / 2, Color.WithAlpha(Color.A * alpha));
    }

    private void Draw(DrawList list, float radius, Color color)
    {
        var way = To - From;
        var angle = MathF.Atan2(way.Y, way.X) + MathF.PI / 2;
        var corners = list.AddTriangles(null, Corners, s_fan);
        for (var i = 0; i < Corners; i++)
        {
            // Half of them lie round the beginning, half round the end.
            var isEnd = i >= Corners / 2;
            var (sin, cos) = MathF.SinCos(angle + MathF.PI * (isEnd ? i - 1 : i) / (Corners / 2 - 1));
            corners[i] = new DrawVertex { Position = Object.ToWorld((isEnd ? To : From) + new Vector3(cos, sin, 0) * radius), Color = color.ToPremultipliedBytes() };
        }
    }
}

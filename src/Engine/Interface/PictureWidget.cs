using System.Numerics;

namespace Nuvra.Engine;

/// <summary>Shows a whole texture, tinted by the widget's colour. Without a size it takes the texture's own.</summary>
[Element("picture")]
public sealed class PictureWidget : Widget
{
    private const int RoundCorners = 40;

    private static readonly int[] s_fan = [.. Enumerable.Range(1, RoundCorners - 2).SelectMany(static i => new[] { 0, i, i + 1 })];

    public PictureWidget() => Size = Vector2.Zero;

    /// <summary>Null shows nothing. Its asset name tells which picture it is.</summary>
    [Field] public Texture? Texture { get; set; }

    /// <summary>How much shows from the left, 0 to 1; the rest is cut off.</summary>
    [Field] public float Fill { get; set; } = 1;

    /// <summary>What shows is as round as the frame allows.</summary>
    [Field] public bool Round { get; set; }

    /// <summary>It fills the window and nothing shines through, so that the world behind it need not be drawn.</summary>
    [Field] public bool HidesWorld { get; set; }

    protected internal override void OnCreated()
    {
        if (Size == Vector2.Zero && Texture != null)
            Size = new Vector2(Texture.Width, Texture.Height);
    }

    protected internal override void Draw(DrawList list, float alpha, float pixelsPerUnit)
    {
        if (Texture == null || !(Fill > 0))
            return;
        var shown = Math.Min(1, Fill);
        var place = LocalRect;
        var color = Color.WithAlpha(Color.A * alpha).ToPremultipliedBytes();
        if (Round)
            DrawRound(list, Texture, place, color);
        else
            list.AddQuad(Texture, Object.World, place with { Width = place.Width * shown }, Vector2.Zero, new Vector2(shown, 1), color);
    }

    private void DrawRound(DrawList list, Texture texture, Rect place, uint color)
    {
        var corners = list.AddTriangles(texture, RoundCorners, s_fan);
        for (var i = 0; i < corners.Length; i++)
        {
            var (right, up) = MathF.SinCos(MathF.Tau * i / RoundCorners);
            var corner = place.Center + new Vector2(right * place.Width, up * place.Height) / 2;
            corners[i] = new DrawVertex { Position = Vector3.Transform(new Vector3(corner, 0), Object.World), Color = color, Uv = new Vector2(1 + right, 1 - up) / 2 };
        }
    }
}

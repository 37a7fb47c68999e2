using System.Numerics;

namespace Nuvra.Engine;

/// <summary>Shows a whole texture, tinted by the widget's colour. Without a size it takes the texture's own.</summary>
[Element("picture")]
public sealed class PictureWidget : Widget
{
    public PictureWidget() => Size = Vector2.Zero;

    /// <summary>Null shows nothing. Its asset name tells which picture it is.</summary>
    [Field] public Texture? Texture { get; set; }

    /// <summary>How much shows from the left, 0 to 1; the rest is cut off.</summary>
    [Field] public float Fill { get; set; } = 1;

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
        list.AddQuad(Texture, Object.World, place with { Width = place.Width * shown }, Vector2.Zero, new Vector2(shown, 1),
            Color.WithAlpha(Color.A * alpha).ToPremultipliedBytes());
    }
}

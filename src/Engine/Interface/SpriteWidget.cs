using System.Numerics;

namespace Nuvra.Engine;

public enum SpriteMode
{
    /// <summary>The picture's borders keep their size and only the middle stretches.</summary>
    Sliced,

    /// <summary>The whole picture stretches.</summary>
    Plain,

    /// <summary>The same, but <see cref="SpriteWidget.Fill"/> cuts it like a cake: from the top to the left and round.</summary>
    Round,
}

public enum Side
{
    Left,
    Right,
    Bottom,
    Top,
}

/// <summary>
/// Shows a picture of an atlas. Without a size it takes the picture's own; without a name it shows nothing. The size is
/// that of the visible body: a soft shadow reaches beyond it.
/// </summary>
[Element("sprite")]
public sealed class SpriteWidget : Widget, ITemplateCheck
{
    /// <summary>The nine fields between four rows of four corners.</summary>
    private static readonly int[] s_slices =
    [
        0, 1, 5, 0, 5, 4, 1, 2, 6, 1, 6, 5, 2, 3, 7, 2, 7, 6,
        4, 5, 9, 4, 9, 8, 5, 6, 10, 5, 10, 9, 6, 7, 11, 6, 11, 10,
        8, 9, 13, 8, 13, 12, 9, 10, 14, 9, 14, 13, 10, 11, 15, 10, 15, 14,
    ];

    /// <summary>A middle and at most six points on the edge: where the piece begins and ends, and the corners between.</summary>
    private static readonly int[] s_fan = [0, 1, 2, 0, 2, 3, 0, 3, 4, 0, 4, 5, 0, 5, 6];

    private Atlas? m_atlas;
    private string m_name = "";
    private Sprite? m_sprite;
    private bool m_spriteKnown;

    // A button shows its state through these; the widget's own name and colour stay what others set.
    private string m_stateEnding = "";
    private string m_statePicture = "";
    private Color m_stateColor = Color.White;

    // Its name is that of the template field.
    [Field] private SpriteMode m_draw;

    public SpriteWidget() => Size = Vector2.Zero;

    [Field]
    public Atlas? Atlas
    {
        get => m_atlas;
        set
        {
            m_atlas = value;
            m_spriteKnown = false;
        }
    }

    /// <summary>The picture's name in the atlas; may be empty.</summary>
    [Field]
    public string Name
    {
        get => m_name;
        set
        {
            m_name = value;
            m_spriteKnown = false;
        }
    }

    public SpriteMode Mode
    {
        get => m_draw;
        set => m_draw = value;
    }

    /// <summary>How much shows, 0 to 1: a plain picture is cut off, a sliced one gets shorter and keeps its round ends.</summary>
    [Field] public float Fill { get; set; } = 1;

    /// <summary>Where the filled part begins.</summary>
    [Field] public Side FillFrom { get; set; }

    /// <summary>The colour at the lower edge of a sliced picture, into which its own one runs.</summary>
    public Color? LowerColor { get; set; }

    /// <summary>The picture that shows now; null where the atlas has none of that name.</summary>
    public Sprite? Sprite
    {
        get
        {
            if (!m_spriteKnown)
            {
                m_spriteKnown = true;
                m_sprite = m_atlas == null ? null
                    : m_statePicture != "" ? m_atlas.Find(m_statePicture)
                    : (m_stateEnding != "" ? m_atlas.Find(m_name + m_stateEnding) : null) ?? m_atlas.Find(m_name);
            }
            return m_sprite;
        }
    }

    string? ITemplateCheck.FindFault() => m_atlas != null && m_name != "" && m_atlas.Find(m_name) == null ? $"'{m_atlas.Name}' has no picture '{m_name}'" : null;

    /// <summary>Makes the widget as large as its picture's body.</summary>
    public void SizeToPicture()
    {
        if (Sprite is { } sprite)
            Size = new Vector2(sprite.Width - 2 * sprite.Margin, sprite.Height - 2 * sprite.Margin);
    }

    protected internal override void OnCreated()
    {
        if (Size == Vector2.Zero)
            SizeToPicture();
    }

    /// <summary>Shows a state of a button.</summary>
    /// <param name="ending">Is tried behind the own name: "-pressed".</param>
    /// <param name="picture">Wins over it, unless empty.</param>
    internal void ShowState(string ending, string picture, Color color)
    {
        m_stateColor = color;
        if (ending == m_stateEnding && picture == m_statePicture)
            return;
        m_stateEnding = ending;
        m_statePicture = picture;
        m_spriteKnown = false;
    }

    protected internal override void Draw(DrawList list, float alpha, float pixelsPerUnit)
    {
        var sprite = Sprite;
        // Written so that "not a number" shows nothing.
        if (sprite == null || !(Fill > 0))
            return;
        var color = Color * m_stateColor;
        var packed = color.WithAlpha(color.A * alpha).ToPremultipliedBytes();
        var texture = m_atlas!.Texture;
        var sliced = m_draw == SpriteMode.Sliced && sprite.BorderLeft + sprite.BorderRight + sprite.BorderTop + sprite.BorderBottom > 0;
        if (sliced)
            DrawSliced(list, texture, sprite, color.WithAlpha(color.A * alpha), LowerColor is { } lower ? lower.WithAlpha(lower.A * alpha) : null);
        else if (m_draw == SpriteMode.Round && Fill < 1)
            DrawPiece(list, texture, sprite, packed);
        else
            DrawPlain(list, texture, sprite, packed);
    }

    private void DrawPiece(DrawList list, Texture texture, Sprite sprite, uint color)
    {
        // Turns by an eighth of the whole, at which a square has its corners.
        var end = Fill * 8;
        var corners = (int)MathF.Ceiling((end - 1) / 2);
        var vertices = list.AddTriangles(texture, corners + 3, s_fan.AsSpan(0, (corners + 1) * 3));
        vertices[0] = Corner(Vector2.Zero);
        for (var i = 0; i <= corners + 1; i++)
        {
            var (left, up) = MathF.SinCos(MathF.PI / 4 * (i == 0 ? 0 : i > corners ? end : 2 * i - 1));
            vertices[i + 1] = Corner(new Vector2(-left, up) / Math.Max(Math.Abs(left), Math.Abs(up)));
        }

        // From the middle, 1 is the edge.
        DrawVertex Corner(Vector2 place)
        {
            var grown = Size * new Vector2(sprite.Width, sprite.Height) / new Vector2(Math.Max(1, sprite.Width - 2 * sprite.Margin), Math.Max(1, sprite.Height - 2 * sprite.Margin));
            return new DrawVertex
            {
                Position = Vector3.Transform(new Vector3(LocalRect.Center + place * grown / 2, 0), Object.World),
                Color = color,
                Uv = new Vector2(sprite.X + (1 + place.X) / 2 * sprite.Width, sprite.Y + (1 - place.Y) / 2 * sprite.Height) / new Vector2(texture.Width, texture.Height),
            };
        }
    }

    private void DrawPlain(DrawList list, Texture texture, Sprite sprite, uint color)
    {
        var body = LocalRect;
        var marginX = sprite.Margin * body.Width / Math.Max(1, sprite.Width - 2 * sprite.Margin);
        var marginY = sprite.Margin * body.Height / Math.Max(1, sprite.Height - 2 * sprite.Margin);
        var place = new Rect(body.X - marginX, body.Y - marginY, body.Width + 2 * marginX, body.Height + 2 * marginY);
        var low = new Vector2(sprite.X, sprite.Y);
        var high = new Vector2(sprite.X + sprite.Width, sprite.Y + sprite.Height);
        if (Fill < 1)
        {
            var cut = new Vector2(place.Width, place.Height) * (1 - Fill);
            var cutPicture = (high - low) * (1 - Fill);
            switch (FillFrom)
            {
                case Side.Left:
                    place = place with { Width = place.Width - cut.X };
                    high.X -= cutPicture.X;
                    break;
                case Side.Right:
                    place = place with { X = place.X + cut.X, Width = place.Width - cut.X };
                    low.X += cutPicture.X;
                    break;
                case Side.Bottom:
                    place = place with { Height = place.Height - cut.Y };
                    low.Y += cutPicture.Y;
                    break;
                case Side.Top:
                    place = place with { Y = place.Y + cut.Y, Height = place.Height - cut.Y };
                    high.Y -= cutPicture.Y;
                    break;
            }
        }
        var pixel = new Vector2(1f / texture.Width, 1f / texture.Height);
        list.AddQuad(texture, Object.World, place, low * pixel, high * pixel, color);
    }

    private void DrawSliced(DrawList list, Texture texture, Sprite sprite, Color color, Color? lower)
    {
        var body = Filled(LocalRect);

        // A body smaller than its borders shrinks them all alike, so that round corners stay round.
        var margin = sprite.Margin;
        var shrink = Math.Min(1, Math.Min(
            body.Width / Math.Max(1, sprite.BorderLeft + sprite.BorderRight - 2 * margin),
            body.Height / Math.Max(1, sprite.BorderTop + sprite.BorderBottom - 2 * margin)));
        Span<float> x =
        [
            body.X - margin * shrink, body.X + (sprite.BorderLeft - margin) * shrink,
            body.Right - (sprite.BorderRight - margin) * shrink, body.Right + margin * shrink,
        ];
        Span<float> y =
        [
            body.Top + margin * shrink, body.Top - (sprite.BorderTop - margin) * shrink,
            body.Y + (sprite.BorderBottom - margin) * shrink, body.Y - margin * shrink,
        ];
        Span<float> u = [sprite.X, sprite.X + sprite.BorderLeft, sprite.X + sprite.Width - sprite.BorderRight, sprite.X + sprite.Width];
        Span<float> v = [sprite.Y, sprite.Y + sprite.BorderTop, sprite.Y + sprite.Height - sprite.BorderBottom, sprite.Y + sprite.Height];

        var world = Object.World;
        var right = new Vector3(world.M11, world.M12, world.M13);
        var up = new Vector3(world.M21, world.M22, world.M23);
        var vertices = list.AddTriangles(texture, 16, s_slices);
        for (var row = 0; row < 4; row++)
        {
            var packed = (lower is { } end ? Color.Lerp(color, end, Math.Clamp((LocalRect.Top - y[row]) / LocalRect.Height, 0, 1)) : color).ToPremultipliedBytes();
            for (var column = 0; column < 4; column++)
                vertices[row * 4 + column] = new DrawVertex
                {
                    Position = world.Translation + right * x[column] + up * y[row],
                    Color = packed,
                    Uv = new Vector2(u[column] / texture.Width, v[row] / texture.Height),
                };
        }
    }

    private Rect Filled(Rect body)
    {
        if (Fill >= 1)
            return body;
        // Never thinner than the bar is high, or its round ends would be squashed.
        var width = Math.Max(body.Width * Fill, Math.Min(body.Width, body.Height));
        var height = Math.Max(body.Height * Fill, Math.Min(body.Width, body.Height));
        return FillFrom switch
        {
            Side.Left => body with { Width = width },
            Side.Right => body with { X = body.Right - width, Width = width },
            Side.Bottom => body with { Height = height },
            _ => body with { Y = body.Top - height, Height = height },
        };
    }
}

namespace Nuvra.Engine;

/// <summary>A letter's picture on a page. Lengths are shares of the font size, counted from the pen on the base line, y up.</summary>
internal sealed record Glyph(Texture? Page, Rect Place, float UvLeft, float UvTop, float UvRight, float UvBottom);

/// <summary>
/// The pictures of all letters on show, packed into textures that every label shares. They are made when they are first
/// drawn, and need no device.
/// </summary>
internal sealed class GlyphCache(Clock clock)
{
    private const int PageSize = 1024;

    /// <summary>Frames. Whoever needs all pictures anew sooner than that simply has many: they get more room.</summary>
    private const int RareEnough = 1800;

    /// <summary>As a share of the font size. The size of a letter with a far broader one is no number any more, and it would be drawn over other memory.</summary>
    private const float BroadestOutline = 0.5f;

    private readonly record struct Key(Font Font, char Letter, int Step, int Outline);

    private readonly Dictionary<Key, Glyph> m_glyphs = [];
    private readonly List<Page> m_pages = [];
    private int[] m_quads = [];
    private int m_frame;
    private int m_emptied;
    private int m_mostPages = 8;

    /// <summary>Grows when pictures were let go; what was made from them must be made anew.</summary>
    public int Generation { get; private set; }

    /// <summary>
    /// The step of picture sizes that suits letters of so many pixels. Small letters get pictures twice as large as they
    /// show, so that they are sharp wherever they stand between the pixels. Steps are far enough apart that a moving
    /// scale makes few pictures.
    /// </summary>
    public static int StepFor(float pixels)
    {
        var size = Math.Clamp(Math.Max(pixels, Math.Min(pixels * 2, 64)), 12, 256);
        return (int)MathF.Ceiling(MathF.Log2(size) * 4);
    }

    /// <summary>To be called before a text is drawn: lets all pictures go when there are too many.</summary>
    public void Tidy()
    {
        // Not within a frame: what was drawn in it still points at the pictures.
        if (clock.Frame == m_frame)
            return;
        m_frame = clock.Frame;
        if (m_pages.Count <= m_mostPages)
            return;
        if (m_frame - m_emptied < RareEnough)
            m_mostPages *= 2;
        m_emptied = m_frame;
        m_glyphs.Clear();
        m_pages.Clear();
        Generation++;
    }

    /// <param name="step">Size of the picture, by <see cref="StepFor"/>.</param>
    /// <param name="outline">How much the letter grows on all sides, as a share of the font size.</param>
    public Glyph Find(Font font, char letter, int step, float outline)
    {
        var key = new Key(font, letter, step, (int)(Math.Min(outline, BroadestOutline) * 1000 + 0.5f));
        if (!m_glyphs.TryGetValue(key, out var glyph))
            m_glyphs[key] = glyph = Make(key);
        return glyph;
    }

    /// <summary>The corners of so many rectangles, in the order in which triangles take them.</summary>
    public ReadOnlySpan<int> Quads(int count)
    {
        if (m_quads.Length < count * 6)
        {
            m_quads = new int[Math.Max(count, 64) * 2 * 6];
            ReadOnlySpan<int> corners = [0, 1, 2, 0, 2, 3];
            for (var i = 0; i < m_quads.Length; i++)
                m_quads[i] = i / 6 * 4 + corners[i % 6];
        }
        return m_quads.AsSpan(0, count * 6);
    }

    private Glyph Make(Key key)
    {
        var size = MathF.Pow(2, key.Step / 4f);
        if (key.Font.MakePicture(key.Letter, size, key.Outline / 1000f * size) is not { } picture)
            return new Glyph(null, default, 0, 0, 0, 0);
        if (m_pages.Count == 0 || !m_pages[^1].TryAdd(picture, out var x, out var y))
        {
            m_pages.Add(new Page());
            if (!m_pages[^1].TryAdd(picture, out x, out y))
                throw new InvalidOperationException($"'{key.Letter}' of {key.Font} is {picture.Width} x {picture.Height} pixels large");
        }
        var place = new Rect(picture.Left / size, -(picture.Top + picture.Height) / size, picture.Width / size, picture.Height / size);
        return new Glyph(m_pages[^1].Texture, place,
            x / (float)PageSize, y / (float)PageSize, (x + picture.Width) / (float)PageSize, (y + picture.Height) / (float)PageSize);
    }

    /// <summary>A texture that is filled in rows, each as high as its first picture.</summary>
    private sealed class Page
    {
        private readonly List<(int Top, int Height, int Used)> m_rows = [];
        private int m_filled;

        public Texture Texture { get; } = new(new Picture(PageSize, PageSize)) { Name = "letters" };

        public bool TryAdd(GlyphPicture picture, out int x, out int y)
        {
            var row = m_rows.FindIndex(r => r.Height >= picture.Height && r.Height <= picture.Height * 5 / 4 + 2 && r.Used + picture.Width <= PageSize);
            if (row < 0)
            {
                x = y = 0;
                // Rounded up, so that letters of nearly the same height find room beside it.
                var height = Math.Min((picture.Height + 7) / 8 * 8, PageSize);
                if (m_filled + height > PageSize || picture.Width > PageSize)
                    return false;
                row = m_rows.Count;
                m_rows.Add((m_filled, height, 0));
                m_filled += height;
            }
            (y, var rowHeight, x) = m_rows[row];
            m_rows[row] = (y, rowHeight, x + picture.Width);
            var target = Texture.Levels[0].Pixels;
            for (var line = 0; line < picture.Height; line++)
            {
                var to = ((y + line) * PageSize + x) * 4;
                foreach (var cover in picture.Pixels.AsSpan(line * picture.Width, picture.Width))
                {
                    target.AsSpan(to, 4).Fill(cover);
                    to += 4;
                }
            }
            Texture.Touch();
            return true;
        }
    }
}

using System.Numerics;

namespace Nuvra.Engine;

public enum TextAlign
{
    Left,
    Center,
    Right,
}

/// <summary>What a label does with a text that is too long for it.</summary>
public enum Overflow
{
    /// <summary>Makes the letters smaller, down to <see cref="Label.Least"/>, and then cuts the text with "…".</summary>
    Shrink,

    /// <summary>Shows what lies inside the label and no more.</summary>
    Clip,

    /// <summary>Breaks the text at the label's width and takes the height that it needs.</summary>
    GrowHeight,

    /// <summary>Takes the size of the text, which breaks at its line feeds only.</summary>
    Grow,
}

/// <summary>
/// Text in one style. It is drawn exactly in the order given: put Hebrew into the order of drawing first
/// (<see cref="RightToLeft.Fix"/>). Where such a text is too long for a line, its lines still follow in reading order.
/// </summary>
[Element("label")]
public sealed class Label : Widget, ILaidOut, ITemplateCheck
{
    /// <summary>From one line to the next, as a share of the font size.</summary>
    internal const float LineHeight = 1.22f;

    /// <summary>From the middle of a line down to the base line: capitals stand in the middle.</summary>
    internal const float BaseLine = 0.36f;

    private const float ShrinkStep = 0.05f;

    private readonly record struct Style(string Text, Font? Font, float Points, Vector2 Size, int MaxLines, Overflow Overflow, float Least, TextAlign Align, bool Marks);

    private readonly List<string> m_lines = [];
    private readonly TextMesh m_mesh = new();
    private Style m_laidOut;
    private float m_points;
    private Vector2 m_printed;
    private int m_marked;
    private Color m_markColor = Color.White;

    [Field] public string Text { get; set; } = "";
    [Field] public Font? Font { get; set; }

    /// <summary>Font size in units.</summary>
    [Field] public float Points { get; set; } = 46;

    [Field] public TextAlign Align { get; set; } = TextAlign.Center;

    /// <summary>0 for as many as there is room for.</summary>
    [Field] public int MaxLines { get; set; }

    [Field] public Overflow Overflow { get; set; }

    /// <summary>How far <see cref="Overflow.Shrink"/> may go, as a share of the font size.</summary>
    [Field] public float Least { get; set; } = 0.85f;

    /// <summary>Colour of the outline and of its second copy below; see-through for plain text.</summary>
    [Field] public Color Edge { get; set; } = Color.Clear;

    /// <summary>Width of the outline as a share of the font size.</summary>
    [Field] public float EdgeWidth { get; set; } = 0.09f;

    /// <summary>How much lower the second copy of the outline stands, as a share of the font size; 0 for none.</summary>
    [Field] public float Drop { get; set; } = 0.06f;

    /// <summary>So many letters from the first one on have a colour of their own.</summary>
    [Field]
    public int Marked
    {
        get => m_marked;
        set
        {
            if (m_marked != value)
                m_mesh.Forget();
            m_marked = value;
        }
    }

    /// <summary>The colour of the <see cref="Marked"/> letters.</summary>
    [Field]
    public Color MarkColor
    {
        get => m_markColor;
        set
        {
            if (m_markColor != value)
                m_mesh.Forget();
            m_markColor = value;
        }
    }

    /// <summary>"[s]" and "[/s]" strike a part of the text through; false for what players write.</summary>
    [Field] public bool Marks { get; set; }

    /// <summary>Below a button that is switched off; false for a label whose colour somebody else sees to.</summary>
    [Field] public bool TurnsGrey { get; set; } = true;

    /// <summary>Width and height of the text as it stands in the label, up to date as soon as the text is set.</summary>
    public Vector2 PrintedSize
    {
        get
        {
            LayOut();
            return m_printed;
        }
    }

    /// <summary>The lines as they are drawn.</summary>
    public IReadOnlyList<string> Lines
    {
        get
        {
            LayOut();
            return m_lines;
        }
    }

    /// <summary>Takes over changes now instead of at the end of the frame, with the size of a label that grows.</summary>
    public void LayOut()
    {
        var style = new Style(Text, Font, Points, Size, MaxLines, Overflow, Least, Align, Marks);
        if (style == m_laidOut)
            return;
        m_lines.Clear();
        m_points = Points;
        m_printed = Vector2.Zero;
        if (Font != null && Points > 0 && !string.IsNullOrEmpty(Text))
            FindLines(Font);
        if (Overflow == Overflow.Grow)
            Size = m_printed;
        else if (Overflow == Overflow.GrowHeight)
            Size = Size with { Y = m_printed.Y };
        m_laidOut = style with { Size = Size };
        m_mesh.Forget();
    }

    /// <summary>
    /// Breaks any text by the label's font, size and width, reading from its first letter on, and gives it back with a
    /// line feed at each break. If the label has a number of lines, the text breaks at the size to which it will shrink.
    /// The label stays as it is.
    /// </summary>
    /// <param name="regionHeight">Lines that do not fit into this height are left out; the first one always stays.</param>
    /// <param name="evenly">No short last line, as the label itself breaks a centred text.</param>
    public string Wrap(string text, float regionHeight, bool evenly = false)
    {
        if (Font == null || Points <= 0)
            return text;
        var scale = 1f;
        var lines = BreakAt(Font, scale);
        while (Overflow == Overflow.Shrink && MaxLines > 0 && scale > Least && lines.Count > LinesWithin(scale, MaxLines))
        {
            scale = Math.Max(Least, scale - ShrinkStep);
            lines = BreakAt(Font, scale);
        }
        var room = Math.Max(1, (int)(regionHeight / (Points * LineHeight)));
        return string.Join('\n', lines.Take(room));

        List<string> BreakAt(Font font, float scale)
        {
            var lines = new List<string>();
            foreach (var paragraph in text.Split('\n'))
                if (evenly)
                    LineBreaker.BreakEvenly(paragraph, font, Size.X / (Points * scale), lines);
                else
                    LineBreaker.Break(paragraph, font, Size.X / (Points * scale), lines);
            return lines;
        }
    }

    void ILaidOut.Arrange() => LayOut();

    // A letter that the font lacks is a blank without a word.
    string? ITemplateCheck.FindFault()
    {
        foreach (var letter in Text)
            if (Font?.Has(letter) == false && !char.IsControl(letter))
                return $"'{Font.Name}' has no letter '{letter}'";
        return null;
    }

    protected internal override void Draw(DrawList list, float alpha, float pixelsPerUnit)
    {
        LayOut();
        if (m_lines.Count == 0 || alpha <= 0)
            return;
        var glyphs = Stage.Glyphs;
        glyphs.Tidy();
        var color = Color.WithAlpha(Color.A * alpha).ToPremultipliedBytes();
        var edge = Edge.WithAlpha(Edge.A * Color.A * alpha).ToPremultipliedBytes();
        if (m_mesh.Begin(new TextMesh.Look(
            GlyphCache.StepFor(m_points * pixelsPerUnit), glyphs.Generation, Align, Pivot, color, edge, EdgeWidth, Drop)))
            Fill(Font!, color, edge);
        m_mesh.Draw(list, glyphs, Object.World);
    }

    private void FindLines(Font font)
    {
        var most = MaxLines > 0 ? MaxLines : int.MaxValue;
        if (Overflow == Overflow.Shrink)
        {
            var scale = 1f;
            while (!Break(font, scale, most) && scale > Least)
                scale = Math.Max(Least, scale - ShrinkStep);
            m_points = Points * scale;
            most = LinesWithin(scale, most);
        }
        else
            Break(font, 1, most);
        if (m_lines.Count > most)
            Cut(font, most);
        else if (Align == TextAlign.Center && m_lines.Count > 1)
            Break(font, m_points / Points, most, evenly: true);
        foreach (var line in m_lines)
            m_printed.X = Math.Max(m_printed.X, font.Measure(line) * m_points);
        m_printed.Y = m_lines.Count * m_points * LineHeight;
    }

    private int LinesWithin(float scale, int most) => Math.Clamp((int)(Size.Y / (Points * scale * LineHeight) + 0.01f), 1, most);

    /// <summary>Breaks the text at a size. Says whether it fits without breaking a word.</summary>
    private bool Break(Font font, float scale, int most, bool evenly = false)
    {
        m_lines.Clear();
        var width = Overflow == Overflow.Grow || Overflow == Overflow.Clip && most == 1 ? float.PositiveInfinity : Size.X / (Points * scale);
        var whole = true;
        var text = Marks ? Strikethrough.Read(Text) : Text;
        foreach (var range in text.AsSpan().Split('\n'))
        {
            var paragraph = range.Start.Value == 0 && range.End.Value == text.Length ? text : text[range];
            var first = m_lines.Count;
            var turn = RightToLeft.IsMostlyHebrew(paragraph);
            var read = turn ? RightToLeft.Fix(paragraph) : paragraph;
            whole &= evenly ? LineBreaker.BreakEvenly(read, font, width, m_lines) : LineBreaker.Break(read, font, width, m_lines);
            if (m_lines.Count == first + 1)
                m_lines[first] = paragraph;
            else if (turn)
                for (var i = first; i < m_lines.Count; i++)
                    m_lines[i] = RightToLeft.Fix(m_lines[i]);
        }
        return whole && m_lines.Count <= LinesWithin(scale, most);
    }

    /// <summary>Leaves the first lines and ends the last of them with "…".</summary>
    private void Cut(Font font, int most)
    {
        var last = m_lines[most - 1];
        var turn = RightToLeft.IsMostlyHebrew(last);
        if (turn)
            last = RightToLeft.Fix(last);
        var dots = font.Has('…') ? "…" : "...";
        var room = Overflow == Overflow.Grow ? float.PositiveInfinity : Size.X / m_points - font.Measure(dots);
        var length = last.Length;
        while (length > 0 && (font.Measure(last.AsSpan(0, length)) > room || last[length - 1] is ' ' or ',' || char.IsHighSurrogate(last[length - 1])))
            length--;
        last = last[..length] + dots;
        m_lines[most - 1] = turn ? RightToLeft.Fix(last) : last;
        m_lines.RemoveRange(most, m_lines.Count - most);
    }

    private void Fill(Font font, uint color, uint edge)
    {
        if (edge != 0 && EdgeWidth > 0)
        {
            if (Drop > 0)
                AddLines(font, EdgeWidth, -Drop * m_points, edge);
            AddLines(font, EdgeWidth, 0, edge);
        }
        AddLines(font, 0, 0, color, Marked);
    }

    private void AddLines(Font font, float outline, float shift, uint color, int marked = 0)
    {
        // As see-through as the rest.
        var mark = marked > 0 ? MarkColor.WithAlpha(MarkColor.A * (color >> 24) / 255f).ToPremultipliedBytes() : 0;
        var box = LocalRect;
        Rect? crop = Overflow == Overflow.Clip ? box : null;
        var lineHeight = m_points * LineHeight;
        // A text that is too high begins at the top, one that is too wide at the side where reading begins.
        var middle = Math.Min(box.Top, box.Center.Y + m_printed.Y / 2) - lineHeight / 2;
        var struck = false;
        foreach (var line in m_lines)
        {
            var rest = box.Width - font.Measure(line) * m_points;
            var share = Align switch { TextAlign.Left => 0, TextAlign.Right => 1, _ => 0.5f };
            if (rest < 0 && crop != null)
                share = RightToLeft.IsMostlyHebrew(line) ? 1 : 0;
            var pen = new Vector2(box.X + rest * share, middle - BaseLine * m_points + shift);
            var first = line.AsSpan(0, Math.Min(marked, line.Length));
            marked -= first.Length;
            m_mesh.AddLine(Stage.Glyphs, first, font, m_points, pen, outline, mark, crop);
            m_mesh.AddLine(Stage.Glyphs, line.AsSpan(first.Length), font, m_points, pen + new Vector2(font.Measure(first) * m_points, 0), outline, color, crop);
            if (Marks)
                struck = Strikethrough.AddStrokes(m_mesh, m_mesh.Find(Stage.Glyphs, font, '-', outline), line, font, m_points, pen, outline, color, struck, crop);
            middle -= lineHeight;
        }
    }
}

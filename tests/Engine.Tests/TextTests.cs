using System.Numerics;

namespace Nuvra.Engine.Tests;

public class TextTests
{
    private static readonly Font s_font = LoadFont();
    private readonly Stage m_stage = new();
    private readonly InterfaceRoot m_root;
    private readonly DrawList m_list = new();

    public TextTests() => m_root = InterfaceRoot.Create(m_stage, "UI");

    // ---- Right to left

    [Theory]
    [InlineData("", "")]
    [InlineData("Hello, world (again)!", "Hello, world (again)!")]
    [InlineData("שלום", "םולש")]
    [InlineData("נעים להכיר!", "!ריכהל םיענ")]
    [InlineData("איך קוראים לך?", "?ךל םיארוק ךיא")]
    [InlineData("שלב 1 מתוך 3", "3 ךותמ 1 בלש")]
    [InlineData("נועה 77", "77 העונ")]
    [InlineData("קיבלת 12,480 מטבעות!", "!תועבטמ 12,480 תלביק")]
    [InlineData("הנחה של 50% עד 12:30", "12:30 דע 50% לש החנה")]
    [InlineData("עוד 10 20 30", "30 20 10 דוע")]
    [InlineData("ב-5 דקות", "תוקד 5-ב")]
    [InlineData("היי Noa, מה קורה?", "?הרוק המ ,Noa ייה")]
    [InlineData("משחק Sky Hop 2 חדש", "שדח Sky Hop 2 קחשמ")]
    [InlineData("שלום (לכולם) [כאן]", "[ןאכ] (םלוכל) םולש")]
    [InlineData("הזמן את Noa (Dan)!", "!Noa (Dan) תא ןמזה")]
    [InlineData("{0} שלח לך {1} מתנות ({2}/{3})", "({2}/{3}) תונתמ {1} ךל חלש {0}")]
    [InlineData("שורה ראשונה.\nSecond line.\nשורה 3!", ".הנושאר הרוש\nSecond line.\n!3 הרוש")]
    [InlineData("כיף 😀 לי", "יל 😀 ףיכ")]
    public void Hebrew_is_put_into_the_order_of_drawing_and_back(string read, string drawn)
    {
        Assert.Equal(drawn, RightToLeft.Fix(read));
        Assert.Equal(read, RightToLeft.Fix(drawn));
    }

    [Fact]
    public void Fixing_twice_changes_nothing_whatever_is_mixed()
    {
        const string letters = "אבגדה  abC 0123 .,!?-+%:/₪'\"\n";
        var random = new Random(7);
        for (var i = 0; i < 20000; i++)
        {
            var text = string.Create(random.Next(1, 16), random, static (text, random) =>
            {
                for (var j = 0; j < text.Length; j++)
                    text[j] = letters[random.Next(letters.Length)];
            });
            Assert.Equal(text, RightToLeft.Fix(RightToLeft.Fix(text)));
        }
    }

    // ---- Lines

    [Theory]
    [InlineData(Overflow.Shrink, 0, 400, 60, "Short", new[] { "Short" })]
    [InlineData(Overflow.Shrink, 0, 400, 120, "One two three four five", new[] { "One two three", "four five" })]
    [InlineData(Overflow.Shrink, 1, 300, 120, "One two three four five", new[] { "One two thr…" })]
    [InlineData(Overflow.Shrink, 1, 300, 120, "שמח גדול ויפה מאוד", new[] { "…פיו לודג חמש" }, true)]
    [InlineData(Overflow.GrowHeight, 0, 300, 10, "One two three four five", new[] { "One two", "three", "four five" })]
    [InlineData(Overflow.GrowHeight, 0, 300, 10, "אחת שתיים שלוש ארבע", new[] { "םייתש תחא", "עברא שולש" }, true)]
    [InlineData(Overflow.Grow, 0, 10, 10, "One two three\nfour five", new[] { "One two three", "four five" })]
    [InlineData(Overflow.Clip, 1, 100, 60, "One two three four five", new[] { "One two three four five" })]
    public void A_label_breaks_shrinks_or_grows(Overflow overflow, int maxLines, float width, float height, string text, string[] lines, bool hebrew = false)
    {
        var label = Make(hebrew ? RightToLeft.Fix(text) : text, width, height);
        label.Overflow = overflow;
        label.MaxLines = maxLines;
        Assert.Equal(lines, label.Lines);
        if (overflow is Overflow.Grow)
            Assert.Equal(label.PrintedSize, label.Size);
        if (overflow is Overflow.GrowHeight)
            Assert.Equal((width, lines.Length * 46 * 1.22f), (label.Size.X, label.Size.Y));
        if (overflow is not Overflow.Clip)
            Assert.InRange(label.PrintedSize.X, 1, label.Size.X);
    }

    [Fact]
    public void Printed_size_follows_the_text_at_once()
    {
        var label = Make("Hello", 1000, 200);
        var one = label.PrintedSize;
        label.Text = "HelloHello\nHello";
        Assert.Equal(one * 2, label.PrintedSize);
        label.Text = "";
        Assert.Equal(Vector2.Zero, label.PrintedSize);
    }

    [Fact]
    public void Wrapping_gives_line_feeds_and_leaves_out_what_is_too_low()
    {
        var label = Make("unchanged", 300, 60);
        Assert.Equal("One two\nthree four\nfive", label.Wrap("One two three four five", 200));
        Assert.Equal("One two\nthree\nfour five", label.Wrap("One two three four five", 200, evenly: true));
        Assert.Equal("One two\nthree four", label.Wrap("One two three four five", 120));
        Assert.Equal("One two", label.Wrap("One two three four five", 0));
        Assert.Equal("Aaaaaaaaaa\na", label.Wrap("Aaaaaaaaaaa", 200));
        Assert.Equal("unchanged", label.Text);
    }

    /// <summary>What was broken before keeps its lines, and none of them is cut.</summary>
    [Theory]
    [InlineData("One two three four five", 300, 200)]
    [InlineData("One two three four five six", 310, 120)]
    public void Wrapping_can_break_as_the_label_does(string text, float width, float height)
    {
        var label = Make(text, width, height);
        label.MaxLines = 3;
        var lines = label.Lines.ToArray();
        label.Text = label.Wrap(text, 1000, evenly: true);
        Assert.Equal(lines, label.Lines);
        Assert.Equal(text, string.Join(' ', label.Lines));
    }

    // ---- Drawing

    [Fact]
    public void Letters_stand_in_the_label_and_in_the_order_given()
    {
        var label = Make("AB", 400, 100);
        label.Object.LocalPosition = new Vector3(1000, 0, 0);
        foreach (var (align, from, to) in new[] { (TextAlign.Left, 800, 900), (TextAlign.Center, 960, 1040), (TextAlign.Right, 1100, 1200) })
        {
            label.Align = align;
            var list = Draw();
            Assert.Equal(8, list.VertexCount);
            Assert.True(list.Vertices[0].Position.X < list.Vertices[4].Position.X);
            foreach (var corner in list.Vertices)
            {
                Assert.InRange(PlaceOf(corner).X, from - 3, to + 3);
                Assert.InRange(PlaceOf(corner).Y, -25, 25);
            }
        }
        label.Edge = Color.Black;
        Assert.Equal(3 * 8, Draw().VertexCount);
    }

    [Theory]
    [InlineData(0, "WWWW")]
    [InlineData(3, "MMMW")]
    [InlineData(9, "MMMM")]
    public void The_first_letters_may_have_a_colour_of_their_own(int marked, string colors)
    {
        var label = Make("1234", 400, 100);
        Draw();
        (label.Marked, label.MarkColor) = (marked, Color.Black);
        var list = Draw();
        Assert.Equal(colors, string.Concat(Enumerable.Range(0, 4).Select(letter => list.Vertices[letter * 4].Color == Color.Black.ToPremultipliedBytes() ? 'M' : 'W')));
        // They stand where they stood.
        Assert.Equal(list.Vertices[4].Position.X - list.Vertices[0].Position.X, list.Vertices[12].Position.X - list.Vertices[8].Position.X, 1f);
    }

    [Fact]
    public void Clipped_letters_end_at_the_edge()
    {
        var label = Make("WWWWWWWW", 100, 30);
        label.Overflow = Overflow.Clip;
        label.MaxLines = 1;
        var list = Draw();
        Assert.True(list.VertexCount > 4);
        foreach (var corner in list.Vertices)
        {
            Assert.InRange(PlaceOf(corner).X, -50, 50);
            Assert.InRange(PlaceOf(corner).Y, -15, 15);
        }
    }

    [Fact]
    public void A_letter_that_is_drawn_covers_what_its_picture_shows()
    {
        // An "l" is a plain upright bar: its quad must show full cover in the middle and none at the edges.
        Make("l", 100, 100);
        var list = Draw();
        var (start, end) = (list.Vertices[0].Uv, list.Vertices[2].Uv);
        Assert.Equal(255, CoverAt(list, (start + end) / 2));
        Assert.Equal(0, CoverAt(list, start + new Vector2(0.0005f)));
    }

    [Fact]
    public void An_outline_without_measure_is_drawn_no_broader_than_half_a_letter()
    {
        var label = Make("Ag", 400, 100);
        (label.Edge, label.EdgeWidth) = (Color.Black, 1e30f);
        Assert.Equal(6 * 4, Draw().VertexCount);
    }

    [Fact]
    public void An_unchanged_label_allocates_nothing()
    {
        var label = Make("Steady as she goes", 400, 100);
        label.Edge = Color.Black;
        Draw();
        Assert.Equal(0, Allocations.In(() =>
        {
            label.Text = "Steady as she goes";
            Draw();
        }));
    }

    [Fact]
    public void A_label_grows_in_the_frame_in_which_its_text_changes()
    {
        var label = Make("Hello", 300, 10);
        label.Overflow = Overflow.GrowHeight;
        m_stage.Step(1 / 60f);
        var one = label.Size.Y;
        label.Text = "Hello\nHello";
        m_stage.Step(1 / 60f);
        Assert.Equal(2 * one, label.Size.Y);
    }

    [Fact]
    public void Letters_come_back_after_their_pictures_were_let_go()
    {
        Make("l", 100, 100);
        var first = Draw().Batches[0].Texture;
        var large = Make("", 9000, 900);
        large.Points = 500;
        for (var letter = '!'; letter < '~' && Draw().Batches[0].Texture == first; letter++)
        {
            // Each in a few slightly different widths, so that textures run full.
            large.Text = letter.ToString();
            large.Edge = Color.Black;
            large.EdgeWidth = (letter - ' ') * 0.001f;
        }
        large.Text = "";
        var list = Draw();
        Assert.NotSame(first, list.Batches[0].Texture);
        Assert.Equal(255, CoverAt(list, (list.Vertices[0].Uv + list.Vertices[2].Uv) / 2));
    }

    [Theory]
    [InlineData("[s]one[/s]", 1)]
    [InlineData("one [s]two[/s] three", 1)]
    [InlineData("[s]one two three four[/s]", 2)]
    [InlineData("[s]תחא םיילענ דוע[/s]", 2)]
    [InlineData("one", 0)]
    public void Text_between_marks_is_struck_through_on_each_line(string text, int strokes)
    {
        var label = Make(text, 400, 400);
        label.MaxLines = 0;
        (label.Points, label.Marks) = (text.Length > 20 || text.Contains('א') ? 70 : 40, true);
        var letters = text.Replace("[s]", "").Replace("[/s]", "");
        Assert.Equal(s_font.Measure(letters) * label.Points > 400 ? 2 : 1, label.Lines.Count);
        Assert.Equal(4 * (letters.Count(static letter => letter != ' ') + strokes), Draw().VertexCount);
        label.Marks = false;
        Assert.Equal(4 * text.Count(static letter => letter != ' '), Draw().VertexCount);
    }

    private Label Make(string text, float width, float height)
    {
        var label = m_stage.Create("Label", m_root.Object).Add<Label>();
        label.Font = s_font;
        label.Text = text;
        label.Size = new Vector2(width, height);
        return label;
    }

    private DrawList Draw()
    {
        m_stage.Step(1 / 60f);
        m_list.Clear();
        m_stage.Interface.Draw(m_stage.Cameras.ForLayer(Layers.Interface)!, m_list);
        return m_list;
    }

    private static int CoverAt(DrawList list, Vector2 uv)
    {
        var picture = list.Batches[0].Texture!.Levels[0];
        return picture.Pixels[((int)(uv.Y * picture.Height) * picture.Width + (int)(uv.X * picture.Width)) * 4 + 3];
    }

    /// <summary>A corner in interface units.</summary>
    private Vector3 PlaceOf(DrawVertex corner) => m_root.Object.FromWorld(corner.Position);

    internal static Font LoadFont()
    {
        using var stream = typeof(TextTests).Assembly.GetManifestResourceStream("font")!;
        var file = new byte[stream.Length];
        stream.ReadExactly(file);
        return new Font(file);
    }
}

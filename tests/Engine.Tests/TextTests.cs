using System.Numerics;

namespace Nuvra.Engine.Tests;

public class TextTests
{
    private static readonly Font s_font = LoadFont();
    private readonly Stage m_stage = new();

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
    [InlineData(Overflow.GrowHeight, 0, 300, 10, "One two three four five", new[] { "One two", "three four", "five" })]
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
        Assert.Equal("One two\nthree four", label.Wrap("One two three four five", 120));
        Assert.Equal("One two", label.Wrap("One two three four five", 0));
        Assert.Equal("Aaaaaaaaaa\na", label.Wrap("Aaaaaaaaaaa", 200));
        Assert.Equal("unchanged", label.Text);
    }

    private Label Make(string text, float width, float height)
    {
        var label = m_stage.Create("Label").Add<Label>();
        label.Font = s_font;
        label.Text = text;
        label.Size = new Vector2(width, height);
        return label;
    }

    internal static Font LoadFont()
    {
        using var stream = typeof(TextTests).Assembly.GetManifestResourceStream("font")!;
        var file = new byte[stream.Length];
        stream.ReadExactly(file);
        return new Font(file);
    }
}

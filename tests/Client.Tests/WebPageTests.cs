using Nuvra.Client.Ui;

namespace Nuvra.Client.Tests;

public class WebPageTests
{
    public static TheoryData<string, string> Pages => new()
    {
        { "<h1>Hello</h1> <p>A  &amp; <b>B</b>\n C</p>", "Heading: Hello|Paragraph: A & B C" },
        { "One<br/>two<li>three", "Paragraph: One|Paragraph: two|Paragraph: three" },
        { "<p>See <a href='/pages/blog'>the news</a> now</p>", "Paragraph: See the news now|Link: the news > http://nuvra.test/pages/blog" },
        { "<p><a class=\"x\" href=\"https://else.test/?a=1&amp;b=2\">Out</a></p>", "Link: Out > https://else.test/?a=1&b=2" },
        { "<a href='javascript:alert(1)'>a</a> <a href='file:///etc/passwd'>b</a> <img src='data:x'/>", "Paragraph: a b" },
        { "<img alt='x' src=\"duck.png\">", "Picture:  > http://nuvra.test/pages/duck.png" },
        { "<head><title>No</title></head><style>p {}</style><SCRIPT>if (a < b) '<p>no</p>'</SCRIPT><!-- <p>no</p> -->Yes", "Paragraph: Yes" },
        { "Half <a href='/x'>a link", "Paragraph: Half a link|Link: a link > http://nuvra.test/x" },
        { "Cut <p", "Paragraph: Cut" },
        { "Cut <!-- off", "Paragraph: Cut" },
        { "", "" },
    };

    [Theory]
    [MemberData(nameof(Pages))]
    public void Takes_what_can_be_read_from_a_page_and_leaves_out_the_rest(string html, string parts) =>
        Assert.Equal(parts, Describe(WebPage.Read(html, new Uri("http://nuvra.test/pages/home"))));

    [Fact]
    public void A_page_without_end_is_cut()
    {
        var parts = WebPage.Read(string.Concat(Enumerable.Repeat("<p>word</p>", 50_000)), new Uri("http://nuvra.test/"));
        Assert.InRange(parts.Count, 100, 300);
        var part = Assert.Single(WebPage.Read(new string('a', 10_000_000), new Uri("http://nuvra.test/")));
        Assert.InRange(part.text.Length, 1000, 5000);
    }

    private static string Describe(List<WebPart> parts) =>
        string.Join('|', parts.Select(static part => $"{part.kind}: {part.text}{(part.address == "" ? "" : $" > {part.address}")}"));
}

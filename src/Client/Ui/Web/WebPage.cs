using System.Net;
using System.Text;
using System.Text.RegularExpressions;

namespace Nuvra.Client.Ui;

/// <summary>What a page is made of.</summary>
public enum WebPartKind
{
    Heading,
    Paragraph,
    Picture,
    Link,
}

/// <param name="kind">What it is.</param>
/// <param name="text">In the order of reading; empty for a picture.</param>
/// <param name="address">Where a picture lies (on the net, or "package:name") or a link leads.</param>
public sealed record WebPart(WebPartKind kind, string text, string address);

/// <summary>
/// Takes from a page what children are to read: headings, paragraphs, pictures and links. Everything else of it, scripts
/// above all, is left out. A link within a sentence stays there as text and follows the paragraph as a link of its own.
/// </summary>
public static partial class WebPage
{
    private const int LONGEST_PAGE = 200_000;
    private const int LONGEST_TEXT = 2000;
    private const int MOST_PARTS = 200;

    /// <param name="html">The page as the server gave it.</param>
    /// <param name="address">Its own address, which those within it may leave out.</param>
    public static List<WebPart> Read(string html, Uri address)
    {
        var page = new Reader(address);
        var place = 0;
        var end = Math.Min(html.Length, LONGEST_PAGE);
        while (place < end && page.Parts.Count < MOST_PARTS)
        {
            var tag = html.IndexOf('<', place);
            page.AddText(html[place..(tag < 0 ? end : tag)]);
            if (tag < 0)
                break;
            var isComment = string.CompareOrdinal(html, tag, "<!--", 0, 4) == 0;
            var close = html.IndexOf(isComment ? "-->" : ">", tag, StringComparison.Ordinal);
            if (close < 0)
                break;
            if (!isComment)
                page.TakeTag(html[(tag + 1)..close]);
            place = close + (isComment ? 3 : 1);
        }
        page.EndParagraph();
        return page.Parts;
    }

    private sealed class Reader(Uri address)
    {
        private readonly StringBuilder m_text = new();
        private readonly List<WebPart> m_links = [];
        private string m_hidden = "";
        private bool m_isHeading;
        private string? m_linkAddress;
        private int m_linkStart;

        public List<WebPart> Parts { get; } = [];

        public void AddText(string text)
        {
            if (m_hidden == "" && m_text.Length < LONGEST_TEXT)
                m_text.Append(text.AsSpan(0, Math.Min(text.Length, LONGEST_TEXT - m_text.Length)));
        }

        public void TakeTag(string tag)
        {
            var isEnd = tag.StartsWith('/');
            var name = TagName().Match(tag).Value.ToLowerInvariant();
            if (m_hidden != "")
            {
                if (isEnd && name == m_hidden)
                    m_hidden = "";
                return;
            }
            switch (name)
            {
                case "head" or "script" or "style" when !isEnd:
                    m_hidden = name;
                    break;
                case "b" or "i" or "em" or "strong" or "span" or "small" or "u":
                    break;
                case "a" when isEnd:
                    EndLink();
                    break;
                case "a":
                    m_linkAddress = Attribute(tag, "href");
                    m_linkStart = m_text.Length;
                    break;
                case "img":
                    if (PackedPicture().Match(tag) is { Success: true } packed)
                        AddPicture(packed.Groups[1].Value);
                    else if (Attribute(tag, "src") is { } source)
                        AddPicture(source);
                    break;
                default:
                    EndParagraph();
                    m_isHeading = !isEnd && name is "h1" or "h2" or "h3" or "h4";
                    break;
            }
        }

        public void EndParagraph()
        {
            EndLink();
            var text = Clean(m_text.ToString());
            m_text.Clear();
            if (text != "" && !(m_links is [var only] && only.text == text))
                Parts.Add(new WebPart(m_isHeading ? WebPartKind.Heading : WebPartKind.Paragraph, text, ""));
            Parts.AddRange(m_links);
            m_links.Clear();
        }

        private void AddPicture(string address)
        {
            EndParagraph();
            Parts.Add(new WebPart(WebPartKind.Picture, "", address));
        }

        private void EndLink()
        {
            if (m_linkAddress != null && Clean(m_text.ToString(m_linkStart, m_text.Length - m_linkStart)) is { Length: > 0 } text)
                m_links.Add(new WebPart(WebPartKind.Link, text, m_linkAddress));
            m_linkAddress = null;
        }

        /// <summary>An address that may be fetched; none otherwise.</summary>
        private string? Attribute(string tag, string name)
        {
            foreach (Match match in TagAttribute().Matches(tag))
                if (match.Groups[1].Value.Equals(name, StringComparison.OrdinalIgnoreCase)
                    && Uri.TryCreate(address, WebUtility.HtmlDecode(match.Groups[2].Value.Trim('"', '\'')), out var full) && WebAddress.IsHttp(full.AbsoluteUri))
                    return full.AbsoluteUri;
            return null;
        }
    }

    private static string Clean(string text) => Blanks().Replace(WebUtility.HtmlDecode(text), " ").Trim();

    [GeneratedRegex(@"(?<=^/?)\w+")]
    private static partial Regex TagName();

    [GeneratedRegex("""(\w+)\s*=\s*("[^"]*"|'[^']*')""")]
    private static partial Regex TagAttribute();

    /// <summary>A picture that the game has already; browsers leave it out.</summary>
    [GeneratedRegex("""data-picture="(\w+:\w+)" """, RegexOptions.IgnorePatternWhitespace)]
    private static partial Regex PackedPicture();

    [GeneratedRegex(@"\s+")]
    private static partial Regex Blanks();
}

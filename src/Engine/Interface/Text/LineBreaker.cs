namespace Nuvra.Engine;

/// <summary>Breaks texts into lines.</summary>
internal static class LineBreaker
{
    /// <summary>Shares of the font size by which a line may be too long: rounding must not break it anew.</summary>
    private const float Tolerance = 0.01f;

    /// <summary>Shares of the width by which <see cref="BreakEvenly"/> tries narrower lines, and that the last one should fill.</summary>
    private const float Narrower = 0.05f;
    private const float WellFilled = 0.6f;

    /// <summary>Like <see cref="Break"/>, but a centred text does not end in a short line when it needs no more lines without.</summary>
    public static bool BreakEvenly(string text, Font font, float width, List<string> lines)
    {
        var first = lines.Count;
        var whole = Break(text, font, width, lines);
        var count = lines.Count - first;
        for (var narrow = width; whole && count > 1 && font.Measure(lines[^1]) < narrow * WellFilled;)
        {
            var earlier = lines.GetRange(first, count);
            lines.RemoveRange(first, count);
            narrow -= width * Narrower;
            if (Break(text, font, narrow, lines) && lines.Count == first + count)
                continue;
            lines.RemoveRange(first, lines.Count - first);
            lines.AddRange(earlier);
            break;
        }
        return whole;
    }

    /// <summary>Adds the lines of a text without line feeds, broken at blanks. Says whether all words stayed whole.</summary>
    /// <param name="width">Width of a line as a share of the font size.</param>
    public static bool Break(string text, Font font, float width, List<string> lines)
    {
        var whole = true;
        for (var start = 0; ;)
        {
            var blank = -1;
            var used = 0f;
            var end = start;
            for (; end < text.Length; end++)
            {
                // A blank may hang over the edge.
                if (text[end] == ' ')
                    blank = end;
                used += font.Advance(text[end]);
                if (used > width + Tolerance && text[end] != ' ')
                    break;
            }
            if (end == text.Length)
            {
                lines.Add(text[start..]);
                return whole;
            }
            if (blank > start)
            {
                lines.Add(text[start..blank]);
                start = blank + 1;
                continue;
            }
            whole = false;
            end = Math.Max(end, start + 1);
            if (end < text.Length && char.IsLowSurrogate(text[end]))
                end += end - start > 1 ? -1 : 1;
            lines.Add(text[start..end]);
            if (end == text.Length)
                return whole;
            start = end;
        }
    }
}

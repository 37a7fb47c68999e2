namespace Nuvra.Engine;

/// <summary>
/// Hebrew is read from right to left, but letters are drawn from left to right exactly as given. <see cref="Fix"/> turns
/// the order of reading into the order of drawing, and back again: doing it twice changes nothing, as long as brackets
/// come in pairs.
/// </summary>
/// <remarks>
/// Within a line with Hebrew letters everything is turned round but Latin words and numbers. What belongs to them is
/// decided by what lies between two Hebrew letters alone, never by the direction of the surroundings; that is what makes
/// it its own inverse, unlike Unicode's bidirectional algorithm. Numbers of places to fill in ("{0}") count as numbers, so a
/// text can be fixed before it is filled in.
/// </remarks>
public static class RightToLeft
{
    private const string Mirrored = "()[]{}<>«»";

    /// <summary>Signs that stay with the number beside them.</summary>
    private const string NumberSigns = "%+$₪€£#°";

    /// <summary>Signs that join the numbers on both sides: 3.5, 12:30, 7/10, {0}/{1}.</summary>
    private const string NumberJoints = ".,:/-{}";

    public static bool IsHebrew(char letter) => letter is >= '\u0590' and <= '\u05FF' or >= '\uFB1D' and <= '\uFB4F';

    public static bool HasHebrew(ReadOnlySpan<char> text)
    {
        foreach (var letter in text)
            if (IsHebrew(letter))
                return true;
        return false;
    }

    /// <summary>Says whether a text as a whole is read from right to left: it has more Hebrew than other letters.</summary>
    public static bool IsMostlyHebrew(ReadOnlySpan<char> text)
    {
        var balance = 0;
        foreach (var letter in text)
            if (IsHebrew(letter))
                balance++;
            else if (char.IsLetter(letter))
                balance--;
        return balance > 0;
    }

    /// <summary>Turns each line from the order of reading into the order of drawing, or back.</summary>
    public static string Fix(string text) => !HasHebrew(text) ? text : string.Create(text.Length, text, (result, original) =>
    {
        original.CopyTo(result);
        while (result.Length > 0)
        {
            var end = result.IndexOf('\n');
            FixLine(end < 0 ? result : result[..end]);
            result = end < 0 ? [] : result[(end + 1)..];
        }
    });

    private static void FixLine(Span<char> line)
    {
        if (!HasHebrew(line))
            return;
        // What keeps its order is turned here, and turned back with the whole line.
        for (var i = 0; i < line.Length;)
        {
            var end = i;
            while (end < line.Length && !IsHebrew(line[end]))
                end++;
            TurnForeign(line[i..end]);
            i = end + 1;
        }
        line.Reverse();
    }

    /// <summary>Prepares what stands between two Hebrew letters.</summary>
    private static void TurnForeign(Span<char> part)
    {
        foreach (var letter in part)
            if (char.IsLetter(letter))
            {
                TurnKept(part);
                return;
            }
        // Without Latin letters each number is on its own, and their order is the Hebrew one.
        for (var i = 0; i < part.Length;)
        {
            var end = i;
            while (end < part.Length && (char.IsDigit(part[end]) || NumberSigns.Contains(part[end]) || NumberJoints.Contains(part[end])))
                end++;
            end = Math.Max(end, i + 1);
            if (char.IsHighSurrogate(part[i]) && end < part.Length)
                end++;
            TurnKept(part[i..end]);
            i = end;
        }
    }

    /// <summary>Turns the stretch from the first to the last letter or digit, and mirrors the brackets around it.</summary>
    /// <remarks>Both ends are treated alike in all that follows, since they change places.</remarks>
    private static void TurnKept(Span<char> part)
    {
        var start = 0;
        while (start < part.Length && !char.IsLetterOrDigit(part[start]))
            start++;
        var end = part.Length;
        while (end > start && !char.IsLetterOrDigit(part[end - 1]))
            end--;
        if (start == end)
        {
            Mirror(part);
            return;
        }
        var number = char.IsDigit(part[start]) || char.IsDigit(part[end - 1]);
        var open = 0;
        foreach (var letter in part[start..end])
            open += Bracket(letter);
        while (true)
        {
            // Signs of numbers, and brackets whose other half lies within: "Noa (10%)".
            if (start > 0 && (number && NumberSigns.Contains(part[start - 1]) || open < 0 && Bracket(part[start - 1]) > 0))
                open += Bracket(part[--start]);
            else if (end < part.Length && (number && NumberSigns.Contains(part[end]) || open > 0 && Bracket(part[end]) < 0))
                open += Bracket(part[end++]);
            else
                break;
        }
        part[start..end].Reverse();
        Mirror(part[..start]);
        Mirror(part[end..]);
    }

    /// <summary>1 for an opening bracket, -1 for a closing one, 0 for anything else.</summary>
    private static int Bracket(char letter) => Mirrored.IndexOf(letter) switch
    {
        < 0 => 0,
        var place => place % 2 == 0 ? 1 : -1,
    };

    private static void Mirror(Span<char> signs)
    {
        for (var i = 0; i < signs.Length; i++)
        {
            var place = Mirrored.IndexOf(signs[i]);
            if (place >= 0)
                signs[i] = Mirrored[place ^ 1];
            else if (i + 1 < signs.Length && char.IsSurrogatePair(signs[i], signs[i + 1]))
            {
                // The two halves of a picture sign stay in order.
                signs.Slice(i, 2).Reverse();
                i++;
            }
        }
    }
}

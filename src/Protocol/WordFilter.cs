using System.Text.RegularExpressions;

namespace Nuvra.Protocol;

/// <summary>What is to be said of a text that a player typed.</summary>
public enum Verdict
{
    Forbidden = 0,
    Inappropriate = 1,
    SingleLetterOrEmpty = 2,
    Legal = 3,
}

/// <summary>
/// Finds bad words. Typed texts travel in the order in which they are drawn, so Hebrew words are looked for from their last
/// letter to their first.
/// </summary>
public sealed partial class WordFilter(IEnumerable<string> forbidden, IEnumerable<string> inappropriate, IEnumerable<string> white)
{
    /// <summary>The only words of one letter. Whoever spells a bad word letter by letter gets no further.</summary>
    private const string LettersThatAreWords = "aAiI";

    private readonly string[] m_forbidden = Prepare(forbidden);
    private readonly string[] m_inappropriate = Prepare(inappropriate);
    private readonly HashSet<string> m_white = [.. white.Select(ToDrawingOrder)];
    private readonly string[] m_whitePhrases = [.. white.Where(static word => word.Contains(' ')).Select(static word => $" {ToDrawingOrder(word)} ")];

    /// <param name="badWord">The part of the text that a word was found in.</param>
    public Verdict Judge(string text, out string? badWord)
    {
        badWord = null;
        if (text.Length < 2 || text.Split(' ', StringSplitOptions.RemoveEmptyEntries) is not { Length: > 0 } words
            || Array.Exists(words, static word => word.Length == 1 && !char.IsPunctuation(word[0]) && !LettersThatAreWords.Contains(word[0])))
            return Verdict.SingleLetterOrEmpty;
        return JudgeWords(text, out badWord);
    }

    /// <summary>The same where letters may stand alone, as in names.</summary>
    public Verdict JudgeWords(string text, out string? badWord)
    {
        text = WithoutWhiteWords(text);
        var lookAlike = CapitalILikeL().Replace(SignLikeI().Replace(text, "i"), "l");
        string? FindHere(string[] words) => Find(text, words) ?? (lookAlike == text ? null : Find(lookAlike, words));
        return (badWord = FindHere(m_forbidden)) != null ? Verdict.Forbidden
            : (badWord = FindHere(m_inappropriate)) != null ? Verdict.Inappropriate
            : Verdict.Legal;
    }

    /// <summary>Words as <see cref="Find"/> takes them.</summary>
    public static string[] Prepare(IEnumerable<string> words) => [.. words.Select(static word => ToDrawingOrder(word).Replace(" ", "").ToLowerInvariant())];

    /// <summary>Finds a word also with spaces or signs between its letters, and with letters repeated.</summary>
    public static string? Find(string text, string[] words)
    {
        var letters = string.Concat(text.Where(static letter => letter != ' ' && !char.IsPunctuation(letter)));
        var small = letters.ToLowerInvariant();
        foreach (var word in words)
            if (FindStretch(small, word) is { } found)
                return letters[found];
        return null;
    }

    private string WithoutWhiteWords(string text)
    {
        text = SignsInARow().Replace(text, "$1");
        text = $" {text} ";
        foreach (var phrase in m_whitePhrases)
            text = text.Replace(phrase, " ", StringComparison.Ordinal);
        return string.Join(' ', text.Split(' ').Where(word => !m_white.Contains(word)));
    }

    [GeneratedRegex("([!.?,])[!.?,]+")]
    private static partial Regex SignsInARow();

    [GeneratedRegex(@"(?<=\p{L})!(?=\p{L})")]
    private static partial Regex SignLikeI();

    [GeneratedRegex("(?<=[a-z]I*)I|I(?=I*[a-z])")]
    private static partial Regex CapitalILikeL();

    public static bool IsHebrew(char letter) => letter is >= 'א' and <= 'ת';

    /// <summary>For texts of one language, without numbers.</summary>
    public static string ToDrawingOrder(string text) => text.Any(IsHebrew) ? new string([.. text.Reverse()]) : text;

    /// <summary>The first stretch with the letters of the word, each at least as often as there.</summary>
    private static Range? FindStretch(string text, string word)
    {
        for (var start = 0; word.Length == 0 || (start = text.IndexOf(word[0], start)) >= 0; start++)
        {
            var (end, letter) = (start, 0);
            for (; end < text.Length; end++)
                if (letter < word.Length && text[end] == word[letter])
                    letter++;
                else if (letter == 0 || text[end] != word[letter - 1])
                    break;
            if (letter == word.Length)
                return start..end;
        }
        return null;
    }
}

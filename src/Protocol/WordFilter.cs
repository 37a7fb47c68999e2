using System.Text;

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
public sealed class WordFilter(IEnumerable<string> forbidden, IEnumerable<string> inappropriate, IEnumerable<string> white)
{
    /// <summary>The only words of one letter. Whoever spells a bad word letter by letter gets no further.</summary>
    private const string LettersThatAreWords = "aAiI";

    private readonly string[] m_forbidden = Prepare(forbidden);
    private readonly string[] m_inappropriate = Prepare(inappropriate);
    private readonly string[] m_white = [.. white.Select(static word => $" {ToDrawingOrder(word)} ")];

    /// <param name="badWord">The part of the text that a word was found in.</param>
    public Verdict Judge(string text, out string? badWord)
    {
        badWord = null;
        if (text.Length < 2 || text.Split(' ', StringSplitOptions.RemoveEmptyEntries) is not { Length: > 0 } words
            || Array.Exists(words, static word => word.Length == 1 && !LettersThatAreWords.Contains(word[0])))
            return Verdict.SingleLetterOrEmpty;
        text = $" {text} ";
        foreach (var word in m_white)
            text = text.Replace(word, "", StringComparison.Ordinal);
        return (badWord = Find(text, m_forbidden)) != null ? Verdict.Forbidden
            : (badWord = Find(text, m_inappropriate)) != null ? Verdict.Inappropriate
            : Verdict.Legal;
    }

    /// <summary>Words as <see cref="Find"/> takes them.</summary>
    public static string[] Prepare(IEnumerable<string> words) => [.. words.Select(static word => ToDrawingOrder(word).Replace(" ", ""))];

    /// <summary>Finds a word also with spaces or signs between its letters, and with letters repeated.</summary>
    public static string? Find(string text, string[] words)
    {
        var letters = new StringBuilder(text.Length);
        foreach (var letter in text)
            if (letter != ' ' && !char.IsPunctuation(letter))
                letters.Append(letter);
        var prepared = letters.ToString();
        foreach (var word in words)
            if (FindStretch(prepared, word) is { } found)
                return found;
        return null;
    }

    /// <summary>Words of the lists hold nothing but letters of one language, and blanks.</summary>
    private static string ToDrawingOrder(string word) => word.Any(static letter => letter is >= 'א' and <= 'ת') ? new string([.. word.Reverse()]) : word;

    /// <summary>The first stretch with the letters of the word, each at least as often as there.</summary>
    private static string? FindStretch(string text, string word)
    {
        for (var start = 0; start <= text.Length; start++)
        {
            var (end, letter) = (start, 0);
            for (; end < text.Length; end++)
                if (letter < word.Length && IsSame(text[end], word[letter]))
                    letter++;
                else if (letter == 0 || !IsSame(text[end], word[letter - 1]))
                    break;
            if (letter == word.Length)
                return text[start..end];
        }
        return null;

        static bool IsSame(char a, char b) => char.ToLowerInvariant(a) == char.ToLowerInvariant(b);
    }
}

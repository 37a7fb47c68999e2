namespace Nuvra.Activities.Hangman;

/// <summary>Draws words, knows which of their letters show, and which letters are offered.</summary>
/// <param name="hintRatio">Share of a word's letters that show from the start.</param>
/// <param name="bank">The letters among which the right ones hide.</param>
public sealed class HangmanRules(HangmanGroup[] groups, float hintRatio, string bank, RandomSource random)
{
    /// <summary>With the final forms of three letters.</summary>
    public const string BANK_HE = "אבגדהוזחטיכךלמנןסעפףצקרשת";
    public const string BANK_EN = "ABCDEFGHIJKLMNOPQRSTUVWXYZ";

    private readonly List<(string Category, List<string> Words)> m_left = [];
    private bool[] m_shown = [];

    public string Category { get; private set; } = "";
    public string Word { get; private set; } = "";

    public bool IsSolved => Array.TrueForAll(m_shown, static shown => shown);

    public bool IsShown(int place) => m_shown[place];

    /// <summary>Takes a word that has not been there yet, as long as there is one. Its first and its last letter never show from the start.</summary>
    public void Draw()
    {
        if (m_left.Count == 0)
            m_left.AddRange(groups.Where(static group => group.words.Length > 0).Select(static group => (group.category, group.words.ToList())));
        var group = random.Range(0, m_left.Count);
        var (category, words) = m_left[group];
        (Category, Word) = (category, TakeOne(words));
        if (words.Count == 0)
            m_left.RemoveAt(group);

        m_shown = new bool[Word.Length];
        var inner = Enumerable.Range(1, Math.Max(0, Word.Length - 2)).ToList();
        for (var hints = MathF.Ceiling(hintRatio * Word.Length); hints > 0 && inner.Count > 0; hints--)
            m_shown[TakeOne(inner)] = true;
    }

    /// <summary>All letters that are still wanted, among others that are nowhere in the word.</summary>
    public List<char> Offer(int count)
    {
        var wanted = Word.Where((_, place) => !m_shown[place]).Distinct().ToList();
        var others = bank.Except(Word).ToList();
        while (wanted.Count < count && others.Count > 0)
            wanted.Add(TakeOne(others));
        var offer = new List<char>();
        while (wanted.Count > 0)
            offer.Add(TakeOne(wanted));
        return offer;
    }

    /// <summary>Opens each place that holds the letter.</summary>
    /// <returns>How many there were; 0 is a mistake.</returns>
    public int Press(char letter)
    {
        var found = 0;
        for (var place = 0; place < Word.Length; place++)
            if (Word[place] == letter && !m_shown[place])
            {
                m_shown[place] = true;
                found++;
            }
        return found;
    }

    private T TakeOne<T>(List<T> from)
    {
        var place = random.Range(0, from.Count);
        var taken = from[place];
        from.RemoveAt(place);
        return taken;
    }
}

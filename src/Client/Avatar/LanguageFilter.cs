using System.Text;

namespace Nuvra.Client.Avatar;

/// <summary>Decides whether a text that a player typed may be shown to others.</summary>
public class LanguageFilter : ManagerBase
{
    public enum State
    {
        Inactive = 0,
        Loading = 1,
        Ready = 2,
    }

    public enum Dictionary
    {
        Inapprorpriate = 0,
        Forbidden = 1,
        IllegalNames = 2,
        WhiteList = 3,
    }

    public enum Result
    {
        Forbidden = 0,
        Inapprorpriate = 1,
        SingleLetterOrEmptyString = 2,
        Legal = 3,
    }

    private const string NOT_LOADED = "[LanguageFilter] Could not load dictionaries.";

    /// <summary>The only words of one letter. Whoever spells a bad word letter by letter gets no further.</summary>
    private static readonly char[] ALLOWED_ENGLISH_LETTERS = ['a', 'A', 'i', 'I'];

    private Dictionary<Dictionary, string[]>? m_dictionaries;
    private State m_state;

    public static LanguageFilter? instance { get; private set; }

    protected override void OnInit() => SetState(State.Loading);

    protected override void CreateGlobalInstance() => instance = this;

    protected override void OnDestroyed()
    {
        if (instance == this)
            instance = null;
    }

    private void SetState(State state)
    {
        m_state = state;
        if (state == State.Ready)
        {
            SetReady();
            return;
        }
        App.Log.Info("[LanguageFilter] Loading langugage filter...");
        RequestDictionaries();
    }

    protected override void OnFrameStep()
    {
        if (m_state == State.Loading && m_dictionaries != null)
            SetState(State.Ready);
    }

    private void RequestDictionaries()
    {
        m_requestCounter[0]++;
        DictionaryAPI.GetDictionaryList(OnDictionariesRecieved);
    }

    private void OnDictionariesRecieved(bool success, DictionaryModel[]? lists)
    {
        if (Gone)
            return;
        if (!success)
        {
            App.Log.Warning(NOT_LOADED);
            if (m_requestCounter[0] > getMaximumRequestAttempts[0])
                PopupManager.Instance?.ShowDisconnectPopup(NOT_LOADED);
            else
                Stage.Post(RequestDictionaries);
            return;
        }
        var found = Enum.GetValues<Dictionary>().ToDictionary(static key => key, static _ => Array.Empty<string>());
        foreach (var list in lists!)
            found[list.id switch
            {
                "forbidden" => Dictionary.Forbidden,
                "IllegalUserNames" => Dictionary.IllegalNames,
                "WhiteList" => Dictionary.WhiteList,
                _ => Dictionary.Inapprorpriate,
            }] = [.. (list.words ?? []).OfType<string>()];
        m_dictionaries = found;
    }

    /// <param name="badWord">The part of the text that a word was found in.</param>
    public Result IsLegalString(string text, out string? badWord)
    {
        badWord = null;
        if (text.Length < 2 || text.Split(' ', StringSplitOptions.RemoveEmptyEntries) is not { Length: > 0 } words
            || Array.Exists(words, static word => word.Length == 1 && !ALLOWED_ENGLISH_LETTERS.Contains(word[0])))
            return Result.SingleLetterOrEmptyString;
        if (FindInWordList(text, Dictionary.WhiteList, out _))
            text = GetStringWithoutWhitelistWord(text);
        return FindInWordList(text, Dictionary.Forbidden, out badWord) ? Result.Forbidden
            : FindInWordList(text, Dictionary.Inapprorpriate, out badWord) ? Result.Inapprorpriate
            : Result.Legal;
    }

    public bool IsValidUserName(string name) => !FindInWordList(name, Dictionary.IllegalNames, out _);

    private string[] WordsOf(Dictionary list) => m_dictionaries?.GetValueOrDefault(list) ?? [];

    /// <summary>Finds a word also with spaces or signs between its letters, and with letters repeated.</summary>
    private bool FindInWordList(string text, Dictionary list, out string? found)
    {
        var letters = new StringBuilder(text.Length);
        foreach (var letter in text)
            if (letter != ' ' && !char.IsPunctuation(letter))
                letters.Append(letter);
        var prepared = letters.ToString();
        foreach (var word in WordsOf(list))
            if ((found = FindWord(prepared, HebrewInput.HebrewFix(word).Replace(" ", ""))) != null)
                return true;
        found = null;
        return false;
    }

    /// <summary>The first stretch with the letters of the word, each at least as often as there.</summary>
    private static string? FindWord(string text, string word)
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

    private string GetStringWithoutWhitelistWord(string text)
    {
        text = $" {text} ";
        foreach (var word in WordsOf(Dictionary.WhiteList))
            text = text.Replace($" {HebrewInput.HebrewFix(word)} ", "", StringComparison.Ordinal);
        return text;
    }
}

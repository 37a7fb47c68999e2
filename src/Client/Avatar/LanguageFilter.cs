using Nuvra.Protocol;

namespace Nuvra.Client.Avatar;

/// <summary>Decides whether a text that a player typed may be shown to others.</summary>
public class LanguageFilter : ManagerBase<LanguageFilter>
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

    /// <summary>The same as <see cref="Verdict"/>, by the client's names.</summary>
    public enum Result
    {
        Forbidden = 0,
        Inapprorpriate = 1,
        SingleLetterOrEmptyString = 2,
        Legal = 3,
    }

    private const string NOT_LOADED = "[LanguageFilter] Could not load dictionaries.";

    private WordFilter m_filter = new([], [], []);
    private string[] m_illegalNames = [];
    private bool m_hasDictionaries;
    private State m_state;

    protected override void OnInit() => SetState(State.Loading);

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
        if (m_state == State.Loading && m_hasDictionaries)
            SetState(State.Ready);
    }

    private void RequestDictionaries()
    {
        m_requestCounter[0]++;
        DictionaryAPI.GetDictionaryList(OnDictionariesRecieved);
    }

    private void OnDictionariesRecieved(bool success, DictionaryModel[]? lists)
    {
        if (Destroyed)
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
        m_filter = new WordFilter(found[Dictionary.Forbidden], found[Dictionary.Inapprorpriate], found[Dictionary.WhiteList]);
        m_illegalNames = WordFilter.Prepare(found[Dictionary.IllegalNames]);
        m_hasDictionaries = true;
    }

    /// <param name="badWord">The part of the text that a word was found in.</param>
    public Result IsLegalString(string text, out string? badWord) => (Result)m_filter.Judge(text, out badWord);

    public bool IsValidUserName(string name) => WordFilter.Find(name, m_illegalNames) == null;
}

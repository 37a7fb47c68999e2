using System.Globalization;
using System.Xml.Linq;

namespace Nuvra.Client.Ui;

/// <summary>Knows every text that players read, by its key, in the language of this run.</summary>
public class StringManager : ManagerBase
{
    /// <summary>One language of the index.</summary>
    public sealed record Language(string id, string name, string nativeName, string[] paths, bool rtl);

    public enum State
    {
        Disabled = 0,
        Init = 1,
        Ready = 2,
    }

    public const string PATH = "XML/Strings/Strings.xml";

    private static StringManager? m_instance;

    private readonly Dictionary<string, Language> m_languages = [];
    private readonly Dictionary<string, string> m_strings = [];
    private readonly List<AssetRequest> m_assetRequests = [];
    private State m_state;

    public static StringManager? Instance => m_instance;

    /// <summary>Its files could not be had; what players read would be keys and gaps.</summary>
    public bool failed => m_state == State.Ready && m_strings.Count == 0;

    public List<string> languageIDs { get; } = [];
    public string? defaultLanguageID { get; private set; }
    public string? currentLanguageId { get; private set; }

    protected override void CreateGlobalInstance()
    {
        m_instance = this;
        Stage.Scenes.KeepForever(Object);
    }

    protected override void OnDestroyed()
    {
        if (m_instance == this)
            m_instance = null;
    }

    /// <summary>The text of a key, or none.</summary>
    public string? GetString(string? id) => m_state == State.Ready && id != null ? m_strings.GetValueOrDefault(id) : null;

    public Language? GetLanguage(string id) => m_languages.GetValueOrDefault(id);

    /// <summary>The text of a key with its arguments; the text as it is if they do not fit, the key if there is none.</summary>
    public static string Format(string id, params object[] arguments)
    {
        var text = m_instance?.GetString(id);
        if (text == null)
            return id;
        try
        {
            return string.Format(CultureInfo.InvariantCulture, text, arguments);
        }
        catch (FormatException)
        {
            return text;
        }
    }

    /// <summary>Puts the text of a key onto a label; one without a text leaves the label as it is.</summary>
    public static void SetText(Label? label, string id)
    {
        if (label != null && m_instance?.GetString(id) is { } text)
            label.Text = text;
    }

    protected override void OnInit()
    {
        m_initialized = false;
        m_state = State.Init;
        ReadIndex();
        currentLanguageId = defaultLanguageID;
        if (currentLanguageId != null)
            foreach (var path in m_languages[currentLanguageId].paths)
                m_assetRequests.Add(PackageManager.instance!.GetAsset(path));
    }

    protected override void OnFrameStep()
    {
        if (m_state != State.Init)
            return;
        foreach (var request in m_assetRequests)
            if (!request.isComplete)
                return;
        // In the order of the index: a later file may replace texts of an earlier one.
        foreach (var request in m_assetRequests)
            Take(request);
        m_assetRequests.Clear();
        m_state = State.Ready;
        SetReady();
    }

    private void ReadIndex()
    {
        try
        {
            foreach (var element in XMLHelper.LoadResource(PATH)!.Elements("Strings").Elements("Language"))
            {
                var language = new Language(
                    XMLHelper.GetAttributeString(element, "id", "")!, XMLHelper.GetAttributeString(element, "name", "")!,
                    XMLHelper.GetAttributeString(element, "nativeName", "")!,
                    [.. element.Elements().Select(static file => XMLHelper.GetAttributeString(file, "path", "")!)], XMLHelper.GetAttributeBool(element, "rtl"));
                languageIDs.Add(language.id);
                m_languages.Add(language.id, language);
                if (language.id == Game.instance?.GetLocale())
                    defaultLanguageID = language.id;
            }
            defaultLanguageID ??= languageIDs.FirstOrDefault();
        }
        catch (Exception fault)
        {
            App.Log.Error($"Failed to load string definitions from '{PATH}' ({fault.Message})");
        }
    }

    private void Take(AssetRequest request)
    {
        if (request.state != AsyncState.Success)
        {
            App.Log.Warning($"[StringManager] Failed loading {currentLanguageId}({request.state})");
            return;
        }
        try
        {
            var isRightToLeft = m_languages[currentLanguageId!].rtl;
            foreach (var element in XMLHelper.LoadFromTextAsset((TextAsset)request.result!)!.Root!.Elements())
                if (element.Attribute("id")?.Value is { } id && element.Attribute("text")?.Value.Replace("\\n", "\n") is { } text)
                    m_strings[id] = isRightToLeft ? HebrewInput.HebrewFix(text) : text;
            App.Log.Info($"[StringManager] Loaded langauge {currentLanguageId}");
        }
        catch (Exception fault)
        {
            App.Log.Warning($"Failed to parse strings with id  '{currentLanguageId}' ({fault.Message})");
        }
    }
}

/// <summary>Replaces the text of the label beside it, which is a key, by that key's text.</summary>
public class MenuLocalization : Component
{
    [Field] private bool m_refreshOnUpdate;
    private bool m_dirty;
    private string? m_stringID;
    private Label? m_label;

    /// <summary>What appears at the end of a frame is drawn before it starts, and nobody should read keys.</summary>
    protected override void OnEnabled()
    {
        if (m_label == null)
            TakeKey();
        Refresh();
    }

    /// <summary>Whoever made the label may have given it another key by now.</summary>
    protected override void OnStarted()
    {
        if (m_stringID == null || m_label!.Text != StringManager.Instance?.GetString(m_stringID))
            TakeKey();
        Refresh();
    }

    private void TakeKey()
    {
        m_label = Object.Get<Label>();
        m_stringID = m_label?.Text;
    }

    protected override void OnFrameStep()
    {
        if (m_refreshOnUpdate || m_dirty)
            Refresh();
    }

    private void Refresh()
    {
        // Until the texts are there it tries again each frame.
        m_dirty = StringManager.Instance is not { initialized: true };
        if (m_stringID != null)
            StringManager.SetText(m_label, m_stringID);
    }
}

using System.Globalization;
using System.Numerics;
using System.Xml.Linq;

namespace Nuvra.Client.Ui;

/// <summary>One popup as the manifest lists it.</summary>
public sealed record PopupProperties(string name, string prefab, PopupBase.CreationMode creationMode, PopupBase.DestructionMode destructionMode, int priority);

/// <summary>
/// Makes all popups at the start and shows them on a stack: the top one is seen, those below come back when it closes.
/// </summary>
public class PopupManager : ManagerBase
{
    public enum State
    {
        RequestXML = 0,
        RequestPopups = 1,
        CreatePopups = 2,
        RequestError = 3,
        Idle = 4,
    }

    private const string MESSAGE_BANNED_MINUTES_ONLY = "SCREEN_LOGIN__TEMP_BANNED_MINUTES_ONLY";
    private const string MESSAGE_BANNED_HOURS_AND_MINUTES = "SCREEN_LOGIN__TEMP_BANNED_HOURS_AND_MINUTES";
    private const string MESSAGE_PERMA_BANNED = "SCREEN_LOGIN__PERMA_BANNED";
    private const string DISCONNECTED = "ERROR_NOTIFICATION_POPUP__DISCONNECTED";
    private const string BASE_PACKAGE = "ui_popups";
    private const int MAXIMUM_RETRIES = 3;

    /// <summary>A popup that is shown or waits below others.</summary>
    private sealed record Entry(string name, string? param, PopupBase.ClosedCallback? callback);

    private readonly Dictionary<string, PopupProperties> m_properties = [];
    private readonly Dictionary<string, AssetRequest> m_assetRequests = [];
    private readonly Dictionary<string, PopupBase> m_popups = [];
    private readonly Dictionary<string, int> m_assetRequestCounter = [];
    private readonly List<Entry> m_navigationStack = [];

    /// <summary>It is being shown at this moment.</summary>
    private Entry? m_appearing;

    /// <summary>The top one shows once the coins have landed that it would cover.</summary>
    private bool m_isHeld;
    private State m_state;
    private SceneObject? m_background;
    private SceneObject? m_popupsContainer;
    private AssetRequest? m_dataXML;
    private string XML_PATH = "";
    private string PACKAGE_PATH = BASE_PACKAGE;

    public static PopupManager? Instance { get; private set; }

    public bool failed => m_state == State.RequestError;

    public bool showing => m_navigationStack.Count > 0;

    /// <summary>The popup that is being shown has nothing to show.</summary>
    internal bool isRefused { get; private set; }

    public string currentPopupName => showing ? m_navigationStack[^1].name : "";

    protected override void OnInit()
    {
        Binding.BindGameObject(this, ref m_background, "Background");
        m_background!.Active = false;
        m_popupsContainer = Stage.Lookup.ByName("PopupsContainer");
        if (Object.Get<Panel>() is { } panel)
            panel.Alpha = 1;
        XML_PATH = $"{Game.instance?.GetDataFolderName()}:popups";
        m_dataXML = PackageManager.instance!.GetAsset(XML_PATH);
        SetState(State.RequestXML);
    }

    protected override void CreateGlobalInstance()
    {
        Instance = this;
        Stage.Scenes.KeepForever(Object);
    }

    protected override void OnDestroyed()
    {
        if (Instance == this)
            Instance = null;
    }

    // ---- Showing popups

    public void Show(string name, PopupBase.ClosedCallback? callback, bool resetNavigation) => Show(name, callback, "", resetNavigation);

    /// <summary>Shows a popup, or puts it below the present one if that is more important.</summary>
    /// <param name="name">As in the manifest; an unknown one does nothing.</param>
    /// <param name="callback">Called when the popup is closed.</param>
    /// <param name="param">For most popups a text's key and its arguments, separated by "|".</param>
    /// <param name="resetNavigation">Those below it do not come back.</param>
    public void Show(string name, PopupBase.ClosedCallback? callback, string? param, bool resetNavigation)
    {
        CreatePopup(name);
        if (GetPopup(name) == null)
        {
            if (m_properties.ContainsKey(name))
                App.Log.Warning($"[PopupManager] The template of the popup {name} is not there.");
            return;
        }
        if (showing && Priority(name) < Priority(currentPopupName))
        {
            m_navigationStack.Insert(m_navigationStack.Count - 1, new Entry(name, param, callback));
            return;
        }
        if (showing)
            GetPopup(currentPopupName)?.Hide(false);
        if (resetNavigation)
            m_navigationStack.Clear();
        m_navigationStack.Add(new Entry(name, param, callback));
        ShowTop();
        AnalyticsManager.Instance?.ReportEvent("popup_shown", new() { ["screen"] = name });
    }

    /// <summary>
    /// Closes the popup on top and shows the next one again; false if there was none. A popup that asks for it while it is
    /// being shown does not appear.
    /// </summary>
    public bool Back()
    {
        if (!showing)
            return false;
        if (m_appearing != null)
        {
            isRefused = true;
            return true;
        }
        Close();
        if (showing)
            ShowTop();
        return true;
    }

    /// <summary>Calls back for the popup on top while it still stands, and then closes it, also if the answer opened another one.</summary>
    public void Answer(bool canceled)
    {
        if (!showing)
            return;
        var answered = m_navigationStack[^1];
        answered.callback?.Invoke(canceled, null);
        if (showing && ReferenceEquals(m_navigationStack[^1], answered))
            Back();
        else if (m_navigationStack.Remove(answered) && !m_navigationStack.Exists(other => other.name == answered.name))
            DestroyIfUnused(answered.name);
    }

    /// <summary>Closes a popup wherever it lies.</summary>
    public void Close(string name)
    {
        if (currentPopupName == name)
            Back();
        else if (m_navigationStack.RemoveAll(entry => entry.name == name) > 0)
            DestroyIfUnused(name);
    }

    public void CloseAllPopups()
    {
        while (showing)
            Close();
    }

    /// <summary>
    /// Takes away all popups whose answer somebody waits for, without calling back: they speak of a session that is over,
    /// and would end the next one.
    /// </summary>
    public void DropQuestions()
    {
        var isTopOutdated = showing && m_navigationStack[^1].callback != null;
        if (isTopOutdated)
            Close();
        m_navigationStack.RemoveAll(static entry => entry.callback != null);
        if (isTopOutdated && showing)
            ShowTop();
    }

    /// <summary>It is shown, or waits below others.</summary>
    public bool IsOpen(string name) => m_navigationStack.Exists(entry => entry.name == name);

    public PopupBase? GetCurrentPopup() => GetPopup(currentPopupName);

    public PopupBase? GetPopup(string name) => m_popups.GetValueOrDefault(name);

    public void Register(string name, PopupBase? popup)
    {
        if (popup != null && name.Length > 0)
            m_popups.TryAdd(name, popup);
    }

    private int Priority(string name) => m_properties.GetValueOrDefault(name)?.priority ?? 0;

    private void ShowTop()
    {
        m_isHeld = MenuManager.Instance?.GetCurrentScreen() is HUD { isPaying: true };
        if (m_isHeld)
            return;
        var top = m_appearing = m_navigationStack[^1];
        isRefused = false;
        CreatePopup(top.name);
        GetPopup(top.name)?.Show(top.callback, top.param, false);
        m_appearing = null;
        if (!isRefused)
            return;
        m_navigationStack.Remove(top);
        DestroyIfUnused(top.name);
        if (showing)
            ShowTop();
    }

    private void Close()
    {
        var name = currentPopupName;
        GetPopup(name)?.Hide(false);
        DestroyIfUnused(name);
        m_navigationStack.RemoveAt(m_navigationStack.Count - 1);
    }

    private void DestroyIfUnused(string name)
    {
        if (m_properties.GetValueOrDefault(name)?.destructionMode == PopupBase.DestructionMode.ON_HIDE)
            DestroyPopup(name);
    }

    // ---- The two popups that end a session

    /// <summary>The player is being told that the connection is lost.</summary>
    public bool tellsDisconnect => m_navigationStack.Exists(static entry => entry.param == DISCONNECTED);

    /// <summary>Tells the player that the session is over; closing it ends the session.</summary>
    /// <param name="reason">What failed, for the reports.</param>
    public void ShowDisconnectPopup(string reason)
    {
        AnalyticsManager.Instance?.ReportEvent("user_disconnected_error", new() { ["reason"] = reason });
        // One is enough: closing a second one later would end the next session as well.
        if (!tellsDisconnect)
            Show("ErrorNotificationPopup", OnDisconnectPopupClosed, DISCONNECTED, false);
    }

    /// <param name="errorMessage">End of the ban in milliseconds since 1970, or the key of a text.</param>
    /// <param name="closeCallback">In place of ending the session.</param>
    public void ShowBannedPopup(string errorMessage, PopupBase.ClosedCallback? closeCallback)
    {
        var callback = closeCallback ?? OnDisconnectPopupClosed;
        if (!long.TryParse(errorMessage, CultureInfo.InvariantCulture, out var end))
        {
            Show("ErrorNotificationPopup", callback, errorMessage, true);
            return;
        }
        // Whatever the server says: a ban that is over lasts another moment, and a day is as good as for ever.
        var span = TimeSpan.FromMilliseconds(Math.Clamp((double)end - NuvraTime.nowMiliseconds, 0, TimeSpan.MillisecondsPerDay));
        if (span.Days >= 1)
        {
            Show("PermaBanPopup", callback, MESSAGE_PERMA_BANNED, false);
            return;
        }
        var param = span.Hours <= 0
            ? $"{MESSAGE_BANNED_MINUTES_ONLY}|{(int)(span + TimeSpan.FromSeconds(60 - span.Seconds)).TotalMinutes}"
            : $"{MESSAGE_BANNED_HOURS_AND_MINUTES}|{span.Hours}|{span.Minutes}";
        Show("ErrorNotificationPopup", callback, param, true);
    }

    public void OnDisconnectPopupClosed(bool canceled, string[]? param) => Game.instance?.ForceDisconnect(Game.DisconnectState.Normal);

    // ---- Fetching the templates

    protected override void OnFrameStep()
    {
        if (m_isHeld && showing)
            ShowTop();
        if (initialized)
            m_background!.Active = showing && !m_isHeld;
        if (m_dataXML is { isComplete: true } request)
        {
            m_dataXML = null;
            SetState(ReadManifest(request) ? State.RequestPopups : State.RequestError);
        }
        else if (m_state == State.RequestPopups)
            TakeTemplates();
    }

    private void SetState(State state)
    {
        m_state = state;
        if (state == State.RequestPopups)
        {
            if (Game.instance?.GetLocale() != "he_IL")
                PACKAGE_PATH = $"{BASE_PACKAGE}_{Game.instance?.GetLocale(true)}";
            App.Log.Info($"[PopupManager] Requesting popup packages from: {PACKAGE_PATH}");
            foreach (var properties in m_properties.Values)
            {
                m_assetRequests[properties.name] = RequestTemplate(properties);
                m_assetRequestCounter[properties.name] = 1;
            }
        }
        else if (state == State.CreatePopups)
        {
            foreach (var name in m_properties.Keys)
                CreatePopup(name);
            SetState(State.Idle);
            SetReady();
        }
    }

    private AssetRequest RequestTemplate(PopupProperties properties) => PackageManager.instance!.GetAsset($"{PACKAGE_PATH}:{properties.prefab}");

    private bool ReadManifest(AssetRequest request)
    {
        if (request.state != AsyncState.Success)
        {
            App.Log.Warning($"[PopupManager] Could not load main manifest `{XML_PATH}` (result={request.state}, message={request.errorMessage})");
            return false;
        }
        try
        {
            foreach (var entry in XMLHelper.LoadFromTextAsset((TextAsset)request.result!)!.Elements("Popups").Elements("Popup"))
            {
                var name = XMLHelper.GetAttributeString(entry, "name", "")!;
                m_properties.Add(name, new PopupProperties(
                    name, XMLHelper.GetAttributeString(entry, "prefab", "")!,
                    Enum.Parse<PopupBase.CreationMode>(XMLHelper.GetAttributeString(entry, "create", "")!),
                    Enum.Parse<PopupBase.DestructionMode>(XMLHelper.GetAttributeString(entry, "destroy", "")!),
                    XMLHelper.GetAttributeInt(entry, "priority")));
            }
            return true;
        }
        catch (Exception fault)
        {
            App.Log.Warning($"[PopupManager] Could not load main manifest `{XML_PATH}` (exception={fault.Message})");
            return false;
        }
    }

    private void TakeTemplates()
    {
        var isComplete = true;
        foreach (var (name, request) in m_assetRequests)
        {
            if (!request.isComplete)
            {
                isComplete = false;
                continue;
            }
            if (request.result is Template)
                continue;
            var place = $"Popups package {name} - Prefab name: {m_properties[name].prefab}";
            App.Log.Warning($"[PopupManager] Error while trying to fetch {place} - Retrying.");
            if (m_assetRequestCounter[name]++ <= MAXIMUM_RETRIES)
                m_assetRequests[name] = RequestTemplate(m_properties[name]);
            else
            {
                App.Log.Warning($"[PopupManager] Terminal error - Could not fetch {place}");
                SetState(State.RequestError);
            }
            return;
        }
        if (isComplete)
            SetState(State.CreatePopups);
    }

    public void CreatePopup(string name)
    {
        if (m_popups.ContainsKey(name) || m_assetRequests.GetValueOrDefault(name)?.result is not Template template)
            return;
        var made = template.Make(Stage, m_popupsContainer);
        made.Name = name;
        made.SetLocal(default, Quaternion.Identity, Vector3.One);
        var popup = m_popups[name] = made.Require<PopupBase>();
        popup.Init();
        popup.Hide(false);
    }

    public void DestroyPopup(string name)
    {
        if (m_popups.Remove(name, out var popup))
            popup.Object.Destroy();
    }
}

using System.Xml.Linq;

namespace Nuvra.Client.Ui;

/// <summary>One screen as the manifest lists it.</summary>
public sealed record MenuScreenProperties(
    string name, string package, string prefab, MenuScreen.CreationMode creationMode, MenuScreen.DestructionMode destructionMode);

/// <summary>Fetches the templates of all screens, makes the screens, shows one at a time and knows the way back.</summary>
public class MenuManager : ManagerBase
{
    public enum State
    {
        Disabled = 0,
        RequestXML = 1,
        RequestMenuScreens = 2,
        CreateMenuScreens = 3,
        RequestError = 4,
        WaitingForZone = 5,
        InZone = 6,
        Idle = 7,
    }

    private const int REQUESTS_AT_ONCE = 2;

    private readonly Dictionary<string, AssetRequest> m_assetRequests = [];
    private readonly Dictionary<string, Template> m_prefabs = [];
    private readonly Dictionary<string, MenuScreenProperties> m_properties = [];
    private readonly Dictionary<string, MenuScreen> m_menuScreens = [];
    private readonly Stack<(string name, string? param)> m_navigationStack = [];
    private readonly List<string> m_screensToInit = [];
    private readonly List<string> m_toCreate = [];
    private readonly List<string> m_screensInZone = [];
    private readonly Dictionary<string, int> m_screenAppearanceCounter = [];
    private State m_state;
    private AssetRequest? m_dataXML;
    private SceneObject? m_screensContainer;
    private string XML_PATH = "";

    public static MenuManager? Instance { get; private set; }

    /// <summary>A list or template could not be had; the start cannot go on.</summary>
    public bool failed => m_state == State.RequestError && !initialized;

    public float screensToInitCount { get; private set; }

    public float progress => m_state is State.Disabled or State.RequestXML || screensToInitCount == 0 ? 0 : 1 - m_screensToInit.Count / screensToInitCount;

    public string currentScreenName => m_navigationStack.TryPeek(out var top) ? top.name : "";

    protected override void OnInit()
    {
        Binding.BindGameObject(this, ref m_screensContainer, "Screens");
        XML_PATH = $"{Game.instance?.GetDataFolderName()}:menuscreens";
        m_dataXML = PackageManager.instance!.GetAsset(XML_PATH);
        SetState(State.RequestXML);
    }

    protected override void CreateGlobalInstance()
    {
        Instance ??= this;
        Stage.Scenes.KeepForever(Object);
    }

    protected override void OnDestroyed()
    {
        if (Instance == this)
            Instance = null;
    }

    // ---- Showing screens

    public void SetScreen(string name, bool resetNavigation) => SetScreen(name, "", resetNavigation, null);

    /// <summary>Shows a screen in place of the present one.</summary>
    /// <param name="name">As in the manifest; an unknown one changes nothing.</param>
    /// <param name="param">What the screen makes of it is its own business.</param>
    /// <param name="resetNavigation">There is no way back from it.</param>
    /// <param name="guid">A second parameter.</param>
    public void SetScreen(string name, string? param, bool resetNavigation, string? guid)
    {
        if (GetOrCreate(name) == null)
            return;
        if (m_navigationStack.Count > 0)
            HideTop();
        // It may have been the one on top, and be gone with it.
        GetOrCreate(name)!.Show(param, guid);
        if (resetNavigation)
            m_navigationStack.Clear();
        m_navigationStack.Push((name, param));
        var count = m_screenAppearanceCounter[name] = m_screenAppearanceCounter.GetValueOrDefault(name) + 1;
        AnalyticsManager.Instance?.ReportEvent("menu_screen_shown", new() { ["screen"] = name, ["count"] = count });
    }

    /// <summary>Goes back one screen; false if there is none.</summary>
    public bool Back()
    {
        if (m_navigationStack.Count < 2)
            return false;
        if (GetCurrentScreen() is { } current && !current.OnBackNavigation())
            return true;
        HideTop();
        m_navigationStack.Pop();
        var (name, param) = m_navigationStack.Peek();
        GetOrCreate(name)?.Show(param, null);
        return true;
    }

    public MenuScreen? GetCurrentScreen() => GetScreen(currentScreenName);

    public MenuScreen? GetScreen(string name) => m_menuScreens.GetValueOrDefault(name);

    public bool HasScreen(MenuScreen screen) => m_menuScreens.ContainsValue(screen);

    public void CreateScreen(string name) => GetOrCreate(name);

    public void DestroyScreen(string name)
    {
        if (m_menuScreens.Remove(name, out var screen))
            screen.Object.Destroy();
    }

    /// <summary>
    /// Takes away what lies hidden, with all that it shows, counts and waits for: the next player gets screens of their own,
    /// as after a start.
    /// </summary>
    public void ForgetPlayer()
    {
        foreach (var name in m_menuScreens.Keys.Where(name => m_properties.GetValueOrDefault(name) is { creationMode: MenuScreen.CreationMode.ON_SHOW }).ToArray())
            if (!m_navigationStack.Any(open => open.name == name))
                DestroyScreen(name);
    }

    private MenuScreen? GetOrCreate(string name)
    {
        if (m_menuScreens.TryGetValue(name, out var known))
            return known;
        if (!m_properties.ContainsKey(name))
            return null;
        if (!m_prefabs.TryGetValue(name, out var template))
        {
            App.Log.Warning($"[MenuManager] The template of the screen {name} is not there.");
            return null;
        }
        var made = template.Make(Stage, m_screensContainer);
        made.Name = name;
        made.SetLocal(default, System.Numerics.Quaternion.Identity, System.Numerics.Vector3.One);
        var screen = m_menuScreens[name] = made.Require<MenuScreen>();
        screen.Init();
        screen.Hide();
        return screen;
    }

    private void HideTop()
    {
        var name = currentScreenName;
        GetScreen(name)?.Hide();
        if (m_properties[name].destructionMode == MenuScreen.DestructionMode.ON_HIDE)
            DestroyScreen(name);
    }

    // ---- Fetching the templates

    protected override void OnFrameStep()
    {
        switch (m_state)
        {
            case State.RequestXML when m_dataXML!.isComplete:
                ReadManifest(m_dataXML);
                m_dataXML = null;
                SetState(m_screensToInit.Count == 0 ? State.RequestError : State.RequestMenuScreens);
                break;
            case State.RequestMenuScreens when TakeTemplates("MenuScreen"):
                SetState(State.CreateMenuScreens);
                break;
            case State.CreateMenuScreens when m_screensToInit.Count > 0:
                SetState(State.RequestMenuScreens);
                break;
            case State.CreateMenuScreens:
                SetState(State.WaitingForZone);
                SetReady();
                break;
            case State.WaitingForZone when ChatManager.instance is { ready: true }:
                SetState(State.InZone);
                break;
            case State.InZone when TakeTemplates("*In-Zone* MenuScreen"):
                SetState(State.Idle);
                break;
        }
    }

    private void SetState(State state)
    {
        m_state = state;
        switch (state)
        {
            case State.RequestMenuScreens:
                m_requestCounter[0] = 0;
                m_toCreate.Clear();
                Request(m_screensToInit.Take(REQUESTS_AT_ONCE));
                break;
            case State.CreateMenuScreens:
                foreach (var name in m_toCreate)
                {
                    if (m_properties[name].creationMode == MenuScreen.CreationMode.ON_INIT)
                        CreateScreen(name);
                    m_screensToInit.Remove(name);
                }
                break;
            case State.InZone:
                Request(m_screensInZone);
                break;
        }
    }

    private void ReadManifest(AssetRequest request)
    {
        if (request.state != AsyncState.Success)
        {
            App.Log.Warning($"[MenuManager] Could not load main manifest `{XML_PATH}` (result={request.state}, message={request.errorMessage})");
            return;
        }
        try
        {
            foreach (var entry in XMLHelper.LoadFromTextAsset((TextAsset)request.result!)!.Elements("Screens").Elements("Screen"))
                Add(ReadProperties(entry));
            screensToInitCount = m_screensToInit.Count;
        }
        catch (Exception fault)
        {
            App.Log.Warning($"[MenuManager] Could not load main manifest `{XML_PATH}` (exception={fault.Message})");
        }
    }

    private static MenuScreenProperties ReadProperties(XElement entry) => new(
        XMLHelper.GetAttributeString(entry, "name", "")!, XMLHelper.GetAttributeString(entry, "package", "")!, XMLHelper.GetAttributeString(entry, "prefab", "")!,
        Enum.Parse<MenuScreen.CreationMode>(XMLHelper.GetAttributeString(entry, "create", "")!),
        Enum.Parse<MenuScreen.DestructionMode>(XMLHelper.GetAttributeString(entry, "destroy", "")!));

    private void Add(MenuScreenProperties properties)
    {
        m_properties.Add(properties.name, properties);
        (properties.creationMode == MenuScreen.CreationMode.IN_ZONE ? m_screensInZone : m_screensToInit).Add(properties.name);
    }

    private void Request(IEnumerable<string> names)
    {
        foreach (var name in names)
        {
            m_assetRequests[name] = PackageManager.instance!.GetAsset($"{m_properties[name].package}:{m_properties[name].prefab}");
            m_requestCounter[0]++;
        }
    }

    /// <summary>Takes what has arrived; true once nothing is on its way any more.</summary>
    private bool TakeTemplates(string kind)
    {
        foreach (var (name, request) in m_assetRequests.ToArray())
        {
            if (!request.isComplete)
                continue;
            if (request.state != AsyncState.Success || request.result is not Template template)
            {
                App.Log.Warning($"[MenuManager] Error while trying to fetch {kind} package: {request.package}");
                SetState(State.RequestError);
                return false;
            }
            m_prefabs[name] = template;
            m_toCreate.Add(name);
            m_assetRequests.Remove(name);
        }
        return m_assetRequests.Count == 0;
    }
}

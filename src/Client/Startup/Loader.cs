using Nuvra.Bot;
using Nuvra.Protocol;

namespace Nuvra.Client.Startup;

/// <summary>
/// Brings the client from a cold start to the moment when the session takes over. It draws its own screen, since nothing
/// else is there yet, and it never waits for ever: what fails ends in a panel with a way on.
/// </summary>
public class Loader : Component
{
    public enum State
    {
        FADING_IN,
        SHOWING_SPLASH,
        SPLASH_FADE_OUT,
        NUVRA_LOGO_FADING_IN,
        LOADING_CONFIG,
        CHECK_STATUS,
        CONNECTING_GATEWAY,
        LOADING_MAIN,
        LOADING_MAIN_DELAY,
        INITIALIZING_MANAGERS,
        INITIALIZING_MANAGERS_DELAY,
        FETCHING_REMOTE_DATA,
        FETCHING_ADDITIONAL_PACKAGES,
        LOADING_UI,
        INITIALIZING_UI,
        INITIALIZING_REMOTE,
        FADING_OUT,
        DONE,
        ERROR_CONNECTION,
        ERROR_GENERAL,
        ERROR_UPDATE_REQUIRED,
        RECONNECTING_GATEWAY,
        CLEANUP,
        ERROR_SERVER_OFFLINE,
    }

    public const float FADING_DURATION = 0.5f;
    public const float SPLASH_LOGO_DURATION = 3;
    private const float LOADING_MAIN_DELAY_DURATION = 0.1f;
    private const float INITIALIZING_MANAGERS_DELAY_DURATION = 0.1f;

    // What each state adds to the progress bar.
    private const float LOADING_MAIN_PERCENTAGE = 0.1f;
    private const float LOADING_INIT_MANAGERS_PERCENTAGE = 0.1f;
    private const float FETCHING_REMOTE_DATA_PERCENTAGE = 0.1f;
    private const float FETCHING_ADDITIONAL_PACKAGES = 0.2f;
    private const float LOADING_UI_PERCENTAGE = 0.1f;
    private const float LOADING_INIT_UI_PERCENTAGE = 0.2f;
    private const float LOADING_AFTER_REMOTE_PERCENTAGE = 0.1f;

    private const int MANIFEST_ATTEMPTS = 5;

    /// <summary>
    /// Managers that say nothing for so long, although no package is on its way to them, will not become ready: the player
    /// gets a panel instead of a bar that stands still.
    /// </summary>
    private const float LONGEST_WAIT = 60;

    private readonly List<string> m_packagesToPreload = [];
    private readonly Dictionary<string, float> m_packageProgress = [];
    private State m_state;
    private State m_fallbackState = State.LOADING_MAIN;
    private float m_timer;

    /// <summary>Seconds in the state in which nothing came.</summary>
    private float m_idleTime;
    private SceneLoad? m_mainScene;
    private SceneLoad? m_uiScene;
    private AssetRequest? m_remoteConfig;
    private TextAsset? m_remoteConfigText;
    private ManagerBase[] m_uiManagers = [];

    public static event Action? OnLoadingComplete;

    public State state => m_state;

    /// <summary>Seconds of real time in the state.</summary>
    public float timer => m_timer;

    public string updateAddress { get; private set; } = "";
    public string errorCode { get; private set; } = "";
    public string errorMessage { get; private set; } = "";
    public string offlineTitle { get; private set; } = "";
    public string offlineMessage { get; private set; } = "";

    // ---- Life

    protected override void OnCreated()
    {
        MainThreadProxy.Prepare();
        Object.GetOrAdd<LoaderScreen>();
        if (Stage.Scenes.Active.Name == "Loading")
        {
            SetState(State.FADING_IN);
            return;
        }
        // The main scene was started on its own, for work on it.
        Stage.Create("Config").Add<Config>().Load();
        SetState(State.INITIALIZING_MANAGERS);
    }

    protected override void OnEnabled()
    {
        GatewayClient.OnConnected += OnGatewayConnected;
        GatewayClient.OnConnectError += OnGatewayConnectError;
        GatewayClient.OnDisconnected += OnGatewayDisconnected;
    }

    protected override void OnDisabled()
    {
        GatewayClient.OnConnected -= OnGatewayConnected;
        GatewayClient.OnConnectError -= OnGatewayConnectError;
        GatewayClient.OnDisconnected -= OnGatewayDisconnected;
    }

    /// <summary>What the button of the present error panel does.</summary>
    public void PressButton()
    {
        switch (m_state)
        {
            case State.ERROR_CONNECTION:
                SetState(State.RECONNECTING_GATEWAY);
                break;
            case State.ERROR_GENERAL:
                Stage.Quit();
                break;
            case State.ERROR_UPDATE_REQUIRED:
                App.platform.OpenBrowser(updateAddress);
                break;
            case State.ERROR_SERVER_OFFLINE:
                SetState(State.CHECK_STATUS);
                break;
        }
    }

    // ---- States

    protected override void OnFrameStep()
    {
        m_timer += App.Clock.RealDelta;
        // Not in real time: a computer that slept meanwhile has not waited.
        m_idleTime = PackageManager.instance is { fetching: true } ? 0 : m_idleTime + App.Clock.Delta;
        // What fades, and what the player must answer, has its own time.
        Stage.IsCovered = m_state is > State.NUVRA_LOGO_FADING_IN and < State.FADING_OUT;
        switch (m_state)
        {
            case State.FADING_IN when m_timer >= FADING_DURATION:
                SetState(State.SHOWING_SPLASH);
                break;
            case State.SHOWING_SPLASH when m_timer >= SPLASH_LOGO_DURATION:
                SetState(State.SPLASH_FADE_OUT);
                break;
            case State.SPLASH_FADE_OUT when m_timer >= FADING_DURATION:
                SetState(State.NUVRA_LOGO_FADING_IN);
                break;
            case State.NUVRA_LOGO_FADING_IN when m_timer >= FADING_DURATION:
                SetState(State.LOADING_CONFIG);
                break;
            case State.LOADING_CONFIG:
                SetState(State.CHECK_STATUS);
                break;
            case State.LOADING_MAIN when m_mainScene!.Done:
                SetState(State.LOADING_MAIN_DELAY);
                break;
            case State.LOADING_MAIN_DELAY when m_timer >= LOADING_MAIN_DELAY_DURATION:
                SetState(State.INITIALIZING_MANAGERS);
                break;
            case State.INITIALIZING_MANAGERS when StringManager.Instance is { failed: true }:
                Fail("there are no texts");
                break;
            case State.INITIALIZING_MANAGERS when !InitializationManager.Instance!.initializing:
                SetState(State.INITIALIZING_MANAGERS_DELAY);
                break;
            case State.INITIALIZING_MANAGERS when PackageManager.instance is { failedManifestRequests: >= MANIFEST_ATTEMPTS } || m_idleTime > LONGEST_WAIT:
                Fail("the managers do not become ready");
                break;
            case State.INITIALIZING_MANAGERS_DELAY when m_timer >= INITIALIZING_MANAGERS_DELAY_DURATION:
                SetState(State.FETCHING_REMOTE_DATA);
                break;
            case State.FETCHING_REMOTE_DATA when m_remoteConfig!.isComplete:
                TakeRemoteConfig();
                break;
            case State.FETCHING_REMOTE_DATA when m_idleTime > LONGEST_WAIT:
                Fail("the remote configuration does not come");
                break;
            case State.FETCHING_ADDITIONAL_PACKAGES when !PackageManager.instance!.preloading:
                CheckPackages();
                break;
            case State.LOADING_UI when m_uiScene!.Done:
                SetState(State.INITIALIZING_UI);
                break;
            case State.INITIALIZING_UI when Array.TrueForAll(m_uiManagers, static manager => manager.initialized):
                SetState(State.INITIALIZING_REMOTE);
                break;
            case State.INITIALIZING_UI when MenuManager.Instance is { failed: true } || PopupManager.Instance is { failed: true } || m_idleTime > LONGEST_WAIT:
                Fail("the interface does not become ready");
                break;
            case State.INITIALIZING_REMOTE when !InitializationManager.Instance!.initializing:
                SetState(State.FADING_OUT);
                break;
            case State.INITIALIZING_REMOTE when m_idleTime > LONGEST_WAIT:
                Fail("the managers do not become ready");
                break;
            case State.FADING_OUT when m_timer >= FADING_DURATION:
                SetState(State.DONE);
                break;
            case State.CLEANUP when m_mainScene is not { Done: false } && m_uiScene is not { Done: false }:
                SetState(State.ERROR_CONNECTION);
                break;
        }
    }

    private void SetState(State next)
    {
        m_state = next;
        m_timer = m_idleTime = 0;
        switch (next)
        {
            case State.LOADING_CONFIG:
                Config.Instance!.Load();
                break;
            case State.CHECK_STATUS:
                ServerStatusAPI.GetStatus(OnServerStatus);
                break;
            case State.CONNECTING_GATEWAY or State.RECONNECTING_GATEWAY:
                GatewayClient.instance.ConnectToConfiguredGateway();
                break;
            case State.LOADING_MAIN:
                // First, so that what others make stands in the main scene.
                if (NuvratPlayer.isWanted && Stage.Lookup.First<NuvratPlayer>() == null)
                    Stage.Scenes.Load("Bot");
                m_mainScene = Stage.Scenes.Load("Main");
                break;
            case State.LOADING_MAIN_DELAY or State.INITIALIZING_MANAGERS_DELAY:
                Stage.Assets.ReleaseUnused();
                break;
            case State.INITIALIZING_MANAGERS:
                InitializationManager.Instance!.Init(InitializationManager.DEFAULT_TAG, false);
                break;
            case State.FETCHING_REMOTE_DATA:
                m_remoteConfig = PackageManager.instance!.GetAsset($"{Game.instance!.GetDataFolderName()}:{Config.Instance!.GetValue<string>("additional_config", null)}");
                break;
            case State.FETCHING_ADDITIONAL_PACKAGES:
                m_packageProgress.Clear();
                break;
            case State.LOADING_UI:
                m_uiScene = Stage.Scenes.Load("ui");
                break;
            case State.INITIALIZING_UI:
                InitialiseInterface();
                break;
            case State.INITIALIZING_REMOTE:
                Config.Instance!.ParseConfig(m_remoteConfigText?.Text);
                InitializationManager.Instance!.ClearCompleteTags();
                InitializationManager.Instance.Init("after_remote", false);
                break;
            case State.DONE:
                OnLoadingComplete?.Invoke();
                Object.Destroy();
                break;
        }
    }

    private void Fail(string reason)
    {
        App.Log.Error($"[Loader] {m_state}: {reason}");
        SetState(State.ERROR_GENERAL);
    }

    private void OnServerStatus(bool success, ServerStatusAPI.StatusResponseModel status)
    {
        if (m_state != State.CHECK_STATUS)
            return;
        if (!success || status.available)
        {
            SetState(State.CONNECTING_GATEWAY);
            return;
        }
        offlineTitle = status.title ?? "";
        offlineMessage = status.message ?? "";
        SetState(State.ERROR_SERVER_OFFLINE);
    }

    private void TakeRemoteConfig()
    {
        m_remoteConfigText = m_remoteConfig!.result as TextAsset;
        m_remoteConfig = null;
        if (m_remoteConfigText == null)
        {
            App.Log.Warning("[Loader] Error while trying to fetch remote config");
            SetState(State.ERROR_GENERAL);
            return;
        }
        m_packagesToPreload.Clear();
        m_packagesToPreload.AddRange(Config.Instance!.GetList<string>("additional_packages") ?? []);
        m_packagesToPreload.ForEach(PackageManager.instance!.PreloadPackage);
        SetState(State.FETCHING_ADDITIONAL_PACKAGES);
    }

    /// <summary>The start cannot go on without the packages that it waited for.</summary>
    private void CheckPackages()
    {
        // Those that came first may have been let go of already.
        var missing = m_packagesToPreload.FindAll(static name => PackageManager.instance![name] is { ready: false, errorMessage: not null });
        if (missing.Count == 0)
            SetState(State.LOADING_UI);
        else
            Fail($"could not fetch {string.Join(", ", missing)}");
    }

    private void InitialiseInterface()
    {
        m_uiManagers = [.. Stage.Lookup.ByName("UI")!.GetAll<ManagerBase>().OrderBy(static manager => manager.initializationPriority)];
        App.Log.Info($"[Loader] Found {m_uiManagers.Length} menu managers in UI scene. Initializing them.");
        foreach (var manager in m_uiManagers)
            manager.Init();
    }

    // ---- The gateway

    private void OnGatewayConnected() => SetState(m_state == State.CONNECTING_GATEWAY ? State.LOADING_MAIN : m_fallbackState);

    private void OnGatewayConnectError(int code, string message)
    {
        if (code == CloseCode.UpdateRequired)
        {
            updateAddress = message;
            SetState(State.ERROR_UPDATE_REQUIRED);
            return;
        }
        errorCode = $"{code}";
        errorMessage = message;
        SetState(State.ERROR_CONNECTION);
    }

    private void OnGatewayDisconnected(int code, string message)
    {
        errorCode = $"{code}";
        errorMessage = message;
        // Before the main scene there is nothing that a reconnection could go on with.
        m_fallbackState = m_state < State.LOADING_MAIN ? State.LOADING_MAIN : m_state;
        switch (m_state)
        {
            case State.LOADING_MAIN or State.INITIALIZING_MANAGERS:
                App.Log.Error("Unload main scene, delete object, return to load main scene state.");
                Unload("Main", "MainSceneContainer");
                m_fallbackState = State.LOADING_MAIN;
                break;
            case State.FETCHING_REMOTE_DATA or State.LOADING_UI or State.INITIALIZING_UI or State.INITIALIZING_REMOTE:
                App.Log.Error("Unload main and UI, delete all, and return to main:");
                Unload("Main", "MainSceneContainer");
                Unload("ui", "UI");
                m_fallbackState = State.LOADING_MAIN;
                break;
        }
        SetState(State.CLEANUP);
    }

    private void Unload(string scene, string container)
    {
        Stage.Lookup.ByName(container)?.Destroy();
        for (var i = Stage.Scenes.Loaded.Count - 1; i >= 0; i--)
            if (Stage.Scenes.Loaded[i].Name == scene)
                Stage.Scenes.Unload(i);
    }

    // ---- Progress

    /// <summary>How far the start is, 0 to 1.</summary>
    public float progress
    {
        get
        {
            if (m_state is State.FADING_OUT or State.DONE)
                return 1;
            var sum = 0f;
            foreach (var (state, share) in (ReadOnlySpan<(State, float)>)[
                (State.LOADING_MAIN, LOADING_MAIN_PERCENTAGE), (State.INITIALIZING_MANAGERS, LOADING_INIT_MANAGERS_PERCENTAGE),
                (State.FETCHING_REMOTE_DATA, FETCHING_REMOTE_DATA_PERCENTAGE), (State.FETCHING_ADDITIONAL_PACKAGES, FETCHING_ADDITIONAL_PACKAGES),
                (State.LOADING_UI, LOADING_UI_PERCENTAGE), (State.INITIALIZING_UI, LOADING_INIT_UI_PERCENTAGE),
                (State.INITIALIZING_REMOTE, LOADING_AFTER_REMOTE_PERCENTAGE)])
                if (m_state > state && m_state < State.DONE)
                    sum += share;
                else if (m_state == state)
                    sum += share * OwnProgress();
            return Math.Clamp(sum, 0, 1);
        }
    }

    private float OwnProgress() => m_state switch
    {
        State.LOADING_MAIN => m_mainScene?.Progress ?? 0,
        State.INITIALIZING_MANAGERS or State.INITIALIZING_REMOTE => InitializationManager.Instance?.progress ?? 0,
        State.FETCHING_ADDITIONAL_PACKAGES => PackageShare(),
        State.LOADING_UI => PackageManager.instance?["ui"]?.progress ?? 0,
        State.INITIALIZING_UI => MenuManager.Instance?.progress ?? 0,
        _ => 0,
    };

    private float PackageShare()
    {
        var sum = 0f;
        foreach (var name in m_packagesToPreload)
            if (PackageManager.instance![name] is { } package)
                sum += m_packageProgress[name] = Math.Max(m_packageProgress.GetValueOrDefault(name), package.progress);
        return m_packagesToPreload.Count == 0 ? 0 : sum / m_packagesToPreload.Count;
    }
}

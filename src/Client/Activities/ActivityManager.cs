using System.Xml;
using System.Xml.Linq;

namespace Nuvra.Client.Activities;

/// <summary>
/// Knows all mini-games and runs one at a time, from the start screen to the way back. Whatever goes wrong on the way ends in
/// the world again.
/// </summary>
public class ActivityManager : ManagerBase<ActivityManager>
{
    public enum State
    {
        Uninitialized = 0,
        LoadingConfig = 1,
        Initializing = 2,
        Ready = 3,
        Error = 4,
        LoadingActivity = 5,
        LaunchingActivity = 6,
        ActivityRunning = 7,
    }

    /// <summary>What zone rules ask about the last game.</summary>
    public enum CacheDataType
    {
        Score = 0,

        /// <summary>Coins were spent in it.</summary>
        Purchase = 1,

        /// <summary>All of it.</summary>
        None = 2,
    }

    /// <summary>Seconds in which a game must say that it can be played.</summary>
    private const float LAUNCH_PATIENCE = 30;
    private const string SCREEN = "ActivityScreen";
    private const string RESULT_SCREEN = "ActivityOverScreen";

    private readonly Dictionary<string, ActivityDefinition> m_activities = [];
    private AssetRequest? m_configRequest;
    private State m_state;
    private ActivityBase? m_currentActivity;
    private bool m_isMultiplayerActivity;
    private ActivityDefinition m_currentActivityDefinition = new();
    private AssetRequest? m_currentActivityConfig;
    private AssetRequest? m_currentActivitPrefab;
    private double m_launchedAt;

    /// <summary>Packages that the game lives off, from its start screen to the way back.</summary>
    private string[] m_packages = [];

    /// <summary>All games by their ids.</summary>
    public IReadOnlyDictionary<string, ActivityDefinition> activities => m_activities;

    public ActivityEventsManager m_eventsManager { get; private set; } = new();

    public Dictionary<CacheDataType, int> m_lastActivityCache { get; } = [];

    /// <summary>The game that <see cref="m_lastActivityCache"/> tells of.</summary>
    public string m_lastActivityId { get; private set; } = "";

    /// <summary>The best since the last game was started; -1 for none.</summary>
    public int lastActivityHighScore { get; set; }

    public State state => m_state;

    public bool ready => m_state == State.Ready || inActivity;

    /// <summary>A game is on its way, or runs, or shows its result.</summary>
    public bool inActivity => m_state is State.LoadingActivity or State.LaunchingActivity or State.ActivityRunning;

    private static string catalogue => DataPaths.Find("activities");

    protected override void OnInit()
    {
        var locale = Game.instance?.GetLocale(toLowerCase: true);
        PackageManager.instance?.PreloadPackage(locale == "he_il" ? "minigame-splash" : $"minigame-splash_{locale}");
        SetState(State.LoadingConfig);
    }

    protected override void OnEnabled()
    {
        ClearLastActivity(CacheDataType.None);
        ActivityBase.OnActivityComplete += OnActivityComplete;
        ActivityBase.OnInAppPurchaseMade += OnInAppPurchaseMade;
    }

    protected override void OnDisabled()
    {
        ActivityBase.OnActivityComplete -= OnActivityComplete;
        ActivityBase.OnInAppPurchaseMade -= OnInAppPurchaseMade;
    }

    // ---- What others ask for

    /// <summary>Offers a game to the player.</summary>
    public void ShowStartActivityDialog(string activityId)
    {
        if (m_state != State.Ready || !m_activities.TryGetValue(activityId, out var definition))
            return;
        Player.instance?.avatar?.Stop();
        if (PrerequisitesValidator.Validate(definition.prerequisites) is { valid: false } missing)
        {
            PrerequisitesValidator.DisplayError(this, missing);
            return;
        }
        MenuManager.Instance?.SetScreen("ActivityStartScreen", CheckIfMultiplayerEnabled(activityId), false, activityId);
        Hold(definition);
    }

    /// <summary>Begins to load a game in place of the one that may run; an unknown one starts nothing.</summary>
    public void StartActivity(string activityId, bool isMultiplayer)
    {
        if (!ready)
            return;
        StopActivity();
        if (!m_activities.TryGetValue(activityId, out var definition))
        {
            App.Log.Warning($"[ActivityManager] There is no game '{activityId}'");
            return;
        }
        Hold(definition);
        m_currentActivityDefinition = definition;
        m_isMultiplayerActivity = isMultiplayer;
        lastActivityHighScore = -1;
        SetState(State.LoadingActivity);
    }

    public void StopActivity()
    {
        if (!inActivity)
            return;
        if (m_currentActivity.Exists())
            m_currentActivity.Object.Destroy();
        m_currentActivity = null;
        SetState(State.Ready);
        LetGo();
    }

    private void Hold(ActivityDefinition definition) =>
        m_packages = PackageManager.instance!.HoldInstead(m_packages, [definition.config, definition.prefab, definition.background]);

    /// <summary>Nobody needs the game that was offered, unless it has begun.</summary>
    internal void LetGo()
    {
        if (!inActivity)
            m_packages = PackageManager.instance?.HoldInstead(m_packages, []) ?? [];
    }

    /// <summary>Plays the same game again.</summary>
    public void ResetActivity()
    {
        if (m_state != State.ActivityRunning)
            return;
        MenuManager.Instance?.SetScreen(SCREEN, false);
        m_currentActivity!.Restart();
    }

    public string GetActivityHebrewName(string activityId) => m_activities.GetValueOrDefault(activityId)?.hebrewName ?? "";

    /// <summary>The id itself for a game that two can play at one keyboard, otherwise nothing.</summary>
    public static string CheckIfMultiplayerEnabled(string activityId) =>
        Config.Instance?.GetValue<string>("multiplayer_activities", null)?.ToLowerInvariant().Contains(activityId, StringComparison.Ordinal) == true ? activityId : "";

    // ---- What is remembered of the last game

    public void CacheLastActivity(CacheDataType key, int value)
    {
        CacheBestScore(value);
        m_lastActivityId = m_currentActivity?.id ?? "";
        m_lastActivityCache[key] = value;
    }

    public void CacheBestScore(int value) => lastActivityHighScore = Math.Max(lastActivityHighScore, value);

    public void ClearLastActivity(CacheDataType key)
    {
        m_lastActivityCache.Remove(key);
        if (key != CacheDataType.None)
            return;
        m_lastActivityCache.Clear();
        m_lastActivityId = "";
    }

    /// <summary>Another player comes, for whom the games of the one before do not count.</summary>
    public void ForgetPlayer()
    {
        ClearLastActivity(CacheDataType.None);
        m_eventsManager = new ActivityEventsManager();
    }

    private void OnActivityComplete()
    {
        if (m_currentActivity == null)
            return;
        CacheLastActivity(CacheDataType.Score, (int)m_currentActivity.score);
        MenuManager.Instance?.SetScreen(RESULT_SCREEN, true);
        // A game always leads on, also where nothing can show its result.
        if (MenuManager.Instance?.currentScreenName != RESULT_SCREEN)
            Game.instance?.ResumeGame();
    }

    private void OnInAppPurchaseMade(string activityId)
    {
        if (activityId == m_currentActivity?.id)
            CacheLastActivity(CacheDataType.Purchase, 1);
    }

    // ---- States

    protected override void OnFrameStep()
    {
        switch (m_state)
        {
            case State.LoadingConfig when m_configRequest!.isComplete:
                if (m_configRequest.state == AsyncState.Success)
                    SetState(State.Initializing);
                else if (++m_requestCounter[0] < getMaximumRequestAttempts[0])
                    SetState(State.LoadingConfig);
                else
                    SetState(State.Error);
                break;
            case State.Initializing:
                SetState(State.Ready);
                break;
            case State.LoadingActivity when m_currentActivitPrefab!.isComplete && m_currentActivityConfig!.isComplete:
                if (m_currentActivitPrefab.result is Template && m_currentActivityConfig.result is TextAsset)
                    SetState(State.LaunchingActivity);
                else
                    GiveUp(m_currentActivitPrefab.errorMessage ?? m_currentActivityConfig.errorMessage ?? "its scene or its settings are something else");
                break;
            case State.LaunchingActivity when m_currentActivity!.loaded:
                SetState(State.ActivityRunning);
                break;
            // What a game shows can take a slow line minutes.
            case State.LaunchingActivity when PackageManager.instance is { fetching: true }:
                m_launchedAt = App.Clock.RealTime;
                break;
            case State.LaunchingActivity when App.Clock.RealTime - m_launchedAt > LAUNCH_PATIENCE:
                GiveUp("it never says that it has loaded");
                break;
        }
    }

    private void SetState(State next)
    {
        m_state = next;
        switch (next)
        {
            case State.LoadingConfig:
                App.Log.Info($"[ActivityManager] Loading from {catalogue}");
                m_configRequest = PackageManager.instance!.GetAsset(catalogue);
                break;
            case State.Initializing:
                ReadCatalogue();
                break;
            case State.Ready:
                SetReady();
                break;
            case State.Error:
                App.Log.Warning($"[ActivityManager] Without {catalogue} there are no games: {m_configRequest!.errorMessage}");
                // Logging in waits for every manager, and the world is more than its games.
                SetReady();
                break;
            case State.LoadingActivity:
                m_currentActivityConfig = PackageManager.instance!.GetAsset(m_currentActivityDefinition.config);
                m_currentActivitPrefab = PackageManager.instance.GetAsset(m_currentActivityDefinition.prefab);
                break;
            case State.LaunchingActivity:
                try
                {
                    Launch((Template)m_currentActivitPrefab!.result!, Read(m_currentActivityConfig!));
                }
                catch (Exception fault)
                {
                    GiveUp(fault.ToString());
                }
                break;
            case State.ActivityRunning:
                AnalyticsManager.Instance?.ReportEvent("activity_started", new() { ["activity_id"] = m_currentActivityDefinition.id });
                MenuManager.Instance?.SetScreen(SCREEN, false);
                break;
        }
    }

    private void ReadCatalogue()
    {
        try
        {
            foreach (var entry in Read(m_configRequest!).Root!.Elements("Activity"))
            {
                var definition = ActivityDefinition.FromXML(entry);
                m_activities.Add(definition.id, definition);
            }
        }
        catch (Exception fault) when (fault is XmlException or FormatException or OverflowException or ArgumentException)
        {
            App.Log.Error($"[ActivityManager] {catalogue} can be read only up to its entry {m_activities.Count + 1}: {fault.Message}");
        }
    }

    private static XDocument Read(AssetRequest request) => XMLHelper.LoadFromTextAsset((TextAsset)request.result!)!;

    private void Launch(Template prefab, XDocument config)
    {
        m_launchedAt = App.Clock.RealTime;
        var game = prefab.Make(Stage, Object);
        m_currentActivity = game.GetAll<ActivityBase>(withInactive: true).FirstOrDefault();
        if (m_currentActivity == null)
        {
            game.Destroy();
            throw new InvalidOperationException($"{m_currentActivityDefinition.prefab} holds no ActivityBase");
        }
        m_currentActivity.id = m_currentActivityDefinition.id;
        m_currentActivity.Initialize(config, m_currentActivityDefinition, m_isMultiplayerActivity);
    }

    private void GiveUp(string reason)
    {
        App.Log.Error($"[ActivityManager] {m_currentActivityDefinition.id} cannot be played, so the player goes back: {reason}");
        PopupManager.Instance?.Show("OkNotificationPopup", null, "ACTIVITY__CANNOT_START", false);
        if (Game.instance is { } session)
            session.ResumeGame();
        else
            StopActivity();
    }
}

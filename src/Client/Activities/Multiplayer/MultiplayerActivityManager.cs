using System.Globalization;
using System.Xml;
using Newtonsoft.Json;
using Nuvra.Activities.Multiplayer.Messages;
using Slot = Nuvra.Client.Data.WearableTypeDataModel.Slot;

namespace Nuvra.Client.Activities;

/// <summary>
/// Finds a partner for the games for two, runs the game and rewards the winner. The player stays in the zone all the while:
/// the world is only hidden, and is as before after each way out.
/// </summary>
public class MultiplayerActivityManager : ManagerBase<MultiplayerActivityManager>
{
    public enum State
    {
        Uninitialized = 0,
        LoadingConfig = 1,
        Initializing = 2,
        Error = 3,
        Idle = 4,
        Starting = 5,
        Joining = 6,
        Leaving = 7,
        Matchmaking = 8,
        Loading = 9,
        Launching = 10,
        WaitingStart = 11,
        Playing = 12,
    }

    /// <summary>Seconds that the server has to confirm that the player left.</summary>
    private const float LEAVING_PATIENCE = 10;

    /// <summary>Seconds that both players see each other before the game, however quickly it loads.</summary>
    private const float GREETING = 2.5f;
    private const int NO_SESSION = -1;
    private const float PLAIN_VOLUME = -1;

    public static readonly Color[] TEAM_COLORS =
    [
        new(0.6156863f, 0, 1), new(1, 0.3529412f, 0), new(0, 1, 0), new(1, 0.9216f, 0.0157f),
        new(0.5f, 0.5f, 0.5f), new(1, 0, 1), new(1, 0, 0), new(0, 0, 0),
    ];

    private readonly Dictionary<string, MultiplayerActivityDefinition> m_activities = [];
    private AssetRequest? m_catalogueRequest;
    private AssetRequest? m_configRequest;
    private AssetRequest? m_prefabRequest;
    private MultiplayerActivityBase? m_game;
    private SceneObject? m_scene;
    private State m_state;
    private int m_sessionId = NO_SESSION;
    private bool m_isLeavingMatchmaking;
    private double m_leavingSince;
    private double m_loadingSince;
    private DateTime m_startTime;

    /// <summary>What played in the zone, and the car that the player sat in.</summary>
    private string? m_music;
    private AttachedItem? m_car;

    /// <summary>Packages that the game lives off.</summary>
    private string[] m_packages = [];

    public static event Action<MultiplayerSessionData>? OnMatchmakingStarted;
    public static event Action? OnMatchmakingEnded;

    /// <summary>Avatar, team, place, and how many players there are now.</summary>
    public static event Action<string, int, int, int>? OnMatchmakingJoined;

    /// <summary>Team, place, and how many players there are now.</summary>
    public static event Action<int, int, int>? OnMatchmakingLeft;

    public State state => m_state;

    /// <summary>The one in which the player is; it comes with the server's answer.</summary>
    public MultiplayerSessionData? session { get; private set; }
    public MultiplayerActivityDefinition? activityData { get; private set; }

    /// <summary>Of the last game.</summary>
    public MultiplayerActivityResult? result { get; private set; }

    public IReadOnlyCollection<string> activityIds => m_activities.Keys;

    private static PlayerAvatar? avatar => Player.instance?.avatar;

    private static string catalogue => DataPaths.Find("multiplayer-activities");

    public MultiplayerActivityDefinition? GetDefinition(string id) => m_activities.GetValueOrDefault(id);

    public string GetActivityHebrewName(string activityId) => m_activities[activityId].hebrewName;

    // ---- Life

    protected override void OnInit()
    {
        GameClient.instance.Off(ActivityMessage.TYPE, OnActivityData);
        GameClient.instance.On(ActivityMessage.TYPE, OnActivityData);
        SetState(State.LoadingConfig);
    }

    protected override void OnEnabled() => GameClient.OnDisconnected += OnDisconnected;

    protected override void OnDisabled() => GameClient.OnDisconnected -= OnDisconnected;

    protected override void OnDestroyed()
    {
        GameClient.instance.Off(ActivityMessage.TYPE, OnActivityData);
        base.OnDestroyed();
    }

    // ---- What others ask for

    /// <summary>Looks for somebody who waits for the same game, or lets the player wait.</summary>
    public void StartActivity(string activityId)
    {
        if (m_state != State.Idle || !m_activities.TryGetValue(activityId, out var definition))
            return;
        activityData = definition;
        SetState(State.Starting);
    }

    /// <summary>Goes to somebody who waits.</summary>
    public void JoinActivity(int sessionId)
    {
        if (m_state != State.Idle)
            return;
        m_sessionId = sessionId;
        SetState(State.Joining);
    }

    public void LeaveActivity()
    {
        if (m_state == State.Idle)
            return;
        m_isLeavingMatchmaking = m_state is State.Starting or State.Joining or State.Leaving or State.Matchmaking;
        SetState(State.Leaving);
    }

    /// <summary>Back into the world at once, before the server has answered.</summary>
    public void Exit() => EndActivityMode(true);

    /// <summary>A game tells how a player did; the highest score wins.</summary>
    public void SetPlayerScore(string playerId, float score)
    {
        if (m_game is not { takesScores: false })
            result?.SetScore(playerId, score);
    }

    // ---- States

    protected override void OnFrameStep()
    {
        switch (m_state)
        {
            case State.LoadingConfig when m_catalogueRequest!.isComplete:
                if (m_catalogueRequest.state == AsyncState.Success)
                    SetState(State.Initializing);
                else
                    SetState(++m_requestCounter[0] < getMaximumRequestAttempts[0] ? State.LoadingConfig : State.Error);
                break;
            case State.Initializing:
                SetReady();
                SetState(State.Idle);
                break;
            case State.Leaving when App.Clock.RealTime - m_leavingSince > LEAVING_PATIENCE:
                EndActivityMode(true);
                break;
            case State.Loading when m_configRequest!.isComplete && m_prefabRequest!.isComplete:
                if (m_configRequest.result is TextAsset && m_prefabRequest.result is Template)
                    SetState(State.Launching);
                else
                    GiveUp(m_prefabRequest.errorMessage ?? m_configRequest.errorMessage ?? "its scene or its settings are something else");
                break;
            case State.Launching when m_game!.loaded && App.Clock.RealTime - m_loadingSince >= GREETING:
                GameClient.instance.Send(new PlayerReadyMessage());
                SetState(State.WaitingStart);
                break;
            case State.Playing when m_game!.done:
                RewardWinner();
                EndActivityMode(false);
                MenuManager.Instance?.SetScreen("MultiplayerActivityOverScreen", true);
                break;
        }
    }

    private void SetState(State next)
    {
        m_state = next;
        switch (next)
        {
            case State.LoadingConfig:
                m_catalogueRequest = PackageManager.instance!.GetAsset(catalogue);
                break;
            case State.Initializing:
                ReadCatalogue();
                break;
            case State.Error:
                App.Log.Warning($"[MultiplayerActivityManager] Without {catalogue} there are no games for two: {m_catalogueRequest!.errorMessage}");
                // Logging in waits for every manager, and the world is more than its games.
                SetReady();
                break;
            case State.Starting:
                StartMode();
                var zone = ZoneManager.instance?.data;
                Request("START", new EventRequest("mpactivity/start")
                    .AddData("activity", activityData!.id).AddData("zone", zone?.name).AddData("zoneGroup", zone?.zoneGroup).AddData("teams", activityData.teams));
                break;
            case State.Joining:
                StartMode();
                Request("JOIN", new EventRequest("mpactivity/join").AddData("id", m_sessionId));
                Report("multiplayer_Matchmaking_Joined", "session_id", m_sessionId);
                break;
            case State.Leaving:
                m_leavingSince = App.Clock.RealTime;
                SendLeave();
                break;
            case State.Matchmaking:
                ShowWaiting();
                OnMatchmakingStarted?.Invoke(session!);
                break;
            case State.Loading:
                m_loadingSince = App.Clock.RealTime;
                LeaveWorld();
                m_packages = PackageManager.instance!.HoldInstead(m_packages, [activityData!.config, activityData.prefab]);
                m_configRequest = PackageManager.instance.GetAsset(activityData.config);
                m_prefabRequest = PackageManager.instance.GetAsset(activityData.prefab);
                break;
            case State.Launching:
                try
                {
                    Launch();
                }
                catch (Exception fault)
                {
                    GiveUp(fault.ToString());
                }
                break;
            case State.Playing:
                m_startTime = App.Clock.Now;
                Report("multiplayer_Activity_Started", "activity_id", m_game!.id);
                if (avatar?.data is { } record)
                    record.SetTrackedMultiplayerTotalStatistics(m_game.id, record.GetTrackedMultiplayerTotalStatistics().GetValueOrDefault(m_game.id) + 1);
                // A loser gets nothing that would save it.
                Player.instance?.Save();
                m_game.StartActivity();
                MenuManager.Instance?.SetScreen("ActivityScreen", false);
                break;
        }
    }

    private void ReadCatalogue()
    {
        try
        {
            foreach (var entry in XMLHelper.LoadFromTextAsset((TextAsset)m_catalogueRequest!.result!)!.Root!.Elements("MultiplayerActivity"))
            {
                var definition = MultiplayerActivityDefinition.FromXML(entry);
                m_activities.Add(definition.id, definition);
            }
        }
        catch (Exception fault) when (fault is XmlException or FormatException or OverflowException or ArgumentException)
        {
            App.Log.Error($"[MultiplayerActivityManager] {catalogue} can be read only up to its entry {m_activities.Count + 1}: {fault.Message}");
        }
    }

    // ---- Finding a partner

    private static void StartMode()
    {
        PopupManager.Instance?.Show("MatchmakingPopup", null, false);
        avatar?.Stop();
        PlayerInput.instance?.DisableInput();
    }

    private void Request(string what, EventRequest request)
    {
        var asking = m_state;
        GameClient.instance.SendRequest(request, (_, _, error) =>
        {
            if (error == null || m_state != asking)
                return;
            App.Log.Warning($"[MultiplayerActivityManager] Could not {what} activity (code={error.data.code}, msg={error.data.msg})");
            EndActivityMode(true);
            // Of a lost connection the player hears anyway.
            if (GameClient.instance.isConnected)
                Tell("MATCHMAKING_TOO_LATE");
        });
    }

    private static void SendLeave() => GameClient.instance.SendRequest(new EventRequest("mpactivity/leave"));

    /// <summary>Others see for which game the player waits, and can join by a tap.</summary>
    private void ShowWaiting()
    {
        if (avatar is not { } own)
            return;
        if (session!.owner == own.guid)
        {
            m_car = own.visual.allAttachedItems.GetValueOrDefault(Slot.Car);
            if (m_car != null)
                SetInCar(own, false);
            Report("multiplayer_Matchmaking_Started", "session_id", m_sessionId);
        }
        m_music = MusicManager.instance?.GetWantedTrackId();
        own.StartMatchmakingMultiplayer(m_sessionId, activityData!.id);
    }

    private void SetInCar(PlayerAvatar own, bool isInCar)
    {
        if (isInCar)
            own.EquipItem(m_car!.guid, m_car.ownerId);
        else
            own.UnequipItem(m_car!.guid);
        own.anim.isInCar = isInCar;
        Player.instance!.Save();
    }

    private void ReturnCar()
    {
        if (m_car != null && avatar is { } own)
            SetInCar(own, true);
        m_car = null;
    }

    // ---- The game

    private void LeaveWorld()
    {
        avatar?.StartPlayingMultiplayer();
        result = new MultiplayerActivityResult { hebrewName = activityData!.hebrewName, owner = session!.owner, teams = session.teams };
        AvatarManager.instance?.HideAvatars();
        ZoneManager.instance?.HideZone();
        StopAndSaveMusicState();
    }

    public void StopAndSaveMusicState()
    {
        m_music ??= MusicManager.instance?.GetWantedTrackId();
        MusicManager.instance?.Stop();
    }

    private void Launch()
    {
        m_scene = ((Template)m_prefabRequest!.result!).Make(Stage, Object);
        m_game = m_scene.GetAll<MultiplayerActivityBase>(withInactive: true).FirstOrDefault();
        if (m_game == null)
        {
            m_scene.Destroy();
            throw new InvalidOperationException($"{activityData!.prefab} holds no MultiplayerActivityBase");
        }
        m_game.Initialize(XMLHelper.LoadFromTextAsset((TextAsset)m_configRequest!.result!)!, activityData!, session!.owner == avatar?.guid, session.teams);
    }

    private void GiveUp(string reason)
    {
        App.Log.Error($"[MultiplayerActivityManager] Error while trying to load activity - {activityData?.id}: {reason}");
        LeaveActivity();
        Tell("ACTIVITY__CANNOT_START");
    }

    /// <summary>Each client pays its own player, if that one has won.</summary>
    private void RewardWinner()
    {
        if (result!.playerScores is not [var winner, ..] || avatar is not { data: { } record } || winner.Key != record.guid)
            return;
        record.SetTrackedMultiplayerWinsStatistics(m_game!.id, record.GetTrackedMultiplayerWinsStatistics().GetValueOrDefault(m_game.id) + 1);
        var tier = activityData!.rewards.Find(static tier => tier.score >= 0);
        result.actualRewardedRewards = Player.instance!.GiveRewards([.. TakeShare(tier?.rewards ?? [], m_game.paidShare)]) ?? [];
    }

    /// <summary>A part of coins and experience; what cannot be divided is for whole games.</summary>
    private static IEnumerable<RewardModel> TakeShare(IEnumerable<RewardModel> rewards, float share) => share >= 1 ? rewards : rewards
        .Where(reward => reward.rewardType is RewardModel.RewardType.Currency or RewardModel.RewardType.XP && reward.count * share >= 1)
        .Select(reward => new RewardModel { guid = reward.guid, rewardType = reward.rewardType, count = (int)(reward.count * share), isIgnoreBuffs = true });

    /// <summary>Brings the world back as it was. The result stays for its screen.</summary>
    private void EndActivityMode(bool showHud)
    {
        ReturnCar();
        AvatarManager.instance?.ShowAvatars();
        ZoneManager.instance?.ShowZone();
        avatar?.StopSpecialAnimation();
        if (m_music != null)
        {
            MusicManager.instance?.Stop();
            MusicManager.instance?.Play(m_music, PLAIN_VOLUME);
            m_music = null;
        }
        if (m_game.Exists())
            m_scene!.Destroy();
        else
            Report("multiplayer_Matchmaking_Aborted", "session_id", m_sessionId);
        m_game = null;
        m_packages = PackageManager.instance?.HoldInstead(m_packages, []) ?? [];
        if (m_isLeavingMatchmaking)
            OnMatchmakingEnded?.Invoke();
        m_isLeavingMatchmaking = false;
        PopupManager.Instance?.Close("MatchmakingPopup");
        if (showHud && MenuManager.Instance is { currentScreenName: not "HUD" } screens)
            screens.SetScreen("HUD", true);
        activityData = null;
        session = null;
        m_sessionId = NO_SESSION;
        PlayerInput.instance?.EnableInput();
        SetState(State.Idle);
    }

    // ---- What the server says

    private void OnActivityData(string text)
    {
        try
        {
            var message = text.AsModel<ActivityMessage>()!;
            message.raw = text;
            Take(message);
        }
        catch (Exception fault) when (fault is JsonException or InvalidOperationException or KeyNotFoundException or IndexOutOfRangeException or NullReferenceException)
        {
            App.Log.Warning($"[MultiplayerActivityManager] Error parsing message - {fault}");
        }
    }

    private void Take(ActivityMessage message)
    {
        switch (message.mpt)
        {
            case "mpt-state":
                Enter(message.raw.AsModel<RoomStateMessage>()!);
                break;
            case "mpt-join" when session != null:
                var came = message.raw.AsModel<JoinMessage>()!;
                session.teams[came.team][came.slot] = came.id;
                session.playerCount++;
                OnMatchmakingJoined?.Invoke(came.id ?? "", came.team, came.slot, session.playerCount);
                break;
            case "mpt-left" when session != null:
                var left = message.raw.AsModel<LeaveMessage>()!;
                session.teams[left.team][left.slot] = null;
                session.playerCount--;
                OnMatchmakingLeft?.Invoke(left.team, left.slot, session.playerCount);
                break;
            case "mpt-loading" when m_state == State.Matchmaking:
                OnMatchmakingEnded?.Invoke();
                // It hears nothing while another popup lies over it.
                PopupManager.Instance?.Close("MatchmakingPopup");
                MenuManager.Instance?.SetScreen("MultiplayerActivityLoadingScreen", false);
                SetState(State.Loading);
                break;
            case "mpt-start" when m_state == State.WaitingStart:
                SetState(State.Playing);
                break;
            // That of an earlier session may still be on its way.
            case "mpt-ended" when session != null:
                End(message.raw.AsModel<EndMessage>()!);
                break;
            case "mpt-join" or "mpt-left" or "mpt-loading" or "mpt-start" or "mpt-ended":
                break;
            default:
                if (m_game.Exists())
                    m_game.PassActivityData(message);
                break;
        }
    }

    /// <summary>The player is in a session, or was put into one after having changed their mind.</summary>
    private void Enter(RoomStateMessage room)
    {
        if (m_state == State.Idle)
            SendLeave();
        var isMeant = m_state switch
        {
            State.Starting => room.activity == activityData!.id,
            State.Joining => room.id == m_sessionId,
            _ => false,
        };
        if (!isMeant)
            return;
        if (!m_activities.TryGetValue(room.activity ?? "", out var definition) || !room.teams!.Select(static team => team.Length).SequenceEqual(definition.teams))
        {
            // Who waits there has another version of the game, or a changed one.
            SendLeave();
            EndActivityMode(true);
            Tell("MATCHMAKING_TOO_LATE");
            return;
        }
        activityData = definition;
        session = new MultiplayerSessionData { owner = room.owner ?? "", teams = room.teams!, playerCount = room.playerCount, maxPlayers = room.maxPlayers };
        m_sessionId = room.id;
        SetState(State.Matchmaking);
    }

    private void End(EndMessage end)
    {
        ReturnCar();
        if (m_state == State.Playing && m_game is { } game)
        {
            AnalyticsManager.Instance?.ReportEvent("multiplayer_Activity_Ended", new()
            {
                ["activity_id"] = game.id, ["activityGameDuration"] = (App.Clock.Now - m_startTime).TotalSeconds.ToString(CultureInfo.InvariantCulture),
            });
            game.PassEndMessage(end);
            return;
        }
        var isOwnWish = m_state == State.Leaving;
        EndActivityMode(true);
        if (!isOwnWish)
            Tell(end.reason == EndMessage.EndReason.MatchmakingTimeout ? "MATCHMAKING_NOBODY_CAME" : "MATCHMAKING_PARTNER_GONE");
    }

    /// <summary>The server has forgotten the session by now.</summary>
    private void OnDisconnected(GameClient.DisconnectType type, string message)
    {
        if (m_state < State.Starting)
            return;
        m_isLeavingMatchmaking = false;
        // Who logs out leaves the zone as well, with its music.
        if (type == GameClient.DisconnectType.ClientRequest)
            m_music = null;
        EndActivityMode(true);
    }

    private static void Tell(string text) => PopupManager.Instance?.Show("OkNotificationPopup", null, text, false);

    private static void Report(string name, string key, object value) => AnalyticsManager.Instance?.ReportEvent(name, new() { [key] = value });
}

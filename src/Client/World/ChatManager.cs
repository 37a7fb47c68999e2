using System.Globalization;

namespace Nuvra.Client.World;

/// <summary>Takes the player from zone to zone: the one place that fetches, builds and joins them, and never waits for ever.</summary>
public class ChatManager : ManagerBase<ChatManager>
{
    public enum State
    {
        Idle = 0,
        FetchGuidFromName = 1,
        InitializingRoom = 2,
        EnteringRoom = 3,
        InRoom = 4,
        FollowingUpgradeDelay = 5,
        RefreshingHostData = 6,
    }

    public delegate void EnteringRoom(string roomName, string zoneGroup);

    /// <summary>Seconds before the avatar is put into a finished zone.</summary>
    private const float JOIN_ROOM_DELAY = 3;
    private const float FOLLOW_UPGRADE_DELAY = 3;

    /// <summary>Seconds in a room before the host can take its guest along: time enough to leave, however often a host moves.</summary>
    private const float SHORTEST_VISIT = 7;

    /// <summary>Seconds before a refused zone is asked for again.</summary>
    private const float FETCH_RETRY_DELAY = 1;

    private const string GENERAL = AvatarModel.GENERAL_LEVEL;
    private const string LANDING = "-landing";
    private const string TIMEOUT = "ERROR_NOTIFICATION_POPUP__TIMEOUT";

    private string m_currChatRoomGuid = "";
    private string m_currRoomName = "";
    private string m_currZoneGroup = "";
    private ZoneModel? m_currZone;

    /// <summary>Stands for the latest request for a zone, until its answer comes.</summary>
    private object? m_zoneRequest;
    private AvatarModel? m_currOwner;

    /// <summary>Whose room the player reached last; none for a public zone, and at the beginning of a session.</summary>
    private AvatarModel? m_lastOwner;
    private string? m_spawnPoint;
    private float m_timer;
    private State m_state;
    private float m_timeOut;
    private int m_maxRequests;
    private int m_requestAttempt;
    private DateTime m_lastZoneChange;

    /// <summary>The host has moved out of the room in which this player is a guest.</summary>
    private bool m_hasHostMoved;

    /// <summary>The player is about to leave for another place.</summary>
    public static event EnteringRoom? OnEnteringRoom;

    /// <summary>The player is there.</summary>
    public static event EnteringRoom? OnRoomEntered;

    /// <summary>The player stands in a joined room.</summary>
    public bool ready => m_state == State.InRoom;

    public bool notInRoom => m_state is State.FetchGuidFromName or State.InitializingRoom;

    private static PlayerAvatar? avatar => Player.instance?.avatar;

    /// <summary>Also while a game for two looks for its partner, or shows who has won.</summary>
    private static bool isPlaying => Game.instance is { state: Game.State.InActivity }
        || MultiplayerActivityManager.instance is { state: > MultiplayerActivityManager.State.Idle }
        || MenuManager.Instance?.currentScreenName == "MultiplayerActivityOverScreen";

    protected override void OnInit()
    {
        ChatClient.OnPlayerRoomUpgraded += OnPlayerRoomUpgraded;
        m_timeOut = Config.Instance?.GetValue("room_change_server_request_timeout", 10f) ?? 10;
        m_maxRequests = Config.Instance?.GetValue("room_change_server_request_retries", 3) ?? 3;
        SetState(State.Idle);
        SetReady();
    }

    protected override void OnDestroyed()
    {
        ChatClient.OnPlayerRoomUpgraded -= OnPlayerRoomUpgraded;
        base.OnDestroyed();
    }

    // ---- What others ask for

    /// <summary>Goes to a public zone.</summary>
    public void EnterRoom(string? name, string? spawnPoint)
    {
        if (ZoneListManager.instance?.GetZone(name) is not { } zone)
        {
            App.Log.Warning($"[ChatManager] Nobody can go to '{name}', for there is no such zone");
            return;
        }
        if (PrerequisitesValidator.Validate(zone.prerequisites) is { valid: false } missing)
        {
            PrerequisitesValidator.DisplayError(this, missing);
            return;
        }
        (m_currRoomName, m_currOwner, m_spawnPoint) = (name!, null, spawnPoint);
        (m_currChatRoomGuid, m_currZoneGroup) = (zone.guid ?? "", zone.zoneGroup ?? "");
        Enter();
    }

    /// <summary>Goes to a player's room in a city. That of somebody else is entered as it is now, whatever the record knows of it.</summary>
    public void EnterPlayerRoom(AvatarModel? owner, string zoneGroup, string? spawnPoint)
    {
        if (owner?.GetRoom(zoneGroup) is not { } room)
            return;
        SetDestination(owner, room, spawnPoint);
        if (owner.guid == avatar?.data?.guid)
            Enter();
        else
            Visit();
    }

    private void SetDestination(AvatarModel owner, ZoneHeaderModel room, string? spawnPoint)
    {
        (m_currRoomName, m_currOwner, m_spawnPoint) = (room.name ?? "", owner, spawnPoint);
        (m_currChatRoomGuid, m_currZoneGroup) = (owner.GetRoomChatChannel(room.zoneGroup), room.zoneGroup ?? "");
    }

    /// <summary>The host may have moved, or rearranged everything, since its record came.</summary>
    private void Visit()
    {
        MenuManager.Instance?.SetScreen("LoadingScreen", true);
        LeaveRoom();
        m_requestCounter[0] = 0;
        SetState(State.RefreshingHostData);
    }

    /// <summary>Back to where the player was last: to a public zone, to the own room, to the host of this session, or else to the city around it.</summary>
    public void EnterLastPlace()
    {
        var own = avatar?.data;
        var place = ZoneListManager.instance?.GetZone(own?.zone);
        var owner = m_lastOwner ?? own;
        if (place != null && PlayerRoomStore.instance?.GetRoomData(place.name) == null)
            EnterRoom(place.name, null);
        else if (place != null && owner!.HasRoom(place.name!))
            EnterPlayerRoom(owner, place.zoneGroup!, null);
        else
            EnterLanding(place?.zoneGroup);
    }

    /// <summary>Gives up the way to another place. Who is being led back already would only begin anew with each press.</summary>
    public void TurnBack()
    {
        var own = avatar?.data;
        var isOnTheWay = m_state is State.FetchGuidFromName or State.InitializingRoom or State.EnteringRoom or State.RefreshingHostData;
        // Rooms of one size share a name, whoever they belong to.
        if (!isOnTheWay || m_currRoomName != own?.zone || (m_currOwner ?? own).guid != (m_lastOwner ?? own).guid)
            EnterLastPlace();
    }

    /// <summary>Where one arrives in a city; in any one if there is no such city.</summary>
    private void EnterLanding(string? zoneGroup)
    {
        string[] landings = [.. ZoneListManager.instance!.AllZones().Select(static zone => zone.name ?? "").Where(static name => name.EndsWith(LANDING, StringComparison.Ordinal))];
        EnterRoom(Array.Find(landings, name => name == zoneGroup + LANDING) ?? landings.FirstOrDefault(), null);
    }

    public void LeaveRoom()
    {
        AvatarManager.instance?.Teardown();
        ZoneManager.instance?.Teardown();
        ChatClient.instance?.LeaveRoom();
    }

    public void Disconnect()
    {
        LeaveRoom();
        (m_currOwner, m_currRoomName) = (null, "");
        SetState(State.Idle);
    }

    /// <summary>Somebody else plays, who was with nobody yet. After a lost connection, the same player comes back to the host.</summary>
    public void ForgetPlayer() => m_lastOwner = null;

    private void Enter()
    {
        MenuManager.Instance?.SetScreen("LoadingScreen", true);
        OnEnteringRoom?.Invoke(m_currRoomName, m_currZoneGroup);
        if (m_state != State.Idle)
            LeaveRoom();
        m_requestAttempt = 0;
        AnalyticsManager.Instance?.ReportEvent("zone_entered", new()
        {
            ["origin"] = avatar?.data?.zone ?? "", ["destination"] = m_currRoomName,
            ["time_in_zone"] = (App.Clock.Now - m_lastZoneChange).TotalSeconds.ToString(CultureInfo.InvariantCulture),
        });
        m_lastZoneChange = App.Clock.Now;
        SetState(State.FetchGuidFromName);
    }

    // ---- States

    private void SetState(State state)
    {
        App.Log.Info($"[ChatManager] Stating from {m_state} to {state}");
        m_timer = 0;
        m_hasHostMoved = false;
        m_state = state;
        switch (state)
        {
            case State.Idle:
                m_lastZoneChange = App.Clock.Now;
                break;
            case State.FetchGuidFromName:
                FetchZone();
                break;
            case State.InitializingRoom:
                m_requestCounter[0] = 0;
                ZoneManager.instance!.Setup(m_currZone, m_currOwner);
                break;
            case State.EnteringRoom:
                ChatClient.instance!.JoinRoom($"{RealmsManager.instance?.selectedRealm.guid}_{m_currChatRoomGuid}", avatar?.guid);
                break;
            case State.InRoom:
                Arrive();
                break;
            case State.RefreshingHostData when m_currOwner is { } asked:
                AvatarAPI.GetAvatar(asked.guid ?? "", (success, host) =>
                {
                    // The player may have gone on to somebody else meanwhile.
                    if (m_state == State.RefreshingHostData && asked == m_currOwner)
                        OnGetAvatar(success, host);
                });
                break;
        }
    }

    private void Arrive()
    {
        var record = avatar!.data!;
        record.zone = m_currRoomName;
        m_lastOwner = m_currOwner;
        Player.instance!.Save();
        OnRoomEntered?.Invoke(m_currRoomName, m_currZoneGroup);
        // Of what the host did on the way here nobody has told.
        PlayerRoomManager.instance?.Refresh();
        // The loading screen is still there.
        Stage.Assets.ReleaseUnused(tidy: true);
        var isFirstTime = record.GetTrackedEvent("ftue") != 0;
        if (!record.HasTrackedEvent("avatar_registered"))
            record.SetTrackedEvent("avatar_registered", record.GetTrackedEvent("mail_auth"));
        var param = isFirstTime ? "showFTUE" : DailyBonusManager.instance is { shouldDisplay: true } ? "showDaily" : "";
        MenuManager.Instance?.SetScreen("HUD", param, true, null);
        if (!isFirstTime)
            return;
        PlayerLevelManager.instance?.AddExpToCurrentPlayer(GENERAL, PlayerLevelManager.instance.GetLevelsAtZone(GENERAL)[0]);
        record.SetTrackedEvent("ftue", 0);
    }

    protected override void OnFrameStep()
    {
        m_timer += App.Clock.RealDelta;
        var joined = ChatClient.instance is { joined: true };
        if (m_state == State.EnteringRoom)
        {
            if (m_timer > m_timeOut)
                RetryJoinRoom(joined);
            else if (joined)
            {
                m_requestAttempt = 0;
                SetState(State.InRoom);
            }
            return;
        }
        // A zone's packages can take a slow line minutes, and its first picture a slow computer many seconds: nobody is to blame for those.
        var isBuilt = m_state == State.InitializingRoom && ZoneManager.instance is { ready: true };
        if (m_state == State.InitializingRoom && !isBuilt && PackageManager.instance is { fetching: true })
            m_timer = Math.Min(m_timer, JOIN_ROOM_DELAY);
        if (m_timer > m_timeOut && notInRoom && !joined && !isBuilt)
        {
            App.Log.Warning($"[ChatManager] Server did not respond to join room request in ChatManager state: {m_state}; retry #{m_requestAttempt + 1}");
            if (GivesUp())
                return;
        }
        switch (m_state)
        {
            case State.FetchGuidFromName when m_zoneRequest == null && m_timer > FETCH_RETRY_DELAY:
                FetchZone();
                break;
            case State.InitializingRoom when isBuilt && m_timer > JOIN_ROOM_DELAY:
                avatar!.Object.Position = ZoneManager.instance!.GetSpawnPoint(m_spawnPoint);
                avatar.Object.Rotation = System.Numerics.Quaternion.Identity;
                avatar.Stop();
                SetState(State.EnteringRoom);
                break;
            case State.InRoom when m_hasHostMoved && m_timer >= SHORTEST_VISIT:
                App.Log.Info("[ChatManager] Hosts room has been upgraded, following to new room shortly!");
                SetState(State.FollowingUpgradeDelay);
                break;
            case State.FollowingUpgradeDelay when m_timer >= FOLLOW_UPGRADE_DELAY && !isPlaying:
                SetState(State.RefreshingHostData);
                break;
        }
    }

    /// <summary>Counts a failure to fetch or build a zone; true once there were too many.</summary>
    private bool GivesUp()
    {
        m_timer = 0;
        if (++m_requestAttempt < m_maxRequests)
            return false;
        m_requestAttempt = 0;
        TellTimeOut(static (_, _) => Game.instance?.ForceDisconnect(Game.DisconnectState.Normal));
        SetState(State.Idle);
        return true;
    }

    /// <summary>Also over an open question; only a connection that is known to be lost needs no second word.</summary>
    private static void TellTimeOut(PopupBase.ClosedCallback? closed)
    {
        if (PopupManager.Instance is { tellsDisconnect: false } popups)
            popups.Show("OkNotificationPopup", closed, TIMEOUT, false);
    }

    private void RetryJoinRoom(bool joined)
    {
        App.Log.Warning("[ChatManager] Server did not respond to join room request while trying to Enter Room, retrying...");
        if (++m_requestAttempt < m_maxRequests)
        {
            SetState(State.EnteringRoom);
            return;
        }
        m_requestAttempt = 0;
        TellTimeOut(null);
        if (joined)
            EnterLastPlace();
        else
        {
            App.Log.Warning("[ChatManager] Join room retries limit - disconnecting.");
            Game.instance?.ForceDisconnect(Game.DisconnectState.Normal);
        }
    }

    // ---- Answers

    /// <summary>Of several requests only the latest counts: an earlier one was for where the player no longer wants to go.</summary>
    private void FetchZone()
    {
        var request = m_zoneRequest = new object();
        ZoneAPI.GetZone(m_currRoomName, (success, zone) =>
        {
            if (m_state == State.FetchGuidFromName && request == m_zoneRequest)
                OnGetZoneResult(success, zone);
        });
    }

    private void OnGetZoneResult(bool success, ZoneModel? zone)
    {
        m_zoneRequest = null;
        if (success)
        {
            m_currZone = zone;
            SetState(State.InitializingRoom);
            return;
        }
        App.Log.Warning($"[ChatManager] Error getting zone data for zone {m_currRoomName}");
        GivesUp();
    }

    private void OnPlayerRoomUpgraded(MessagePlayerRoomUpgraded message) => FollowHost();

    /// <summary>The host has moved into another room: its guest comes along shortly, or after the game that it plays.</summary>
    public void FollowHost()
    {
        if (m_state == State.InRoom && PlayerRoomManager.instance is { isEditable: false })
            m_hasHostMoved = true;
    }

    private void OnGetAvatar(bool success, AvatarModel? host)
    {
        // Who has begun to play meanwhile comes along afterwards: the world would arrive on top of the game.
        if (isPlaying)
        {
            SetState(State.FollowingUpgradeDelay);
            return;
        }
        if (success && host!.guid == m_currOwner!.guid && host.GetRoom(m_currZoneGroup) is { } room)
        {
            SetDestination(host, room, m_spawnPoint);
            Enter();
        }
        else if (!success && m_requestCounter[0]++ < getMaximumRequestAttempts[0])
            // Not inside this answer: without a connection the next one would come at once.
            Stage.Post(() =>
            {
                if (m_state == State.RefreshingHostData)
                    SetState(State.RefreshingHostData);
            });
        else if (ZoneManager.instance is { ready: true })
            // The old room still stands.
            m_state = State.InRoom;
        else
            EnterLanding(m_currZoneGroup);
    }
}

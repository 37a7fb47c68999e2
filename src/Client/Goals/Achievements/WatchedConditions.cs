using Newtonsoft.Json;
using Newtonsoft.Json.Converters;

namespace Nuvra.Client.Goals;

/// <summary>Coins that come in, whatever is spent meanwhile.</summary>
public sealed class AchievementConditionEarnCurrency() : AchievementCondition(new State())
{
    public const string TYPE_NAME = "earn-currency";

    public sealed class State : AchievementState
    {
        public int earned { get; set; }

        /// <summary>When it was last looked at.</summary>
        public int balance { get; set; }
    }

    public string? currency { get; set; }
    public int amount { get; set; }

    public override string TYPE => TYPE_NAME;

    private State myState => (State)state;

    private int balance => Player.instance?.avatar?.data?.GetCurrencyBalance(currency ?? "") ?? myState.balance;

    public override int Current() => myState.earned;

    public override int Goal() => amount;

    public override void Start()
    {
        myState.balance = balance;
        dirty = true;
    }

    public override void Update()
    {
        var now = balance;
        if (now == myState.balance)
            return;
        myState.earned += Math.Max(0, now - myState.balance);
        myState.balance = now;
        dirty = true;
    }
}

/// <summary>A level, overall or in a city.</summary>
public sealed class AchievementConditionReachRank() : AchievementCountCondition(new State())
{
    public const string TYPE_NAME = "reach-rank";

    public sealed class State : AchievementCountState;

    /// <summary>The zone group.</summary>
    public string? exp { get; set; }
    public int rank { get; set; }

    public override string TYPE => TYPE_NAME;

    public override int Goal() => 1;

    public override void Update()
    {
        if (myState.count > 0 || Player.instance?.avatar?.data is not { } record || record.GetLevelAtZone(exp ?? "") < rank)
            return;
        myState.count = 1;
        dirty = true;
    }
}

/// <summary>Rooms of different other players.</summary>
public sealed class AchievementConditionEnterPlayerRoom() : AchievementCondition(new State())
{
    public const string TYPE_NAME = "enter-player-room";

    public sealed class State : AchievementState
    {
        /// <summary>Guids of the owners.</summary>
        [JsonProperty(NullValueHandling = NullValueHandling.Ignore)] public List<string> visited { get; set; } = [];
    }

    private string? m_matchedOwner;

    public int count { get; set; }

    public override string TYPE => TYPE_NAME;

    private State myState => (State)state;

    public override int Current() => myState.visited.Count;

    public override int Goal() => count;

    public override void Start() => ChatManager.OnRoomEntered += OnRoomEntered;

    public override void Stop() => ChatManager.OnRoomEntered -= OnRoomEntered;

    private void OnRoomEntered(string roomName, string zoneGroup)
    {
        if (Current() < Goal() && ZoneManager.instance?.owner is { } owner)
            m_matchedOwner = owner.guid;
    }

    public override void Update()
    {
        if (m_matchedOwner is { } owner && owner != Player.instance?.avatar?.guid && !myState.visited.Contains(owner))
        {
            myState.visited.Add(owner);
            dirty = true;
        }
        m_matchedOwner = null;
    }
}

/// <summary>Guests, all at once in the player's own room.</summary>
public sealed class AchievementConditionHostGuests() : AchievementCountCondition(new State())
{
    public const string TYPE_NAME = "host-guests";

    public sealed class State : AchievementCountState;

    private bool m_inRoom;

    public int count { get; set; }

    public override string TYPE => TYPE_NAME;

    public override int Goal() => 1;

    public override void Start() => ChatManager.OnRoomEntered += OnRoomEntered;

    public override void Stop() => ChatManager.OnRoomEntered -= OnRoomEntered;

    private void OnRoomEntered(string roomName, string zoneGroup) =>
        m_inRoom = ZoneManager.instance?.owner is { } owner && owner.guid == Player.instance?.avatar?.guid;

    public override void Update()
    {
        if (myState.count > 0 || !m_inRoom || AvatarManager.instance is not { } avatars || avatars.count < count)
            return;
        myState.count = 1;
        dirty = true;
    }
}

/// <summary>Days since the avatar was made. It is looked at once a session.</summary>
public sealed class AchievementConditionAvatarAge() : AchievementCountCondition(new State())
{
    public const string TYPE_NAME = "avatar-age";

    public sealed class State : AchievementCountState;

    public int days { get; set; }

    public override string TYPE => TYPE_NAME;

    public override int Goal() => days;

    public override void Start()
    {
        if (Current() >= days || Player.instance?.avatar?.data?.GetAgeInDays() is not { } age || age == Current())
            return;
        myState.count = age;
        dirty = true;
    }
}

/// <summary>Sessions that each began a day after the one before.</summary>
public sealed class AchievementConditionDailyLogin() : AchievementCondition(new State())
{
    public const string TYPE_NAME = "daily-login";

    public sealed class State : AchievementCountState
    {
        public DateTime lastLogin { get; set; }
    }

    public int days { get; set; }

    public override string TYPE => TYPE_NAME;

    private State myState => (State)state;

    public override int Current() => myState.count;

    public override int Goal() => days;

    public override void Start()
    {
        var passed = NuvraTime.nowDateTime - myState.lastLogin;
        var wasAhead = passed < -NuvraTime.LONGEST_SLIP;      // the clock, at the last visit
        var pause = (int)passed.TotalDays;
        if (Current() >= days || pause < 1 && !wasAhead)
            return;
        myState.count = pause == 1 ? myState.count + 1 : 1;
        myState.lastLogin = NuvraTime.nowDateTime;
        dirty = true;
    }
}

/// <summary>A good place in the week's list of a game, after a play.</summary>
public sealed class AchievementConditionLeaderboard() : AchievementCountCondition(new State())
{
    public const string TYPE_NAME = "leaderboard";

    public sealed class State : AchievementCountState;

    /// <summary>A game has ended, and its place is not known yet.</summary>
    private bool m_targetActivity;

    /// <summary>Empty for any game.</summary>
    public string? activity { get; set; }
    public int rank { get; set; }

    public override string TYPE => TYPE_NAME;

    public override int Goal() => 1;

    public override void Start() => ActivityBase.OnActivityComplete += OnActivityComplete;

    public override void Stop() => ActivityBase.OnActivityComplete -= OnActivityComplete;

    private void OnActivityComplete() => m_targetActivity |= Fits(activity, ActivityBase.current?.id);

    public override void Update()
    {
        if (!m_targetActivity || myState.count > 0)
            return;
        if (ActivityBase.current is not { } played)
            m_targetActivity = false;
        // Without a connection there is no rank, and that is 0.
        else if (played.playerScoreReady && played.playerWeeklyRank >= 1 && played.playerWeeklyRank <= rank)
        {
            myState.count = 1;
            m_targetActivity = false;
            dirty = true;
        }
    }
}

/// <summary>What games tell of themselves, as long as one plays or for ever.</summary>
public sealed class AchievementConditionActivityEvent() : AchievementCountCondition(new State())
{
    public const string TYPE_NAME = "activity-event";

    public sealed class State : AchievementCountState;

    public enum Mode
    {
        /// <summary>In one play; the best one is kept.</summary>
        Session = 0,
        Alltime = 1,
    }

    private long m_matchCount;
    private long m_matchTotal;
    private long m_sessionCount;

    [JsonConverter(typeof(StringEnumConverter))] public Mode mode { get; set; }
    public int count { get; set; }

    /// <summary>Its beginning and end limit a session. Any game's events count.</summary>
    public string? activity { get; set; }

    /// <summary>Their ids.</summary>
    public List<string>? events { get; set; }

    public override string TYPE => TYPE_NAME;

    public override int Goal() => count;

    public override void Start()
    {
        ActivityBase.OnLoadingComplete += OnSessionChanged;
        ActivityBase.OnActivityComplete += OnSessionChanged;
        ActivityBase.OnActivityAborted += OnSessionChanged;
        ActivityEventsManager.OnActivityEvent += OnActivityEvent;
    }

    public override void Stop()
    {
        ActivityBase.OnLoadingComplete -= OnSessionChanged;
        ActivityBase.OnActivityComplete -= OnSessionChanged;
        ActivityBase.OnActivityAborted -= OnSessionChanged;
        ActivityEventsManager.OnActivityEvent -= OnActivityEvent;
    }

    private void OnSessionChanged()
    {
        if (ActivityBase.current?.id == activity)
            m_sessionCount = 0;
    }

    private void OnActivityEvent(ActivityEventsManager.ActivityEvent reported)
    {
        if (events?.Contains(reported.Id) != true)
            return;
        if (reported.IsCumulative)
            m_matchCount += (int)reported.Reported;
        else if (reported.IsRecord)
            m_matchTotal = Math.Max(m_matchTotal, (int)reported.Value);
        else
            m_matchCount = (int)reported.Value;
    }

    public override void Update()
    {
        if (m_matchCount == 0 && m_matchTotal == 0)
            return;
        if (Current() < Goal())
        {
            m_sessionCount = Add(m_sessionCount);
            var reached = (int)(mode == Mode.Alltime ? Add(myState.count) : m_sessionCount);
            if (reached > myState.count)
            {
                myState.count = reached;
                dirty = true;
            }
        }
        m_matchCount = m_matchTotal = 0;
    }

    private long Add(long before) => Math.Min(Math.Max(before + m_matchCount, m_matchTotal), Goal());
}

/// <summary>Hearts for one of the player's rooms.</summary>
public sealed class AchievementConditionGetRoomLikes() : AchievementCountCondition(new State())
{
    public const string TYPE_NAME = "room-likes";

    public sealed class State : AchievementCountState;

    /// <summary>The city of the room.</summary>
    public string? zone { get; set; }
    public int likes { get; set; }

    public override string TYPE => TYPE_NAME;

    public override int Goal() => likes;

    public override void Start()
    {
        ChatClient.OnPlayerRoomLiked += OnPlayerRoomLiked;
        LikeAPI.OnStatusReceived += OnStatusReceived;
        Ask();
    }

    public override void Stop()
    {
        ChatClient.OnPlayerRoomLiked -= OnPlayerRoomLiked;
        LikeAPI.OnStatusReceived -= OnStatusReceived;
    }

    /// <summary>Every answer is heard, whoever asked.</summary>
    private void Ask()
    {
        if (Player.instance?.avatar is { } own)
            LikeAPI.StatusRoom(own.guid, zone ?? "", null);
    }

    private void OnPlayerRoomLiked(MessageRoomLiked message) => Ask();

    private void OnStatusReceived(LikeStatusModel status)
    {
        if (status.owner != Player.instance?.avatar?.guid || status.guid != zone)
            return;
        myState.count = status.likes;
        dirty = true;
    }
}

/// <summary>Furniture that stands in the player's rooms.</summary>
public sealed class AchievementConditionPlaceFurniture() : AchievementCondition(new State())
{
    public const string TYPE_NAME = "place-furniture";

    public sealed class State : AchievementState
    {
        public int itemCount { get; set; }
    }

    /// <summary>The city of the room; empty for all.</summary>
    public string? roomZoneGroup { get; set; }
    public int itemCount { get; set; }

    public override string TYPE => TYPE_NAME;

    private State myState => (State)state;

    public override int Current() => myState.itemCount;

    public override int Goal() => itemCount;

    public override void Start()
    {
        PlayerRoomManager.OnRoomFurnitureChanged += CountFurniture;
        CountFurniture();
    }

    public override void Stop() => PlayerRoomManager.OnRoomFurnitureChanged -= CountFurniture;

    private void CountFurniture()
    {
        myState.itemCount = Player.instance?.avatar?.data?.inventory.room.Count(IsMeant) ?? 0;
        dirty |= myState.itemCount >= 1;
    }

    private bool IsMeant(InventoryRoomItemModel item) => item.placed && Fits(roomZoneGroup, PlayerRoomStore.instance?.GetRoomZoneGroup(item.room ?? ""));
}

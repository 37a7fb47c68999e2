/*
 * Holds the goals that count single happenings, such as a purchase, a finished game or a sent
 * mail. Start subscribes a goal to a static event and Stop unsubscribes it; the handler only calls
 * Match, which notes whether the event was meant. Update then turns a noted match into one count
 * and marks the goal dirty, so that the achievement reports a change. Some goals also count in
 * Start what the player already owns.
 */
namespace Nuvra.Client.Goals;

/// <summary>Counts happenings, at most one a frame.</summary>
/// <param name="fresh">A count that begins.</param>
public abstract class AchievementCountedCondition(AchievementCountState fresh) : AchievementCountCondition(fresh)
{
    private bool m_wasMatched;

    public override void Update()
    {
        // Three matches in one frame add 1, not 3. The check against Goal stops the count at its
        // target.
        if (m_wasMatched && Current() < Goal())
            Count();
        m_wasMatched = false;
    }

    /// <summary>Something happened; it counts if it is what the goal asks for.</summary>
    protected void Match(bool isMeant) => m_wasMatched |= isMeant;

    /// <summary>
    /// Overrides must call the base: it raises the saved count and sets dirty, without which the
    /// change would not be noticed or saved. Start may call this directly; the next Update of the
    /// achievement then finds the flag.
    /// </summary>
    protected virtual void Count()
    {
        myState.count++;
        dirty = true;
    }
}

public sealed class AchievementConditionEnterRoom() : AchievementCountedCondition(new State())
{
    /// <summary>
    /// Must be lower case, because the converter lowers the "type" it reads before looking it up.
    /// The same word stands in players' records, so changing it cuts off saved counts.
    /// </summary>
    public const string TYPE_NAME = "enter-room";

    /// <summary>
    /// Each kind has its own class even if it adds nothing: Achievement.SetState compares the
    /// classes to refuse a count saved by another kind.
    /// </summary>
    public sealed class State : AchievementCountState;

    public string? room { get; set; }

    public override string TYPE => TYPE_NAME;

    public override int Goal() => 1;

    public override void Start() => ChatManager.OnRoomEntered += OnRoomEntered;

    public override void Stop() => ChatManager.OnRoomEntered -= OnRoomEntered;

    /// <summary>
    /// Compared directly and not by Fits, so a goal without a room is not reached by entering just
    /// any room.
    /// </summary>
    private void OnRoomEntered(string roomName, string zoneGroup) => Match(roomName == room);
}

/// <summary>What the player has already counts, too.</summary>
public sealed class AchievementConditionBuyItem() : AchievementCountedCondition(new State())
{
    public const string TYPE_NAME = "buy-item";

    public sealed class State : AchievementCountState;

    /// <summary>Empty for anything.</summary>
    public string? item { get; set; }
    /// <summary>
    /// This is the target from the list, not the count reached, which is in the state. If left out
    /// it is 0, and the goal is complete from the start.
    /// </summary>
    public int count { get; set; }

    public override string TYPE => TYPE_NAME;

    public override int Goal() => count;

    public override void Start()
    {
        // Only a named item can be looked up in the inventory. Owning it counts once, so a goal of
        // 1 is reached before any purchase. The check against Goal keeps a restored, finished
        // count from growing.
        if (Current() < Goal() && !string.IsNullOrEmpty(item) && Player.instance?.avatar?.data?.inventory is { } inventory && (inventory.HasWearableItem(item, null) || inventory.HasRoomItem(item)))
            Count();
        ClothesCatalogScreen.OnItemPurchased += OnItemPurchased;
    }

    public override void Stop() => ClothesCatalogScreen.OnItemPurchased -= OnItemPurchased;

    private void OnItemPurchased(string catalogName, ItemModel bought) => Match(Fits(item, bought.name));
}

public sealed class AchievementConditionPlayGame() : AchievementCountedCondition(new State())
{
    public const string TYPE_NAME = "play-game";

    public sealed class State : AchievementCountState;

    /// <summary>Empty for any game.</summary>
    public string? activity { get; set; }
    public int count { get; set; }

    public override string TYPE => TYPE_NAME;

    public override int Goal() => count;

    public override void Start() => ActivityBase.OnActivityComplete += OnActivityComplete;

    public override void Stop() => ActivityBase.OnActivityComplete -= OnActivityComplete;

    /// <summary>
    /// The event does not say which game it was, so the id is read from the current activity while
    /// the event is raised. Without one, only a goal that accepts any game matches.
    /// </summary>
    private void OnActivityComplete() => Match(Fits(activity, ActivityBase.current?.id));
}

/// <summary>One of some rooms. Whoever has or had one already has reached it.</summary>
public sealed class AchievementConditionBuyRoom() : AchievementCountedCondition(new State())
{
    public const string TYPE_NAME = "buy-room";

    public sealed class State : AchievementCountState;

    public List<string>? rooms { get; set; }

    public override string TYPE => TYPE_NAME;

    public override int Goal() => 1;

    public override void Start()
    {
        // Owning several of the rooms still counts once, as the goal is 1. Without a list of rooms
        // neither this nor a purchase can match.
        if (Current() < Goal() && Player.instance?.avatar?.data is { } record && rooms?.Exists(room => record.HasRoom(room) || record.HadRoom(room)) == true)
            Count();
        PlayerRoomStore.OnRoomPurchased += OnRoomPurchased;
    }

    public override void Stop() => PlayerRoomStore.OnRoomPurchased -= OnRoomPurchased;

    private void OnRoomPurchased(string roomName) => Match(rooms?.Contains(roomName) == true);
}

public sealed class AchievementConditionAddFriend() : AchievementCountedCondition(new State())
{
    public const string TYPE_NAME = "add-friend";

    public sealed class State : AchievementCountState;

    public int count { get; set; }

    public override string TYPE => TYPE_NAME;

    public override int Goal() => count;

    /// <summary>
    /// Only friends added from now on count; those the player had before are not looked up.
    /// </summary>
    public override void Start() => AvatarModel.OnFriendAdded += OnFriendAdded;

    public override void Stop() => AvatarModel.OnFriendAdded -= OnFriendAdded;

    private void OnFriendAdded(string? avatarGuid, string friendGuid) => Match(true);
}

public sealed class AchievementConditionSendMail() : AchievementCountedCondition(new State())
{
    public const string TYPE_NAME = "send-mail";

    public sealed class State : AchievementCountState;

    public int count { get; set; }

    public override string TYPE => TYPE_NAME;

    public override int Goal() => count;

    public override void Start() => MailMessageManager.OnMailMessageSent += OnMailSent;

    public override void Stop() => MailMessageManager.OnMailMessageSent -= OnMailSent;

    private void OnMailSent(string recipient, MailMessageModel message) => Match(true);
}

/// <summary>Missions of the day.</summary>
public sealed class AchievementConditionClaimDaily() : AchievementCountedCondition(new State())
{
    public const string TYPE_NAME = "claim-daily";

    public sealed class State : AchievementCountState;

    public int count { get; set; }

    public override string TYPE => TYPE_NAME;

    public override int Goal() => count;

    public override void Start() => MissionManager.OnMissionClaimed += OnMissionClaimed;

    public override void Stop() => MissionManager.OnMissionClaimed -= OnMissionClaimed;

    /// <summary>
    /// Hears of every claimed mission and lets only daily ones through.
    /// </summary>
    private void OnMissionClaimed(Mission mission, RewardModel[] rewards) => Match(mission.daily);
}

public sealed class AchievementConditionClaimMission() : AchievementCountedCondition(new State())
{
    public const string TYPE_NAME = "claim-mission";

    public sealed class State : AchievementCountState;

    public string? mission { get; set; }

    public override string TYPE => TYPE_NAME;

    public override int Goal() => 1;

    public override void Start() => MissionManager.OnMissionClaimed += OnMissionClaimed;

    public override void Stop() => MissionManager.OnMissionClaimed -= OnMissionClaimed;

    /// <summary>
    /// A mission has to be named here; leaving it out does not mean any mission.
    /// </summary>
    private void OnMissionClaimed(Mission claimed, RewardModel[] rewards) => Match(claimed.data.name == mission);
}

/// <summary>Stickers. A certain one that the player has already counts, too.</summary>
public sealed class AchievementConditionGetEmoticon() : AchievementCountedCondition(new State())
{
    public const string TYPE_NAME = "get-emoticon";

    public sealed class State : AchievementCountState;

    /// <summary>Empty for any.</summary>
    public string? emoticon { get; set; }
    public int count { get; set; }

    public override string TYPE => TYPE_NAME;

    public override int Goal() => count;

    public override void Start()
    {
        // As with items, only a named emoticon can be looked up, and having it counts once.
        if (Current() < Goal() && !string.IsNullOrEmpty(emoticon) && Player.instance?.avatar?.data?.HasEmoticon(emoticon) == true)
            Count();
        AvatarModel.OnEmoticonAdded += OnEmoticonAdded;
    }

    public override void Stop() => AvatarModel.OnEmoticonAdded -= OnEmoticonAdded;

    private void OnEmoticonAdded(string? avatarGuid, string added) => Match(Fits(emoticon, added));
}

/// <summary>Right answers.</summary>
public sealed class AchievementConditionDailyRiddle() : AchievementCountedCondition(new State())
{
    public const string TYPE_NAME = "daily-riddle";

    private const string ANSWERED = "daily-riddle-answered";

    public sealed class State : AchievementCountState
    {
        /// <summary>
        /// Saved in the record together with the count.
        /// </summary>
        public DateTime lastAnswer { get; set; }
    }

    public int days { get; set; }

    public override string TYPE => TYPE_NAME;

    public override int Goal() => days;

    public override void Start() => ActivityEventsManager.OnActivityEvent += OnActivityEvent;

    public override void Stop() => ActivityEventsManager.OnActivityEvent -= OnActivityEvent;

    protected override void Count()
    {
        // Runs from Update, so the time noted is that of the frame's count, not of the event. The
        // cast holds because the goal begins with this State and SetState admits no other class.
        base.Count();
        ((State)state).lastAnswer = NuvraTime.nowDateTime;
    }

    /// <summary>
    /// The event carries all sorts of activity ids; only the one for a right answer matches.
    /// </summary>
    private void OnActivityEvent(ActivityEventsManager.ActivityEvent activityEvent) => Match(activityEvent.Id == ANSWERED);
}

using System.Runtime.Serialization;
using Newtonsoft.Json;
using Newtonsoft.Json.Converters;

namespace Nuvra.Client.Data;

/// <summary>
/// Everything the server keeps of an avatar. Lists are replaced by new ones when they change, so whoever holds an old
/// one keeps its contents.
/// </summary>
public sealed class AvatarModel
{
    public enum Gender
    {
        Male = 0,
        Female = 1,
    }

    /// <summary>The level that counts for the whole world, beside those of the cities.</summary>
    public const string GENERAL_LEVEL = "general";

    private const float HIGHEST_BALANCE = 2147483648f;
    private const string MOST_PLAYED = "statistics::activity_start_counter-";
    private const string MULTIPLAYER_TOTAL = "statistics::multiplayer_total_counter-";
    private const string MULTIPLAYER_WINS = "statistics::multiplayer_wins_counter-";

    /// <summary>Currency, change, new balance.</summary>
    public static event Action<string, int, int>? OnCurrencyChanged;

    /// <summary>Guids of the avatar and of the friend.</summary>
    public static event Action<string?, string>? OnFriendAdded;
    public static event Action<string?, string>? OnFriendRemoved;

    /// <summary>Guid of the avatar, and the sticker.</summary>
    public static event Action<string?, string>? OnEmoticonAdded;

    [JsonProperty("_id")] public string? guid { get; set; }
    public string? name { get; set; }
    [JsonConverter(typeof(StringEnumConverter))] public Gender gender { get; set; }
    public int skinTone { get; set; }
    public long creationDate { get; set; }
    public bool online { get; set; }
    [JsonIgnore] public long loginTimestamp { get; set; }

    /// <summary>Name of the zone in which the avatar stands, and to which it returns.</summary>
    public string? zone { get; set; }

    public PlayerRoomModel[] rooms { get; set; } = [];
    [JsonIgnore] public CompletedEventMissionModel[] events { get; set; } = [];
    public MissionStateModel[] eventMissions { get; set; } = [];
    public MissionStateModel[] missions { get; set; } = [];
    public AvatarFriendModel[] friends { get; set; } = [];
    public CurrencyModel[] currencies { get; set; } = [];
    public AvatarInventoryModel inventory { get; set; } = new();

    /// <summary>Level values by zone group.</summary>
    public AvatarLevelModel[] levels { get; set; } = [];

    /// <summary>Named numbers in which flags, counters and statistics last.</summary>
    public TrackedEventModel[] trackedEvents { get; set; } = [];

    public DailyRiddleModel dailyRiddle { get; set; } = new();
    public string[] completedAchievements { get; set; } = [];
    public AchievementState[]? achievementState { get; set; }
    [JsonIgnore] public DateTime loginTime { get; set; } = App.Clock.UtcNow;
    [JsonIgnore] public DateTime createTime { get; set; } = App.Clock.UtcNow;

    // The server sends these two with the record, but never takes them back with it.
    [JsonProperty("loginTime")] internal long loginTimestampReadOnly { set => loginTimestamp = value; }
    [JsonProperty("events")] internal CompletedEventMissionModel[] eventsReadOnly { set => events = value ?? []; }

    [OnDeserialized]
    private void CompleteReading(StreamingContext context)
    {
        // A server may send nothing for a list that is empty.
        rooms ??= [];
        eventMissions ??= [];
        missions ??= [];
        friends ??= [];
        currencies ??= [];
        inventory ??= new();
        levels ??= [];
        trackedEvents ??= [];
        dailyRiddle ??= new();
        completedAchievements ??= [];
        loginTime = Utils.DateTimeFromEpochMiliseconds(loginTimestamp);
        createTime = Utils.DateTimeFromEpochMiliseconds(creationDate);
    }

    [OnSerializing]
    private void EncodeTimes(StreamingContext context)
    {
        loginTimestamp = Utils.MilisecondsEpochFromDateTime(loginTime);
        creationDate = Utils.MilisecondsEpochFromDateTime(createTime);
    }

    public int GetAgeInDays() => Math.Max(0, (int)(NuvraTime.nowDateTime - createTime).TotalDays);

    // ---- Levels: the whole part of the value is the level, the rest the progress to the next

    public void SetExpAtZone(string zoneGroup, float value)
    {
        if (Array.Find(levels, level => level.guid == zoneGroup) is { } known)
            known.xp = value;
        else
            levels = Utils.ArrayAdd(levels, new AvatarLevelModel { guid = zoneGroup, xp = value });
    }

    public int GetLevelAtZone(string zoneGroup) => (int)MathF.Floor(GetLevelValue(zoneGroup));

    public float GetExpAtZone(string zoneGroup) => GetLevelValue(zoneGroup) - MathF.Floor(GetLevelValue(zoneGroup));

    public int GetRank() => GetLevelAtZone(GENERAL_LEVEL);

    /// <summary>Asked each frame, so nothing is allocated.</summary>
    private float GetLevelValue(string zoneGroup)
    {
        foreach (var level in levels)
            if (level.guid == zoneGroup)
                return level.xp;
        return 0;
    }

    // ---- Stickers

    public bool HasEmoticon(string id) => inventory.emoticons.Contains(id);

    public bool SelectedEmoticon(string id) => inventory.emoticonbar.Contains(id);

    public int GetEmoticonCount() => inventory.emoticons.Length;

    /// <summary>A new sticker also goes onto the quick bar.</summary>
    public void AddEmoticon(string id)
    {
        if (HasEmoticon(id))
            return;
        inventory.emoticons = Utils.ArrayAdd(inventory.emoticons, id);
        inventory.emoticonbar = Utils.ArrayAdd(inventory.emoticonbar, id);
        OnEmoticonAdded?.Invoke(guid, id);
    }

    // ---- Furniture

    public InventoryRoomItemModel[] GetFurniture() => inventory.room;

    public InventoryRoomItemModel[] GetFurnitureInInventory() => Array.FindAll(inventory.room, item => !item.placed);

    public InventoryRoomItemModel[] GetFurnitureInZone(string zone) => Array.FindAll(inventory.room, item =>
    {
        App.Log.Info($"[PlayerRoomManager] Checking item {item.guid}");
        if (!item.placed || item.room != zone)
            return false;
        App.Log.Info($"[PlayerRoomManager] Found placed inventory item {item.guid}");
        return true;
    });

    // ---- Friends

    public bool IsFriend(string friendGuid) => GetFriends().Contains(friendGuid);

    public string[] GetFriends() => Array.ConvertAll(friends, friend => friend.guid ?? "");

    public void AddFriend(string friendGuid)
    {
        if (IsFriend(friendGuid))
            return;
        friends = Utils.ArrayAdd(friends, new AvatarFriendModel { guid = friendGuid });
        AnalyticsManager.Instance?.ReportEvent("friend_added", []);
        OnFriendAdded?.Invoke(guid, friendGuid);
    }

    public void RemoveFriend(string friendGuid)
    {
        var index = Array.FindIndex(friends, friend => friend.guid == friendGuid);
        if (index < 0)
            return;
        friends = Utils.ArrayRemove(friends, index);
        OnFriendRemoved?.Invoke(guid, friendGuid);
    }

    // ---- Rooms of one's own

    public bool HasRoom(string roomName) => Array.Exists(rooms, room => room.zoneId == roomName);

    /// <summary>Some furniture stands in a room that was once this one.</summary>
    public bool HadRoom(string roomId) =>
        Array.Exists(inventory.room, item => PlayerRoomStore.instance?.AreRoomsDependant(item.room, roomId) == true);

    public void AddRoom(string roomName)
    {
        if (!HasRoom(roomName))
            rooms = Utils.ArrayAdd(rooms, new PlayerRoomModel { zoneId = roomName });
    }

    public void RemoveRoom(string roomName)
    {
        var index = Array.FindIndex(rooms, room => room.zoneId == roomName);
        if (index >= 0)
            rooms = Utils.ArrayRemove(rooms, index);
    }

    public bool HasRoomInZoneGroup(string zoneGroup) => GetRoom(zoneGroup) != null;

    public ZoneHeaderModel? GetRoom(string zoneGroup)
    {
        foreach (var room in rooms)
            if (ZoneListManager.instance?.GetZone(room.zoneId) is { } header && header.zoneGroup == zoneGroup)
                return header;
        return null;
    }

    /// <summary>Name of the channel of the avatar's own room in a city.</summary>
    public string GetRoomChatChannel(string? zoneGroup) => $"{guid}_{zoneGroup}";

    public string GetRoomChatChannel(ZoneModel zone) => GetRoomChatChannel(zone.zoneGroup);

    // ---- Tracked events

    public bool HasTrackedEvent(string id) => Array.Exists(trackedEvents, entry => entry.name == id);

    public int GetTrackedEvent(string id)
    {
        // Asked each frame, so nothing is allocated.
        foreach (var entry in trackedEvents)
            if (entry.name == id)
                return entry.value;
        return 0;
    }

    public void SetTrackedEvent(string id, int value)
    {
        if (!HasTrackedEvent(id))
            trackedEvents = Utils.ArrayAdd(trackedEvents, new TrackedEventModel { name = id });
        foreach (var entry in trackedEvents)
            if (entry.name == id)
                entry.value = value;
    }

    public Dictionary<string, int> GetTrackedMostPlayedStatistics() => GetStatistics(MOST_PLAYED);

    public Dictionary<string, int> GetTrackedMultiplayerTotalStatistics() => GetStatistics(MULTIPLAYER_TOTAL);

    public Dictionary<string, int> GetTrackedMultiplayerWinsStatistics() => GetStatistics(MULTIPLAYER_WINS);

    public void SetTrackedMostPlayedStatistics(string activityID, int value) => SetTrackedEvent(MOST_PLAYED + activityID, value);

    public void SetTrackedMultiplayerTotalStatistics(string activityID, int value) => SetTrackedEvent(MULTIPLAYER_TOTAL + activityID, value);

    public void SetTrackedMultiplayerWinsStatistics(string activityID, int value) => SetTrackedEvent(MULTIPLAYER_WINS + activityID, value);

    private Dictionary<string, int> GetStatistics(string prefix)
    {
        var statistics = new Dictionary<string, int>();
        foreach (var entry in trackedEvents)
            if (entry.name?.Contains(prefix) == true)
                statistics[entry.name.Replace(prefix, "")] = entry.value;
        return statistics;
    }

    // ---- Currencies

    /// <summary>False for a currency that is not held, even for an amount of 0.</summary>
    public bool HasCurrency(string id, int amount) => GetCurrency(id) is { } currency && currency.balance >= amount;

    public int GetCurrencyBalance(string id) => WholeBalance(GetCurrency(id));

    public void AddCurrency(string id, int amount) => ChangeCurrency(id, Math.Max(0, amount));

    /// <summary>Reports the whole amount even when the balance could not cover it and stopped at 0.</summary>
    public void SubtractCurrency(string id, int amount) => ChangeCurrency(id, -Math.Max(0, amount));

    private void ChangeCurrency(string id, int change)
    {
        var currency = GetOrCreateCurrency(id);
        currency.balance = Math.Clamp(currency.balance + change, 0, HIGHEST_BALANCE);
        OnCurrencyChanged?.Invoke(id, change, WholeBalance(currency));
    }

    /// <summary>Counters ask in every frame, so it makes no garbage.</summary>
    private CurrencyModel? GetCurrency(string id)
    {
        foreach (var currency in currencies)
            if (currency.guid == id)
                return currency;
        return null;
    }

    private CurrencyModel GetOrCreateCurrency(string id)
    {
        if (GetCurrency(id) is { } known)
            return known;
        var created = new CurrencyModel { guid = id };
        currencies = Utils.ArrayAdd(currencies, created);
        return created;
    }

    private static int WholeBalance(CurrencyModel? currency) => (int)Math.Min(Math.Floor((double)(currency?.balance ?? 0)), int.MaxValue);
}

/// <summary>What an avatar owns. A list for which the server sends nothing stays empty.</summary>
[JsonObject(ItemNullValueHandling = NullValueHandling.Ignore)]
public sealed class AvatarInventoryModel
{
    /// <summary>Furniture, one entry for each piece.</summary>
    public InventoryRoomItemModel[] room { get; set; } = [];

    public InventoryWearableItemModel[] wearable { get; set; } = [];

    /// <summary>All stickers, and those on the quick bar.</summary>
    public string[] emoticons { get; set; } = [];
    public string[] emoticonbar { get; set; } = [];

    public void AddItem(ItemModel.ItemType type, string id)
    {
        if (type == ItemModel.ItemType.Wearable)
            AddWearableItem(new InventoryWearableItemModel { guid = id });
        else if (type == ItemModel.ItemType.Room)
            AddRoomItem(new InventoryRoomItemModel { guid = id });
    }

    /// <summary>The same furniture may be held several times.</summary>
    public void AddRoomItem(InventoryRoomItemModel entry) => room = Utils.ArrayAdd(room, entry);

    public void AddWearableItem(InventoryWearableItemModel entry)
    {
        if (!HasWearableItem(entry.guid, entry.ownerId))
            wearable = Utils.ArrayAdd(wearable, entry);
    }

    public bool HasRoomItem(string id) => Array.Exists(room, item => item.guid == id);

    /// <summary>Without an owner, an entry of any owner counts.</summary>
    public bool HasWearableItem(string? itemId, string? ownerId) =>
        Array.Exists(wearable, item => item.guid == itemId && (string.IsNullOrEmpty(ownerId) || item.ownerId == ownerId));
}

/// <summary>A piece of furniture, in a room or not.</summary>
public sealed class InventoryRoomItemModel
{
    public string? guid { get; set; }
    public bool placed { get; set; }

    /// <summary>Zone name of the room in which it stands.</summary>
    public string? room { get; set; }

    public TransformModel transform { get; set; } = new();
}

public sealed class InventoryWearableItemModel
{
    public string? guid { get; set; }
    public bool equipped { get; set; }

    /// <summary>A player designed it: the one with the guid <see cref="ownerId"/>.</summary>
    public bool custom { get; set; }
    public string? ownerId { get; set; }
}

public sealed class AvatarLevelModel
{
    /// <summary>The zone group.</summary>
    public string? guid { get; set; }
    public float xp { get; set; }
}

public sealed class TrackedEventModel
{
    public string? name { get; set; }
    public int value { get; set; }
}

public sealed class CurrencyModel
{
    public string? guid { get; set; }
    public float balance { get; set; }
}

public sealed class PlayerRoomModel
{
    public string? zoneId { get; set; }
}

/// <summary>What other players see of an avatar: its name.</summary>
public class AvatarPartialName
{
    [JsonProperty("_id")] public string? guid { get; set; }
    public string? name { get; set; }
    public bool online { get; set; }
}

/// <summary>And its look.</summary>
public class AvatarPartialVisual : AvatarPartialName
{
    public int skinTone { get; set; }
    [JsonConverter(typeof(StringEnumConverter))] public AvatarModel.Gender gender { get; set; }
    public InventoryWearableItemModel[]? wearable { get; set; }
}

/// <summary>And its passport.</summary>
public class AvatarPartialPassport : AvatarPartialVisual
{
    public CurrencyModel[]? currencies { get; set; }
    public AvatarLevelModel[]? levels { get; set; }
    public string[]? emoticons { get; set; }
}

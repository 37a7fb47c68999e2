using System.Globalization;
using System.Xml.Linq;

namespace Nuvra.Client.World;

/// <summary>Takes players into their own room of a city, sells them the first one, and larger ones in its place.</summary>
public class PlayerRoomStore : ManagerBase<PlayerRoomStore>
{
    public enum State
    {
        Uninitialized = 0,
        LoadingConfig = 1,
        Initializing = 2,
        Ready = 3,
        Error = 4,

        /// <summary>The question whether to buy a first room is open.</summary>
        BuyingRoom = 5,
    }

    /// <summary>A room that is for sale.</summary>
    /// <param name="name">Its zone.</param>
    /// <param name="price">Coins.</param>
    /// <param name="upgradeFrom">The room that it replaces; empty for a city's first one.</param>
    /// <param name="retainLayout">Furniture keeps its places when this room replaces the other.</param>
    /// <param name="zoneGroup">The city.</param>
    /// <param name="displayName">The name that players read.</param>
    public sealed record RoomStoreEntry(string name, int price, string upgradeFrom, bool retainLayout, string zoneGroup, string displayName);

    public delegate void RoomPurchased(string roomName);

    private const string COINS = "coins";

    private readonly Dictionary<string, RoomStoreEntry> m_entriesByKey = [];
    private readonly List<RoomStoreEntry> m_firstLevelEntries = [];
    private AssetRequest? m_configRequest;
    private State m_state;

    public static event RoomPurchased? OnRoomPurchased;

    private static AvatarModel record => Player.instance!.avatar!.data!;

    protected override void OnInit()
    {
        m_entriesByKey.Clear();
        m_firstLevelEntries.Clear();
        m_configRequest = PackageManager.instance!.GetAsset(DataPaths.Find("rooms"));
        m_state = State.LoadingConfig;
    }

    /// <summary>The next session reads the list anew.</summary>
    public void Teardown()
    {
        m_initialized = false;
        m_state = State.Uninitialized;
    }

    protected override void OnFrameStep()
    {
        if (m_state != State.LoadingConfig || !m_configRequest!.isComplete)
            return;
        if (XMLHelper.LoadFromTextAsset(m_configRequest.result as TextAsset)?.Root is { } list)
            ParseRoomList(list);
        else
            // Without it there is nothing for sale, but the way into the world is open.
            App.Log.Warning($"[PlayerRoomStore] Could not load the rooms: {m_configRequest.errorMessage}");
        m_state = State.Ready;
        SetReady();
    }

    private void ParseRoomList(XElement list)
    {
        foreach (var node in list.Elements("Room"))
        {
            var name = XMLHelper.GetAttributeString(node, "name", "")!;
            if (ZoneListManager.instance?.GetZone(name) is not { } zone)
            {
                App.Log.Warning($"[PlayerRoomStore] Undefined zone for specified room {name}");
                continue;
            }
            var entry = new RoomStoreEntry(
                name, XMLHelper.GetAttributeInt(node, "price"), XMLHelper.GetAttributeString(node, "upgradeFrom", "")!,
                XMLHelper.GetAttributeBool(node, "retainLayout"), zone.zoneGroup ?? "", zone.displayName ?? "");
            m_entriesByKey[name] = entry;
            if (entry.upgradeFrom.Length == 0)
                m_firstLevelEntries.Add(entry);
        }
    }

    // ---- What there is

    public RoomStoreEntry? GetRoomData(string? roomId) => roomId == null ? null : m_entriesByKey.GetValueOrDefault(roomId);

    /// <summary>The city of a room.</summary>
    public string GetRoomZoneGroup(string roomId) => GetRoomData(roomId)?.zoneGroup ?? "";

    /// <summary>Whether a room was upgraded, in one or more steps, from another.</summary>
    public bool AreRoomsDependant(string? parentRoom, string? childRoom)
    {
        // A list that leads in a circle has no more steps than rooms.
        var entry = GetRoomData(parentRoom);
        for (var steps = 0; entry is { upgradeFrom.Length: > 0 } && steps < m_entriesByKey.Count; steps++)
        {
            if (entry.upgradeFrom == childRoom)
                return true;
            entry = GetRoomData(entry.upgradeFrom);
        }
        return false;
    }

    // ---- Buying

    /// <summary>Enters the player's room in a city, or offers the city's first one.</summary>
    public void EnterRoomOrUnlockFirst(string zoneGroup, string? spawnPoint)
    {
        if (m_state != State.Ready)
            return;
        if (record.HasRoomInZoneGroup(zoneGroup))
            ChatManager.instance!.EnterPlayerRoom(record, zoneGroup, spawnPoint);
        else if (m_firstLevelEntries.Find(entry => entry.zoneGroup == zoneGroup) is { } first && Offer(first, "PLAYER_ROOM_STORE_CONFIRM_PURCHASE", spawnPoint))
            m_state = State.BuyingRoom;
    }

    /// <summary>Offers a larger room in place of the one that it grows from.</summary>
    public void UpgradePlayerRoom(string roomName, string? spawnPoint)
    {
        if (m_state != State.Ready || GetRoomData(roomName) is not { } room)
            return;
        if (record.HasRoom(room.upgradeFrom))
            Offer(room, "PLAYER_ROOM_STORE_CONFIRM_UPGRADE", spawnPoint);
        else
            PopupManager.Instance!.Show("ErrorNotificationPopup", null, "PLAYER_ROOM_STORE_MISSING_PREREQUISITES", false);
    }

    /// <summary>Asks whether to buy it; false if the player may not have it yet.</summary>
    private bool Offer(RoomStoreEntry room, string question, string? spawnPoint)
    {
        if (!MayHave(room, 0))
            return false;
        AnalyticsManager.Instance?.ReportEvent("player_room_purchase_started", new() { ["roomId"] = room.name });
        var name = room.displayName.Length > 0 ? HebrewInput.HebrewFix(room.displayName) : room.name;
        PopupManager.Instance!.Show(
            "OkCancelPopup", (canceled, _) => OnPurchaseConfirmation(room, spawnPoint, canceled),
            $"{question}|{name}|{room.price.ToString("n0", CultureInfo.InvariantCulture)}", false);
        return true;
    }

    private void OnPurchaseConfirmation(RoomStoreEntry room, string? spawnPoint, bool canceled)
    {
        // The session may have ended under the question.
        if (m_state == State.Uninitialized)
            return;
        m_state = State.Ready;
        if (canceled || !MayHave(room, room.price) || !UnlockPlayerRoom(room))
            return;
        if (room.upgradeFrom.Length > 0 && PlayerRoomManager.instance is { isEditable: true })
            ChatClient.instance?.SendMessage(new MessagePlayerRoomUpgraded());
        ChatManager.instance!.EnterPlayerRoom(record, room.zoneGroup, spawnPoint);
    }

    /// <summary>Otherwise the player is told what is missing.</summary>
    private bool MayHave(RoomStoreEntry room, int coins)
    {
        var missing = PrerequisitesValidator.Validate(ZoneListManager.instance?.GetZone(room.name)?.prerequisites, [new CurrencyModel { guid = COINS, balance = coins }]);
        if (!missing.valid)
            PrerequisitesValidator.DisplayError(this, missing);
        return missing.valid;
    }

    /// <summary>Takes the coins, and moves the player's belongings along.</summary>
    private static bool UnlockPlayerRoom(RoomStoreEntry room)
    {
        if (!record.HasCurrency(COINS, room.price))
            return false;
        if (room.upgradeFrom.Length > 0)
        {
            if (!record.HasRoom(room.upgradeFrom))
                return false;
            record.RemoveRoom(room.upgradeFrom);
            foreach (var entry in record.GetFurnitureInZone(room.upgradeFrom))
                (entry.placed, entry.room) = room.retainLayout ? (true, room.name) : (false, "");
        }
        record.SubtractCurrency(COINS, room.price);
        record.AddRoom(room.name);
        Player.instance!.Save();
        AnalyticsManager.Instance?.ReportEvent("player_room_purchased", new() { ["roomId"] = room.name });
        OnRoomPurchased?.Invoke(room.name);
        return true;
    }
}

using System.Numerics;
using Newtonsoft.Json;

namespace Nuvra.Client.World;

/// <summary>Puts the owner's furniture into a player's room, lets the owner rearrange it, and keeps guests up to date.</summary>
public class PlayerRoomManager : ManagerBase<PlayerRoomManager>
{
    public enum State
    {
        Inactive = 0,
        Loading = 1,
        Ready = 2,
        Editing = 3,

        /// <summary>A new piece is on its way.</summary>
        LoadingNew = 4,

        /// <summary>It is here and looks for its place.</summary>
        Adding = 5,

        /// <summary>The owner has changed the room in which this player is a guest.</summary>
        RefreshingUserData = 6,
    }

    public delegate void RoomItemAdded(InventoryRoomItemModel item);

    public delegate void RoomItemRemoved(InventoryRoomItemModel item);

    public delegate void RoomFurnitureChanged();

    private const int MAX_AVATAR_REQUESTS = 3;

    // What others own comes from their records, which nobody has to keep small or sensible.
    private const int MAX_GUEST_ITEMS = 200;
    private const float MAX_GUEST_DISTANCE = 50;

    /// <summary>What the editor shows of all furniture that waits. Reading that takes too long for when it opens.</summary>
    private static readonly string[] EDITOR_PACKAGES = ["avatar-icons", "ui_roomcustomization"];

    private readonly List<RoomItem> m_loadingItems = [];
    private readonly List<RoomItem> m_roomItems = [];
    private SceneObject m_container = null!;
    private State m_state;
    private AvatarModel? m_owner;
    private string m_zoneId = "";
    private string[] m_packages = [];
    private RoomItem? m_currentItem;
    private RoomItem? m_addedItem;
    private Vector3 m_cachedPosition;
    private Quaternion m_cachedRotation;

    /// <summary>Guests have to hear of something once the owner is done.</summary>
    private bool m_dirty;
    private int m_avatarRequests;

    /// <summary>The owner may have changed something since its record was asked for.</summary>
    private bool m_outdated;

    /// <summary>Where the piece is in which a guest has chosen to sit.</summary>
    private Vector3? m_seat;

    public static event RoomItemAdded? OnRoomItemAdded;
    public static event RoomItemRemoved? OnRoomItemRemoved;
    public static event RoomFurnitureChanged? OnRoomFurnitureChanged;

    /// <summary>All furniture of the room stands, and nobody moves it.</summary>
    public bool ready => m_state == State.Ready;

    /// <summary>The place is some player's room.</summary>
    public bool isInRoom => m_owner != null;

    /// <summary>It is one's own.</summary>
    public bool isEditable => m_owner != null && localRecord is { } own && m_owner.guid == own.guid;

    /// <summary>Avatar guid of its owner.</summary>
    public string? owner => m_owner?.guid;

    public bool isEditing => m_state is State.Editing or State.LoadingNew or State.Adding;

    public bool isAddingItem => m_state is State.LoadingNew or State.Adding;

    /// <summary>The piece that is being placed.</summary>
    public RoomItem? currentItem => m_currentItem;

    private static AvatarModel? localRecord => Player.instance?.avatar?.data;

    protected override void OnInit()
    {
        m_container = Stage.Create("RoomContainer", Object);
        SetState(State.Inactive);
        SetReady();
    }

    protected override void OnEnabled() => ChatClient.OnPlayerRoomModified += OnPlayerRoomModified;

    protected override void OnDisabled() => ChatClient.OnPlayerRoomModified -= OnPlayerRoomModified;

    private void SetState(State state)
    {
        App.Log.Info($"[PlayerRoomManager]{m_state} -> {state}");
        m_state = state;
        switch (state)
        {
            case State.Loading:
                m_avatarRequests = 0;
                SetCurrentItem(null, false);
                break;
            case State.Inactive or State.Editing:
                SetCurrentItem(null, false);
                break;
            case State.Ready when isEditable:
                Player.instance!.Save();
                break;
            case State.RefreshingUserData:
                m_avatarRequests++;
                AvatarAPI.GetAvatar(m_owner!.guid ?? "", OnGetAvatar);
                break;
        }
    }

    protected override void OnFrameStep()
    {
        switch (m_state)
        {
            case State.Loading:
                TakeLoadedItems();
                break;
            case State.Ready when m_outdated && isInRoom && !isEditable:
                m_outdated = false;
                m_avatarRequests = 0;
                SetState(State.RefreshingUserData);
                break;
            case State.Editing when m_currentItem == null && Stage.Interface.WorldWentDown:
                SelectItem();
                break;
            case State.LoadingNew when m_addedItem!.complete:
                TakeAddedItem();
                break;
        }
    }

    // ---- The room

    public void CreatePlayerRoom(AvatarModel host, string zoneId)
    {
        if (m_state != State.Inactive)
            DestroyPlayerRoom();
        (m_owner, m_zoneId) = (host, zoneId);
        if (isEditable)
        {
            m_packages = PackageManager.instance!.HoldInstead(m_packages, EDITOR_PACKAGES);
            Array.ForEach(EDITOR_PACKAGES, PackageManager.instance.PreloadPackage);
        }
        var entries = host.GetFurnitureInZone(zoneId);
        foreach (var entry in isEditable ? entries : entries.Where(IsSound).Take(MAX_GUEST_ITEMS))
            m_loadingItems.Add(RoomItem.Create(entry));
        App.Log.Info($"[PlayerRoomManager] Loading {m_loadingItems.Count} items in player room ( roomId={zoneId} )");
        SetState(State.Loading);
    }

    public void DestroyPlayerRoom()
    {
        foreach (var item in m_roomItems.Concat(m_loadingItems))
            item.Object.Destroy();
        m_roomItems.Clear();
        m_loadingItems.Clear();
        if (isEditing)
            StopEditing();
        m_packages = PackageManager.instance?.HoldInstead(m_packages, []) ?? [];
        m_owner = null;
        m_seat = null;
    }

    private static bool IsSound(InventoryRoomItemModel entry) => entry.transform.translate.ToVector3().Length() <= MAX_GUEST_DISTANCE;

    private void TakeLoadedItems()
    {
        for (var i = m_loadingItems.Count - 1; i >= 0; i--)
        {
            var item = m_loadingItems[i];
            if (!item.complete)
                continue;
            m_loadingItems.RemoveAt(i);
            if (item.error)
                item.Object.Destroy();
            else if (PrerequisitesValidator.Validate(item.data!.prerequisites, target: m_owner).valid)
            {
                App.Log.Info($"[PlayerRoomManager] Adding {item.item.guid}");
                CreateRoomItem(item);
            }
            else
                Refuse(item);
        }
        if (m_loadingItems.Count > 0)
            return;
        SetState(State.Ready);
        // Who is only arriving finds a place of its own.
        if (ChatManager.instance is { ready: true })
            StepAside();
    }

    private void CreateRoomItem(RoomItem item)
    {
        item.Object.SetParent(m_container);
        item.touchable = isEditing;
        m_roomItems.Add(item);
    }

    private void Refuse(RoomItem item)
    {
        App.Log.Info($"[PlayerRoomManager] Item invalid {item.item.guid}");
        App.Log.Info($"[PlayerRoomManager] Owner: {owner} me: {localRecord?.guid}");
        if (isEditable)
            UnPlaceInvalidItem(item);
        item.Object.Destroy();
    }

    /// <summary>It goes back to the store room; being ready saves that.</summary>
    private void UnPlaceInvalidItem(RoomItem item)
    {
        foreach (var entry in m_owner!.GetFurnitureInZone(m_zoneId))
        {
            App.Log.Info($"[PlayerRoomManager] Checking inventory item {entry.guid} against room item: {item.data!.name}");
            if (entry.guid != item.data.name)
                continue;
            App.Log.Info($"[PlayerRoomManager] Unplacing item {entry.guid}");
            entry.placed = false;
            return;
        }
    }

    // ---- Guests

    private void OnPlayerRoomModified(MessagePlayerRoomModified message) => Refresh();

    /// <summary>Brings a guest's room up to date, as soon as all that is known of it stands.</summary>
    public void Refresh() => m_outdated = true;

    private void OnGetAvatar(bool success, AvatarModel? record)
    {
        // The guest may have left for another place meanwhile.
        if (m_state != State.RefreshingUserData || m_owner == null)
            return;
        if (success && record!.guid == m_owner.guid)
            TakeRecord(record);
        else if (m_avatarRequests < MAX_AVATAR_REQUESTS)
            // Not inside this answer: without a connection the next one would come at once.
            Stage.Post(() =>
            {
                if (m_state == State.RefreshingUserData && m_owner != null)
                    SetState(State.RefreshingUserData);
            });
        else
            SetState(State.Ready);
    }

    private void TakeRecord(AvatarModel record)
    {
        if (DescribeFurniture(record) != DescribeFurniture(m_owner!))
        {
            var seat = Player.instance?.avatar is { } guest ? FindPieceAround(guest.Object.Position)?.Object.Position : null;
            CreatePlayerRoom(record, m_zoneId);
            m_seat = seat;
        }
        else
            SetState(State.Ready);
        if (!record.HasRoom(m_zoneId))
            ChatManager.instance?.FollowHost();
    }

    private string DescribeFurniture(AvatarModel host) => JsonConvert.SerializeObject(host.GetFurnitureInZone(m_zoneId));

    // ---- Editing

    public void StartEditing()
    {
        SetState(State.Editing);
        PlayerInput.instance?.DisableInput();
        AvatarManager.instance?.HideAvatars();
        m_roomItems.ForEach(static item => item.touchable = true);
    }

    public void StopEditing()
    {
        RevertCurrentAction();
        PlayerInput.instance?.EnableInput();
        AvatarManager.instance?.ShowAvatars();
        m_roomItems.ForEach(static item => item.touchable = false);
        StepAside();
        if (m_dirty)
        {
            m_dirty = false;
            ChatClient.instance?.SendMessage(new MessagePlayerRoomModified());
            OnRoomFurnitureChanged?.Invoke();
        }
        SetState(State.Ready);
    }

    /// <summary>New pieces begin where the owner stands, who sees no guests meanwhile, and many are left where somebody is.</summary>
    private void StepAside()
    {
        if (Player.instance?.avatar is { isFree: true, Object.Position: var feet } avatar && FindPieceAround(feet) is { } piece && piece.Object.Position != m_seat)
            avatar.MoveTo(FreePlace.Find(feet, FreePlace.CLEAR, piece.FindPlacesBeside(feet)));
    }

    /// <summary>What stands and hangs in the room.</summary>
    public IEnumerable<SceneObject> furniture => m_roomItems.Select(static item => item.Object);

    /// <summary>The piece in whose midst one would stand there.</summary>
    public RoomItem? FindPieceAround(Vector3 feet) => m_roomItems.Find(item => item.Surrounds(feet));

    /// <summary>Brings a piece from the store room.</summary>
    public void AddItemToRoom(InventoryRoomItemModel entry)
    {
        if (!isEditing)
            return;
        RevertCurrentAction();
        m_addedItem = RoomItem.Create(entry);
        m_addedItem.SetInitialPosition(Player.instance!.avatar!.Object.Position);
        OnRoomItemAdded?.Invoke(entry);
        SetState(State.LoadingNew);
    }

    private void TakeAddedItem()
    {
        var item = m_addedItem!;
        if (item.error || !PrerequisitesValidator.Validate(item.data!.prerequisites).valid)
        {
            RevertCurrentAction();
            return;
        }
        m_addedItem = null;
        CreateRoomItem(item);
        SetCurrentItem(item, immediate: true);
        SetState(State.Adding);
    }

    /// <summary>Leaves the piece where it is, if it may stay there.</summary>
    public void ConfirmAction()
    {
        if (m_state is not (State.Editing or State.Adding) || m_currentItem is not { validPosition: true } placed)
            return;
        if (m_state == State.Adding)
            (placed.item.placed, placed.item.room) = (true, m_zoneId);
        placed.item.transform = placed.Object.ToTransformModel();
        Player.instance!.Save();
        m_dirty = true;
        SetState(State.Editing);
    }

    /// <summary>Puts the piece away, wherever it came from.</summary>
    public void CancelAction()
    {
        if (m_state == State.Editing)
            RemoveSelectedItem();
        else if (m_state == State.Adding)
            RevertCurrentAction();
    }

    public void RemoveSelectedItem()
    {
        if (m_state != State.Editing || m_currentItem is not { } selected)
            return;
        (selected.item.placed, selected.item.room) = (false, "");
        selected.item.transform.translate = Vector3.Zero.ToVector3Model();
        selected.item.transform.rotatet = Vector3.Zero.ToVector3Model();
        RemoveItemFromRoom(selected);
        SetCurrentItem(null, false);
        Player.instance!.Save();
    }

    public void RotateSelectionCW() => m_currentItem?.RotateCW();

    public void RotateSelectionCCW() => m_currentItem?.RotateCCW();

    private void RevertCurrentAction()
    {
        if (isAddingItem)
        {
            var added = m_addedItem ?? m_currentItem;
            m_addedItem = null;
            if (added != null)
                RemoveItemFromRoom(added);
            SetState(State.Editing);
        }
        else if (m_state == State.Editing && m_currentItem is { } selected)
        {
            (selected.Object.Position, selected.Object.Rotation) = (m_cachedPosition, m_cachedRotation);
            SetCurrentItem(null, false);
        }
    }

    private void RemoveItemFromRoom(RoomItem item)
    {
        m_loadingItems.Remove(item);
        m_roomItems.Remove(item);
        item.Object.Destroy();
        OnRoomItemRemoved?.Invoke(item.item);
    }

    private void SelectItem()
    {
        if (Stage.Cameras.Main is not { } camera
            || !Stage.Physics.Raycast(camera.RayThrough(Stage.Input.Pointer), out var hit, layers: Layers.Mask(Layers.RoomItem))
            || hit.Collider.Object.GetAbove<RoomItem>() is not { } item)
            return;
        (m_cachedPosition, m_cachedRotation) = (item.Object.Position, item.Object.Rotation);
        SetCurrentItem(item, false);
    }

    private void SetCurrentItem(RoomItem? item, bool immediate)
    {
        if (item == m_currentItem)
            return;
        if (m_currentItem.Exists())
            m_currentItem.StopEditing();
        m_currentItem = item;
        item?.StartEditing(immediate);
    }
}

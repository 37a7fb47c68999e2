using System.Numerics;

namespace Nuvra.Client.Avatar;

/// <summary>
/// Keeps the avatars of the others in the room, lets them do what their players do, and makes the player's own.
/// </summary>
public class AvatarManager : ManagerBase<AvatarManager>
{
    public enum State
    {
        Inactive = 0,
        Active = 1,
        GradualAvatarCreation = 2,
    }

    /// <summary>The last state of somebody that came before the avatar did, and what was done after it.</summary>
    private sealed class News
    {
        /// <summary>When the player came.</summary>
        public bool WasHere { get; init; }

        public MessageAvatarSyncState? State { get; set; }
        public AvatarMessage? Deed { get; set; }

        /// <summary>What was put on or off since: the look may be older.</summary>
        public List<MessageAvatarEquip> Clothes { get; } = [];
    }

    public sealed record CachedAvatar(AvatarModel data, DateTime timeCached);

    private const int DEFAULT_AVATAR_LOAD_BATCH_SIZE = 10;

    /// <summary>The server tells no more looks at once.</summary>
    private const int MOST_LOOKS = 50;

    /// <summary>An avatar that does not become ready for so long holds nobody up any more.</summary>
    private const float LONGEST_BATCH = 10;

    private readonly Dictionary<string, PlayerAvatar> m_avatars = [];
    private readonly Dictionary<string, CachedAvatar> m_cachedAvatars = [];

    /// <summary>Who is in the room.</summary>
    private readonly Dictionary<string, News> m_users = [];

    private readonly List<AvatarPartialVisual> m_avatarsToCreate = [];
    private readonly List<AvatarPartialVisual> m_batchAvatarsToCreate = [];
    private SceneObject m_container = null!;
    private PlayerAvatar? m_playerAvatar;
    private State m_state;
    private int m_avatarCreationBatchSize = DEFAULT_AVATAR_LOAD_BATCH_SIZE;
    private float m_batchTime;
    private bool m_visible;

    /// <summary>Where looks wait while they are built.</summary>
    public SceneObject visualContainer { get; private set; } = null!;

    public bool active => m_state == State.Active;
    public int count => m_avatars.Count;

    /// <summary>All but the player's own.</summary>
    public Dictionary<string, PlayerAvatar>.ValueCollection others => m_avatars.Values;

    /// <summary>Whole records of others, as they were fetched.</summary>
    public IReadOnlyDictionary<string, CachedAvatar> cachedAvatars => m_cachedAvatars;

    /// <summary>All who were in the room before have said where they are, which they do long before their figures are dressed.</summary>
    public bool knowsAllPlaces => m_users.Values.All(static news => news.State != null || !news.WasHere);

    private static string? localGuid => Player.instance?.avatar?.guid;

    protected override void OnInit()
    {
        m_container = Stage.Create("Avatars", Object);
        // Also while the avatars of the room rest, others are dressed: those of screens.
        visualContainer = Stage.Create("InitVisuals", Object.Parent);
        // Nobody sees a figure before it is dressed.
        visualContainer.Position = new(0, -1000, 0);
        var size = Config.Instance?.GetValue("avatar_load_batch_size", 0) ?? 0;
        m_avatarCreationBatchSize = size > 0 ? size : DEFAULT_AVATAR_LOAD_BATCH_SIZE;
        ShowAvatars();
        SetReady();
    }

    protected override void OnEnabled()
    {
        ChatClient.OnRoomJoined += OnRoomJoined;
        ChatClient.OnRoomLeft += OnRoomLeft;
        ChatClient.OnUserJoined += OnUserJoined;
        ChatClient.OnUserLeft += OnUserLeft;
        ChatClient.OnAvatarMove += OnAvatarMove;
        ChatClient.OnAvatarStop += OnAvatarStop;
        ChatClient.OnAvatarEmote += OnAvatarEmote;
        ChatClient.OnAvatarChat += OnAvatarChat;
        ChatClient.OnAvatarEmoticon += OnAvatarEmoticon;
        ChatClient.OnAvatarBuffed += OnAvatarBuffed;
        ChatClient.OnAvatarEquip += OnAvatarEquip;
        ChatClient.OnAvatarSyncState += OnAvatarSyncState;
    }

    protected override void OnDisabled()
    {
        ChatClient.OnRoomJoined -= OnRoomJoined;
        ChatClient.OnRoomLeft -= OnRoomLeft;
        ChatClient.OnUserJoined -= OnUserJoined;
        ChatClient.OnUserLeft -= OnUserLeft;
        ChatClient.OnAvatarMove -= OnAvatarMove;
        ChatClient.OnAvatarStop -= OnAvatarStop;
        ChatClient.OnAvatarEmote -= OnAvatarEmote;
        ChatClient.OnAvatarChat -= OnAvatarChat;
        ChatClient.OnAvatarEmoticon -= OnAvatarEmoticon;
        ChatClient.OnAvatarBuffed -= OnAvatarBuffed;
        ChatClient.OnAvatarEquip -= OnAvatarEquip;
        ChatClient.OnAvatarSyncState -= OnAvatarSyncState;
    }

    public void Enable() => Object.Active = true;

    public void Disable() => Object.Active = false;

    // ---- Avatars

    /// <summary>Where the others are or will be soon, as far as they have said so.</summary>
    /// <param name="beforeMe">Only of those who were in the room when the player came.</param>
    public IEnumerable<Vector3> FindPlaces(bool beforeMe) =>
        from user in m_users
        where user.Value.State != null && (user.Value.WasHere || !beforeMe)
        select m_avatars.GetValueOrDefault(user.Key) is { ready: true } avatar ? avatar.destination : user.Value.State!.pos;

    /// <summary>Makes the player's own.</summary>
    public PlayerAvatar GetUserPlayerAvatar(string guid) => m_playerAvatar = CreateAvatar(guid, emitMessages: true, hideUntilSynced: false, null);

    private PlayerAvatar CreateAvatar(string guid, bool emitMessages, bool hideUntilSynced, AvatarPartialVisual? visualData)
    {
        var avatar = Stage.Create("Avatar", m_container).Add<PlayerAvatar>();
        if (visualData != null)
            avatar.SetVisualData(visualData);
        avatar.SetEmitMessages(emitMessages);
        avatar.Init(hideUntilSynced);
        avatar.guid = guid;
        return avatar;
    }

    /// <summary>Whoever left before the look came is not made any more.</summary>
    private void AddAvatar(AvatarPartialVisual visual)
    {
        if (visual.guid is not { } guid || !m_users.TryGetValue(guid, out var news) || m_avatars.ContainsKey(guid))
            return;
        var avatar = m_avatars[guid] = CreateAvatar(guid, emitMessages: false, hideUntilSynced: true, visual);
        if (m_visible)
            avatar.Show();
        else
            avatar.Hide();
        foreach (var change in news.Clothes)
            Dress(avatar, change);
        if (news.State != null)
            avatar.SyncState(news.State);
        if (news.Deed != null)
            avatar.Do(news.Deed);
    }

    public void RemoveAvatar(string guid)
    {
        m_users.Remove(guid);
        if (m_avatars.Remove(guid, out var avatar))
            avatar.Object.Destroy();
    }

    public void ShowAvatars() => SetVisible(true);

    public void HideAvatars() => SetVisible(false);

    private void SetVisible(bool isVisible)
    {
        m_visible = isVisible;
        foreach (var avatar in m_playerAvatar.Exists() ? m_avatars.Values.Append(m_playerAvatar) : m_avatars.Values)
            if (isVisible)
                avatar.Show();
            else
                avatar.Hide();
    }

    /// <summary>Removes everybody else, and whoever was still to come.</summary>
    public void Teardown()
    {
        foreach (var avatar in m_avatars.Values)
            avatar.Object.Destroy();
        m_avatars.Clear();
        m_avatarsToCreate.Clear();
        m_batchAvatarsToCreate.Clear();
        m_users.Clear();
        m_state = State.Inactive;
    }

    public void CacheAvatar(AvatarModel record) => m_cachedAvatars[record.guid ?? ""] = new CachedAvatar(record, App.Clock.UtcNow);

    // ---- A room's avatars, some at a time

    private void AddUsers(string[] guids, bool wereHere)
    {
        foreach (var guid in guids)
            if (guid != localGuid)
                m_users.TryAdd(guid, new News { WasHere = wereHere });
        foreach (var some in guids.Chunk(MOST_LOOKS))
            AvatarAPI.GetAvatarVisuals(some, OnAvatarsReceieved);
    }

    private void OnAvatarsReceieved(bool success, AvatarPartialVisual[]? visuals)
    {
        if (!success || m_state == State.Inactive)
            return;
        m_avatarsToCreate.AddRange(visuals!);
        if (m_state != State.GradualAvatarCreation)
            BeginBatch();
    }

    private void BeginBatch()
    {
        m_state = State.GradualAvatarCreation;
        m_batchTime = 0;
        m_batchAvatarsToCreate.Clear();
        m_batchAvatarsToCreate.AddRange(m_avatarsToCreate.Take(m_avatarCreationBatchSize));
        m_avatarsToCreate.RemoveRange(0, m_batchAvatarsToCreate.Count);
        foreach (var visual in m_batchAvatarsToCreate)
            AddAvatar(visual);
    }

    protected override void OnFrameStep()
    {
        if (m_state != State.GradualAvatarCreation)
            return;
        m_batchTime += App.Clock.Delta;
        if (m_batchTime < LONGEST_BATCH && m_batchAvatarsToCreate.Exists(visual => m_avatars.GetValueOrDefault(visual.guid ?? "") is { ready: false }))
            return;
        if (m_avatarsToCreate.Count > 0)
            BeginBatch();
        else
            m_state = State.Active;
    }

    // ---- What the room tells

    private void OnRoomJoined(MessageRoomJoined message)
    {
        Teardown();
        m_state = State.Active;
        AddUsers([.. message.existingUsers ?? []], wereHere: true);
    }

    private void OnRoomLeft(MessageRoomLeft message) => Teardown();

    private void OnUserJoined(MessageUserJoined message)
    {
        if (message.userId is { } guid && guid != localGuid)
            AddUsers([guid], wereHere: false);
    }

    private void OnUserLeft(MessageUserLeft message) => RemoveAvatar(message.userId ?? "");

    private PlayerAvatar? Find(AvatarMessage message) => m_avatars.GetValueOrDefault(message.avatarId ?? "");

    private void OnAvatarMove(MessageAvatarMove message) => OnAvatarDeed(message);

    private void OnAvatarStop(MessageAvatarStop message) => OnAvatarDeed(message);

    private void OnAvatarEmote(MessageAvatarEmote message) => OnAvatarDeed(message);

    private void OnAvatarDeed(AvatarMessage message)
    {
        if (Find(message) is { } avatar)
            avatar.Do(message);
        else if (m_users.TryGetValue(message.avatarId ?? "", out var news))
            news.Deed = message;
    }

    private void OnAvatarChat(MessageAvatarChat message) => Find(message)?.Speak(message.text ?? "");

    private void OnAvatarEmoticon(MessageAvatarEmoticon message) => Find(message)?.PlayEmoticon(message.emoticon ?? "");

    private void OnAvatarBuffed(MessageAvatarBuff message)
    {
        if (Find(message) is { } avatar)
            avatar.SetBuffInidicator(message.buffType, message.isEnabled);
        else if (m_users.GetValueOrDefault(message.avatarId ?? "")?.State is { } news)
            (news.cachedBuffStates ??= [])[message.buffType] = message.isEnabled;
    }

    private void OnAvatarEquip(MessageAvatarEquip message)
    {
        if (Find(message) is { } avatar)
            Dress(avatar, message);
        else if (m_users.TryGetValue(message.avatarId ?? "", out var news))
            news.Clothes.Add(message);
    }

    private static void Dress(PlayerAvatar avatar, MessageAvatarEquip change)
    {
        if (change.state)
            avatar.EquipItem(change.guid ?? "", change.ownerId);
        else
            avatar.UnequipItem(change.guid ?? "");
    }

    private void OnAvatarSyncState(MessageAvatarSyncState message)
    {
        if (m_users.TryGetValue(message.avatarId ?? "", out var news))
            (news.State, news.Deed) = (message, null);
        Find(message)?.SyncState(message);
    }
}

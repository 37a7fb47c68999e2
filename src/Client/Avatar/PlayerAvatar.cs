using System.Numerics;
using BuffType = Nuvra.Client.Economy.BuffsManager.BuffData.BuffType;

namespace Nuvra.Client.Avatar;

/// <summary>
/// An avatar in a zone: the player's own, which tells the others what it does, or somebody else's, which does what it is
/// told.
/// </summary>
public class PlayerAvatar : Component
{
    public enum State
    {
        Inactive = 0,
        Initializing = 1,
        Idle = 2,
        SpecialAnimation = 3,
        AwaitingPath = 4,
        Moving = 5,
        Emoting = 6,
        RotatingTowardsCamera = 7,
    }

    public enum EntityType
    {
        Local = 0,
        Remote = 1,
        Any = 2,
    }

    public delegate void AvatarEvent(PlayerAvatar avatar, string text);

    public const string LOCAL_PLAYER_TAG = "LocalPlayer";
    public const string REMOTE_PLAYER_TAG = "RemotePlayer";
    private const float PLAY_IDLE_ANIMATION_TIME = 3;
    private const int MAXIMUM_AVATAR_REQUESTS = 3;

    private readonly Dictionary<BuffType, bool> m_cachedBuffStates = [];
    private AvatarVisual m_visual = null!;
    private AvatarAnimation m_animation = null!;
    private AvatarWalk m_walk = null!;
    private PlayerAvatarEffect m_effect = null!;
    private MatchmakingSign m_matchmaking = null!;
    private ChatBubble? m_chatBubble;
    private InteractiveObject? m_interactTarget;
    private MessageAvatarSyncState? m_cachedSyncMessage;

    /// <summary>The last thing that another player's avatar did while it was still being built here.</summary>
    private AvatarMessage? m_heldDeed;
    private string m_guid = "";
    private string m_currentEmote = "";
    private bool m_visible;
    private bool m_synced;
    private int m_requestCounter;
    private float m_timer;
    private State m_state;

    public static event AvatarEvent? OnAvatarPlayedEmote;
    public static event AvatarEvent? OnAvatarUsedEmoticon;
    public static event AvatarEvent? OnAvatarItemEquipped;
    public static event AvatarEvent? OnAvatarChatSpoken;

    /// <summary>The whole record, which only the player's own avatar has.</summary>
    public AvatarModel? data { get; private set; }

    /// <summary>The short one of somebody else.</summary>
    public AvatarPartialVisual? visualData { get; private set; }

    public AvatarVisual visual => m_visual;
    public AvatarAnimation anim => m_animation;

    /// <summary>It is the player's own.</summary>
    public bool emitMessages { get; private set; }

    /// <summary>It shows only once it is known where it stands.</summary>
    public bool hideUntilSynced { get; private set; }

    public int matchmakingSessionId { get; private set; }
    public string specialAnimationClip { get; private set; } = "";
    public string activityId { get; private set; } = "";
    public IReadOnlyDictionary<BuffType, bool> cachedBuffStates => m_cachedBuffStates;

    public bool ready => m_state > State.Initializing && m_visual.ready;
    public string avatarName => data?.name ?? visualData?.name ?? "";
    public EntityType entityType => Object.Tag == LOCAL_PLAYER_TAG ? EntityType.Local : EntityType.Remote;

    public string guid
    {
        get => m_guid;
        set
        {
            m_guid = value;
            Object.Name = $"Avatar:{value}";
            SetState(State.Initializing);
        }
    }

    private InventoryWearableItemModel[] wearables => data?.inventory.wearable ?? visualData?.wearable ?? [];

    // ---- Life

    protected override void OnCreated()
    {
        SetEmitMessages(false);
        m_walk = new AvatarWalk(this);
        var body = Object.Add<CapsuleCollider>();
        (body.Center, body.Radius, body.Height) = (new Vector3(0, 0.5f, 0), 0.5f, 2);
        m_effect = Object.Add<PlayerAvatarEffect>();
        m_matchmaking = new MatchmakingSign(this);
        CreateVisual();
    }

    private void CreateVisual()
    {
        var look = Stage.Create("Visual", AvatarManager.instance!.visualContainer);
        m_visual = look.Add<AvatarVisual>();
        m_animation = look.Add<AvatarAnimation>();
    }

    protected override void OnDestroyed() => m_visual.Object.Destroy();

    public void SetVisualData(AvatarPartialVisual look) => visualData = look;

    public void SetEmitMessages(bool isOwn)
    {
        emitMessages = isOwn;
        Object.Tag = isOwn ? LOCAL_PLAYER_TAG : REMOTE_PLAYER_TAG;
        Object.Layer = Layers.Avatar;
        if (isOwn)
            Object.Add<OwnRing>();
    }

    public void Init(bool hidesUntilSynced)
    {
        hideUntilSynced = hidesUntilSynced;
        if (hideUntilSynced)
        {
            Hide();
            m_visible = true;
        }
        m_animation.Init();
    }

    private void OnAvatarReceived(bool success, AvatarModel? record)
    {
        if (Gone)
            return;
        if (success)
        {
            data = record;
            ShowNameTag();
            m_visual.InitializeVisual(record!);
            DailyBonusManager.instance?.UpdateData();
            return;
        }
        App.Log.Warning($"[Avatar] Could not retrieve avatar data for avatar `{guid}`");
        if (m_requestCounter < MAXIMUM_AVATAR_REQUESTS)
            // Without a connection the answer comes at once, so the next try must wait for another frame.
            Stage.Post(() => SetState(State.Initializing));
        else
            PopupManager.Instance?.ShowDisconnectPopup("[Avatar] The player's own record cannot be had");
    }

    // ---- States

    private void SetState(State state)
    {
        var before = m_state;
        // Of a whole crowd it would drown everything else.
        if (emitMessages)
            App.Log.Info($"[Avatar] `{data?.name ?? "Unknown"}` ( State: {before} -> {state})");
        m_state = state;
        m_timer = 0;
        switch (state)
        {
            case State.Initializing:
                m_matchmaking.Load();
                if (visualData == null)
                {
                    m_requestCounter++;
                    AvatarAPI.GetAvatar(guid, OnAvatarReceived);
                    break;
                }
                ShowNameTag();
                m_visual.InitializePartialVisual(visualData);
                break;
            case State.Idle:
                Rest(before);
                break;
            case State.SpecialAnimation:
                m_animation.PlayEmote(specialAnimationClip, true);
                break;
            case State.Moving:
                m_animation.PlayMove();
                if (!ShouldEmitMessage())
                    break;
                InputIndicator.instance?.ShowValid(m_walk.end);
                Send(new MessageAvatarMove { pos = Object.Position, rot = Object.Rotation, target = m_walk.target });
                break;
            case State.Emoting when m_currentEmote.Length == 0:
                App.Log.Warning("[Avatar] There is no emote to play.");
                break;
            case State.Emoting:
                if (emitMessages)
                    AnalyticsManager.Instance?.ReportEvent("emote_played", new() { ["emote"] = m_currentEmote });
                m_animation.PlayEmote(m_currentEmote, true);
                if (ShouldEmitMessage())
                    Send(new MessageAvatarEmote { emoteId = m_currentEmote });
                break;
            case State.RotatingTowardsCamera when ShouldEmitMessage():
                Send(new MessageAvatarIdleRotate { pos = Object.Position, rot = Object.Rotation });
                break;
        }
    }

    private void Rest(State before)
    {
        if (m_cachedBuffStates.Count == 0)
            foreach (var (type, indicator) in m_visual.buffIndicators)
                m_cachedBuffStates[type] = indicator.Active = false;
        if (before == State.Initializing && m_cachedSyncMessage is { } held)
        {
            m_cachedSyncMessage = null;
            m_animation.PlayIdle(false);
            SyncState(held);
        }
        else if (before != State.Idle)
        {
            m_animation.PlayIdle(true);
            if (emitMessages)
                InputIndicator.instance?.Hide();
        }
        if (m_heldDeed is { } deed)
        {
            m_heldDeed = null;
            Do(deed);
        }
    }

    protected override void OnFrameStep()
    {
        m_timer += App.Clock.Delta;
        if (!m_visual.Exists())
            TakeBack();
        if (m_visual.ready)
            m_animation.isInCar = m_visual.IsCarEquipped;
        if (m_effect.resync && m_state >= State.Idle)
        {
            m_effect.resync = false;
            SyncState();
        }
        switch (m_state)
        {
            case State.Initializing when m_visual.ready && !m_matchmaking.isLoading:
                m_visual.Object.SetParent(Object, Keep.Nothing);
                SetState(State.Idle);
                break;
            case State.Idle when m_timer > PLAY_IDLE_ANIMATION_TIME && !m_walk.isFacingCamera:
                SetState(State.RotatingTowardsCamera);
                break;
            case State.SpecialAnimation when m_timer < PLAY_IDLE_ANIMATION_TIME:
                RotateTowardsCamera();
                break;
            case State.AwaitingPath when !m_walk.isSearching:
                Follow();
                break;
            case State.Moving:
                if (m_interactTarget.Exists() && DoInteraction(m_interactTarget))
                {
                    Stop();
                    return;
                }
                if (!m_walk.Step())
                    SetState(State.Idle);
                break;
            case State.Emoting:
                RotateTowardsCamera();
                if (!m_animation.isPlaying)
                    SetState(State.Idle);
                break;
            case State.RotatingTowardsCamera:
                RotateTowardsCamera();
                if (m_walk.isFacingCamera)
                    Stop();
                break;
        }
        if (m_visual.ready && ShouldEmitMessage())
            CheckBuffs();
    }

    private void CheckBuffs()
    {
        if (BuffsManager.instance?.activeBuffsByType is not { } buffs)
            return;
        foreach (var (type, buff) in buffs)
        {
            var isActive = buff != null;
            if (isActive != m_cachedBuffStates.GetValueOrDefault(type))
                Send(new MessageAvatarBuff { avatarId = data?.guid, buffType = type, isEnabled = isActive });
            SetBuffInidicator(type, isActive);
            m_cachedBuffStates[type] = isActive;
        }
    }

    // ---- Walking

    public void MoveTo(Vector3 position)
    {
        m_interactTarget = null;
        m_walk.Search(position);
        if (m_walk.isSearching)
            SetState(State.AwaitingPath);
        else
            Follow();
    }

    /// <summary>For another player's avatar: it begins where that player saw it.</summary>
    public void MoveTo(Vector3 currentPosition, Quaternion currentRotation, Vector3 targetPosition)
    {
        if (m_state <= State.Initializing)
            return;
        Place(currentPosition, currentRotation);
        MoveTo(targetPosition);
    }

    private void Follow()
    {
        if (m_walk.isFound)
        {
            SetState(State.Moving);
            return;
        }
        if (ShouldEmitMessage())
            InputIndicator.instance?.ShowInvalid(m_walk.target);
        m_walk.Forget();
        SetState(State.Idle);
    }

    public void Stop()
    {
        SetState(State.Idle);
        if (!ShouldEmitMessage())
            return;
        InputIndicator.instance?.Hide();
        Send(new MessageAvatarStop { pos = Object.Position, rot = Object.Rotation });
    }

    public void Stop(Vector3 currentPosition, Quaternion currentRotation)
    {
        if (m_state <= State.Initializing)
            return;
        Place(currentPosition, currentRotation);
        SetState(State.Idle);
    }

    public void RotateTowardsCamera() => m_walk.TurnTo(Quaternion.Identity);

    private void Place(Vector3 position, Quaternion rotation)
    {
        Object.Position = position;
        Object.Rotation = rotation;
    }

    // ---- Using things

    /// <summary>Uses something, after walking there if it is out of reach.</summary>
    public void Interact(InteractiveObject target)
    {
        if (DoInteraction(target))
            return;
        MoveTo(target.GetInteractionPoint());
        m_interactTarget = target;
    }

    public bool DoInteraction(InteractiveObject target)
    {
        if (Vector3.Distance(Object.Position, target.GetInteractionPoint()) > target.interactionRadius)
            return false;
        target.Interact();
        return true;
    }

    // ---- Expressing oneself

    public void Emote(string emote)
    {
        if (m_visual.hidden)
            return;
        if (ShouldEmitMessage())
            InputIndicator.instance?.Hide();
        if (m_visual.isAnimatedItemClip(emote))
        {
            PlayAnimatedItem();
            return;
        }
        m_currentEmote = emote;
        OnAvatarPlayedEmote?.Invoke(this, emote);
        SetState(State.Emoting);
    }

    public void PlayAnimatedItem()
    {
        if (m_visual.animatedItem is not { } item || m_animation.isInCar)
            return;
        m_visual.PlayAnimatedItem();
        m_currentEmote = item.avatarClip ?? "";
        SetState(State.Emoting);
    }

    public void Speak(string text)
    {
        if (m_state <= State.Initializing)
            return;
        ShowBubble(text);
        if (!ShouldEmitMessage())
            return;
        Send(new MessageAvatarChat { text = text });
        AnalyticsManager.Instance?.ReportEvent("chat_text_sent", []);
        OnAvatarChatSpoken?.Invoke(this, text);
    }

    public void PlayEmoticon(string emoticonName)
    {
        if (m_state <= State.Initializing || m_visual.hidden)
            return;
        EmoticonManager.instance?.ShowEmoticon(Object, emoticonName);
        if (!ShouldEmitMessage())
            return;
        OnAvatarUsedEmoticon?.Invoke(this, emoticonName);
        Send(new MessageAvatarEmoticon { emoticon = emoticonName });
        AnalyticsManager.Instance?.ReportEvent("chat_emoticon_sent", new()
        {
            ["emoticon"] = emoticonName, ["emoticonRarity"] = EmoticonManager.instance?.GetEmoticon(emoticonName)?.rarity.ToString() ?? "",
        });
    }

    public void StartBrowsingCatalog() => StartSpecialAnimation("Browsing");

    public void StartMatchmakingMultiplayer(int sessionId, string activity)
    {
        (matchmakingSessionId, activityId) = (sessionId, activity);
        m_matchmaking.ShowIcon(activity);
        StartSpecialAnimation("Matchmaking");
        if (!ShouldEmitMessage())
            m_matchmaking.LetJoin(sessionId);
    }

    public void StartPlayingMultiplayer() => StartSpecialAnimation("Multiplayer");

    public void StartPlayingWingsAnimation() => StartSpecialAnimation("Wings");

    private void StartSpecialAnimation(string clip)
    {
        m_matchmaking.ClearMatchmakingTarget();
        specialAnimationClip = clip;
        SetState(State.SpecialAnimation);
        SyncState();
    }

    public void StopSpecialAnimation()
    {
        m_matchmaking.HideIcon();
        m_matchmaking.ClearMatchmakingTarget();
        SetState(State.Idle);
        SyncState();
    }

    // ---- Dressing

    public void EquipItem(ItemModel item)
    {
        if (item is CustomWearableItemModel custom)
            EquipItem(custom.guid, custom.ownerId);
        else if (item is WearableItemModel)
            EquipItem(item.name, null);
    }

    public void UnequipItem(ItemModel item)
    {
        if (item is not WearableItemModel)
            return;
        App.Log.Info($"[PlayerAvatar] Unequpping {item.name}");
        UnequipItem(item is CustomWearableItemModel ? item.guid : item.name);
    }

    public void EquipItem(string itemId, string? ownerId)
    {
        var isCustom = !string.IsNullOrEmpty(ownerId);
        if (DoesPlayerHaveItme(itemId, ownerId, wearables))
        {
            if (Array.Find(wearables, entry => IsSame(entry, itemId, ownerId) && !entry.equipped) is not { } owned)
                return;
            owned.equipped = true;
            OnAvatarItemEquipped?.Invoke(this, itemId);
            if (ShouldEmitMessage())
                Send(new MessageAvatarEquip { guid = itemId, state = true, custom = isCustom, ownerId = ownerId });
        }
        if (isCustom)
            m_visual.AttachCustomItem(itemId, ownerId!);
        else
            m_visual.AttachItem(itemId);
    }

    public void UnequipItem(string itemId)
    {
        // Also what is only tried on, and what others bought after they came: the record here does not know it.
        m_visual.RemoveItem(itemId);
        if (Array.Find(wearables, entry => entry.guid == itemId && entry.equipped) is not { } worn)
            return;
        worn.equipped = false;
        if (ShouldEmitMessage())
            Send(new MessageAvatarEquip { guid = itemId, state = false });
    }

    public static bool DoesPlayerHaveItme(string itemId, string? ownerId, InventoryWearableItemModel[] wearable) =>
        Array.Exists(wearable, entry => IsSame(entry, itemId, ownerId));

    private static bool IsSame(InventoryWearableItemModel entry, string itemId, string? ownerId) =>
        entry.guid == itemId && (string.IsNullOrEmpty(ownerId) || entry.custom && entry.ownerId == ownerId);

    // ---- Others

    public bool ShouldEmitMessage() => emitMessages && ChatClient.instance is { joined: true };

    private static void Send(ChatMessage message) => ChatClient.instance!.SendMessage(message);

    /// <summary>Tells the others all that they must know.</summary>
    public void SyncState()
    {
        if (!ShouldEmitMessage())
            return;
        Send(new MessageAvatarSyncState
        {
            pos = Object.Position, rot = Object.Rotation, special = m_state == State.SpecialAnimation, clip = specialAnimationClip, session = matchmakingSessionId,
            effect = m_effect.effect, activityId = activityId, cachedBuffStates = new(m_cachedBuffStates),
        });
        m_synced = true;
    }

    /// <summary>Tells a newcomer, who knows only where this avatar stands, that it walks or dances.</summary>
    public void RepeatDeed()
    {
        if (!ShouldEmitMessage())
            return;
        if (m_state == State.Moving)
            Send(new MessageAvatarMove { pos = Object.Position, rot = Object.Rotation, target = m_walk.target });
        else if (m_state == State.Emoting)
            Send(new MessageAvatarEmote { emoteId = m_currentEmote });
    }

    /// <summary>Lets another player's avatar walk, stop or express itself as it does there.</summary>
    public void Do(AvatarMessage deed)
    {
        if (m_state <= State.Initializing)
        {
            m_heldDeed = deed;
            return;
        }
        switch (deed)
        {
            case MessageAvatarMove move:
                MoveTo(move.pos, move.rot, move.target);
                break;
            case MessageAvatarStop stop:
                Stop(stop.pos, stop.rot);
                break;
            // It is told again for newcomers.
            case MessageAvatarEmote emote when m_state != State.Emoting || emote.emoteId != m_currentEmote:
                Emote(emote.emoteId ?? "");
                break;
        }
    }

    /// <summary>Takes what another player's client tells of its avatar.</summary>
    public void SyncState(MessageAvatarSyncState message)
    {
        if (m_state <= State.Initializing)
        {
            m_cachedSyncMessage = message;
            m_heldDeed = null;
            return;
        }
        if (message.special && (m_state != State.SpecialAnimation || specialAnimationClip != message.clip))
            switch (message.clip)
            {
                case "Browsing" or "Multiplayer" or "Wings":
                    StartSpecialAnimation(message.clip);
                    break;
                case "Matchmaking":
                    StartMatchmakingMultiplayer(message.session, message.activityId ?? "");
                    break;
            }
        else if (!message.special && m_state == State.SpecialAnimation)
            StopSpecialAnimation();
        Place(message.pos, message.rot);
        specialAnimationClip = message.clip ?? "";
        foreach (var (type, isActive) in message.cachedBuffStates ?? [])
            SetBuffInidicator(type, m_cachedBuffStates[type] = isActive);
        m_effect.SetEffect(message.effect);
        m_synced = true;
        UpdateVisibility();
    }

    public void SetBuffInidicator(BuffType buffType, bool isEnabled)
    {
        if (m_visual.buffIndicators.GetValueOrDefault(buffType) is { } indicator)
            indicator.Active = isEnabled;
    }

    public void Show()
    {
        m_visible = true;
        if (hideUntilSynced && !m_synced)
            return;
        m_visual.Show();
        m_matchmaking.SetVisible(true);
        SetChatBubbleVisible(true);
        m_matchmaking.FetchRenderers();
    }

    public void Hide()
    {
        m_visible = false;
        m_visual.Hide();
        m_matchmaking.SetVisible(false);
        SetChatBubbleVisible(false);
    }

    public void UpdateVisibility()
    {
        if (hideUntilSynced && m_synced && m_visible)
            Show();
    }

    public void SetChatBubbleVisible(bool isVisible)
    {
        if (isVisible)
            m_chatBubble?.Show();
        else
            m_chatBubble?.Hide();
    }

    public void ShowNameTag() => ShowBubble(null);

    private void ShowBubble(string? text)
    {
        m_chatBubble ??= ChatBubbleManager.instance?.GetBubble();
        m_chatBubble?.Show(this, text);
    }

    // ---- Lending the look to screens and games

    public void PlayEffect(string effectName, float durationSeconds) => m_effect.PlayEffect(effectName, durationSeconds);

    /// <summary>No screen or game has borrowed the figure, to hide it or show it in another size.</summary>
    public bool isFigureInPlace => m_visual.Exists() && m_visual.Object.Parent == Object && m_visual.Object.Live;

    public PlayerAvatarOverride GetAvatarOverride()
    {
        m_visual.Object.SetLayer(Object.Layer);
        m_visual.ShowBuffs(false);
        m_animation.SetMode(AvatarAnimation.AnimationMode.ManualOverride);
        return new PlayerAvatarOverride(m_visual.Object, m_visual.avatarAnimation, m_visual);
    }

    public void ReleaseAvatarOverride() => TakeBack();

    public void AttachPaperdoll(SceneObject node, int layer)
    {
        m_visual.Object.SetParent(node, Keep.Nothing);
        m_visual.Object.SetLayer(layer);
        m_visual.ShowBuffs(false);
        m_animation.SetMode(AvatarAnimation.AnimationMode.UI);
        m_animation.PlayUIIdle(false);
    }

    public void ReleasePaperdoll() => TakeBack();

    private void TakeBack()
    {
        if (!m_visual.Exists())
        {
            App.Log.Warning($"[Avatar] Whoever had the body of `{data?.name}` was destroyed with it; it gets a new one");
            CreateVisual();
            m_animation.Init();
            if (data != null)
                m_visual.InitializeVisual(data);
            else if (visualData != null)
                m_visual.InitializePartialVisual(visualData);
        }
        m_visual.Object.SetParent(Object, Keep.Nothing);
        m_visual.Object.SetLayer(Object.Layer);
        m_visual.ShowBuffs(true);
        m_animation.SetMode(AvatarAnimation.AnimationMode.Game);
        if (m_state == State.SpecialAnimation)
            m_animation.PlayEmote(specialAnimationClip, false);
        else if (m_state == State.Moving)
            m_animation.PlayMove();
        else
            m_animation.PlayIdle(false);
    }
}

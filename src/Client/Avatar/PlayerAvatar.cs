using System.Numerics;

namespace Nuvra.Client.Avatar;

/// <summary>
/// An avatar in a zone: the player's own, which tells the others what it does, or somebody else's, which does what it is
/// told. Its figure, clothes and expressions, and what players tell each other of them, stand in the files beside this one.
/// </summary>
public partial class PlayerAvatar : Component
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

    /// <summary>Metres before or behind somebody within which one hides the other from the camera.</summary>
    private const float BEHIND = 1.8f;

    /// <summary>So many fit on each side of whoever uses a thing.</summary>
    private const int ROW = 4;

    /// <summary>Seconds after which everybody knows where the others have stopped.</summary>
    private const float SETTLED = 1;

    /// <summary>Metres within which one stands in somebody else.</summary>
    private const float SAME_PLACE = 0.6f;

    private AvatarVisual m_visual = null!;
    private AvatarAnimation m_animation = null!;
    private AvatarWalk m_walk = null!;
    private PlayerAvatarEffect m_effect = null!;
    private MatchmakingSign m_matchmaking = null!;
    private InteractiveObject? m_interactTarget;

    /// <summary>The place beside others from which one uses a thing.</summary>
    private (InteractiveObject Thing, Vector3 Place)? m_aside;

    /// <summary>It is not sure yet that nobody else came to the same place.</summary>
    private bool m_hasJustCome;
    private string m_guid = "";
    private int m_requestCounter;
    private float m_timer;
    private State m_state;

    /// <summary>The whole record, which only the player's own avatar has.</summary>
    public AvatarModel? data { get; private set; }

    /// <summary>The short one of somebody else.</summary>
    public AvatarPartialVisual? visualData { get; private set; }

    public AvatarVisual visual => m_visual;
    public AvatarAnimation anim => m_animation;

    /// <summary>It is the player's own.</summary>
    public bool emitMessages { get; private set; }

    public bool ready => m_state > State.Initializing && m_visual.ready;

    /// <summary>It stands there, and neither plays nor shops.</summary>
    public bool isFree => m_state is State.Idle or State.RotatingTowardsCamera or State.Emoting;
    public string avatarName => data?.name ?? visualData?.name ?? "";
    public EntityType entityType => Object.Tag == LOCAL_PLAYER_TAG ? EntityType.Local : EntityType.Remote;

    /// <summary>Where it stands, or will once it has walked there.</summary>
    public Vector3 destination => m_state == State.Moving ? m_walk.end : Object.Position;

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
        if (Destroyed)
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
                // Who has just left a car would stand still a frame later.
                m_animation.isInCar = m_visual.IsCarEquipped;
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
                if (!ShouldEmitMessage())
                    break;
                // Who has just walked may still be on the way where others look, and would stay there.
                if (!m_walk.isFacingCamera)
                    Send(new MessageAvatarStop { pos = Object.Position, rot = Object.Rotation });
                Send(new MessageAvatarEmote { emoteId = m_currentEmote });
                break;
            case State.RotatingTowardsCamera when ShouldEmitMessage():
                Send(new MessageAvatarIdleRotate { pos = Object.Position, rot = Object.Rotation });
                break;
        }
    }

    private void Rest(State before)
    {
        m_hasJustCome |= before == State.Moving;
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
            case State.Idle when m_timer > SETTLED && m_hasJustCome:
                m_hasJustCome = false;
                if (emitMessages)
                    LeaveSamePlace();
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
                var goesOn = m_walk.Step();
                if (m_interactTarget is { } target && IsInReach(target))
                {
                    // First: a shop that opens now lets the others see that one browses in it.
                    Stop();
                    // Whoever waited for a partner may have found one, but still stands there.
                    if (target.Exists())
                        target.Interact();
                    return;
                }
                if (!goesOn)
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

    // ---- Walking

    public void MoveTo(Vector3 position)
    {
        (m_interactTarget, m_aside) = (null, null);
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
        m_walk.Forget();
        // This hides the mark of the way before, and the others must not go on seeing that one walked.
        Stop();
        if (ShouldEmitMessage())
            InputIndicator.instance?.ShowInvalid(m_walk.target);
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
        var aside = FindPlaceAside(target);
        MoveTo(aside ?? target.GetInteractionPoint());
        m_interactTarget = target;
        if (aside is { } place)
            m_aside = (target, place);
    }

    public bool DoInteraction(InteractiveObject target)
    {
        if (!IsInReach(target))
            return false;
        target.Interact();
        return true;
    }

    private bool IsInReach(InteractiveObject target) => m_aside is { } aside && aside.Thing == target
        ? Vector3.Distance(Object.Position, aside.Place) < 0.01f
        : Vector3.Distance(Object.Position, target.GetInteractionPoint()) <= target.interactionRadius;

    /// <summary>
    /// Friends who follow the same mission use the same things. Most come from where the camera is, and would stop in or right before
    /// whoever is there, or will be soon: they go to a free place of a row beside. None for who hides nobody.
    /// </summary>
    private Vector3? FindPlaceAside(InteractiveObject target)
    {
        var place = target.GetInteractionPoint();
        Vector3[] others = [.. Stage.Lookup.All<PlayerAvatar>().Where(other => other != this && !other.visual.hidden).Select(static other => other.destination)];
        var way = Object.Position - place;
        var end = place + way * Math.Min(1, target.interactionRadius / Math.Max(way.Length(), 0.01f));
        if (!IsHiding(end))
            return null;
        var decorations = FreePlace.FindDecorations();
        // Where one comes from there may be no ground beside the thing, but there is before it.
        var before = place + Vector3.UnitZ * target.interactionRadius;
        var places = from row in new[] { end, end with { Z = before.Z } } from step in Enumerable.Range(-ROW, 2 * ROW + 1) select row + Vector3.UnitX * step * FreePlace.CLEAR;
        return places.Where(side => Vector3.Distance(side, place) >= target.interactionRadius && !IsHiding(side) && !FreePlace.IsHidden(side, decorations)
                && Pathfinder.instance!.LeadsStraight(before, side))
            // Near the thing, and rather on the side from which one comes.
            .OrderBy(side => Vector3.Distance(side, place) + Vector3.Distance(side, Object.Position) / 4)
            .Cast<Vector3?>().FirstOrDefault();

        bool IsHiding(Vector3 feet) => others.Any(other => MathF.Abs(other.X - feet.X) < FreePlace.CLOSE && MathF.Abs(other.Z - feet.Z) < BEHIND);
    }

    /// <summary>
    /// On the way, nobody knows for sure which places others chose. Whoever came later gives way, and of two who came together only one, or both
    /// would take the same place again: not the one who is busy already.
    /// </summary>
    private void LeaveSamePlace()
    {
        var feet = Object.Position;
        if (Stage.Lookup.All<PlayerAvatar>().Any(other => other != this && !other.visual.hidden && other.m_state != State.Moving
            && Vector3.Distance(other.Object.Position, feet) < SAME_PLACE && !GivesWay(other))
            // Where there is no better place, one would set out again every second.
            && FreePlace.Find(feet, FreePlace.CLOSE, feet + Vector3.UnitX, feet - Vector3.UnitX) is var place && place != feet)
            MoveTo(place);

        bool GivesWay(PlayerAvatar other) => other is { m_hasJustCome: true, m_state: State.Idle } && string.CompareOrdinal(other.guid, guid) > 0;
    }
}

namespace Nuvra.Client.Avatar;

/// <summary>
/// Who plays: owns the player's avatar and record, saves what changed of it, gives rewards, and knows whether the player
/// may chat.
/// </summary>
public class Player : ManagerBase<Player>
{
    public enum State
    {
        Inactive = 0,
        LoadingPrefab = 1,
        Initializing = 2,
        ValidateItemPrerequisites = 3,
        FetchingModerationStatus = 4,
        Ready = 5,
        ValidateCustomItemPrerequisites = 6,
    }

    /// <summary>Seconds until new clothes are there to be photographed.</summary>
    private const float PROFILE_PIC_DELAY = 0.5f;

    /// <summary>So little of a silence does not keep anybody waiting.</summary>
    private static readonly TimeSpan END_OF_SILENCE = TimeSpan.FromSeconds(11);

    /// <summary>Seconds to wait after a save that failed.</summary>
    private const float SAVE_PAUSE = 5;

    private const string PROFILE_CAMERA_RIG_PATH = "avatar-model:ProfilePicture/ProfileCameraRig";

    /// <summary>So many friends make it worth telling that some are there.</summary>
    private const int MANY_FRIENDS = 20;

    private readonly AvatarDeltaSnapshot m_snapshot = new();
    private AssetRequest? m_cameraRigRequest;
    private ProfilePictureCamera? m_profileCam;
    private State m_state;
    private float m_generateProfileTimer;
    private bool m_generateProfilePic;
    private bool m_saveRequested;

    /// <summary>The look that this device keeps is old.</summary>
    private bool m_saveLook;
    private bool m_savesSingly;
    private float m_savePause;

    /// <summary>The record is on the server.</summary>
    public static event Action? OnAvatarSaved;

    /// <summary>Hears each time that the avatar is ready.</summary>
    public Action<PlayerAvatar>? OnAvatarReady { get; set; }

    /// <summary>The portrait that others see.</summary>
    public ProfilePicture? profilePicture { get; private set; }

    public PlayerAvatar? avatar { get; private set; }
    public ModerationModel? moderation { get; internal set; }

    /// <summary>The player was silenced and has not been told yet.</summary>
    public bool shouldShowSilencedPopup { get; private set; }

    public bool ready => m_state == State.Ready;
    public bool initializing => m_state == State.Initializing;

    protected override void OnInit()
    {
        m_state = State.LoadingPrefab;
        m_cameraRigRequest = PackageManager.instance!.GetAsset(PROFILE_CAMERA_RIG_PATH);
    }

    /// <summary>Without the rig one can play, but nobody gets a picture.</summary>
    private void SetCameraRig(Template? rig)
    {
        m_profileCam = rig?.Make(Stage, Stage.Lookup.ByName("MainSceneContainer")).Get<ProfilePictureCamera>();
        m_state = State.Inactive;
        SetReady();
    }

    public void SetPlayerAvatar(string guid)
    {
        if (avatar?.guid == guid)
            return;
        // Another one's changes are no business of the account that is logged in now.
        m_saveRequested = m_saveLook = false;
        RemovePlayerAvatar();
        moderation = null;
        avatar = AvatarManager.instance!.GetUserPlayerAvatar(guid);
        profilePicture = new ProfilePicture(guid);
        m_state = State.Initializing;
    }

    /// <summary>Takes an avatar that a mini-game made itself.</summary>
    public void SetPlayerAvatarManually(PlayerAvatar own) => avatar = own;

    /// <summary>Saves what is not saved yet, and forgets the avatar.</summary>
    public void RemovePlayerAvatar()
    {
        if (m_saveRequested)
            SendChanges();
        if (m_saveLook)
            SaveLook();
        avatar?.Object.Destroy();
        avatar = null;
        profilePicture = null;
        m_generateProfilePic = m_saveRequested = shouldShowSilencedPopup = false;
        m_savePause = 0;
        m_state = State.Inactive;
    }

    protected override void OnFrameStep()
    {
        if (m_state == State.LoadingPrefab && m_cameraRigRequest!.isComplete)
            SetCameraRig(m_cameraRigRequest.result as Template);
        if (m_state == State.Ready && m_generateProfilePic && profilePicture is { ready: true, uploading: false } && avatar is { isFigureInPlace: true, visual: { ready: true, head: { } head } })
            TakeProfilePicture(head);
        if (m_state != State.Initializing || avatar is not { ready: true, data: { } record })
            return;
        // Before anything changes, so that the first save carries the login as well.
        m_snapshot.Initialize(record);
        record.loginTimestamp = NuvraTime.nowMiliseconds;
        record.loginTime = NuvraTime.nowDateTime;
        record.missions = [.. record.missions.DistinctBy(static mission => mission.guid)];
        ValidateItems(record);
    }

    // ---- Profile picture

    /// <summary>Takes a new picture shortly, but not while the last one travels: it would be dropped, and others would see an old hat.</summary>
    public void GenerateProfilePicture()
    {
        if (m_generateProfilePic || avatar?.visual.head == null)
            return;
        m_generateProfilePic = true;
        m_generateProfileTimer = 0;
    }

    private void TakeProfilePicture(SceneObject head)
    {
        m_generateProfileTimer += App.Clock.Delta;
        // Nobody sleeps on a portrait: a blink is over soon.
        if (m_generateProfileTimer < PROFILE_PIC_DELAY || avatar!.visual.Object.Find("Face2") is { } blinking && blinking.Require<MeshRenderer>().Enabled)
            return;
        m_generateProfilePic = false;
        if (m_profileCam == null)
            return;
        // Others may stand in the way: for this picture the figure lies where only the portrait's camera looks.
        var figure = avatar!.visual.Object;
        var layer = figure.Layer;
        figure.SetLayer(ProfilePictureCamera.LAYER);
        profilePicture!.UpdatePicture(m_profileCam.SnapProfilePicture(head.Position, head.Rotation));
        figure.SetLayer(layer);
    }

    // ---- Before the player may go

    private void ValidateItems(AvatarModel record)
    {
        m_state = State.ValidateItemPrerequisites;
        string[] worn = [.. record.inventory.wearable.Where(static item => item is { equipped: true, custom: false }).Select(static item => item.guid ?? "")];
        ItemAPI.GetItemBatch(worn, (success, items) =>
        {
            // It also answers when the session ends meanwhile.
            if (avatar?.data != record)
                return;
            foreach (var item in success ? items! : [])
                TakeOffUnlessAllowed(item);
            ValidateCustomItems(record);
        });
    }

    /// <summary>Nobody waits for these: each is taken off when its record says so.</summary>
    private void ValidateCustomItems(AvatarModel record)
    {
        m_state = State.ValidateCustomItemPrerequisites;
        foreach (var worn in record.inventory.wearable.Where(static item => item is { equipped: true, custom: true }))
            ItemAPI.GetCustomItem(worn.guid ?? "", worn.ownerId ?? "", (success, item) =>
            {
                if (success && avatar?.data == record)
                    TakeOffUnlessAllowed(item!);
            });
        FetchModerationStatus();
    }

    private void TakeOffUnlessAllowed(ItemModel item)
    {
        if (!PrerequisitesValidator.Validate(item.prerequisites).valid)
            avatar!.UnequipItem(item);
    }

    /// <summary>Asks anew whether the player may chat.</summary>
    public void RefreshModerationStatus()
    {
        if (ready)
            FetchModerationStatus();
    }

    private void FetchModerationStatus()
    {
        m_state = State.FetchingModerationStatus;
        m_requestCounter[0] = 0;
        RequestModerationStatus();
    }

    private void RequestModerationStatus()
    {
        m_requestCounter[0]++;
        ModerationAPI.GetModerationStatus(OnGetModerationStatus);
    }

    private void OnGetModerationStatus(bool success, ModerationModel? status)
    {
        if (m_state != State.FetchingModerationStatus)
            return;
        if (success)
        {
            moderation = status;
            shouldShowSilencedPopup = status!.type == ModerationModel.EffectType.Silenced;
            if (status.type == ModerationModel.EffectType.Banned)
                ShowBanPopup();
        }
        else
        {
            App.Log.Warning("[Player] Could not retrieve moderation status...");
            if (m_requestCounter[0] < getMaximumRequestAttempts[0])
            {
                // Without a connection the answer comes at once, so the next try must wait for another frame.
                Stage.Post(RequestModerationStatus);
                return;
            }
            // The server keeps an eye on every message anyway; nobody waits at the door for this.
        }
        m_state = State.Ready;
        OnAvatarReady?.Invoke(avatar!);
        m_generateProfilePic = true;
        NotificationsManager.Instance?.CancelScheduledNotification(NotificationsManager.NotificationID.FriendsOnline);
        if (avatar?.data?.GetFriends().Length >= MANY_FRIENDS)
            NotificationsManager.Instance?.ScheduleNotification(NotificationsManager.NotificationID.FriendsOnline);
    }

    // ---- Saving

    /// <summary>Saves at the end of the frame what changed, however many ask.</summary>
    public void Save() => m_saveRequested |= avatar?.data != null;

    /// <summary>Saves before anything else is sent that is only true with these changes.</summary>
    public void SaveAtOnce()
    {
        Save();
        SendChanges();
    }

    protected override void OnLateStep()
    {
        m_savePause -= App.Clock.RealDelta;
        if (m_saveRequested && m_savePause <= 0)
            SendChanges();
        // New clothes take a moment to come.
        if (m_saveLook && avatar is { visual.dressing: false })
            SaveLook();
    }

    private void SaveLook()
    {
        m_saveLook = false;
        if (avatar is not { data: { } record } own || StoredSessionManager.instance is not { } sessions)
            return;
        sessions.SetGuest(record.GetTrackedEvent("avatar_registered") == 0);
        sessions.SaveAvatarAppearance(own.visual);
    }

    private void SendChanges()
    {
        m_saveRequested = false;
        if (avatar?.data is not { } record)
            return;
        m_saveLook = true;
        var delta = m_snapshot.UpdateAndGetDelta(record);
        if (m_savesSingly)
            foreach (var (section, text) in delta)
                SendSections(record, new() { [section] = text });
        else if (delta.Count > 0)
            SendSections(record, delta);
        m_savesSingly = false;
    }

    private void SendSections(AvatarModel record, Dictionary<string, string> sections) => AvatarAPI.UpdateAvatarDelta(
        sections,
        success =>
        {
            if (success)
                OnAvatarSaved?.Invoke();
            else
                SaveAgain(record, sections, SAVE_PAUSE);
        },
        () =>
        {
            // One bad section must not keep the others from being saved. Alone, it stays behind until it changes.
            if (sections.Count == 1)
                App.Log.Error($"[Player] The server does not take '{sections.Keys.Single()}', so it is not saved");
            else
                m_savesSingly = SaveAgain(record, sections, 0);
        });

    private bool SaveAgain(AvatarModel record, Dictionary<string, string> sections, float pause)
    {
        if (avatar?.data != record)
            return false;
        m_snapshot.TakeBack(sections);
        m_savePause = pause;
        return m_saveRequested = true;
    }

    /// <summary>Gives rewards, but nothing twice that one can have only once, and tells which were given.</summary>
    public RewardModel[]? GiveRewards(RewardModel?[]? rewards)
    {
        if (rewards == null)
        {
            App.Log.Warning("[Player] Rewards array is null.");
            return null;
        }
        var granted = new List<RewardModel>();
        foreach (var reward in rewards)
            if (reward == null)
                App.Log.Warning("[Player] Reward data is null.");
            else if (avatar?.data is { } record && Give(record, reward))
                granted.Add(reward);
        Save();
        return [.. granted];
    }

    private static bool Give(AvatarModel record, RewardModel reward)
    {
        var id = reward.guid ?? "";
        switch (reward.rewardType)
        {
            case RewardModel.RewardType.Item or RewardModel.RewardType.Furniture:
                // An item's record tells best what it is, but it may never have come.
                var type = reward.itemData?.type ?? (reward.rewardType == RewardModel.RewardType.Item ? ItemModel.ItemType.Wearable : ItemModel.ItemType.Room);
                if (type == ItemModel.ItemType.Wearable && record.inventory.HasWearableItem(id, null))
                    return false;
                record.inventory.AddItem(type, id);
                break;
            case RewardModel.RewardType.Currency:
                record.AddCurrency(id, reward.count);
                break;
            case RewardModel.RewardType.Emoticon:
                if (record.HasEmoticon(id))
                    return false;
                record.AddEmoticon(id);
                break;
            case RewardModel.RewardType.XP:
                PlayerLevelManager.instance?.AddExpToCurrentPlayer(id, reward.count);
                break;
            case RewardModel.RewardType.Buff:
                BuffsManager.instance?.StartBuff(id);
                break;
        }
        return true;
    }

    // ---- Being silenced or banned

    /// <summary>Whether the player may not write now; it is told so.</summary>
    public bool TellSilence()
    {
        if (moderation is not { type: ModerationModel.EffectType.Silenced })
            return false;
        if (moderation.expires - NuvraTime.nowDateTime >= END_OF_SILENCE)
        {
            ShowSilencePopup();
            return true;
        }
        moderation.type = ModerationModel.EffectType.None;
        return false;
    }

    /// <summary>Says how many minutes are left.</summary>
    public void ShowSilencePopup()
    {
        shouldShowSilencedPopup = false;
        var left = (moderation?.expires ?? default) - NuvraTime.nowDateTime;
        PopupManager.Instance?.Show("ErrorNotificationPopup", null, $"ERROR_NOTIFICATION_POPUP__USER_SILENCE|{Math.Max(0, (int)left.TotalMinutes) + 1}", false);
    }

    /// <summary>Closing it ends the session.</summary>
    public void ShowBanPopup() => PopupManager.Instance?.ShowBannedPopup($"{moderation?.expireTime}", null);
}

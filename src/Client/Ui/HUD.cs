using System.Globalization;

namespace Nuvra.Client.Ui;

/// <summary>
/// What lies over the world while the player stands in it: chat, stickers, movements, and the ways to all other screens.
/// What must happen when the player comes back to the world stands in HUDEvents.cs.
/// </summary>
public partial class HUD : MenuScreen
{
    public enum States
    {
        Idle = 0,
        Hidden = 1,
        ChatWithKeyboard = 2,
        ClosingKeyboard = 3,
    }

    private const string EDIT_ROOM_NORMAL = "furniter_icon";
    private const string EDIT_ROOM_PRESSED = "furniter_icon_push";
    private const string REGULAR_CATALOG_NORMAL = "catalog_icon";
    private const string REGULAR_CATALOG_PRESSED = "catalog_icon_push";
    private const string MULTIPLAYER_GAME = "MULTIPLAYER_GAME:";
    private const string GAME_INFO = "GAME_INFO:";

    private const float BLOG_CHECK_INTERVAL_SECONDS = 600;

    /// <summary>Seconds after which a bar that nobody uses hides.</summary>
    private const float BAR_PATIENCE = 5;

    /// <summary>A keyboard that closes is so much lower than it says; the world fills the gap.</summary>
    private const float KEYBOARD_REST = 95;

    /// <summary>The chat line's own row on top of the keyboard.</summary>
    private const float CHAT_SHELF = 164;

    /// <summary>What a figure does at which button.</summary>
    internal static readonly Dictionary<string, string> EMOTES = new()
    {
        ["Animation1"] = "Hello", ["Animation2"] = "Joy", ["Animation3"] = "Dance1", ["Animation4"] = "Love", ["Animation5"] = "Laugh", ["Animation6"] = "Victory",
        ["Animation7"] = "Happy", ["Animation8"] = "Dance2", ["Animation9"] = "Robot", ["Animation10"] = "Floss", ["Animation11"] = "Breakin", ["Animation12"] = "Dab",
        ["Animation13"] = "Click", ["Animation14"] = "ArmWave", ["Animation15"] = "MoonWalk", ["Animation16"] = "Hype", ["Animation17"] = "StarPower",
    };

    private States m_state = States.Hidden;
    private float m_timer;
    private float m_blogCheckTimer;
    private string? m_currentStore;
    private InterfaceRoot? root;
    private float m_emoticonCooldown;
    private int m_lastUserBlogPostRead;
    private int m_lastReceivedBlogPostId;
    private bool m_showDailyReward;
    private bool m_showFTUE;
    private Camera? m_mainCamera;

    private Label? m_messagesNumber;
    private SpriteWidget? m_messagesNotification;
    private HUDChat? m_chat;
    private HudAnimationSelection? m_animationSelection;
    private ScrollView? m_animationIcons;
    private HudEmojiSelection? m_emojiSelection;
    private ScrollView? m_emojiScrollList;
    private Anchors? m_anchorBottomCenter;
    private Button? m_clothesCatalogButton;
    private Button? m_editRoomButton;
    private Button? m_animationsButton;
    private ProgressionBar? m_progressionBar;
    private LocalXpProgressionBar? m_localXpProgressionBar;
    private AllMissionsAndUnclaimedAchievementsNotifications? m_missionNotifications;
    private CoinHuntCounter? m_coinHuntCounter;
    private HUDCurrency? m_currency;
    private HUDButtonHighlight? m_emojiHighlight;
    private HUDButtonHighlight? m_luggageHighlight;
    private HUDButtonHighlight? m_missionHighlight;
    private SceneObject? m_notChat;
    private SceneObject? m_chatShelf;
    private Label? m_postNumber;
    private SceneObject? m_newPostNotification;
    private Label? m_blogLabel;
    private TimedLootboxUI? m_timedLootbox;
    private BuffsWidget? m_buffs;
    private SceneObject? m_multiplayerGames;
    private ScrollView? m_multiplayerGamesList;
    private RoomLikeWidget? m_likes;
    private SceneObject? m_lock;

    private static PlayerAvatar? Avatar => Player.instance?.avatar;

    // ---- The screen

    protected override void OnInit()
    {
        Bind();
        StringManager.SetText(m_blogLabel, "HUD__BLOG_BUTTON_LABEL");
        m_timedLootbox!.Init();
        ShowCaption("mp-activity-trivia", "HUD__MP_ACTIVITY_TRIVIA");
        ShowCaption("mp-activity-fourinrow", "HUD__MP_ACTIVITY_FOURINROW");
        ShowCaption("mp-activity-leafleap", "HUD__MP_ACTIVITY_LEAFLEAP");
        ShowCaption("mp-activity-quickdraw", "HUD__MP_ACTIVITY_QUICKDRAW");
        root = Stage.Lookup.First<InterfaceRoot>();
        m_progressionBar!.Init();
        m_localXpProgressionBar!.Init();
        m_missionNotifications!.Init();
        m_coinHuntCounter!.Init();
        m_emojiHighlight!.Init();
        m_luggageHighlight!.Init();
        m_missionHighlight!.Init();
        m_currency!.Init();
        m_chat!.Init();
        m_animationSelection!.Init();
        m_emojiSelection!.Init(OnButtonClicked);
        m_emoticonCooldown = Config.Instance?.GetValue("hud_emoticon_cooldown", 0f) ?? 0;
        SetMultiplayerListActive(false);
        MailMessageManager.OnMailMessageReceived += OnMailMessageReceived;
        MissionManager.OnMissionComplete += OnMissionChanged;
        MissionManager.OnMissionStarted += OnMissionChanged;
        AchievementManager.OnAchievementComplete += OnAchievementComplete;
        ResetSessionCounters();
        InitBlogCounter();
    }

    protected override void OnDestroyed()
    {
        MailMessageManager.OnMailMessageReceived -= OnMailMessageReceived;
        MissionManager.OnMissionComplete -= OnMissionChanged;
        MissionManager.OnMissionStarted -= OnMissionChanged;
        AchievementManager.OnAchievementComplete -= OnAchievementComplete;
    }

    protected override void OnEnabled()
    {
        PlayerLevelManager.OnAvatarLevelUp += OnAvatarLevelUp;
        PlayerLevelManager.OnXpChange += OnXpChange;
        ChatClient.OnPlayerRoomLiked += OnPlayerRoomLiked;
    }

    protected override void OnDisabled()
    {
        PlayerLevelManager.OnAvatarLevelUp -= OnAvatarLevelUp;
        PlayerLevelManager.OnXpChange -= OnXpChange;
        ChatClient.OnPlayerRoomLiked -= OnPlayerRoomLiked;
    }

    /// <param name="param">"showDaily" or "showFTUE" goes on to the daily bonus.</param>
    /// <param name="guid">Not used.</param>
    protected override void OnShow(string? param, string? guid)
    {
        m_showDailyReward = param == "showDaily";
        m_showFTUE = param == "showFTUE";
        if (Avatar?.data?.name != m_avatarName)
            InitBlogCounter();
        m_chat!.OnShow();
        if (TimedLootboxManager.instance is { } lootbox)
            lootbox.OnLootboxClaimed = OnLootboxClaimed;
        m_lock!.Active = Avatar?.visual?.hasAnimatedItem != true;
        m_buffs!.Init();
        SetState(States.Idle);
    }

    protected override void OnHide()
    {
        m_chat!.SetNormal();
        m_animationSelection!.Hide(true);
        m_emojiSelection!.Hide(true);
        m_coinHuntCounter!.Hide();
        KeyboardManager.instance?.FastClose();
        SetState(States.Hidden);
    }

    private void Bind()
    {
        Binding.BindComponent(this, ref m_messagesNumber, "MessagesNumber");
        Binding.BindComponent(this, ref m_messagesNotification, "MessagesNotification");
        Binding.BindComponent(this, ref m_chat, "Chat");
        Binding.BindComponent(this, ref m_animationSelection, "AnimationSelection");
        Binding.BindComponent(this, ref m_animationIcons, "AnimationIcons");
        Binding.BindComponent(this, ref m_emojiSelection, "EmojiStickersContainer");
        Binding.BindComponent(this, ref m_emojiScrollList, "EmojiScrollList");
        Binding.BindComponent(this, ref m_anchorBottomCenter, "AnchorBottomCenter");
        Binding.BindComponent(this, ref m_clothesCatalogButton, "ClothesCatalogButton");
        Binding.BindComponent(this, ref m_editRoomButton, "EditRoomButton");
        Binding.BindComponent(this, ref m_animationsButton, "AnimationsButton");
        Binding.BindComponent(this, ref m_progressionBar, "ProgressionBar");
        Binding.BindComponent(this, ref m_localXpProgressionBar, "LocalXpProgressionBar");
        Binding.BindComponent(this, ref m_missionNotifications, "MissionNotifications");
        Binding.BindComponent(this, ref m_coinHuntCounter, "CoinHuntBar");
        Binding.BindComponent(this, ref m_currency, "Currency");
        Binding.BindComponent(this, ref m_emojiHighlight, "EmojiToggleButton");
        Binding.BindComponent(this, ref m_luggageHighlight, "LuggageButton");
        Binding.BindComponent(this, ref m_missionHighlight, "MissionButton");
        Binding.BindGameObject(this, ref m_notChat, "NotChat");
        Binding.BindGameObject(this, ref m_chatShelf, "ChatShelf");
        Binding.BindComponent(this, ref m_postNumber, "PostNumber");
        Binding.BindGameObject(this, ref m_newPostNotification, "NewPostNotification");
        Binding.BindComponent(this, ref m_blogLabel, "VurnaButtonLabel");
        Binding.BindComponent(this, ref m_timedLootbox, "TimedLootbox");
        Binding.BindComponent(this, ref m_buffs, "Buffs");
        Binding.BindGameObject(this, ref m_multiplayerGames, "MultiplayerGamesContainer");
        Binding.BindComponent(this, ref m_multiplayerGamesList, "MultiplayerGamesList");
        Binding.BindComponent(this, ref m_likes, "Likes");
        Binding.BindGameObject(this, ref m_lock, "Lock");
    }

    private void ShowCaption(string activityId, string text)
    {
        Label? label = null;
        Binding.BindComponent(this, ref label, $"{activityId}_Label");
        HebrewInput.SetLabelReversed(StringManager.Format(text), ref label!);
    }

    public override bool OnEscape()
    {
        if (m_multiplayerGames!.Active)
            SetMultiplayerListActive(false);
        else if (m_emojiSelection!.Visible)
            m_emojiSelection.Hide(false);
        else if (m_animationSelection!.Visible)
            m_animationSelection.Hide(false);
        else
            return false;
        return true;
    }

    // ---- States

    private void SetState(States next)
    {
        m_state = next;
        m_chatShelf!.Active = next == States.ChatWithKeyboard;
        switch (next)
        {
            case States.Idle:
                EnterIdle();
                break;
            case States.ChatWithKeyboard or States.ClosingKeyboard:
                m_animationSelection!.Hide(true);
                m_notChat!.Active = next == States.ClosingKeyboard;
                break;
        }
    }

    private void EnterIdle()
    {
        m_mainCamera = Stage.Cameras.Main;
        ShowWorldAbove(0);
        m_notChat!.Active = true;
        m_currency!.UpdateCurrency();
        MailMessageManager.instance?.Resume();
        m_animationSelection!.Hide(true);
        m_emojiSelection!.UpdateList();
        m_emojiSelection.Hide(true);
        SetMultiplayerListActive(false);
        m_chat!.SetNormal();
        UpdateMissionNotifications();
        CheckHUDEvents();
        SetUpRoomButtons();
        m_animationsButton!.Enabled = Avatar?.visual?.IsCarEquipped != true;
    }

    private void SetUpRoomButtons()
    {
        var zone = ZoneManager.instance?.data;
        var room = PlayerRoomManager.instance;
        m_currentStore = zone?.store;
        var isEditable = room is { isEditable: true };
        var isInRoom = room is { isInRoom: true };
        m_clothesCatalogButton!.Object.Require<SpriteWidget>().Name = isEditable ? EDIT_ROOM_NORMAL : REGULAR_CATALOG_NORMAL;
        m_clothesCatalogButton.PressedPicture = isEditable ? EDIT_ROOM_PRESSED : REGULAR_CATALOG_PRESSED;
        m_clothesCatalogButton.Object.Active = string.IsNullOrEmpty(m_currentStore) || isEditable ? isEditable : !isInRoom;
        m_editRoomButton!.Object.Active = isEditable;
        m_likes!.Object.Active = isInRoom;
        if (isInRoom)
            m_likes.Init(room!.owner ?? "", zone?.zoneGroup ?? "");
    }

    protected override void OnFrameStep()
    {
        if (!initialized)
            return;
        m_timer += App.Clock.RealDelta;
        m_blogCheckTimer += App.Clock.RealDelta;
        var keyboardHeight = KeyboardManager.instance?.DeltaFromClosedHeight() ?? 0;
        switch (m_state)
        {
            case States.ChatWithKeyboard:
                // The shelf comes up with the keyboard's first part.
                var shelf = Math.Min(keyboardHeight, CHAT_SHELF);
                m_chatShelf!.LocalPosition = new(0, shelf, 0);
                ShowWorldAbove(keyboardHeight + shelf);
                break;
            case States.ClosingKeyboard when keyboardHeight <= KEYBOARD_REST:
                SetState(States.Idle);
                break;
            case States.ClosingKeyboard:
                ShowWorldAbove(keyboardHeight - KEYBOARD_REST);
                break;
            case States.Idle:
                StepIdle();
                break;
        }
        if (m_chat!.IsWide && m_state != States.ChatWithKeyboard)
            SetState(States.ChatWithKeyboard);
        else if (!m_chat.IsWide && m_state == States.ChatWithKeyboard)
            SetState(States.ClosingKeyboard);
        if (KeyboardManager.instance != null)
            m_anchorBottomCenter!.Bottom = m_anchorBottomCenter.Top = new(0, (int)keyboardHeight);
        if (m_blogCheckTimer > BLOG_CHECK_INTERVAL_SECONDS)
        {
            m_blogCheckTimer = 0;
            BlogAPI.GetPost(OnBlogPostReceived);
        }
        ShowUnreadMail();
    }

    private void StepIdle()
    {
        if (m_showFTUE)
        {
            m_showFTUE = false;
            m_menuManager!.SetScreen("DailyBonus", "FTUE", true, null);
        }
        else if (m_showDailyReward)
        {
            m_showDailyReward = false;
            m_menuManager!.SetScreen("DailyBonus", true);
        }
        if (m_emojiSelection!.Visible && IsForgotten(m_emojiScrollList!))
            m_emojiSelection.Hide(false);
        if (m_animationSelection!.Visible && IsForgotten(m_animationIcons!))
            m_animationSelection.Hide(false);
    }

    private bool IsForgotten(ScrollView list)
    {
        if (list.IsDragged)
            m_timer = 0;
        return m_timer > BAR_PATIENCE;
    }

    /// <summary>Leaves so many units at the lower edge to the keyboard.</summary>
    private void ShowWorldAbove(float height)
    {
        if (!m_mainCamera.Exists())
            return;
        var share = root == null ? 0 : Math.Clamp(height / root.Size.Y, 0, 1);
        m_mainCamera.Viewport = new Rect(0, share, 1, 1 - share);
    }

    // ---- Badges and counters

    public void SetMultiplayerListActive(bool active) => m_multiplayerGames!.Active = active;

    public void UpdateMissionNotifications() => m_missionNotifications!.UpdateNotifications();

    /// <summary>Hides the badge of the blog and asks anew.</summary>
    public void InitBlogCounter()
    {
        m_newPostNotification!.Active = false;
        m_blogCheckTimer = BLOG_CHECK_INTERVAL_SECONDS;
    }

    public void IncrementRoomLikeCounter() => m_likes?.IncrementLikeCounter();

    private void OnPlayerRoomLiked(MessageRoomLiked message) => IncrementRoomLikeCounter();

    private void OnMailMessageReceived(MailMessageModel message) => ShowUnreadMail();

    private void OnMissionChanged(Mission mission) => UpdateMissionNotifications();

    private void OnAchievementComplete(Achievement achievement) => UpdateMissionNotifications();

    private void ShowUnreadMail()
    {
        var count = MailMessageManager.instance?.UnreadMessageCount ?? 0;
        m_messagesNotification!.Enabled = m_messagesNumber!.Enabled = count > 0;
        if (count > 0)
            m_messagesNumber.Text = count.ToString(CultureInfo.InvariantCulture);
    }

    private void OnBlogPostReceived(bool success, int postId)
    {
        if (!success || Gone)
            return;
        m_lastUserBlogPostRead = Avatar?.data?.GetTrackedEvent("blogPostId") ?? 0;
        m_lastReceivedBlogPostId = postId;
        m_newPostNotification!.Active = postId != m_lastUserBlogPostRead;
        m_postNumber!.Text = Math.Max(postId - m_lastUserBlogPostRead, 1).ToString(CultureInfo.InvariantCulture);
    }

    // ---- Buttons

    /// <summary>Lets the player's avatar move, while the bar of movements is out.</summary>
    public void PlayAnimation(string clip)
    {
        if (!m_animationSelection!.Visible)
            return;
        Avatar?.Emote(clip);
        m_timer = 0;
    }

    protected override void OnButtonClicked(string name)
    {
        if (name.Contains("emoticon_"))
            PlayEmoticon(name);
        else if (name.Contains("Animation") && !name.Contains("AnimationsButton") && !name.Contains("AnimationSelection"))
        {
            PlaySound("HUD-click");
            if (name == "Animation18")
                Avatar?.PlayAnimatedItem();
            else if (EMOTES.TryGetValue(name, out var clip))
                PlayAnimation(clip);
        }
        else if (name.Contains("MULTIPLAYER_GAME") || name.Contains("GAME_INFO"))
        {
            var id = name.Replace(MULTIPLAYER_GAME, "").Replace(GAME_INFO, "");
            if (MultiplayerActivityManager.instance?.GetDefinition(id) == null)
                ComingSoon.Tell();
            else if (name.Contains("GAME_INFO"))
                PopupManager.Instance?.Show("MultiplayerRulesPopup", null, id, false);
            else
            {
                // The figure behind the list is what others look for.
                SetMultiplayerListActive(false);
                MultiplayerActivityManager.instance.StartActivity(id);
            }
        }
        else
        {
            PlaySound("HUD-click");
            Press(name);
        }
    }

    private void PlayEmoticon(string name)
    {
        if (!m_emojiSelection!.Visible || m_timer < m_emoticonCooldown)
            return;
        PlaySound("HUD-click");
        Avatar?.PlayEmoticon(name);
        m_timer = 0;
    }

    private void Press(string name)
    {
        switch (name)
        {
            case "VurnaButton":
                OpenBlog();
                break;
            case "EditRoomButton" when PlayerRoomManager.instance is { isEditable: true } room:
                room.StartEditing();
                Leave("RoomCustomization", "", "HUD Switch");
                break;
            case "RoomButton" when PlayerRoomManager.instance is not { isEditable: true }:
                PlayerRoomStore.instance?.EnterRoomOrUnlockFirst(ZoneManager.instance?.data?.zoneGroup ?? "", null);
                break;
            case "LuggageButton":
                Leave("LuggageScreen", "Passport", "Passport Menu open");
                break;
            case "FriendsButton":
                Leave("LuggageScreen", "Friends");
                break;
            case "AnimationsButton":
                PlaySound("HUD Switch");
                m_timer = 0;
                m_animationSelection!.Toggle();
                m_emojiSelection!.Hide(false);
                SetMultiplayerListActive(false);
                break;
            case "CameraButton":
                Leave("SelfieCamScreen", "", "HUD Switch");
                break;
            case "EmojiScrollLeft" or "EmojiScrollRight" or "AnimationSelectionLeftButton" or "AnimationSelectionRightButton":
                m_timer = 0;
                break;
            case "EmojiToggleButton":
                PlaySound("HUD Switch");
                m_emojiSelection!.Toggle();
                m_animationSelection!.Hide(false);
                SetMultiplayerListActive(false);
                m_timer = 0;
                break;
            case "SettingsButton":
                Leave("SettingsScreen");
                break;
            case "MissionButton":
                UpdateMissionNotifications();
                Leave("MissionsAndAchievementsScreen");
                break;
            case "MapButton":
                Leave("MapScreen");
                break;
            case "MailMessageButton":
                Leave("MailScreen");
                break;
            case "ClothesCatalogButton":
                Leave("ClothesCatalogScreen", m_currentStore, "HUD Switch");
                break;
            case "SpecialEventsButton" when EventManager.instance?.CurrentEvent == null:
                PopupManager.Instance?.Show("OkNotificationPopup", null, "HUD__NO_EVENT", false);
                break;
            case "SpecialEventsButton":
                Leave("EventScreen", "", "HUD Switch");
                break;
            case "MultiplayerButton":
                PlaySound("HUD Switch");
                SetMultiplayerListActive(!m_multiplayerGames!.Active);
                m_emojiSelection!.Hide(false);
                m_animationSelection!.Hide(false);
                break;
            case "AvatarManagerButton":
                Leave("AvatarManagementScreen", "", "HUD Switch");
                break;
            case "Right":
                m_multiplayerGamesList!.Step(ReadingDirection.Sign);
                break;
            case "Left":
                m_multiplayerGamesList!.Step(-ReadingDirection.Sign);
                break;
        }
    }

    /// <summary>Stops the avatar and shows another screen, from which the player comes back here.</summary>
    private void Leave(string screen, string? param = "", string? sound = null)
    {
        PlaySound(sound);
        Avatar?.Stop();
        ComingSoon.Open(screen, param);
    }

    private void OpenBlog()
    {
        if (m_lastReceivedBlogPostId != m_lastUserBlogPostRead)
        {
            Avatar?.data?.SetTrackedEvent("blogPostId", m_lastReceivedBlogPostId);
            Player.instance?.Save();
            m_lastUserBlogPostRead = m_lastReceivedBlogPostId;
            m_newPostNotification!.Active = false;
        }
        WebViewManager.instance?.Show(WebViewManager.Page.Blog);
    }

    private static void PlaySound(string? id)
    {
        if (id != null)
            SoundEffectManager.Instance?.Play(id);
    }
}

namespace Nuvra.Client.Ui;

/// <summary>
/// What lies over the world while the player stands in it: chat, stickers, movements, and the ways to all other screens.
/// What its buttons do, what it counts, and what must happen when the player comes back to the world stand in HUDButtons.cs,
/// HUDBadges.cs and HUDEvents.cs.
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

    /// <summary>Seconds after which a bar that nobody uses hides.</summary>
    private const float BAR_PATIENCE = 5;

    /// <summary>A keyboard that closes is so much lower than it says; the world fills the gap.</summary>
    private const float KEYBOARD_REST = 95;

    /// <summary>The chat line's own row on top of the keyboard.</summary>
    private const float CHAT_SHELF = 164;

    private States m_state = States.Hidden;
    private float m_timer;
    private double m_pointedAt;
    private InterfaceRoot? root;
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
        ShowWorldAbove(0);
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

    protected override void OnFrameStep()
    {
        if (!initialized)
            return;
        m_timer += App.Clock.RealDelta;
        m_blogCheckTimer += App.Clock.RealDelta;
        var keyboardHeight = KeyboardManager.instance?.DeltaFromClosedHeight() ?? 0;
        // First, or the world would end above a shelf that is gone already.
        if (m_chat!.IsWide && m_state != States.ChatWithKeyboard)
            SetState(States.ChatWithKeyboard);
        else if (!m_chat.IsWide && m_state == States.ChatWithKeyboard)
            SetState(States.ClosingKeyboard);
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
        // Whoever points at it is choosing.
        if (Stage.Interface.PointerOn(list.Object) is { } pointer && list.Area.LocalRect.Contains(pointer))
            m_pointedAt = App.Clock.RealTime;
        return m_timer > BAR_PATIENCE && App.Clock.RealTime - m_pointedAt > BAR_PATIENCE;
    }

    /// <summary>Leaves so many units at the lower edge to the keyboard.</summary>
    private void ShowWorldAbove(float height)
    {
        if (!m_mainCamera.Exists())
            return;
        var share = root == null ? 0 : Math.Clamp(height / root.Size.Y, 0, 1);
        m_mainCamera.Viewport = new Rect(0, share, 1, 1 - share);
    }
}

using System.Globalization;
using System.Numerics;

namespace Nuvra.Client.Social;

/// <summary>The passport of one avatar: the player's own, or somebody else's. Its pages are <see cref="LuggageTabAbstract"/>.</summary>
public class LuggageScreen : MenuScreen
{
    public enum States
    {
        IdlePlayer = 0,
        IdleRemote = 1,
        Showing = 2,
        Hiding = 3,
        FinishedHiding = 4,
        TabSwitching = 5,
        LoadingRemote = 6,
    }

    private const float SHOW_ANIMATION_DURATION = 0.5f;
    private const float HIDE_ANIMATION_DURATION = 0.25f;
    private const float SWITCH_ANIMATION_DURATION = 0.25f;
    private const float MINIMAL_SCALE = 0.001f;
    private const string DEFAULT_PACKAGE = "ui_luggagescreen";

    private readonly PassportStandings m_standings = new();
    [Field] private string m_packageName = "";
    [Field] private LuggageTabAbstract? m_defaultTab;
    [Field] private Button? m_defaultButton;
    [Bind("PanelContainer")] private SceneObject m_panelContainer = null!;
    [Bind("TabButtons")] private LuggageTabRow m_tabRow = null!;
    [Bind] private Button m_passportTabButton = null!;
    [Bind] private Button m_statisticsTabButton = null!;
    [Bind] private Button m_stickersTabButton = null!;
    [Bind] private Button m_photosTabButton = null!;
    [Bind] private Button m_inventoryTabButton = null!;
    [Bind] private Button m_friendsTabButton = null!;
    [Bind] private SceneObject m_photoLimitNotification = null!;
    [Bind] private SceneObject m_remoteAvatarButtons = null!;
    [Bind] private SceneObject m_addFriendButton = null!;
    [Bind] private SceneObject m_removeFriendButton = null!;
    [Bind] private SpriteWidget m_badge = null!;
    [Bind] private Label m_rankLabel = null!;
    [Bind] private Label m_badgeNameLabel = null!;
    [Bind] private PassportTab m_passportTab = null!;
    [Bind] private StatisticsTab m_statisticsTab = null!;
    [Bind] private StickersTab m_stickersTab = null!;
    [Bind] private PhotosTab m_photosTab = null!;
    [Bind] private InventoryTab m_inventoryTab = null!;
    [Bind] private LoadingTab m_loadingTab = null!;
    [Bind] private FriendsTab m_friendsTab = null!;
    [Bind] private SceneObject m_avatarModelContainer = null!;
    [Bind("TabsBackground")] private NuvraUIBackground m_tabsBackground = null!;
    [Bind] private SceneObject m_reportUserButton = null!;
    private LuggageTabAbstract[] m_tabs = [];
    private States m_state = States.Showing;
    private float m_timer;
    private CurrentAvatar? m_currentAvatar;
    private LuggageTabAbstract? m_currentTab;

    /// <summary>Held while it is open: its pages fetch something with every turn.</summary>
    private string[] m_packages = [];

    /// <summary>Opened on somebody else's passport: the way back leads out.</summary>
    private bool m_directToRemote;

    public static LuggageScreen? instance { get; private set; }

    /// <summary>The package of what its pages copy.</summary>
    public static string PACKAGE_NAME => instance is { m_packageName: { Length: > 0 } name } ? name : DEFAULT_PACKAGE;

    public States state => m_state;

    public LeaderboardStatus[]? alltimeLeaderboardStatus => m_standings.alltime;

    public LeaderboardStatus[]? weeklyLeaderboardStatus => m_standings.weekly;

    private static AvatarModel? own => Player.instance?.avatar?.data;

    private bool showsFigure => m_currentTab == m_passportTab || m_currentTab == m_inventoryTab || m_currentTab == m_loadingTab;

    protected override void OnInit()
    {
        instance = this;
        m_tabs = [m_passportTab, m_statisticsTab, m_stickersTab, m_photosTab, m_inventoryTab, m_loadingTab, m_friendsTab];
        m_tabsBackground.SetElementColors(NuvraUIElementBase.GetNormalizedColorFromIntArray(NuvraUIBackground.BLUE_BACKGROUND));
        m_remoteAvatarButtons.Active = m_avatarModelContainer.Active = m_reportUserButton.Active = false;
        m_friendsTab.FriendItemClicked += FriendItemClicked;
        ReportUserPopup.UserSuccessfullyReported = OnUserSuccessfullyReported;
        ReportUserPopup.OnPopupClosed = OnReportPopupclosed;
        if (m_defaultTab != null && m_defaultButton != null)
            Open(m_defaultTab, m_defaultButton);
        Request("FriendItem", template => m_friendsTab.FriendItemPrefab = template);
        Request("Statistics-MostPlayed-Item", template => m_statisticsTab.MostPlayedItem = template);
        Request("Statistics-Multiplayer-Item", template => m_statisticsTab.MultiplayerItem = template);
        Request("Statistics-TopGames-Item", template => m_statisticsTab.TopGamesItem = template);
        Request("InventoryItem", template => m_inventoryTab.InventoryItemPrefab = template);
        Request("Photo", template => m_photosTab.PhotoPrefab = template);

        static void Request(string name, Action<Template> take) =>
            PackageManager.instance!.GetAsset($"{PACKAGE_NAME}:{name}", asset => take((Template)asset!));
    }

    protected override void OnDestroyed()
    {
        if (instance != this)
            return;
        instance = null;
        ReportUserPopup.UserSuccessfullyReported = ReportUserPopup.OnPopupClosed = null;
    }

    protected override void OnShow(string? param, string? guid)
    {
        m_packages = PackageManager.instance!.HoldInstead(m_packages, [$"{PACKAGE_NAME}:", "in-app-store:"]);
        m_badge.Object.Active = m_reportUserButton.Active = false;
        m_directToRemote = param == "RemotePassport" && guid != null;
        if (m_directToRemote)
        {
            SwitchToRemoteAvatar(guid!);
            return;
        }
        CreatePaperdoll(guid);
        SetState(States.Showing);
        var (tab, button) = param switch
        {
            "Statistics" => ((LuggageTabAbstract)m_statisticsTab, m_statisticsTabButton),
            "Friends" => (m_friendsTab, m_friendsTabButton),
            "Stickers" => (m_stickersTab, m_stickersTabButton),
            _ => (m_passportTab, m_passportTabButton),
        };
        Open(tab, button);
    }

    protected override void OnHide()
    {
        // A lost connection takes the passport away under it.
        PopupManager.Instance?.Close(PassportTab.BACKGROUNDS);
        m_packages = PackageManager.instance!.HoldInstead(m_packages, []);
        DestroyPaperdoll();
        SaveNewLook();
    }

    protected override void OnButtonClicked(string name)
    {
        // Nothing calls back a passport that closes.
        if (m_state is States.Hiding or States.FinishedHiding)
            return;
        if (name.Contains("tabbutton", StringComparison.OrdinalIgnoreCase))
            OpenTab(name);
        else if (name.Contains("frienditem", StringComparison.OrdinalIgnoreCase))
            SetState(States.IdleRemote);
        else
            Press(name);
    }

    private void OpenTab(string name)
    {
        // Without the record, each page would show one's own things as somebody else's.
        if (m_state == States.LoadingRemote)
            return;
        SoundEffectManager.Instance?.Play("Passport Menu Button");
        m_tabRow.Choose(null);
        SetState(States.TabSwitching);
        (LuggageTabAbstract Tab, Button Button)[] pages =
        [
            (m_passportTab, m_passportTabButton), (m_statisticsTab, m_statisticsTabButton), (m_stickersTab, m_stickersTabButton),
            (m_photosTab, m_photosTabButton), (m_inventoryTab, m_inventoryTabButton), (m_friendsTab, m_friendsTabButton),
        ];
        if (Array.Find(pages, page => page.Button.Object.Name == name) is { Tab: { } tab, Button: { } button })
            Open(tab, button);
    }

    private void Press(string name)
    {
        switch (name)
        {
            case "ExitButton":
                SoundEffectManager.Instance?.Play("Passport Menu exit");
                SetState(States.Hiding);
                break;
            case "FriendBackButton" when m_directToRemote:
                DestroyPaperdoll();
                SetState(States.Hiding);
                break;
            case "FriendBackButton":
                CreatePaperdoll(null);
                m_standings.Request(m_currentAvatar);
                SetState(States.IdlePlayer);
                Open(m_friendsTab, m_friendsTabButton);
                break;
            // Both stand at the same place, and the second click would undo the first.
            case "AddFriendButton" or "RemoveFriendButton" when Stage.Interface.IsSecondClick:
                break;
            case "AddFriendButton" when m_currentAvatar is { data.guid: { } guid }:
                own?.AddFriend(guid);
                Player.instance?.Save();
                break;
            case "RemoveFriendButton" when m_currentAvatar is { data.guid: { } guid }:
                own?.RemoveFriend(guid);
                Player.instance?.Save();
                break;
            case "MessageFriendButton" when m_currentAvatar?.data is { } friend:
                m_menuManager!.SetScreen("MailScreen", $"ChooseRecipient:{friend.guid}:{HebrewInput.HebrewFix(friend.name ?? "")}", false, null);
                break;
            case "ReportUserButton" when m_currentAvatar is { data.guid: { } guid }:
                m_avatarModelContainer.Active = false;
                PopupManager.Instance?.Show("ReportUserPopup", null, guid, false);
                break;
            case "BackgroundCatalogButton":
                m_passportTab.ShowBackgroundCatalog();
                break;
        }
    }

    // ---- Whose passport it is

    public void SwitchToRemoteAvatar(string guid)
    {
        App.Log.Info($"Remote guid: {guid}");
        CreatePaperdoll(guid);
        SetState(States.LoadingRemote);
    }

    public void FriendItemClicked(UIFriendItem item) => SwitchToRemoteAvatar(item.guid);

    private void CreatePaperdoll(string? guid)
    {
        DestroyPaperdoll();
        if (!string.IsNullOrEmpty(guid))
        {
            var doll = RemotePaperdollAvatar.Create(guid);
            m_currentAvatar = new CurrentAvatar(doll);
            doll.AttachPaperdoll(m_avatarModelContainer, m_avatarModelContainer.Layer);
        }
        else if (Player.instance?.avatar is { } avatar)
        {
            m_currentAvatar = new CurrentAvatar(avatar);
            avatar.AttachPaperdoll(m_avatarModelContainer, m_avatarModelContainer.Layer);
        }
    }

    private void DestroyPaperdoll()
    {
        if (m_currentAvatar is { remotePaperdoll: { } doll })
            doll.ReleasePaperdoll();
        else if (m_currentAvatar != null)
            Player.instance?.avatar?.ReleasePaperdoll();
        m_currentAvatar = null;
    }

    private static void SaveNewLook()
    {
        if (!InventoryTab.wasAvatarVisualChanged)
            return;
        Player.instance?.GenerateProfilePicture();
        Player.instance?.Save();
    }

    // ---- Pages

    private void Open(LuggageTabAbstract tab, Button? button)
    {
        SetTab(tab);
        m_tabRow.Choose(button);
    }

    private void SetTab(LuggageTabAbstract tab)
    {
        if (m_currentTab == m_inventoryTab)
        {
            m_inventoryTab.CloseCategoryButtonsGrid(true);
            SaveNewLook();
        }
        m_currentTab = tab;
        if (tab == m_friendsTab)
            foreach (var button in tab.Object.GetAll<Button>(withInactive: true))
                RegisterButton(button);
        m_photoLimitNotification.Active = tab != m_photosTab && PhotosManager.instance is { limitState: not PhotosManager.LimitState.Normal };
        m_avatarModelContainer.Active = showsFigure;
        foreach (var page in m_tabs)
            page.Object.Active = page == tab;
        m_badge.Object.Active = tab == m_passportTab;
        // It stands on the first page only, and comes back there once the server has been asked again.
        m_reportUserButton.Active &= tab == m_passportTab;
        tab.Init(tab == m_friendsTab && m_state == States.IdleRemote ? "remote" : null, m_currentAvatar);
    }

    private void ShowRank()
    {
        var level = m_currentAvatar?.data?.GetRank() ?? 0;
        m_badge.Name = PlayerLevelManager.instance?.GetBadgeSpriteName(level) ?? "";
        m_rankLabel.Text = level.ToString(CultureInfo.InvariantCulture);
        StringManager.SetText(m_badgeNameLabel, PlayerLevelManager.instance?.GetBadgeName(level) ?? "");
    }

    // ---- Reports

    public void OnUserSuccessfullyReported() => m_reportUserButton.Active = false;

    /// <summary>The thanks may come when another page is open.</summary>
    public void OnReportPopupclosed() => m_avatarModelContainer.Active = showsFigure;

    private void CheckReportButton() => UserReportingAPI.GetStatus((success, status) => m_reportUserButton.Active =
        success && status is { canReport: true } && m_currentAvatar is { isRemote: true, data: { } shown } && shown.guid != own?.guid && m_currentTab == m_passportTab);

    // ---- States

    private void SetState(States state)
    {
        m_state = state;
        switch (state)
        {
            case States.IdlePlayer:
                m_panelContainer.LocalScale = Vector3.One;
                m_remoteAvatarButtons.Active = m_reportUserButton.Active = false;
                ShowRank();
                break;
            case States.IdleRemote:
                CheckReportButton();
                m_standings.Request(m_currentAvatar);
                m_panelContainer.LocalScale = Vector3.One;
                m_remoteAvatarButtons.Active = true;
                ShowRank();
                if (m_currentTab == m_friendsTab)
                    Open(m_passportTab, m_passportTabButton);
                break;
            case States.Showing:
                m_timer = 0;
                CheckReportButton();
                m_standings.Request(m_currentAvatar);
                m_panelContainer.LocalScale = new Vector3(MINIMAL_SCALE);
                m_remoteAvatarButtons.Active = false;
                // Not only once the standings are there: the page is read before that.
                ShowRank();
                break;
            case States.Hiding:
                m_timer = 0;
                break;
            case States.TabSwitching:
                m_timer = 0;
                // It may still have been opening.
                m_panelContainer.LocalScale = Vector3.One;
                break;
            case States.FinishedHiding:
                m_remoteAvatarButtons.Active = false;
                m_menuManager!.SetScreen("HUD", true);
                break;
            case States.LoadingRemote:
                m_panelContainer.LocalScale = Vector3.One;
                Open(m_loadingTab, null);
                break;
        }
    }

    protected override void OnFrameStep()
    {
        if (!initialized)
            return;
        m_timer += App.Clock.Delta;
        switch (m_state)
        {
            case States.IdleRemote:
                var isFriend = m_currentAvatar is { data.guid: { } guid } && own?.IsFriend(guid) == true;
                m_addFriendButton.Active = !isFriend;
                m_removeFriendButton.Active = isFriend;
                break;
            case States.Showing:
                m_panelContainer.LocalScale = new Vector3(Easing.Apply(MINIMAL_SCALE, 1, m_timer, SHOW_ANIMATION_DURATION, EasingType.OUT_BACK, 0.5f));
                if (m_timer >= SHOW_ANIMATION_DURATION && m_standings.complete)
                    Rest();
                break;
            case States.Hiding:
                m_panelContainer.LocalScale = new Vector3(Easing.Apply(1, MINIMAL_SCALE, m_timer, HIDE_ANIMATION_DURATION, EasingType.IN_BACK, 0.75f));
                if (m_timer >= HIDE_ANIMATION_DURATION)
                    SetState(States.FinishedHiding);
                break;
            case States.TabSwitching when m_timer >= SWITCH_ANIMATION_DURATION:
                Rest();
                break;
            case States.LoadingRemote when m_currentAvatar is { remotePaperdoll.ready: true }:
                SetState(States.IdleRemote);
                Open(m_passportTab, m_passportTabButton);
                break;
        }
    }

    private void Rest() => SetState(m_currentAvatar is { isRemote: true } ? States.IdleRemote : States.IdlePlayer);
}

using Nuvra.Bot;

namespace Nuvra.Client.Startup;

/// <summary>
/// Drives a session: login, realm, the player's avatar, the world, and back again when something fails. It also knows the
/// facts about the running client that everyone asks for.
/// </summary>
public class Game : Component
{
    public enum State
    {
        Loading,
        IdleGateway,
        ConnectGameServer,
        InitializingAfterLogin,
        InitializingAvatar,
        InitializingAfterAvatar,
        EnteringGame,
        InGame,
        ForceDisconnect,
        InActivity,
        ReconnectGateway,
        AdvanceToRealmsScreen,
        RequestMailAuthenticationStatus,
    }

    /// <summary>Why the last session ended, which also says how the next one begins.</summary>
    public enum DisconnectState
    {
        Normal = 0,
        ChangeAvatar = 1,
        ChooseRealm = 2,
    }

    public const string VERSION = "1.3.50";

    private const string INIT_TAG_BEFORE_AVATAR = "after_login_before_avatar";
    private const string INIT_TAG_AFTER_AVATAR = "after_login_after_avatar";
    private const string INIT_TAG_IN_LANDING_ZONE = "in_landing_zone";
    private const string COINS = "coins";
    private const float FADE_SECONDS = 0.25f;
    private const int BANNED = 3;

    private State m_state;
    private DisconnectState m_disconnectState;
    private string m_activityId = "";
    private bool m_isMultiplayer;
    private string m_avatarId = "";
    private bool m_hasTriedAgain;

    public static Game? instance { get; private set; }

    /// <summary>Not the service that players use.</summary>
    public static bool isDevelopment => GatewayClient.instance.selectedEnv != "prod";

    /// <summary>The player is in the world.</summary>
    public bool idle => m_state == State.InGame;

    public State state => m_state;

    public string currentRealm { get; private set; } = "";

    /// <summary>"he_IL" or "en_US".</summary>
    public string? GetLocale(bool toLowerCase = false)
    {
        var locale = Config.Instance?.GetValue<string>("locale", null);
        return toLowerCase ? locale?.Trim().ToLowerInvariant() : locale;
    }

    /// <summary>The package with the client's own lists and settings.</summary>
    public string? GetDataFolderName() => Config.Instance?.GetValue<string>("data_folder", null);

    // ---- Life

    protected override void OnCreated()
    {
        instance = this;
        Stage.Scenes.KeepForever(Object);
        SetState(State.Loading);
    }

    protected override void OnDestroyed()
    {
        if (instance == this)
            instance = null;
    }

    protected override void OnEnabled()
    {
        Loader.OnLoadingComplete += OnLoadingComplete;
        AuthClient.OnAuthenticateSuccess += OnAuthenticated;
        AuthClient.OnAuthenticateError += OnAuthenticationFailed;
        GameClient.OnConnected += OnGameConnected;
        GameClient.OnConnectError += OnGameConnectError;
        GameClient.OnDisconnected += OnGameDisconnected;
        GatewayClient.OnConnected += OnGatewayConnected;
        GatewayClient.OnConnectError += OnGatewayConnectError;
        GatewayClient.OnDisconnected += OnGatewayDisconnected;
        ZoneManager.OnZoneInitFailed += OnZoneInitFailed;
        ActivityBase.OnActivityAborted += OnActivityAborted;
        RealmsManager.OnRealmListUpdated += OnRealmListUpdated;
    }

    protected override void OnDisabled()
    {
        Loader.OnLoadingComplete -= OnLoadingComplete;
        AuthClient.OnAuthenticateSuccess -= OnAuthenticated;
        AuthClient.OnAuthenticateError -= OnAuthenticationFailed;
        GameClient.OnConnected -= OnGameConnected;
        GameClient.OnConnectError -= OnGameConnectError;
        GameClient.OnDisconnected -= OnGameDisconnected;
        GatewayClient.OnConnected -= OnGatewayConnected;
        GatewayClient.OnConnectError -= OnGatewayConnectError;
        GatewayClient.OnDisconnected -= OnGatewayDisconnected;
        ZoneManager.OnZoneInitFailed -= OnZoneInitFailed;
        ActivityBase.OnActivityAborted -= OnActivityAborted;
        RealmsManager.OnRealmListUpdated -= OnRealmListUpdated;
    }

    protected override void OnFrameStep()
    {
        switch (m_state)
        {
            case State.InitializingAfterLogin when InitializationManager.Instance!.IsDone(INIT_TAG_BEFORE_AVATAR):
                SetState(State.RequestMailAuthenticationStatus);
                break;
            case State.InitializingAvatar when Player.instance is { ready: true, avatar.ready: true }:
                SetState(State.InitializingAfterAvatar);
                break;
            case State.InitializingAfterAvatar when InitializationManager.Instance!.IsDone(INIT_TAG_AFTER_AVATAR):
                if (Config.Instance?.GetValue<string>("landing-zone", null) is { Length: > 0 } landing)
                    avatar!.zone = landing;
                SetState(State.EnteringGame);
                break;
            case State.EnteringGame when ChatManager.instance is { ready: true }:
                SetState(State.InGame);
                break;
            case State.ForceDisconnect:
                SetState(State.ReconnectGateway);
                break;
        }
        if (m_state != State.Loading)
            Stage.IsCovered = MenuManager.Instance?.currentScreenName == "LoadingScreen" && PopupManager.Instance is not { showing: true };
        // A popup closes by itself.
        if (Stage.Input.WentDown(Key.Escape) && PopupManager.Instance is { initialized: true, showing: false } popups && !CloseWhatIsOpen())
            popups.Show("ExitConfirmationPopup", OnExitAnswered, "POPUP_EXIT_CONFIRMATION", false);
    }

    /// <summary>One thing at a time.</summary>
    private bool CloseWhatIsOpen()
    {
        if (Stage.Interface.Selected?.Get<TextInput>() is not { } line)
            return MenuManager.Instance?.GetCurrentScreen()?.OnEscape() == true;
        line.Selected = false;
        return true;
    }

    private void OnExitAnswered(bool canceled, string[]? param)
    {
        if (!canceled)
            Stage.Quit();
    }

    private static AvatarModel? avatar => Player.instance?.avatar?.data;

    // ---- What others ask for

    /// <summary>Connects to the game server of a realm.</summary>
    public void ConnectToGame(RealmModel realm)
    {
        GatewayClient.instance.SuppressDisconnect(true);
        currentRealm = realm.name ?? "";
        ShowScreen("LoadingScreen");
        if (m_avatarId != AuthClient.instance!.avatarId)
            ForgetPlayer();
        m_avatarId = AuthClient.instance.avatarId;
        GameClient.instance.Connect(AuthClient.instance.loginToken, m_avatarId, realm.ip ?? "", realm.port, currentRealm);
        SetState(State.ConnectGameServer);
    }

    /// <summary>Leaves the world for a mini-game.</summary>
    public void StartActivity(string activityId, bool isMultiplayer)
    {
        if (m_state != State.InGame)
            return;
        m_activityId = activityId;
        m_isMultiplayer = isMultiplayer;
        SetState(State.InActivity);
    }

    /// <summary>Comes back from one.</summary>
    public void ResumeGame()
    {
        if (ActivityManager.instance is { inActivity: true } activities)
            activities.StopActivity();
        ShowScreen("LoadingScreen");
        SetState(State.EnteringGame);
    }

    /// <summary>Ends the session and begins the next one.</summary>
    public void ForceDisconnect(DisconnectState reason)
    {
        if (m_state == State.InActivity || ActivityManager.instance is { inActivity: true })
            ActivityManager.instance?.StopActivity();
        AnalyticsManager.Instance?.ReportEvent("force_disconnect", new() { ["disconnect_reason"] = reason.ToString() });
        if (m_state is State.Loading or State.IdleGateway or State.ForceDisconnect)
            return;
        m_disconnectState = reason;
        SetState(State.ForceDisconnect);
    }

    // ---- States

    private void SetState(State next)
    {
        m_state = next;
        switch (next)
        {
            case State.Loading:
                if (Stage.Lookup.First<Loader>() == null)
                    Stage.Create("Loader").Add<Loader>();
                break;
            case State.IdleGateway:
                ShowScreen("LoadingScreen");
                AvatarManager.instance?.Enable();
                AuthClient.instance!.CheckDeviceBlacklisted(App.platform.Device.Id, OnDeviceChecked);
                break;
            case State.InitializingAfterLogin:
                InitializationManager.Instance!.Init(INIT_TAG_BEFORE_AVATAR, true);
                break;
            case State.RequestMailAuthenticationStatus:
                AuthClient.instance!.RequestMailAuthenticationStatus(OnMailStatus);
                break;
            case State.InitializingAvatar:
                Player.instance!.SetPlayerAvatar(m_avatarId);
                break;
            case State.InitializingAfterAvatar:
                GrantMailCoins();
                InitializationManager.Instance!.Init(INIT_TAG_AFTER_AVATAR, true);
                break;
            case State.EnteringGame:
                AvatarManager.instance?.Enable();
                ChatManager.instance!.EnterLastPlace();
                break;
            case State.InGame:
                PlayerInput.instance?.Enable();
                NotificationsManager.Instance?.ScheduleNotification(NotificationsManager.NotificationID.Connect);
                InitializationManager.Instance!.Init(INIT_TAG_IN_LANDING_ZONE, true);
                ApplySavedVolumes();
                break;
            case State.ForceDisconnect:
                TearDown();
                break;
            case State.InActivity:
                ChatManager.instance?.LeaveRoom();
                AvatarManager.instance?.Disable();
                PlayerInput.instance?.Disable();
                ActivityManager.instance?.StartActivity(m_activityId, m_isMultiplayer);
                // Nobody may stay between the world and a game that there is not.
                if (ActivityManager.instance is not { inActivity: true })
                    ResumeGame();
                break;
            case State.ReconnectGateway:
                PopupManager.Instance?.DropQuestions();
                ShowScreen("GenericPleaseWaitScreen");
                GatewayClient.instance.SuppressDisconnect(false);
                if (GatewayClient.instance.isConnected)
                    SetState(State.IdleGateway);
                else
                    GatewayClient.instance.ConnectToConfiguredGateway();
                break;
            case State.AdvanceToRealmsScreen:
                if (m_disconnectState == DisconnectState.ChooseRealm)
                    ShowScreen("RealmsScreen");
                RealmsManager.instance?.GetRealms();
                break;
        }
    }

    private static void ShowScreen(string name) => MenuManager.Instance?.SetScreen(name, true);

    /// <summary>Offers the avatars that this device remembers, if there are any.</summary>
    public static void ShowLogin() => ShowScreen(StoredSessionManager.instance is { hasStoredSession: true } ? "LoginExistingScreen" : "ChooseLoginRegisterScreen");

    /// <summary>Thanks for a confirmed e-mail address, once, and notes it in the avatar's record.</summary>
    public static void GrantMailCoins()
    {
        if (AuthClient.instance!.mailAuthStatus is not { isValidated: true } || avatar!.GetTrackedEvent("mail_auth") != 0)
            return;
        avatar.AddCurrency(COINS, Config.Instance!.GetValue("mail_auth_coins_amount", 0));
        avatar.SetTrackedEvent("mail_auth", 1);
    }

    private static void ApplySavedVolumes()
    {
        if (avatar!.HasTrackedEvent("saved_music_volume"))
        {
            App.Log.Info("[Game] Settings saved music volume.");
            MusicManager.instance?.SetVolume(avatar.GetTrackedEvent("saved_music_volume") / 100f);
        }
        if (avatar.HasTrackedEvent("saved_sfx_volume"))
        {
            App.Log.Info("[Game] Settings saved sfx volume.");
            SoundEffectManager.Instance?.SetVolume(avatar.GetTrackedEvent("saved_sfx_volume") / 100f);
        }
    }

    private static void TearDown()
    {
        UIPrerequisitesManager.instance?.ResetStatus();
        HUDChat.ResetChatLockingStatus();
        MusicManager.instance?.Stop();
        Player.instance?.RemovePlayerAvatar();
        ChatManager.instance?.Disconnect();
        MissionManager.instance?.Teardown();
        EventManager.instance?.Teardown();
        MailMessageManager.instance?.Teardown();
        ZoneListManager.instance?.Teardown();
        PlayerRoomStore.instance?.Teardown();
        DailyBonusManager.instance?.ClearData();
        RateUsPopupManager.Instance?.Teardown();
        AvatarManager.instance?.Teardown();
        AchievementManager.instance?.Teardown();
        AuthClient.instance?.Logout();
        GameClient.instance.Disconnect();
    }

    /// <summary>Somebody else comes, as after a start.</summary>
    private static void ForgetPlayer()
    {
        ActivityManager.instance?.ForgetPlayer();
        ChatManager.instance?.ForgetPlayer();
        MenuManager.Instance?.ForgetPlayer();
        // What they tell is about the last one, and a level's popup pays whoever sees it.
        PopupManager.Instance?.CloseAllPopups();
        // Whoever never chose a loudness has none in the record.
        MusicManager.instance?.SetVolume(1);
        SoundEffectManager.Instance?.OnProfileLoaded();
    }

    // ---- Logging in

    private void OnLoadingComplete()
    {
        MenuFader.Instance?.FadeIn(FADE_SECONDS, null);
        SetState(State.IdleGateway);
    }

    /// <summary>A gateway that is lost meanwhile is told by its own popup, which begins anew.</summary>
    private void OnDeviceChecked(bool success, AuthClient.DeviceBanResponse? ban)
    {
        if (success && ban!.blacklisted)
            ShowDeviceBan(false, null);
        else if (GatewayClient.instance.isConnected)
            OpenFirstScreen();
    }

    /// <summary>There is no way past it.</summary>
    private void ShowDeviceBan(bool canceled, string[]? param) =>
        PopupManager.Instance?.ShowBannedPopup("SCREEN_LOGIN__DEVICE_BANNED", ShowDeviceBan);

    private void OpenFirstScreen()
    {
        // It logs in by itself as soon as there are realms, and the server takes only one login on a connection.
        if (NuvratPlayer.instance != null)
        {
            RealmsManager.instance?.GetRealms();
            return;
        }
        if (m_disconnectState != DisconnectState.ChangeAvatar && AuthClient.instance!.AuthenticateAgain())
            return;
        StoredSessionManager.instance?.LoadMissed();
        if (StoredSessionManager.instance is not { hasStoredSession: true } sessions)
            AuthClient.instance!.RequestNewAvatarGeneration(App.platform.Device.Id, OnTemporaryAccount);
        else if (m_disconnectState == DisconnectState.ChangeAvatar)
            ShowScreen("LoginExistingScreen");
        else
        {
            var last = sessions.allSessions[0];
            AuthClient.instance!.Authenticate(last.username, last.password, last.rememberAvatar, last.rememberPassword);
        }
    }

    private void OnTemporaryAccount(bool success, AuthClient.TemporaryAvatarData? account)
    {
        if (success)
            AuthClient.instance!.Authenticate(account!.username ?? "", account.password ?? "", true, true);
        else if (GatewayClient.instance.isConnected && !m_hasTriedAgain)
        {
            m_hasTriedAgain = true;
            ShowError("REGISTRATION_ERROR_AUTO_GENERATING", State.ReconnectGateway);
        }
        // Where the day's new avatars are used up, as in a school, whoever has one must still get in.
        else if (GatewayClient.instance.isConnected)
            ShowScreen("ChooseLoginRegisterScreen");
    }

    private void OnAuthenticated() => SetState(State.AdvanceToRealmsScreen);

    /// <summary>Whatever it is. It also comes when the session ends meanwhile, and must not hold that up.</summary>
    private void OnMailStatus(bool success, AuthClient.MailAuthResponseData status)
    {
        if (m_state == State.RequestMailAuthenticationStatus)
            SetState(State.InitializingAvatar);
    }

    /// <summary>An automatic login was refused: the player must choose, or would wait for ever.</summary>
    private void OnAuthenticationFailed(int code, string? message)
    {
        if (m_state != State.IdleGateway || MenuManager.Instance?.currentScreenName != "LoadingScreen")
            return;
        if (code == BANNED)
            PopupManager.Instance?.ShowBannedPopup(message ?? "", static (_, _) => ShowLogin());
        else if (GatewayClient.instance.isConnected)
            ShowLogin();
    }

    private void OnRealmListUpdated(RealmModel[] realms)
    {
        if (m_state != State.AdvanceToRealmsScreen || m_disconnectState == DisconnectState.ChooseRealm)
            return;
        RealmModel? best = null;
        foreach (var realm in realms)
            if ((realm.currentPlayers < realm.maxNumPlayers || realm.maxNumPlayers == 0) && realm.currentPlayers > (best?.currentPlayers ?? -1))
                best = realm;
        if (best != null)
        {
            ConnectToGame(best);
            return;
        }
        m_disconnectState = DisconnectState.ChooseRealm;
        SetState(State.AdvanceToRealmsScreen);
    }

    // ---- Connections

    private void OnGameConnected()
    {
        if (m_state == State.ConnectGameServer)
            SetState(State.InitializingAfterLogin);
    }

    private void OnGameConnectError(int code, string message)
    {
        if (m_state == State.ConnectGameServer)
            ShowError("ERROR_NOTIFICATION_POPUP__TIMEOUT", State.ReconnectGateway);
    }

    private void OnGameDisconnected(GameClient.DisconnectType type, string message)
    {
        if (type == GameClient.DisconnectType.ClientRequest)
        {
            App.Log.Info("[Game] Requested disconnect.");
            return;
        }
        App.Log.Error("[Game] Client deauthorized...");
        if (type == GameClient.DisconnectType.ConnectElsewhere)
            AuthClient.instance?.ForgetLogin();
        if (type == GameClient.DisconnectType.Banned)
            PopupManager.Instance?.ShowBannedPopup(message, null);
        else
            PopupManager.Instance?.ShowDisconnectPopup($"[Game] {type}: {message}");
    }

    /// <summary>Also after a reconnection, whatever went on; only the start has its own way on.</summary>
    private void OnGatewayConnected()
    {
        if (m_state == State.Loading)
            return;
        PackageManager.instance?.RenewManifest();
        SetState(State.IdleGateway);
    }

    private void OnGatewayConnectError(int code, string message)
    {
        if (m_state != State.Loading)
            ShowError("ERROR_NOTIFICATION_POPUP__TIMEOUT", State.ReconnectGateway);
    }

    private void OnGatewayDisconnected(int code, string message)
    {
        if (PopupManager.Instance is not { initialized: true })
            App.Log.Warning($"[Game] Gateway disconnected but popupmanager not ready. Code: {code} message: {message}");
        else if (m_state != State.Loading)
            ShowError("ERROR_NOTIFICATION_POPUP__DISCONNECTED", State.ReconnectGateway);
    }

    private void ShowError(string text, State next) =>
        PopupManager.Instance?.Show("ErrorNotificationPopup", (_, _) => SetState(next), text, false);

    private void OnZoneInitFailed()
    {
        App.Log.Warning($"[Game] Could not connect to player zone ({avatar?.zone})...");
        ForceDisconnect(DisconnectState.Normal);
    }

    private void OnActivityAborted()
    {
        if (m_state == State.InActivity)
            ResumeGame();
    }
}

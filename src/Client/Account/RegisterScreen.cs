using RegisterError = Nuvra.Client.Account.RegistrationClient.RegisterError;

namespace Nuvra.Client.Account;

/// <summary>
/// Gives an avatar a name and a password, so that it is found again on any computer; or, before a login, makes a new one.
/// Shown with "appearance" it changes how the avatar looks.
/// </summary>
public class RegisterScreen : MenuScreen
{
    private enum Page
    {
        ChooseAvatar = 0,
        UserDetails1 = 1,
        Complete = 2,
    }

    public enum State
    {
        Idle = 0,
        ValidatingUsername = 1,
        ValidatingPassword = 2,
        SubmittingRegistration = 3,
        SubmittingLogin = 4,
    }

    private const string APPEARANCE = "appearance";

    /// <summary>Letters of a name that somebody types; those that the server makes up are longer.</summary>
    private const int TYPED_NAME_LENGTH = 8;

    /// <summary>Seconds after which the new look is shown, even if nobody said that all is saved.</summary>
    private const float LONGEST_SAVE = 5;

    private static readonly string[] PAGE_NAMES = ["ChooseAvatarPage", "UserDetailsPage", "CompletePage"];

    /// <summary>Looks to choose from; the tiles have the same names.</summary>
    private static readonly (string tile, AvatarModel.Gender gender, int skinTone)[] PRESETS =
    [
        ("Male1", AvatarModel.Gender.Male, 0), ("Male2", AvatarModel.Gender.Male, 1), ("Male3", AvatarModel.Gender.Male, 2),
        ("Female1", AvatarModel.Gender.Female, 0), ("Female2", AvatarModel.Gender.Female, 1), ("Female3", AvatarModel.Gender.Female, 2),
    ];

    private readonly SceneObject?[] m_pages = new SceneObject?[PAGE_NAMES.Length];
    private readonly SceneObject?[] m_markers = new SceneObject?[PAGE_NAMES.Length];
    private readonly OfflineAvatarWidget?[] m_tiles = new OfflineAvatarWidget?[PRESETS.Length];

    [Bind("InputUser")] private HebrewInput m_user = null!;
    [Bind("InputPassword")] private HebrewInput m_password = null!;
    [Bind("Placeholder")] private Label m_placeholder = null!;
    [Bind("NameError")] private FormFieldErrorWidget m_nameError = null!;
    [Bind("PasswordError")] private FormFieldErrorWidget m_passwordError = null!;
    [Bind("RememberUser")] private Toggle m_rememberUser = null!;
    [Bind("RememberPassword")] private Toggle m_rememberPassword = null!;
    [Bind("SelectAvatarButton")] private Button m_select = null!;
    [Bind("SubmitUserDetails1Button")] private Button m_submit = null!;
    [Bind("UnlockUsernameButton")] private Button m_unlock = null!;
    [Bind("UnlockUsernameLabel")] private Label m_unlockLabel = null!;
    [Bind("ExistingUserButton")] private SceneObject m_existingUser = null!;
    [Bind("Details1BackButton")] private SceneObject m_leave = null!;
    [Bind("RulesBackButton")] private SceneObject m_toLooks = null!;
    [Bind("ChooseAvatarTitlePress")] private TweenScale m_titleTween = null!;
    [Bind("CompleteAvatar")] private OfflineAvatarWidget m_completeAvatar = null!;
    [Bind("ProgressBar")] private SceneObject m_progress = null!;
    [Bind("PleaseWaitOverlay")] private PleaseWaitOverlay m_overlay = null!;
    [Bind("Greeter")] private Greeter m_greeter = null!;

    private int m_minName;
    private int m_maxName;
    private int m_minPassword;
    private int m_maxPassword;
    private Page? m_page;
    private State m_state;
    private int m_selectedAvatar = -1;
    private bool m_isAppearanceMode;
    private string m_originalUsername = "";
    private string m_cachedUsername = "";
    private string m_cachedPassword = "";

    /// <summary>Seconds that the save of the new look may still take; 0 while nobody waits for one.</summary>
    private float m_saveTimer;

    /// <summary>None before a login: then a new avatar is made.</summary>
    private static AvatarModel? avatar => Player.instance?.avatar?.data;

    protected override void OnInit()
    {
        for (var i = 0; i < PAGE_NAMES.Length; i++)
        {
            Binding.BindGameObject(this, ref m_pages[i], PAGE_NAMES[i]);
            Binding.BindGameObject(this, ref m_markers[i], $"Step{i + 1}-Blue");
        }
        for (var i = 0; i < PRESETS.Length; i++)
            Binding.BindComponent(this, ref m_tiles[i], PRESETS[i].tile);
        m_minName = Config.Instance?.GetValue("username_min", 4) ?? 4;
        m_maxName = Config.Instance?.GetValue("username_max", 8) ?? 8;
        m_minPassword = Config.Instance?.GetValue("password_min", 6) ?? 6;
        m_maxPassword = Config.Instance?.GetValue("password_max", 10) ?? 10;
        SetTextReversed("WarningLabel", "SCREEN_REGISTER__COOKIE_WARNING");
        SetText("RegistrationFinishedTitle", "SCREEN_REGISTER__FINISHED_TITLE");
        SetText("UserDetails1Title", "SCREEN_REGISTER__USER_DETAILS_TITLE");
        SetText("ExistingUserLabel", "SCREEN_REGISTER__EXISTING_AVATAR_BUTTON_LABEL");
        SetText("SelectAvatarLabel", "SCREEN_REGISTER__CHOOSE_AVATAR_BUTTON_LABEL");
        SetText("SubmitUserDetails1Label", "SCREEN_REGISTER__DETAILS1_BUTTON_LABEL");
        SetText("FinishedLabel", "SCREEN_REGISTER__REGISTRATION_FINISHED_BUTTON_LABEL");
        StringManager.SetText(m_unlockLabel, "SCREEN_REGISTER__UNLOCK_NAME_BUTTON");
        StringManager.SetText(m_rememberUser.Object.Child("Label")!.Get<Label>(), "SCREEN_LOGIN__REMEMBER_USER");
        StringManager.SetText(m_rememberPassword.Object.Child("Label")!.Get<Label>(), "SCREEN_LOGIN__REMEMBER_PASS");
        m_user.UIInput!.DefaultText = StringManager.Format("SCREEN_REGISTER__USER_LABEL");
        m_placeholder.Text = StringManager.Format("SCREEN_REGISTER__USER_LABEL_PLACEHOLDER", m_minName, m_maxName);
        m_password.UIInput!.DefaultText = StringManager.Format("SCREEN_REGISTER__PASS_LABEL", m_minPassword, m_maxPassword);
        m_user.UIInput.Changed.Add(() => HideError(m_user, m_nameError));
        m_user.UIInput.Submitted.Add(OnNameSubmitted);
        m_password.UIInput.Changed.Add(OnPasswordChanged);
        m_password.UIInput.Submitted.Add(OnPasswordSubmitted);
    }

    protected override void OnEnabled()
    {
        RegistrationClient.OnRegistrationSuccess += OnRegistrationSuccess;
        RegistrationClient.OnRegistrationFailed += OnRegistrationFailed;
        RegistrationClient.OnValidationSuccess += OnValidationSuccess;
        RegistrationClient.OnValidationFailed += OnValidationFailed;
        AuthClient.OnAuthenticateError += OnAuthenticateError;
        AvatarAPI.OnAppearanceChange += OnAppearanceChange;
        Player.OnAvatarSaved += OnAvatarSaved;
    }

    protected override void OnDisabled()
    {
        RegistrationClient.OnRegistrationSuccess -= OnRegistrationSuccess;
        RegistrationClient.OnRegistrationFailed -= OnRegistrationFailed;
        RegistrationClient.OnValidationSuccess -= OnValidationSuccess;
        RegistrationClient.OnValidationFailed -= OnValidationFailed;
        AuthClient.OnAuthenticateError -= OnAuthenticateError;
        AvatarAPI.OnAppearanceChange -= OnAppearanceChange;
        Player.OnAvatarSaved -= OnAvatarSaved;
    }

    protected override void OnShow(string? param, string? guid)
    {
        m_isAppearanceMode = param == APPEARANCE;
        var mode = m_isAppearanceMode ? "_APPERANCE" : "";
        SetText("ChooseAvatarTitle", "SCREEN_REGISTER__CHOOSE_AVATAR_TITLE" + mode);
        SetText("ChooseAvatarTitlePress", "SCREEN_REGISTER__CHOOSE_AVATAR_TITLE_PRESS" + mode);
        BecomeIdle();
        m_saveTimer = 0;
        ShowPresets();
        m_submit.Enabled = false;
        m_password.UIInput!.Password = true;
        HideError(m_user, m_nameError);
        HideError(m_password, m_passwordError);
        m_rememberUser.Value = m_rememberPassword.Value = true;
        m_titleTween.Replay();

        var isNew = avatar == null;
        m_originalUsername = avatar?.name ?? "";
        m_existingUser.Active = m_progress.Active = m_toLooks.Active = isNew;
        m_leave.Active = m_unlock.Object.Active = !isNew;
        foreach (var marker in m_markers)
            marker!.Active = true;
        if (isNew)
            EnableUsernameEdit();
        else
            EnableUsernameReset();
        m_page = null;
        SetPage(m_isAppearanceMode || isNew ? Page.ChooseAvatar : Page.UserDetails1);
    }

    protected override void OnHide()
    {
        KeyboardManager.instance?.Close();
        m_completeAvatar.SetAvatar(null);
        foreach (var tile in m_tiles)
            tile!.SetAvatar(null);
        m_overlay.Object.Active = false;
    }

    /// <summary>Whoever waits for an answer waits for it here. Behind the last page there is only the way on.</summary>
    public override bool OnEscape()
    {
        if (m_state != State.Idle || m_overlay.Object.Active)
            return true;
        if (m_page != Page.Complete)
            return base.OnEscape();
        OnButtonClicked("LoginAfterRegisterButton");
        return true;
    }

    protected override void OnFrameStep()
    {
        if (m_saveTimer > 0 && (m_saveTimer -= App.Clock.RealDelta) <= 0)
            BeginAnew();
        if (m_page != Page.UserDetails1)
            return;
        var (name, password) = (m_user.UIInput!, m_password.UIInput!.Text.Length);
        m_placeholder.Object.Active = !name.Locked && !name.Selected && name.Text.Length == 0;
        m_submit.Enabled = (name.Locked || name.Text.Length >= m_minName && name.Text.Length <= m_maxName) && password >= m_minPassword && password <= m_maxPassword;
    }

    protected override void OnButtonClicked(string name)
    {
        switch (name)
        {
            case "ExistingUserButton":
                m_menuManager!.SetScreen("LoginScreen", false);
                break;
            case "RegistrationBackButton" or "Details1BackButton":
                m_menuManager!.Back();
                break;
            case "SelectAvatarButton" when m_selectedAvatar >= 0:
                if (m_isAppearanceMode)
                    ConfirmAppearance();
                else
                    SetPage(Page.UserDetails1);
                break;
            case "RulesBackButton":
                m_markers[(int)Page.UserDetails1]!.Active = true;
                SetPage(Page.ChooseAvatar);
                break;
            case "UnlockUsernameButton" when m_user.UIInput!.Locked:
                StringManager.SetText(m_unlockLabel, "SCREEN_REGISTER__RESET_NAME_BUTTON");
                EnableUsernameEdit();
                m_user.UIInput.Selected = true;
                break;
            case "UnlockUsernameButton":
                StringManager.SetText(m_unlockLabel, "SCREEN_REGISTER__UNLOCK_NAME_BUTTON");
                EnableUsernameReset();
                break;
            case "ShowPasswordButton":
                m_password.UIInput!.Password = !m_password.UIInput.Password;
                m_password.UIInput.Selected = true;
                break;
            case "SubmitUserDetails1Button" when m_state == State.Idle:
                SubmitUserDetails();
                break;
            case "LoginAfterRegisterButton" when m_state == State.Idle:
                Wait("SCREEN_LOGIN__PLEASE_WAIT");
                BeginAnew();
                break;
            default:
                if (Array.FindIndex(PRESETS, preset => preset.tile == name) is >= 0 and var pressed)
                    Select(pressed, immediate: false);
                break;
        }
    }

    // ---- Looks

    /// <summary>All six, with the avatar's own look chosen. A new avatar has none yet.</summary>
    private void ShowPresets()
    {
        for (var i = 0; i < PRESETS.Length; i++)
        {
            m_tiles[i]!.SetAvatar(OfflineAvatar.Create(PRESETS[i].gender, PRESETS[i].skinTone, ""));
            m_tiles[i]!.Object.Active = true;
        }
        m_selectedAvatar = -1;
        m_select.Enabled = false;
        if (avatar is { } own && Array.FindIndex(PRESETS, preset => preset.gender == own.gender && preset.skinTone == own.skinTone) is >= 0 and var current)
            Select(current, immediate: true);
    }

    private void Select(int preset, bool immediate)
    {
        if (preset == m_selectedAvatar)
            return;
        if (m_selectedAvatar >= 0)
            m_tiles[m_selectedAvatar]!.SetSelected(false, immediate);
        m_selectedAvatar = preset;
        m_tiles[preset]!.SetSelected(true, immediate);
        m_select.Enabled = true;
        if (immediate)
            return;
        m_titleTween.ToStart();
        m_titleTween.Enabled = false;
    }

    /// <summary>The chosen look; an avatar that looks like none of the six stays as it is.</summary>
    private (AvatarModel.Gender gender, int skinTone) look => m_selectedAvatar >= 0
        ? (PRESETS[m_selectedAvatar].gender, PRESETS[m_selectedAvatar].skinTone)
        : (avatar?.gender ?? default, avatar?.skinTone ?? 0);

    private void ConfirmAppearance()
    {
        ShowTiles(false);
        PopupManager.Instance?.Show("OkCancelPopup", OnAppearanceConfirmed, "SCREEN_REGISTER__CONFIRM_CHANGE_APPEARANCE", false);
    }

    private void OnAppearanceConfirmed(bool canceled, string[]? param)
    {
        if (canceled)
        {
            ShowTiles(true);
            return;
        }
        Wait("SCREEN_LOGIN__PLEASE_WAIT");
        AvatarAPI.UpdateApperance(look.gender, look.skinTone);
    }

    private void OnAppearanceChange(bool success, ErrorResponse? error)
    {
        if (!success || avatar is not { } own)
        {
            App.Log.Warning($"[RegisterScreen] Avatar appearance failed: {error?.data.msg} [{error?.data.code}]");
            BecomeIdle();
            ShowTiles(true);
            TellFailure();
            return;
        }
        own.SetTrackedEvent("avatar_appearance_changed", own.GetTrackedEvent("avatar_appearance_changed") + 1);
        AnalyticsManager.Instance?.ReportEvent("avatar_appearance_changed", new() { ["skinTone"] = look.skinTone, ["gender"] = look.gender.ToString().ToUpperInvariant() });
        m_saveTimer = LONGEST_SAVE;
        Player.instance!.Save();
    }

    /// <summary>Others save, too: only the save that this screen asked for counts.</summary>
    private void OnAvatarSaved()
    {
        if (m_saveTimer > 0)
            BeginAnew();
    }

    private void ShowTiles(bool show)
    {
        foreach (var tile in m_tiles)
            tile!.Object.Active = show;
    }

    // ---- Name and password

    /// <summary>The avatar's own name, which stays unless the player wants another one.</summary>
    private void EnableUsernameReset()
    {
        HideError(m_user, m_nameError);
        m_user.UIInput!.Selected = false;
        m_user.UIInput.Locked = true;
        m_user.UIInput.Mark = InputMark.Right;
        m_user.validate = false;
        m_user.UIInput.CharacterLimit = 0;
        m_user.Fill(m_originalUsername);
    }

    private void EnableUsernameEdit()
    {
        HideError(m_user, m_nameError);
        m_user.UIInput!.Locked = false;
        m_user.validate = true;
        m_user.UIInput.CharacterLimit = TYPED_NAME_LENGTH;
        m_user.Fill("");
    }

    private void OnNameSubmitted()
    {
        if (m_user.UIInput!.Text.Length < m_minName)
            ShowError(m_user, m_nameError, "REGISTRATION_ERROR_SHORT_USERNAME", m_minName, m_maxName);
    }

    private void OnPasswordChanged()
    {
        HideError(m_password, m_passwordError);
        // Otherwise the button would turn grey without a word.
        if (m_password.UIInput!.Text.Length > m_maxPassword)
            OnPasswordSubmitted();
    }

    private void OnPasswordSubmitted()
    {
        if (m_password.UIInput!.Text.Length is var length && (length < m_minPassword || length > m_maxPassword))
            ShowError(m_password, m_passwordError, "REGISTRATION_ERROR_SHORT_PASSWORD", m_minPassword, m_maxPassword);
    }

    /// <summary>The next one is typed at once, and not behind the dots of this one.</summary>
    private void RefusePassword(string text)
    {
        m_password.Fill("");
        m_password.UIInput!.Selected = true;
        ShowError(m_password, m_passwordError, text);
    }

    private static void ShowError(HebrewInput input, FormFieldErrorWidget error, string text, params object[] arguments)
    {
        error.Show(StringManager.Format(text, arguments));
        input.UIInput!.Mark = InputMark.Wrong;
    }

    private static void HideError(HebrewInput input, FormFieldErrorWidget error)
    {
        error.Hide();
        input.UIInput!.Mark = InputMark.None;
    }

    // ---- Keeping the avatar

    private void SubmitUserDetails()
    {
        var (name, password) = (m_user.RawValue, m_password.RawValue);
        if (name.Length == 0 || password.Length == 0)
            return;
        if (!LanguageFilter.instance!.IsValidUserName(m_user.UIInput!.Text))
            ShowError(m_user, m_nameError, "REGISTRATION_ERROR_FORBIDDEN_USERNAME");
        else if (string.Equals(name, password, StringComparison.OrdinalIgnoreCase))
            RefusePassword("REGISTRATION_ERROR_DUPLICATE_PASSWORD");
        else
        {
            Wait("SCREEN_REGISTER__VALIDATING");
            // In the world there is no gateway that could answer: the check fails at once, and the game server does it.
            RegistrationClient.instance!.ValidateUsername(name);
            SubmitRegistration();
        }
    }

    /// <summary>While the name is still being checked the client drops this; it comes again after the checks.</summary>
    private void SubmitRegistration()
    {
        Wait("SCREEN_REGISTER__REGISTERING");
        m_state = State.SubmittingRegistration;
        if (avatar == null)
            RegistrationClient.instance!.Register(m_user.RawValue, m_password.RawValue, look.gender, look.skinTone);
        else
            RegistrationClient.instance!.UpdateExisting(m_user.RawValue, m_password.RawValue, look.gender, look.skinTone);
    }

    private void OnValidationSuccess(RegistrationClient.ValidationType type, string input)
    {
        if (type == RegistrationClient.ValidationType.Password)
        {
            SubmitRegistration();
            return;
        }
        m_state = State.ValidatingPassword;
        RegistrationClient.instance!.ValidatePassword(m_password.RawValue);
    }

    private void OnValidationFailed(RegisterError[] error, int errorCode, string[] usernameSuggestions) =>
        Refuse("username_validation_failed", error, usernameSuggestions);

    private void OnRegistrationFailed(RegisterError[] error, int errorCode, string[] usernameSuggestions) =>
        Refuse("registration_failed", error, usernameSuggestions);

    private void Refuse(string report, RegisterError[] errors, string[] suggestions)
    {
        // The check within a press is followed by the registration, which will tell.
        var isFinal = m_state != State.Idle;
        BecomeIdle();
        foreach (var error in errors)
            HighlightError(error, suggestions, isFinal);
        AnalyticsManager.Instance?.ReportEvent(report, new() { ["avatarName"] = m_user.RawValue });
    }

    private void HighlightError(RegisterError error, string[] suggestions, bool isFinal)
    {
        switch (error)
        {
            case RegisterError.UsernameExists:
                ShowError(m_user, m_nameError, "REGISTRATION_ERROR_EXISTING_USERNAME", HebrewInput.HebrewFix(suggestions.FirstOrDefault("")));
                break;
            case RegisterError.MissingUsername:
                ShowError(m_user, m_nameError, "REGISTRATION_ERROR_MISSING_USERNAME");
                break;
            case RegisterError.InvalidUsername:
                ShowError(m_user, m_nameError, "REGISTRATION_ERROR_INVALID_USERNAME");
                break;
            case RegisterError.MissingPassword:
                ShowError(m_password, m_passwordError, "REGISTRATION_ERROR_MISSING_PASSWORD");
                break;
            case RegisterError.InvalidPassword:
                RefusePassword("REGISTRATION_ERROR_INVALID_PASSWORD");
                break;
            default:
                if (isFinal)
                    TellFailure();
                break;
        }
    }

    private static void TellFailure() => PopupManager.Instance?.Show("ErrorNotificationPopup", null, "ERROR_NOTIFICATION_POPUP__MESSAGE_UPPER_LABEL", false);

    /// <summary>From here on the next start plays this avatar, whatever happens before the last button is pressed.</summary>
    private void OnRegistrationSuccess(string username, string password)
    {
        var sessions = StoredSessionManager.instance!;
        sessions.RemoveSessionByName(m_originalUsername.ToLowerInvariant());
        sessions.StartSession(username, password);
        (m_cachedUsername, m_cachedPassword) = (username, password);
        if (avatar is { } own)
        {
            own.SetTrackedEvent("avatar_registered", 1);
            Player.instance!.Save();
        }
        AnalyticsManager.Instance?.ReportEvent("registration_success", new() { ["avatarName"] = username });
        BecomeIdle();
        sessions.SaveAvatarAppearance(Player.instance?.avatar?.visual ?? m_tiles[m_selectedAvatar]!.avatar!.visual);
        SetPage(Page.Complete);
    }

    /// <summary>Logs in as who one is now.</summary>
    private void BeginAnew()
    {
        m_saveTimer = 0;
        if (avatar != null)
            Game.instance!.ForceDisconnect(Game.DisconnectState.Normal);
        else
            AuthClient.instance!.Authenticate(m_cachedUsername, m_cachedPassword, true, true);
    }

    private void OnAuthenticateError(int code, string? message)
    {
        BecomeIdle();
        TellFailure();
    }

    // ---- Pages

    private void Wait(string text)
    {
        KeyboardManager.instance?.Close();
        m_overlay.LabelText = StringManager.Format(text);
        m_overlay.Object.Active = true;
    }

    private void BecomeIdle()
    {
        m_state = State.Idle;
        m_overlay.Object.Active = false;
    }

    private void SetPage(Page page)
    {
        if (page == m_page)
            return;
        m_page = page;
        for (var i = 0; i < m_pages.Length; i++)
            m_pages[i]!.Active = i == (int)page;
        m_markers[(int)page]!.Active = false;
        if (page == Page.UserDetails1 && avatar == null)
            m_greeter.Take(OfflineAvatar.Create(look.gender, look.skinTone, ""));
        if (page != Page.Complete)
            return;
        m_completeAvatar.SetAvatar(OfflineAvatar.Create(StoredSessionManager.instance!.currentSession!));
        m_completeAvatar.SetSelected(true, immediate: true);
        m_completeAvatar.Dance();
    }
}

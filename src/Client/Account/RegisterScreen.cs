namespace Nuvra.Client.Account;

/// <summary>
/// Gives an avatar a name and a password, so that it is found again on any computer; or, before a login, makes a new one.
/// Shown with "appearance" it changes how the avatar looks. What each page does stands in a file of its own beside this one.
/// </summary>
public partial class RegisterScreen : MenuScreen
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

    private static readonly string[] PAGE_NAMES = ["ChooseAvatarPage", "UserDetailsPage", "CompletePage"];

    private readonly SceneObject?[] m_pages = new SceneObject?[PAGE_NAMES.Length];
    private readonly SceneObject?[] m_markers = new SceneObject?[PAGE_NAMES.Length];

    [Bind("ExistingUserButton")] private SceneObject m_existingUser = null!;
    [Bind("Details1BackButton")] private SceneObject m_leave = null!;
    [Bind("RulesBackButton")] private SceneObject m_toLooks = null!;
    [Bind("CompleteAvatar")] private OfflineAvatarWidget m_completeAvatar = null!;
    [Bind("ProgressBar")] private SceneObject m_progress = null!;
    [Bind("PleaseWaitOverlay")] private PleaseWaitOverlay m_overlay = null!;
    [Bind("Greeter")] private Greeter m_greeter = null!;

    private Page? m_page;
    private State m_state;
    private bool m_isAppearanceMode;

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
        SetTextReversed("WarningLabel", "SCREEN_REGISTER__COOKIE_WARNING");
        SetText("RegistrationFinishedTitle", "SCREEN_REGISTER__FINISHED_TITLE");
        SetText("UserDetails1Title", "SCREEN_REGISTER__USER_DETAILS_TITLE");
        SetText("ExistingUserLabel", "SCREEN_REGISTER__EXISTING_AVATAR_BUTTON_LABEL");
        SetText("SelectAvatarLabel", "SCREEN_REGISTER__CHOOSE_AVATAR_BUTTON_LABEL");
        SetText("SubmitUserDetails1Label", "SCREEN_REGISTER__DETAILS1_BUTTON_LABEL");
        SetText("FinishedLabel", "SCREEN_REGISTER__REGISTRATION_FINISHED_BUTTON_LABEL");
        InitDetails();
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
        if (m_page == Page.UserDetails1)
            StepDetails();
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
            // The second click would undo the first. But it took the keys away from the line.
            case "UnlockUsernameButton" when Stage.Interface.IsSecondClick:
                m_user.UIInput!.Selected = !m_user.UIInput.Locked;
                break;
            case "ShowPasswordButton" when Stage.Interface.IsSecondClick:
                m_password.UIInput!.Selected = true;
                break;
            case "UnlockUsernameButton" when m_user.UIInput!.Locked:
                EnableUsernameEdit();
                m_user.UIInput.Selected = true;
                break;
            case "UnlockUsernameButton":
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

using System.Numerics;

namespace Nuvra.Client.Account;

/// <summary>Logging in, or making a new avatar.</summary>
public class ChooseLoginRegisterScreen : MenuScreen
{
    protected override void OnShow(string? param, string? guid)
    {
        SetText("HeaderLabel", "SCREEN_CHOOSE__HEADER");
        SetText("CreateNewLabel", "SCREEN_CHOOSE__CREATE_NEW");
        SetText("LoginLabel", "SCREEN_CHOOSE__LOGIN");
    }

    /// <summary>It may be the first screen of all.</summary>
    public override bool OnEscape() => m_menuManager!.Back();

    protected override void OnButtonClicked(string name)
    {
        switch (name)
        {
            case "CreateNewButton":
                m_menuManager!.SetScreen("RegisterScreen", false);
                break;
            case "LoginButton":
                m_menuManager!.SetScreen("LoginScreen", false);
                break;
            case "BackButton":
                m_menuManager!.Back();
                break;
        }
    }
}

/// <summary>What screens that log in have in common: they wait for the answer, and tell when it is a refusal.</summary>
public abstract class LoginForm : MenuScreen
{
    public enum State
    {
        Idle = 0,
        Submitting = 1,
    }

    private const int BAD_AUTH = 1;
    private const int BANNED = 3;

    /// <summary>A ban whose end cannot be read.</summary>
    private const string FOR_EVER = "999999999999999999";

    protected TextInput? m_password;
    private Toggle? m_rememberUser;
    private Toggle? m_rememberPassword;
    private PleaseWaitOverlay? m_overlay;
    private State m_state;

    protected bool isIdle => m_state == State.Idle;

    protected override void OnInit()
    {
        Binding.BindComponent(this, ref m_password, "InputPassword");
        Binding.BindComponent(this, ref m_rememberUser, "RememberUser");
        Binding.BindComponent(this, ref m_rememberPassword, "RememberPassword");
        Binding.BindComponent(this, ref m_overlay, "PleaseWaitOverlay");
    }

    protected void Reset(bool rememberPassword)
    {
        SetText("RememberUserLabel", "SCREEN_LOGIN__REMEMBER_USER");
        SetText("RememberPassLabel", "SCREEN_LOGIN__REMEMBER_PASS");
        m_overlay!.LabelText = StringManager.Format("SCREEN_LOGIN__PLEASE_WAIT");
        m_rememberUser!.Value = true;
        m_rememberPassword!.Value = rememberPassword;
        SetState(State.Idle);
    }

    protected override void OnEnabled() => AuthClient.OnAuthenticateError += OnAuthenticateError;

    protected override void OnDisabled() => AuthClient.OnAuthenticateError -= OnAuthenticateError;

    protected override void OnHide() => KeyboardManager.instance?.Close();

    protected void SetState(State state)
    {
        m_state = state;
        m_overlay!.Object.Active = state == State.Submitting;
    }

    protected void Wait()
    {
        KeyboardManager.instance?.Close();
        SetState(State.Submitting);
    }

    protected void Login(string username, string password) => Login(username, password, m_rememberUser!.Value, m_rememberPassword!.Value);

    protected void Login(string username, string password, bool rememberUser, bool rememberPassword)
    {
        Wait();
        AuthClient.instance!.Authenticate(username, password, rememberUser, rememberPassword);
    }

    /// <summary>The name under which a refused login is reported.</summary>
    protected abstract string triedName { get; }

    private void OnAuthenticateError(int code, string? message)
    {
        m_overlay!.Object.Active = false;
        if (code == BAD_AUTH)
        {
            AnalyticsManager.Instance?.ReportEvent("login_rejected", new() { ["avatarName"] = HebrewInput.HebrewFix(triedName) });
            PopupManager.Instance?.Show("OkNotificationPopup", (_, _) => TryAgain(), "SCREEN_LOGIN__BAD_AUTH", false);
        }
        else if (code == BANNED)
        {
            var end = string.Concat((message ?? "").Where(char.IsAsciiDigit));
            PopupManager.Instance?.ShowBannedPopup(end.Length > 0 && end.Length < FOR_EVER.Length ? end : FOR_EVER, BecomeIdle);
        }
        else
        {
            App.Log.Warning("[LoginScreen] Unknown connection error.");
            // When a whole school comes at once, some are put off. A lost connection is told by the session itself.
            if (GatewayClient.instance.isConnected)
                PopupManager.Instance?.Show("ErrorNotificationPopup", BecomeIdle, "ERROR_NOTIFICATION_POPUP__TIMEOUT", false);
            else
                SetState(State.Idle);
        }
    }

    protected virtual void TryAgain()
    {
        SetState(State.Idle);
        // Whoever types on behind a wrong password is refused again.
        m_password!.ShowDefault();
        m_password.Selected = true;
    }

    protected void BecomeIdle(bool canceled, string[]? param) => SetState(State.Idle);
}

/// <summary>Logs in with a name and a password.</summary>
public class LoginScreen : LoginForm
{
    private HebrewInput? m_user;

    protected override string triedName => m_user!.UIInput!.Text;

    protected override void OnInit()
    {
        base.OnInit();
        Binding.BindComponent(this, ref m_user, "InputUser");
    }

    protected override void OnShow(string? param, string? guid)
    {
        SetText("ConnectLabel", "SCREEN_LOGIN__LOGIN");
        SetText("SendPasswordLabel", "SCREEN_LOGIN__FORGOT_PASS");
        SetText("Title", "SCREEN_LOGIN__TITLE");
        SetText("UsernameLabel", "SCREEN_LOGIN__USER_LABEL");
        SetText("PasswordLabel", "SCREEN_LOGIN__PASS_LABEL");
        Reset(rememberPassword: true);
    }

    protected override void OnButtonClicked(string name)
    {
        switch (name)
        {
            case "LoginButton" when isIdle:
                // Nobody sees a blank behind a name.
                Login(m_user!.RawValue.Trim(), m_password!.Text);
                break;
            case "BackButton":
                m_menuManager!.Back();
                break;
            case "SendPasswordButton":
                m_menuManager!.SetScreen("ResetPasswordScreen", false);
                break;
        }
    }
}

/// <summary>Shows the avatars that were played on this device; one chooses who to be.</summary>
public class LoginExistingScreen : LoginForm
{
    private const int MAX_AVATAR_COUNT = 5;

    /// <summary>Units from one stand to the next.</summary>
    private const float BETWEEN_STANDS = 480;

    private readonly OfflineAvatarWidget?[] m_avatars = new OfflineAvatarWidget?[MAX_AVATAR_COUNT];
    private OfflineAvatarWidget? m_chosenAvatar;
    private SceneObject? m_choosePage;
    private SceneObject? m_passwordPage;
    private Button? m_start;
    private Button? m_login;
    private Button? m_register;
    private TweenScale? m_startTween;
    private TweenScale? m_pressTween;
    private int m_selected = -1;
    private string m_username = "";

    protected override string triedName => m_username;

    protected override void OnInit()
    {
        base.OnInit();
        for (var i = 0; i < MAX_AVATAR_COUNT; i++)
            Binding.BindComponent(this, ref m_avatars[i], $"StoredAvatar{i + 1}");
        Binding.BindComponent(this, ref m_chosenAvatar, "SelectedAvatar");
        Binding.BindGameObject(this, ref m_choosePage, "ChooseAvatarPage");
        Binding.BindGameObject(this, ref m_passwordPage, "EnterPasswordPage");
        Binding.BindComponent(this, ref m_start, "Start");
        Binding.BindComponent(this, ref m_startTween, "Start");
        Binding.BindComponent(this, ref m_pressTween, "LoginExistingTitlePress");
        Binding.BindComponent(this, ref m_login, "Login");
        Binding.BindComponent(this, ref m_register, "Register");
    }

    protected override void OnShow(string? param, string? guid)
    {
        SetText("LoginLabel", "SCREEN_LOGIN__LOGIN");
        SetText("SendPasswordLabel", "SCREEN_LOGIN__FORGOT_PASS");
        SetText("ExistingRegisterLabel", "SCREEN_LOGIN__CREATE_NEW");
        SetText("ExistingLoginLabel", "SCREEN_LOGIN__LOGIN_EXISTING");
        SetText("LoginExistingTitle", "SCREEN_LOGIN__LOGIN_EXISTING_TITLE");
        SetText("LoginExistingTitlePress", "SCREEN_LOGIN__LOGIN_EXISTING_TITLE_PRESS");
        SetText("EnterPasswordTitle", "SCREEN_LOGIN__ENTER_PASSWORD_TITLE");
        SetText("StartLabel", "SCREEN_LOGIN__LOGIN");
        m_password!.DefaultText = StringManager.Format("SCREEN_LOGIN__PASS_LABEL");
        var sessions = StoredSessionManager.instance?.allSessions ?? [];
        for (var i = 0; i < MAX_AVATAR_COUNT; i++)
        {
            m_avatars[i]!.SetAvatar(i < sessions.Length ? OfflineAvatar.Create(sessions[i]) : null);
            m_avatars[i]!.Object.Active = i < sessions.Length;
            m_avatars[i]!.Object.LocalPosition = new Vector3((i - (sessions.Length - 1) / 2f) * BETWEEN_STANDS, 0, 0);
        }
        Select(-1);
        Reset(rememberPassword: false);
        ShowPage(withPassword: false);
    }

    protected override void OnHide()
    {
        base.OnHide();
        m_selected = -1;
        foreach (var tile in m_avatars)
            tile!.SetAvatar(null);
        m_chosenAvatar!.SetAvatar(null);
    }

    /// <summary>Chooses a tile; the same once more, or none, lets go of it.</summary>
    private void Select(int tile)
    {
        if (m_selected >= 0)
            m_avatars[m_selected]!.SetSelected(false, false);
        m_selected = tile == m_selected ? -1 : tile;
        if (m_selected >= 0)
            m_avatars[m_selected]!.SetSelected(true, false);
        var isChosen = m_selected >= 0;
        m_start!.Enabled = isChosen;
        m_pressTween!.Enabled = m_pressTween.Object.Active = !isChosen;
        m_login!.Enabled = m_register!.Enabled = !isChosen;
        if (isChosen)
            m_startTween!.PlayForward();
        else
            m_startTween!.PlayReverse();
    }

    private void ShowPage(bool withPassword)
    {
        m_choosePage!.Active = !withPassword;
        m_passwordPage!.Active = withPassword;
        // It was typed for another avatar.
        m_password!.ShowDefault();
        m_chosenAvatar!.SetAvatar(withPassword ? OfflineAvatar.Create(m_avatars[m_selected]!.avatar!) : null);
    }

    protected override void OnButtonClicked(string name)
    {
        switch (name)
        {
            case "ChooseAvatarBack":
                // Whoever left the world to be somebody else has nothing to go back to.
                if (!m_menuManager!.Back())
                    m_menuManager.SetScreen("ChooseLoginRegisterScreen", false);
                break;
            case "Login":
                m_menuManager!.SetScreen("LoginScreen", false);
                break;
            case "Register":
                m_menuManager!.SetScreen("RegisterScreen", false);
                break;
            case "Start" when isIdle && m_selected >= 0:
                Start(StoredSessionManager.instance!.allSessions[m_selected]);
                break;
            case "EnterPasswordBack":
                KeyboardManager.instance?.Close();
                SetState(State.Idle);
                ShowPage(withPassword: false);
                break;
            case "LoginPasswordButton" when isIdle:
                Login(m_username, m_password!.Text);
                break;
            case "SendPasswordButton":
                Wait();
                AuthClient.instance!.RequestRestorePassword(m_username, (success, _) =>
                    PopupManager.Instance?.Show("OkNotificationPopup", BecomeIdle, success ? "SCREEN_LOGIN__RESTORE_SUCCESS" : "SCREEN_LOGIN__RESTORE_FAILED", false));
                break;
            default:
                // The second half of a double click would let go of it.
                if (Array.FindIndex(m_avatars, tile => tile!.Object.Name == name) is >= 0 and var pressed && (pressed != m_selected || !Stage.Interface.IsSecondClick))
                    Select(pressed);
                break;
        }
    }

    /// <summary>The password that this device keeps may be an old one: then only the player knows the new one.</summary>
    protected override void TryAgain()
    {
        if (m_choosePage!.Active && m_selected >= 0)
            ShowPage(withPassword: true);
        base.TryAgain();
    }

    private void Start(StoredSession session)
    {
        m_username = session.username;
        if (session.rememberAvatar)
            Login(m_username, session.password, true, true);
        else
            ShowPage(withPassword: true);
    }
}

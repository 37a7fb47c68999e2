namespace Nuvra.Client.Account;

/// <summary>Has a new password sent to the account's e-mail address, and helps to remember which one that is.</summary>
public class ResetPasswordScreen : MenuScreen
{
    private const string FROM_SETTINGS = "from_settings";

    [Bind("PleaseWaitOverlay")] private PleaseWaitOverlay m_overlay = null!;
    [Bind("Form")] private SceneObject m_form = null!;
    [Bind("ForgotEmailPopup")] private SceneObject m_popup = null!;
    [Bind("LoadingIcon")] private SceneObject m_loadingIcon = null!;
    [Bind("SolidBackground")] private SceneObject m_solidBackground = null!;
    [Bind("InGameWindow")] private SceneObject m_inGameWindow = null!;
    [Bind("InputUser")] private HebrewInput m_user = null!;
    [Bind("InputEmail")] private HebrewInput m_email = null!;
    [Bind("PopupInputUser")] private HebrewInput m_popupUser = null!;
    [Bind("SubmitButton")] private Button m_submit = null!;
    [Bind("PopupSubmitButton")] private Button m_popupSubmit = null!;
    [Bind("ResultLabel")] private Label m_result = null!;
    private bool m_isInGame;

    protected override void OnShow(string? param, string? guid)
    {
        m_isInGame = param == FROM_SETTINGS;
        m_solidBackground.Active = !m_isInGame;
        m_inGameWindow.Active = m_isInGame;
        FillName(m_user);
        m_overlay.Object.Active = false;
        m_overlay.LabelText = StringManager.Format("SCREEN_LOGIN__PLEASE_WAIT");
        SetText("Title", "PASSWORD_RESET_HEADER");
        SetText("UserNameLabel", "PASSWORD_RESET_USER_LABEL");
        SetText("EmailLabel", "PASSWORD_RESET_EMAIL_LABEL");
        m_user.UIInput!.DefaultText = StringManager.Format("PASSWORD_RESET_USER_INPUT_DEFAULT_TEXT");
        m_email.UIInput!.DefaultText = StringManager.Format("PASSWORD_RESET_EMAIL_INPUT_DEFAULT_TEXT");
        m_popupUser.UIInput!.DefaultText = StringManager.Format("EMAIL_RECOVER_POPUP_USER_INPUT_DEFAULT_TEXT");
        SetText("ForgotEmailLabel", "PASSWORD_RESET_EMAIL_FORGOT_MAIL_BUTTON");
        SetText("SubmitButtonLabel", "EMAIL_RECOVER_POPUP_SUBMIT_BUTTON");
        SetText("TitleLabel", "EMAIL_RECOVER_POPUP_HEADER");
        SetText("PopupSubmitButtonLabel", "EMAIL_RECOVER_POPUP_SUBMIT_BUTTON");
        ShowPopup(false);
    }

    protected override void OnHide() => KeyboardManager.instance?.Close();

    protected override void OnFrameStep()
    {
        m_submit.Enabled = m_user.UIInput!.Text.Length > 0 && m_email.UIInput!.Text.Length > 0;
        m_popupSubmit.Enabled = m_popupUser.UIInput!.Text.Length > 0;
    }

    protected override void OnButtonClicked(string name)
    {
        switch (name)
        {
            case "BackButton":
                m_menuManager!.Back();
                break;
            case "SubmitButton":
                KeyboardManager.instance?.Close();
                m_overlay.Object.Active = true;
                if (m_isInGame)
                {
                    // The address itself stays out of the log.
                    App.Log.Info($"[ResetPasswordScreen] requesting reset for {m_user.RawValue}");
                    PasswordAPI.RequestPasswordResetInGame(m_email.RawValue, OnPasswordReset);
                }
                else
                    PasswordAPI.RequestPasswordReset(m_user.RawValue.Trim(), m_email.RawValue, OnPasswordReset);
                break;
            case "ForgotEmailButton":
                ShowPopup(true);
                FillName(m_popupUser);
                break;
            case "PopupSubmitButton":
                m_result.Text = "";
                m_loadingIcon.Active = true;
                if (m_isInGame)
                    PasswordAPI.RequestEmailHintInGame(OnEmailHint, OnEmailHintFailed);
                else
                    PasswordAPI.RequestEmailHint(m_popupUser.RawValue.Trim(), OnEmailHint, OnEmailHintFailed);
                break;
            case "PopupBackButton":
                ShowPopup(false);
                break;
        }
    }

    /// <summary>Whoever plays is known already.</summary>
    private void FillName(HebrewInput input)
    {
        input.UIInput!.Locked = m_isInGame;
        input.Fill(m_isInGame ? Player.instance?.avatar?.data?.name ?? "" : "");
    }

    /// <summary>It takes the form's place, so that Tab and Escape know where they are.</summary>
    private void ShowPopup(bool show)
    {
        m_popup.Active = show;
        m_form.Active = !show;
        m_result.Text = "";
        m_loadingIcon.Active = false;
    }

    private void OnPasswordReset(bool success, int code)
    {
        m_overlay.Object.Active = false;
        if (success)
        {
            AnalyticsManager.Instance?.ReportEvent("user_password_reset", []);
            PopupManager.Instance?.Show("OkNotificationPopup", (_, _) => GoBack(), "PASSWORD_RESET_RESULT_SUCCESS", false);
            return;
        }
        PopupManager.Instance?.Show("ErrorNotificationPopup", null, code switch
        {
            1 or 3 => "PASSWORD_RESET_RESULT_USER_MAIL_MISMATCH",
            8 => "PASSWORD_RESET_RESULT_NEVER_AUTHENTICATED",
            _ => "PASSWORD_RESET_RESULT_GENERAL_ERROR",
        }, false);
    }

    private void OnEmailHint(PasswordAPI.EmailHintData hint)
    {
        AnalyticsManager.Instance?.ReportEvent("password_reset_hint_request_success", new() { ["hint_data"] = hint.hint ?? "" });
        ShowResult("EMAIL_RECOVER_POPUP_RESULT_SUCCESS", hint.hint ?? "");
    }

    private void OnEmailHintFailed(int code)
    {
        AnalyticsManager.Instance?.ReportEvent("password_reset_hint_request_failed", new() { ["error_code"] = code });
        ShowResult(code == 1 ? "EMAIL_RECOVER_POPUP_USER_ERROR" : "EMAIL_RECOVER_POPUP_GENERAL_ERROR");
    }

    private void ShowResult(string text, params object[] arguments)
    {
        m_loadingIcon.Active = false;
        HebrewInput.SetLabelReversed(StringManager.Format(text, arguments), ref m_result);
    }
}

/// <summary>What the two screens have in common that give the account an e-mail address: it takes the password as well.</summary>
public abstract class EmailForm : MenuScreen
{
    private const string WRONG_PASSWORD = "PasswordValidationError";

    private HebrewInput? m_email;
    private HebrewInput? m_password;
    private Button? m_submit;

    protected void Init(string email, string emailText, string password, string passwordText)
    {
        Binding.BindComponent(this, ref m_email, email);
        Binding.BindComponent(this, ref m_password, password);
        Binding.BindComponent(this, ref m_submit, "SubmitButton");
        m_email!.UIInput!.DefaultText = StringManager.Format(emailText);
        m_password!.UIInput!.DefaultText = StringManager.Format(passwordText);
    }

    protected override void OnHide() => KeyboardManager.instance?.Close();

    protected override void OnFrameStep() => m_submit!.Enabled = m_email!.UIInput!.Text.Length > 0 && m_password!.UIInput!.Text.Length > 0;

    protected override void OnButtonClicked(string name)
    {
        switch (name)
        {
            case "BackButton" or "ExitButton":
                m_menuManager!.Back();
                break;
            case "SubmitButton":
                KeyboardManager.instance?.Close();
                ShowBusy(true);
                ChangeEmailAPI.RequestEmailChange(m_password!.RawValue, m_email!.UIInput!.Text, OnEmailChanged);
                break;
        }
    }

    protected virtual void ShowBusy(bool isBusy) { }

    private void OnEmailChanged(bool success, string? result)
    {
        ShowBusy(false);
        if (success)
        {
            // What waits for a confirmed address need not wait for the next login.
            AskWhetherConfirmed();
            PopupManager.Instance?.Show("OkNotificationPopup", (_, _) => GoBack(), "CHANGE_EMAIL_SUCCESS", false);
        }
        else
        {
            // Whoever types on behind a wrong password is refused again.
            if (result == WRONG_PASSWORD)
                m_password!.Fill("");
            PopupManager.Instance?.Show("ErrorNotificationPopup", null, result switch
            {
                "InvalidEmail" => "CHANGE_EMAIL_FAIL_INVALID_MAIL",
                WRONG_PASSWORD => "CHANGE_EMAIL_FAIL_PASSWORD",
                "CooldownActive" => "CHANGE_EMAIL_FAIL_COOLDOWN",
                "EmailBlacklisted" => "CHANGE_EMAIL_FAIL_REJECTED",
                _ => "CHANGE_EMAIL_FAIL_GENERAL",
            }, false);
        }
    }

    internal static void AskWhetherConfirmed() => AuthClient.instance?.RequestMailAuthenticationStatus(OnMailStatus);

    private static void OnMailStatus(bool success, AuthClient.MailAuthResponseData status)
    {
        if (!status.isValidated || Player.instance?.avatar?.data == null)
            return;
        Game.GrantMailCoins();
        Player.instance.Save();
    }
}

/// <summary>Another e-mail address for the account.</summary>
public class ChangeEmailScreen : EmailForm
{
    protected override void OnInit() => Init("InputEmail", "CHANGE_EMAIL_NEW_EMAIL_LABEL", "InputPassword", "CHANGE_EMAIL_CURRENT_PASSWORD_LABEL");

    protected override void OnShow(string? param, string? guid)
    {
        SetTextReversed("HeaderLabel", "CHANGE_EMAIL_HEADLINE");
        SetTextReversed("SubmitButtonLabel", "CHANGE_EMAIL_SUBMIT");
    }
}

/// <summary>Shown when something needs a confirmed e-mail address; its parameter says what.</summary>
public class EmailValidationScreen : EmailForm
{
    [Bind("TitleLabel")] private Label m_title = null!;
    [Bind("OverlayRotator")] private SceneObject m_rotator = null!;
    [Bind("SubmitButton")] private SceneObject m_submitButton = null!;

    protected override void OnInit()
    {
        Init("EmailInput", "SCREEN_VALIDATION__EMAIL_PLACEHOLDER", "PasswordInput", "SCREEN_VALIDATION__PASSWORD_PLACEHOLDER");
        SetText("SubmitButtonLabel", "SCREEN_VALIDATION__SUBMIT_BUTTON");
    }

    protected override void OnShow(string? param, string? guid)
    {
        SetTextReversed("BodyLabel", "SCREEN_VALIDATION__BODY_TEXT");
        HebrewInput.SetLabelReversed(StringManager.Instance?.GetString($"SCREEN_VALIDATION__{param?.ToUpperInvariant()}") ?? "", ref m_title);
        ShowBusy(false);
    }

    protected override void ShowBusy(bool isBusy)
    {
        m_rotator.Active = isBusy;
        m_submitButton.Active = !isBusy;
    }
}

namespace Nuvra.Client.Account;

// Its name and password, as they are typed.
public partial class RegisterScreen
{
    /// <summary>Letters of a name that somebody types; those that the server makes up are longer.</summary>
    private const int TYPED_NAME_LENGTH = 8;

    [Bind("InputUser")] private HebrewInput m_user = null!;
    [Bind("InputPassword")] private HebrewInput m_password = null!;
    [Bind("NameError")] private FormFieldErrorWidget m_nameError = null!;
    [Bind("PasswordError")] private FormFieldErrorWidget m_passwordError = null!;
    [Bind("Placeholder")] private Label m_placeholder = null!;
    [Bind("RememberUser")] private Toggle m_rememberUser = null!;
    [Bind("RememberPassword")] private Toggle m_rememberPassword = null!;
    [Bind("SubmitUserDetails1Button")] private Button m_submit = null!;
    [Bind("UnlockUsernameButton")] private Button m_unlock = null!;
    [Bind("UnlockUsernameLabel")] private Label m_unlockLabel = null!;

    private int m_minName;
    private int m_maxName;
    private int m_minPassword;
    private int m_maxPassword;
    private string m_originalUsername = "";

    private void InitDetails()
    {
        m_minName = Config.Instance?.GetValue("username_min", 4) ?? 4;
        m_maxName = Config.Instance?.GetValue("username_max", 8) ?? 8;
        m_minPassword = Config.Instance?.GetValue("password_min", 6) ?? 6;
        m_maxPassword = Config.Instance?.GetValue("password_max", 10) ?? 10;
        StringManager.SetText(m_rememberUser.Object.Child("Label")!.Get<Label>(), "SCREEN_LOGIN__REMEMBER_USER");
        StringManager.SetText(m_rememberPassword.Object.Child("Label")!.Get<Label>(), "SCREEN_LOGIN__REMEMBER_PASS");
        m_user.UIInput!.DefaultText = StringManager.Format("SCREEN_REGISTER__USER_LABEL");
        m_placeholder.Text = StringManager.Format("SCREEN_REGISTER__USER_LABEL_PLACEHOLDER", m_minName, m_maxName);
        m_password.UIInput!.DefaultText = StringManager.Format("SCREEN_REGISTER__PASS_LABEL", m_minPassword, m_maxPassword);
        m_user.UIInput.Changed.Add(() => HideError(m_user, m_nameError));
        m_user.UIInput.Submitted.Add(OnNameSubmitted);
        m_password.UIInput.Changed.Add(OnPasswordChanged);
        m_password.UIInput.Submitted.Add(TellWhatIsMissing);
        m_submit.Object.Require<TouchArea>().Clicked += () =>
        {
            if (!m_submit.Enabled)
                TellWhatIsMissing();
        };
    }

    private void StepDetails()
    {
        var (name, password) = (m_user.UIInput!, m_password.UIInput!.Text.Length);
        m_placeholder.Object.Active = !name.Locked && !name.Selected && name.Text.Length == 0;
        m_submit.Enabled = (name.Locked || name.Text.Length >= m_minName && name.Text.Length <= m_maxName) && password >= m_minPassword && password <= m_maxPassword;
    }

    /// <summary>The avatar's own name, which stays unless the player wants another one.</summary>
    private void EnableUsernameReset()
    {
        StringManager.SetText(m_unlockLabel, "SCREEN_REGISTER__UNLOCK_NAME_BUTTON");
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
        StringManager.SetText(m_unlockLabel, "SCREEN_REGISTER__RESET_NAME_BUTTON");
        HideError(m_user, m_nameError);
        m_user.UIInput!.Locked = false;
        m_user.validate = true;
        m_user.UIInput.CharacterLimit = TYPED_NAME_LENGTH;
        m_user.Fill("");
    }

    private bool isNameShort => !m_user.UIInput!.Locked && m_user.UIInput.Text.Length < m_minName;

    /// <summary>The button may be grey for a name that was left by the mouse, and long ago.</summary>
    private void TellWhatIsMissing()
    {
        OnPasswordSubmitted();
        OnNameSubmitted();
        // Letters that were meant for the name must not become dots of the password.
        if (isNameShort)
            m_user.UIInput!.Selected = true;
    }

    private void OnNameSubmitted()
    {
        if (isNameShort)
            ShowError(m_user, m_nameError, "REGISTRATION_ERROR_SHORT_USERNAME", m_minName, m_maxName);
    }

    private void OnPasswordChanged()
    {
        HideError(m_password, m_passwordError);
        // Otherwise the button would turn grey without a word.
        if (m_password.UIInput!.Text.Length > m_maxPassword)
            ShowError(m_password, m_passwordError, "REGISTRATION_ERROR_SHORT_PASSWORD", m_minPassword, m_maxPassword);
    }

    private void OnPasswordSubmitted()
    {
        if (m_password.UIInput!.Text.Length is var length && (length < m_minPassword || length > m_maxPassword))
            RefusePassword("REGISTRATION_ERROR_SHORT_PASSWORD", m_minPassword, m_maxPassword);
    }

    /// <summary>The next one is typed at once, and not behind the dots of this one.</summary>
    private void RefusePassword(string text, params object[] arguments)
    {
        m_password.Fill("");
        m_password.UIInput!.Selected = true;
        ShowError(m_password, m_passwordError, text, arguments);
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
}

using RegisterError = Nuvra.Client.Account.RegistrationClient.RegisterError;

namespace Nuvra.Client.Account;

// How the server is asked to keep the avatar, and what it answers.
public partial class RegisterScreen
{
    private string m_cachedUsername = "";
    private string m_cachedPassword = "";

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
        // Where an earlier answer got lost, the avatar has its new name, but the device still knows the guest's.
        if (avatar != null && sessions.currentSession is { } guest)
            sessions.RemoveSessionByName(guest.username);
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
}

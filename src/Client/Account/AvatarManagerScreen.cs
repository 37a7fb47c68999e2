namespace Nuvra.Client.Account;

/// <summary>The player's account: keeping the avatar, being somebody else, other looks, another realm.</summary>
public class AvatarManagerScreen : MenuScreen
{
    private const int UNLIMITED = -1;

    private int m_maxAppearanceChanges;

    protected override void OnInit()
    {
        m_maxAppearanceChanges = Config.Instance?.GetValue("avatar_appearance_max_changes", 0) ?? 0;
    }

    protected override void OnShow(string? param, string? guid)
    {
        SetTextReversed("HeaderLabel", "AVATAR_MANAGE_SCREEN_HEADER");
        SetTextReversed("ChanageAvatarButtonLabel", "AVATAR_MANAGE_SCREEN_CHANGE_AVATAR");
        SetTextReversed("SaveAvatarButtonLabel", "AVATAR_MANAGE_SCREEN_SAVE_AVATAR");
        SetTextReversed("ChanageAvatarAppearanceLabel", "AVATAR_MANAGE_SCREEN_CHANGE_APPEARANCE");
        SetTextReversed("ChangeEmailButtonLabel", "AVATAR_MANAGE_SCREEN_CHANGE_EMAIL");
        SetTextReversed("ResetPasswordButtonLabel", "AVATAR_MANAGE_SCREEN_RESET_PASSWORD");
        SetTextReversed("ChangeRealmButtonLabel", "AVATAR_MANAGE_SCREEN_CHANGE_REALM");
        // A grown-up may have done so since the login.
        if (Player.instance?.avatar?.data?.GetTrackedEvent("mail_auth") == 0)
            EmailForm.AskWhetherConfirmed();
    }

    protected override void OnButtonClicked(string name)
    {
        var record = Player.instance?.avatar?.data;
        var isRegistered = record?.GetTrackedEvent("avatar_registered") > 0;
        switch (name)
        {
            case "ExitButton":
                m_menuManager!.Back();
                break;
            case "SaveAvatarButton":
                Open(!isRegistered, "RegisterScreen", "", "AVATAR_MANAGE_SCREEN_ALREADY_SAVED");
                break;
            case "ChanageAvatarButton":
                Leave("OK_CANCEL_NOTIFICATION_POPUP__LOGOUT_MESSAGE", Game.DisconnectState.ChangeAvatar);
                break;
            case "ChanageAvatarAppearanceButton":
                var mayChange = m_maxAppearanceChanges == UNLIMITED || record?.GetTrackedEvent("avatar_appearance_changed") < m_maxAppearanceChanges;
                Open(mayChange, "RegisterScreen", "appearance", "AVATAR_MANAGE_SCREEN_APPERANCE_MAX_CHANGED");
                break;
            case "ChangeEmailButton":
                Open(isRegistered, "ChangeEmailScreen", "", "AVATAR_MANAGE_SCREEN_DIDNT_REGISTER");
                break;
            case "ResetPasswordButton":
                Open(record?.GetTrackedEvent("mail_auth") > 0, "ResetPasswordScreen", "from_settings", "AVATAR_MANAGE_SCREEN_DIDNT_EMAIL");
                break;
            case "ChangeRealmButton":
                Leave("OK_CANCEL_NOTIFICATION_POPUP__CHANGE_REALM", Game.DisconnectState.ChooseRealm);
                break;
        }
    }

    /// <summary>Opens a screen, or says why that cannot be.</summary>
    private void Open(bool isAllowed, string screen, string param, string refusal)
    {
        if (isAllowed)
            m_menuManager!.SetScreen(screen, param, false, null);
        else
            PopupManager.Instance?.Show("OkNotificationPopup", null, refusal, false);
    }

    private static void Leave(string question, Game.DisconnectState to) => PopupManager.Instance?.Show("OkCancelPopup", (canceled, _) =>
    {
        if (!canceled)
            Game.instance!.ForceDisconnect(to);
    }, question, false);
}

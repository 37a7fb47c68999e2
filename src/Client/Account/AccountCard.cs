using System.Globalization;

namespace Nuvra.Client.Account;

/// <summary>Shows who plays, for how many days already, and on which realm.</summary>
public class AccountCard : Component
{
    [Bind] private PictureWidget m_portrait = null!;
    [Bind] private Label m_userName = null!;
    [Bind] private Label m_gameTimePassedTitle = null!;
    [Bind] private Label m_gameTimePassed = null!;
    [Bind] private Label m_serverNameTitle = null!;
    [Bind] private Label m_serverName = null!;

    protected override void OnEnabled()
    {
        StringManager.SetText(m_gameTimePassedTitle, "SCREEN_SETTINGS__GAME_TIME_PASSED_TITLE_LABEL");
        StringManager.SetText(m_serverNameTitle, "SCREEN_SETTINGS__SERVER_NAME_TITLE_LABEL");
        Player.instance?.profilePicture?.photo?.LoadPicture();
        var avatar = Player.instance?.avatar?.data;
        m_userName.Text = HebrewInput.HebrewFix(avatar?.name ?? "");
        m_serverName.Text = RealmsManager.GetDisplayName(Game.instance?.currentRealm ?? "");
        m_gameTimePassed.Text = (avatar?.GetAgeInDays() ?? 0).ToString(CultureInfo.InvariantCulture);
    }

    protected override void OnFrameStep() => m_portrait.Texture = Player.instance?.profilePicture?.photo?.picture ?? m_portrait.Texture;
}

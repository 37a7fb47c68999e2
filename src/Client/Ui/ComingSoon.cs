namespace Nuvra.Client.Ui;

/// <summary>NOT BUILT YET: places and games that a button leads to. Tells the player so: no button stays without an answer.</summary>
public static class ComingSoon
{
    public static void Tell() => PopupManager.Instance?.Show("OkNotificationPopup", null, "HUD__COMING_SOON", false);

    /// <summary>Shows a screen, unless there is none of that name.</summary>
    public static void Open(string screen, string? param = "")
    {
        MenuManager.Instance?.SetScreen(screen, param, false, null);
        if (MenuManager.Instance?.currentScreenName != screen)
            Tell();
    }
}

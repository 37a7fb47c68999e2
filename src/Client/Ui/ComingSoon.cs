namespace Nuvra.Client.Ui;

/// <summary>NOT BUILT YET: places and games that a button leads to. Tells the player so: no button stays without an answer.</summary>
public static class ComingSoon
{
    public static void Tell() => PopupManager.Instance?.Show("OkNotificationPopup", null, "HUD__COMING_SOON", false);
}

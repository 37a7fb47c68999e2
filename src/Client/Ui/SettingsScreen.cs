namespace Nuvra.Client.Ui;

/// <summary>Loudness, the player's account, and the ways to our pages.</summary>
public class SettingsScreen : MenuScreen
{
    /// <summary>Which slider moved last.</summary>
    public enum States
    {
        MusicVolumeChanged = 0,
        EffectsVolumeChanged = 1,
    }

    private const string MUSIC_VOLUME = "saved_music_volume";
    private const string EFFECTS_VOLUME = "saved_sfx_volume";

    private States m_state;
    private float m_currentMusicValue;
    private float m_currentEffectsValue;
    [Bind] private Slider m_musicSlider = null!;
    [Bind] private SpriteWidget m_musicThumb = null!;
    [Bind] private Slider m_effectsSlider = null!;
    [Bind] private SpriteWidget m_effectsThumb = null!;
    [Bind] private SceneObject m_notifications = null!;
    [Bind] private Toggle m_notificationsToggle = null!;

    public States state => m_state;

    protected override void OnInit()
    {
        SetText("Header", "SCREEN_SETTINGS__HEADER");
        SetText("MusicThumbLabel", "SCREEN_SETTINGS__MUSIC_THUMB_LABEL");
        SetText("EffectsThumbLabel", "SCREEN_SETTINGS__EFFECTS_THUMB_LABEL");
        SetTextReversed("FAQLabel", "WEB_NAVIGATION_BUTTON_FAQ");
        SetTextReversed("ContactLabel", "WEB_NAVIGATION_BUTTON_CONTACT");
        SetTextReversed("ParentLabel", "WEB_NAVIGATION_BUTTON_PARENTS");
        SetTextReversed("BlogLabel", "WEB_NAVIGATION_BUTTON_BLOG");
        SetTextReversed("ChangeUserLabel", "SCREEN_SETTINGS_BUTTON_CHANGE_USER");
        SetTextReversed("ChangeEmailLabel", "SCREEN_SETTINGS_BUTTON_CHANGE_EMAIL");
        SetTextReversed("ResetPasswordLabel", "SCREEN_SETTINGS_BUTTON_CHANGE_PASS");
        m_musicSlider.Changed.Add(OnMusicChanged);
        m_musicSlider.DragFinished.Add(OnMusicDragFinished);
        m_effectsSlider.Changed.Add(OnEffectsChanged);
        m_effectsSlider.DragFinished.Add(OnEffectsDragFinished);
    }

    protected override void OnShow(string? param, string? guid)
    {
        m_musicSlider.Value = m_currentMusicValue = MusicManager.instance?.GetVolume() ?? 0;
        m_effectsSlider.Value = m_currentEffectsValue = SoundEffectManager.Instance?.GetVolume() ?? 0;
        ShowNotifications();
    }

    protected override void OnButtonClicked(string name)
    {
        switch (name)
        {
            case "ContactButton":
                WebViewManager.instance?.Show(WebViewManager.Page.Contact);
                break;
            case "FAQButton":
                WebViewManager.instance?.Show(WebViewManager.Page.Questions);
                break;
            case "ParentButton":
                WebViewManager.instance?.Show(WebViewManager.Page.Parents);
                break;
            case "BlogButton":
                WebViewManager.instance?.Show(WebViewManager.Page.Blog);
                break;
            case "ExitButton":
                m_menuManager?.Back();
                break;
            case "ResetPasswordButton":
                m_menuManager!.SetScreen("ResetPasswordScreen", "from_settings", false, null);
                break;
            case "ChangeEmailButton" when Player.instance?.avatar?.data?.GetTrackedEvent("avatar_registered") > 0:
                m_menuManager!.SetScreen("ChangeEmailScreen", false);
                break;
            case "ChangeEmailButton":
                // The button of which it speaks is on that screen.
                PopupManager.Instance?.Show("OkNotificationPopup", (_, _) => m_menuManager!.SetScreen("AvatarManagementScreen", false), "AVATAR_MANAGE_SCREEN_DIDNT_REGISTER", false);
                break;
        }
    }

    /// <summary>Keeps a loudness with the avatar, so that it comes back with the next login.</summary>
    public void SaveVolume(string id, float volume)
    {
        AnalyticsManager.Instance?.ReportEvent("settings_screen_volume_changed", new() { ["volume_id"] = id, ["volume_value"] = volume });
        Player.instance?.avatar?.data?.SetTrackedEvent(id, (int)(volume * 100));
        Player.instance?.Save();
    }

    private void OnMusicChanged()
    {
        if (!m_musicThumb.Enabled)
        {
            m_musicSlider.Value = m_currentMusicValue;
            return;
        }
        MusicManager.instance?.SetVolume(m_musicSlider.Value);
        m_state = States.MusicVolumeChanged;
    }

    private void OnEffectsChanged()
    {
        if (!m_effectsThumb.Enabled)
        {
            m_effectsSlider.Value = m_currentEffectsValue;
            return;
        }
        SoundEffectManager.Instance?.SetVolume(m_effectsSlider.Value);
        m_state = States.EffectsVolumeChanged;
    }

    private void OnMusicDragFinished()
    {
        MusicManager.instance?.SetVolume(m_musicSlider.Value);
        SaveVolume(MUSIC_VOLUME, m_musicSlider.Value);
    }

    private void OnEffectsDragFinished()
    {
        SoundEffectManager.Instance?.SetVolume(m_effectsSlider.Value);
        SaveVolume(EFFECTS_VOLUME, m_effectsSlider.Value);
    }

    /// <summary>Only machines that can show reminders while the game is closed have the switch for them.</summary>
    private void ShowNotifications()
    {
        var scheduler = NotificationsManager.Instance?.scheduler;
        m_notifications.Active = scheduler != null;
        if (scheduler == null)
            return;
        SetTextReversed("NotificationsToggleLabel", "SCREEN_SETTINGS_TOGGLE_NOTIFICATIONS");
        m_notificationsToggle.Changed.Replace(() => scheduler.Enabled = m_notificationsToggle.Value);
        m_notificationsToggle.Value = scheduler.Enabled;
    }
}

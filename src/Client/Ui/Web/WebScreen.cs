namespace Nuvra.Client.Ui;

/// <summary>The strip above a page of ours, with the way back.</summary>
public class WebScreen : MenuScreen
{
    /// <summary>Shown with this, the page is a film and the game is silent.</summary>
    private const string VIDEO = "vod";

    private float m_savedMusicVolume;
    private float m_savedSfxVolume;

    protected override void OnShow(string? param, string? guid)
    {
        m_savedMusicVolume = MusicManager.instance?.GetVolume() ?? 0;
        m_savedSfxVolume = SoundEffectManager.Instance?.GetVolume() ?? 0;
        if (guid == VIDEO)
            SetVolumes(0, 0);
    }

    protected override void OnHide() => WebViewManager.instance?.Hide();

    protected override void OnButtonClicked(string name)
    {
        if (name != "ExitButton")
            return;
        SetVolumes(m_savedMusicVolume, m_savedSfxVolume);
        m_menuManager?.Back();
    }

    private static void SetVolumes(float music, float effects)
    {
        MusicManager.instance?.SetVolume(music);
        SoundEffectManager.Instance?.SetVolume(effects);
    }
}

using System.Globalization;
using System.Numerics;

namespace Nuvra.Activities.Lanes;

/// <summary>What one reads during a play, and the way out.</summary>
public class LanesScreen : MenuScreen
{
    private const float PORTRAIT_HALF_HEIGHT = 55;

    [Bind("/")] private LanesActivity m_activity = null!;
    [Bind("/LanesGame")] private LanesGame m_game = null!;
    [Bind("/LanesGame/GameCamera")] private Camera m_camera = null!;
    [Bind("LandscapeContent")] private LanesLayout m_landscapeContent = null!;
    [Bind("PortraitContent")] private LanesLayout m_portraitContent = null!;

    /// <summary>A phone lies on its side, so the lanes do, too.</summary>
    public bool ShowPortrait => App.platform.IsMobile && Stage.Size.X / Stage.Size.Y is > 1.77f and < 1.78f;

    private LanesLayout Layout => ShowPortrait ? m_portraitContent : m_landscapeContent;

    protected override void OnInit()
    {
        (m_landscapeContent.Object.Active, m_portraitContent.Object.Active) = (!ShowPortrait, ShowPortrait);
        if (ShowPortrait)
            SetPortrait();
    }

    protected override void OnShow(string? param, string? guid) => m_game.StartGame();

    protected override void OnButtonClicked(string name)
    {
        if (name == "LanesExitButton")
            m_activity.Abort();
    }

    public void ShowStart() => Layout.StartOSF.Show(HebrewInput.HebrewFix(m_game.Config.Strings.Start));

    /// <param name="level">From 0.</param>
    public void ShowLevelUpOSF(int level)
    {
        var (number, prefix) = ((level + 1).ToString(CultureInfo.InvariantCulture), HebrewInput.HebrewFix(m_game.Config.Strings.Wave));
        Layout.LevelOSF.Show(Game.instance!.GetLocale() == "he_IL" ? number + prefix : prefix + number);
    }

    public void UpdateScoreLabel(LanesRules rules) => Layout.UpdateScoreLabel(rules);

    public void SetLivesInHUD(int lives) => Layout.SetLivesInHUD(lives);

    private void SetPortrait()
    {
        m_camera.Object.LocalEuler = new Vector3(90, 0, 90);
        m_camera.HalfHeight = PORTRAIT_HALF_HEIGHT;
    }
}

using System.Globalization;

namespace Nuvra.Activities.Lanes;

/// <summary>Points, lives, what a tap counts, and the way out.</summary>
public class LanesScreen : MenuScreen
{
    private static readonly Color s_lost = Color.Parse("#1F185099");

    [Bind("/")] private LanesActivity m_activity = null!;
    [Bind("/LanesGame")] private LanesGame m_game = null!;
    [Bind("ScoreLabel")] private CountingNumber m_scoreLabel = null!;
    [Bind("Lives")] private SceneObject m_lives = null!;
    [Bind("Multiplier")] private SceneObject m_multi = null!;
    [Bind("MultiNumber")] private Label m_multiLabel = null!;
    [Bind("MultiNumber")] private TweenScale m_multiHop = null!;
    [Bind("StartOSF")] private Banner m_startOSF = null!;
    [Bind("LevelUpOSF")] private Banner m_levelOSF = null!;
    private int m_multiplier;

    protected override void OnShow(string? param, string? guid) => m_game.StartGame();

    protected override void OnButtonClicked(string name)
    {
        if (name == "LanesExitButton")
            m_activity.Abort();
    }

    public void ShowStart() => m_startOSF.Show(HebrewInput.HebrewFix(m_game.Config.Strings.Start));

    /// <param name="level">From 0.</param>
    public void ShowLevelUpOSF(int level)
    {
        var (number, prefix) = ((level + 1).ToString(CultureInfo.InvariantCulture), HebrewInput.HebrewFix(m_game.Config.Strings.Wave));
        m_levelOSF.Show(Game.instance!.GetLocale() == "he_IL" ? number + prefix : prefix + number);
    }

    public void UpdateScoreLabel(LanesRules rules)
    {
        m_scoreLabel.Value = rules.Score;
        if (m_multiplier == rules.Multiplier)
            return;
        m_multiplier = rules.Multiplier;
        m_multi.Active = rules.IsMultiplied;
        m_multiLabel.Text = string.Create(CultureInfo.InvariantCulture, $"x{m_multiplier}");
        m_multiHop.Replay();
    }

    public void ResetLives() => SetLivesInHUD(m_lives.Children.Count);

    public void SetLivesInHUD(int lives)
    {
        for (var i = 0; i < m_lives.Children.Count; i++)
            m_lives.Children[i].Require<SpriteWidget>().Color = i < lives ? Color.White : s_lost;
    }
}

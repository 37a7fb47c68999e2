using System.Numerics;

namespace Nuvra.Activities.LaneRunner;

/// <summary>Score, what helps just now, and the bar.</summary>
public class RunnerHudScreen : ActivityScreen
{
    private const float SLIDE_LENGTH = 0.5f;
    private const float SAFE = 0.8f;

    [Bind("CoinsCollectedLabel")] private CountingNumber m_coinsCollectedLabel = null!;
    [Bind("Powerups")] private SceneObject m_powerupPanel = null!;
    [Bind("Powerups/Icon")] private SpriteWidget m_powerupIcon = null!;
    [Bind("Powerups/Slider")] private ProgressBar m_powerupSlider = null!;
    [Bind("Powerups/Glow")] private SceneObject m_powerupGlow = null!;
    [Bind("SurvivalProgressBar")] private ProgressBar m_survivalProgressBar = null!;
    [Bind("SurvivalProgressBar/Fill")] private SpriteWidget m_survivalFill = null!;
    [Bind("Warning")] private SceneObject m_survivalWarning = null!;
    [Bind("Hint")] private SceneObject m_hint = null!;
    [Bind("/")] private RunnerActivity m_activity = null!;
    [Bind("/RunnerGame")] private RunnerGame m_game = null!;
    private Powerup m_lastPowerupState;
    private Vector3 m_originalPanelPosition;
    private float m_timer;

    [Field] public Vector3 HiddenPosition { get; set; } = new(0, 670, 0);
    [Field] public Vector3 VisiblePosition { get; set; } = new(0, 420, 0);

    protected override void OnShow(string? param, string? guid)
    {
        m_coinsCollectedLabel.Set(0);
        m_survivalProgressBar.Object.Active = m_game.Params.gameType == GameType.Survival;
        m_survivalProgressBar.Value = 1;
        m_survivalWarning.Active = m_powerupGlow.Active = false;
        m_powerupPanel.LocalPosition = m_originalPanelPosition = HiddenPosition;
        m_lastPowerupState = Powerup.Normal;
        m_timer = SLIDE_LENGTH;
    }

    protected override void OnButtonClicked(string name)
    {
        if (name == "ExitButton")
            m_activity.Abort();
    }

    protected override void OnFrameStep()
    {
        var progression = m_game.Progression;
        m_hint.Active = m_game.state == RunnerGame.State.Idle;
        if (m_coinsCollectedLabel.Value != (int)progression.Score)
            m_coinsCollectedLabel.Value = (int)progression.Score;
        ShowPowerup(m_game.PowerUps);
        if (m_game.Params.gameType != GameType.Survival)
            return;
        m_survivalProgressBar.Value = progression.Life;
        m_survivalFill.Color = Color.Lerp(Color.White, new Color(1, 0, 0), Math.Clamp(SAFE - progression.Life, 0, 1));
        m_survivalWarning.Active = progression.Life < m_game.Params.SurvivalWarningThreshold;
    }

    private void ShowPowerup(RunnerGamePowerups powerups)
    {
        if (powerups.State != m_lastPowerupState)
        {
            m_lastPowerupState = powerups.State;
            (m_originalPanelPosition, m_timer) = (m_powerupPanel.LocalPosition, 0);
            if (powerups.State != Powerup.Normal)
                m_powerupIcon.Name = powerups.State switch
                {
                    Powerup.Magnet => "magnet_icon", Powerup.Shield => "shild_icon", Powerup.Superman => "superman_icon", Powerup.ScoreBonus => "2x_icon", _ => "banan+",
                };
        }
        var isShown = powerups.State != Powerup.Normal;
        if (isShown)
            m_powerupSlider.Value = powerups.PowerupCountdown;
        if (m_timer >= SLIDE_LENGTH)
            return;
        m_timer += App.Clock.Delta;
        var part = Easing.Apply(0, 1, m_timer, SLIDE_LENGTH, EasingType.IN_CUBIC);
        m_powerupPanel.LocalPosition = Vector3.Lerp(m_originalPanelPosition, isShown ? VisiblePosition : HiddenPosition, part);
        if (m_timer >= SLIDE_LENGTH)
            m_powerupGlow.Active = isShown;
    }
}

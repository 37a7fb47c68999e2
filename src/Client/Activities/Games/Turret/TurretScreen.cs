using System.Numerics;

namespace Nuvra.Activities.Turret;

/// <summary>Points, snowballs, and what the snowman has to say.</summary>
public class TurretScreen : MenuScreen
{
    public enum OSF
    {
        None = 0,
        WaveStarted = 1,
        WaveOver = 2,
        GameOver = 3,
    }

    [Bind("ScoreCount")] private CountingNumber m_scoreCountLabel = null!;
    [Bind("AmmoBar")] private ProgressBar m_ammoBar = null!;
    [Bind("shoot_icon")] private SceneObject m_ammoIcon = null!;
    [Bind("OSFLabel")] private Label m_OSFLabel = null!;
    [Bind("OSFLabel")] private TweenScale m_OSFTween = null!;
    [Bind("Marks")] private Moments m_marks = null!;
    [Bind("Hint")] private SceneObject m_hint = null!;
    [Bind("/TurretGame")] private TurretGame m_game = null!;
    private OSF m_lastOSF;

    public void SetScreenElementsVisible(bool isVisible) => m_ammoIcon.Active = isVisible;

    public void ShowPoints(int points, Vector3 place, Camera seenBy) => m_marks.Play("Points", Utils.ToInterface(place, seenBy, m_marks.Object), $"+{points}");

    protected override void OnShow(string? param, string? guid)
    {
        m_scoreCountLabel.Set(0);
        m_hint.Active = true;
        SetOSF(OSF.None);
    }

    protected override void OnFrameStep()
    {
        if (m_game.state == TurretGame.State.Disabled)
            return;
        if (m_scoreCountLabel.Value != m_game.score)
            m_scoreCountLabel.Value = m_game.score;
        m_ammoBar.Value = m_game.ammoCount / (float)Math.Max(1, m_game.Config.Settings.maximumAmmoCount);
        if (m_lastOSF != m_game.currentOSF)
            SetOSF(m_game.currentOSF);
        if (m_hint.Active && m_game.ammoCount < m_game.Config.Settings.initialAmmoCount)
            m_hint.Active = false;
    }

    protected override void OnButtonClicked(string name)
    {
        if (name == "TurretExitButton")
            m_game.ExitPressed();
    }

    private void SetOSF(OSF message)
    {
        m_lastOSF = message;
        var texts = m_game.Config.Strings;
        var id = message switch { OSF.WaveStarted => texts.waveStartingText, OSF.WaveOver => texts.waveOverText, OSF.GameOver => texts.gameOverText, _ => "" };
        m_OSFLabel.Text = id.Length == 0 ? "" : StringManager.Format(id, m_game.currentWaveNumber);
        m_OSFTween.Replay();
    }
}

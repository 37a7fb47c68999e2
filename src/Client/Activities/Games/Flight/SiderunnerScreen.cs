namespace Nuvra.Activities.Flight;

/// <summary>Distance, points, what the moth has drunk besides, and the way out. A press anywhere begins the flight.</summary>
public class SiderunnerScreen : FlightScreen
{
    [Bind("DistanceLabel")] private FlightNumber m_labelDistance = null!;
    [Bind("ScoreLabel")] private FlightNumber m_labelScore = null!;
    [Bind("PowerupSlider")] private ProgressBar m_powerUpTime = null!;
    [Bind("PowerupIcon")] private SpriteWidget m_powerUpIcon = null!;
    [Bind("Powerups")] private SceneObject m_powerUpObject = null!;
    [Bind("StartButton")] private TouchArea m_start = null!;
    [Bind("/")] private SiderunnerActivity m_activity = null!;
    private SiderunnerActivity.Powerup m_currentPowerup;

    protected override FlightActivity flight => m_activity;

    protected override void OnInit()
    {
        SetPowerupIcon(m_currentPowerup);
        // Who presses to rise goes on pressing: the flight can't wait until they let go.
        m_start.Pressed += m_activity.StartGame;
    }

    protected override void OnFrameStep()
    {
        m_labelDistance.Show(m_activity.distance);
        m_labelScore.Show(m_activity.score);
        if (m_activity.CurrentPowerup != m_currentPowerup)
            SetPowerupIcon(m_currentPowerup = m_activity.CurrentPowerup);
        if (m_currentPowerup != SiderunnerActivity.Powerup.None)
            SetPowerupTime(m_activity.CurrentPowerupTime, m_activity.CurrentPowerupTimeMax);
        if (Stage.Input.IsDown(Key.Space) || Stage.Input.WentDown(Key.Space))
            m_activity.StartGame();
    }

    private void SetPowerupIcon(SiderunnerActivity.Powerup type)
    {
        m_powerUpObject.Active = type != SiderunnerActivity.Powerup.None;
        if (type != SiderunnerActivity.Powerup.None)
            m_powerUpIcon.Name = type.ToString().ToLowerInvariant() + "_icon";
    }

    private void SetPowerupTime(float current, float max)
    {
        if (m_powerUpTime.Running)
            m_powerUpTime.Value = current / max;
    }
}

namespace Nuvra.Activities.DevadHockey;

/// <summary>The clock above the table.</summary>
public class HockeyTimer : Component
{
    public enum State
    {
        Disabled = 0,
        Enabled = 1,

        /// <summary>It runs backwards while it gives extra seconds.</summary>
        Increase = 2,
    }

    [Bind(".")] private Label m_label = null!;
    private State m_state;

    /// <summary>Seconds since the last tick. They also pass while the clock stands.</summary>
    private float m_timer;
    private int m_currentTime;
    private int m_increaseTime;
    private HockeyConfig m_config = new();

    public event Action? CountdownEndedEvent;

    /// <summary>Seconds left.</summary>
    public int currentTime => m_currentTime;

    public void Init(HockeyConfig config)
    {
        m_config = config;
        m_currentTime = config.gameTime;
        m_state = State.Disabled;
        Show();
    }

    public void SetState(State state) => m_state = state;

    public void AddTimeBonus(int amount)
    {
        m_increaseTime = amount;
        m_state = State.Increase;
    }

    protected override void OnFrameStep()
    {
        m_timer += App.Clock.Delta;
        if (m_state == State.Enabled && m_timer > 1)
        {
            m_timer = 0;
            DecreaseTime();
        }
        else if (m_state == State.Increase && m_increaseTime > 0)
        {
            m_increaseTime--;
            m_currentTime++;
            Show();
        }
        else if (m_state == State.Increase)
            m_state = State.Disabled;
    }

    private void DecreaseTime()
    {
        m_currentTime--;
        Show();
        if (m_currentTime < m_config.criticalTime)
            ActivityBase.PlaySound(m_config.sounds.TimerCountdown);
        if (m_currentTime != 0)
            return;
        m_state = State.Disabled;
        ActivityBase.PlaySound(m_config.sounds.TimerEnd);
        CountdownEndedEvent?.Invoke();
    }

    private void Show() => m_label.Text = Format(m_currentTime);

    public static string Format(int seconds) => $"{seconds / 60:00}:{seconds % 60:00}";
}

using System.Globalization;

namespace Nuvra.Activities.Finder;

/// <summary>The clock.</summary>
public class FinderTimer : StateComponent<FinderTimer.State>
{
    public enum State
    {
        Disabled = 0,
        Enabled = 1,

        /// <summary>Seconds are added, one each frame.</summary>
        Increase = 2,
    }

    [Bind] private Label m_timerLabel = null!;
    [Bind("TimerLabel")] private TweenScale m_hop = null!;
    private FinderConfig m_config = null!;
    private int m_increaseTime;

    /// <summary>Goes on in all states: who stops and starts the clock again and again gains nothing.</summary>
    private float m_sinceTick;

    /// <summary>Time is up.</summary>
    public event Action? CountdownEndedEvent;

    /// <summary>Seconds left.</summary>
    public int CurrentTime { get; private set; }

    /// <summary>Seconds that have gone by while the clock ran.</summary>
    public int PlayedTime { get; private set; }

    public bool Critical => CurrentTime < m_config.Settings.criticalTime;

    public void Init(FinderConfig config)
    {
        m_config = config;
        CurrentTime = config.Settings.gameTime;
        PlayedTime = m_increaseTime = 0;
        m_sinceTick = 0;
        SetTimeLabel();
        SetState(State.Disabled);
    }

    public void StartTimer() => SetState(State.Enabled);

    public void StopTimer() => SetState(State.Disabled);

    public void AddTimeBonus(int amount)
    {
        m_increaseTime = amount;
        SetState(State.Increase);
    }

    protected override void OnStep()
    {
        m_sinceTick += App.Clock.Delta;
        if (m_state == State.Enabled && m_sinceTick > 1)
        {
            m_sinceTick = 0;
            DecreaseTime();
        }
        else if (m_state == State.Increase)
        {
            if (m_increaseTime <= 0)
            {
                SetState(State.Disabled);
                return;
            }
            m_increaseTime--;
            CurrentTime++;
            SetTimeLabel();
        }
    }

    private void DecreaseTime()
    {
        CurrentTime--;
        PlayedTime++;
        SetTimeLabel();
        if (Critical)
        {
            ActivityBase.PlaySound(m_config.Sounds.TimerCountdown);
            m_hop.Replay();
        }
        if (CurrentTime > 0)
            return;
        SetState(State.Disabled);
        CountdownEndedEvent?.Invoke();
    }

    private void SetTimeLabel() => m_timerLabel.Text = Describe(CurrentTime);

    /// <summary>"02:05".</summary>
    public static string Describe(int seconds) => string.Create(CultureInfo.InvariantCulture, $"{Math.Max(seconds, 0) / 60:00}:{Math.Max(seconds, 0) % 60:00}");
}

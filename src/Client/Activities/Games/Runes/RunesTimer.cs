using System.Globalization;

namespace Nuvra.Activities.Runes;

/// <summary>The clock, and beside it the seconds in which a pair is worth more.</summary>
public class RunesTimer : Component
{
    [Bind("TimerLabel")] private Label m_label = null!;
    [Bind("TimerLabel")] private TweenScale m_hop = null!;
    [Bind("BonusTimerLabel")] private Label m_bonusLabel = null!;
    [Bind("Bonus")] private SceneObject m_bonus = null!;
    private RunesConfig m_config = null!;
    private float m_timer;
    private int m_currentTime;
    private int m_bonusTime;

    public event Action? CountdownEnded;

    /// <summary>It runs while one looks for pairs.</summary>
    public bool Ticking { get; set; }

    /// <summary>Few seconds are left.</summary>
    public bool Critical => m_currentTime < m_config.Settings.criticalTime;

    public float PlayedShare => 1 - m_currentTime / (float)m_config.Settings.gameTime;

    public void Init(RunesConfig config)
    {
        m_config = config;
        m_currentTime = config.Settings.gameTime;
        Ticking = false;
        SetTimeLabel();
        SetBonusTimer(0);
    }

    /// <param name="seconds">0 hides them.</param>
    public void SetBonusTimer(float seconds)
    {
        m_bonus.Active = seconds > 0;
        var time = (int)MathF.Round(seconds);
        if (time == m_bonusTime)
            return;
        m_bonusTime = time;
        if (time > 0)
            ActivityBase.PlaySound(m_config.AudioIds.TimerBonus);
        m_bonusLabel.Text = time.ToString(CultureInfo.InvariantCulture);
    }

    protected override void OnFrameStep()
    {
        // It grows while the clock stands, too: a new level begins with the second that the old one had begun.
        m_timer += App.Clock.Delta;
        if (Ticking && m_timer > 1)
        {
            m_timer = 0;
            DecreaseTime();
        }
    }

    private void DecreaseTime()
    {
        m_currentTime--;
        SetTimeLabel();
        if (Critical)
        {
            m_hop.Replay();
            ActivityBase.PlaySound(m_config.AudioIds.TimerCountdown);
        }
        if (m_currentTime > 0)
            return;
        Ticking = false;
        ActivityBase.PlaySound(m_config.AudioIds.TimerEnd);
        CountdownEnded?.Invoke();
    }

    private void SetTimeLabel() => m_label.Text = $"{m_currentTime / 60:00}:{m_currentTime % 60:00}";
}

using System.Globalization;
using ScoringType = Nuvra.Client.Data.EventMissionMetaDataModel.ScoringType;

namespace Nuvra.Client.Goals;

/// <summary>A mission on the event's page.</summary>
public class EventMissionItem : Component
{
    private static readonly Color s_attemptsLeft = Color.FromBytes(0, 255, 0);
    private static readonly Color s_noAttemptLeft = Color.FromBytes(255, 100, 0);

    [Bind("EventMissionToggle")] private Toggle m_checkmark = null!;
    [Bind("EventMissionLabel")] private Label m_description = null!;
    [Bind("EventMissionScoreLabel")] private Label m_scoreLabel = null!;
    [Bind("EventMissionProgress")] private ProgressBar m_progress = null!;
    [Bind("ItemBackground")] private SpriteWidget m_background = null!;
    [Bind("ItemNumberLabel")] private Label m_number = null!;
    [Bind("EventMissionAttemptsLabel")] private Label m_attemptsCounterLabel = null!;
    private EventMission? m_missionData;

    /// <param name="mission">What the row tells of.</param>
    /// <param name="count">Its number in the list.</param>
    public void Init(EventMission mission, int count)
    {
        m_missionData = mission;
        Object.Name = mission.name;
        HebrewInput.SetLabel(m_description, mission.data.description);
        m_scoreLabel.Text = $"{StringManager.Format("SCREEN_EVENT_ACTIVE__POINTS")} {(int)MathF.Round(mission.weightedScore)}";
        m_number.Text = count.ToString(CultureInfo.InvariantCulture);
        m_progress.Object.Active = m_attemptsCounterLabel.Object.Active = false;
        var meta = mission.meta;
        var isDone = !mission.active && meta is { scoringType: ScoringType.OneTime };
        m_checkmark.Object.Active = isDone;
        m_background.Name = isDone ? "green_bar_001" : "bar_001";
        if (isDone)
            m_checkmark.Value = mission.missionScore > 0;
        else if (meta is { scoringType: ScoringType.BestActivityScore })
            ShowAttempts(meta);
        else if (mission.data.goals.Length > 1)
            ShowProgress();
    }

    private void ShowAttempts(EventMissionMetaDataModel meta)
    {
        if (meta.attempts <= 0)
            return;
        m_attemptsCounterLabel.Object.Active = true;
        m_attemptsCounterLabel.Text = $"{meta.playerAttempts}/{meta.attempts}";
        m_attemptsCounterLabel.Color = meta.playerAttempts < meta.attempts ? s_attemptsLeft : s_noAttemptLeft;
    }

    private void ShowProgress()
    {
        var (goals, targets) = (m_missionData!.state.goals, m_missionData.data.goals);
        m_progress.Object.Active = true;
        m_progress.Value = goals.Take(targets.Length).Sum(static goal => goal.progress) / (float)Math.Max(1, targets.Sum(static goal => goal.target));
    }
}

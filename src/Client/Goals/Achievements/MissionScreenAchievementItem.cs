using System.Globalization;

namespace Nuvra.Client.Goals;

/// <summary>An achievement on its page: what it asks for, how far it is, and what it brings.</summary>
public class MissionScreenAchievementItem : GoalRow
{
    public enum AchievementState
    {
        Active = 0,
        Complete = 1,
        Claimed = 2,
    }

    private Template? m_rewardTemplate;
    private AchievementState m_achievementState;

    public Action<Achievement>? OnClaimButtonClicked { get; set; }

    public Achievement achievement { get; private set; } = null!;

    /// <param name="parent">The list's grid.</param>
    /// <param name="shown">What the row tells of.</param>
    /// <param name="rewardTemplate">Is copied for each reward.</param>
    public void Init(SceneObject parent, Achievement shown, Template? rewardTemplate)
    {
        m_rewardTemplate = rewardTemplate;
        m_claimRewardButton.Clicked.Replace(() => OnClaimButtonClicked?.Invoke(achievement));
        MoveTo(parent);
        Show(shown);
    }

    public void Show(Achievement shown)
    {
        achievement = shown;
        m_achievementState = shown.claimed ? AchievementState.Claimed : shown.IsComplete() ? AchievementState.Complete : AchievementState.Active;
        ShowState();
        ShowColors(m_achievementState != AchievementState.Active, AchievementManager.CATEGORY_COLORS[shown.category]);
        ShowTexts(shown.displayName, shown.description, "SCREEN_ACHIEVEMENTS__CLAIM_BUTTON");
        m_missionProgressLabel.Text = string.Create(CultureInfo.InvariantCulture, $"{shown.GetProgress()}/{shown.GetMaxProgress()}");
    }

    private void ShowState()
    {
        var isClaimed = m_achievementState == AchievementState.Claimed;
        m_claimedIcon.Active = isClaimed;
        m_claimRewardButton.Object.Active = m_missionProgressBar.Object.Active = m_missionRewards.Object.Active = !isClaimed;
        m_claimRewardButton.Enabled = m_claimRewardButton.Area.Enabled = m_achievementState == AchievementState.Complete;
        m_missionProgressBar.Value = achievement.NormalizedProgress();
        if (!isClaimed)
            ShowRewards(achievement.rewards, m_rewardTemplate);
    }
}

using System.Globalization;

namespace Nuvra.Client.Goals;

/// <summary>An achievement on its page: what it asks for, how far it is, and what it brings.</summary>
public class MissionScreenAchievementItem : Component
{
    public enum AchievementState
    {
        Active = 0,
        Complete = 1,
        Claimed = 2,
    }

    private static readonly Color GREY = new(0.5f, 0.5f, 0.5f);

    [Bind] private SpriteWidget m_headerBar = null!;
    [Bind] private SpriteWidget m_headerBarSquareFinish = null!;
    [Bind] private Label m_headerLabel = null!;
    [Bind] private Label m_bodyLabel = null!;
    [Bind] private SpriteWidget m_missionBackground = null!;
    [Bind] private ProgressBar m_missionProgressBar = null!;
    [Bind] private Label m_missionProgressLabel = null!;
    [Bind] private Button m_claimRewardButton = null!;
    [Bind] private Label m_claimRewardLabel = null!;
    [Bind] private SceneObject m_claimedIcon = null!;
    [Bind] private Grid m_missionRewards = null!;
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
        if (Object.Parent != parent)
            Object.SetParent(parent, Keep.Nothing);
        Show(shown);
    }

    public void Show(Achievement shown)
    {
        achievement = shown;
        m_achievementState = shown.claimed ? AchievementState.Claimed : shown.IsComplete() ? AchievementState.Complete : AchievementState.Active;
        ShowState();
        ShowColors();
        ShowTexts();
    }

    private void ShowState()
    {
        var isClaimed = m_achievementState == AchievementState.Claimed;
        m_claimedIcon.Active = isClaimed;
        m_claimRewardButton.Object.Active = m_missionProgressBar.Object.Active = m_missionRewards.Object.Active = !isClaimed;
        m_claimRewardButton.Enabled = m_claimRewardButton.Area.Enabled = m_achievementState == AchievementState.Complete;
        m_missionProgressBar.Value = achievement.NormalizedProgress();
        if (isClaimed || m_missionRewards.Object.Children.Count > 0)
            return;
        if (m_rewardTemplate == null)
        {
            App.Log.Warning("[MissionScreenAchievementItem] No reward template set.");
            return;
        }
        foreach (var reward in achievement.rewards)
            m_rewardTemplate.Make(Stage, m_missionRewards.Object).Require<UIRewardItem>().Init(m_missionRewards.Object, reward);
        m_missionRewards.Arrange();
    }

    private void ShowColors()
    {
        var isOpen = m_achievementState == AchievementState.Active;
        m_headerBar.Color = m_headerBarSquareFinish.Color = isOpen ? AchievementManager.CATEGORY_COLORS[achievement.category] : AchievementManager.COMPLETED_HEADER_COLOR;
        m_missionProgressBar.Fill!.Color = m_headerBar.Color;
        m_headerLabel.Color = isOpen ? Color.White : GREY;
        if (isOpen)
            return;
        m_headerLabel.Edge = Color.White;
        m_missionBackground.Color = AchievementManager.COMPLETED_BODY_COLOR;
        m_missionBackground.LowerColor = AchievementManager.COMPLETED_BODY_COLOR;
    }

    private void ShowTexts()
    {
        HebrewInput.SetLabelReversed(HebrewInput.HebrewFix(achievement.displayName), ref m_headerLabel);
        HebrewInput.SetLabelReversed(HebrewInput.HebrewFix(achievement.description), ref m_bodyLabel);
        HebrewInput.SetLabelReversed(StringManager.Format("SCREEN_ACHIEVEMENTS__CLAIM_BUTTON"), ref m_claimRewardLabel);
        m_missionProgressLabel.Text = string.Create(CultureInfo.InvariantCulture, $"{achievement.GetProgress()}/{achievement.GetMaxProgress()}");
    }
}

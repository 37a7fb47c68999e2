namespace Nuvra.Client.Goals;

/// <summary>A row of the missions screen: what there is to do, how far it is, and what it brings.</summary>
public abstract class GoalRow : Component
{
    private static readonly Color GREY = new(0.5f, 0.5f, 0.5f);

    [Bind] protected Label m_bodyLabel = null!;
    [Bind] protected ProgressBar m_missionProgressBar = null!;
    [Bind] protected Label m_missionProgressLabel = null!;
    [Bind] protected Button m_claimRewardButton = null!;
    [Bind] protected SceneObject m_claimedIcon = null!;
    [Bind] protected Grid m_missionRewards = null!;
    [Bind] private SpriteWidget m_headerBar = null!;
    [Bind] private SpriteWidget m_headerBarSquareFinish = null!;
    [Bind] private Label m_headerLabel = null!;
    [Bind] private SpriteWidget m_missionBackground = null!;
    [Bind] private Label m_claimRewardLabel = null!;

    protected void MoveTo(SceneObject list)
    {
        if (Object.Parent != list)
            Object.SetParent(list, Keep.Nothing);
    }

    /// <summary>All that is done looks the same, whatever its category.</summary>
    protected void ShowColors(bool isDone, Color category)
    {
        m_headerBar.Color = m_headerBarSquareFinish.Color = m_missionProgressBar.Fill!.Color = isDone ? AchievementManager.COMPLETED_HEADER_COLOR : category;
        m_headerLabel.Color = isDone ? GREY : Color.White;
        if (!isDone)
            return;
        m_headerLabel.Edge = Color.White;
        m_missionBackground.Color = AchievementManager.COMPLETED_BODY_COLOR;
        m_missionBackground.LowerColor = AchievementManager.COMPLETED_BODY_COLOR;
    }

    /// <param name="rewards">They are shown once: a row never changes them.</param>
    /// <param name="template">Is copied for each.</param>
    protected void ShowRewards(RewardModel[] rewards, Template? template)
    {
        if (template == null)
        {
            App.Log.Warning($"[{GetType().Name}] No reward template set.");
            return;
        }
        if (m_missionRewards.Object.Children.Count > 0)
            return;
        foreach (var reward in rewards)
            template.Make(Stage, m_missionRewards.Object).Require<UIRewardItem>().Init(m_missionRewards.Object, reward);
        m_missionRewards.Arrange();
    }

    protected void ShowTexts(string? title, string? task, string claimKey)
    {
        HebrewInput.SetLabel(m_headerLabel, title);
        HebrewInput.SetLabel(m_bodyLabel, task);
        HebrewInput.SetLabelReversed(StringManager.Format(claimKey), ref m_claimRewardLabel);
    }
}

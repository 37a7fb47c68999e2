using System.Globalization;
using System.Numerics;
using Category = Nuvra.Client.Data.MissionModel.Category;
using MissionStatus = Nuvra.Client.Data.MissionStateModel.MissionStatus;

namespace Nuvra.Client.Goals;

/// <summary>A mission on its page: what it asks for, how far it is, and what it brings.</summary>
public class MissionScreenItem : GoalRow
{
    private static readonly Dictionary<Category, Color> CATEGORY_COLORS = new()
    {
        [Category.None] = Color.FromBytes(255, 0, 138),
        [Category.Tutorial] = Color.FromBytes(255, 0, 138),
        [Category.Friendship] = Color.FromBytes(255, 0, 138),
        [Category.Touring] = Color.FromBytes(255, 0, 0),
        [Category.Shopping] = Color.FromBytes(181, 22, 226),
        [Category.Coins] = Color.FromBytes(255, 153, 0),
        [Category.Event] = Color.FromBytes(144, 221, 48),
        [Category.Avatar] = Color.FromBytes(255, 94, 255),
        [Category.Room] = Color.FromBytes(0, 255, 252),
        [Category.Duvimar] = Color.FromBytes(38, 255, 109),
        [Category.Games] = Color.FromBytes(245, 57, 0),
    };

    [Bind] private SpriteWidget m_headerIcon = null!;
    [Bind] private Button m_replaceMissionButton = null!;
    [Bind] private Label m_replaceMissionLabel = null!;
    private string m_bodyText = "";
    private float m_timer;

    /// <summary>It has been seen running, so its end must show.</summary>
    private bool m_refreshes;

    public Action<Mission>? OnClaimButtonClicked { get; set; }

    public Action<Mission>? OnReplaceButtonClicked { get; set; }

    public Mission mission { get; private set; } = null!;

    /// <param name="parent">The list's grid.</param>
    /// <param name="shown">What the row tells of.</param>
    /// <param name="rewardTemplate">Is copied for each reward.</param>
    public void Init(SceneObject parent, Mission shown, Template? rewardTemplate)
    {
        mission = shown;
        m_refreshes = false;
        m_claimRewardButton.Clicked.Replace(() => OnClaimButtonClicked?.Invoke(mission));
        m_replaceMissionButton.Clicked.Replace(() => OnReplaceButtonClicked?.Invoke(mission));
        MoveTo(parent);
        ShowControls();
        if (mission.daily)
            m_headerIcon.Name = RewardTile.FindLevelSprite(mission.zoneGroup);
        ShowColors();
        ShowProgress();
        ShowRewards(mission.data.rewards, rewardTemplate);
        ShowTexts();
        m_timer = 1;
    }

    /// <summary>What one can press, and what stands beside it.</summary>
    private void ShowControls()
    {
        var state = mission.state.state;
        var isReplaceable = state == MissionStatus.Active && mission.daily;
        m_claimRewardButton.Object.Active = state == MissionStatus.Complete;
        m_replaceMissionButton.Object.Active = isReplaceable;
        m_replaceMissionButton.Enabled = m_replaceMissionButton.Area.Enabled = !mission.state.replaced;
        m_missionProgressBar.Object.Active = m_missionRewards.Object.Active = state != MissionStatus.Claimed;
        m_claimedIcon.Active = state == MissionStatus.Claimed;
        var room = m_missionRewards.Object.Require<Anchors>();
        var hasButton = state == MissionStatus.Complete || isReplaceable;
        (room.Left, room.Right) = ReadingDirection.Sign < 0
            ? (new Vector2(0, hasButton ? 215 : 70), new Vector2(1, 0))
            : (new Vector2(0, 0), new Vector2(1, hasButton ? -200 : -150));
    }

    private void ShowColors() => ShowColors(!mission.active, CATEGORY_COLORS.GetValueOrDefault(mission.data.category, CATEGORY_COLORS[Category.None]));

    private void ShowProgress()
    {
        var count = Math.Min(mission.state.goals.Length, mission.data.goals.Length);
        var progress = mission.state.goals.Take(count).Sum(static goal => goal.progress);
        var target = mission.data.goals.Take(count).Sum(static goal => goal.target);
        m_missionProgressLabel.Text = target > 0 ? string.Create(CultureInfo.InvariantCulture, $"{progress}/{target}") : "";
        m_missionProgressBar.Value = (float)progress / target;
        if (target <= 0)
            m_missionProgressBar.Object.Active = false;
    }

    private void ShowTexts()
    {
        ShowTexts(mission.data.displayName, mission.data.description, "SCREEN_MISSIONS__MISSION_BUTTON_CLAIM_REWARD_LABEL");
        StringManager.SetText(m_replaceMissionLabel, "SCREEN_MISSIONS__MISSION_BUTTON_LABEL");
        m_bodyText = m_bodyLabel.Text;
    }

    protected override void OnFrameStep()
    {
        if (mission is not { daily: false, timed: true })
            return;
        if (mission.active && !mission.IsExpired())
        {
            m_refreshes = true;
            m_timer += App.Clock.Delta;
            if (m_timer >= 1)
                ShowTimeLeft();
        }
        else if (mission.state.state == MissionStatus.Complete && m_refreshes)
        {
            m_refreshes = false;
            ShowControls();
            ShowColors();
        }
    }

    private void ShowTimeLeft()
    {
        m_timer = 0;
        var left = TimeSpan.FromMilliseconds(mission.expireTime - NuvraTime.nowMiliseconds);
        var time = left.ToString(@"hh\ \:\ mm\ \:\ ss", CultureInfo.InvariantCulture);
        if (ReadingDirection.Sign > 0)
        {
            m_bodyLabel.Text = $"{m_bodyText} - {time}";
            return;
        }
        // It ends the text: from the right, that is the left end of the last line. Broken there, it would read backwards.
        var text = m_bodyText.Insert(m_bodyText.LastIndexOf('\n') + 1, $"{time} - ");
        m_bodyLabel.Text = m_bodyLabel.Wrap(text, float.MaxValue) == text ? text : $"{m_bodyText}\n{time}";
    }
}

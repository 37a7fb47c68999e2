using System.Numerics;

namespace Nuvra.Client.Goals;

/// <summary>A box for each of the day's missions, and what doing them all brings.</summary>
public class DailyMissionRewardProgerssBar : Component
{
    public enum State
    {
        Disabled = 0,
        Init = 1,
        Create = 2,
        Reposition = 3,
        Idle = 4,
        RequestReward = 5,
        RewardClaimed = 6,
    }

    [Bind("ItemsGrid")] private Grid m_itemGrid = null!;
    [Bind] private SceneObject m_progressBarItemTemplate = null!;
    [Bind("BackgroundBar")] private SpriteWidget m_backgroundBar = null!;
    [Bind] private Label m_progressLabel = null!;
    [Bind("RewardIconTexture")] private PictureWidget m_rewardTexture = null!;
    [Bind("RewardIconSprite")] private SpriteWidget m_rewardSprite = null!;
    [Bind("RewardIconEmoticon")] private UIStickerElement m_rewardEmoticon = null!;
    [Bind("RewardIconCheckmark")] private SceneObject m_rewardCheckmark = null!;
    private State m_state;
    private bool m_wasRewardCollected;
    private MissionManager.DailyMissionCompletionReward? m_reward;
    private AssetRequest? m_rewardIconRequest;

    public bool isReady => m_state == State.Idle;

    private static IEnumerable<Mission> dailies => MissionManager.instance?.activeMissions.Where(static mission => mission.daily) ?? [];

    public void Init() => SetState(State.Init);

    /// <summary>Each time that a list of missions shows.</summary>
    public void OnShow()
    {
        var wasCollected = m_wasRewardCollected;
        m_wasRewardCollected = MissionManager.DidPlayerClaimDailyMissionRewardToday();
        // Another day has another reward. The picture of the last one may still be on its way.
        if (m_state >= State.Idle && (wasCollected != m_wasRewardCollected || m_reward != FindReward()))
            SetState(State.RequestReward);
        UpdateProgress();
    }

    private void SetState(State next)
    {
        m_state = next;
        switch (next)
        {
            case State.Init:
                m_progressBarItemTemplate.Active = false;
                Show(null);
                m_rewardCheckmark.Active = false;
                HebrewInput.SetLabelReversed(StringManager.Format("SCREEN_ACHIEVEMENTS__DAILY_PROGRESS"), ref m_progressLabel);
                break;
            case State.Create:
                CreateBoxes(dailies.Count());
                break;
            case State.Reposition:
                m_itemGrid.Arrange();
                // The picture of the reward may take its time.
                UpdateProgress();
                break;
            case State.Idle:
                UpdateProgress();
                break;
            case State.RequestReward:
                m_rewardCheckmark.Active = false;
                SetUpReward();
                break;
            case State.RewardClaimed:
                m_rewardCheckmark.Active = true;
                break;
        }
    }

    protected override void OnFrameStep()
    {
        switch (m_state)
        {
            case State.Init:
                SetState(State.Create);
                break;
            case State.Create:
                SetState(State.Reposition);
                break;
            case State.Reposition:
                SetState(State.RequestReward);
                break;
            case State.RequestReward when m_rewardIconRequest is not { isComplete: false }:
                TakeIcon();
                SetState(m_wasRewardCollected ? State.RewardClaimed : State.Idle);
                break;
            case State.RewardClaimed:
                SetState(State.Idle);
                break;
        }
    }

    private void CreateBoxes(int count)
    {
        m_itemGrid.Object.DestroyChildren();
        if (count == 0)
            return;
        var width = m_backgroundBar.Size.X / count;
        m_itemGrid.Cell = m_itemGrid.Cell with { X = width };
        for (var i = 0; i < count; i++)
        {
            var box = m_progressBarItemTemplate.Copy(m_itemGrid.Object);
            box.SetLocal(Vector3.Zero, Quaternion.Identity, Vector3.One);
            box.Active = true;
        }
    }

    private void UpdateProgress()
    {
        var done = dailies.Count(static mission => !mission.active);
        var boxes = m_itemGrid.Object.Children;
        for (var i = 0; i < boxes.Count; i++)
        {
            var isOn = done >= (ReadingDirection.Sign < 0 ? boxes.Count - i : i + 1);
            boxes[i].Require<Toggle>().Value = isOn;
            boxes[i].Find("BackgroundCover")!.Require<SpriteWidget>().Color = isOn ? Color.White : Color.Black;
        }
    }

    // ---- The reward

    private MissionManager.DailyMissionCompletionReward? FindReward() =>
        m_wasRewardCollected ? MissionManager.instance?.GetLastCollectedRewardData() : MissionManager.instance?.GetNextDailyMissionsRewardData();

    private void SetUpReward()
    {
        m_rewardIconRequest = null;
        Show(null);
        m_reward = FindReward();
        if (m_reward is not { reward: { } reward })
        {
            App.Log.Warning("[DailyMissionProgressBar] Failed to init reward.");
            return;
        }
        switch (reward.rewardType)
        {
            case RewardModel.RewardType.Item or RewardModel.RewardType.Furniture:
                m_rewardIconRequest = PackageManager.instance!.GetAsset($"avatar-icons:Icon_{reward.guid}");
                break;
            case RewardModel.RewardType.Currency:
                m_rewardSprite.Name = "general_coin_icon";
                Show(m_rewardSprite.Object);
                break;
            case RewardModel.RewardType.XP:
                m_rewardSprite.Name = "xp_icon";
                Show(m_rewardSprite.Object);
                break;
            case RewardModel.RewardType.Emoticon:
                Show(m_rewardEmoticon.Object);
                m_rewardEmoticon.Init(reward.guid ?? "");
                break;
        }
    }

    private void TakeIcon()
    {
        if (m_rewardIconRequest is not { } request)
            return;
        m_rewardIconRequest = null;
        m_rewardTexture.Texture = request.result as Texture;
        if (m_rewardTexture.Texture != null)
            Show(m_rewardTexture.Object);
        else
            App.Log.Warning($"[DailyMissionProgressBar] Failed to load reward item icon: {request.asset} with error: {request.errorMessage}");
    }

    /// <summary>One of the three ways to show a reward.</summary>
    private void Show(SceneObject? way)
    {
        foreach (var each in new[] { m_rewardTexture.Object, m_rewardSprite.Object, m_rewardEmoticon.Object })
            each.Active = each == way;
    }
}

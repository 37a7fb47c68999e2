using System.Xml.Linq;

namespace Nuvra.Activities.Riddle;

/// <summary>Three meerkats have one riddle a day. Who solves it is paid at once, so leaving takes nothing away.</summary>
public class DailyRiddleActivity : ActivityBase
{
    public enum State
    {
        Disabled = 0,
        Loading = 1,
        Enabled = 2,
    }

    private State m_state;
    private AssetRequest? m_assetRequest;
    private ItemRequest? m_itemRequest;
    private AssetRequest? m_questionImageRequest;

    public DailyRiddleConfig Config { get; private set; } = null!;
    public DailyRiddleConfig.DailyRiddleQuestion Question { get; private set; } = null!;
    public bool WasRightAnswer { get; set; }

    protected override string reportName => "dailyriddle";

    protected override void Init(XDocument config)
    {
        Config = new DailyRiddleConfig(config.Root!);
        var today = App.Clock.Now.Day;
        if (FindRecord() is not { } record || DailyRiddleRules.Choose(Config, record.dailyRiddle, today, Stage.Random) is not var (riddle, bank))
        {
            SetNoQuestion();
            return;
        }
        Question = riddle;
        SaveUserData(today, bank);
        if (riddle.Reward?.RewardModel is { rewardType: RewardModel.RewardType.Item } reward)
        {
            m_assetRequest = PackageManager.instance!.GetAsset($"avatar-icons:Icon_{reward.guid}");
            m_itemRequest = ItemManager.instance?.RequestItem(reward.guid);
        }
        if (riddle.ImageName.Length > 0)
            m_questionImageRequest = PackageManager.instance!.GetAsset(Config.ImagesPath + riddle.ImageName);
        m_state = State.Loading;
    }

    protected override void Reset() { }

    protected override void ReportAnalyticsActivityComplete(bool aborted) => base.ReportAnalyticsActivityComplete(!WasRightAnswer);

    public void SetNoQuestion()
    {
        Question = Config.NoQuestion;
        SetState(State.Enabled);
    }

    /// <summary>So that the same riddle comes back all day.</summary>
    public void SaveUserData(int day, string bank)
    {
        DailyRiddleRules.Begin(FindRecord()!.dailyRiddle, Question.Id, bank, day);
        Player.instance!.Save();
    }

    /// <summary>Back to the world; there is no result to show.</summary>
    public void Leave() => DispatchActivityComplete(true);

    private void SetState(State state)
    {
        m_state = state;
        if (state != State.Enabled)
            return;
        m_menuManager!.SetScreen("DailyRiddleScreen", true);
        DispatchLoadingComplete();
    }

    /// <summary>What cannot be had counts as done, too: the riddle can be solved without.</summary>
    protected override void OnFrameStep()
    {
        if (m_state != State.Loading)
            return;
        if (m_itemRequest is { isComplete: true })
        {
            Question.Reward!.RewardModel.itemData = m_itemRequest.result;
            m_itemRequest = null;
        }
        if (m_assetRequest is { isComplete: true })
        {
            Question.Reward!.Icon = m_assetRequest.result as Texture;
            m_assetRequest = null;
        }
        if (m_questionImageRequest is { isComplete: true })
        {
            Question.QuestionImage = m_questionImageRequest.result as Texture;
            m_questionImageRequest = null;
        }
        if (m_itemRequest == null && m_assetRequest == null && m_questionImageRequest == null)
            SetState(State.Enabled);
    }
}

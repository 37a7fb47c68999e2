using System.Globalization;

namespace Nuvra.Activities.Riddle;

/// <summary>Leads from the meerkats to the riddle, and from an answer to what it brings.</summary>
public class DailyRiddleScreen : MenuScreen
{
    public enum State
    {
        Disabled = 0,
        Initialized = 1,
        Loading = 2,
        ReadyToStart = 3,
        IntroSequence = 4,
        ShowQuestion = 5,
        Idle = 6,
        RightAnswerSequence = 7,
        WrongAnswerSequence = 8,
        ReturnToIdle = 9,
        ShowReward = 10,
        Exit = 11,
        NoQuestion = 12,
    }

    /// <summary>Seconds from an answer to what follows from it.</summary>
    private const float ANSWER_SEQUENCE = 3;

    /// <summary>Coins in place of what one cannot have twice.</summary>
    private const int INSTEAD = 40;

    [Bind("QuestionSign")] private DailyRiddleQuestion m_questionController = null!;
    [Bind("Surikates")] private DailyRilddleSurikatesManager m_surikatesManager = null!;
    [Bind("KeyboardManager")] private DailyRiddleKeyboardManager m_keyboardManager = null!;
    [Bind("RewardPopup")] private SceneObject m_rewardPopup = null!;
    [Bind("Title")] private Label m_rewardTitle = null!;
    [Bind("RewardAmount")] private Label m_rewardAmount = null!;
    [Bind("OkLabel")] private Label m_okButtonLabel = null!;
    [Bind("RewardCoinXp")] private SpriteWidget m_coinsOrXpIcon = null!;
    [Bind("RewardEmoticon")] private SpriteWidget m_emoticonIcon = null!;
    [Bind("RewardIcon")] private PictureWidget m_itemIcon = null!;
    [Bind("/")] private DailyRiddleActivity m_activity = null!;
    private DailyRiddleConfig.DailyRiddleQuestion.DailyRiddleReward m_reward = null!;
    private State m_state;

    /// <summary>Seconds in the state.</summary>
    private float m_timer;

    public State state => m_state;

    protected override void OnInit()
    {
        m_rewardPopup.Active = false;
        m_keyboardManager.Init();
        m_questionController.Init();
        m_questionController.OnAnswerSubmittedEvent += OnAnswer;
        m_state = State.Initialized;
    }

    protected override void OnShow(string? param, string? guid) => SetState(State.ReadyToStart);

    protected override void OnButtonClicked(string name)
    {
        switch (name)
        {
            case "SubmitButton":
                PlaySound(DailyRiddleConfig.Sounds.AnswerButton);
                m_questionController.Input.Submit();
                break;
            case "OkButton" or "RiddleExitButton":
                m_activity.Leave();
                break;
        }
    }

    // ---- Answers

    /// <summary>Only an answer that is waited for counts, or Enter, pressed again, would be paid again.</summary>
    private void OnAnswer(string answer)
    {
        if (m_state == State.Idle)
            SetState(CheckAnswer(answer) ? State.RightAnswerSequence : State.WrongAnswerSequence);
    }

    public bool CheckAnswer(string answer) => m_activity.Question.Answers.Contains(HebrewInput.HebrewFix(answer));

    private void GrantReward()
    {
        m_reward = m_activity.Question.Reward!;
        // A sticker that one has is worth something, too.
        if (Player.instance?.GiveRewards([m_reward.RewardModel]) is [])
        {
            m_reward = new(new() { rewardType = RewardModel.RewardType.Currency, guid = "coins", count = INSTEAD });
            Player.instance.GiveRewards([m_reward.RewardModel]);
        }
        ActivityBase.FindRecord()?.SetTrackedEvent("daily_riddle", App.Clock.Now.Day);
    }

    /// <summary>The reward and the solved riddle are saved as one, whatever happens next.</summary>
    private void SaveUserData()
    {
        if (ActivityBase.FindRecord()?.dailyRiddle is not { } record)
            return;
        record.questionOfTheDay = m_activity.Question.Id;
        record.questionsAnswered = [.. record.questionsAnswered ?? [], m_activity.Question.Id];
        Player.instance!.SaveAtOnce();
    }

    // ---- States

    private void SetState(State next)
    {
        m_state = next;
        m_timer = 0;
        switch (next)
        {
            case State.ReadyToStart:
                ActivityBase.PlayMusic(m_activity.Config.SoundTags[DailyRiddleConfig.Sounds.Music]);
                HebrewInput.SetLabel(m_rewardTitle, m_activity.Config.RewardPopupHeaderText);
                HebrewInput.SetLabel(m_okButtonLabel, m_activity.Config.OkButtonText);
                m_surikatesManager.Init(m_activity.Config);
                m_questionController.OnShow(m_activity.Question, m_activity.Config);
                break;
            case State.IntroSequence:
                m_surikatesManager.ShowIntro();
                break;
            case State.ShowQuestion:
                PlaySound(DailyRiddleConfig.Sounds.RiddleAppear);
                m_questionController.ShowQuestion();
                break;
            case State.Idle:
                m_questionController.EnableControls();
                break;
            case State.RightAnswerSequence:
                PlaySound(DailyRiddleConfig.Sounds.CorrectAnswer);
                GrantReward();
                SaveUserData();
                ActivityManager.instance?.m_eventsManager.ReportEvent("daily-riddle-answered", 1, false, false);
                m_activity.WasRightAnswer = true;
                m_surikatesManager.Success();
                break;
            case State.WrongAnswerSequence:
                PlaySound(DailyRiddleConfig.Sounds.WrongAnswer);
                m_activity.WasRightAnswer = false;
                m_surikatesManager.Incorrect();
                break;
            case State.ReturnToIdle:
                m_surikatesManager.Reset();
                break;
            case State.ShowReward:
                PlaySound(DailyRiddleConfig.Sounds.PrizeWinning);
                SetRewardPopup();
                break;
            case State.NoQuestion:
                m_questionController.ShowQuestion();
                m_questionController.HideControls();
                break;
        }
    }

    protected override void OnFrameStep()
    {
        m_timer += App.Clock.Delta;
        switch (m_state)
        {
            case State.ReadyToStart:
                SetState(m_activity.Question == m_activity.Config.NoQuestion ? State.NoQuestion : State.IntroSequence);
                break;
            case State.IntroSequence when m_surikatesManager.isIdle:
                SetState(State.ShowQuestion);
                break;
            case State.ShowQuestion when m_questionController.isIdle:
            case State.ReturnToIdle when m_surikatesManager.isIdle:
                SetState(State.Idle);
                break;
            case State.RightAnswerSequence when m_timer > ANSWER_SEQUENCE:
                SetState(State.ShowReward);
                break;
            case State.WrongAnswerSequence when m_timer > ANSWER_SEQUENCE:
                SetState(State.ReturnToIdle);
                break;
        }
    }

    private void SetRewardPopup()
    {
        var reward = m_reward.RewardModel;
        m_coinsOrXpIcon.Object.Active = m_emoticonIcon.Object.Active = m_itemIcon.Object.Active = false;
        switch (reward.rewardType)
        {
            case RewardModel.RewardType.Item:
                HebrewInput.SetLabel(m_rewardAmount, reward.itemData?.displayName);
                m_itemIcon.Object.Active = true;
                m_itemIcon.Texture = m_reward.Icon;
                break;
            case RewardModel.RewardType.Currency:
                ShowAmount("coin_no_background");
                break;
            case RewardModel.RewardType.Emoticon:
                StringManager.SetText(m_rewardAmount, "SCREEN_ACTIVITY_OVER__EMOTICON_LABEL");
                m_emoticonIcon.Object.Active = true;
                m_emoticonIcon.Atlas = EmoticonManager.instance?.pictures ?? m_emoticonIcon.Atlas;
                m_emoticonIcon.Name = reward.guid ?? "";
                break;
            case RewardModel.RewardType.XP:
                ShowAmount(RewardTile.FindLevelSprite(reward.guid));
                break;
        }
        m_rewardPopup.Active = true;

        void ShowAmount(string sprite)
        {
            m_rewardAmount.Text = reward.count.ToString(CultureInfo.InvariantCulture);
            m_coinsOrXpIcon.Object.Active = true;
            m_coinsOrXpIcon.Name = sprite;
            m_coinsOrXpIcon.SizeToPicture();
        }
    }

    private void PlaySound(DailyRiddleConfig.Sounds sound) => ActivityBase.PlaySound(m_activity.Config.SoundTags[sound]);
}

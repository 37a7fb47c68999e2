using System.Globalization;

namespace Nuvra.Activities.Riddle;

/// <summary>The sign with the riddle, the line for the answer, and a hint that can be bought.</summary>
public class DailyRiddleQuestion : StateComponent<DailyRiddleQuestion.State>
{
    public enum State
    {
        Disabled = 0,
        Loading = 1,
        OnShow = 2,
        Idle = 3,
        ShowingQuestion = 4,
    }

    public delegate void AnswerSubmitted(string answer);

    private const float ANIM_FADEIN = 0.5f;
    private const string COINS = "coins";
    private const string HINT_EVENT = "DAILY_RIDDLE_HINT";

    [Bind("QuestionHeader")] private Label m_questionHeader = null!;
    [Bind("QuestionBody")] private Label m_questionBody = null!;
    [Bind("QuestionImage")] private PictureWidget m_questionImage = null!;
    [Bind("AnswerInput")] private TextInput m_answerInput = null!;
    [Bind("SubmitButton")] private Button m_submitButton = null!;
    [Bind("SubmitLabel")] private Label m_submitLabel = null!;
    [Bind("HintButton")] private Button m_hintButton = null!;
    [Bind("HintLabel")] private Label m_hintLabel = null!;
    [Bind("HintCost")] private Label m_hintCost = null!;
    [Bind("HintBought")] private SceneObject m_hintBought = null!;
    private DailyRiddleConfig.DailyRiddleQuestion m_question = null!;
    private DailyRiddleConfig m_settings = null!;

    /// <summary>Empty until it is bought.</summary>
    private string m_hint = "";

    /// <summary>The field's text, whenever an answer is sent.</summary>
    public event AnswerSubmitted? OnAnswerSubmittedEvent;

    public TextInput Input => m_answerInput;
    public DailyRiddleConfig.DailyRiddleQuestion Question => m_question;
    public bool isIdle => m_state == State.Idle;

    private float Alpha
    {
        set
        {
            m_questionHeader.Color = m_questionHeader.Color.WithAlpha(value);
            m_questionBody.Color = m_questionBody.Color.WithAlpha(value);
            m_questionImage.Color = m_questionImage.Color.WithAlpha(value);
        }
    }

    public void Init()
    {
        m_answerInput.Submitted.Add(OnSubmit);
        m_hintButton.Clicked.Add(OnHintRequested);
        SetState(State.Loading);
    }

    public void OnShow(DailyRiddleConfig.DailyRiddleQuestion question, DailyRiddleConfig settings)
    {
        (m_question, m_settings) = (question, settings);
        SetState(State.OnShow);
    }

    public void ShowQuestion() => SetState(State.ShowingQuestion);

    /// <summary>What is typed goes into the answer at once, without a click on its line.</summary>
    public void EnableControls()
    {
        SetControls(canAnswer: true, showsInput: true);
        m_answerInput.Selected = true;
    }

    public void DisableControls() => SetControls(canAnswer: false, showsInput: true);

    public void HideControls() => SetControls(canAnswer: false, showsInput: false);

    private void SetControls(bool canAnswer, bool showsInput)
    {
        m_submitButton.Object.Active = canAnswer;
        m_hintButton.Object.Active = canAnswer && DailyRiddleRules.FindLetter(m_question.Hint) >= 0;
        m_answerInput.Object.Active = showsInput;
        m_answerInput.Locked = !canAnswer;
    }

    private void OnSubmit()
    {
        // Nothing is no answer: the line waits for one.
        if (m_answerInput.Text.Trim().Length == 0)
        {
            m_answerInput.Selected = true;
            return;
        }
        DisableControls();
        OnAnswerSubmittedEvent?.Invoke(m_answerInput.Text);
    }

    protected override void OnEnter(State state)
    {
        switch (state)
        {
            case State.Loading:
                m_submitButton.Object.Active = m_hintButton.Object.Active = m_answerInput.Object.Active = false;
                Alpha = 0;
                break;
            case State.OnShow:
                HebrewInput.SetLabel(m_questionHeader, m_question.Header);
                HebrewInput.SetLabel(m_questionBody, m_question.Text);
                HebrewInput.SetLabel(m_submitLabel, m_settings.SubmitButtonText);
                HebrewInput.SetLabel(m_hintLabel, m_settings.HintButtonText);
                m_answerInput.DefaultText = HebrewInput.HebrewFix(m_settings.DefaultInputText);
                m_answerInput.ShowDefault();
                m_questionImage.Texture = m_question.QuestionImage;
                m_questionBody.Object.Active = m_question.QuestionImage == null;
                CheckSavedHint();
                ShowCost();
                break;
            case State.ShowingQuestion:
                Alpha = 0;
                break;
            case State.Idle:
                Alpha = 1;
                break;
        }
    }

    protected override void OnStep()
    {
        if (m_state != State.ShowingQuestion)
            return;
        Alpha = Easing.Apply(0, 1, m_timer, ANIM_FADEIN, EasingType.IN_CUBIC);
        if (m_timer > ANIM_FADEIN)
            SetState(State.Idle);
    }

    // ---- Hint

    private bool WasHintGenerated => m_hint.Length > 0;

    /// <summary>A hint that was bought for this riddle is there again. One of the same day may be a month old.</summary>
    private void CheckSavedHint()
    {
        m_hint = "";
        if (ActivityBase.FindRecord() is not { } record || !record.HasTrackedEvent(HINT_EVENT))
            return;
        var saved = DailyRiddleRules.DecodeHint(record.GetTrackedEvent(HINT_EVENT));
        if (saved.Day == record.dailyRiddle.lastQuestionDay && saved.Hint == m_question.Hint)
            m_hint = saved.Hint;
    }

    private void OnHintRequested()
    {
        if (WasHintGenerated)
            ShowHint();
        else if (ActivityBase.FindRecord()?.HasCurrency(COINS, m_settings.AnswerCost) != true)
            PopupManager.Instance?.Show("OkNotificationPopup", (_, _) => m_answerInput.Selected = true, "BUY_ITEM_MISSING_CURRENCY", false);
        else
            PopupManager.Instance?.Show("OkCancelPopup", OnHintApproved, string.Create(CultureInfo.InvariantCulture, $"ACTIVITY_RIDDLE_CONFIRM_HINT_POPUP|{m_settings.AnswerCost}"), false);
    }

    private void OnHintApproved(bool canceled, string[]? param)
    {
        // Whoever does without a hint goes on writing, too.
        m_answerInput.Selected = true;
        if (canceled || ActivityBase.FindRecord() is not { } record)
            return;
        if (!WasHintGenerated)
        {
            record.SubtractCurrency(COINS, m_settings.AnswerCost);
            m_hint = m_question.Hint;
            record.SetTrackedEvent(HINT_EVENT, DailyRiddleRules.EncodeHint(m_hint, record.dailyRiddle.lastQuestionDay));
            Player.instance!.SaveAtOnce();
            ShowCost();
        }
        ShowHint();
    }

    /// <summary>It stands where the answer goes until somebody types.</summary>
    private void ShowHint()
    {
        m_answerInput.DefaultText = HebrewInput.HebrewFix(m_settings.HintText + m_hint);
        m_answerInput.Change("");
        m_answerInput.Selected = true;
    }

    private void ShowCost()
    {
        m_hintBought.Active = WasHintGenerated;
        m_hintCost.Object.Active = !WasHintGenerated;
        m_hintCost.Text = m_settings.AnswerCost.ToString(CultureInfo.InvariantCulture);
    }
}

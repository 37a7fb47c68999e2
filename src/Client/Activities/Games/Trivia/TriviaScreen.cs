/*
 * Shows the current question and runs the clock for it. Each OnShow builds a fresh question from
 * the prefabs and starts AnimatingBackground; when the board has its height, the question fades
 * in, the clock is set and the screen is Idle, the only state in which time runs and clicks count.
 * An answer or the end of the time pauses the screen and goes to TriviaActivity, which calls
 * ShowScore when it reveals the result and shows the screen again for the next question.
 */
using System.Globalization;
using System.Numerics;

namespace Nuvra.Activities.Trivia;

/// <summary>The board with the question, the time that is left, the stops, the tyres, and the way out.</summary>
public class TriviaScreen : MenuScreen
{
    public enum State
    {
        Loading = 0,
        Idle = 1,
        Paused = 2,
        AnimatingBackground = 3,
    }

    /// <summary>How many answers there are, and whether there is a picture.</summary>
    public enum QuestionType
    {
        TwoNoImage = 0,
        TwoWithImage = 1,
        FourNoImage = 2,
        FourWithImage = 3,
        SixNoImage = 4,
        SixWithImage = 5,
    }

    private const float QUESTION_HEIGHT_WITH_IMAGE = 205;
    private const float QUESTION_HEIGHT_NO_IMAGE = 0;
    private const float BACKGROUND_HEIGHT_ANIMATION_LENGTH = 0.3f;

    /// <summary>
    /// This array and the next are indexed by QuestionType, so their order must match the enum:
    /// FourWithImage, 3, stands at -60 on a board 745 high.
    /// </summary>
    private static readonly float[] QUESTION_POSITIONS = [-25, -130, 0, -60, 100, 0];
    private static readonly int[] BACKGROUND_SIZES = [435, 615, 615, 745, 685, 875];

    [Bind("QuestionsContainer")] private SceneObject m_questionsContainer = null!;
    [Bind("TriviaProgressBar")] private TriviaProgressBar m_progressBar = null!;
    [Bind("MistakesCounter")] private TriviaMistakes m_mistakesCounter = null!;
    [Bind("TimeClockIn")] private SpriteWidget m_timeClock = null!;
    [Bind("QuestionBackground")] private SpriteWidget m_background = null!;
    [Bind("TriviaQuestion")] private SceneObject m_questionPrefab = null!;
    [Bind("TriviaAnswer")] private SceneObject m_answerPrefab = null!;
    [Bind("StepButton")] private SceneObject m_progressStepPrefab = null!;
    [Bind] private CountingNumber m_scoreLabel = null!;
    [Bind("Gains")] private Moments m_gains = null!;
    [Bind("/")] private TriviaActivity m_activity = null!;
    private State m_state;
    private QuestionType m_questionType;
    private TriviaQuestion? m_currentQuestion;
    private float m_timer;

    /// <summary>Seconds left for the answer.</summary>
    private float m_questionTimer;
    private float m_lastBackgroundHeight;

    protected override void OnInit()
    {
        m_questionPrefab.Active = m_answerPrefab.Active = m_progressStepPrefab.Active = false;
        m_mistakesCounter.Init();
        m_state = State.Loading;
    }

    protected override void OnShow(string? param, string? guid)
    {
        ShowQuestion();
        // Set here without a gain, so that ShowScore later compares with what the player has seen.
        m_scoreLabel.Value = (int)m_activity.score;
        ShowRide();
    }

    /// <summary>
    /// Stops the clock; nothing resumes it, as OnShow starts with a new question.
    /// </summary>
    protected override void OnHide() => m_state = State.Paused;

    protected override void OnButtonClicked(string name)
    {
        if (name == "TriviaExitButton")
            m_activity.Abort();
    }

    public void ShowQuestion()
    {
        m_questionsContainer.DestroyChildren();
        InitQuestion();
        m_timeClock.Fill = 1;
        m_timer = 0;
        m_state = State.AnimatingBackground;
    }

    public void InitQuestion()
    {
        var question = m_activity.Questions[m_activity.CurrentQuestionIndex];
        var made = m_questionPrefab.Copy(m_questionsContainer);
        made.LocalPosition = Vector3.Zero;
        made.Active = true;
        m_currentQuestion = made.Require<TriviaQuestion>();
        m_currentQuestion.Init(m_activity.CurrentQuestionIndex, question, m_answerPrefab, m_activity.Settings.AnswerSpriteName, m_activity.Settings.TextColor, m_activity.Settings.AnswerColors);
        // The answers are new with each question, so each gets its handler just once.
        foreach (var answer in m_currentQuestion.Answers)
            answer.ButtonClickedEvent += OnAnswerClicked;
        SetType(FindType(m_currentQuestion.Answers.Count, question.Image.Length > 0));
    }

    /// <summary>
    /// Odd counts go to the next larger layout: 3 answers with a picture give FourWithImage, 5
    /// without one give SixNoImage.
    /// </summary>
    public static QuestionType FindType(int answers, bool hasImage) => (answers, hasImage) switch
    {
        ( < 3, false) => QuestionType.TwoNoImage,
        ( < 3, true) => QuestionType.TwoWithImage,
        ( < 5, false) => QuestionType.FourNoImage,
        ( < 5, true) => QuestionType.FourWithImage,
        (_, false) => QuestionType.SixNoImage,
        _ => QuestionType.SixWithImage,
    };

    /// <summary>Puts the question where it stands on a board of the new size.</summary>
    public void SetType(QuestionType type)
    {
        m_questionType = type;
        var question = m_currentQuestion!.Object;
        question.LocalPosition = question.LocalPosition with { Y = QUESTION_POSITIONS[(int)type] };
        m_currentQuestion.TextHeight = type is QuestionType.TwoWithImage or QuestionType.FourWithImage or QuestionType.SixWithImage ? QUESTION_HEIGHT_WITH_IMAGE : QUESTION_HEIGHT_NO_IMAGE;
        // The height the animation starts from; it has to be kept before AnimateBackground changes
        // the size.
        m_lastBackgroundHeight = m_background.Size.Y;
    }

    public void OnAnswerClicked(TriviaAnswer answer)
    {
        // The clock already runs while the question fades in, but clicks count only when the last
        // answer has appeared: with four answers, after about 0.5 + 0.4 = 0.9 seconds.
        if (m_state != State.Idle || !m_currentQuestion!.Ready)
            return;
        // Paused first, so that neither a second click nor the end of the time can follow for this
        // question.
        m_state = State.Paused;
        m_activity.OnAnswer(m_currentQuestion, answer, m_questionTimer);
    }

    /// <summary>What an answer has brought flies up, and a tyre is flat at once: after the last one no question follows.</summary>
    public void ShowScore(int score)
    {
        ShowRide();
        // With 120 on the label and a score of 150, +30 flies up; a lower or equal score shows
        // nothing. The label must still hold the old value here.
        if (score > m_scoreLabel.Value)
            m_gains.Play("Gain", text: "+" + (score - m_scoreLabel.Value).ToString(CultureInfo.InvariantCulture));
        m_scoreLabel.Value = score;
    }

    public void OnOutOfTime()
    {
        m_state = State.Paused;
        m_activity.OnOutOfTime(m_currentQuestion!);
    }

    /// <summary>The stops and the tyres.</summary>
    private void ShowRide()
    {
        m_progressBar.init(m_activity.Settings.NumberOfAnswersToWin, m_activity.QuestionsAnsweredCorrectly, m_progressStepPrefab);
        m_mistakesCounter.UpdateMistakes(m_activity.Settings.NumberOfAnswersToLose, m_activity.QuestionsAnsweredIncorrectly);
    }

    protected override void OnFrameStep()
    {
        m_timer += App.Clock.Delta;
        if (m_state == State.AnimatingBackground)
            AnimateBackground(BACKGROUND_SIZES[(int)m_questionType]);
        else if (m_state == State.Idle)
        {
            m_questionTimer -= App.Clock.Delta;
            // 15 of 20 seconds left fill the clock to 0.75.
            m_timeClock.Fill = m_questionTimer / m_activity.Settings.TimeToAnswerQuestion;
            if (m_questionTimer <= 0)
                OnOutOfTime();
        }
    }

    private void AnimateBackground(float height)
    {
        // When the board already has the right height there is nothing to animate, and the
        // question fades in at once.
        if (m_timer < BACKGROUND_HEIGHT_ANIMATION_LENGTH && m_background.Size.Y != height)
        {
            m_background.Size = m_background.Size with { Y = Easing.Apply(m_lastBackgroundHeight, height, m_timer, BACKGROUND_HEIGHT_ANIMATION_LENGTH, EasingType.OUT_BACK, 2) };
            return;
        }
        // The last frame seldom falls on the end of the easing, so the height is set exactly.
        m_background.Size = m_background.Size with { Y = height };
        m_currentQuestion!.SetState(TriviaQuestion.State.FadeInQuestion);
        // Set only now, so that resizing the board costs the player no time.
        m_questionTimer = m_activity.Settings.TimeToAnswerQuestion;
        m_state = State.Idle;
    }
}

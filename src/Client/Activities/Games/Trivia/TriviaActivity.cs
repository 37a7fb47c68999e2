/*
 * Runs a quiz as a chain of timed states, from loading the questions to reporting the end. Init
 * enters Loading, and OnFrameStep leaves it once the managers are done and the pictures have come
 * in; Playing then brings up the screen, which calls back into OnAnswer or OnOutOfTime. Those
 * count the result in m_rules and draw the next question at once, while m_lastQuestion and
 * m_lastAnswer keep the old one for the states that reveal and hide it. SetState does the work on
 * entering a state, OnFrameStep decides when to leave it, and CheckEnd goes back to Playing or
 * finishes.
 */
using System.Xml.Linq;

namespace Nuvra.Activities.Trivia;

/// <summary>A bus that wants to know everything: each right answer takes it one stop further, and three mistakes let the air out.</summary>
public partial class TriviaActivity : ActivityBase
{
    public enum State
    {
        Inactive = 0,
        Loading = 1,
        Playing = 2,
        Done = 3,
        Completing = 4,
        ProcessingAnswer = 5,
        ShowingAnswer = 6,
        PostAnswer = 7,
        HideAnswer = 8,
        Commentary = 9,
        OutOfTime = 10,
    }

    /// <summary>
    /// The four delays add up to about 1 + 1 + 0.75 + 0.75 = 3.5 seconds from a click to CheckEnd;
    /// running out of time takes only 1 + 0.75 = 1.75.
    /// </summary>
    private const float DELAY_BEFORE_ANSWER = 1;
    private const float ANSWER_SHOWS = 1;
    private const float COMMENTARY = 0.75f;
    /// <summary>
    /// Longer than the 0.65 seconds in which TriviaQuestion fades out, so the old question has
    /// faded before the next is made.
    /// </summary>
    private const float HIDING = 0.75f;

    [Bind("Bus")] private TriviaBus m_bus = null!;
    [Bind("TriviaScreen")] private TriviaScreen m_screen = null!;
    [Bind(".")] private InitializationManager m_managers = null!;
    private readonly List<AssetRequest> m_assetRequests = [];
    private readonly Dictionary<string, string> m_cachedPackages = [];
    private TriviaSettings m_settings = null!;
    private TriviaRules m_rules = null!;
    private XDocument m_config = null!;
    private State m_state;

    /// <summary>Seconds in the state.</summary>
    private float m_timer;
    private TriviaQuestion? m_lastQuestion;

    /// <summary>None if the time ran out.</summary>
    private TriviaAnswer? m_lastAnswer;

    /// <summary>-1 before the questions are read.</summary>
    private int m_requestsLeftToLoad;

    public TriviaSettings Settings => m_settings;
    public List<Question> Questions { get; } = [];

    /// <summary>The one to show next.</summary>
    public int CurrentQuestionIndex { get; private set; }

    public int QuestionsAnsweredCorrectly => m_rules.QuestionsAnsweredCorrectly;
    public int QuestionsAnsweredIncorrectly => m_rules.QuestionsAnsweredIncorrectly;

    protected override string reportName => "trivia";

    protected override void Init(XDocument config)
    {
        m_requestsLeftToLoad = -1;
        m_config = config;
        activityName = "trivia-activity";
        SetState(State.Loading);
    }

    protected override void Reset()
    {
        // The counters come first, because the screen that Playing brings up reads the new
        // question index and the counts.
        ResetCounters();
        SetState(State.Playing);
    }

    protected override void WaitingForData()
    {
        App.Log.Info("WAITING FOR DATA TO CONTINUE...");
        SetState(State.Completing);
    }

    protected override void ReportAnalyticsActivityComplete(bool aborted)
    {
        base.ReportAnalyticsActivityComplete(aborted);
        ActivityManager.instance?.m_eventsManager.ReportEvent("trivia-wrong-answeres", QuestionsAnsweredIncorrectly, false, false);
    }

    /// <summary>The player has had enough: there is no result, unless the last answer has been given.</summary>
    public void Abort()
    {
        if (m_state == State.Done)
            return;
        // The ride may be decided while the last answer is still being shown; leaving then ends it
        // as a finished ride, not as an aborted one.
        if (m_rules.HasWon || m_rules.HasLost)
        {
            CheckEnd();
            return;
        }
        // Done is set before the dispatch, so a second call ends at the first check.
        SetState(State.Done);
        DispatchActivityComplete(true);
    }

    /// <summary>Counts once for each question that shows.</summary>
    public void OnAnswer(TriviaQuestion question, TriviaAnswer answer, float timeLeft)
    {
        // Ready alone is not enough, as the question is idle again once its result has popped up;
        // the state turns down what comes then.
        if (m_state != State.Playing || !question.Ready)
            return;
        Play(TriviaSettings.Sounds.AnswerClick);
        m_lastQuestion = question;
        m_lastAnswer = answer;
        // Stays down until ShowAnswer switches it on again and colours it.
        answer.Enable(false);
        // With a minimum of 10, a maximum of 50 and half the time left, a right answer adds 10 +
        // 0.5 * 40 = 30 points.
        m_rules.Answer(answer.IsAnswerCorrect, timeLeft);
        SetScore(m_rules.Score);
        // Already the next question; the one on the screen is reached through m_lastQuestion from
        // here on.
        CurrentQuestionIndex = GetRandomQuestionIndex();
        SetState(State.ProcessingAnswer);
    }

    public void OnOutOfTime(TriviaQuestion question)
    {
        m_lastQuestion = question;
        // Without an answer HideAnswer leaves the bus where it stands.
        m_lastAnswer = null;
        m_rules.OutOfTime();
        CurrentQuestionIndex = GetRandomQuestionIndex();
        SetState(State.OutOfTime);
    }

    /// <summary>
    /// Each call uses up a question in m_rules, so calling it merely to look would skip one.
    /// </summary>
    public int GetRandomQuestionIndex() => m_rules.Draw(Stage.Random);

    public void ResetCounters()
    {
        // Needs m_settings and the full list of questions, hence its place after LoadQuestions in
        // Loading.
        m_rules = new TriviaRules(m_settings, Questions.Count);
        CurrentQuestionIndex = GetRandomQuestionIndex();
        m_bus.SetOut();
    }

    // ---- States

    protected override void OnFrameStep()
    {
        m_timer += App.Clock.Delta;
        switch (m_state)
        {
            case State.Loading:
                if (m_managers.done && ProcessCachingRequests())
                {
                    SetState(State.Playing);
                    DispatchLoadingComplete();
                }
                break;
            case State.ProcessingAnswer when m_timer >= DELAY_BEFORE_ANSWER:
                SetState(State.ShowingAnswer);
                break;
            case State.ShowingAnswer when m_timer >= ANSWER_SHOWS:
                SetState(State.Commentary);
                break;
            // Both ways of ending a question meet here, each after its own time.
            case State.Commentary when m_timer >= COMMENTARY:
            case State.OutOfTime when m_timer >= ANSWER_SHOWS:
                SetState(State.HideAnswer);
                break;
            case State.HideAnswer when m_timer >= HIDING:
                SetState(State.PostAnswer);
                break;
            case State.PostAnswer:
                CheckEnd();
                break;
            case State.Completing:
                SetState(State.Done);
                break;
        }
    }

    private void SetState(State next)
    {
        m_state = next;
        // Reset before the entry work, so the delays in OnFrameStep are measured from the moment a
        // state begins.
        m_timer = 0;
        switch (next)
        {
            case State.Loading:
                m_settings = new TriviaSettings(m_config.Root!);
                LoadQuestions();
                PlayMusic(m_settings.SoundIds[TriviaSettings.Sounds.Music]);
                ResetCounters();
                break;
            case State.Playing:
                m_menuManager!.SetScreen("TriviaScreen", true);
                break;
            case State.ShowingAnswer:
                ShowAnswer(m_lastAnswer!.IsAnswerCorrect);
                break;
            case State.Commentary:
                Play(m_lastAnswer!.IsAnswerCorrect ? TriviaSettings.Sounds.RightAnswerFeedback : TriviaSettings.Sounds.WrongAnswerFeedback);
                break;
            case State.OutOfTime:
                Play(TriviaSettings.Sounds.OutOfTime);
                m_lastQuestion!.ShowOsf(false, true);
                m_lastQuestion.RevealCorrect();
                m_screen.ShowScore((int)score);
                m_bus.LoseAir(m_rules.HasLost);
                break;
            case State.HideAnswer:
                m_lastQuestion!.SetState(TriviaQuestion.State.FadeOutQuestion);
                // The pattern fails on null, so running out of time does not move the bus. After
                // the winning answer it stays and celebrates.
                if (m_lastAnswer is { IsAnswerCorrect: true } && !m_rules.HasWon)
                    m_bus.Drive();
                break;
        }
    }

    private void ShowAnswer(bool isCorrect)
    {
        m_lastAnswer!.Enable(true);
        m_lastAnswer.Color(isCorrect ? TriviaAnswer.AnswerStatus.Correct : TriviaAnswer.AnswerStatus.Wrong);
        Play(isCorrect ? TriviaSettings.Sounds.RightAnswerBuzzer : TriviaSettings.Sounds.WrongAnswerBuzzer);
        m_lastQuestion!.ShowOsf(isCorrect, false);
        m_screen.ShowScore((int)score);
        if (isCorrect)
        {
            // OnAnswer has raised the count already, so the first right answer passes 1 and shows
            // the first passenger.
            m_bus.Board(QuestionsAnsweredCorrectly, m_rules.HasWon);
            return;
        }
        m_lastQuestion.RevealCorrect();
        m_bus.LoseAir(m_rules.HasLost);
    }

    private void CheckEnd()
    {
        if (!m_rules.HasWon && !m_rules.HasLost)
        {
            SetState(State.Playing);
            return;
        }
        SoundEffectManager.Instance?.Stop();
        Play(m_rules.HasWon ? TriviaSettings.Sounds.WinFeedback : TriviaSettings.Sounds.LoseFeedback);
        SetState(State.Done);
        DispatchActivityComplete(false);
    }

    private void Play(TriviaSettings.Sounds sound) => PlaySound(m_settings.SoundIds[sound]);

    // ---- Questions

    /// <summary>One picture of each package brings the whole package into memory.</summary>
    private void LoadQuestions()
    {
        // Questions without a right answer are dropped, as TriviaQuestion puts one into a slot and
        // RevealCorrect relies on finding it.
        Questions.AddRange(m_config.Root!.Elements("Questions").Elements("Question").Select(static node => new Question(node)).Where(static question => question.CorrectAnswers.Count > 0));
        if (Questions.Count == 0)
            throw new InvalidDataException("There are no questions with an answer");
        // The package is what stands before the colon: "animals:cat" and "animals:dog" make one
        // request, for the cat.
        foreach (var question in Questions.Where(static question => question.Image.Length > 0))
            m_cachedPackages.TryAdd(question.Image.Split(':')[0], question.Image);
        m_assetRequests.AddRange(m_cachedPackages.Values.Select(static image => PackageManager.instance!.GetAsset(image)));
        m_requestsLeftToLoad = m_assetRequests.Count;
    }

    /// <summary>True once nothing is on its way. A picture that fails counts, too: its question is asked without.</summary>
    private bool ProcessCachingRequests()
    {
        // RemoveAll tells how many have come in since the last look: of 3 requests with 2
        // complete, 1 is left and loading goes on. Without pictures the count starts at 0 and
        // there is nothing to wait for.
        m_requestsLeftToLoad -= m_assetRequests.RemoveAll(static request => request.isComplete);
        return m_requestsLeftToLoad <= 0;
    }
}

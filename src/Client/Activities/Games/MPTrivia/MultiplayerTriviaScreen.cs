using System.Globalization;
using static Nuvra.Activities.MPTrivia.MultiplayerTriviaActivity;

namespace Nuvra.Activities.MPTrivia;

/// <summary>The question with its four answers, the time that is left, and the stars of both players.</summary>
public class MultiplayerTriviaScreen : MenuScreen
{
    [Bind("QuestionWidget")] private SceneObject m_questionContainer = null!;
    [Bind("QuestionLabel")] private Label m_questionLabel = null!;
    [Bind("TimerLabel")] private Label m_timerLabel = null!;
    [Bind("Player1Progress")] private MultiplayerTriviaProgressBar m_firstProgress = null!;
    [Bind("Player2Progress")] private MultiplayerTriviaProgressBar m_secondProgress = null!;
    [Bind("Banner")] private Banner m_banner = null!;
    [Bind("Comments")] private Moments m_comments = null!;
    private MultiplayerTriviaUIAnswer[] m_answers = [];
    private MultiplayerTriviaProgressBar[] m_playerProgress = [];
    private MultiplayerTriviaActivity m_activity = null!;
    private int m_timeLeft;

    protected override void OnInit()
    {
        if (MultiplayerActivityBase.current is not MultiplayerTriviaActivity activity)
            return;
        m_activity = activity;
        m_playerProgress = [m_firstProgress, m_secondProgress];
        for (var i = 0; i < m_playerProgress.Length; i++)
            m_playerProgress[i].Init(activity.teams[i][0] ?? "", MultiplayerActivityManager.TEAM_COLORS[i]);
        m_playerProgress[activity.isHost ? 0 : 1].ShowAsMine();
        m_answers = [.. Object.GetAll<MultiplayerTriviaUIAnswer>(withInactive: true)];
        foreach (var answer in m_answers)
            answer.Init(activity);
        SetAnswersActive(false);
        SetTimerLabel("");
    }

    protected override void OnShow(string? param, string? guid) => m_questionContainer.Active = false;

    protected override void OnButtonClicked(string name)
    {
        if (name == "MPTriviaExitButton")
            m_activity.Leave();
        else if (name.Trim().Contains("answer", StringComparison.OrdinalIgnoreCase) && Stage.Interface.Sender is Button button)
        {
            ActivityBase.PlaySound(m_activity.config.m_soundIds[MultiplayerTriviaConfig.Sound.SOUND_click_answer]);
            m_activity.AnswerPressed(button);
        }
    }

    // ---- A round

    /// <param name="answers">In the order in which they are written.</param>
    /// <param name="layout">The place of each.</param>
    public void ShowQuestion(string text, Dictionary<string, bool> answers, int[] layout)
    {
        m_banner.Clear();
        m_comments.Clear();
        m_questionContainer.Active = true;
        m_questionContainer.GetAll<Tween>().ForEach(static tween => tween.Replay());
        HebrewInput.SetLabel(m_questionLabel, text);
        var i = 0;
        foreach (var (answer, isCorrect) in answers)
            m_answers[layout[i++]].OnShow(answer, isCorrect);
    }

    public void ResetAnswers()
    {
        foreach (var answer in m_answers)
            answer.InitVisuals();
    }

    public void SetAnswersActive(bool isActive)
    {
        foreach (var answer in m_answers)
            answer.SetButtonEnabled(isActive);
    }

    /// <param name="first">Where the first player's answer stands; -1 for none.</param>
    /// <param name="second">The same of the second player.</param>
    public void ShowSelection(int first, int second)
    {
        for (var i = 0; i < m_answers.Length; i++)
        {
            m_answers[i].SetPlayerSelection(0, MultiplayerActivityManager.TEAM_COLORS[0], i == first);
            m_answers[i].SetPlayerSelection(1, MultiplayerActivityManager.TEAM_COLORS[1], i == second);
        }
    }

    public void ShowResult(int first, int second)
    {
        foreach (var chosen in (ReadOnlySpan<int>)[first, second])
            if (chosen >= 0)
                m_answers[chosen].SetAnswerColor();
    }

    /// <summary>Empty for no answer.</summary>
    public string GetAnswerText(int slot) => slot < 0 ? "" : m_answers[slot].text;

    public void ProgressPlayerScore(int winner)
    {
        if (winner >= 0)
            m_playerProgress[winner].SetNextStart();
    }

    public void HideQuestion()
    {
        SetTimerLabel("");
        m_questionContainer.Active = false;
    }

    public void SetTimerLabel(string text) => m_timerLabel.Text = text;

    public void ShowTimeLeft(int seconds)
    {
        if (seconds == m_timeLeft && m_timerLabel.Text.Length > 0)
            return;
        m_timeLeft = seconds;
        SetTimerLabel(seconds.ToString(CultureInfo.InvariantCulture));
    }

    // ---- What the quizmaster says

    public void Greet(int stars) => m_banner.Show(StringManager.Format("MPTRIVIA__GREETING", stars));

    public void SayGoodbye() => m_banner.Show(StringManager.Format("MPTRIVIA__GOODBYE"));

    /// <param name="winner">-1 for nobody.</param>
    /// <param name="lead">Seconds by which one of two right answers came first.</param>
    public void Comment(int winner, float? lead)
    {
        var text = winner < 0 ? StringManager.Format("MPTRIVIA__NOBODY")
            : lead is { } seconds ? StringManager.Format("MPTRIVIA__FASTER", seconds.ToString("0.0", CultureInfo.InvariantCulture))
            : StringManager.Format("MPTRIVIA__STAR");
        m_comments.Play("Comment", text: text);
    }
}

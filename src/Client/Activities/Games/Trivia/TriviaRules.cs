namespace Nuvra.Activities.Trivia;

/// <summary>One ride: what was asked, how it was answered, and what that is worth.</summary>
public sealed class TriviaRules(TriviaActivity.TriviaSettings settings, int questions)
{
    private readonly List<int> m_questionsDisplayed = [];

    public int QuestionsAnsweredCorrectly { get; private set; }
    public int QuestionsAnsweredIncorrectly { get; private set; }
    public float Score { get; private set; }

    public bool HasWon => QuestionsAnsweredCorrectly == settings.NumberOfAnswersToWin;
    public bool HasLost => !HasWon && QuestionsAnsweredIncorrectly == settings.NumberOfAnswersToLose;

    /// <summary>A question that did not come yet; once all did, they begin anew.</summary>
    public int Draw(RandomSource random)
    {
        if (m_questionsDisplayed.Count >= questions)
            m_questionsDisplayed.Clear();
        int index;
        do
            index = random.Range(0, questions);
        while (m_questionsDisplayed.Contains(index));
        m_questionsDisplayed.Add(index);
        return index;
    }

    /// <summary>The sooner a right answer comes, the more it brings.</summary>
    public void Answer(bool isCorrect, float timeLeft)
    {
        if (isCorrect)
        {
            QuestionsAnsweredCorrectly++;
            Score += settings.MinimumScore + timeLeft / settings.TimeToAnswerQuestion * (settings.MaximumScore - settings.MinimumScore);
            return;
        }
        QuestionsAnsweredIncorrectly++;
        Score = Math.Max(0, Score + settings.WrongAnswerScore);
    }

    /// <summary>A mistake that costs no points.</summary>
    public void OutOfTime() => QuestionsAnsweredIncorrectly++;
}

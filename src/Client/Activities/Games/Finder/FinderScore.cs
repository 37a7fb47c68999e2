using System.Globalization;

namespace Nuvra.Activities.Finder;

/// <summary>The points, which are counted up one by one.</summary>
public class FinderScore : StateComponent<FinderScore.State>
{
    public enum State
    {
        Idle = 0,
        Updating = 1,
    }

    [Bind] private Label m_scoreLabel = null!;
    [Bind("ScoreLabel")] private TweenScale m_hop = null!;
    private FinderConfig m_config = null!;

    /// <summary>From where the next count goes on.</summary>
    public int CurrentScore { get; private set; }
    public int TargetScore { get; private set; }

    public void Init(FinderConfig config)
    {
        m_config = config;
        ResetScore();
    }

    public void ResetScore()
    {
        CurrentScore = TargetScore = 0;
        SetLabel(0);
    }

    public void CountTo(int score)
    {
        TargetScore = score;
        SetState(State.Updating);
        m_hop.Replay();
    }

    /// <summary>Shows a number at once, and ends a count. The next one still begins at the old number.</summary>
    public void SetLabel(int score)
    {
        SetState(State.Idle);
        Write(score);
    }

    protected override void OnStep()
    {
        if (m_state != State.Updating)
            return;
        if (CurrentScore == TargetScore)
        {
            SetState(State.Idle);
            return;
        }
        if (CurrentScore < TargetScore)
            ActivityBase.PlaySound(m_config.Sounds.ScoreCount);
        CurrentScore += Math.Sign(TargetScore - CurrentScore);
        Write(CurrentScore);
    }

    private void Write(int score) => m_scoreLabel.Text = score.ToString(CultureInfo.InvariantCulture);
}

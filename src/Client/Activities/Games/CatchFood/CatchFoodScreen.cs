using System.Globalization;

namespace Nuvra.Activities.CatchFood;

/// <summary>This game and the best one, the glass with all that it has got, strikes, and the way out.</summary>
public class CatchFoodScreen : MenuScreen
{
    [Bind("/")] private CatchFoodActivity m_activity = null!;
    [Bind] private Label m_highScoreLabel = null!;
    [Bind("HighScore")] private TweenScale m_highScoreHop = null!;
    [Bind] private CountingNumber m_scoreLabel = null!;
    [Bind("ComboBar")] private ProgressBar m_comboBar = null!;
    [Bind("ShakeOSF")] private Banner m_shakeOSF = null!;
    [Bind("EndOSF")] private Banner m_endOSF = null!;
    [Bind("ComboCounter")] private SceneObject m_comboCounter = null!;
    [Bind("StartButton")] private SceneObject m_startButton = null!;
    [Bind("StartButton")] private TweenPosition m_startHop = null!;
    [Bind("Strike1")] private SceneObject m_strike1 = null!;
    [Bind("Strike2")] private SceneObject m_strike2 = null!;
    [Bind("Strike3")] private SceneObject m_strike3 = null!;
    private SceneObject[] m_comboSprites = [];
    private SceneObject[] m_strikes = [];
    private int m_highScore = -1;
    private int m_comboLevel;
    private int m_strikeCount;

    protected override void OnInit()
    {
        m_comboSprites = [.. m_comboCounter.Children.OrderBy(static sprite => sprite.Name, StringComparer.Ordinal)];
        m_strikes = [m_strike1.Children[0], m_strike2.Children[0], m_strike3.Children[0]];
        SetComboLevel(0);
        SetStrikeCount(0);
    }

    protected override void OnButtonClicked(string name)
    {
        if (name == "ExitButton")
            m_activity.Exit();
        else if (name == "StartButton")
            m_activity.StartGame();
    }

    /// <summary>What was reached, before it is gone.</summary>
    public void ShowEnd(float score) => m_endOSF.Show(StringManager.Format("CATCHFOOD__END", (int)MathF.Round(score)));

    protected override void OnFrameStep()
    {
        var highScore = (int)MathF.Round(m_activity.score);
        if (highScore != m_highScore)
        {
            if (highScore > m_highScore && m_highScore >= 0)
                m_highScoreHop.Replay();
            m_highScore = highScore;
            m_highScoreLabel.Text = highScore.ToString(CultureInfo.InvariantCulture);
        }
        m_scoreLabel.Value = (int)MathF.Round(m_activity.sessionScore);
        m_comboBar.Value = m_activity.comboProgress;
        m_startButton.Active = m_activity.state == CatchFoodActivity.State.Inactive;
        // Who wants to drive already is shown where it begins.
        if (m_startButton.Active && (Stage.Interface.WorldWentDown || Stage.Input.AnyKeyWentDown))
            m_startHop.Replay();
        if (m_activity.comboLevel != m_comboLevel)
            SetComboLevel(m_activity.comboLevel);
        if (m_activity.strikeCount != m_strikeCount)
            SetStrikeCount(m_activity.strikeCount);
    }

    private void SetComboLevel(int level)
    {
        var shown = Math.Min(level, m_comboSprites.Length - 1);
        for (var i = 0; i < m_comboSprites.Length; i++)
            m_comboSprites[i].Active = i == shown;
        if (level > m_comboLevel)
        {
            m_shakeOSF.Show(HebrewInput.HebrewFix(CatchFoodConfig.StringTags[CatchFoodConfig.Strings.Shake]));
            m_comboSprites[shown].Require<TweenScale>().Replay();
        }
        m_comboLevel = level;
    }

    private void SetStrikeCount(int strikes)
    {
        m_strikeCount = strikes;
        for (var i = 0; i < m_strikes.Length; i++)
            m_strikes[i].Active = i < strikes;
    }
}

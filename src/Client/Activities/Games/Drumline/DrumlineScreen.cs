using System.Globalization;

namespace Nuvra.Activities.Drumline;

/// <summary>Four drums for one player.</summary>
public class DrumlineScreen : MenuScreen
{
    private const string DRUM = "ButtonDrum";

    [Bind("/")] protected DrumlineActivity m_activity = null!;
    [Bind("ScoreText")] private Label m_scoreText = null!;
    [Bind("ScoreText")] private TweenScale m_scoreHop = null!;
    [Bind("HighScoreText")] private Label m_highscoreText = null!;
    [Bind("Mask")] private DrumlineMentor m_mentor = null!;
    [Bind("OSFWidget")] private DrumlineOSFs m_osfs = null!;
    [Bind("OSFWidget/StartOSF")] private TweenScale m_startHop = null!;
    [Bind("TimerWidget")] private DrumlineTimer m_timerDisplay = null!;
    private DrumlineButton[][] m_buttons = [];
    private int m_score = -1;
    private int m_highscore = -1;

    /// <summary>What the names of a colour's drums end in.</summary>
    protected virtual string[] drums => [""];

    protected override void OnInit()
    {
        m_buttons = [.. Enumerable.Range(1, DrumlineSequence.NUM_COLORS).Select(color => drums.Select(drum => Object.Find($"Drum{color}{drum}")!.Require<DrumlineButton>()).ToArray())];
        // A drum sounds when it is struck, not when the finger leaves it.
        foreach (var area in Object.GetAll<TouchArea>(withInactive: true))
            if (area.Object.Name.StartsWith(DRUM, StringComparison.Ordinal))
                area.Pressed += () => Strike(area.Object.Name[DRUM.Length..]);
    }

    protected override void OnButtonClicked(string name)
    {
        if (name == "CloseButton")
            m_activity.Exit();
        else if (name == "ButtonStart")
            m_activity.StartGame(m_mentor, m_buttons, m_osfs, m_timerDisplay);
    }

    /// <param name="drum">The end of its button's name: the colour, from 1.</param>
    protected virtual void Strike(string drum) => m_activity.SelectForBoth(drum[0] - '1');

    protected override void OnFrameStep()
    {
        // Who tries the drums before there is anything to hear is shown where it begins.
        if (m_activity.state == DrumlineActivity.State.Inactive && (Stage.Input.PointerWentDown || Stage.Input.AnyKeyWentDown))
            m_startHop.Replay();
        var score = (int)MathF.Round(m_activity.sessionScore);
        if (score != m_score)
        {
            if (score > m_score)
                m_scoreHop.Replay();
            m_score = score;
            m_scoreText.Text = score.ToString(CultureInfo.InvariantCulture);
        }
        var highscore = (int)MathF.Round(m_activity.score);
        if (highscore == m_highscore)
            return;
        m_highscore = highscore;
        m_highscoreText.Text = highscore.ToString(CultureInfo.InvariantCulture);
    }
}

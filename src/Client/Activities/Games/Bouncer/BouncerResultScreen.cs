using System.Globalization;

namespace Nuvra.Activities.Bouncer;

/// <summary>The numbers of a round, for whoever wants them on a page of their own: the game goes on without it.</summary>
public class BouncerResultScreen : MenuScreen
{
    [Bind("/")] private BouncerActivity m_activity = null!;
    [Bind] private Label m_bouncesLabel = null!;
    [Bind("HighScore")] private Label m_highScoreLabel = null!;

    protected override void OnShow(string? param, string? guid)
    {
        m_bouncesLabel.Text = m_activity.Score.Bounces.ToString(CultureInfo.InvariantCulture);
        m_highScoreLabel.Text = m_activity.Score.Best.ToString(CultureInfo.InvariantCulture);
    }

    protected override void OnButtonClicked(string name)
    {
        if (name == "ResultExitButton")
            m_activity.Exit();
        else if (name == "RestartButton")
            m_activity.Restart();
    }
}

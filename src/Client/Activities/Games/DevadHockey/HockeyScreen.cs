using System.Globalization;

namespace Nuvra.Activities.DevadHockey;

/// <summary>Clock, scores and the way out, over the table.</summary>
public class HockeyScreen : MenuScreen
{
    [Bind] private Label m_rightScoreLabel = null!;
    [Bind] private Label m_leftScoreLabel = null!;
    [Bind("/")] private HockeyActivity m_activity = null!;

    protected override void OnButtonClicked(string name)
    {
        if (name == "HockeyExitButton")
            EndGame();
    }

    public void EndGame() => m_activity.Abort();

    public void SetScore(HockeyScore score)
    {
        m_rightScoreLabel.Text = score.right.ToString(CultureInfo.InvariantCulture);
        m_leftScoreLabel.Text = score.left.ToString(CultureInfo.InvariantCulture);
    }
}

/*
 * Each frame copies the score and the share of multiplier time left from the activity into the
 * widgets, rewrites the multiplier's label only when its number has changed, and hands the exit
 * button on to the activity.
 */
using System.Globalization;

namespace Nuvra.Activities.Stacking;

/// <summary>Points, what a drop counts and for how long, and the way out.</summary>
public class StackingScreen : MenuScreen
{
    [Bind("/")] private StackingActivity m_activity = null!;
    [Bind("ScoreLabel")] private CountingNumber m_labelScore = null!;
    [Bind("Multiplier")] private SceneObject m_multiplier = null!;
    [Bind("MultiplierLabel")] private Label m_labelMultiplier = null!;
    [Bind("MultiplierLabel")] private TweenScale m_bounce = null!;
    [Bind("MultiplierTimeProgressBar")] private SpriteWidget m_spriteMultiplierTime = null!;
    private int m_shown;

    protected override void OnFrameStep()
    {
        if (!m_activity.loaded)
            return;
        m_labelScore.Value = (int)m_activity.score;
        m_spriteMultiplierTime.Fill = m_activity.MultiplierTimeLeft / m_activity.MultuplierTotalTime;
        // m_shown starts at 0, so a first multiplier of 1 still gets past this check: it writes
        // "x1" and keeps the multiplier object hidden.
        if (m_shown == m_activity.Multiplier)
            return;
        m_shown = m_activity.Multiplier;
        m_multiplier.Active = m_shown > 1;
        m_labelMultiplier.Text = string.Create(CultureInfo.InvariantCulture, $"x{m_shown:N0}");
        m_bounce.Replay();
    }

    protected override void OnButtonClicked(string name)
    {
        if (name == "ExitButton")
            m_activity.Exit();
    }
}

using System.Globalization;

namespace Nuvra.Activities.MatchThree;

/// <summary>Time, score, what was found in fours, fives and crosses, the cook's bell, and the way out.</summary>
public class MatchThreeScreen : MenuScreen
{
    [Bind("Time")] private Label m_time = null!;
    [Bind("Score")] private CountingNumber m_score = null!;
    [Bind("ComboFourHorizontalLabel")] private Label m_comboFourHorizontal = null!;
    [Bind("ComboFourVerticalLabel")] private Label m_comboFourVertical = null!;
    [Bind("ComboCrossLabel")] private Label m_comboCross = null!;
    [Bind("ComboFiveLabel")] private Label m_comboFive = null!;
    [Bind("Bell")] private SceneObject m_bell = null!;
    [Bind("/")] private MatchThreeActivity m_activity = null!;
    private (MatchThreeMatch.Type Type, Label Label)[] m_combos = [];
    private int m_secondsShown = -1;

    protected override void OnInit()
    {
        m_combos =
        [
            (MatchThreeMatch.Type.COMBO_ROW_4, m_comboFourHorizontal), (MatchThreeMatch.Type.COMBO_COL_4, m_comboFourVertical),
            (MatchThreeMatch.Type.COMBO_CROSS, m_comboCross), (MatchThreeMatch.Type.COMBO_SAME_COLOR, m_comboFive),
        ];
        foreach (var tween in m_combos.SelectMany(static combo => combo.Label.Object.GetAll<Tween>(withInactive: true)))
            tween.Finished = () =>
            {
                // There and back.
                if (tween.Progress >= 1)
                    tween.PlayReverse();
            };
    }

    protected override void OnShow(string? param, string? guid)
    {
        m_time.Text = "";
        m_secondsShown = -1;
    }

    protected override void OnButtonClicked(string name)
    {
        if (name == "ButtonClose")
            m_activity.Exit();
    }

    public void RingBell() => m_bell.GetAll<Tween>().ForEach(static tween => tween.Replay());

    public void ResetComboCounters()
    {
        m_score.Set(0);
        foreach (var (_, label) in m_combos)
        {
            // Here already, for a number that changes hops.
            label.Text = "0";
            foreach (var tween in label.Object.GetAll<Tween>(withInactive: true))
            {
                tween.ToStart();
                tween.Enabled = false;
            }
        }
    }

    /// <summary>Minutes are whole, seconds are rounded: just before a full minute it reads "0:60".</summary>
    public static string FormatTime(float seconds) => string.Create(CultureInfo.InvariantCulture, $"{MathF.Floor(seconds / 60):0}:{seconds % 60:00}");

    protected override void OnFrameStep()
    {
        var timeLeft = m_activity.timeLeft;
        // Rounded as the text rounds, so that a new text is made only once a second.
        if ((int)MathF.Round(timeLeft) != m_secondsShown || m_secondsShown % 60 == 0)
        {
            m_secondsShown = (int)MathF.Round(timeLeft);
            m_time.Text = FormatTime(timeLeft);
        }
        var score = (int)MathF.Round(m_activity.score);
        if (m_score.Value != score)
            m_score.Value = score;
        UpdateComboLabels();
    }

    private void UpdateComboLabels()
    {
        foreach (var (type, label) in m_combos)
        {
            if (!m_activity.CombosCounter.TryGetValue(type, out var count))
                continue;
            var text = count.ToString(CultureInfo.InvariantCulture);
            if (label.Text == text)
                continue;
            label.Text = text;
            label.Object.GetAll<Tween>().ForEach(static tween => tween.Replay());
        }
    }
}

using System.Globalization;

namespace Nuvra.Activities.LeafLeap;

/// <summary>The time that is left, the start, and in the end how high both came.</summary>
public class LeafLeapScreen : MenuScreen
{
    [Bind("Timer")] private Label m_timer = null!;
    [Bind("ReadyLabel")] private Label m_OSF = null!;
    [Bind("LeftCounter")] private Label m_leftHeight = null!;
    [Bind("RightCounter")] private Label m_rightHeight = null!;
    [Bind("Pads")] private SceneObject m_pads = null!;
    [Bind("PadLeft")] private TweenScale m_padLeft = null!;
    [Bind("PadRight")] private TweenScale m_padRight = null!;

    protected override void OnShow(string? param, string? guid) => m_leftHeight.Text = m_rightHeight.Text = "";

    /// <summary>Who has had enough goes, and the other one wins.</summary>
    protected override void OnButtonClicked(string name)
    {
        if (name == "LeafLeapExitButton")
            Object.GetAbove<LeafLeapActivity>()!.Leave();
    }

    /// <summary>Nothing shows without a text.</summary>
    public void SetOSFLabel(string text)
    {
        m_OSF.Object.Active = text.Length > 0;
        if (m_OSF.Text == text)
            return;
        m_OSF.Text = text;
        m_OSF.Object.GetAll<Tween>().ForEach(static tween => tween.Replay());
    }

    public void TimerText(string text) => m_timer.Text = text;

    public void ShowPads(bool isShown) => m_pads.Active = isShown;

    /// <summary>The press was heard.</summary>
    public void AnswerPress(LeafLeapActivity.Side side) => (side == LeafLeapActivity.Side.Left ? m_padLeft : m_padRight).Replay();

    public void SetHeightCounters(int left, int right)
    {
        Show(m_leftHeight, left);
        Show(m_rightHeight, right);

        static void Show(Label label, int height)
        {
            label.Text = height.ToString(CultureInfo.InvariantCulture);
            label.Object.GetAll<Tween>().ForEach(static tween => tween.Replay());
        }
    }
}

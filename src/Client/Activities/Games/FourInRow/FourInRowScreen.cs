using System.Globalization;
using System.Numerics;

namespace Nuvra.Activities.FourInRow;

/// <summary>Whose turn it is, and how long still.</summary>
public class FourInRowScreen : MenuScreen
{
    public enum State
    {
        Idle = 0,
        Countdown = 1,
    }

    [Bind("LabelOSF")] private Label m_osf = null!;
    [Bind("MyTurnON")] private SceneObject m_myTurnON = null!;
    [Bind("MyTurnOFF")] private SceneObject m_myTurnOFF = null!;
    [Bind("Arrows")] private SceneObject m_arrows = null!;
    [Bind("CountdownLabel")] private Label m_countdown = null!;
    private State m_state;
    private float m_timer;
    private int m_currentCount;
    private int m_totalCount;

    protected override void OnInit() => m_myTurnON.Active = m_countdown.Object.Active = false;

    /// <summary>Who has had enough goes, and the other one wins.</summary>
    protected override void OnButtonClicked(string name)
    {
        if (name == "FourInRowExitButton")
            Object.GetAbove<FourInRowActivity>()!.Leave();
    }

    public void ShowText(string text)
    {
        m_osf.Text = HebrewInput.HebrewFix(text);
        m_osf.Object.GetAll<Tween>().ForEach(static tween => tween.Replay());
    }

    public void SetupCountdown(int seconds) => m_currentCount = m_totalCount = seconds;

    public void SetMyTurn(bool isMyTurn)
    {
        m_myTurnON.Active = isMyTurn;
        m_myTurnOFF.Active = !isMyTurn;
        if (isMyTurn)
            StartCountdown();
        else
            StopCountdown();
    }

    public void StartCountdown()
    {
        m_timer = 0;
        ShowCount(m_totalCount);
        m_countdown.Object.Active = true;
        m_state = State.Countdown;
    }

    public void StopCountdown()
    {
        m_countdown.Object.Active = false;
        m_state = State.Idle;
    }

    protected override void OnFrameStep()
    {
        // One stands above each column, and a flat window shows the hotel smaller.
        m_arrows.LocalScale = new Vector3(Math.Min(1, Object.GetAbove<InterfaceRoot>()!.Size.Y / InterfaceRoot.UsualHeight));
        if (m_state != State.Countdown)
            return;
        // Real time, by which the host ends the turn.
        m_timer += App.Clock.RealDelta;
        var left = m_totalCount - (int)m_timer;
        if (left != m_currentCount)
            ShowCount(left);
        if (left <= 0)
            StopCountdown();
    }

    private void ShowCount(int seconds) => m_countdown.Text = (m_currentCount = seconds).ToString(CultureInfo.InvariantCulture);
}

using System.Globalization;

namespace Nuvra.Activities.TwinCards;

/// <summary>Time, score and streak, the words at the start and the end, and the way out.</summary>
public class TwinCardsScreen : MenuScreen
{
    [Bind("Timer")] private Label m_timerLabel = null!;
    [Bind("Timer")] private TweenScale m_timerHop = null!;
    [Bind("ScoreLabel")] private CountingNumber m_scoreLabel = null!;
    [Bind("Multiplier")] private Label m_multiLabel = null!;
    [Bind("Multiplier")] private TweenScale m_multiHop = null!;
    [Bind("OSF")] private Banner m_osf = null!;
    [Bind] private SceneObject m_overlay = null!;
    [Bind("/Interface/TwinCardsGame")] private TwinCardsGame m_game = null!;
    private bool m_running;
    private float m_timer;
    private int m_time;

    /// <summary>-1 when the time is up.</summary>
    public int SecondsLeft => m_time;

    protected override void OnButtonClicked(string name)
    {
        if (name == "TwinCardsExitButton")
            m_game.EndGame();
    }

    /// <summary>Counts down; then the time begins to run.</summary>
    public void Begin(TwinCardsConfig config, Action over)
    {
        m_running = false;
        m_timer = 0;
        m_scoreLabel.Set(0);
        SetScore(0, 1);
        m_time = config.Settings.Time;
        ShowTime();
        m_osf.Show(HebrewInput.HebrewFix(config.Strings.Ready), () => m_osf.CountDown(3, "", () =>
        {
            m_running = true;
            over();
        }));
    }

    /// <summary>The time stands still, also while what the game pays is still on its way.</summary>
    public void End()
    {
        m_running = false;
        m_osf.Clear();
    }

    public void ShowDone(string text) => m_osf.Show(HebrewInput.HebrewFix(text));

    public void SetScore(int score, int multiplier)
    {
        m_scoreLabel.Value = score;
        m_multiLabel.Text = $"x{multiplier}";
        if (multiplier > 1)
            m_multiHop.Replay();
    }

    /// <summary>While it is there, nothing on the cards can be tapped.</summary>
    public void SetOverlay(bool active) => m_overlay.Active = active;

    protected override void OnFrameStep()
    {
        if (!m_running)
            return;
        m_timer += App.Clock.Delta;
        if (m_timer < 1)
            return;
        m_timer = 0;
        // The first second shows the whole time again, and the last one a zero.
        ShowTime();
        m_game.OnTime(m_time);
        if (m_time-- > 0)
            return;
        m_running = false;
        m_game.SetState(TwinCardsGame.State.Done);
    }

    private void ShowTime()
    {
        m_timerLabel.Text = m_time.ToString(CultureInfo.InvariantCulture);
        if (m_time <= 10)
            m_timerHop.Replay();
    }
}

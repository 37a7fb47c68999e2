/*
 * Starts dark, fades in for FADE_LENGTH seconds and then tells the activity, which lets the game
 * begin its intro. From then on it reads score and time from the game's progression each frame,
 * while lives and multiplier are pushed in through the activity when they change.
 */
using System.Globalization;

namespace Nuvra.Activities.Tapper;

/// <summary>Points, time, lives, the multiplier, and the way out. It comes out of the dark.</summary>
public class TapperScreen : MenuScreen
{
    public enum State
    {
        FadingIn = 0,
        Idle = 1,
    }

    private const float FADE_LENGTH = 1;

    /// <summary>The last seconds are counted loudly.</summary>
    private const int LAST_SECONDS = 5;

    [Bind("/")] private TapperActivity m_activity = null!;
    [Bind("/TapperGame")] private TapperGame m_game = null!;
    [Bind("ClickedLabel")] private CountingNumber m_score = null!;
    [Bind("LivesCounter")] private TapperLivesCounter m_livesCounter = null!;
    [Bind("DarkOverlay")] private PictureWidget m_overlay = null!;
    [Bind("MultiplierSlider")] private ProgressBar m_multiplierSlider = null!;
    [Bind("MultiplierLabel")] private Label m_multiplier = null!;
    [Bind("MultiplierLabel")] private TweenScale m_multiplierHop = null!;
    [Bind("TimerLabel")] private Label m_gameTime = null!;
    [Bind("TimerLabel")] private TweenScale m_timeHop = null!;
    private State m_state;
    private float m_timer;
    private int m_shownTime;

    protected override void OnInit() => SetDarkness(1);

    protected override void OnShow(string? param, string? guid)
    {
        m_state = State.FadingIn;
        m_timer = 0;
        // The activity passes the number of lives as text; null or anything but a whole number
        // throws here.
        m_livesCounter.Init(int.Parse(param!, CultureInfo.InvariantCulture));
    }

    protected override void OnButtonClicked(string name)
    {
        if (name == "ExitButton")
            m_activity.Abort();
    }

    public void SetLives(int lives) => m_livesCounter.SetLives(lives);

    public void UpdateMultiplier(int multiplier, int step, int maxStep)
    {
        var text = $"X{multiplier}";
        // Steps within the same multiplier move only the slider; the label hops when its number
        // changes.
        if (m_multiplier.Text != text)
            m_multiplierHop.Replay();
        m_multiplier.Text = text;
        // The cast avoids whole-number division: step 3 of 5 gives 0.6, not 0.
        m_multiplierSlider.Value = (float)step / maxStep;
    }

    protected override void OnFrameStep()
    {
        if (!initialized)
            return;
        m_timer += App.Clock.Delta;
        if (m_state == State.Idle)
        {
            ShowProgress();
            return;
        }
        SetDarkness(Easing.Apply(1, 0, m_timer, FADE_LENGTH, EasingType.OUT_CUBIC));
        if (m_timer < FADE_LENGTH)
            return;
        // The last frame usually overshoots the fade, so the end value is set outright. Changing
        // to Idle ensures that the activity is told once for each showing.
        SetDarkness(0);
        m_state = State.Idle;
        m_activity.ScreenIntroComplete();
    }

    private void ShowProgress()
    {
        var score = (int)m_game.progression.Score;
        // With item values of zero or more, the score drops only when Reset has brought a new
        // progression.
        if (score < m_score.Value)
            m_score.Set(score);
        else if (score > m_score.Value)
            m_score.Value = score;
        // Rounded down, so 60 seconds show 59 just after the start and 0 during the last one; a
        // frame beyond the end cannot show -1.
        var time = Math.Max(0, (int)MathF.Floor(m_game.gameData.Time - m_game.progression.GameTimer));
        if (time == m_shownTime)
            return;
        m_shownTime = time;
        m_gameTime.Text = time.ToString(CultureInfo.InvariantCulture);
        // The check above lets this run once for each new number, so the label hops at 5, 4, 3, 2,
        // 1 and 0.
        if (time <= LAST_SECONDS)
            m_timeHop.Replay();
    }

    private void SetDarkness(float alpha) => m_overlay.Color = m_overlay.Color with { A = alpha };
}

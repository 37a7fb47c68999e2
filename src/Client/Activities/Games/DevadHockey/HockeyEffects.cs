/*
 * Plays what happens between goals: joy about a goal, the countdown to the next serve, and the
 * badges for goals in a row. A goal state of HockeyGoalEffects lasts for the configured time, then
 * starts the countdown on the same object, which shows 3, 2, 1 and the start text and finally sets
 * the game running. HockeyMultiplier works apart from this chain and only follows the score it is
 * given.
 */
using System.Globalization;

namespace Nuvra.Activities.DevadHockey;

/// <summary>Three, two, one, and off it goes.</summary>
public class HockeyCountdownOSF : StateComponent<HockeyCountdownOSF.State>
{
    public enum State
    {
        Disabled = 0,
        Idle = 1,
        /// <summary>
        /// Does the same as CountdownDisplay, but for the first digit: the tween is replayed, and
        /// the next step goes on to wait.
        /// </summary>
        CountdownStart = 2,
        CountdownDisplay = 3,
        CountdownWait = 4,
        StartDisplay = 5,
        Running = 6,
    }

    /// <summary>
    /// Seconds that each digit and the start text stay. Three digits and the text make about 2
    /// seconds before the game runs.
    /// </summary>
    private const float STEP = 0.5f;

    [Bind("CountdownLabel")] private Label m_countdownLabel = null!;
    [Bind("CountdownLabel")] private Tween m_countdownTween = null!;
    [Bind("StartOSF")] private Label m_startLabel = null!;
    [Bind("StartOSF")] private Tween m_startTween = null!;
    [Bind("/HockeyGame")] private HockeyGame m_game = null!;

    public void Init(HockeyConfig config)
    {
        m_startLabel.Text = HebrewInput.HebrewFix(config.strings.start_osf);
        SetState(State.Disabled);
    }

    public void StartCountdown()
    {
        // The label's text is also the counter that OnStep reads, so it must be "3" before the
        // states begin to change.
        m_countdownLabel.Text = "3";
        SetState(State.CountdownStart);
    }

    protected override void OnEnter(State state)
    {
        // Labels are switched on before their tweens are replayed, and each entered state hides
        // what does not belong to it; entering Running hides both.
        m_countdownLabel.Object.Active = state is State.CountdownStart or State.CountdownDisplay or State.CountdownWait;
        m_startLabel.Object.Active = state == State.StartDisplay;
        if (state is State.CountdownStart or State.CountdownDisplay)
            m_countdownTween.Replay();
        else if (state == State.StartDisplay)
            m_startTween.Replay();
        else if (state == State.Running)
            m_game.SetState(HockeyGame.GameState.Running);
    }

    protected override void OnStep()
    {
        // The digit's state lasts a single step; the time is measured in CountdownWait. From there
        // "3" leads to "2" and "2" to "1", each through CountdownDisplay, and only "1" leads on to
        // the start text.
        if (m_state is State.CountdownStart or State.CountdownDisplay)
            SetState(State.CountdownWait);
        else if (m_state == State.CountdownWait && m_timer >= STEP && m_countdownLabel.Text != "1")
        {
            m_countdownLabel.Text = m_countdownLabel.Text == "3" ? "2" : "1";
            SetState(State.CountdownDisplay);
        }
        else if (m_state == State.CountdownWait && m_timer >= STEP)
            SetState(State.StartDisplay);
        else if (m_state == State.StartDisplay && m_timer >= STEP)
            SetState(State.Running);
    }
}

/// <summary>Joy about a goal; then the next serve.</summary>
public class HockeyGoalEffects : StateComponent<HockeyGoalEffects.State>
{
    public enum State
    {
        Disabled = 0,

        /// <summary>The player has scored.</summary>
        GoalRight = 1,
        /// <summary>
        /// The computer has scored: the right goal glows, and there are no particles.
        /// </summary>
        GoalLeft = 2,
        /// <summary>
        /// Hands over to the countdown. Nothing here leaves this state by itself; it lasts until
        /// another is set from outside.
        /// </summary>
        StartCountdown = 3,
    }

    [Bind] private Tween m_leftGlow = null!;
    [Bind] private Tween m_rightGlow = null!;
    [Bind("GoalOSF")] private Label m_goalLabel = null!;
    [Bind("GoalOSF")] private Tween m_goalTween = null!;
    [Bind("GoalParticlesOSF")] private SceneObject m_goalParticles = null!;
    [Bind(".")] private HockeyCountdownOSF m_countdown = null!;
    private HockeyConfig m_config = new();

    public void Init(HockeyConfig config)
    {
        // Stored before the state is set, because entering a state reads the glow's duration and
        // beginning from it.
        m_config = config;
        m_goalLabel.Text = HebrewInput.HebrewFix(config.strings.goal_osf);
        SetState(State.Disabled);
    }

    protected override void OnEnter(State state)
    {
        var isGoal = state is State.GoalRight or State.GoalLeft;
        // The player sits on the right and scores in the left goal, so the glow is on the side
        // opposite to the scorer.
        Glow(m_leftGlow, state == State.GoalRight);
        Glow(m_rightGlow, state == State.GoalLeft);
        m_goalLabel.Object.Active = isGoal;
        m_goalParticles.Active = state == State.GoalRight;
        if (isGoal)
            m_goalTween.Replay();
        else if (state == State.StartCountdown)
            m_countdown.StartCountdown();
    }

    protected override void OnStep()
    {
        // The "or" belongs to the pattern, so the time is checked for both goals, not just for the
        // second.
        if (m_state is State.GoalRight or State.GoalLeft && m_timer >= m_config.goalEffectDuration)
            SetState(State.StartCountdown);
    }

    private void Glow(Tween glow, bool isOn)
    {
        glow.Object.Active = isOn;
        glow.Duration = m_config.goalEffectDuration;
        // Set before the tween plays, so that the glow starts part of the way in: 0.25 skips the
        // first quarter.
        glow.Progress = m_config.goalEffectSpeed;
        glow.PlayForward();
    }
}

/// <summary>Shows for both sides what the next goal in a row counted.</summary>
public class HockeyMultiplier : Component
{
    /// <summary>Seconds of each tween.</summary>
    private const float DURATION = 0.25f;

    /// <summary>What the player hears with each goal in a row, higher every time.</summary>
    private const string STREAK_SOUND = "devad-hockey-streak";
    /// <summary>
    /// Semitones above the sound's own pitch, looked up by the streak less one. There are five
    /// entries, so a streak given to Show must not be above 5.
    /// </summary>
    private static readonly int[] s_semitones = [0, 2, 4, 7, 9];

    [Bind] private SceneObject m_rightMulti = null!;
    [Bind] private SceneObject m_leftMulti = null!;
    [Bind] private Label m_rightMultiLabel = null!;
    [Bind] private Label m_leftMultiLabel = null!;
    private Badge m_right = null!;
    private Badge m_left = null!;

    protected override void OnCreated()
    {
        m_right = new Badge(m_rightMulti, m_rightMultiLabel);
        m_left = new Badge(m_leftMulti, m_leftMultiLabel);
    }

    /// <summary>The next play begins without stars.</summary>
    protected override void OnDisabled()
    {
        m_right.Clear();
        m_left.Clear();
    }

    public void Show(HockeyScore score)
    {
        // A first goal makes no sound. Twelve semitones double the pitch, so a streak of 2 takes
        // entry 1, which is 2 semitones, and plays at about 1.12 times the pitch; a streak of 5
        // plays at about 1.68.
        if (score.rightStreak > 1 && score.next == HockeyScore.BoardState.LeftGoal)
            SoundEffectManager.Instance?.Play(STREAK_SOUND, pitch: MathF.Pow(2, s_semitones[score.rightStreak - 1] / 12f));
        // Both sides are passed on every time; a badge whose count is unchanged does nothing.
        m_right.Show(score.rightStreak);
        m_left.Show(score.leftStreak);
    }

    /// <summary>One side's: its first tween brings it, its second takes it away.</summary>
    private sealed class Badge
    {
        private readonly Tween m_show;
        private readonly Tween m_hide;
        private readonly Label m_label;
        /// <summary>
        /// The count last asked for, 0 for no badge. The label may still show the one before it
        /// while that is being hidden.
        /// </summary>
        private int m_count;

        public Badge(SceneObject thing, Label label)
        {
            // The order of the tweens on the object decides their roles, so swapping them there
            // would swap showing and hiding.
            var tweens = thing.GetAll<Tween>(withInactive: true);
            (m_show, m_hide, m_label) = (tweens[0], tweens[1], label);
            m_show.Duration = m_hide.Duration = DURATION;
            Clear();
        }

        public void Clear()
        {
            // Takes the badge away at once, without the hiding tween. The count must go back to 0
            // too, or the next streak would count as a change to a visible badge.
            m_count = 0;
            m_show.Enabled = m_hide.Enabled = false;
            m_show.ToStart();
        }

        public void Show(int count)
        {
            if (count == m_count)
                return;
            // Read before the count is overwritten. From 0 to 1 the badge appears at once; from 1
            // to 2 the old number is hidden first and Appear then brings the new one; from 2 to 0
            // it is hidden and nothing follows.
            var wasShown = m_count > 0;
            m_count = count;
            m_hide.Finished = count > 0 ? Appear : null;
            if (!wasShown)
                Appear();
            else
            {
                // Stopped so that the two tweens do not work on the badge at the same time.
                m_show.Enabled = false;
                m_hide.Replay();
            }
        }

        private void Appear()
        {
            // Takes the count as it is now, so if it changed again during the hiding, only the
            // latest number is shown.
            m_label.Text = m_count.ToString(CultureInfo.InvariantCulture);
            // A new streak can begin while the old badge is still being hidden; without this, the
            // hiding would go on against the showing.
            m_hide.Enabled = false;
            m_show.Replay();
        }
    }
}

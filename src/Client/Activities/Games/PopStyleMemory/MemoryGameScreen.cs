/*
 * Leads one round from the first blink of the lights to the score, as a state machine over the
 * stages, inventory, timer tower and lights. SetState does the work of entering a state, mostly by
 * starting something in those parts; OnFrameStep polls them and moves on once they are through.
 * Two things come from outside that loop: OnShow starts or resets a round, and the tower's
 * OnOutOfTime ends the answering. Judge picks one of three endings, and all of them lead through
 * Progress to m_activity.Progress().
 */
using System.Numerics;
using Lights = Nuvra.Activities.PopStyleMemory.MemoryGameLightsController.Animation;
using Sounds = Nuvra.Activities.PopStyleMemory.MemoryGameConfig.Sounds;

namespace Nuvra.Activities.PopStyleMemory;

/// <summary>Leads through a round: look, remember, dress, compare.</summary>
public class MemoryGameScreen : MenuScreen
{
    /// <summary>
    /// The numbers don't give the order. A round runs Ready, FlashStageLights, Reveal,
    /// MemorizeCounter, FinishedMemorizingStart, FinishedMemorizingTimerTower, CountDown,
    /// PreRoundOverLights, RoundOver, WatchScore, then ShowPerfectLights, ShowRegularAnswerLights
    /// or ShutDown, and last Progress and Disabled.
    /// </summary>
    public enum State
    {
        Disabled = 0,
        Loading = 1,
        Ready = 2,
        Reveal = 3,
        FinishedMemorizingStart = 4,
        CountDown = 5,
        RoundOver = 6,
        WatchScore = 7,
        Progress = 8,
        Reset = 9,
        MemorizeCounter = 10,
        Abort = 11,
        FlashStageLights = 12,
        PreRoundOverLights = 13,
        ShowPerfectLights = 14,
        ShowRegularAnswerLights = 15,
        ShutDown = 16,
        FinishedMemorizingTimerTower = 17,
    }

    /// <summary>Seconds for the curtains before the clock comes.</summary>
    private const float CURTAINS_LENGTH = 1;

    /// <summary>From here on the pigeon holds its breath.</summary>
    private const int LAST_SECONDS = 3;

    private static readonly Vector3 s_playerPlace = new(-350, 0, 0);
    private static readonly Vector3 s_otherPlace = new(350, 0, 0);
    private static readonly Color s_playerSpot = new(1, 0.1764706f, 0.8039216f);
    private static readonly Color s_otherSpot = new(0, 1, 0.8352941f);

    [Bind("/")] private MemoryGameActivity m_activity = null!;
    [Bind("TimerTower")] private MemoryGameTimerTower m_timerTower = null!;
    [Bind("PlayerStage")] private MemoryGameAvatarStage m_playerAvatarStage = null!;
    [Bind("OtherStage")] private MemoryGameAvatarStage m_otherAvatarStage = null!;
    [Bind("InventoryPanel")] private MemoryGameInventoryPanel m_inventoryPanel = null!;
    [Bind("Lives")] private MemoryGameLivesDisplay m_livesDisplay = null!;
    [Bind("CountDownDigit")] private MemoryGameCountDown m_countDownDigits = null!;
    [Bind(".")] private MemoryGameLightsController m_lightsController = null!;
    [Bind("ScoreLabel")] private CountingNumber m_scoreLabel = null!;
    [Bind("Words")] private Banner m_words = null!;
    [Bind("Moments")] private Moments m_moments = null!;
    [Bind("Pigeon")] private Onlooker m_pigeon = null!;
    private State m_state;
    private float m_timer;

    protected override void OnInit()
    {
        m_lightsController.SetState(MemoryGameLightsController.State.StartState);
        m_countDownDigits.SetState(MemoryGameCountDown.State.Reset);
        m_timerTower.Init();
        m_timerTower.OnOutOfTime += OnOutOfTime;
        m_playerAvatarStage.Init(s_playerPlace, s_playerSpot);
        m_otherAvatarStage.Init(s_otherPlace, s_otherSpot);
        m_inventoryPanel.Init();
        m_inventoryPanel.OnItemClickedEvent += OnItemClickedEvent;
        m_inventoryPanel.OnResultShown += OnResultShown;
        m_livesDisplay.Init();
    }

    /// <summary>
    /// Reset has no step of its own, so the screen rests there until it is shown with "ready". Any
    /// other parameter leaves the state as it is.
    /// </summary>
    protected override void OnShow(string? param, string? guid)
    {
        if (param == "reset")
            SetState(State.Reset);
        else if (param == "ready")
            SetState(State.Ready);
    }

    protected override void OnButtonClicked(string name)
    {
        if (name == "CloseButton")
        {
            // Comes before the exit so that the tower stops counting and can't end the round any
            // more.
            SetState(State.Abort);
            // After the last mistake it is over, not given up.
            m_activity.Exit(!m_activity.rules.lost);
        }
        else if (name == "FinishedButton" && m_state == State.CountDown)
        {
            m_activity.Play(Sounds.Ready);
            // Takes the same way as a clock that has run out: entering OutOfTime raises
            // OnOutOfTime, which leads to PreRoundOverLights. The lamps still lit stay as they are
            // and set the multiplier. As the state is then no longer CountDown, a second press
            // does nothing.
            m_timerTower.SetState(MemoryGameTimerTower.State.OutOfTime);
        }
    }

    private void OnItemClickedEvent(MemoryGameUIItem itemClicked)
    {
        m_activity.Equip(itemClicked.data);
        // The name of the moment is made from the slot, such as "WornShirt", so renaming a slot
        // needs a moment of that name.
        m_moments.Play($"Worn{itemClicked.slot}");
    }

    /// <summary>
    /// The multiplier isn't needed here: RoundOver reads it from the tower, which keeps it until
    /// its reset in Progress.
    /// </summary>
    private void OnOutOfTime(int multiplier) => SetState(State.PreRoundOverLights);

    private void OnResultShown(bool isRight) => m_pigeon.React(isRight ? "Nodding" : "Shocked");

    /// <summary>
    /// Doesn't check which state it comes from; that is up to the caller. The timer restarts, so
    /// m_timer is the time spent in the state.
    /// </summary>
    private void SetState(State state)
    {
        m_state = state;
        m_timer = 0;
        switch (state)
        {
            case State.Ready:
                m_inventoryPanel.LoadItems();
                break;
            case State.Reveal:
                m_otherAvatarStage.Show();
                break;
            // The model outfit disappears before the player starts to dress, so the choice has to
            // come from memory.
            case State.FinishedMemorizingStart:
                m_otherAvatarStage.Hide();
                m_playerAvatarStage.Show();
                m_inventoryPanel.SetState(MemoryGameInventoryPanel.State.Show);
                break;
            case State.CountDown:
                m_timerTower.SetState(MemoryGameTimerTower.State.Countdown);
                break;
            // The results must be set before SetScore reads them back, and setting them also works
            // out isPerfectResult for Judge. The score label and strikes wait for ShowScore, so
            // they don't give away the result before the lamps do.
            case State.RoundOver:
                m_otherAvatarStage.Show();
                m_pigeon.SetMood("Comparing");
                m_inventoryPanel.results = m_activity.CompareAvatars();
                m_activity.SetScore(m_inventoryPanel.results, m_timerTower.Multiplier);
                break;
            case State.WatchScore:
                m_inventoryPanel.SetState(MemoryGameInventoryPanel.State.ShowResults);
                break;
            case State.Progress:
                m_playerAvatarStage.Hide();
                m_otherAvatarStage.Hide();
                m_timerTower.Reset(false);
                break;
            // The inventory's reset also sets its result index back to 0; without it the next
            // round would light no lamps.
            case State.Reset:
                m_inventoryPanel.Reset();
                m_timerTower.Reset(true);
                m_countDownDigits.SetState(MemoryGameCountDown.State.Reset);
                m_otherAvatarStage.SetState(MemoryGameAvatarStage.State.CurtainDown);
                m_playerAvatarStage.SetState(MemoryGameAvatarStage.State.CurtainDown);
                m_scoreLabel.Set((int)m_activity.score);
                m_livesDisplay.SetStrikes(m_activity.rules.strikes);
                m_lightsController.SetState(MemoryGameLightsController.State.StartState);
                m_pigeon.SetMood("Waiting");
                break;
            case State.MemorizeCounter:
                m_countDownDigits.CountDown(m_activity.rules.memorizingTime);
                break;
            case State.Abort:
                m_inventoryPanel.SetState(MemoryGameInventoryPanel.State.Disabled);
                m_timerTower.SetState(MemoryGameTimerTower.State.Disabled);
                m_otherAvatarStage.SetState(MemoryGameAvatarStage.State.Disabled);
                m_playerAvatarStage.SetState(MemoryGameAvatarStage.State.Disabled);
                m_countDownDigits.SetState(MemoryGameCountDown.State.Disabled);
                break;
            case State.FlashStageLights:
                m_lightsController.PlayAnimation(Lights.BlinkStageLightsThreeTimes);
                break;
            // Hiding the inventory also ends its Active state, so taps can't change the outfit
            // between here and the comparison.
            case State.PreRoundOverLights:
                m_inventoryPanel.SetState(MemoryGameInventoryPanel.State.Hide);
                m_lightsController.PlayAnimation(Lights.BlinkStageLightsThreeTimes);
                break;
            case State.ShowPerfectLights:
                m_activity.Play(Sounds.PerfectAnswer);
                m_words.Show(StringManager.Format("ACTIVITY_MEMORY_GAME_PERFECT"));
                m_moments.Play("Stars");
                m_activity.LetAvatarsReact("Victory", "Clap");
                m_pigeon.React("Cheering", strong: true);
                ShowScore(Lights.BlinkBackLightsThreeTimes);
                break;
            case State.ShowRegularAnswerLights:
                m_activity.Play(Sounds.WrongAnswer);
                m_activity.LetAvatarsReact("Shy", "Laugh");
                ShowScore(Lights.AlternateStageLightsTwice);
                break;
            // A lost game takes the same way on as the others: the lights reach Idle after their
            // fade, then comes Progress.
            case State.ShutDown:
                m_activity.Play(Sounds.WrongAnswer);
                m_words.Show(StringManager.Format("ACTIVITY_MEMORY_GAME_OVER"));
                m_activity.LetAvatarsReact("Shy", "Laugh");
                m_pigeon.SetMood("Fainted");
                ShowScore(Lights.ShutDown);
                break;
            // Garments can be chosen from here on, while the tower is still sliding up and before
            // the clock runs.
            case State.FinishedMemorizingTimerTower:
                m_timerTower.SetState(MemoryGameTimerTower.State.Show);
                m_inventoryPanel.SetState(MemoryGameInventoryPanel.State.Active);
                break;
        }
    }

    private void ShowScore(Lights show)
    {
        // Must come before the label is set, as the gain is the difference to it: a label of 12
        // and a score of 20 show "+8". Without a gain nothing appears.
        if ((int)m_activity.score - m_scoreLabel.Value is > 0 and var points)
            m_moments.Play("Points", text: $"+{points}");
        m_scoreLabel.Value = (int)m_activity.score;
        m_livesDisplay.SetStrikes(m_activity.rules.strikes);
        m_lightsController.PlayAnimation(show);
    }

    /// <summary>
    /// Takes at most one transition a frame. States without a case here, such as Reset, Abort and
    /// Disabled, are left only through SetState from elsewhere.
    /// </summary>
    protected override void OnFrameStep()
    {
        m_timer += App.Clock.Delta;
        switch (m_state)
        {
            case State.Ready:
                SetState(State.FlashStageLights);
                break;
            case State.FlashStageLights when m_lightsController.idle:
                SetState(State.Reveal);
                break;
            case State.Reveal when m_otherAvatarStage.isVisible:
                SetState(State.MemorizeCounter);
                break;
            case State.MemorizeCounter when m_countDownDigits.finishedCountdown:
                SetState(State.FinishedMemorizingStart);
                break;
            case State.FinishedMemorizingStart when m_timer > CURTAINS_LENGTH:
                SetState(State.FinishedMemorizingTimerTower);
                break;
            case State.FinishedMemorizingTimerTower when m_timerTower.ready:
                SetState(State.CountDown);
                break;
            // The tower's seconds are 0 from its reset until its first counting step, so 0 is left
            // out; otherwise the pigeon could hold its breath at the very start.
            case State.CountDown when m_timerTower.secondsLeft is > 0 and <= LAST_SECONDS:
                m_pigeon.SetMood("HoldingBreath");
                break;
            case State.PreRoundOverLights when m_lightsController.idle:
                SetState(State.RoundOver);
                break;
            case State.RoundOver when m_otherAvatarStage.isVisible:
                SetState(State.WatchScore);
                break;
            // The panel turns idle once the last lamp has had its wait and it goes to Hidden.
            case State.WatchScore when m_inventoryPanel.idle:
                Judge();
                break;
            case State.ShowPerfectLights or State.ShowRegularAnswerLights or State.ShutDown when m_lightsController.idle:
                SetState(State.Progress);
                break;
            case State.Progress when m_timer > m_activity.config.DelayBeforeProgress:
                // Comes before the call, so that a state which Progress() may bring about on this
                // screen isn't overwritten with Disabled.
                SetState(State.Disabled);
                m_activity.Progress();
                break;
        }
    }

    private void Judge()
    {
        // Asked first, so the round that uses up the last strike ends the game and not just the
        // round.
        if (m_activity.rules.lost)
            SetState(State.ShutDown);
        else if (m_inventoryPanel.isPerfectResult)
        {
            ActivityManager.instance?.m_eventsManager.ReportEvent("popstyle-perfect-match", 1, true, false);
            SetState(State.ShowPerfectLights);
        }
        else
            SetState(State.ShowRegularAnswerLights);
    }
}

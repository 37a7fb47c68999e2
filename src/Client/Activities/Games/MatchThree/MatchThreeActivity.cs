using System.Numerics;
using System.Xml.Linq;

namespace Nuvra.Activities.MatchThree;

/// <summary>The cook with eight arms needs vegetables: three in a row jump into his soup, for as long as the clock runs.</summary>
public class MatchThreeActivity : ActivityBase
{
    public enum State
    {
        Inactive = 0,

        /// <summary>The board fills.</summary>
        IntroBoard = 1,
        IntroCountdown = 2,
        Playing = 3,

        /// <summary>Time is up, but what still falls counts.</summary>
        OutroClearing = 4,
        Outro = 5,

        /// <summary>The bell rings once for each combo.</summary>
        ComboScores = 6,
        PostComboScoresDelay = 7,
        Done = 8,
    }

    private const float INTRO_BOARD_DURATION = 3;
    private const float OUTRO_DURATION = 2;
    private const float DELAY_BETWEEN_COMBO_COUNTDOWN = 0.3f;
    private const float DELAY_AFTER_COMBO_COUNTDOWN = 1;
    private const float CRITICAL_LEAD = 0.5f;

    // The middle of the board, where clear effects cross it.
    private const float EFFECT_CENTER_X = 0;
    private const float EFFECT_CENTER_Y = 0.188f;
    private const float EFFECT_DEPTH_Z = 0.5f;

    /// <summary>Each step in a row sounds that much higher than the one before it.</summary>
    private const float PITCH_STEP = 0.12f;

    /// <summary>Units of the interface in one of the world.</summary>
    private const float INTERFACE_UNITS = 768;

    /// <summary>How much the kitchen's camera sees above its middle, a unit away, at 16:9.</summary>
    private const float KITCHEN_HALF_HEIGHT = 0.335f;

    /// <summary>The order in which combos are paid at the end.</summary>
    private static readonly MatchThreeMatch.Type[] m_comboCountdownOrder =
    [
        MatchThreeMatch.Type.COMBO_ROW_4, MatchThreeMatch.Type.COMBO_COL_4, MatchThreeMatch.Type.COMBO_CROSS, MatchThreeMatch.Type.COMBO_SAME_COLOR,
        MatchThreeMatch.Type.NONE,
    ];

    [Bind] private Moments m_effects = null!;
    [Bind("Instantiables/Items")] private SceneObject m_itemsRoot = null!;
    [Bind("Board")] private MatchThreeBoard m_board = null!;
    [Bind("Camera")] private Camera m_camera = null!;
    [Bind("Kitchen/Eye")] private Camera m_kitchenCamera = null!;
    [Bind("Interface")] private InterfaceRoot m_interface = null!;
    [Bind("MatchThreeScreen")] private MatchThreeScreen m_screen = null!;
    [Bind("Countdown")] private MatchThreeCountdown m_countdown = null!;
    [Bind("OSF")] private MatchThreeOSF m_osf = null!;
    [Bind("Time")] private MatchThreeTimer m_timerVisual = null!;
    [Bind("Cook")] private Onlooker m_cook = null!;
    private MatchThreeUnit[] m_items = [];
    private State m_state;
    private float m_timer;
    private float m_playedShare = 1;
    private bool m_swiping;
    private Vector2 m_swipeStart;
    private Vector2 m_swipeCurrent;

    /// <summary>Steps that matched one after the other; 1 at rest.</summary>
    private int m_comboCount = 1;
    private int m_comboCountdownOrderIndex;

    public MatchThreeConfig config { get; private set; } = new(new XElement("MatchThreeConfig"));

    /// <summary>How many matches of each kind there were in this play.</summary>
    public Dictionary<MatchThreeMatch.Type, int> CombosCounter { get; } = [];

    public State state => m_state;

    public float timeLeft => m_state switch
    {
        State.Inactive or State.IntroBoard or State.IntroCountdown => config.gameTime,
        State.Playing => Math.Max(config.gameTime - m_timer, 0),
        _ => 0,
    };

    protected override string reportName => "matchthree";

    protected override float playedShare => m_playedShare;

    protected override void Init(XDocument config)
    {
        this.config = new MatchThreeConfig(config.Root!);
        m_menuManager!.SetScreen("MatchThreeScreen");
        m_items = [.. m_itemsRoot.Children.Select(static item => item.Get<MatchThreeUnit>()).OfType<MatchThreeUnit>()];
        m_board.OnComboIncrease += OnComboIncrease;
        m_board.OnComboReset += OnComboReset;
        m_board.OnUnitCleared += OnUnitCleared;
        m_board.OnMatchFound += OnMatchFound;
        DispatchLoadingComplete();
        SetState(State.IntroBoard);
        PlayMusic(this.config.musicTrack);
    }

    protected override void Reset()
    {
        m_playedShare = 1;
        SetState(State.IntroBoard);
    }

    /// <summary>The player has had enough; what was reached counts.</summary>
    public void Exit()
    {
        m_playedShare = 1 - timeLeft / config.gameTime;
        SetState(State.Inactive);
        DispatchActivityComplete(false);
    }

    protected override void OnFrameStep()
    {
        FitWindow();
        m_timer += App.Clock.Delta;
        switch (m_state)
        {
            case State.IntroBoard when m_timer >= INTRO_BOARD_DURATION:
                SetState(State.IntroCountdown);
                break;
            case State.IntroCountdown when m_countdown.done:
                SetState(State.Playing);
                break;
            case State.Playing:
                HandlePointer();
                WatchClock();
                break;
            case State.OutroClearing when m_board.idle:
                SetState(State.Outro);
                break;
            case State.Outro when m_timer >= OUTRO_DURATION:
                SetState(State.ComboScores);
                break;
            case State.ComboScores when m_timer >= DELAY_BETWEEN_COMBO_COUNTDOWN:
                SetState(m_comboCountdownOrder[m_comboCountdownOrderIndex] == MatchThreeMatch.Type.NONE ? State.PostComboScoresDelay : State.ComboScores);
                break;
            case State.PostComboScoresDelay when m_timer > DELAY_AFTER_COMBO_COUNTDOWN:
                SetState(State.Done);
                break;
        }
    }

    /// <summary>Board and cook grow and shrink with the interface, so that in narrow windows both stay in the picture.</summary>
    private void FitWindow()
    {
        m_camera.HalfHeight = m_interface.Size.Y / 2 / INTERFACE_UNITS;
        m_kitchenCamera.Angle = 2 * MathF.Atan(KITCHEN_HALF_HEIGHT * m_camera.HalfHeight) / Poses.DegreesToRadians;
    }

    private void SetState(State state)
    {
        m_state = state;
        m_timer = 0;
        switch (state)
        {
            case State.IntroBoard:
                m_timerVisual.Reset();
                m_comboCount = 1;
                m_comboCountdownOrderIndex = 0;
                ResetCombosCounter();
                SetScore(0);
                m_countdown.Hide();
                m_cook.SetMood("Waiting");
                m_board.Init(m_items, m_camera);
                PlaySound(config.soundIntroBlocks);
                break;
            case State.IntroCountdown:
                m_countdown.StartCountdown();
                PlaySound(config.soundIntroCountdown);
                break;
            case State.Playing:
                m_board.BeginMatching();
                m_swiping = false;
                break;
            case State.OutroClearing:
                m_board.Hold(null);
                m_timerVisual.Stop();
                break;
            case State.Outro:
                m_timerVisual.Stop();
                m_cook.SetMood(score > 0 ? "Glad" : "Sorry");
                break;
            case State.ComboScores:
                PayCombo();
                break;
            case State.Done:
                DispatchActivityComplete(false);
                break;
        }
    }

    private void HandlePointer()
    {
        if (Stage.Input.PointerIsDown)
        {
            m_swipeCurrent = Stage.Input.Pointer;
            if (!m_swiping)
                m_swipeStart = m_swipeCurrent;
            m_swiping = true;
            m_board.Hold(m_swipeStart);
        }
        else if (m_swiping)
        {
            m_swiping = false;
            m_board.Hold(null);
            var wasIdle = m_board.idle;
            if (m_board.Swap(m_swipeStart, m_swipeCurrent))
            {
                ActivityManager.instance?.m_eventsManager.ReportEvent("matchthree-match", 1, true, false);
                PlaySound(config.soundMatch);
            }
            else
            {
                PlaySound(config.soundInvalid);
                if (wasIdle && !m_board.idle)
                    m_cook.React("Regretting");
            }
        }
    }

    private void WatchClock()
    {
        if (!m_timerVisual.critical && timeLeft <= config.criticalTime + CRITICAL_LEAD)
        {
            m_timerVisual.PlayCritical();
            m_cook.SetMood("Hurrying");
            PlaySound(config.soundTimeCritical);
        }
        if (timeLeft <= 0)
            SetState(State.OutroClearing);
    }

    /// <summary>Pays one combo, or goes on to the next kind.</summary>
    private void PayCombo()
    {
        var type = m_comboCountdownOrder[m_comboCountdownOrderIndex];
        if (CombosCounter.GetValueOrDefault(type) == 0)
        {
            m_comboCountdownOrderIndex = Math.Min(m_comboCountdownOrderIndex + 1, m_comboCountdownOrder.Length - 1);
            return;
        }
        PlaySound("reception-bell-sound");
        m_screen.RingBell();
        AddScore(config.ComboScores[type]);
        CombosCounter[type]--;
    }

    private void ResetCombosCounter()
    {
        m_screen.ResetComboCounters();
        foreach (var type in CombosCounter.Keys.ToList())
            CombosCounter[type] = 0;
    }

    private void OnUnitCleared(MatchThreeUnit unit) => AddScore(config.scorePerItem * m_comboCount * config.multiplierPerCombo);

    private void OnComboIncrease(int combo)
    {
        m_comboCount = combo;
        if (config.combosForOSF == 0 || combo % config.combosForOSF != 0)
            return;
        var variant = Stage.Random.Range(0, config.soundOSF.Length);
        m_osf.Play(variant);
        m_cook.React("Cheering", strong: true);
        PlaySound(config.soundOSF[variant]);
    }

    private void OnComboReset() => m_comboCount = 1;

    private void OnMatchFound(MatchThreeMatch match)
    {
        var focus = m_board.GridToWorld(match.focusCoordinate);
        if (match.type is MatchThreeMatch.Type.COMBO_ROW_4 or MatchThreeMatch.Type.COMBO_CROSS)
            Sweep(new Vector3(EFFECT_CENTER_X, focus.Y, EFFECT_DEPTH_Z), 90);
        if (match.type is MatchThreeMatch.Type.COMBO_COL_4 or MatchThreeMatch.Type.COMBO_CROSS)
            Sweep(new Vector3(focus.X, EFFECT_CENTER_Y, EFFECT_DEPTH_Z), 0);
        if (match.type == MatchThreeMatch.Type.NORMAL)
            m_cook.React("Tasting");
        else
            m_cook.React("Cheering", strong: true);
        PlaySound(match.type switch
        {
            MatchThreeMatch.Type.COMBO_ROW_4 or MatchThreeMatch.Type.COMBO_COL_4 => config.soundCombo,
            MatchThreeMatch.Type.COMBO_CROSS => config.soundComboCross,
            MatchThreeMatch.Type.COMBO_SAME_COLOR => config.soundComboColor,
            _ => config.soundMatch,
        }, 1 + (m_comboCount - 1) * PITCH_STEP);
        CombosCounter[match.type] = CombosCounter.GetValueOrDefault(match.type) + 1;
    }

    /// <summary>One of the cook's arms takes a whole column, or row, along.</summary>
    private void Sweep(Vector3 place, float angle) => m_effects.Play("VFX_Clear", m_effects.Object.FromWorld(place)).LocalEuler = new Vector3(0, 0, angle);
}

using System.Globalization;
using System.Numerics;
using System.Xml.Linq;

namespace Nuvra.Activities.GachaPop;

/// <summary>
/// Orbs come down, row by row. Whoever shoots a third one to two of its colour pops them, and whatever hung from them falls.
/// It is over when one is pushed off the bottom row.
/// </summary>
public class GachaPopActivity : ActivityBase
{
    public enum State
    {
        Inactive = 0,
        Intro = 1,

        /// <summary>The lamps at the side go on one by one, and off again.</summary>
        IntroIndicatorsShowing = 2,
        IntroIndicatorsHiding = 3,
        IntroPushRow = 4,
        IntroLoadOrbs = 5,
        Playing = 6,
        Outro = 7,

        /// <summary>All falls, from the lowest row on.</summary>
        OutroCollapsingRow = 8,
        OutroDone = 9,
        Done = 10,
    }

    private const float INTRO_INDICATOR_TIME = 0.05f;
    private const float INTRO_PUSH_ROW_TIME = 0.25f;
    private const float INTRO_LOAD_ORB_TIME = 1;
    private const float HAND_FADE = 0.08f;

    /// <summary>A press that comes a moment too soon, while the last orb still flies, counts all the same.</summary>
    private const float PRESS_PATIENCE = 0.3f;
    private const float OUTRO_DURATION = 0.5f;
    private const float COLLAPSE_ROW_INTERVAL = 0.1f;
    private const float OUTRO_DONE_DURATION = 2;
    private const float FALL_TARGET_Y = -6;
    private const float FALL_TARGET_X_VARIANCE = 3;
    private const float WARNING_OSF_DURATION_MAX = 1;
    private const float WARNING_OSF_DURATION_MIN = 0.25f;

    /// <summary>Copies of each colour at the start: enough for most plays.</summary>
    private const int ORBS_OF_A_COLOR = 32;

    [Bind("GameCamera")] private Camera m_gameCamera = null!;
    [Bind("Launcher")] private GachaPopLauncher m_launcher = null!;
    [Bind("Board")] private GachaPopBoard m_board = null!;
    [Bind("AimArea")] private Collider m_aimArea = null!;
    [Bind("SwapArea")] private Collider m_swapArea = null!;
    [Bind("GachaAvatar")] private ClipPlayer m_gachaAnimation = null!;
    [Bind("Instantiables")] private SceneObject m_templates = null!;
    [Bind("Effects")] private Moments m_effects = null!;
    [Bind("StartOSF")] private Banner m_startOSF = null!;
    [Bind("EndOSF")] private Banner m_endOSF = null!;
    [Bind("DangerIndicator")] private SceneObject m_dangerIndicator = null!;
    [Bind("LineIndicators")] private SceneObject m_lineIndicators = null!;

    /// <summary>Lies before the board: what falls is seen whole.</summary>
    [Bind("Front")] private SceneObject m_front = null!;
    private readonly List<GachaPopOrb> m_launchedOrbs = [];
    private readonly List<GachaPopOrb> m_disappearingOrbs = [];
    private List<Tween> m_dangerIndicatorTweens = [];
    private Pool<GachaPopOrb>[] m_orbs = [];
    private Pool<GachaPopOrb>? m_bombs;
    private State m_state;
    private float m_timer;
    private int m_introIndicatorIndex;
    private int m_collapseRowIndex;
    private int m_clearedForBomb;

    /// <summary>What the numbers over the board have told so far: together they are what the counter says.</summary>
    private int m_shownScore;

    /// <summary>Seconds for which the player's last press still waits.</summary>
    private float m_pressWaits;

    /// <summary>A new play begins.</summary>
    public event Action? Begun;

    /// <summary>An orb has popped or lost its hold.</summary>
    public event Action<GachaPopOrb>? Freed;

    public State state => m_state;
    public GachaPopConfig Config { get; private set; } = new(new XElement("GachaPop"));

    /// <summary>How far the next bomb is charged, 0 to 1.</summary>
    public float bombProgress => Config.itemsForBomb > 0 ? (float)m_clearedForBomb / Config.itemsForBomb : 0;

    protected override string reportName => "gachapop";

    protected virtual string ownName => "gachapop-activity";

    /// <summary>What goals know its happenings by.</summary>
    protected virtual string eventPrefix => "gachapop";
    protected virtual string screenName => "GachaPopScreen";

    protected float difficulty => Config.difficultyIncreaseTime > 0 ? m_timer / Config.difficultyIncreaseTime : 0;

    private Vector3 pointedAt => m_gameCamera.ToWorld(Stage.Input.Pointer, -m_gameCamera.Object.Position.Z);

    protected virtual GachaPopConfig ReadConfig(XElement root) => new(root);

    protected override void Init(XDocument config)
    {
        Config = ReadConfig(config.Root!);
        activityName = ownName;
        m_orbs = [.. m_templates.Child("Items")!.GetAll<GachaPopOrb>(withInactive: true).Select(MakePool)];
        m_bombs = m_templates.Child(GachaPopBoard.BOMB_NAME)?.Get<GachaPopOrb>() is { } bomb ? MakePool(bomb) : null;
        m_dangerIndicatorTweens = m_dangerIndicator.GetAll<Tween>(withInactive: true);
        m_launcher.SetAimParameters(Config.aimArrowLength, Config.aimArrowFadeDistance);
        m_board.SetBombRadius(Config.bombRadius);
        m_aimArea.Pressed += _ => m_pressWaits = PRESS_PATIENCE;
        m_swapArea.Pressed += _ => Swap();
        m_menuManager!.SetScreen(screenName);
        DispatchLoadingComplete();
        SetState(State.Intro);
    }

    protected override void Reset()
    {
        m_launcher.StopAiming();
        m_launcher.Clear();
        m_board.Clear();
        foreach (var orb in m_disappearingOrbs.Concat(m_launchedOrbs))
            orb.Object.Active = false;
        m_disappearingOrbs.Clear();
        m_launchedOrbs.Clear();
        m_effects.Clear();
        SetState(State.Intro);
    }

    /// <summary>The player has had enough; what was reached counts.</summary>
    public void Exit()
    {
        SetState(State.Inactive);
        DispatchActivityComplete(false);
    }

    // ---- What variants change

    /// <summary>An orb for the launcher.</summary>
    protected virtual GachaPopOrb SpawnShot() => SpawnOrb();

    /// <summary>An orb for a new row.</summary>
    protected virtual GachaPopOrb SpawnHanging() => SpawnOrb();

    protected GachaPopOrb SpawnOrb()
    {
        var colors = Math.Clamp(Config.totalColors.GetValueRounded(difficulty), 1, m_orbs.Length);
        return Take(m_orbs[Stage.Random.Range(0, colors)]);
    }

    protected GachaPopOrb SpawnBomb() => Take(m_bombs!);

    // ---- States

    protected override void OnFrameStep()
    {
        m_timer += App.Clock.Delta;
        if (!Stage.Input.PointerIsDown)
            m_pressWaits -= App.Clock.Delta;
        if (!m_gachaAnimation.Playing)
            m_gachaAnimation.CrossFade(m_dangerIndicator.Active ? "scared" : Stage.Random.Range(0f, 1f) >= 0.5f ? "idle1" : "idle2");
        switch (m_state)
        {
            case State.Intro:
                m_introIndicatorIndex = 0;
                SetState(State.IntroIndicatorsShowing);
                break;
            case State.IntroIndicatorsShowing when m_timer >= INTRO_INDICATOR_TIME:
                var isLit = m_introIndicatorIndex >= m_lineIndicators.Children.Count;
                m_introIndicatorIndex += isLit ? 0 : 1;
                SetState(isLit ? State.IntroIndicatorsHiding : State.IntroIndicatorsShowing);
                break;
            case State.IntroIndicatorsHiding when m_timer >= INTRO_INDICATOR_TIME:
                SetState(--m_introIndicatorIndex >= 0 ? State.IntroIndicatorsHiding : State.IntroPushRow);
                break;
            case State.IntroPushRow when m_timer >= INTRO_PUSH_ROW_TIME:
                var isFilled = m_board.GetOccupiedRows() >= Config.startingRowsCount;
                if (!isFilled)
                    PushBoardRow();
                SetState(isFilled ? State.IntroLoadOrbs : State.IntroPushRow);
                break;
            case State.IntroLoadOrbs when m_timer >= INTRO_LOAD_ORB_TIME:
                SetState(State.Playing);
                break;
            case State.Playing:
                Play();
                break;
            case State.Outro:
                ProcessDetachedOrbs();
                if (m_timer >= OUTRO_DURATION && m_launchedOrbs.Count == 0)
                {
                    m_collapseRowIndex = m_board.height - 1;
                    SetState(State.OutroCollapsingRow);
                }
                break;
            case State.OutroCollapsingRow when m_timer >= COLLAPSE_ROW_INTERVAL:
                SetState(--m_collapseRowIndex >= 0 ? State.OutroCollapsingRow : State.OutroDone);
                break;
            case State.OutroDone when m_timer >= OUTRO_DONE_DURATION:
                SetState(State.Done);
                break;
        }
    }

    private void SetState(State state)
    {
        m_timer = 0;
        m_state = state;
        switch (state)
        {
            case State.Intro:
                m_clearedForBomb = m_shownScore = 0;
                Begun?.Invoke();
                m_startOSF.Clear();
                m_endOSF.Clear();
                m_launcher.AimAtAngle(90);
                ShowLineIndicators(0);
                m_dangerIndicator.Active = false;
                // What moved him in the last play is over.
                m_gachaAnimation.Stop();
                m_gachaAnimation.Play();
                PlaySound(Config.Sounds.GameStart);
                break;
            case State.IntroIndicatorsShowing or State.IntroIndicatorsHiding:
                ShowLineIndicators(m_introIndicatorIndex);
                break;
            case State.IntroLoadOrbs:
                m_startOSF.Play("Words");
                m_launcher.LoadOrb(SpawnShot());
                m_launcher.LoadOrb(SpawnShot());
                break;
            case State.Outro:
                PlaySound(Config.Sounds.OutGong);
                m_launcher.StopAiming();
                m_dangerIndicator.Active = false;
                m_gachaAnimation.CrossFade("sorry");
                break;
            case State.OutroCollapsingRow:
                foreach (var orb in m_board.GetRow(m_collapseRowIndex))
                {
                    orb.Fall(FindFallTarget(orb));
                    Freed?.Invoke(orb);
                }
                break;
            case State.OutroDone:
                m_endOSF.Play("Words");
                break;
            case State.Done:
                DispatchActivityComplete(false);
                break;
        }
    }

    private void Play()
    {
        m_board.ScrollBoard(Config.boardSpeed.GetValue(difficulty) * App.Clock.Delta);
        while (m_board.scrollAmount > 1)
        {
            m_board.RewindRow();
            PushBoardRow();
        }
        ShowDangerIndicator();
        if (m_state == State.Playing)
            DoInput();
        ProcessDetachedOrbs();
    }

    // ---- The player's part

    private void DoInput()
    {
        if (Stage.Input.WentDown(Key.SecondButton))
            Swap();
        if (m_launcher.idle && m_launchedOrbs.Count == 0)
        {
            if (m_pressWaits > 0)
            {
                m_pressWaits = 0;
                m_launcher.AimTowards(pointedAt);
            }
            // Nobody has moved a mouse yet where the pointer is at the very corner.
            else if (Stage.Input.Pointer != default)
                m_launcher.PointTowards(pointedAt);
        }
        if (!m_launcher.aiming)
            return;
        if (Stage.Input.PointerIsDown)
        {
            m_launcher.AimTowards(pointedAt);
            return;
        }
        PlaySound(Config.Sounds.BubbleGunShoot);
        m_launcher.StopAiming();
        m_launchedOrbs.Add(m_launcher.Launch());
        m_launcher.LoadOrb(SpawnShot());
        if (!m_gachaAnimation.IsPlaying("happy"))
            m_gachaAnimation.CrossFade("hand", HAND_FADE);
    }

    private void Swap()
    {
        if (m_state == State.Playing && m_launcher.idle)
            m_launcher.SwapOrbs();
    }

    // ---- What becomes of orbs

    private void PushBoardRow()
    {
        var row = new GachaPopOrb[m_board.GetRowSize(-1)];
        for (var i = 0; i < row.Length; i++)
            row[i] = SpawnHanging();
        PlaySound(Config.Sounds.OneRowDown);
        var pushedOff = m_board.PushRow(row);
        foreach (var orb in pushedOff)
            MakeOrbFall(orb);
        if (pushedOff.Length > 0)
            SetState(State.Outro);
        ShowLineIndicators(m_board.GetOccupiedRows());
    }

    private void ProcessDetachedOrbs()
    {
        for (var i = m_launchedOrbs.Count - 1; i >= 0; i--)
            if (m_launchedOrbs[i] is { idle: true } orb)
            {
                m_launchedOrbs.RemoveAt(i);
                if (m_board.AttachOrb(orb))
                    CheckCluster(orb);
                else
                    MakeOrbFall(orb);
                ShowLineIndicators(m_board.GetOccupiedRows());
                ShowDangerIndicator();
            }
        for (var i = m_disappearingOrbs.Count - 1; i >= 0; i--)
            if (m_disappearingOrbs[i] is { idle: true } orb)
            {
                orb.Object.Active = false;
                m_disappearingOrbs.RemoveAt(i);
            }
    }

    private void CheckCluster(GachaPopOrb orb)
    {
        var group = m_board.GetCluster(orb);
        var hasBomb = false;
        foreach (var bomb in group)
            if (bomb.Object.Name == GachaPopBoard.BOMB_NAME)
            {
                hasBomb = true;
                PlaySound(Config.Sounds.BombEffect);
                PlayEffect("BombEffect", bomb);
                Report($"{eventPrefix}-bomb-used", 1, isCumulative: true);
            }
        if (group.Count < Config.clusterSize && !hasBomb)
        {
            PlaySound(Config.Sounds.HitMismatch);
            PlayEffect("MissEffect", orb);
            return;
        }
        PlaySound(Config.Sounds.HitMatch);
        PlayEffect("HitEffect", orb);
        var size = group.Count;
        var color = group[0].Object.Name;
        foreach (var popped in group)
        {
            // One that is there twice counts twice, and pops once.
            if (!m_disappearingOrbs.Contains(popped))
            {
                m_disappearingOrbs.Add(popped);
                Freed?.Invoke(popped);
            }
            popped.Disappear();
            m_board.RemoveOrb(popped.x, popped.y);
        }
        var dropped = m_board.GetDisconnected();
        foreach (var loose in dropped)
        {
            MakeOrbFall(loose);
            m_board.RemoveOrb(loose.x, loose.y);
            Freed?.Invoke(loose);
        }
        Report($"{eventPrefix}-cluster-cleared-size", size);
        Report($"{eventPrefix}-cluster-cleared-highest", size, isRecord: true);
        Report($"{eventPrefix}-cluster-cleared-count", 1, isCumulative: true);
        Report($"{eventPrefix}-cluster-cleared-type-{color}", 1, isCumulative: true);
        Reward(orb, size + dropped.Count);
    }

    private void Reward(GachaPopOrb orb, int count)
    {
        var isClear = m_board.IsBoardClear();
        AddScore(Config.GetScore(count) + (isClear ? Config.bonusForClear : 0));
        var points = (int)score - m_shownScore;
        m_shownScore = (int)score;
        var isMuch = count >= Config.orbsForHappyAnimation;
        // A small bang may bring less than a whole one.
        if (points > 0)
            PlayEffect(isMuch || isClear ? "ManyPoints" : "Points", orb, "+" + points.ToString(CultureInfo.InvariantCulture));
        if (isMuch && m_state == State.Playing)
            m_gachaAnimation.CrossFade("happy");
        m_clearedForBomb += count;
        if (m_bombs != null && Config.itemsForBomb > 0 && m_clearedForBomb >= Config.itemsForBomb)
        {
            m_launcher.ReplaceOrb(SpawnBomb());
            m_clearedForBomb = 0;
        }
        if (!isClear)
            return;
        PlaySound(Config.Sounds.BoardClear);
        PlayEffect("ClearEffect", orb);
        for (var i = 0; i < Config.rowsAfterClear; i++)
            PushBoardRow();
    }

    private void MakeOrbFall(GachaPopOrb orb)
    {
        orb.Object.SetParent(m_front);
        orb.Fall(FindFallTarget(orb));
        m_disappearingOrbs.Add(orb);
    }

    private Vector3 FindFallTarget(GachaPopOrb orb) =>
        new(orb.Object.Position.X + Stage.Random.Range(-FALL_TARGET_X_VARIANCE, FALL_TARGET_X_VARIANCE), FALL_TARGET_Y, 0);

    private Pool<GachaPopOrb> MakePool(GachaPopOrb template)
    {
        var pool = new Pool<GachaPopOrb>(template, m_board.Object);
        pool.Fill(ORBS_OF_A_COLOR);
        return pool;
    }

    private static GachaPopOrb Take(Pool<GachaPopOrb> pool)
    {
        var orb = pool.Take();
        orb.Renew();
        return orb;
    }

    // ---- What is shown

    protected SceneObject PlayEffect(string name, GachaPopOrb orb, string? text = null) => m_effects.Play(name, m_effects.Object.FromWorld(orb.Object.Position), text);

    private void ShowLineIndicators(int count)
    {
        for (var i = 0; i < m_lineIndicators.Children.Count; i++)
            m_lineIndicators.Children[i].Active = i < count;
    }

    /// <summary>It beats faster the lower the orbs hang.</summary>
    private void ShowDangerIndicator()
    {
        var rows = m_board.GetOccupiedRows();
        var isInDanger = m_state == State.Playing && rows >= Config.warningRow;
        if (isInDanger && !m_dangerIndicator.Active)
            m_gachaAnimation.CrossFade("scared");
        m_dangerIndicator.Active = isInDanger;
        var nearness = (rows + m_board.scrollAmount - Config.warningRow) / (m_board.height - Config.warningRow);
        foreach (var tween in m_dangerIndicatorTweens)
            tween.Duration = float.Lerp(WARNING_OSF_DURATION_MAX, WARNING_OSF_DURATION_MIN, nearness);
    }

    private static void Report(string id, float value, bool isCumulative = false, bool isRecord = false) =>
        ActivityManager.instance?.m_eventsManager.ReportEvent(id, value, isCumulative, isRecord);
}

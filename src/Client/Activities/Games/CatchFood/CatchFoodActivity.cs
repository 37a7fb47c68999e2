using System.Globalization;
using System.Numerics;
using System.Xml.Linq;

namespace Nuvra.Activities.CatchFood;

/// <summary>A breeze goes through the palms, and fruit rains on the juice bar. The mixer is quick; the sloth who owns it is not.</summary>
public class CatchFoodActivity : ActivityBase
{
    public enum State
    {
        /// <summary>Waits for the start button.</summary>
        Inactive = 0,
        Playing = 1,

        /// <summary>The third strike: what is in the air comes down.</summary>
        Outro = 2,

        /// <summary>The mixer rolls back to the middle.</summary>
        OutroResetting = 3,
    }

    /// <summary>Each fruit in a row sounds a step higher than the one before it.</summary>
    private const float PITCH_STEP = 0.08f;

    /// <summary>Things of each kind that are made before the game begins.</summary>
    private const int READY = 2;

    [Bind("FallingItem")] private CatchFoodItem m_itemBlueprint = null!;
    [Bind("Player")] private CatchFoodPlayer m_player = null!;
    [Bind("Player/Look")] private Onlooker m_mixer = null!;
    [Bind("Camera")] private Camera m_camera = null!;
    [Bind("GoodItems")] private SceneObject m_goodVisuals = null!;
    [Bind("BadItems")] private SceneObject m_badVisuals = null!;
    [Bind("Effects")] private Moments m_effects = null!;
    [Bind("Bar")] private Onlooker m_bar = null!;
    [Bind("Place/Sloth")] private Onlooker m_sloth = null!;
    [Bind("CatchFoodScreen")] private CatchFoodScreen m_screen = null!;

    /// <summary>A finger that taps the lane of a fruit, until somebody has sent the mixer anywhere.</summary>
    [Bind("Hint")] private SceneObject m_hint = null!;
    private readonly List<CatchFoodItem> m_spawnedGoodItems = [];
    private readonly List<CatchFoodItem> m_spawnedBadItems = [];
    private Pool<CatchFoodItem>[] m_goodItems = [];
    private Pool<CatchFoodItem>[] m_badItems = [];
    private CatchFoodConfig m_config = null!;
    private CatchFoodDifficulty m_difficulty = null!;
    private CatchFoodLanes m_lanes = null!;

    /// <summary>Until the settings are read, nothing counts.</summary>
    private CatchFoodScore m_score = new(0, 0);
    private float m_timer;
    private bool m_hasMoved;
    private State m_state;

    public State state => m_state;
    public int strikeCount => m_score.strikeCount;
    public int comboLevel => m_score.comboLevel;
    public float comboProgress => m_score.comboProgress;
    public float sessionScore => m_score.sessionScore;
    public bool playing => m_state == State.Playing;

    protected override string reportName => "catchfood";

    protected override void Init(XDocument config)
    {
        activityName = "catchfood-activity";
        m_config = new CatchFoodConfig(config.Root!);
        m_difficulty = new CatchFoodDifficulty(config.Root!);
        m_lanes = new CatchFoodLanes(m_config, m_difficulty);
        m_score = new CatchFoodScore(m_config.itemsForCombo, m_config.scorePerItem);
        m_goodItems = MakeItems(m_goodVisuals);
        m_badItems = MakeItems(m_badVisuals);
        m_player.OnItemCollected += OnItemCollected;
        m_player.Init(m_config);
        Reset();
        m_menuManager!.SetScreen("CatchFoodScreen");
        DispatchLoadingComplete();
        PlayMusic(m_config.musicTrack);
    }

    protected override void Reset() => SetState(State.Inactive);

    public void StartGame()
    {
        if (m_state == State.Inactive)
            SetState(State.Playing);
    }

    /// <summary>There is no other end: what counts is the best game.</summary>
    public void Exit()
    {
        SetState(State.Inactive);
        DispatchActivityComplete(false);
    }

    private void SetState(State state)
    {
        m_timer = 0;
        m_state = state;
        m_hint.Active = false;
        switch (state)
        {
            case State.Inactive:
                m_score.Clear();
                RemoveAll(m_spawnedGoodItems);
                RemoveAll(m_spawnedBadItems);
                m_player.SetGlow(true);
                m_player.JumpTo(Place(m_lanes.Middle));
                break;
            case State.Playing:
                PlaySound(m_config.soundGameStart);
                m_score.Begin();
                m_lanes.Restart();
                m_player.SetGlow(false);
                break;
            case State.Outro:
                PlaySound(m_config.soundGameOver);
                m_sloth.React("Sorry", strong: true);
                m_screen.ShowEnd(m_score.sessionScore);
                break;
            case State.OutroResetting:
                PlaySound(m_config.soundEndComment);
                m_player.MoveTo(Place(m_lanes.Middle));
                break;
        }
    }

    protected override void OnFrameStep()
    {
        m_timer += App.Clock.Delta;
        switch (m_state)
        {
            case State.Playing:
                ReadMove();
                if (m_lanes.TrySpawn(m_timer, m_spawnedGoodItems.Count + m_spawnedBadItems.Count, Stage.Random, out var lane, out var bad))
                    Spawn(lane, bad);
                RemoveLanded();
                if (strikeCount >= CatchFoodScore.MAX_STRIKE_COUNT)
                    SetState(State.Outro);
                break;
            case State.Outro:
                RemoveLanded();
                if (m_spawnedGoodItems.Count + m_spawnedBadItems.Count == 0)
                    SetState(State.OutroResetting);
                break;
            case State.OutroResetting when !m_player.moving:
                SetState(State.Inactive);
                break;
        }
        m_player.SetJuice(comboProgress);
    }

    /// <summary>A tap on a lane, or an arrow key for the next one.</summary>
    private void ReadMove()
    {
        int lane;
        if (Stage.Interface.WorldWentDown)
            lane = m_lanes.Find(m_camera.ToWorld(Stage.Input.Pointer, 0).X);
        else if (Stage.Input.WentDown(Key.Left))
            lane = m_lanes.Find(m_player.Object.Position.X) - 1;
        else if (Stage.Input.WentDown(Key.Right))
            lane = m_lanes.Find(m_player.Object.Position.X) + 1;
        else
            return;
        m_hasMoved = true;
        m_hint.Active = false;
        PlaySound(m_config.soundPlayerMove);
        m_player.MoveTo(Place(m_lanes.Clamp(lane)));
    }

    private void Spawn(int lane, bool bad)
    {
        var kinds = bad ? m_badItems : m_goodItems;
        var item = kinds[Stage.Random.Range(0, kinds.Length)].Take();
        item.PlaceAt(new Vector3(m_lanes.GetCenter(lane), m_config.spawnHeight, 0));
        item.Fall(m_difficulty.itemDropSpeed.initial, m_config.minItemTorque, m_config.maxItemTorque);
        (bad ? m_spawnedBadItems : m_spawnedGoodItems).Add(item);
        if (m_hasMoved || bad || lane == m_lanes.Middle || m_hint.Active)
            return;
        m_hint.LocalPosition = Place(lane);
        m_hint.Active = true;
    }

    private void RemoveLanded()
    {
        if (RemoveLanded(m_spawnedGoodItems, "Splash") && playing)
        {
            m_score.BreakCombo();
            m_hint.Active = false;
        }
        RemoveLanded(m_spawnedBadItems, "Thud");
    }

    private bool RemoveLanded(List<CatchFoodItem> items, string effect)
    {
        var before = items.Count;
        for (var i = items.Count - 1; i >= 0; i--)
            if (items[i].Object.Position.Y <= m_config.despawnHeight)
            {
                Show(effect, items[i]);
                items[i].Object.Active = false;
                items.RemoveAt(i);
            }
        return items.Count < before;
    }

    private void OnItemCollected(CatchFoodItem item)
    {
        if (m_spawnedGoodItems.Remove(item))
        {
            if (playing)
                CatchGood(item);
        }
        else if (m_spawnedBadItems.Remove(item) && playing)
            CatchBad(item);
        item.Object.Active = false;
    }

    private void CatchGood(CatchFoodItem item)
    {
        var inARow = m_score.comboItems + 1;
        var rises = m_score.Catch();
        ActivityManager.instance?.m_eventsManager.ReportEvent("catchfood-item-combo", inARow, false, true);
        m_effects.Play("EffectGood", item.Object.Position, string.Create(CultureInfo.InvariantCulture, $"+{m_config.scorePerItem * (comboLevel + 1):0}"));
        PlaySound(m_config.soundGoodItem);
        PlaySound(m_config.soundCombo, 1 + Math.Min(inARow, m_config.itemsForCombo) * PITCH_STEP);
        m_mixer.React(rises ? "Shaking" : "Gulping", strong: rises);
        if (rises)
        {
            PlaySound(m_config.soundComboOSF);
            m_bar.React("Shaking", strong: true);
            m_sloth.React("Cheering");
        }
        if (sessionScore > score)
            SetScore(sessionScore);
        ActivityManager.instance?.m_eventsManager.ReportEvent("catchfood-item-type-good", 1, true, false);
    }

    private void CatchBad(CatchFoodItem item)
    {
        Show("EffectBad", item);
        PlaySound(m_config.soundBadItem);
        m_mixer.React("Spitting", strong: true);
        m_score.Strike();
    }

    /// <summary>What happens to a thing, with its own picture.</summary>
    private void Show(string effect, CatchFoodItem item) =>
        m_effects.Play(effect, item.Object.Position).Child("Thing")!.Require<SpriteWidget>().Name = item.Picture;

    private Vector3 Place(int lane) => new(m_lanes.GetCenter(lane), m_config.playerHeight, 0);

    /// <summary>One store for each picture.</summary>
    private Pool<CatchFoodItem>[] MakeItems(SceneObject visuals) => [.. visuals.Children.Select(visual =>
    {
        var original = m_itemBlueprint.Object.Copy(m_itemBlueprint.Object.Parent).Require<CatchFoodItem>();
        original.AttachVisual(visual);
        var pool = new Pool<CatchFoodItem>(original, m_bar.Object);
        pool.Fill(READY);
        return pool;
    })];

    private static void RemoveAll(List<CatchFoodItem> items)
    {
        foreach (var item in items)
            item.Object.Active = false;
        items.Clear();
    }
}

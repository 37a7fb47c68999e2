using System.Numerics;
using System.Xml.Linq;

namespace Nuvra.Activities.Stacking;

/// <summary>The toy city gets a skyscraper, one storey after the other, each with somebody in it.</summary>
public class StackingActivity : ActivityBase
{
    public enum State
    {
        Inactive = 0,
        Creating = 1,
        Moving = 2,
        Falling = 3,
        CameraMovement = 4,
        Outro = 5,
        Ended = 6,
    }

    private const float SWING = 3.15f;
    private const float LEAST_FALL = 0.5f;
    private const float OUTRO = 3;
    private const float OUTRO_HEIGHT = 13.8f;
    private const float OUTRO_SIZE = 20;

    /// <summary>Newer storeys lie behind older ones.</summary>
    private const int FIRST_ORDER = 100;

    /// <summary>As many perfect drops in a row are a party on all floors.</summary>
    private const int PARTY_MULTIPLIER = 4;

    /// <summary>Degrees from which on nobody breathes, and how loud the music is meanwhile.</summary>
    private const float LEANING = 1.6f;
    private const float HUSHED = 0.25f;

    [Bind("PlayerCamera")] private StackingCamera m_playerCamera = null!;
    [Bind("Effects")] private Moments m_effects = null!;
    [Bind("SpawnPoint")] private SceneObject m_spawnPoint = null!;
    [Bind("osf_start")] private SceneObject m_osfStart = null!;
    [Bind("osf_start")] private Label m_osfLabel = null!;
    [Bind("Blocks")] private SceneObject m_blockTypes = null!;
    [Bind("Tower")] private SceneObject m_tower = null!;
    [Bind("Tower")] private PhysicsRules m_physics = null!;
    [Bind("Crane")] private StackingCrane m_crane = null!;
    [Bind("Umbrella")] private StackingUmbrella m_umbrella = null!;

    private readonly List<StackingBlock> m_allBlocks = [];
    private StackingConfig m_config = null!;
    private StackingRules m_rules = null!;
    private Pool<StackingUmbrella> m_umbrellas = null!;
    private Vector3 m_cameraStartingPosition;
    private float m_startingSpawnPoint;
    private StackingBlock? m_currentBlock;
    private float m_blockSeed;
    private int m_lastOrder;
    private float m_acceleration;
    private bool m_unloaded = true;
    private float m_timer;

    public State state { get; private set; }
    public int Multiplier => m_rules.Multiplier;
    public float MultiplierTimeLeft => m_rules.TimeLeft(App.Clock.Time);
    public float MultuplierTotalTime => m_config.multiplierTime;

    /// <summary>The tower may fall.</summary>
    public bool IsLeaning { get; private set; }

    protected override string reportName => "devadstacking";

    protected override void Init(XDocument config)
    {
        activityName = "Stacking-activity";
        m_config = new StackingConfig(config.Root!);
        m_osfLabel.Text = HebrewInput.HebrewFix(m_config.text);
        m_umbrellas = new Pool<StackingUmbrella>(m_umbrella, m_tower);
        m_cameraStartingPosition = m_playerCamera.Object.Position;
        m_playerCamera.Init();
        m_startingSpawnPoint = m_spawnPoint.Position.Y;
        SetState(State.Inactive);
        m_menuManager!.SetScreen("StackingScreen", true);
        DispatchLoadingComplete();
    }

    protected override void Reset() => SetState(State.Inactive);

    public void Exit()
    {
        Unload();
        DispatchActivityComplete(false);
    }

    public void SpawnEffect(string name, Vector3 position, string? text = null)
    {
        if (m_effects.Object.Child(name) == null)
            App.Log.Warning($"[StackingActivity] Couldn't find effect: {name}");
        else
            m_effects.Play(name, position, text);
    }

    /// <summary>A storey falls, and whoever lives in it has an umbrella at hand.</summary>
    public void BailOut(StackingBlock block) => m_umbrellas.Take().Open(block.Tenant, block.Object.Position);

    public void OnBlockCollision(StackingBlock block, Impact impact)
    {
        if (state == State.Outro)
            PlaySound(m_config.collapseHit);
        else if (state == State.Falling && block == m_currentBlock && !block.collided)
            Land(block);
    }

    protected override void OnFrameStep()
    {
        if (m_unloaded)
            return;
        m_timer += App.Clock.Delta;
        m_rules.Step(App.Clock.Time);
        WatchTower();
        if (state is State.Moving or State.Falling or State.CameraMovement && IsLost())
        {
            SetState(State.Outro);
            return;
        }
        switch (state)
        {
            case State.Inactive:
                // The tap on "Again!" may still be in this frame's input.
                SetState(State.Creating);
                break;
            case State.Moving:
                m_currentBlock!.Object.Position = m_currentBlock.Object.Position with { X = Swing() };
                // A tap may be shorter than a frame.
                if (Stage.Input.PointerIsDown || Stage.Input.PointerWentDown || Stage.Input.IsDown(Key.Space) || Stage.Input.WentDown(Key.Space))
                    SetState(State.Falling);
                break;
            case State.Falling when m_timer >= LEAST_FALL && m_currentBlock!.collided:
                SetState(State.CameraMovement);
                break;
            case State.CameraMovement when m_playerCamera.IsStill:
                SetState(State.Creating);
                break;
            case State.Outro when m_timer >= OUTRO:
                SetState(State.Ended);
                break;
            case State.Ended when m_timer >= m_config.waitBeforeEnding:
                Exit();
                break;
        }
    }

    private void SetState(State next)
    {
        state = next;
        m_timer = 0;
        App.Log.Info($"[StackingActivity] state - {next}");
        switch (next)
        {
            case State.Inactive:
                Begin();
                break;
            case State.Creating:
                CreateBlock();
                SetState(State.Moving);
                break;
            case State.Falling:
                m_osfStart.Active = false;
                m_currentBlock!.Fall();
                m_crane.Release();
                break;
            case State.CameraMovement when m_playerCamera.Object.Position.Y - m_currentBlock!.Object.Position.Y < m_config.cameraLookPoint:
                m_playerCamera.MoveTo(m_currentBlock.Object.Position.Y + m_config.cameraLookPoint, immediate: false, slow: false);
                break;
            case State.Outro:
                Hush(false);
                m_crane.Worry();
                m_playerCamera.MoveTo(OUTRO_HEIGHT, immediate: false, slow: true);
                m_playerCamera.SizeTo(OUTRO_SIZE);
                break;
        }
    }

    private void Begin()
    {
        m_unloaded = false;
        m_physics.Gravity = new Vector3(0, -m_config.gravity, 0);
        m_physics.Enabled = true;
        m_rules = new StackingRules(m_config);
        m_acceleration = 0;
        m_lastOrder = FIRST_ORDER;
        SetScore(0);
        m_osfStart.Active = true;
        m_playerCamera.MoveTo(m_cameraStartingPosition.Y, immediate: true, slow: false);
        m_playerCamera.ResetSize();
        m_spawnPoint.Position = m_spawnPoint.Position with { Y = m_startingSpawnPoint };
        m_currentBlock = null;
        PlayMusic(m_config.musicTrack);
    }

    /// <summary>Clears the site, and bodies fall again as they do elsewhere.</summary>
    private void Unload()
    {
        if (m_unloaded)
            return;
        m_unloaded = true;
        Hush(false);
        foreach (var block in m_allBlocks)
            block.Object.Destroy();
        m_allBlocks.Clear();
        m_umbrellas.Clear();
        m_playerCamera.MoveTo(m_cameraStartingPosition.Y, immediate: true, slow: false);
        m_physics.Enabled = false;
    }

    private void CreateBlock()
    {
        m_blockSeed = Stage.Random.Range(MathF.PI / 2, MathF.PI * 3 / 2);
        if (m_currentBlock != null)
            m_acceleration += m_config.movementAcceleration;
        var data = m_currentBlock == null ? m_config.blocks[0] : m_rules.Draw(sum => Stage.Random.Range(0, sum));
        var type = m_blockTypes.Child(data.PrefabName) ?? throw new InvalidOperationException($"There is no storey called '{data.PrefabName}'");
        var made = type.Copy(m_tower);
        made.Position = new Vector3(Swing(), m_spawnPoint.Position.Y - m_config.blockHeight / 2, 0);
        m_currentBlock = made.Require<StackingBlock>();
        m_currentBlock.Init(this, m_lastOrder--);
        made.Active = true;
        m_allBlocks.Add(m_currentBlock);
        m_crane.Carry(made);
    }

    private float Swing() => MathF.Sin(m_blockSeed + m_timer * (m_config.movementSpeed + m_acceleration)) * SWING;

    /// <summary>Something has fallen far below the camera. While a storey swings, the one that landed last is watched.</summary>
    private bool IsLost()
    {
        var watched = state == State.Moving ? m_allBlocks.Count - 2 : m_allBlocks.Count - 1;
        return watched > 0 && m_allBlocks[watched].Object.Position.Y < m_playerCamera.Object.Position.Y - m_config.deathLine;
    }

    private void Land(StackingBlock block)
    {
        var place = block.Object.Position;
        float? aside = m_allBlocks.Count > 1 ? MathF.Abs(place.X - m_allBlocks[^2].Object.Position.X) : null;
        var isPerfect = m_rules.Land(aside, App.Clock.Time);
        SpawnEffect(isPerfect ? "Perfect" : "Normal", new Vector3(place.X, place.Y - m_config.blockHeight / 2, place.Z - 1), $"+{Multiplier}");
        PlaySound(isPerfect ? m_config.perfectDrop : m_config.normalDrop, isPerfect ? MathF.Pow(2, Math.Min(Multiplier - 2, 7) / 6f) : 1);
        if (isPerfect)
        {
            m_crane.Cheer();
            ReportEvent("stacking-perfect-stack-highest", 1, true, true);
            ReportEvent("stacking-perfect-stack-total", 1, true, false);
            var isParty = Multiplier >= PARTY_MULTIPLIER;
            for (var i = isParty ? 0 : m_allBlocks.Count - 1; i < m_allBlocks.Count; i++)
                m_allBlocks[i].Wave();
            if (isParty)
                SpawnEffect("Party", place);
        }
        AddScore(Multiplier);
        App.Log.Info($"Adding {Multiplier}");
        ReportEvent("stacking-stack-size", m_rules.Floor, false, true);
    }

    private static void ReportEvent(string id, int value, bool cumulative, bool keepHigher) => ActivityManager.instance?.m_eventsManager.ReportEvent(id, value, cumulative, keepHigher);

    // ---- A tower that leans

    /// <summary>Goes quiet when the tower leans, until it stands or falls.</summary>
    private void WatchTower()
    {
        var leans = false;
        for (var i = 0; i < m_allBlocks.Count && !leans; i++)
            leans = m_allBlocks[i].Tilt > LEANING;
        if (leans == IsLeaning)
            return;
        IsLeaning = leans;
        Hush(leans && state < State.Outro);
    }

    private static void Hush(bool quiet)
    {
        if (MusicManager.instance is { currentTrack: { } track } music)
            track.Volume = music.GetVolume() * (quiet ? HUSHED : 1);
    }
}

using System.Numerics;
using System.Xml.Linq;

namespace Nuvra.Activities.Flight;

/// <summary>A moth flies to the biggest lamp of all, on two bottles of lemonade.</summary>
public class SiderunnerActivity : FlightActivity
{
    public enum Powerup
    {
        None = 0,
        DoubleCoins = 1,
        Magnet = 2,
    }

    private const int BATCH = 4;
    private const int MOST_CHUNKS = 12;
    private const int MOST_BACKGROUNDS = 3;
    private const float REPORT_INTERVAL = 0.5f;

    /// <summary>Units before the moth at which the picture ends: nothing begins to move in it.</summary>
    private const float AHEAD = 19.5f;

    [Bind("Player")] private SiderunnerPlayer m_player = null!;
    [Bind("PlayerCamera")] private Camera m_camera = null!;
    [Bind("Floor")] private Collider m_floor = null!;
    [Bind("Ceiling")] private Collider m_ceiling = null!;
    [Bind("Effects")] private SiderunnerEffects m_effects = null!;
    [Bind("StartButton")] private SceneObject m_startButton = null!;
    [Bind("Backgrounds")] private SceneObject m_backgroundOriginals = null!;
    [Bind("Obstacles")] private SceneObject m_obstacleOriginals = null!;
    [Bind("Collectibles")] private SceneObject m_collectibleOriginals = null!;
    [Bind("ObstacleChunks")] private SceneObject m_obstacleChunks = null!;
    [Bind("CollectibleChunks")] private SceneObject m_collectibleChunks = null!;
    [Bind("SpecialChunks")] private SceneObject m_specialChunks = null!;

    private SiderunnerConfig m_config = new();
    private Dictionary<string, SceneObject> m_backgrounds = null!;
    private int m_currentBackground;
    private bool m_isObstacle;
    private int m_numObstaclesSpawned, m_numObstaclesToSpawn;
    private float m_currentObstacleInterval;
    private bool m_playingRise;
    private float m_runningTime, m_runningTimeSaveInterval;
    private Powerup m_currentPowerup;

    /// <summary>What chunks are filled with, by name.</summary>
    public static Dictionary<string, SceneObject> Obstacles { get; private set; } = null!;
    public static Dictionary<string, SceneObject> Collectibles { get; private set; } = null!;

    /// <summary>Seconds that are left, and that there were.</summary>
    public float CurrentPowerupTime { get; private set; }
    public float CurrentPowerupTimeMax { get; private set; }

    public float MagnetRange => m_config.magnetRange;
    public float MagnetForce => m_config.magnetForce;
    public override Vector3 PlayerPosition => m_player.Position;

    /// <summary>Where the second pair of backgrounds begins.</summary>
    public float SkyChange => m_startingBackgroundPosition.X + m_config.backgroundInterval * (m_config.lastbg1 - 0.5f);

    public Powerup CurrentPowerup
    {
        get => m_currentPowerup;
        set
        {
            m_currentPowerup = value;
            m_player.SetPowerup(value);
            PlayMusic(value == Powerup.None ? m_config.musicTrack : m_config.musicPowerupTrack);
        }
    }

    protected override string reportName => "devadsiderunner";
    protected override Vector3 way => Vector3.UnitX;

    protected override void Init(XDocument config)
    {
        activityName = "siderunner-activity";
        m_config = FlightConfig.Read<SiderunnerConfig>(config.Root!);
        Begin(m_config, m_effects);
        m_backgrounds = ByName(m_backgroundOriginals);
        Obstacles = ByName(m_obstacleOriginals);
        Collectibles = ByName(m_collectibleOriginals);
        m_player.OnItemCollected += OnItemCollected;
        m_player.OnObstacleHit += OnObstacleHit;
        m_player.OnColliderHit += OnColliderHit;
        var depth = m_player.Position.Z - m_camera.Object.Position.Z;
        m_camera.Object.Position += new Vector3(m_player.Position.X + AHEAD - m_camera.FromViewport(new Vector2(1, 0.5f), depth).X, 0, 0);
        m_player.Init(m_config, m_camera, m_ceiling.Object.Position.Y, m_floor.Object.Position.Y);
        m_menuManager!.SetScreen("SiderunnerScreen");
        DispatchLoadingComplete();
        PlayMusic(m_config.musicTrack);
        SetState(State.Inactive);
    }

    protected override void Cleanup()
    {
        m_player.OnItemCollected -= OnItemCollected;
        m_player.OnObstacleHit -= OnObstacleHit;
        m_player.OnColliderHit -= OnColliderHit;
    }

    // ---- The run

    protected override void OnEnter(State state)
    {
        switch (state)
        {
            case State.Inactive:
                Prepare();
                break;
            case State.Playing:
                m_startButton.Active = false;
                m_floor.Trigger = m_ceiling.Trigger = true;
                m_player.SetState(SiderunnerPlayer.State.Moving);
                break;
            case State.Outro:
                CurrentPowerup = Powerup.None;
                m_player.SetJet(false);
                m_floor.Trigger = m_ceiling.Trigger = false;
                m_player.SetState(SiderunnerPlayer.State.Released);
                break;
        }
    }

    protected override void OnStep()
    {
        if (m_state != State.Playing)
            return;
        var rises = Stage.Input.PointerIsDown || Stage.Input.PointerWentDown || Stage.Input.IsDown(Key.Space) || Stage.Input.WentDown(Key.Space);
        m_player.SetJet(rises);
        if (rises)
        {
            m_player.AddForce(true);
            if (!m_playingRise)
                PlaySound(m_config.soundRise);
            m_playingRise = true;
        }

        var before = MathF.Round(distance);
        distance = m_player.Position.X - m_startingPlayerPosition.X;
        if (MathF.Round(distance) != before)
            ReportDistance();

        if (m_currentPowerup != Powerup.None && (CurrentPowerupTime -= App.Clock.Delta) <= 0)
            CurrentPowerup = Powerup.None;
        if (PassesTrigger())
        {
            PlaceChunks(BATCH);
            if (m_spawnedObjects.Count > MOST_CHUNKS)
            {
                Trim(m_spawnedObjects, BATCH);
                for (var i = 0; i < BATCH; i++)
                    ReportEvent("activity-siderunner-obstacles-passed", 1, true, false);
            }
        }

        m_runningTime += App.Clock.Delta;
        m_runningTimeSaveInterval += App.Clock.Delta;
        if (m_runningTimeSaveInterval >= REPORT_INTERVAL)
        {
            m_runningTimeSaveInterval = 0;
            ReportEvent("activity-siderunner-runtime-highest", m_runningTime, false, true);
        }
    }

    protected override bool IsAtRest() => m_player.IsStill();

    protected override void OnExit() => ReportEvent("activity-siderunner-score-highest", score, false, true);

    private void ReportDistance() => ReportEvent("activity-siderunner-distance-highest", MathF.Round(distance), false, true);

    // ---- The way

    private void Prepare()
    {
        ClearWay();
        m_runningTime = 0;
        m_runningTimeSaveInterval = REPORT_INTERVAL;
        m_currentBackground = 1;
        m_backgroundSpawnTrigger = m_startingBackgroundPosition.X + m_config.backgroundInterval * 0.5f;
        PlaceBackground(m_config.bg1name);
        PlaceBackground(m_config.bg2name);

        m_currentObstacleInterval = m_config.obstacleInterval;
        m_nextObstacleSpawnPosition = m_startingPlayerPosition with { Y = 0 } + new Vector3(m_currentObstacleInterval, 0, 0);
        m_currentObstacleInterval += m_config.obstacleIntervalAcceleration;
        m_isObstacle = true;
        m_numObstaclesSpawned = 0;
        m_numObstaclesToSpawn = Draw(m_config.minObstacles, m_config.maxObstacles);
        PlaceChunks(BATCH);
        m_obstacleSpawnTrigger = m_spawnedObjects[^1].Position.X;
        PlaceChunks(BATCH);

        CurrentPowerup = Powerup.None;
        m_player.Position = m_startingPlayerPosition;
        m_player.SetState(SiderunnerPlayer.State.Idle);
        m_startButton.Active = true;
    }

    protected override void PlaceNextBackground()
    {
        var isFirst = Stage.Random.Range(0, 2) == 0;
        PlaceBackground(m_currentBackground <= m_config.lastbg1 ? isFirst ? m_config.bg1name : m_config.bg2name : isFirst ? m_config.bg3name : m_config.bg4name);
        if (m_spawnedBackgrounds.Count > MOST_BACKGROUNDS)
            Trim(m_spawnedBackgrounds, 1);
    }

    private void PlaceBackground(string name)
    {
        if (!m_backgrounds.TryGetValue(name, out var original))
            App.Log.Warning($"[SiderunnerActivity] Couldn't find background: {name}");
        PlaceBackground(original);
        m_currentBackground++;
    }

    private void PlaceChunks(int count)
    {
        for (var i = 0; i < count; i++)
        {
            var kind = m_specialChunks;
            if (Stage.Random.Range(0f, 1f) > m_config.specialChance)
            {
                if (m_numObstaclesSpawned >= m_numObstaclesToSpawn)
                    BeginSeries();
                kind = m_isObstacle ? m_obstacleChunks : m_collectibleChunks;
            }
            PlaceChunk(kind.Children[Stage.Random.Range(0, kind.Children.Count)], m_currentObstacleInterval);
            m_numObstaclesSpawned++;
            m_currentObstacleInterval += m_config.obstacleIntervalAcceleration;
        }
    }

    private void BeginSeries()
    {
        m_numObstaclesSpawned -= m_numObstaclesToSpawn;
        m_isObstacle = !m_isObstacle;
        m_numObstaclesToSpawn = m_isObstacle ? Draw(m_config.minObstacles, m_config.maxObstacles) : Draw(m_config.minCollectibles, m_config.maxCollectibles);
    }

    private int Draw(int least, int most) => Stage.Random.Range(least, most + 1);

    // ---- What the moth meets

    private void OnItemCollected(SiderunnerCollectible item)
    {
        var place = item.Object.Position;
        switch (item.type)
        {
            case SiderunnerCollectible.Type.Coin:
                SpawnEffect(Stage.Random.Range(0, 2) == 0 ? m_config.collect1FX : m_config.collect2FX, place);
                CollectCoin(m_config.scorePerCoin);
                break;
            case SiderunnerCollectible.Type.BigCoin:
                SpawnEffect(m_config.collectBigFX, place);
                CollectCoin(m_config.scorePerBigCoin);
                break;
            case SiderunnerCollectible.Type.DoubleCoins:
                CollectPowerup(Powerup.DoubleCoins, m_config.doubleCoinsTime);
                break;
            case SiderunnerCollectible.Type.Magnet:
                CollectPowerup(Powerup.Magnet, m_config.magnetTime);
                break;
        }
        item.Kill();
        ReportDistance();
    }

    private void CollectCoin(int worth)
    {
        PlaySound(m_config.soundOrb);
        AddScore(m_currentPowerup == Powerup.DoubleCoins ? worth * 2 : worth);
        ReportEvent("activity-siderunner-coin", 1, true, false);
    }

    private void CollectPowerup(Powerup powerup, float seconds)
    {
        PlaySound(m_config.soundPowerup);
        if (!playing)
            return;
        CurrentPowerup = powerup;
        CurrentPowerupTime = CurrentPowerupTimeMax = seconds;
    }

    private void OnObstacleHit(SiderunnerObstacle obstacle)
    {
        if (!playing)
            return;
        SpawnEffect(m_config.collisionFX, m_player.Position);
        PlaySound(m_config.soundDeath);
        SetState(State.Outro);
        m_player.Smack();
    }

    private void OnColliderHit(Vector3 point)
    {
        SpawnEffect(m_config.bounceFX, point);
        PlaySound(m_config.soundHit);
    }

    /// <summary>An obstacle comes near.</summary>
    public void obstacleEnteredScreen(SiderunnerObstacleSpawn.Type type) => PlaySound(type switch
    {
        SiderunnerObstacleSpawn.Type.Car => m_config.soundCar,
        SiderunnerObstacleSpawn.Type.Ufo => m_config.soundUfo,
        SiderunnerObstacleSpawn.Type.Octopus => m_config.soundOctopus,
        _ => "",
    });
}

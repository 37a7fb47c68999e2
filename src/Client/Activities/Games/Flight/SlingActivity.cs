using System.Globalization;
using System.Numerics;
using System.Xml.Linq;

namespace Nuvra.Activities.Flight;

/// <summary>
/// A goat slings itself from strap to strap to the front of a tram that pulls away. Forward is up here: the camera lies on its
/// side, and things fall to the left.
/// </summary>
public class SlingActivity : FlightActivity
{
    private const int BATCH = 3;
    private const int MOST_CHUNKS = 9;
    private const int MOST_BACKGROUNDS = 4;

    /// <summary>Who lies somewhere for so many seconds cannot go on.</summary>
    private const float PATIENCE = 2;
    private const float SLOW = 0.1f;

    /// <summary>Half of what one sees. A narrow window shows as much from side to side: the goat hangs there, and is pulled further.</summary>
    private const float HALF_HEIGHT = 2.8f;
    private const float HALF_WIDTH = 5;

    [Bind("Player")] private SlingPlayer m_player = null!;
    [Bind("PlayerCamera")] private Camera m_camera = null!;
    [Bind("Effects")] private SlingEffects m_effects = null!;
    [Bind("Backgrounds")] private SceneObject m_backgrounds = null!;
    [Bind("Obstacles")] private SceneObject m_obstacleOriginals = null!;
    [Bind("Collectibles")] private SceneObject m_collectibleOriginals = null!;
    [Bind("Pegs")] private SceneObject m_pegOriginals = null!;
    [Bind("ObstacleChunks")] private SceneObject m_obstacleChunks = null!;

    private SlingConfig m_config = new();
    private SceneObject m_startingPeg = null!;
    private float m_highestPlayerPosition;

    /// <summary>Seconds for which the goat has been lying.</summary>
    private float m_lying;

    /// <summary>What carriages are filled with, by name.</summary>
    public static Dictionary<string, SceneObject> Obstacles { get; private set; } = null!;
    public static Dictionary<string, SceneObject> Collectibles { get; private set; } = null!;
    public static Dictionary<string, SceneObject> Pegs { get; private set; } = null!;

    public bool LandscapeMode { get; private set; }
    public bool IsIpad => Stage.Size.X / Stage.Size.Y is > 1.33f and < 1.34f;
    public override Vector3 PlayerPosition => m_player.Position;

    protected override string reportName => "devadSling";
    protected override Vector3 way => Vector3.UnitY;

    protected override void Init(XDocument config)
    {
        activityName = "sling-activity";
        m_config = FlightConfig.Read<SlingConfig>(config.Root!);
        Begin(m_config, m_effects);
        m_startingPeg = m_player.hangObject!;
        Obstacles = ByName(m_obstacleOriginals);
        Collectibles = ByName(m_collectibleOriginals);
        Pegs = ByName(m_pegOriginals);
        m_player.OnItemCollected += OnItemCollected;
        m_player.OnObstacleHit += OnObstacleHit;
        m_player.OnColliderHit += OnColliderHit;
        m_player.Init(this, m_config, m_camera);
        m_menuManager!.SetScreen("SlingScreen");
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

    /// <summary>Lays the camera on its side.</summary>
    public void SetLandscapeMode()
    {
        LandscapeMode = true;
        m_camera.Object.LocalEuler = new Vector3(0, 0, 90);
    }

    /// <summary>Seconds for which a strap holds until it flickers: fewer the further one comes.</summary>
    public float GetTimeToBlink() => Math.Max(0, m_config.startingTimeToBlink - m_config.timeToBlinkInterval * PlayerPosition.Y);

    protected override void ReportAnalyticsActivityComplete(bool aborted)
    {
        var end = DescribeEnd(aborted);
        end["activityDistance"] = distance.ToString(CultureInfo.InvariantCulture);
        Report($"{reportName}_activity_end", end);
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
                PlaySound(m_config.soundGameStart);
                break;
            case State.Outro:
                PlaySound(m_config.soundGameOver);
                m_player.SetState(SlingPlayer.State.Dead);
                break;
        }
    }

    protected override void OnStep()
    {
        m_camera.HalfHeight = Math.Max(HALF_HEIGHT, HALF_WIDTH * Stage.Size.Y / Stage.Size.X);
        if (m_state == State.Inactive)
            SetState(State.Playing);
        else if (m_state == State.Playing)
            Play();
    }

    private void Play()
    {
        var height = PlayerPosition.Y;
        if (m_player.IsFlying)
            m_highestPlayerPosition = Math.Max(m_highestPlayerPosition, height);
        distance = m_highestPlayerPosition - m_startingPlayerPosition.Y;
        if (PassesTrigger())
        {
            PlaceChunks();
            if (m_spawnedObjects.Count > MOST_CHUNKS)
                Trim(m_spawnedObjects, BATCH);
        }
        m_lying = m_player is { IsFlying: true, Speed: < SLOW } ? m_lying + App.Clock.Delta : 0;
        // Whoever was saved by a strap further down may throw itself up again.
        if (m_player.IsFalling && height <= m_highestPlayerPosition - m_config.deathDistance || m_lying >= PATIENCE)
            SetState(State.Outro);
    }

    protected override bool IsAtRest() => !m_player.IsVisible;

    // ---- The way

    private void Prepare()
    {
        ClearWay();
        m_player.Position = m_startingPlayerPosition;
        m_player.hangObject = m_startingPeg;
        m_backgroundSpawnTrigger = m_startingBackgroundPosition.Y + 2 * m_config.backgroundInterval;
        for (var i = 0; i < 3; i++)
            PlaceRandomBackground();
        m_nextObstacleSpawnPosition = new Vector3(0, m_config.obstacleStartingPoint + m_config.obstacleInterval * 0.5f, 0);
        PlaceChunks();
        m_obstacleSpawnTrigger = m_spawnedObjects[^1].Position.Y;
        PlaceChunks();
        m_highestPlayerPosition = PlayerPosition.Y;
        m_lying = 0;
        m_player.SetState(SlingPlayer.State.Init);
    }

    protected override void PlaceNextBackground()
    {
        PlaceRandomBackground();
        if (m_spawnedBackgrounds.Count > MOST_BACKGROUNDS)
            Trim(m_spawnedBackgrounds, 1);
    }

    private void PlaceRandomBackground()
    {
        var index = Stage.Random.Range(0, m_backgrounds.Children.Count);
        var original = index < m_backgrounds.Children.Count ? m_backgrounds.Children[index] : null;
        if (original == null)
            App.Log.Warning($"[SlingActivity] Couldn't find background: {index}");
        PlaceBackground(original);
    }

    private void PlaceChunks()
    {
        for (var i = 0; i < BATCH; i++)
            PlaceChunk(m_obstacleChunks.Children[Stage.Random.Range(0, m_obstacleChunks.Children.Count)], m_config.obstacleInterval);
    }

    // ---- What the goat meets

    private void OnItemCollected(SlingCollectible item)
    {
        AddScore(m_config.scorePerCoin);
        item.Object.Destroy();
        PlaySound(m_config.soundCoin);
        ReportEvent("sling-velk-coin-collected", 1, true, false);
    }

    /// <param name="point">Zero if it is not known.</param>
    private void OnObstacleHit(SlingObstacle obstacle, Vector3 point)
    {
        if (!playing || !m_player.IsFlying || !obstacle.deadly)
            return;
        if (point != Vector3.Zero)
            ShowHit(m_config.collisionFX, point);
        SetState(State.Outro);
    }

    private void OnColliderHit(Vector3 point)
    {
        PlaySound(m_config.soundBounce);
        ShowHit(m_config.bounceFX, point);
    }

    /// <summary>It flies towards the goat.</summary>
    private void ShowHit(string name, Vector3 point)
    {
        if (SpawnEffect(name, point) is { } shown && PlayerPosition - point is var toGoat)
            shown.LocalEuler = new Vector3(0, 0, MathF.Atan2(-toGoat.X, toGoat.Y) / Poses.DegreesToRadians);
    }
}

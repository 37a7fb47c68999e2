using System.Globalization;
using System.Numerics;
using Nuvra.Activities.Pellmarsh;
using Pellmarsh.Types;

namespace Pellmarsh;

/// <summary>
/// Lays lanes before the camera, one after another along x, and counts points and lives. Lanes, and all that is on them,
/// hang beside it; places are counted from there.
/// </summary>
public class QPXGameController : ArcadeController
{
    private const int LIVES = 3;
    private const float CAMERA_SPEED = 3;
    private const float DEATH_LINE_PULL = 0.5f;

    /// <summary>The number on the screen hops whenever so many points are full.</summary>
    private const int ROUND_SCORE = 100;

    [Bind("../StartSection")] private SceneObject m_startSection = null!;
    private PellmarshActivity? m_activity;
    private List<Lane>? m_lanesList;
    private List<SceneObject> m_objectDropList = [];
    private QPXPlayer? m_player;
    private QPXPlayer? m_respawn;
    private int m_currentDrop = -1;
    private int m_increaseCount;
    private int m_lanesCreated;
    private float m_nextLanePosition = 1;
    private float m_deathLineTargetPosX;

    /// <summary>As it is at the beginning of each play.</summary>
    private float m_firstDeathLineSpeed;

    [Field] public List<SceneObject> playerObjects { get; set; } = [];
    [Field] public int currentPlayer { get; set; }
    [Field] public int lives { get; set; } = 1;

    /// <summary>It hangs two steps below the panel that goes with the end of a play.</summary>
    [Field] public Label? livesText { get; set; }
    [Field] public float respawnTime { get; set; } = 1.2f;

    /// <summary>Whoever lost a life moves on as this for a while, and nothing touches it.</summary>
    [Field] public SceneObject? respawnObject { get; set; }
    [Field] public SceneObject cameraObject { get; set; } = null!;
    [Field] public SceneObject? moveButtonsObject { get; set; }
    [Field] public bool swipeControls { get; set; }

    /// <summary>Pixels on each axis.</summary>
    [Field] public float swipeDistance { get; set; } = 10;
    [Field] public float swipeTimeout { get; set; } = 1;
    [Field] public List<Powerup> powerups { get; set; } = [];
    [Field] public bool stopPowerupsOnDeath { get; set; }
    [Field] public List<Lane> lanes { get; set; } = [];

    /// <summary>The last lane of all. Without one the way never ends.</summary>
    [Field] public SceneObject? victoryLane { get; set; }
    [Field] public int lanesToVictory { get; set; }
    [Field] public List<ObjectDrop> objectDrops { get; set; } = [];
    [Field] public bool dropInSequence { get; set; } = true;
    [Field] public int objectDropOffset { get; set; } = 4;

    /// <summary>Lanes at the beginning, and how far ahead of the camera they reach.</summary>
    [Field] public int precreateLanes { get; set; } = 20;
    [Field] public Label? scoreText { get; set; }
    [Field] public int scoreMultiplier { get; set; } = 1;

    /// <summary>After so many points the death line gets faster.</summary>
    [Field] public int levelUpEveryCoins { get; set; } = 5;

    /// <summary>Follows the camera, and goes on when that stands still. What it does to whoever it meets is up to its own <see cref="QPXBlock"/>.</summary>
    [Field] public SceneObject? deathLineObject { get; set; }
    [Field] public float deathLineSpeed { get; set; } = 1;
    [Field] public float deathLineSpeedIncrease { get; set; } = 1;
    [Field] public float deathLineSpeedMax { get; set; } = 1.5f;

    /// <summary>Seconds in which one still sees what happened to the last life.</summary>
    [Field] public float endDelay { get; set; }
    [Field] public string soundLevelUp { get; set; } = "";
    [Field] public string soundGameOver { get; set; } = "";

    public int score { get; private set; }
    public bool isGameOver { get; private set; }

    /// <summary>Lanes of this play so far.</summary>
    public int lanesCreated => m_lanesCreated;

    protected override IEnumerable<ArcadePowerup> AllPowerups => powerups;

    private SceneObject Road => Object.Parent!;

    private bool CanLay => victoryLane == null || lanesToVictory >= 1 && m_lanesCreated <= lanesToVictory;

    protected override void OnCreated()
    {
        m_firstDeathLineSpeed = deathLineSpeed;
        m_respawn = respawnObject?.Get<QPXPlayer>();
        foreach (var powerup in powerups)
            powerup.durationMax = powerup.duration;
    }

    // ---- A play

    public void Init(PellmarshActivity activity)
    {
        m_activity = activity;
        isGameOver = false;
        ChangeScore(0);
        ChangeLives(0);
        m_lanesList = Weigh(lanes, static lane => lane.laneChance);
        m_objectDropList = [.. Weigh(objectDrops, static drop => drop.dropChance).Select(static drop => drop.droppedObject)];
        SetPlayer(currentPlayer);
        for (var i = 0; i < precreateLanes && m_lanesList.Count > 0 && CanLay; i++)
            CreateLane();
        ResetPowerups();
        if (moveButtonsObject != null)
            moveButtonsObject.Active = !swipeControls;
        if (victoryLane != null && lanesToVictory <= 0)
            App.Log.Warning("If you want the victory lane to appear you must set the number of lanes to victory higher than 0");
        else if (victoryLane == null && lanesToVictory > 0)
            App.Log.Warning("You must assign a victory lane which will appear after you passed the number of lanes to victory");
        ShowLives(true);
        if (deathLineObject != null)
            deathLineObject.LocalPosition = m_startSection.LocalPosition;
        m_deathLineTargetPosX = m_startSection.LocalPosition.X;
    }

    public void EndGame(float delay) => GameOver(delay);

    public void GameOver(float delay) => Run(EndPlay(delay));

    private IEnumerator<Wait> EndPlay(float delay)
    {
        EndPowerups();
        if (delay > 0)
            yield return Wait.Seconds(delay);
        isGameOver = true;
        ActivityBase.PlaySound(soundGameOver);
        ShowLives(false);
        Clear();
    }

    /// <summary>Nothing of the last play is left, and nothing of it runs on.</summary>
    public void Restart()
    {
        StopCoroutines();
        EndPowerups();
        Clear();
        isGameOver = false;
    }

    private void Clear()
    {
        m_lanesList = null;
        // Whoever rides hangs on what goes now.
        foreach (var player in playerObjects.Append(respawnObject).OfType<SceneObject>())
        {
            player.SetParent(Road);
            player.Get<QPXPlayer>()!.GoBack(m_startSection.LocalPosition);
        }
        if (respawnObject != null)
            respawnObject.Active = false;
        foreach (var thing in Stage.Lookup.All<QPXRemoveAfterDistance>().ToArray())
            thing.Object.Destroy();
        foreach (var effect in Stage.Lookup.All<QPXRemoveAfter>().ToArray())
            effect.Object.Destroy();
        cameraObject.LocalPosition = m_startSection.LocalPosition;
        ResetDeathLine();
        deathLineSpeed = m_firstDeathLineSpeed;
        (m_lanesCreated, lives, score, m_increaseCount, scoreMultiplier, m_currentDrop, m_nextLanePosition) = (0, LIVES, 0, 0, 1, -1, 1);
        m_swipe = default;
    }

    // ---- Lanes

    public void CreateLane()
    {
        if (victoryLane != null && lanesToVictory >= 1 && m_lanesCreated >= lanesToVictory)
        {
            Lay(victoryLane, m_nextLanePosition, 0);
            m_lanesCreated++;
            return;
        }
        if (m_lanesList is not { Count: > 0 })
            return;
        var lane = m_lanesList[Stage.Random.Range(0, m_lanesList.Count)];
        Lay(lane.laneObject, m_nextLanePosition, 0);
        if (Stage.Random.Range(0f, 1f) < lane.itemChance && m_objectDropList.Count > 0)
        {
            m_currentDrop = dropInSequence ? (m_currentDrop + 1) % m_objectDropList.Count : Stage.Random.Range(0, m_objectDropList.Count);
            Lay(m_objectDropList[m_currentDrop], m_nextLanePosition, Stage.Random.Range(-objectDropOffset, objectDropOffset));
        }
        m_nextLanePosition += lane.laneWidth;
        m_lanesCreated++;
    }

    private void Lay(SceneObject original, float x, float z) => original.Copy(Road, Road.ToWorld(new Vector3(x, 0, z)), Road.Rotation).Active = true;

    protected override void OnFrameStep()
    {
        if (isGameOver)
            return;
        if (swipeControls)
            ReadSwipe();
        if (m_lanesList is { Count: > 0 } && m_nextLanePosition - cameraObject.LocalPosition.X < precreateLanes && CanLay)
            CreateLane();
        FollowPlayer();
        MoveDeathLine();
    }

    private void FollowPlayer()
    {
        if ((m_player is { Running: true } ? m_player : m_respawn is { Running: true } ? m_respawn : null) is not { } followed)
            return;
        var (place, goal) = (cameraObject.LocalPosition, followed.Place);
        var part = Math.Min(1, Stage.Clock.Delta * CAMERA_SPEED);
        cameraObject.LocalPosition = new Vector3(float.Lerp(place.X, goal.X, part), 0, float.Lerp(place.Z, goal.Z, part));
    }

    private void MoveDeathLine()
    {
        if (deathLineObject == null)
            return;
        m_deathLineTargetPosX = Math.Max(m_deathLineTargetPosX, cameraObject.LocalPosition.X) + deathLineSpeed * Stage.Clock.Delta;
        var place = deathLineObject.LocalPosition;
        deathLineObject.LocalPosition = place with { X = float.Lerp(place.X, m_deathLineTargetPosX, Stage.Clock.Delta * DEATH_LINE_PULL) };
    }

    /// <summary>It falls back to the camera.</summary>
    public void ResetDeathLine() => m_deathLineTargetPosX = m_startSection.LocalPosition.X;

    // ---- Whoever moves

    public void MovePlayer(string direction)
    {
        if (m_player is { Running: true })
            m_player.Move(direction);
        else if (m_respawn is { Running: true })
            m_respawn.Move(direction);
    }

    public void SetPlayer(int index)
    {
        if (respawnObject != null)
            respawnObject.Active = false;
        for (var i = 0; i < playerObjects.Count; i++)
            playerObjects[i].Active = i == index;
        m_player = playerObjects.ElementAtOrDefault(index)?.Get<QPXPlayer>();
    }

    public void SetPlayerSpeed(float value) => (m_player is { Running: true } ? m_player : m_respawn)?.SetPlayerSpeed(value);

    /// <summary>Scenes may name it; the game has one speed.</summary>
    public void SetGameSpeed(float value) => _ = value;

    private (Vector2 Start, float Left) m_swipe;

    private void ReadSwipe()
    {
        m_swipe.Left -= Stage.Clock.Delta;
        if (Stage.Input.PointerWentDown)
            m_swipe = (Stage.Input.Pointer, swipeTimeout);
        if (Stage.Input.PointerWentUp && m_swipe.Left > 0 && Classify(Stage.Input.Pointer - m_swipe.Start, swipeDistance) is { } direction)
            MovePlayer(direction);
    }

    /// <summary>Lanes lie askew in the picture, so swipes are diagonal, too.</summary>
    /// <param name="way">In pixels, upwards.</param>
    /// <param name="least">Shorter ones on either axis are none.</param>
    public static string? Classify(Vector2 way, float least) => (way.X > least ? 1 : way.X < -least ? -1 : 0, way.Y > least ? 1 : way.Y < -least ? -1 : 0) switch
    {
        (-1, 1) => "left",
        (1, -1) => "right",
        (1, 1) => "forward",
        (-1, -1) => "backward",
        _ => null,
    };

    // ---- Points and lives

    public void ChangeScore(int value)
    {
        var before = score;
        score += value * scoreMultiplier;
        Write(scoreText, score);
        if (score / ROUND_SCORE > before / ROUND_SCORE)
            scoreText?.Object.Get<TweenScale>()?.Replay();
        m_increaseCount += value;
        if (m_increaseCount < levelUpEveryCoins)
            return;
        m_increaseCount -= levelUpEveryCoins;
        LevelUp();
    }

    public void SetScoreMultiplier(int value) => scoreMultiplier = value;

    public void LevelUp()
    {
        if (deathLineSpeed + deathLineSpeedIncrease < deathLineSpeedMax)
            deathLineSpeed += deathLineSpeedIncrease;
        ActivityBase.PlaySound(soundLevelUp);
    }

    public void ChangeLives(int value) => Run(Live(value));

    private IEnumerator<Wait> Live(int value)
    {
        lives += value;
        Write(livesText, lives);
        if (lives <= 0)
        {
            if (endDelay > 0)
                yield return Wait.Seconds(endDelay);
            m_activity?.Abort();
            yield break;
        }
        if (value >= 0 || m_player == null)
            yield break;
        if (stopPowerupsOnDeath)
            EndPowerups();
        if (m_respawn != null)
        {
            m_respawn.Object.LocalPosition = QPXPlayer.ToCell(m_player.Place);
            m_respawn.Object.Rotation = m_player.Object.Rotation;
            m_respawn.Spawn();
        }
        yield return Wait.Seconds(respawnTime);
        // Its umbrella carries it on until there is firm and quiet ground below.
        while (m_respawn is { Running: true } && (m_respawn.isMoving || !IsQuiet(m_respawn.Place)))
        {
            if (!m_respawn.isMoving)
                m_respawn.Move("forward");
            yield return Wait.NextFrame;
        }
        if (m_player.Object.Active)
            yield break;
        if (m_respawn != null)
        {
            m_player.Object.LocalPosition = m_respawn.Place;
            m_player.Object.Rotation = m_respawn.Object.Rotation;
            m_respawn.Object.Active = false;
        }
        m_player.Spawn();
    }

    private bool IsQuiet(Vector3 place)
    {
        foreach (var lane in Road.Children)
            if (MathF.Abs(lane.LocalPosition.X - place.X) < 0.5f && lane.Get<QPXRemoveAfterDistance>() != null)
            {
                if (lane.Get<QPXLane>() != null)
                    return false;
                foreach (var part in lane.Children)
                    if (part.Get<QPXBlock>() != null && MathF.Abs(part.LocalPosition.Z - place.Z) < 0.5f)
                        return false;
            }
        return true;
    }

    private void ShowLives(bool show)
    {
        if (livesText?.Object.Parent?.Parent is { } panel)
            panel.Active = show;
    }

    private static void Write(Label? label, int number)
    {
        if (label != null)
            label.Text = number.ToString(CultureInfo.InvariantCulture);
    }
}

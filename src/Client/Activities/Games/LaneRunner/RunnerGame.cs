using System.Numerics;

namespace Nuvra.Activities.LaneRunner;

/// <summary>A run: how far and how fast, what lies on the street, and what each touch means.</summary>
public class RunnerGame : StateComponent<RunnerGame.State>, IRunnerStreet
{
    public enum State
    {
        Stopped = 0,

        /// <summary>Waits for the first key or touch.</summary>
        Idle = 1,
        Run = 2,
        Creating = 4,
    }

    private const int MOVEMENT_QUEUE_SIZE_LIMIT = 3;
    private const float POWERUP_HEIGHT = 0.5f;

    /// <summary>Each coin sounds higher than the one before, until enough are together.</summary>
    private const float PITCH_STEP = 0.05f;

    /// <summary>Street that stays behind the camera, which still turns round when the run begins.</summary>
    private const float LOOK_BACK = 20;

    /// <summary>Where the sparks of something collected fly: they must not stay behind at once.</summary>
    private static readonly Vector3 SPARKS_AHEAD = new(0, 0, 2);

    [Bind("Level/Player")] private RunnerPlayer m_player = null!;
    [Bind("Obstacles")] private SceneObject m_obstaclesParent = null!;
    [Bind("Coins")] private SceneObject m_coinsParent = null!;
    [Bind("Powerups")] private SceneObject m_powerupsParent = null!;
    [Bind("Background")] private RunnerBackgroundManager m_backgroundManager = null!;
    [Bind("GameCamera")] private RunnerCameraController m_camera = null!;
    [Bind("InputManager")] private RunnerInputManager m_inputManager = null!;

    private readonly RunnerPool<ObstacleType, RunnerObstacle> m_obstacles = new(static obstacle => obstacle.Type);
    private readonly RunnerPool<CoinType, RunnerCoin> m_coins = new(static coin => coin.Type);
    private readonly RunnerPool<Powerup, RunnerPowerup> m_powerupThings = new(static powerup => powerup.Type);
    private readonly Queue<InputAction> m_movementQueue = [];
    private readonly int[] m_obstacleTypesPassed = new int[Enum.GetValues<ObstacleType>().Length];
    private string[] m_obstacleEvents = [];
    private string m_coinsEvent = "", m_scoreEvent = "", m_timeEvent = "";
    private RunnerActivity m_activity = null!;
    private RunnerTrack m_track = null!;
    private float m_time, m_distanceScoreIntervalCounter, m_lifeIntervalCounter, m_lifeDrainRate;
    private int m_intervalCoinsCounter, m_diamondsSinceLastFeedback;

    /// <summary>The warning sounds, or will as soon as its file is there.</summary>
    private bool m_isWarning;

    public RunnerParameters Params { get; private set; } = new();
    public RunnerProgression Progression { get; } = new();
    public RunnerGamePowerups PowerUps { get; private set; } = new(new(), new());

    /// <summary>Units a frame, with what power-ups add.</summary>
    public float PlayerSpeed => m_player.Speed;

    public void Init(RunnerActivity activity, RunnerParameters parameters)
    {
        (m_activity, Params) = (activity, parameters);
        (m_coinsEvent, m_scoreEvent, m_timeEvent) = ($"{activity.id}-coins", $"{activity.id}-score", $"{activity.id}-time");
        m_obstacleEvents = Array.ConvertAll(Enum.GetValues<ObstacleType>(), type => $"{activity.id}-obstacles-{type}");
        PowerUps = new RunnerGamePowerups(parameters, Progression);
        m_track = new RunnerTrack(parameters, Stage.Random, this);
        m_player.Init(parameters, Progression, PowerUps);
        m_player.PlayerCollision += OnPlayerCollision;
        m_player.OnPlayerDeathSequenceComplete = activity.Death;
        m_inputManager.GestureEvent += OnGestureEvent;
        m_obstacles.Fill(Object.GetAll<RunnerObstacle>(withInactive: true), m_obstaclesParent, type => type switch
        {
            ObstacleType.Jumpable => parameters.ShortObstaclePoolSize, ObstacleType.NonJumpable => parameters.TallObstaclePoolSize, _ => parameters.ThreeLaneObstaclePoolSize,
        });
        m_coins.Fill(Object.GetAll<RunnerCoin>(withInactive: true), m_coinsParent, _ => parameters.CoinPoolSize);
        m_powerupThings.Fill(Object.GetAll<RunnerPowerup>(withInactive: true), m_powerupsParent, _ => parameters.PowerupPoolSize);
        m_backgroundManager.Fill(Object.GetAll<RunnerBackgroundTile>(withInactive: true), parameters);
        MusicManager.instance?.Play(parameters.sounds.Music, -1);
        Restart();
    }

    /// <summary>A new street lies there in the next frame: until then another screen may give the figure back.</summary>
    public void Restart()
    {
        Progression.Reset();
        SetState(State.Creating);
    }

    /// <summary>The run is over, and its score stands.</summary>
    public void EndGame()
    {
        StopWarning();
        m_activity.SetScore(Progression.Score);
        SetState(State.Stopped);
    }

    protected override void OnEnter(State state)
    {
        m_inputManager.IsEnabled = state is State.Idle or State.Run;
        if (state == State.Run)
        {
            m_camera.SetIngame();
            Progression.Speed = m_track.Speed;
            m_player.SetState(RunnerPlayer.State.Turn);
        }
        else
            Progression.Speed = 0;
        if (state == State.Stopped)
            m_camera.SetOutro();
    }

    protected override void OnStep()
    {
        if (m_state == State.Creating)
        {
            // The tap on "Again!" may still be in this frame's input.
            GenerateLevel();
            return;
        }
        if (m_state == State.Run)
            Advance();
        PollInput();
    }

    private void GenerateLevel()
    {
        PowerUps.State = Powerup.Normal;
        m_distanceScoreIntervalCounter = m_lifeIntervalCounter = m_intervalCoinsCounter = 0;
        m_lifeDrainRate = Params.InitialLifeDrainRate;
        m_movementQueue.Clear();
        m_obstacles.TakeBackAll();
        m_coins.TakeBackAll();
        m_powerupThings.TakeBackAll();
        m_backgroundManager.GenerateBackground();
        m_track.Restart();
        for (var distance = (int)Params.ObjectStartDistance; distance < Params.LookaheadTiles; distance++)
            m_track.GenerateTileAtDistance(distance);
        m_player.PutAtStart();
        m_camera.SetTarget(m_player.Object);
        m_camera.SetIntro();
        SetState(State.Idle);
    }

    // ---- What the player does

    private void PollInput()
    {
        if (m_state == State.Idle && (Stage.Input.AnyKeyWentDown || Stage.Input.PointerWentDown))
            SetState(State.Run);
        if (m_state is State.Idle or State.Run && m_player.running && m_movementQueue.TryDequeue(out var action))
            OnGestureEvent(action);
    }

    /// <summary>What is not possible at once waits for its time.</summary>
    private void OnGestureEvent(InputAction direction)
    {
        if (m_movementQueue.Count == MOVEMENT_QUEUE_SIZE_LIMIT)
            m_movementQueue.Clear();
        var isStep = direction is InputAction.LEFT or InputAction.RIGHT;
        if (isStep ? m_player.strafing || m_player.sliding : !m_player.running)
            m_movementQueue.Enqueue(direction);
        else if (direction == InputAction.UP)
            m_player.Jump();
        else if (direction == InputAction.DOWN)
            m_player.Slide();
        else if (direction == InputAction.LEFT)
            m_player.MoveLeft();
        else if (direction == InputAction.RIGHT)
            m_player.MoveRight();
    }

    // ---- Each frame of a run

    private void Advance()
    {
        Progression.Distance += PlayerSpeed;
        m_distanceScoreIntervalCounter += PlayerSpeed;
        m_time += App.Clock.Delta;
        if (Params.gameType == GameType.Survival && !Drain())
            return;
        TakeBackPassed(m_camera.Distance);
        foreach (var obstacle in m_obstacles.Placed)
            obstacle.AnimateNear(Progression.Distance, Progression.Speed / Params.MaximumLogicalSpeed);
        if (m_distanceScoreIntervalCounter >= 1)
            CompleteTile();
        m_backgroundManager.ManageBackgroundTiles(m_camera.Distance - LOOK_BACK);
        PowerUps.OnUpdate(App.Clock.Delta);
    }

    /// <returns>False when nothing is left.</returns>
    private bool Drain()
    {
        m_lifeIntervalCounter += PlayerSpeed;
        if (m_lifeIntervalCounter >= Params.LifeDecreaseDistanceInterval)
        {
            m_lifeIntervalCounter = 0;
            m_lifeDrainRate += Params.LifeDrainDecreaseStep;
        }
        Progression.Life -= m_lifeDrainRate;
        if (Progression.Life > Params.SurvivalWarningThreshold)
            StopWarning();
        else if (SoundEffectManager.Instance is { } sounds && !sounds.isSoundPlaying(Params.sounds.Warning))
        {
            m_isWarning = true;
            sounds.Play(Params.sounds.Warning, default, null, true, 0.2f, 1);
        }
        if (Progression.Life > 0)
            return true;
        m_player.Die(true);
        EndGame();
        return false;
    }

    private void StopWarning()
    {
        if (m_isWarning && SoundEffectManager.Instance?.StopSound(Params.sounds.Warning) == true)
            m_isWarning = false;
    }

    private void TakeBackPassed(float distance)
    {
        for (var i = m_obstacles.Placed.Count - 1; i >= 0; i--)
            if (m_obstacles.Placed[i] is var obstacle && obstacle.Object.LocalPosition.Z + obstacle.Length < distance)
            {
                m_obstacles.TakeBack(obstacle);
                Report(m_obstacleEvents[(int)obstacle.Type], ++m_obstacleTypesPassed[(int)obstacle.Type]);
            }
        for (var i = m_coins.Placed.Count - 1; i >= 0; i--)
            if (m_coins.Placed[i].Object.LocalPosition.Z + 1 < distance)
                m_coins.TakeBack(m_coins.Placed[i]);
        for (var i = m_powerupThings.Placed.Count - 1; i >= 0; i--)
            if (m_powerupThings.Placed[i].Object.LocalPosition.Z + 1 < distance)
                m_powerupThings.TakeBack(m_powerupThings.Placed[i]);
    }

    private void CompleteTile()
    {
        m_track.GrowHarder();
        Progression.Speed = m_track.Speed;
        var coins = Params.gameType == GameType.Normal ? m_intervalCoinsCounter : 0;
        Progression.Score += (m_distanceScoreIntervalCounter * Params.ScorePerTile + coins * Params.ScorePerCoin) * PowerUps.scoreMultiplier;
        m_track.GenerateTileAtDistance(Params.LookaheadTiles + (int)Progression.Distance);
        m_track.PlaceFirstInWay(Params.GetLane(m_player.Object.LocalPosition.X), m_player.Object.LocalPosition.Z);
        Progression.CoinsCollected += m_intervalCoinsCounter;
        Report(m_scoreEvent, Progression.Score);
        Report(m_timeEvent, m_time);
        m_distanceScoreIntervalCounter = m_intervalCoinsCounter = 0;
        if (PowerUps.State != Powerup.Magnet)
            return;
        foreach (var coin in m_coins.Placed)
            if (!coin.isGravitating && Vector3.Distance(coin.Object.LocalPosition, m_player.Object.LocalPosition) < Params.MagnetEffectRadius)
                coin.GravitateTowards(m_player.Object);
    }

    private static void Report(string id, float value, bool isCumulative = false) => ActivityManager.instance?.m_eventsManager.ReportEvent(id, value, isCumulative, false);

    // ---- What lies on the street

    int? IRunnerStreet.PlaceObstacle(ObstacleType type, int lane, int distance)
    {
        var obstacle = m_obstacles.Place(type, new Vector3(Params.GetLanePosition(lane), 0, distance));
        obstacle?.Prepare();
        return obstacle?.Length;
    }

    bool IRunnerStreet.PlaceCoin(int lane, int distance) =>
        m_coins.Place((CoinType)Stage.Random.Range(0, 2), new Vector3(Params.GetLanePosition(lane), 0, distance)) != null;

    bool IRunnerStreet.PlacePowerup(int lane, int distance) =>
        m_powerupThings.Place(PowerUps.GetRandomPowerupType(Stage.Random), new Vector3(Params.GetLanePosition(lane), POWERUP_HEIGHT, distance)) != null;

    bool IRunnerStreet.HasObstacle(int? lane, float from, float to)
    {
        foreach (var obstacle in m_obstacles.Placed)
            if ((lane == null || obstacle.Type == ObstacleType.TripleWidth || IsIn(lane.Value, obstacle)) && IsBetween(obstacle, from, to))
                return true;
        return false;
    }

    bool IRunnerStreet.HasPrize(int lane, float from, float to)
    {
        foreach (var coin in m_coins.Placed)
            if (IsIn(lane, coin) && IsBetween(coin, from, to))
                return true;
        foreach (var powerup in m_powerupThings.Placed)
            if (IsIn(lane, powerup) && IsBetween(powerup, from, to))
                return true;
        return false;
    }

    private bool IsIn(int lane, Component thing) => Params.GetLane(thing.Object.LocalPosition.X) == lane;

    private static bool IsBetween(Component thing, float from, float to) => thing.Object.LocalPosition.Z >= from && thing.Object.LocalPosition.Z <= to;

    /// <summary>Who has fallen touches nothing more.</summary>
    private void OnPlayerCollision(Collider other)
    {
        if (m_state != State.Run)
            return;
        if (other.Object.Get<RunnerObstacle>() is { } obstacle)
            Hit(obstacle);
        else if (other.Object.GetAbove<RunnerCoin>() is { } coin)
            Collect(coin);
        else if (other.Object.GetAbove<RunnerPowerup>() is { } powerup)
        {
            Sparkle(powerup.Object, 1);
            PowerUps.State = powerup.Type;
            m_powerupThings.TakeBack(powerup);
        }
    }

    private void Hit(RunnerObstacle obstacle)
    {
        if (PowerUps.isInvulnerable)
        {
            SoundEffectManager.Instance?.Play(Params.sounds.ObstacleLow, 0.6f);
            obstacle.Fling(Stage.Random.Range(0, 2) * 2 - 1);
            return;
        }
        var isLow = obstacle.Type == ObstacleType.Jumpable;
        ActivityBase.PlaySound(isLow ? Params.sounds.ObstacleLow : Params.sounds.ObstacleHigh);
        if (!isLow)
            PowerUps.State = Powerup.Normal;
        m_player.Die(isLow);
        EndGame();
    }

    private void Collect(RunnerCoin coin)
    {
        if (++m_diamondsSinceLastFeedback >= Params.PlayFeedbackCoinInterval)
        {
            m_diamondsSinceLastFeedback = 0;
            ActivityBase.PlaySound(Params.sounds.DiamondCollectFeedback);
        }
        Sparkle(coin.Object, 1 + m_diamondsSinceLastFeedback * PITCH_STEP);
        Report(m_coinsEvent, 1, isCumulative: true);
        if (Params.gameType == GameType.Survival)
            Progression.Life = Math.Min(1, Progression.Life + Params.LifeRestoreOnCoinCollect * PowerUps.lifeRestoreMultiplier * coin.Value);
        m_intervalCoinsCounter++;
        m_coins.TakeBack(coin);
    }

    private void Sparkle(SceneObject thing, float pitch)
    {
        ActivityBase.PlaySound(Params.sounds.DiamondCollect, pitch);
        VisualEffectManager.Instance?.Play("RunnerDiamond", thing.Position + SPARKS_AHEAD, default, null, true)?.Object.SetLayer(Object.Layer);
    }
}

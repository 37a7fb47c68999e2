using System.Globalization;
using System.Numerics;

namespace Nuvra.Activities.Breakout;

/// <summary>Throws all balls, one after the other, and runs to where the first one comes down.</summary>
public class BreakoutPlayer : Component
{
    public enum State
    {
        Idle = 0,
        Firing = 1,
        Waiting = 2,
    }

    /// <summary>How far apart the dots of the line are, as a part of the pull.</summary>
    private const float DOT_STEP = 0.1f;

    /// <summary>From corner to corner; the line ends before at what the ball will hit.</summary>
    private const float FARTHEST = 4;

    private readonly List<BreakoutBall> m_balls = [];
    [Bind("BallCount")] private Label m_ballCount = null!;
    [Bind("Trajectory")] private SceneObject m_trajectory = null!;
    [Bind("Ready")] private SceneObject m_ready = null!;
    [Bind("../Instatiables/Ball")] private BreakoutBall m_ballPrefab = null!;
    [Bind(".")] private TweenPosition m_tween = null!;
    private BreakoutGame m_game = null!;
    private Onlooker m_host = null!;
    private State m_state;
    private float m_timer;
    private int m_ballsTotal;
    private int m_ballsLeft;
    private int m_ballsStopped;
    private Vector3 m_spawnPosition;
    private Vector2 m_direction;
    private bool m_listens;
    private bool m_canFire;

    /// <summary>The player may aim.</summary>
    public bool IsListening => m_listens;

    /// <summary>The pull leads somewhere.</summary>
    public bool IsAiming => m_canFire;

    public void Init(BreakoutGame game)
    {
        m_game = game;
        m_host = game.Object.GetAll<Onlooker>(withInactive: true)[0];
        ResetGame();
    }

    /// <summary>Takes the first ball into the hand.</summary>
    public void Begin() => AddBall();

    /// <summary>A new row has come: the next turn may begin.</summary>
    /// <param name="worried">Something hangs just above the spines.</param>
    public void Listen(bool worried)
    {
        m_listens = true;
        m_ready.Active = true;
        m_host.SetMood(worried ? "Worried" : "Waiting");
    }

    public void React(string clip) => m_host.React(clip);

    public void Lose()
    {
        m_listens = false;
        m_state = State.Idle;
        m_trajectory.Active = m_ready.Active = false;
        foreach (var ball in m_balls)
            ball.Object.Active = false;
        m_host.SetMood("Sorry");
    }

    public void ResetGame()
    {
        foreach (var ball in m_balls)
            ball.Object.Destroy();
        m_balls.Clear();
        WriteCount();
        m_state = State.Idle;
        m_listens = m_canFire = false;
        m_trajectory.Active = m_ready.Active = false;
        m_tween.Enabled = false;
        Object.LocalPosition = Object.LocalPosition with { X = 0 };
        m_host.SetMood("Waiting");
    }

    public void StartAiming()
    {
        m_canFire = false;
        if (m_listens)
            m_host.SetMood("Aiming");
    }

    /// <param name="pull">From the finger back to where it went down.</param>
    public void Aim(Vector2 pull)
    {
        if (!m_listens)
            return;
        m_canFire = BreakoutRules.CanFire(pull, m_game.Config.Settings.OffsetDirection);
        m_trajectory.Active = m_canFire;
        if (!m_canFire)
            return;
        var turn = Quaternion.CreateFromAxisAngle(Vector3.UnitZ, MathF.Atan2(pull.Y, pull.X));
        var place = new Vector2(Object.Position.X, Object.Position.Y);
        var free = new SweptCircle(place, Vector2.Normalize(pull), FARTHEST, 0).Meets(Stage, out var hit, BreakoutBall.Solid) ? hit.Distance : FARTHEST;
        var dots = m_trajectory.Children;
        for (var i = 0; i < dots.Count; i++)
        {
            var way = pull * (DOT_STEP * (i + 1));
            dots[i].Active = way.Length() < free;
            dots[i].Position = new Vector3(place + way, Object.Position.Z);
            dots[i].Rotation = turn;
        }
    }

    public void Fire(Vector2 pull)
    {
        Aim(pull);
        m_trajectory.Active = false;
        if (!m_listens || !m_canFire)
            return;
        m_listens = m_canFire = false;
        m_tween.Enabled = false;
        m_spawnPosition = Object.Position;
        m_direction = Vector2.Normalize(pull);
        m_ballsTotal = m_ballsLeft = m_balls.Count;
        m_ballsStopped = 0;
        SetState(State.Firing);
        m_host.SetMood("Waiting");
        m_game.OnFired();
    }

    protected override void OnPhysicsStep()
    {
        if (m_state == State.Idle)
            return;
        m_timer += Clock.PhysicsStep;
        if (m_state == State.Waiting)
        {
            if (m_timer >= m_game.Config.Settings.SpawnDelay)
                SetState(State.Firing);
        }
        else if (m_ballsLeft > 0)
        {
            SpawnBall();
            SetState(State.Waiting);
        }
        else
            SetState(State.Idle);
    }

    private void SetState(State state) => (m_state, m_timer) = (state, 0);

    private void AddBall()
    {
        var ball = m_ballPrefab.Object.Copy(Object.Parent).Require<BreakoutBall>();
        ball.Object.Active = false;
        ball.OnBallHitFloor = OnBallHitFloor;
        ball.OnAddBall = AddBall;
        ball.OnAddAngleBall = m_game.AddAngleBall;
        m_balls.Add(ball);
        WriteCount();
    }

    private void SpawnBall()
    {
        var ball = m_balls[--m_ballsLeft];
        ball.Object.Position = m_spawnPosition;
        ball.Object.Active = true;
        ball.Init(m_game.Config, m_direction);
        ActivityBase.PlaySound(m_game.Config.AudioIds.Launch);
        m_ready.Active = m_ballsLeft > 0;
        m_host.React("Throwing");
    }

    private void OnBallHitFloor(BreakoutBall ball)
    {
        ball.Object.Active = false;
        if (m_ballsStopped++ == 0)
        {
            m_tween.From = Object.LocalPosition;
            m_tween.To = Object.LocalPosition with { X = ball.Object.LocalPosition.X };
            m_tween.Replay();
        }
        if (m_ballsStopped == m_ballsTotal)
            m_game.OnTurnEnded();
    }

    private void WriteCount() => m_ballCount.Text = m_balls.Count == 0 ? "" : "x" + m_balls.Count.ToString(CultureInfo.InvariantCulture);
}

using System.Numerics;

namespace Nuvra.Activities.Bouncer;

/// <summary>The ball in its box, which is as wide as the window allows.</summary>
public class BouncerGame : StateComponent<BouncerGame.State>
{
    public enum State
    {
        Starting = 0,
        Intro = 1,
        Playing = 2,
        Stopped = 3,
    }

    public enum Contact
    {
        None,
        Fall,
        Bounce,
        PushLeft,
        PushRight,
        SlowDown,
    }

    private const float START_DELAY = 1;
    private const float BOX_DEPTH = 55;

    /// <summary>Kicks climb it up to each ten, in semitones.</summary>
    private static readonly int[] s_scale = [-5, -3, 0, 2, 4, 7, 9, 12, 14, 16];

    [Bind("/")] private BouncerActivity m_activity = null!;
    [Bind("/Interface/BouncerScreen")] private BouncerScreen m_screen = null!;
    [Bind("/Place/Gull")] private Onlooker m_gull = null!;
    [Bind(".")] private BouncerPowerupsManager m_powerups = null!;
    [Bind("Ball")] private BouncerBall m_ball = null!;
    [Bind] private SceneObject m_shadow = null!;
    [Bind("Bottom")] private SceneObject m_bottom = null!;
    [Bind("Top")] private SceneObject m_top = null!;
    [Bind("Left")] private SceneObject m_leftWall = null!;
    [Bind("Right")] private SceneObject m_rightWall = null!;
    [Bind("Camera")] private Camera m_gameCamera = null!;
    private Vector3 m_startPosition;

    public BouncerSettings Settings { get; private set; } = null!;

    public void Init(BouncerSettings settings)
    {
        Settings = settings;
        m_powerups.Init(settings);
        m_powerups.OnPowerupClicked += OnPowerupClicked;
        m_powerups.OnPowerupFinished += OnPowerupFinished;
        m_startPosition = m_ball.Object.Position;
        Listen(m_ball);
    }

    public void StartNewSession()
    {
        m_ball.ballRigidBody.Position = m_startPosition;
        Stage.Physics.Gravity = Settings.Numbers.Gravity;
        m_gull.SetMood("Waiting");
        m_screen.Show(m_activity.Score);
        SetState(State.Intro);
    }

    /// <summary>What it means to touch something of a name.</summary>
    public static Contact Judge(string name, bool isFirstKick)
    {
        if (Has("bottom") && !isFirstKick)
            return Contact.Fall;
        if (Has("flipper") && !isFirstKick)
            return Contact.Bounce;
        if (Has("right") && !isFirstKick)
            return Contact.PushLeft;
        if (Has("left") && !isFirstKick)
            return Contact.PushRight;
        return Has("top") ? Contact.SlowDown : Contact.None;

        bool Has(string part) => name.Contains(part, StringComparison.OrdinalIgnoreCase);
    }

    protected override void OnStep()
    {
        FitBox();
        m_powerups.AdjustFlippersPositions(m_leftWall.Position.X, m_rightWall.Position.X);
        Shade(m_shadow, m_ball);
        if (m_powerups is { powerupBall: { } ball, powerupBallShadow: { } shadow })
            Shade(shadow, ball);
        if (m_state == State.Intro && m_timer >= START_DELAY)
        {
            ActivityBase.PlaySound(Settings.Sounds.Start);
            BeginRound();
            SetState(State.Playing);
        }
        else if (m_state == State.Playing && !m_powerups.isPowerupIconVisible && m_activity.Score.SincePowerup >= Settings.Numbers.PointsIntervalToRandomizePowerup
            && Stage.Random.Range(0f, 1f) > 1 - Settings.Numbers.GeneralPowerupProbability)
        {
            m_activity.Score.OfferPowerup();
            m_powerups.CreateRandomPowerup();
        }
        m_screen.PointAt(m_state == State.Playing && m_activity.Score.IsFirstKick ? m_ball.Object.Position : null, m_gameCamera);
    }

    private void Listen(BouncerBall ball)
    {
        ball.BallClickedEvent += OnBallClicked;
        ball.BallCollisionEvent += OnBallCollision;
    }

    // ---- Kicks and bounces

    /// <summary>The way out hangs where the balls fly: whoever presses both means the ball.</summary>
    /// <returns>There was one, and it has been kicked.</returns>
    public bool KickUnderPointer()
    {
        var finger = m_gameCamera.RayThrough(Stage.Input.Pointer);
        if (m_state != State.Playing || Array.Find([m_ball, m_powerups.powerupBall], ball => ball?.IsUnder(finger) == true) is not { } ball)
            return false;
        OnBallClicked(ball);
        return true;
    }

    private void OnBallClicked(BouncerBall ball)
    {
        if (m_state != State.Playing)
            return;
        var numbers = Settings.Numbers;
        ActivityBase.PlaySound(Settings.Sounds.Kick, MathF.Pow(2, s_scale[m_activity.Score.Bounces % s_scale.Length] / 12f));
        IncreaseScore(ball);
        var place = ball.Object.Position;
        var aside = Draw(numbers.RandomXKickForceMinMax) + (place.X - m_gameCamera.ToWorld(Stage.Input.Pointer, 0).X) * numbers.DistanceFromBallCenterToForce;
        var isFirst = m_activity.Score.Kick();
        ball.ballRigidBody.Velocity += new Vector3(aside, isFirst ? numbers.FirstKickForce : Draw(numbers.RandomYKickForceMinMax), 0);
        ball.Turn(new Vector3(Draw(numbers.RandomTorqueMinMax), Draw(numbers.RandomTorqueMinMax), Draw(numbers.RandomTorqueMinMax)));
        if (isFirst)
            App.Log.Info("First kick.");
    }

    private void OnBallCollision(BouncerBall ball, Impact impact)
    {
        if (m_state != State.Playing)
            return;
        App.Log.Info($"Checking collision for ball {ball.Object.Name}");
        switch (Judge(impact.Other.Object.Name, m_activity.Score.IsFirstKick))
        {
            case Contact.Fall when ball == m_ball:
                OnFailed();
                break;
            case Contact.Fall:
                OnPowerupBallFailed(ball);
                break;
            case Contact.Bounce:
                IncreaseScore(ball);
                break;
            case Contact.PushLeft:
                ball.ballRigidBody.Push(new Vector3(-Settings.Numbers.WallBounceForce, 0, 0));
                break;
            case Contact.PushRight:
                ball.ballRigidBody.Push(new Vector3(Settings.Numbers.WallBounceForce, 0, 0));
                break;
            case Contact.SlowDown:
                ball.ballRigidBody.Velocity = Vector3.Zero;
                break;
        }
    }

    private void IncreaseScore(BouncerBall ball)
    {
        var score = m_activity.Score;
        var tens = score.Bounces / 10;
        var isRecord = score.Add(!m_powerups.isPowerupActive ? 1 : m_powerups.CurrentPowerup!.m_powerupType switch
        {
            BouncerPowerup.PowerupType.Flippers => Settings.Numbers.FlipperHitScore,
            BouncerPowerup.PowerupType.MultiBall => Settings.Numbers.PowerupBallKickScore,
            _ => 1,
        });
        ActivityManager.instance?.m_eventsManager.ReportEvent("viz-bouncer-kicks", 1, true, false);
        m_screen.Show(score);
        m_screen.Mark("Hit", ball.Object.Position, m_gameCamera);
        m_gull.SetMood(score.IsNearRecord ? "HoldingBreath" : "Waiting");
        if (isRecord)
        {
            ActivityBase.PlaySound(Settings.Sounds.Record);
            m_screen.CheerRecord();
            m_gull.React("Cheering", strong: true);
        }
        else if (score.Bounces / 10 > tens)
        {
            ActivityBase.PlaySound(Settings.Sounds.Ten);
            m_screen.CheerTen();
            m_gull.React("Cheering", strong: true);
        }
        else
            m_gull.React("Counting");
    }

    private void OnFailed()
    {
        ActivityBase.PlaySound(Settings.Sounds.Fall);
        ActivityBase.PlaySound(Settings.Sounds.Failure);
        m_ball.StopTurning();
        m_screen.Mark("Sand", m_ball.Object.Position with { Y = m_bottom.Position.Y }, m_gameCamera);
        m_gull.SetMood("Waiting");
        m_gull.React("Hiding", strong: true);
        BeginRound();
    }

    private void BeginRound()
    {
        m_activity.Score.BeginRound();
        m_screen.Show(m_activity.Score);
    }

    // ---- Power-ups

    private void OnPowerupClicked(BouncerPowerup powerup)
    {
        ActivityBase.PlaySound(Settings.Sounds.Powerup);
        if (powerup.m_powerupType == BouncerPowerup.PowerupType.BigBall)
        {
            m_ball.Object.LocalScale = new Vector3(Settings.Numbers.BiggerBallScale);
            m_ball.SetYellow();
        }
        else if (m_powerups.powerupBall is { } ball)
            Listen(ball);
    }

    private void OnPowerupFinished(BouncerPowerup powerup)
    {
        if (powerup.m_powerupType != BouncerPowerup.PowerupType.BigBall)
            return;
        m_ball.Object.LocalScale = Vector3.One;
        m_ball.SetWhite();
    }

    private void OnPowerupBallFailed(BouncerBall ball)
    {
        App.Log.Info("powerup ball failed.");
        ActivityBase.PlaySound(Settings.Sounds.Fall);
        m_screen.Mark("Sand", ball.Object.Position with { Y = m_bottom.Position.Y }, m_gameCamera);
        ball.StopTurning();
        m_powerups.DestroyPowerup();
    }

    // ---- The box

    private void FitBox()
    {
        Place(m_leftWall, 0.1f, 0.8f);
        Place(m_rightWall, 0.9f, 0.8f);
        Place(m_bottom, 0.5f, 0.1f);
        Place(m_top, 0.5f, 1.5f);

        void Place(SceneObject wall, float x, float y)
        {
            var place = m_gameCamera.FromViewport(new Vector2(x, y), BOX_DEPTH);
            if (wall.Position != place)
                wall.Position = place;
        }
    }

    private void Shade(SceneObject shadow, BouncerBall ball)
    {
        var (floor, place) = (m_bottom.Position.Y, ball.Object.Position);
        var size = 1 - (place.Y - floor) / (m_top.Position.Y - floor);
        shadow.Position = new Vector3(place.X, floor + 0.1f, place.Z + 1);
        shadow.LocalScale = new Vector3(size, 0.4f * size, 1);
    }

    private float Draw(Vector2 range) => Stage.Random.Range(range.X, range.Y);
}

using System.Numerics;

namespace Nuvra.Activities.Bricks;

/// <summary>The drum, and all balls that are in play.</summary>
public class BricksPlayer : Component
{
    /// <summary>How far its middle goes to each side, as it is and with the long drum.</summary>
    private const float REACH = 1.075f;
    private const float BIG_REACH = 0.83f;

    private readonly List<BricksBall> m_balls = [];
    [Bind("NormalSize")] private SceneObject m_normalSize = null!;
    [Bind("BigSize")] private SceneObject m_bigSize = null!;
    [Bind("Shooter")] private BricksShooter m_shooter = null!;
    [Bind("StickyEffect")] private SceneObject m_particlesSticky = null!;
    [Bind("BallPlace")] private SceneObject m_ballPlace = null!;
    [Bind("../Instatiables/Ball")] private SceneObject m_ballPrefab = null!;
    [Bind("Actor")] private Onlooker m_actor = null!;
    [Bind("/BricksGame")] private BricksGame m_game = null!;

    /// <summary>Seconds of each effect that are left.</summary>
    private float m_shootLeft;
    private float m_bigLeft;
    private float m_timerShootFreq;

    public IReadOnlyList<BricksBall> Balls => m_balls;

    /// <summary>Houses that were hit since a ball was last on the drum.</summary>
    public int HitsInARow { get; set; }

    public void Init() => m_shooter.Init();

    /// <summary>One ball lies on the drum.</summary>
    public void Begin()
    {
        ResetPlayer();
        CreateBall().AnchorBall(0);
    }

    public void PlayerPowerup(BricksPowerup.PowerupType type)
    {
        var duration = m_game.Config.Settings.PowerupDuration;
        m_actor.React("Cheering");
        switch (type)
        {
            case BricksPowerup.PowerupType.AddBall:
                var ball = CreateBall();
                if (m_particlesSticky.Active)
                    ball.AnchorBall(0);
                else
                    ball.Launch(WayToPointer());
                break;
            case BricksPowerup.PowerupType.Shoot:
                m_shootLeft = duration;
                m_timerShootFreq = 0;
                m_shooter.Object.Active = true;
                ActivityBase.PlaySound(m_game.Config.AudioIds.PowerupLaser);
                break;
            case BricksPowerup.PowerupType.Big:
                m_bigLeft = duration;
                SetEffectBig(true);
                break;
        }
    }

    public void SetStickyEffect(bool isOn) => m_particlesSticky.Active = isOn;

    /// <summary>A ball came back on the drum.</summary>
    public void Drum()
    {
        HitsInARow = 0;
        ActivityBase.PlaySound(m_game.Config.AudioIds.Drum);
        m_actor.React("Drumming");
    }

    public void BallLost(BricksBall ball)
    {
        if (!m_balls.Remove(ball))
            return;
        ActivityBase.PlaySound(m_game.Config.AudioIds.BallLost);
        m_game.ShowLostBall(ball.Object.Position);
        ball.Object.Destroy();
        // The caramel may have gone with it.
        SetStickyEffect(m_balls.Exists(static other => other.IsSticky));
        if (m_balls.Count > 0)
            return;
        m_actor.React("Regretting", strong: true);
        if (m_game.LoseLife())
            CreateBall().AnchorBall(0);
    }

    /// <summary>Whether a ball has been at the town since this was last asked.</summary>
    public bool TakeCheckRows()
    {
        var any = false;
        foreach (var ball in m_balls)
        {
            any |= ball.CheckRow;
            ball.CheckRow = false;
        }
        return any;
    }

    public void ResetPlayer()
    {
        foreach (var ball in m_balls)
            ball.Object.Destroy();
        m_balls.Clear();
        m_shooter.Clear();
        m_shooter.Object.Active = false;
        (m_shootLeft, m_bigLeft, HitsInARow) = (0, 0, 0);
        SetEffectBig(false);
        SetStickyEffect(false);
    }

    protected override void OnFrameStep()
    {
        if (m_game.state != BricksGame.State.Running)
            return;
        if (Stage.Interface.WorldWentDown)
            LaunchAll();
        var reach = m_bigLeft > 0 ? BIG_REACH : REACH;
        Object.Position = Object.Position with { X = Math.Clamp(m_game.Pointer.X, -reach, reach) };
        Shoot();
        if (m_bigLeft > 0 && (m_bigLeft -= App.Clock.Delta) <= 0)
            SetEffectBig(false);
    }

    private Vector2 WayToPointer() => m_game.Pointer - new Vector2(Object.Position.X, Object.Position.Y);

    private void LaunchAll()
    {
        var way = WayToPointer();
        foreach (var ball in m_balls)
            if (!ball.Launched)
            {
                ball.Launch(way);
                m_game.OnLaunched();
            }
    }

    private void Shoot()
    {
        if (m_shootLeft <= 0)
            return;
        m_shootLeft -= App.Clock.Delta;
        m_timerShootFreq += App.Clock.Delta;
        if (m_shootLeft <= 0)
            m_shooter.Object.Active = false;
        else if (m_timerShootFreq >= m_game.Config.Settings.PowerupShootFreq)
        {
            m_timerShootFreq = 0;
            m_shooter.Spawn(m_game.Config.Settings.PowerupShootSpeed);
        }
    }

    private void SetEffectBig(bool isOn)
    {
        m_normalSize.Active = !isOn;
        m_bigSize.Active = isOn;
    }

    private BricksBall CreateBall()
    {
        var ball = m_ballPrefab.Copy(Object.Parent).Require<BricksBall>();
        ball.Object.Position = m_ballPlace.Position;
        ball.Init(m_game);
        m_balls.Add(ball);
        return ball;
    }
}

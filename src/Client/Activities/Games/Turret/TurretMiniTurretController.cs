using System.Numerics;

namespace Nuvra.Activities.Turret;

/// <summary>A chick with a cannon of its own. It aims by itself, and needs a rest now and then.</summary>
public class TurretMiniTurretController : TurretGun
{
    public enum State
    {
        Disabled = 0,
        Init = 1,
        Shooting = 2,
        Resting = 3,
        Paused = 4,
    }

    [Bind("TurretCannon")] private SceneObject m_cannon = null!;
    [Bind("TurretBullets")] private SceneObject m_bulletsContainer = null!;
    private float m_timer;
    private float m_randomDuration;

    public State state { get; private set; }

    public void Init(TurretGame game)
    {
        Init(game, m_cannon, m_bulletsContainer);
        SetState(State.Paused);
    }

    /// <summary>It comes to a new place and begins at once.</summary>
    public void Enable()
    {
        var settings = m_game.Config.Settings;
        var side = Stage.Random.Range(settings.horizontalPlayerDistanceMin, settings.horizontalPlayerDistanceMax);
        var sign = Stage.Random.Range(0f, 1f) > 0.5f ? 1 : -1;
        Object.LocalPosition = new Vector3(side * sign, Stage.Random.Range(settings.verticalPlayerDistanceMin, settings.verticalPlayerDistanceMax), 0);
        SetState(State.Shooting);
    }

    public void Pause()
    {
        SetState(State.Paused);
        Clear();
    }

    protected override void OnFrameStep()
    {
        CountTime();
        m_timer += App.Clock.Delta;
        if (state == State.Shooting)
            Shoot();
        if (m_timer >= m_randomDuration && state is State.Shooting or State.Resting)
            SetState(state == State.Shooting ? State.Resting : State.Shooting);
    }

    private void SetState(State next)
    {
        var settings = m_game.Config.Settings;
        (state, m_timer) = (next, 0);
        if (next == State.Shooting)
            m_randomDuration = Stage.Random.Range(settings.miniTurretBurstDurationMin, settings.miniTurretBurstDurationMax);
        else if (next == State.Resting)
            m_randomDuration = Stage.Random.Range(settings.miniTurretDelayBetweenBurstsMin, settings.miniTurretDelayBetweenBurstsMax);
    }

    private void Shoot()
    {
        if (GetClosestTarget() is not { } target)
            return;
        var angle = GetAngle(target);
        if (Math.Abs(angle) < m_game.Config.Settings.miniTurretLowestShootingAngle)
        {
            Turn(angle);
            TryToShoot(false);
        }
        else
            m_timer = m_randomDuration;
    }

    private Vector3? GetClosestTarget()
    {
        var (nearest, target) = (m_game.Config.Settings.miniTurretMaximumAimDistance, default(Vector3?));
        for (var i = 0; i < m_game.activeProjectiles.Count; i++)
        {
            var place = m_game.activeProjectiles[i].Object.Position;
            var distance = Vector3.Distance(place, Object.Position);
            if (target == null ? distance <= nearest : distance < nearest)
                (nearest, target) = (distance, place);
        }
        return target;
    }
}

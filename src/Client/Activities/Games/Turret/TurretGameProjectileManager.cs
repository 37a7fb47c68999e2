namespace Nuvra.Activities.Turret;

/// <summary>Throws what a wave has, one by one. The things themselves are its children.</summary>
public class TurretGameProjectileManager : StateComponent<TurretGameProjectileManager.State>
{
    public enum State
    {
        Disabled = 0,
        Init = 1,
        Spawn = 2,
        Paused = 3,
    }

    private readonly TurretDraws<TurretConfig.WaveProjectile> m_draws = new();
    private readonly List<TurretGameProjectile> m_activeProjectiles = [];
    private TurretGame m_game = null!;
    private List<TurretGameProjectile> m_projectilePrefabs = [];
    private TurretConfig.TurretGameWave m_currentWave = null!;
    private float m_spawnDelay;

    public IReadOnlyList<TurretGameProjectile> activeProjectiles => m_activeProjectiles;
    public bool isWaveComplete => m_draws.IsComplete;

    public void Init(TurretGame game)
    {
        m_game = game;
        m_projectilePrefabs = game.Object.GetAll<TurretGameProjectile>(withInactive: true);
        SetState(State.Paused);
    }

    public void StartWave(TurretConfig.TurretGameWave wave)
    {
        Restart();
        m_currentWave = wave;
        m_draws.Begin(wave.WaveProjectiles);
        SetState(State.Spawn);
    }

    /// <summary>All freezes where it is.</summary>
    public void Pause() => SetState(State.Paused);

    public void Restart()
    {
        m_draws.Begin([]);
        m_activeProjectiles.Clear();
        Object.DestroyChildren();
    }

    protected override void OnEnter(State state)
    {
        if (state == State.Spawn)
            m_spawnDelay = Stage.Random.Range(m_currentWave.projectileSpawnDelayMin, m_currentWave.projectileSpawnDelayMax);
        else if (state == State.Paused)
            foreach (var projectile in m_activeProjectiles)
                projectile.Freeze();
    }

    protected override void OnStep()
    {
        if (m_state == State.Spawn && m_timer >= m_spawnDelay && !isWaveComplete && SpawnProjectile())
            SetState(State.Spawn);
    }

    private bool SpawnProjectile()
    {
        if (m_draws.Take(Stage.Random) is not { } entry)
            return false;
        var type = m_game.Config.Find(entry.projectileType)!;
        var projectile = m_projectilePrefabs[(int)type.Template].Object.Copy(Object).Require<TurretGameProjectile>();
        projectile.Init(m_game, type, m_currentWave);
        projectile.OnProjectileDeath = OnProjectileDeath;
        m_activeProjectiles.Add(projectile);
        m_game.Sneeze();
        return true;
    }

    private void OnProjectileDeath(TurretGameProjectile projectile)
    {
        m_activeProjectiles.Remove(projectile);
        projectile.Object.Destroy();
    }
}

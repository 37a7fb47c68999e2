using System.Numerics;

namespace Nuvra.Activities.Blocker;

/// <summary>Sends rain and cakes, one by one, from all around.</summary>
public class BlockerSpawner : StateComponent<BlockerSpawner.State>
{
    public enum State
    {
        Disabled = 0,
        Waiting = 1,
        Spawning = 2,
    }

    private BlockerGame m_game = null!;
    private Pool<BlockerEnemy> m_enemyPool = null!;
    private Pool<BlockerPowerup> m_powerupsPool = null!;
    private float m_spawnDelay;

    /// <summary>While tea is drunk, and how many seconds of it are left.</summary>
    private float m_slowerSpeed = 1;
    private float m_slowerDuration;

    public IEnumerable<BlockerEnemy> Enemies => m_enemyPool.Taken;
    public IEnumerable<BlockerPowerup> Powerups => m_powerupsPool.Taken;

    public void Init(BlockerGame game)
    {
        m_game = game;
        m_enemyPool = new Pool<BlockerEnemy>(game.EnemyPrefab, game.Object);
        m_enemyPool.Fill(game.Config.Settings.EnemyPoolSize);
        m_powerupsPool = new Pool<BlockerPowerup>(game.PowerupPrefab, game.Object);
        m_powerupsPool.Fill(game.Config.Settings.PowerupPoolSize);
        SetState(State.Disabled);
    }

    /// <summary>All that flies is slower, and what comes in the next seconds.</summary>
    public void SlowEnemies(float factor, float duration)
    {
        foreach (var enemy in m_enemyPool.Taken)
            enemy.SetSpeed(enemy.Speed * factor);
        (m_slowerSpeed, m_slowerDuration) = (factor, duration);
    }

    /// <summary>The sun comes out over the fox.</summary>
    public void ClearBoard(float distance)
    {
        foreach (var enemy in m_enemyPool.Taken)
            if (Vector3.Distance(enemy.Object.Position, Object.Position) <= distance)
                enemy.Vanish();
    }

    public void DeactivatePools()
    {
        m_enemyPool.Clear();
        m_powerupsPool.Clear();
        m_slowerDuration = 0;
    }

    protected override void OnEnter(State state)
    {
        if (state == State.Waiting)
            m_spawnDelay = Stage.Random.Range(m_game.Rules.Wave.SpawnMin, m_game.Rules.Wave.SpawnMax);
        else if (state == State.Spawning)
            Spawn();
    }

    protected override void OnStep()
    {
        m_slowerDuration = Math.Max(0, m_slowerDuration - App.Clock.Delta);
        if (m_state == State.Spawning)
            SetState(State.Waiting);
        else if (m_state == State.Waiting && m_timer >= m_spawnDelay)
            SetState(State.Spawning);
    }

    private void Spawn()
    {
        if (m_game.Rules.IsEnemy(Stage.Random.Range(0f, 1f)))
            SpawnEnemy();
        else
            SpawnPowerup();
    }

    private void SpawnEnemy()
    {
        if (m_game.Rules.CountEnemy())
        {
            ActivityBase.PlaySound(m_game.Config.AudioIds.WaveClear);
            ActivityBase.PlaySound(m_game.Config.AudioIds.WaveStart);
            m_game.Screen.ShowWave(m_game.Rules.WaveNumber);
        }
        var enemy = m_enemyPool.Take();
        enemy.Data = m_game.Config.Enemies[Draw(m_game.Rules.Wave.EnemyTypes)];
        SpawnObject(enemy);
        if (enemy.Data.kind == BlockerConfig.Enemy.Kind.VeryFast)
            m_game.Screen.ShowWarning(enemy.Object.Position, Object.Position);
        ActivityBase.PlaySound(m_game.Config.AudioIds.ProjectileShot);
    }

    private void SpawnPowerup()
    {
        m_game.Rules.CountPowerup();
        var powerup = m_powerupsPool.Take();
        powerup.Data = m_game.Config.Powerups[Draw(m_game.Rules.Wave.PowerupTypes)];
        SpawnObject(powerup);
        ActivityBase.PlaySound(m_game.Config.AudioIds.PowerupShot);
    }

    private int Draw(int[] types) => types[Stage.Random.Range(0, types.Length)];

    private void SpawnObject(BlockerProjectile projectile)
    {
        var angle = Stage.Random.Range(0, MathF.Tau);
        projectile.Object.LocalPosition = new Vector3(MathF.Cos(angle), MathF.Sin(angle), 0) * m_game.Config.Settings.SpawnDistance;
        if (m_slowerDuration <= 0)
            m_slowerSpeed = 1;
        projectile.Init(m_game, m_game.Rules.Speed * m_slowerSpeed);
        m_game.ShowEffect("Cloud", projectile.Object.Position);
    }
}

namespace Nuvra.Activities.Turret;

/// <summary>Lets presents float in, and knows which ones are at work.</summary>
public class TurretGamePowerupManager : StateComponent<TurretGamePowerupManager.State>
{
    public enum State
    {
        Disabled = 0,
        Init = 1,
        Spawn = 2,
        Paused = 3,
        InitWave = 4,
    }

    private readonly TurretDraws<TurretConfig.WavePowerup> m_draws = new();
    private readonly List<TurretGamePowerupObject> m_activePowerups = [];
    private TurretGame m_game = null!;
    private List<TurretGamePowerupObject> m_powerupPrefabs = [];
    private TurretConfig.TurretGameWave m_currentWave = null!;
    private float m_spawnDelay;

    public Action<TurretConfig.PowerupType>? OnPowerupStarted { get; set; }
    public Action<TurretConfig.PowerupType>? OnPowerupEnded { get; set; }

    public void Init(TurretGame game)
    {
        m_game = game;
        m_powerupPrefabs = game.Object.GetAll<TurretGamePowerupObject>(withInactive: true);
        SetState(State.Paused);
    }

    public void StartSpawning(TurretConfig.TurretGameWave wave)
    {
        Restart();
        m_currentWave = wave;
        m_draws.Begin(wave.WavePowerups);
        SetState(State.InitWave);
    }

    public void Pause() => SetState(State.Paused);

    /// <summary>Nothing lasts from one wave into the next.</summary>
    public void Restart()
    {
        foreach (var powerup in m_game.Config.Powerups)
            EndPowerup(powerup);
        m_draws.Begin([]);
        m_activePowerups.Clear();
        Object.DestroyChildren();
    }

    public void SetPowerup(TurretConfig.PowerupType type, bool enabled)
    {
        if (GetPowerupByType(type) is not { } powerup)
            App.Log.Warning($"[TurretGamePowerupManager] Could not {(enabled ? "start" : "end")} powerup: {type}");
        else if (enabled)
        {
            (powerup.IsActive, powerup.Timer) = (true, 0);
            OnPowerupStarted?.Invoke(type);
        }
        else
            EndPowerup(powerup);
    }

    public bool GetPowerupStatus(TurretConfig.PowerupType type) => GetPowerupByType(type) is { IsActive: true };

    public TurretConfig.TurretGamePowerupData? GetPowerupByType(TurretConfig.PowerupType type)
    {
        foreach (var powerup in m_game.Config.Powerups)
            if (powerup.Type == type)
                return powerup;
        return null;
    }

    protected override void OnEnter(State state)
    {
        if (state == State.Spawn)
            m_spawnDelay = Stage.Random.Range(m_currentWave.powerupSpawnDelayMin, m_currentWave.powerupSpawnDelayMax);
        else if (state == State.Paused)
            foreach (var powerup in m_activePowerups)
                powerup.Freeze();
    }

    protected override void OnStep()
    {
        if (m_state == State.InitWave)
            SetState(State.Spawn);
        else if (m_state == State.Spawn)
        {
            UpdateActivePowerupStatus();
            if (m_timer >= m_spawnDelay && !m_draws.IsComplete && SpawnPowerupObject())
                SetState(State.Spawn);
        }
    }

    private void UpdateActivePowerupStatus()
    {
        foreach (var powerup in m_game.Config.Powerups)
            if (powerup.IsActive && (powerup.Timer += App.Clock.Delta) >= powerup.duration && powerup.duration > 0)
                EndPowerup(powerup);
    }

    private void EndPowerup(TurretConfig.TurretGamePowerupData powerup)
    {
        powerup.IsActive = false;
        OnPowerupEnded?.Invoke(powerup.Type);
    }

    private bool SpawnPowerupObject()
    {
        if (m_draws.Take(Stage.Random) is not { } entry)
            return false;
        if (m_powerupPrefabs.Find(prefab => prefab.powerupType == entry.Type) is not { } original)
        {
            App.Log.Warning($"[PowerupManager] Could not instantite prefab of type {entry.Type}");
            return false;
        }
        var powerup = original.Object.Copy(Object).Require<TurretGamePowerupObject>();
        powerup.Init(m_game);
        powerup.OnPowerupObjectShot = OnPowerupObjectShot;
        powerup.OnPowerupDeath = OnPowerupDeath;
        m_activePowerups.Add(powerup);
        return true;
    }

    private void OnPowerupObjectShot(TurretGamePowerupObject powerup)
    {
        m_game.Unwrap(powerup);
        SetPowerup(powerup.powerupType, true);
        OnPowerupDeath(powerup);
    }

    private void OnPowerupDeath(TurretGamePowerupObject powerup)
    {
        m_activePowerups.Remove(powerup);
        powerup.Object.Destroy();
    }
}

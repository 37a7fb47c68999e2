using System.Numerics;

namespace Nuvra.Activities.Turret;

/// <summary>One play: a sneeze, what comes down, a tissue, and the next sneeze.</summary>
public class TurretGame : StateComponent<TurretGame.State>
{
    public enum State
    {
        Disabled = 0,
        Init = 1,
        PreGame = 2,
        Game = 3,
        PostGame = 4,
        GameOver = 5,
        AdvancingWave = 6,
        PreWave = 7,
    }

    private const float BEFORE_WAVE = 1;
    private const float AFTER_WAVE = 2;
    private const float AFTER_GAME = 1;

    /// <summary>Units a second.</summary>
    private const float SHIELD_PUSH = 6;

    [Bind("ProjectileContainer")] private TurretGameProjectileManager m_projectileManager = null!;
    [Bind("PowerupsManager")] private TurretGamePowerupManager m_powerupManager = null!;
    [Bind("Player")] private TurretPlayer m_player = null!;
    [Bind("MiniTurret")] private TurretMiniTurretController m_miniTurret = null!;
    [Bind("Instatiables/Bullet")] private Body m_bullet = null!;
    [Bind("Instatiables/SpecialBullet")] private Body m_specialBullet = null!;
    [Bind("GameCamera")] private Camera m_gameCamera = null!;
    [Bind("/Effects")] private Moments m_effects = null!;
    [Bind("/Interface/TurretScreen")] private TurretScreen m_screen = null!;
    [Bind("/Place/Snowman")] private Onlooker m_snowman = null!;
    private TurretActivity m_activity = null!;
    private int m_currentWaveIndex;

    public TurretConfig Config { get; private set; } = null!;
    public int score { get; private set; }
    public int currentWaveNumber => m_currentWaveIndex + 1;
    public TurretScreen.OSF currentOSF { get; private set; }
    public int ammoCount => m_player.ammoCount;
    public TurretGamePowerupManager powerupManager => m_powerupManager;
    public IReadOnlyList<TurretGameProjectile> activeProjectiles => m_projectileManager.activeProjectiles;

    /// <summary>Where the player points to.</summary>
    public Vector3 Pointer => m_gameCamera.ToWorld(Stage.Input.Pointer, Object.Position.Z - m_gameCamera.Object.Position.Z);

    private TurretConfig.TurretGameWave currentWave => Config.Waves[m_currentWaveIndex];

    public void Init(TurretActivity activity, TurretConfig config)
    {
        (m_activity, Config) = (activity, config);
        SetState(State.Init);
        m_bullet.Mass = config.Settings.bulletMass;
        m_specialBullet.Mass = config.Settings.specialBulletMass;
        m_player.Init(this);
        m_player.OnPlayerHit += OnPlayerHit;
        m_miniTurret.Init(this);
        m_miniTurret.Object.Active = false;
        m_projectileManager.Init(this);
        m_powerupManager.Init(this);
        m_powerupManager.OnPowerupStarted = OnPowerupStarted;
        m_powerupManager.OnPowerupEnded = OnPowerupEnded;
    }

    public void Restart() => SetState(State.PreGame);

    public void ExitPressed() => m_activity.Exit(true);

    public void ShowEffect(string name, Vector3 place) => m_effects.Play(name, m_effects.Object.FromWorld(place));

    /// <summary>A snowball has hit a present.</summary>
    public void Unwrap(TurretGamePowerupObject present)
    {
        ShowEffect("Present", present.Object.Position);
        if (m_powerupManager.GetPowerupByType(present.powerupType) is { value: > 0 } bonus)
            m_screen.ShowPoints((int)bonus.value, present.Object.Position, m_gameCamera);
    }

    /// <summary>Something flies up: he could not hold it back.</summary>
    public void Sneeze() => m_snowman.React("Sniffing");

    protected override void OnEnter(State state)
    {
        switch (state)
        {
            case State.PreGame:
                currentOSF = TurretScreen.OSF.None;
                Reset();
                break;
            case State.PreWave:
                currentOSF = TurretScreen.OSF.WaveStarted;
                m_snowman.SetMood("Inhaling");
                break;
            case State.Game:
                currentOSF = TurretScreen.OSF.None;
                m_powerupManager.StartSpawning(currentWave);
                m_projectileManager.StartWave(currentWave);
                m_player.SetStopped(false);
                m_snowman.SetMood("Waiting");
                m_snowman.React("Sneezing", strong: true);
                m_effects.Play("Sneeze");
                ActivityBase.PlaySound(Config.AudioIds.Sneeze);
                break;
            case State.AdvancingWave:
                Pause();
                currentOSF = TurretScreen.OSF.WaveOver;
                m_snowman.SetMood("Relieved");
                m_player.Cheer();
                break;
            case State.PostGame:
                Pause();
                currentOSF = TurretScreen.OSF.GameOver;
                m_snowman.SetMood("Sorry");
                break;
            case State.GameOver:
                m_activity.Exit(false);
                break;
        }
    }

    protected override void OnStep()
    {
        switch (m_state)
        {
            case State.PreGame:
                SetState(State.PreWave);
                break;
            case State.PreWave when m_timer > BEFORE_WAVE:
                SetState(State.Game);
                break;
            case State.Game:
                if (m_timer >= Config.Settings.scoreIncreaseInterval)
                {
                    m_timer = 0;
                    AddScore(Config.Settings.scoreIncreaseAmount);
                }
                if (m_projectileManager.isWaveComplete && activeProjectiles.Count == 0)
                    SetState(currentWaveNumber == Config.Waves.Length ? State.PostGame : State.AdvancingWave);
                break;
            case State.AdvancingWave when m_timer >= AFTER_WAVE:
                m_currentWaveIndex++;
                SetState(State.PreWave);
                break;
            case State.PostGame when m_timer > AFTER_GAME:
                SetState(State.GameOver);
                break;
        }
    }

    private void Reset()
    {
        var gravity = Config.Settings.Gravity;
        // The object's own rules of physics take it back, whatever the way out.
        Stage.Physics.Gravity = new Vector3(gravity.X, gravity.Y, 0);
        ActivityBase.PlayMusic(Config.AudioIds.Music);
        (m_currentWaveIndex, score) = (0, 0);
        m_projectileManager.Restart();
        m_powerupManager.Restart();
        m_player.Restart();
        m_effects.Clear();
    }

    private void Pause()
    {
        m_projectileManager.Pause();
        m_powerupManager.Pause();
        m_player.SetStopped(true);
    }

    private void AddScore(int points)
    {
        score += points;
        m_activity.SetScore(score);
    }

    private void OnPowerupStarted(TurretConfig.PowerupType type)
    {
        ActivityBase.PlaySound(Config.AudioIds.Powerup);
        m_player.Cheer();
        switch (type)
        {
            case TurretConfig.PowerupType.Shield:
                m_player.SetShield(true);
                break;
            case TurretConfig.PowerupType.MiniTurret:
                m_miniTurret.Object.Active = true;
                m_miniTurret.Enable();
                break;
            case TurretConfig.PowerupType.ScoreBonus1 or TurretConfig.PowerupType.ScoreBonus2 or TurretConfig.PowerupType.ScoreBonus3:
                AddScore((int)m_powerupManager.GetPowerupByType(type)!.value);
                m_powerupManager.SetPowerup(type, false);
                break;
        }
    }

    private void OnPowerupEnded(TurretConfig.PowerupType type)
    {
        if (type == TurretConfig.PowerupType.Shield)
            m_player.SetShield(false);
        else if (type == TurretConfig.PowerupType.MiniTurret)
        {
            m_miniTurret.Pause();
            m_miniTurret.Object.Active = false;
        }
    }

    private void OnPlayerHit(Impact contact)
    {
        if (contact.Other.Object.GetAbove<TurretGamePowerupObject>() != null)
            return;
        if (m_powerupManager.GetPowerupStatus(TurretConfig.PowerupType.Shield))
        {
            ShowEffect("Cracked", contact.Point);
            // The ice throws it off before it breaks: otherwise it would lie on the fort.
            if (contact.Other.Object.GetAbove<Body>() is { } body)
                body.Velocity = new Vector3(-contact.Normal.X * SHIELD_PUSH, SHIELD_PUSH, 0);
            m_powerupManager.SetPowerup(TurretConfig.PowerupType.Shield, false);
            return;
        }
        ShowEffect("Bonk", contact.Point);
        m_player.FallOver();
        SetState(State.PostGame);
    }
}

using System.Globalization;
using System.Numerics;
using System.Xml.Linq;

namespace Nuvra.Activities.Turret;

/// <summary>Named as in the file. Lengths are the field's units, times seconds, angles degrees.</summary>
public sealed class TurretSettings
{
    public string gravity { get; set; } = "";
    public float delayBetweenBullets { get; set; }
    public float bulletTimeToLive { get; set; }
    public float bulletForce { get; set; }
    public float bulletMass { get; set; }
    public int initialAmmoCount { get; set; }

    /// <summary>Full; it counts only if it is not below the first amount.</summary>
    public int maximumAmmoCount { get; set; }
    public float ammoReplenishRate { get; set; }
    public int ammoReplenishStep { get; set; }
    public int normalBulletAmmoIntake { get; set; }

    /// <summary>For a second kind of shot, which no control of this game fires.</summary>
    public float delayAfterSpecialAmmo { get; set; }
    public int specialBulletAmmoIntake { get; set; }

    public float specialBulletMass { get; set; }
    public int specialBulletForce { get; set; }

    /// <summary>Least time between two shots that are heard.</summary>
    public float ammoSoundDelay { get; set; }
    public float bigShotClickScale { get; set; }
    public float minimumSpawnHeight { get; set; }
    public float maximumSpawnHeight { get; set; }
    public float minimumPowerupSpawnHeight { get; set; }
    public float maximumPowerupSpawnHeight { get; set; }
    public float minimumPowerupSpawnXPos { get; set; }
    public float maximumPowerupSpawnXPos { get; set; }

    /// <summary>Points for staying dry.</summary>
    public float scoreIncreaseInterval { get; set; }
    public int scoreIncreaseAmount { get; set; }

    public float miniTurretDelayBetweenBurstsMin { get; set; }
    public float miniTurretDelayBetweenBurstsMax { get; set; }
    public float miniTurretBurstDurationMin { get; set; }
    public float miniTurretBurstDurationMax { get; set; }

    /// <summary>It fires less far than this from straight up.</summary>
    public int miniTurretLowestShootingAngle { get; set; }
    public float miniTurretMaximumAimDistance { get; set; }

    /// <summary>Where it is put; the upper limits are never reached.</summary>
    public int horizontalPlayerDistanceMin { get; set; }
    public int horizontalPlayerDistanceMax { get; set; }
    public int verticalPlayerDistanceMin { get; set; }
    public int verticalPlayerDistanceMax { get; set; }

    /// <summary>What is outside is gone.</summary>
    public float objectKillHeightMin { get; set; }
    public float objectKillHeightMax { get; set; }
    public float objectKillWidth { get; set; }

    public Vector2 Gravity => TurretConfig.ReadPair(gravity);

    public bool IsOutside(Vector3 place) => place.Y < objectKillHeightMin || place.Y > objectKillHeightMax || Math.Abs(place.X) > objectKillWidth;
}

/// <summary>Ids of texts; {0} is the number of the wave.</summary>
public sealed class TurretStrings
{
    public string waveStartingText { get; set; } = "";
    public string waveOverText { get; set; } = "";
    public string gameOverText { get; set; } = "";
}

public sealed class TurretSounds
{
    public string Music { get; set; } = "";
    public string BigShot { get; set; } = "";
    public string Powerup { get; set; } = "";
    public string NormalShot { get; set; } = "";
    public string ObjectHit { get; set; } = "";
    public string TurretDestroyed { get; set; } = "";
    public string Sneeze { get; set; } = "";
}

public sealed class TurretConfig
{
    public enum PowerupType
    {
        Shield = 1,
        MiniTurret = 2,
        BigShots = 3,
        EndlessAmmo = 4,
        ScoreBonus1 = 5,
        ScoreBonus2 = 6,
        ScoreBonus3 = 7,
    }

    /// <summary>Places among the templates of what is thrown.</summary>
    public enum Prefab
    {
        RedPointyCircle = 0,
        BlueCircle = 1,
        YellowCircle = 2,
        GreenTriangle = 3,
        OrangeSquare = 4,
        RedSmoothCircle = 5,
    }

    public TurretSettings Settings { get; set; } = new();
    public TurretGameWave[] Waves { get; set; } = [];
    public ProjectileTypeData[] Projectiles { get; set; } = [];
    public TurretGamePowerupData[] Powerups { get; set; } = [];
    public TurretStrings Strings { get; set; } = new();
    public TurretSounds AudioIds { get; set; } = new();

    public sealed class TurretGameWave
    {
        /// <summary>For whoever reads the file: waves are counted by their place.</summary>
        public int waveId { get; set; }
        public float projectileSpawnDelayMin { get; set; }
        public float projectileSpawnDelayMax { get; set; }
        public float powerupSpawnDelayMin { get; set; }
        public float powerupSpawnDelayMax { get; set; }
        public float waveProjectileSizeMultiplier { get; set; }

        /// <summary>It is added to each push.</summary>
        public string waveProjectileSpeedMultiplier { get; set; } = "";
        public WaveProjectile[] WaveProjectiles { get; set; } = [];
        public WavePowerup[] WavePowerups { get; set; } = [];

        public Vector2 Speed => ReadPair(waveProjectileSpeedMultiplier);
    }

    public sealed record WaveProjectile : IDrawn
    {
        public int projectileType { get; set; }
        public float projectileProbability { get; set; }
        public int targetmountInWave { get; set; }

        float IDrawn.Weight => projectileProbability;
        int IDrawn.Target => targetmountInWave;
    }

    public sealed record WavePowerup : IDrawn
    {
        public string powerupType
        {
            get;
            set => (field, Type) = (value, ReadName<PowerupType>(value));
        } = "";

        public float powerupProbability { get; set; }
        public int targetAmountInWave { get; set; }

        public PowerupType Type { get; private set; }
        float IDrawn.Weight => powerupProbability;
        int IDrawn.Target => targetAmountInWave;
    }

    /// <summary>Something that is thrown. All between two limits is drawn anew for each.</summary>
    public sealed class ProjectileTypeData
    {
        public int projectileId { get; set; }
        public string prefab { get; set; } = "";
        public float minScale { get; set; }
        public float maxScale { get; set; }
        public float minDrag { get; set; }
        public float maxDrag { get; set; }
        public float minGravity { get; set; }
        public float maxGravity { get; set; }
        public float minSpawnX { get; set; }
        public float maxSpawnX { get; set; }
        public string minInitialPush { get; set; } = "";
        public string maxInitialPush { get; set; } = "";

        /// <summary>Nobody gets points for what falls past.</summary>
        public int scorePerClear { get; set; }

        /// <summary>The size is added to it.</summary>
        public float mass { get; set; }

        public Prefab Template => ReadName<Prefab>(prefab);
        public Vector2 LeastPush => ReadPair(minInitialPush);
        public Vector2 MostPush => ReadPair(maxInitialPush);
    }

    public sealed class TurretGamePowerupData
    {
        public string type
        {
            get;
            set => (field, Type) = (value, ReadName<PowerupType>(value));
        } = "";

        /// <summary>Without one it lasts until something else ends it.</summary>
        public float duration { get; set; }

        /// <summary>Points of a bonus.</summary>
        public float value { get; set; }

        public PowerupType Type { get; private set; }

        internal bool IsActive { get; set; }
        internal float Timer { get; set; }
    }

    /// <exception cref="FormatException">It cannot be played.</exception>
    public static TurretConfig Read(XDocument document)
    {
        if (document.Root?.Name != nameof(TurretConfig))
            throw new FormatException($"The settings begin with <{nameof(TurretConfig)}>");
        var config = ActivityConfig.Read<TurretConfig>(document.Root);
        if (config.Waves.Length == 0)
            throw new FormatException("There are no waves");
        if (config.Projectiles.DistinctBy(static type => type.projectileId).Count() < config.Projectiles.Length)
            throw new FormatException("Two things have the same projectileId");
        // What is no number is found before the first thing flies.
        _ = config.Settings.Gravity;
        foreach (var type in config.Projectiles)
            _ = type.LeastPush + type.MostPush;
        foreach (var wave in config.Waves)
            _ = wave.Speed;
        for (var i = 0; i < config.Waves.Length; i++)
            foreach (var thrown in config.Waves[i].WaveProjectiles)
                if (config.Find(thrown.projectileType) == null)
                    throw new FormatException($"Wave {i + 1} throws {thrown.projectileType}, which no projectileId is");
        return config;
    }

    public ProjectileTypeData? Find(int projectileId) => Array.Find(Projectiles, type => type.projectileId == projectileId);

    /// <summary>"x,y"; all else that has not two parts is none.</summary>
    internal static Vector2 ReadPair(string text) => text.Split(',') is [var x, var y]
        ? new Vector2(float.Parse(x, CultureInfo.InvariantCulture), float.Parse(y, CultureInfo.InvariantCulture))
        : default;

    private static T ReadName<T>(string name) where T : struct, Enum => Enum.TryParse<T>(name, ignoreCase: true, out var value) && Enum.IsDefined(value) ? value : default;
}

using System.Xml.Linq;

namespace Nuvra.Activities.Blocker;

public sealed class BlockerSettings
{
    /// <summary>Dry socks at the beginning, and up to how many more are hung up.</summary>
    public int PlayerHealth { get; set; }
    public int MaxHealth { get; set; }

    /// <summary>For whoever reads the file: the umbrella turns at once.</summary>
    public float PlayerRotationSpeed { get; set; }

    /// <summary>How fast things fly, in units a second.</summary>
    public float NormalSpeed { get; set; }

    /// <summary>How much larger the wide umbrella is.</summary>
    public float ShieldPowerupSize { get; set; }

    /// <summary>From the fox to where things come from.</summary>
    public float SpawnDistance { get; set; }

    /// <summary>Speed of the second pass through all waves; the third runs at twice as much, and so on.</summary>
    public float WaveMultiplier { get; set; }

    /// <summary>Seconds from the loss to the end of the game.</summary>
    public float DelayAfterLost { get; set; }

    /// <summary>How many are made before they are needed.</summary>
    public int EnemyPoolSize { get; set; }
    public int PowerupPoolSize { get; set; }
}

public sealed class BlockerSounds
{
    public string Music { get; set; } = "";
    public string ProjectileShot { get; set; } = "";
    public string PowerupShot { get; set; } = "";
    public string ProjectileBlocked { get; set; } = "";
    public string PowerupBlocked { get; set; } = "";
    public string ProjectileHit { get; set; } = "";
    public string PowerupHit { get; set; } = "";
    public string Lose { get; set; } = "";
    public string WaveClear { get; set; } = "";
    public string WaveStart { get; set; } = "";
}

/// <summary>Ids of texts.</summary>
public sealed class BlockerStrings
{
    public string Start { get; set; } = "";
    public string Wave { get; set; } = "";
}

public sealed class BlockerConfig
{
    public BlockerSettings Settings { get; set; } = new();
    public Wave[] Waves { get; set; } = [];
    public Enemy[] Enemies { get; set; } = [];
    public Powerup[] Powerups { get; set; } = [];
    public BlockerStrings Strings { get; set; } = new();
    public BlockerSounds AudioIds { get; set; } = new();

    public sealed class Wave
    {
        /// <summary>What may come, as places in the lists of enemies and power-ups.</summary>
        public int[] EnemyTypes { get; set; } = [];
        public int[] PowerupTypes { get; set; } = [];

        /// <summary>The wave is over with so many enemies; further power-ups become enemies.</summary>
        public int EnemyCount { get; set; }
        public int PowerupCount { get; set; }

        /// <summary>How often an enemy comes, 0 to 1; else it is a power-up.</summary>
        public float EnemyChance { get; set; }

        /// <summary>Seconds from one to the next.</summary>
        public float SpawnMin { get; set; }
        public float SpawnMax { get; set; }

        /// <summary>For whoever reads the file.</summary>
        public float PowerupChance { get; set; }
        public int WaveCompleteBonus { get; set; }
    }

    public sealed class Enemy
    {
        public enum Kind
        {
            Normal = 0,
            Fast = 1,
            VeryFast = 2,
            Slow = 3,
            Snake = 4,
            Blink = 5,
            Spiral = 6,
            Accelerating = 7,
            Decelerating = 8,
        }

        public string Type
        {
            get;
            set => (field, kind) = (value, ReadKind<Kind>(value));
        } = "";

        public int ScorePerBlock { get; set; }
        public int HealthPerHit { get; set; }

        /// <summary>What its kind multiplies the speed with: once, or in each frame.</summary>
        public float Param { get; set; }

        public Kind kind { get; private set; }
    }

    public sealed class Powerup
    {
        public enum Kind
        {
            ShieldBack = 0,
            ExtraHealth = 1,
            Shield360 = 2,
            SlowEnemies = 3,
            ShieldWide = 4,
            ClearBoard = 5,
        }

        public string Type
        {
            get;
            set => (field, kind) = (value, ReadKind<Kind>(value));
        } = "";

        public int Score { get; set; }

        /// <summary>Seconds.</summary>
        public float Duration { get; set; }

        /// <summary>Socks, a share of the speed, or how far it reaches.</summary>
        public float Param { get; set; }

        public Kind kind { get; private set; }
    }

    /// <exception cref="FormatException">It cannot be played.</exception>
    public static BlockerConfig Read(XDocument document)
    {
        if (document.Root?.Name != "BreakoutConfig")
            throw new FormatException("The settings begin with <BreakoutConfig>");
        var config = ActivityConfig.Read<BlockerConfig>(document.Root);
        if (config.Waves.Length == 0)
            throw new FormatException("There are no waves");
        for (var i = 0; i < config.Waves.Length; i++)
        {
            Check(config.Waves[i].EnemyTypes, config.Enemies.Length, $"EnemyTypes of wave {i + 1}");
            Check(config.Waves[i].PowerupTypes, config.Powerups.Length, $"PowerupTypes of wave {i + 1}");
        }
        return config;
    }

    private static void Check(int[] places, int count, string what)
    {
        if (places.Length == 0 || Array.Exists(places, place => place < 0 || place >= count))
            throw new FormatException($"{what}: at least one number from 0 to {count - 1}");
    }

    /// <summary>What nobody knows is the first kind.</summary>
    private static T ReadKind<T>(string name) where T : struct, Enum => Enum.TryParse<T>(name, ignoreCase: true, out var kind) && Enum.IsDefined(kind) ? kind : default;
}

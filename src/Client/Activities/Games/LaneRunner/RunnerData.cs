using System.Xml.Linq;

namespace Nuvra.Activities.LaneRunner;

public enum GameType
{
    Normal = 0,

    /// <summary>A bar empties all the time; what lies about fills it.</summary>
    Survival = 1,
}

public enum Powerup
{
    Normal = 0,
    Magnet = 1,
    Shield = 2,
    Superman = 3,
    ScoreBonus = 4,
    PremiumBanana = 5,
}

public enum CoinType
{
    Diamond = 0,
    BananaBatch = 1,
}

public enum ObstacleType
{
    /// <summary>Low, in one lane.</summary>
    Jumpable = 0,

    /// <summary>Tall, in one lane.</summary>
    NonJumpable = 1,

    /// <summary>Across all lanes: one jumps over it or slides below.</summary>
    TripleWidth = 2,
}

public enum InputAction
{
    UP = 0,
    DOWN = 1,
    LEFT = 2,
    RIGHT = 3,
    ACTIVATE = 4,
}

/// <summary>How far a run has come.</summary>
public sealed class RunnerProgression
{
    public float Distance { get; set; }

    /// <summary>Units a frame.</summary>
    public float Speed { get; set; }
    public float Score { get; set; }
    public int CoinsCollected { get; set; }

    /// <summary>0 to 1, with <see cref="GameType.Survival"/>.</summary>
    public float Life { get; set; }

    public void Reset()
    {
        Distance = Score = 0;
        CoinsCollected = 0;
        Life = 1;
    }
}

/// <summary>What designers set. Lengths are units of the street, a tile is one of them; speeds are units a frame.</summary>
public sealed class RunnerParameters
{
    public int NumberOfLanes { get; set; } = 3;
    public int DistanceBetweenLanes { get; set; } = 3;

    /// <summary>Pieces of street that lie there at once, and how many are made to choose from.</summary>
    public int LookaheadBackgroundTiles { get; set; } = 3;
    public int BackgroundPoolSize { get; set; } = 10;

    /// <summary>How far ahead something is put on the street.</summary>
    public int LookaheadTiles { get; set; } = 75;

    // What a lane stays free of after something lay in it.
    public float CoinGap { get; set; } = 1;
    public float ObstacleGap { get; set; } = 15;
    public float ThreeLaneGap { get; set; } = 12;
    public int PowerupGap { get; set; } = 1;

    // How many are made of each template.
    public int TallObstaclePoolSize { get; set; } = 10;
    public int ThreeLaneObstaclePoolSize { get; set; } = 30;
    public int ShortObstaclePoolSize { get; set; } = 10;
    public int CoinPoolSize { get; set; } = 100;
    public int PowerupPoolSize { get; set; } = 5;

    /// <summary>Each so many coins sound special.</summary>
    public int PlayFeedbackCoinInterval { get; set; } = 10;
    public float PlayerStartDistance { get; set; } = 3;
    public float ObjectStartDistance { get; set; } = 20;

    /// <summary>Here the runner meets its first obstacle, unless chance has put one into its way before; 0 leaves all to chance.</summary>
    public float FirstObstacleDistance { get; set; }

    // After "Interval" tiles the speed grows by a step, and so do the chances.
    public float SpeedStart { get; set; } = 0.1f;
    public float SpeedStep { get; set; } = 0.001f;
    public float SpeedIncreaseInterval { get; set; } = 100;

    /// <summary>From here on it grows by <see cref="SpeedStepAfterThreshold"/>.</summary>
    public float MaximumLogicalSpeed { get; set; } = 3;
    public float SpeedStepAfterThreshold { get; set; } = 0.001f;
    public float ProbabilityObstacleTall { get; set; } = 0.05f;
    public float ProbabilityThreeLane { get; set; } = 0.05f;
    public float ProbabilityObstacleShort { get; set; } = 0.05f;
    public float ProbabilityCoin { get; set; } = 0.5f;
    public float IntervalObstacleTall { get; set; } = 100;
    public float IntervalThreeLane { get; set; } = 100;
    public float IntervalObstacleShort { get; set; } = 100;
    public float IntervalCoin { get; set; } = 100;
    public float StepIncreaseObstacleTall { get; set; } = 0.05f;
    public float StepIncreaseThreeLane { get; set; } = 0.05f;
    public float StepIncreaseObstacleShort { get; set; } = 0.05f;
    public float StepIncreaseCoins { get; set; } = 0.05f;

    public float ScorePerTile { get; set; }
    public float ScorePerCoin { get; set; } = 1;

    /// <summary>Way that each half of a jump takes.</summary>
    public float JumpDistance { get; set; } = 3;
    public float JumpHeight { get; set; } = 1.5f;

    // Seconds.
    public float SlideStartLength { get; set; } = 0.1f;
    public float SlideLoopLength { get; set; } = 0.5f;
    public float SlideEndLength { get; set; } = 0.1f;

    // The bar: what it loses in a frame, by how much more after each interval, what a coin gives back, when one is warned.
    public float InitialLifeDrainRate { get; set; } = 0.0005f;
    public float LifeDrainDecreaseStep { get; set; } = 0.0001f;
    public float LifeDecreaseDistanceInterval { get; set; } = 500;
    public float LifeRestoreOnCoinCollect { get; set; } = 0.1f;
    public float SurvivalWarningThreshold { get; set; } = 0.1f;

    /// <summary>How quickly the legs move.</summary>
    public float MinimumVisualSpeed { get; set; } = 1;
    public float MaximumVisualSpeed { get; set; } = 2;

    /// <summary>"r,g,b", each 0 to 255.</summary>
    public string FogColor { get; set; } = "";
    public float FogDensity { get; set; } = 0.014f;

    public int PowerupSupermanDistance { get; set; } = 100;
    public float SupermanSpeedMultiplier { get; set; } = 2;
    public float ScoreBonusMultiplier { get; set; } = 5.5f;
    public float BananaPremiumMultiplier { get; set; } = 2;
    public float MagnetEffectRadius { get; set; } = 15;
    public float ProbabilityPowerup { get; set; } = 0.000001f;

    /// <summary>Not used, like <see cref="StepIncreasePowerups"/>: power-ups keep their chance.</summary>
    public int IntervalPowerup { get; set; } = 1000;
    public float StepIncreasePowerups { get; set; } = 0.000001f;

    // How often each kind comes, beside the others.
    public int ProbabilityMagnet { get; set; } = 1;
    public int ProbabilitySuperman { get; set; } = 2;
    public int ProbabilityShield { get; set; } = 3;
    public int ProbabilityX2 { get; set; } = 4;
    public int ProbabilityBananaPremium { get; set; } = 4;

    public GameType gameType { get; private set; }
    public RunnerSounds sounds { get; private set; } = new();

    public static RunnerParameters Read(XDocument config)
    {
        var root = config.Element("RunnerConfig") ?? throw new FormatException("There is no <RunnerConfig>");
        var parameters = ActivityConfig.Read<RunnerParameters>(root);
        parameters.gameType = XMLHelper.GetChildEnum(root, "GameType", GameType.Normal);
        parameters.sounds = ActivityConfig.Read<RunnerSounds>(root.Element("SoundIds"));
        return parameters;
    }

    /// <summary>Where the middle of a lane lies, from the middle of the street.</summary>
    public float GetLanePosition(int lane) => (lane - NumberOfLanes / 2) * DistanceBetweenLanes;

    /// <summary>The lane whose middle is nearest.</summary>
    public int GetLane(float position) => (int)MathF.Round(position / DistanceBetweenLanes) + NumberOfLanes / 2;
}

public sealed class RunnerSounds
{
    public string DiamondCollect { get; set; } = "runner-diamond-collect";
    public string Jump { get; set; } = "runner-jump";
    public string Slide { get; set; } = "runner-slide";
    public string ObstacleLow { get; set; } = "runner-bump-swamp";
    public string ObstacleHigh { get; set; } = "runner-bump-big_obstacle";
    public string Fail { get; set; } = "runner-failure";
    public string Warning { get; set; } = "";
    public string DiamondCollectFeedback { get; set; } = "runner-diamond-collect-feedback";
    public string Music { get; set; } = "london-runner";
}

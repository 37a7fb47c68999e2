namespace Nuvra.Activities.Breakout;

public sealed class BreakoutSettings
{
    /// <summary>Cells in a row, one of them for another ball.</summary>
    public int Columns { get; set; }

    /// <summary>Seconds from the loss to the end of the game.</summary>
    public float LosingDelay { get; set; }

    /// <summary>Degrees above the horizon below which nothing is fired.</summary>
    public float OffsetDirection { get; set; }

    /// <summary>A ball that hits so many walls in a row gets a fan in its way.</summary>
    public int MaxWallHits { get; set; }

    /// <summary>Seconds from one ball to the next.</summary>
    public float SpawnDelay { get; set; }

    /// <summary>The picture is 2 high.</summary>
    public float BallSpeed { get; set; }

    /// <summary>How far apart all tumbles at the loss, and how high it jumps before.</summary>
    public int LoseDropX { get; set; }
    public int LoseDropY { get; set; }

    /// <summary>How often a horn blows along its column, 0 to 1.</summary>
    public float LaserVerticalProbability { get; set; }

    /// <summary>Shares of the shapes, in the order of the templates.</summary>
    public float SquareProbability { get; set; }
    public float TriangleProbability { get; set; }
    public float Triangle90Probability { get; set; }
    public float Triangle180Probability { get; set; }
    public float Triangle270Probability { get; set; }
    public float RhombusProbability { get; set; }
    public float HexagonProbability { get; set; }

    public float[] ShapeShares => [SquareProbability, TriangleProbability, Triangle90Probability, Triangle180Probability, Triangle270Probability, RhombusProbability, HexagonProbability];
}

public sealed class BreakoutLevel
{
    public int ScorePerBrick { get; set; }

    /// <summary>Points of one play that lead to the next level.</summary>
    public int ScoreToLevelUp { get; set; }

    /// <summary>The number of the first row.</summary>
    public int StartingBrickNumber { get; set; }

    /// <summary>How much each further row grows.</summary>
    public int IncreaseBrickNumber { get; set; }

    /// <summary>Each row whose count can be divided by this has twice the number; 0 for none.</summary>
    public int LevelToDouble { get; set; }

    /// <summary>What bricks and pickups leave; for whoever reads the file.</summary>
    public float EmptyProbability { get; set; }
    public float BrickProbability { get; set; }
    public float PowerupProbability { get; set; }

    /// <summary>Shares among the pickups.</summary>
    public float BallProbability { get; set; }
    public float AngleProbability { get; set; }
    public float LaserProbability { get; set; }
}

public sealed class BreakoutSounds
{
    public string Music { get; set; } = "devad-breakout-music";
    public string Intro { get; set; } = "intro";
    public string HitBlock { get; set; } = "hit-block";
    public string BreakBlock { get; set; } = "break-block";
    public string ExtraBall { get; set; } = "extra-ball";
    public string Laser { get; set; } = "laser";
    public string Lose { get; set; } = "lose";
    public string Swish { get; set; } = "swish";
    public string Launch { get; set; } = "breakout-launch";
    public string Row { get; set; } = "breakout-row";
    public string LevelUp { get; set; } = "breakout-level-up";
}

public sealed class BreakoutConfig
{
    public BreakoutSettings Settings { get; set; } = new();
    public BreakoutLevel[] Levels { get; set; } = [];
    public BreakoutSounds AudioIds { get; set; } = new();
}

namespace Nuvra.Activities.Bricks;

public sealed class BricksSettings
{
    /// <summary>Houses in a row, and rows at the beginning.</summary>
    public int Columns { get; set; }
    public int StartingRows { get; set; }

    /// <summary>Balls that may be lost.</summary>
    public int Lives { get; set; }

    /// <summary>Of a ball, in a physics step; the picture is 2 high.</summary>
    public float Speed { get; set; }

    /// <summary>How far a power-up falls in a frame.</summary>
    public float PowerupDropSpeed { get; set; }

    /// <summary>Seconds.</summary>
    public float PowerupDuration { get; set; }

    /// <summary>What the speed is multiplied with in slow motion.</summary>
    public float PowerupSlower { get; set; }

    /// <summary>Seconds between two shots, and the push that each gets.</summary>
    public float PowerupShootFreq { get; set; }
    public float PowerupShootSpeed { get; set; }

    /// <summary>The level rises whenever so many more rows have gone.</summary>
    public float RowsToDelta { get; set; }

    /// <summary>Shares of houses that need 1 to 5 hits, and what each level adds to them.</summary>
    public float Level1BrickChance { get; set; }
    public float Level2BrickChance { get; set; }
    public float Level3BrickChance { get; set; }
    public float Level4BrickChance { get; set; }
    public float Level5BrickChance { get; set; }
    public float Level1BrickDelta { get; set; }
    public float Level2BrickDelta { get; set; }
    public float Level3BrickDelta { get; set; }
    public float Level4BrickDelta { get; set; }
    public float Level5BrickDelta { get; set; }

    /// <summary>How many houses hide something, and what each level adds.</summary>
    public float PowerupChance { get; set; }
    public float PowerupDelta { get; set; }

    /// <summary>Paint of a house that needs 1 to 5 more hits.</summary>
    public Color Level1BrickColor { get; set; } = Color.White;
    public Color Level2BrickColor { get; set; } = Color.White;
    public Color Level3BrickColor { get; set; } = Color.White;
    public Color Level4BrickColor { get; set; } = Color.White;
    public Color Level5BrickColor { get; set; } = Color.White;

    /// <summary>Of a ball that flies through everything.</summary>
    public Color PenetratePowerupColor { get; set; } = Color.White;

    /// <summary>For whoever reads the file.</summary>
    public float NoBrickChance { get; set; }
    public float NoBrickDelta { get; set; }
    public float PowerupEmbiggen { get; set; }
    public float Delay { get; set; }
}

public sealed class BricksSounds
{
    public string Music { get; set; } = "activity-bricks-hollywood-music";
    public string Lose { get; set; } = "activity-bricks-hollywood-Lose";
    public string NewRow { get; set; } = "activity-bricks-hollywood-NewRow";
    public string BrickHit { get; set; } = "activity-bricks-hollywood-BrickHit";
    public string BrickDestroy { get; set; } = "activity-bricks-hollywood-BrickDestroy";
    public string BallLaunch { get; set; } = "activity-bricks-hollywood-BallLaunch";
    public string BallLost { get; set; } = "activity-bricks-hollywood-BallLost";
    public string BallSticky { get; set; } = "activity-bricks-hollywood-BallSticky";
    public string PowerupFire { get; set; } = "activity-bricks-hollywood-PowerupFire";
    public string PowerupLaser { get; set; } = "activity-bricks-hollywood-PowerupLaser";
    public string Drum { get; set; } = "activity-bricks-hollywood-Drum";
    public string PowerupCaught { get; set; } = "activity-bricks-hollywood-PowerupCaught";
}

public sealed class BricksConfig
{
    public BricksSettings Settings { get; set; } = new();
    public BricksSounds AudioIds { get; set; } = new();

    public float[] BrickChances => [Settings.Level1BrickChance, Settings.Level2BrickChance, Settings.Level3BrickChance, Settings.Level4BrickChance, Settings.Level5BrickChance];
    public float[] BrickDeltas => [Settings.Level1BrickDelta, Settings.Level2BrickDelta, Settings.Level3BrickDelta, Settings.Level4BrickDelta, Settings.Level5BrickDelta];
    public Color[] BrickColors => [Settings.Level1BrickColor, Settings.Level2BrickColor, Settings.Level3BrickColor, Settings.Level4BrickColor, Settings.Level5BrickColor];
}

namespace Nuvra.Activities.Runes;

public sealed class RunesSettings
{
    /// <summary>Seconds for all levels together; they run only while one looks for pairs.</summary>
    public int gameTime { get; set; }

    /// <summary>The last seconds, which are heard.</summary>
    public int criticalTime { get; set; }

    /// <summary>Seconds after a pair in which the next one is worth more.</summary>
    public int bonusTime { get; set; }

    public int matchPoint { get; set; }
    public int bonusPoint { get; set; }
    public int penaltyPoint { get; set; }

    /// <summary>Radius of the inner ring; the outer one's is twice as large. 0 lays the stones out in a grid, which does not turn.</summary>
    public int circleSize { get; set; }

    /// <summary>Seconds in which a ring turns by one place.</summary>
    public int rotationDuration { get; set; }

    /// <summary>Seconds in which a stone flies in or out.</summary>
    public int initMoveTime { get; set; }

    public float flipTime { get; set; }

    /// <summary>Seconds in which one sees two stones that differ, and the last pair of a level.</summary>
    public float flipDelay { get; set; }

    /// <summary>How long a stone rises or sinks, and how far: it stays within the two depths.</summary>
    public float floatTimeMin { get; set; }
    public float floatTimeMax { get; set; }
    public float floatMin { get; set; }
    public float floatMax { get; set; }
}

public sealed class RunesLevel
{
    /// <summary>Not used: levels come in the order in which they are written.</summary>
    public int index { get; set; }

    /// <summary>Seconds in which all faces show.</summary>
    public int RevealTime { get; set; }

    /// <summary>How often the rings turn. Both turn at once, as often as the lazier one.</summary>
    public int RotationsCountInner { get; set; } = 1;
    public int RotationsCountOuter { get; set; } = 1;

    /// <summary>A letter for each turn: L to the left, any other to the right.</summary>
    public string RotationsOrderInner { get; set; } = "L";
    public string RotationsOrderOuter { get; set; } = "R";

    public int NumberOfPairs { get; set; }

    /// <summary>So many colours there are, 1 to 4.</summary>
    public int FamiliesToUse { get; set; }

    /// <summary>The pictures of each colour, from 1 to 6: the higher, the more alike.</summary>
    public int DifficultyMinimum { get; set; }
    public int DifficultyMaximum { get; set; }
}

public sealed class RunesSounds
{
    public string Music { get; set; } = "runes-activity";
    public string TimerCountdown { get; set; } = "timer-countdown";
    public string TimerEnd { get; set; } = "timer-end";
    public string TimerBonus { get; set; } = "timer-bonus";
    public string RunesClicked { get; set; } = "RunesClicked";
    public string RunesMatched { get; set; } = "RunesMatched";
    public string RunesWrong { get; set; } = "RunesWrong";
    public string RunesAdvanceLevel { get; set; } = "RunesAdvanceLevel";
    public string RunesTurn { get; set; } = "";
}

public sealed class RunesConfig
{
    public RunesSettings Settings { get; set; } = new();
    public RunesLevel[] Levels { get; set; } = [];
    public RunesSounds AudioIds { get; set; } = new();
}

namespace Nuvra.Activities.SafeCrack;

public sealed class SafeCrackSettings
{
    /// <summary>Degrees by which the wheel turns in each frame.</summary>
    public float speed { get; set; }

    /// <summary>Seconds in which nothing can be pressed, after a code and after a mistake.</summary>
    public float delay { get; set; }

    /// <summary>How much faster it gets with each code after those of the last level.</summary>
    public float speedFactorBeyondLastLevel { get; set; }

    /// <summary>Not used, like <see cref="shakeDecay"/> and <see cref="shakeIntensity"/>: each code counts 1, and nothing shakes.</summary>
    public int pointsPerSuccess { get; set; }
    public float shakeDecay { get; set; }
    public float shakeIntensity { get; set; }
}

public sealed class SafeCrackLevel
{
    /// <summary>Not used: levels come in the order in which they are written.</summary>
    public int index { get; set; }

    /// <summary>Digits in the code.</summary>
    public int combinationLength { get; set; }

    /// <summary>So many different ones there are, from 0 on.</summary>
    public int combinationDigits { get; set; }

    /// <summary>No digit comes twice in a row: the second one wants a tap so quick that beginners lose.</summary>
    public bool noTwins { get; set; }

    /// <summary>They are dealt to the fields by chance.</summary>
    public bool randomDigits { get; set; }

    /// <summary>Fields on the wheel.</summary>
    public int circleSectors { get; set; }

    /// <summary>How much faster the wheel turns than at first: 1 is twice as fast.</summary>
    public float speedFactor { get; set; }
}

public sealed class SafeCrackSounds
{
    public string Music { get; set; } = "safecrack-music";
    public string Click { get; set; } = "safecrack-click";
    public string Wrong { get; set; } = "safecrack-wrong";
    public string Tick { get; set; } = "";
    public string Right { get; set; } = "";
    public string Open { get; set; } = "";
}

public sealed class SafeCrackConfig
{
    public SafeCrackSettings Settings { get; set; } = new();
    public SafeCrackLevel[] Levels { get; set; } = [];
    public SafeCrackSounds AudioIds { get; set; } = new();
}

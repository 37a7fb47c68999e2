using System.Numerics;
using System.Xml.Linq;

namespace Nuvra.Activities.DevadHockey;

/// <summary>What designers set. Lengths are units of the world, speeds units a second; "Delta" is what each of the player's goals adds.</summary>
public sealed class HockeyConfig
{
    /// <summary>Seconds on the clock.</summary>
    public int gameTime { get; set => field = Math.Max(1, value); } = 1;

    /// <summary>With fewer seconds left, each one is heard.</summary>
    public int criticalTime { get; set; }

    public int aiSpeed { get; set; }
    public int aiSpeedDelta { get; set; }

    /// <summary>A shove is the way to the puck times this; below 50 × mass × drag it stops before it gets there.</summary>
    public int aiForce { get; set; }
    public int aiForceDelta { get; set; }

    /// <summary>A puck that comes so near may be attacked.</summary>
    public int aiRadius { get; set; }
    public int aiRadiusDelta { get; set; }

    /// <summary>A puck that is so near is followed up and down.</summary>
    public int trackDistance { get; set; }
    public int trackDelta { get; set; }

    /// <summary>How far the computer may be from its start before it walks back.</summary>
    public int distanceFromStart { get; set; }

    /// <summary>Not used, like <see cref="playerSpeed"/>, <see cref="introDelay"/> and <see cref="multiDuration"/>.</summary>
    public int distanceDelta { get; set; }
    public int playerSpeed { get; set; }
    public float introDelay { get; set; }
    public float multiDuration { get; set; }

    /// <summary>0 to 1.</summary>
    public float aiAttackChance { get; set; }
    public float aiAttackChanceDelta { get; set; }

    /// <summary>Above this speed the puck is braked by the rest times <see cref="puckDrag"/>.</summary>
    public int puckMaxSpeed { get; set; }
    public int puckSpeedDelta { get; set; }
    public float puckDrag { get; set; }
    public float puckDragDelta { get; set; }

    /// <summary>Seconds of joy after a goal.</summary>
    public float goalEffectDuration { get; set; }

    /// <summary>Where the glow at a goal begins, 0 to 1 of its way.</summary>
    public float goalEffectSpeed { get; set; }

    public Vector2 rightPlayerStartPos { get; set; }
    public Vector2 leftPlayerStartPos { get; set; }
    public Vector2 centerPuckStartPos { get; set; }
    public Vector2 rightPuckStartPos { get; set; }
    public Vector2 leftPuckStartPos { get; set; }

    public HockeyStrings strings { get; private set; } = new();
    public HockeySounds sounds { get; private set; } = new();

    public static HockeyConfig Read(XElement root)
    {
        var config = ActivityConfig.Read<HockeyConfig>(root.Element("Settings"));
        config.strings = ActivityConfig.Read<HockeyStrings>(root.Element("Strings"));
        config.sounds = ActivityConfig.Read<HockeySounds>(root.Element("AudioIds"));
        return config;
    }
}

public sealed class HockeyStrings
{
    public string start_osf { get; set; } = "התחילו!";
    public string goal_osf { get; set; } = "גול!";
}

public sealed class HockeySounds
{
    public string Music { get; set; } = "viz-Hockey-theme";
    public string TimerCountdown { get; set; } = "timer-countdown";
    public string TimerEnd { get; set; } = "timer-end";
    public string PuckBounce { get; set; } = "score-count";
    public string PuckHit { get; set; } = "score-count";
    public string GoalPlayer { get; set; } = "score-count";
    public string GoalAI { get; set; } = "score-count";
}

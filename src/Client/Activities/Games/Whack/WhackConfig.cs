using System.Globalization;
using System.Xml.Linq;

namespace Nuvra.Activities.Whack;

public sealed class WhackSettings
{
    public int Lives { get; set; }

    /// <summary>Seconds from the last life to the end of the game.</summary>
    public float EndDelay { get; set; }
}

/// <summary>Somebody who pops up.</summary>
public sealed class WhackMoleType
{
    public int ID { get; set; }

    /// <summary>Digits: its picture is "bandit_" with them.</summary>
    public string Sprite { get; set; } = "";

    /// <summary>Taps needed; 0 is somebody to leave alone.</summary>
    public int Hits { get; set; }

    /// <summary>Seconds for which it stays up.</summary>
    public float Peek { get; set; }
    public int Score { get; set; }

    /// <summary>Seconds of the way up, and of the way down.</summary>
    public float Speed { get; set; }

    /// <summary>How far it rises.</summary>
    public float Height { get; set; }
}

public sealed class WhackWave
{
    /// <summary>Hits until the next wave.</summary>
    public int TotalMoles { get; set; }

    // Seconds between two that pop up, drawn once for the wave.
    public float DelayMin { get; set; }
    public float DelayMax { get; set; }

    /// <summary>A weight for each kind, in their order.</summary>
    public float[] TypeProbability { get; set; } = [];
}

public sealed class WhackStrings
{
    /// <summary>Not used: the banner's text stands in the template.</summary>
    public string StartOSF { get; set; } = "התחילו";
}

public sealed class WhackSounds
{
    public string Music { get; set; } = "activity-Whack-hollywood-music";
    public string Hit { get; set; } = "activity-Whack-hollywood-Hit";
    public string LoseLife { get; set; } = "activity-Whack-hollywood-LoseLife";
    public string Leaving { get; set; } = "activity-Whack-hollywood-Leaving";

    /// <summary>Not played.</summary>
    public string Cacti { get; set; } = "activity-Whack-hollywood-Cacti";
    public string Lose { get; set; } = "activity-Whack-hollywood-Lose";

    /// <summary>A tap after which others are needed.</summary>
    public string Tickle { get; set; } = "activity-Whack-hollywood-Tickle";

    /// <summary>Somebody was tickled who only wanted to be nice.</summary>
    public string Sorry { get; set; } = "activity-Whack-hollywood-Sorry";
}

public sealed class WhackConfig
{
    public WhackConfig(XElement root)
    {
        Settings = ActivityConfig.Read<WhackSettings>(root.Element("Settings"));
        MoleTypes = [.. (root.Element("Moles")?.Elements() ?? []).Select(ActivityConfig.Read<WhackMoleType>)];
        Waves = [.. (root.Element("Waves")?.Elements() ?? []).Select(ActivityConfig.Read<WhackWave>)];
        Strings = ActivityConfig.Read<WhackStrings>(root.Element("Strings"));
        Sounds = ActivityConfig.Read<WhackSounds>(root.Element("AudioIds"));
        if (Waves.Length == 0)
            throw new FormatException("<Waves> is empty");
        if (MoleTypes.FirstOrDefault(static type => !int.TryParse(type.Sprite, NumberStyles.None, CultureInfo.InvariantCulture, out _)) is { } nameless)
            throw new FormatException($"<Moles>: Sprite=\"{nameless.Sprite}\" is no number");
        if (Array.FindIndex(Waves, wave => wave.TypeProbability.Length is 0 || wave.TypeProbability.Length > MoleTypes.Length) is >= 0 and var index)
            throw new FormatException($"<Waves>: TypeProbability of number {index + 1} needs a weight for each of the {MoleTypes.Length} kinds");
    }

    public WhackSettings Settings { get; }
    public WhackMoleType[] MoleTypes { get; }
    public WhackWave[] Waves { get; }
    public WhackStrings Strings { get; }
    public WhackSounds Sounds { get; }
}

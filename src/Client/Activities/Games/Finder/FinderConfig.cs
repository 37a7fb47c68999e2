using System.Xml.Linq;

namespace Nuvra.Activities.Finder;

/// <summary>The numbers, the texts and the sounds, and what lies on the beach.</summary>
public sealed class FinderConfig
{
    /// <exception cref="ArgumentException">A picture has two names.</exception>
    public FinderConfig(XElement root)
    {
        Settings = ActivityConfig.Read<FinderSettings>(root.Element("Settings"));
        Sounds = ActivityConfig.Read<FinderSounds>(root.Element("AudioIds"));
        ItemNames = (root.Element("Items")?.Elements() ?? []).ToDictionary(static item => (string?)item.Attribute("Sprite") ?? "", static item => (string?)item.Attribute("Name") ?? "");
    }

    public FinderSettings Settings { get; }
    public FinderSounds Sounds { get; }

    /// <summary>What each picture is called.</summary>
    public IReadOnlyDictionary<string, string> ItemNames { get; }
}

public sealed class FinderSettings
{
    /// <summary>Seconds on the clock at the beginning.</summary>
    public int gameTime { get; set; }

    /// <summary>Below so many, each second sounds.</summary>
    public int criticalTime { get; set; }

    // Of the first beach.
    public int numItems { get; set; }
    public int numObjectives { get; set; }
    public int scorePerItem { get; set; }

    /// <summary>Seconds for each thing that was wanted, once all are found.</summary>
    public int timeBonusPerItem { get; set; }

    /// <summary>What so many wrong taps cost.</summary>
    public int mistakeScore { get; set; }
    public int mistakeAmount { get; set; }

    /// <summary>Seconds.</summary>
    public int hintDuration { get; set; }
    public int hintSize { get; set; }
    public int hintPrice { get; set; }
    public float hintFadeTime { get; set; }

    /// <summary>That something lies there twice, 0 to 1.</summary>
    public float chanceOfDouble { get; set; }

    // What is added for each further beach. Of a fraction only the whole part counts.
    public float itemDelta { get; set; }
    public float objectiveDelta { get; set; }
    public float doubleDelta { get; set; }
    public float scoreDelta { get; set; }
    public float timeBonusDelta { get; set; }
    public float hintDurationDelta { get; set; }
    public float hintSizeDelta { get; set; }
    public float mistakeScoreDelta { get; set; }
    public float mistakeAmountDelta { get; set; }

    // Known, but without any effect.
    public float hintMoveAmount { get; set; }
    public float hintMoveSpeed { get; set; }
    public float timeDelta { get; set; }
    public float hintPriceUseDelta { get; set; }
    public float hintPriceLevelDelta { get; set; }

    /// <summary>Seconds in which the first words fade.</summary>
    public int startTimer { get; set; }

    /// <summary>How far things lie from their places in the grid, in units of the sand.</summary>
    public float itemBorderSize { get; set; }
    public int cellSize { get; set; }

    /// <summary>Share by which a notch of the wheel scales the sand.</summary>
    public float zoomStep { get; set; }
    public float zoomMin { get; set; }
    public float zoomMax { get; set; }

    /// <summary>Seconds of the wave, for each way and between the two.</summary>
    public float waterMoveTime { get; set; }
    public float waterWaitTime { get; set; }

    public string ObjectivesLabel { get; set; } = "חפצים למציאה:";
    public string HintOSF_ConfirmButton { get; set; } = "שלם";
    public string HintOSF_Title { get; set; } = "העזרה תעלה לך";
    public string HintOSF_Label { get; set; } = "נק'";
}

public sealed class FinderSounds
{
    public string Music { get; set; } = "viz-finder-theme";
    public string HintMusic { get; set; } = "viz-finder-hint";
    public string SearchOSF { get; set; } = "search-osf";
    public string WavesIn { get; set; } = "waves-in";
    public string WavesOut { get; set; } = "waves-out";
    public string Correct { get; set; } = "correct-indication";
    public string Wrong { get; set; } = "wrong-indication";
    public string PointPenalty { get; set; } = "point-penalty";
    public string Zoom { get; set; } = "zoom";
    public string TimerCountdown { get; set; } = "timer-countdown";
    public string TimerEnd { get; set; } = "timer-end";
    public string HintButton { get; set; } = "hint-button";
    public string ScoreCount { get; set; } = "score-count";
}

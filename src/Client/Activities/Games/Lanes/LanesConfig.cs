using System.Xml.Linq;

namespace Nuvra.Activities.Lanes;

public sealed class LanesSettings
{
    /// <summary>Points of a good tap.</summary>
    public int Point { get; set; }

    /// <summary>Not used: there are three lives.</summary>
    public int MaxMistakes { get; set; }

    /// <summary>From how many points on good taps count more, and how many more points that takes with each level.</summary>
    public int MultiPointsStart { get; set; }
    public int MultiPointsDelta { get; set; }

    /// <summary>Seconds from one good tap to the next.</summary>
    public int MultiActiveTime { get; set; }

    /// <summary>Not used: the first is 1.</summary>
    public int MultiValueStart { get; set; }

    /// <summary>How much more good taps count from step to step, and at the most.</summary>
    public int MultiValueDelta { get; set; }
    public int MultiMax { get; set; }

    /// <summary>Seconds between two chunks, and how many fewer they are with each level.</summary>
    public float StartingSpawnDelay { get; set; }
    public float DelayDeltaPerLevel { get; set; }
    public float DelayBetweenLevels { get; set; }

    /// <summary>For levels beyond the list, once for each number of the level.</summary>
    public float MaxLevelTimeDelta { get; set; }
    public float MaxLevelSpeedDelta { get; set; }
}

public sealed class LanesStrings
{
    public string Start { get; set; } = "";

    /// <summary>Stands beside the level's number.</summary>
    public string Wave { get; set; } = "";
}

public sealed class LanesSounds
{
    public string Music { get; set; } = "lanes-activity";
    public string Intro { get; set; } = "piano-intro";
    public string GoodTap { get; set; } = "piano-note";
    public string BadTap { get; set; } = "piano-fake";
}

public sealed class LanesConfig
{
    public sealed class Level
    {
        public float time { get; set; }

        /// <summary>How far a tile moves in a physics step.</summary>
        public float speed { get; set; }

        /// <summary>The ids of what may come; twice is twice as often.</summary>
        public int[] chunks { get; set; } = [];
    }

    /// <summary>Tiles that come together; several chunks may have the same id.</summary>
    public sealed class Chunk
    {
        public int Id { get; set; }
        public Tile[] Tiles { get; set; } = [];
    }

    public sealed class Tile
    {
        public LanesObject.Type Type { get; set; }

        /// <summary>How many taps it wants, or its place in the order.</summary>
        public int Counter { get; set; }

        /// <summary>From 1 to 4.</summary>
        public int Lane { get; set; }

        /// <summary>From 0; higher ones come later.</summary>
        public int Row { get; set; }
    }

    public LanesSettings Settings { get; set; } = new();
    public Level[] Levels { get; set; } = [];
    public Chunk[] Chunks { get; set; } = [];
    public LanesStrings Strings { get; set; } = new();
    public LanesSounds AudioIds { get; set; } = new();

    public static LanesConfig Read(XElement root)
    {
        var config = ActivityConfig.Read<LanesConfig>(root);
        return config.Levels.Length > 0 && Array.TrueForAll(config.Levels, static level => level.chunks.Length > 0) ? config : throw new FormatException("Each of the lanes' levels needs chunks");
    }
}

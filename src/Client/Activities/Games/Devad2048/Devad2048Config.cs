using System.Xml.Linq;

namespace Nuvra.Activities.Devad2048;

public sealed class Devad2048Settings
{
    /// <summary>Seconds from the last push to the end of the game.</summary>
    public float LosingDelay { get; set; }

    /// <summary>Ice creams at the start, up to 16.</summary>
    public int MinStartingBlocks { get; set; }
    public int MaxStartingBlocks { get; set; }
    public int MinStartingLevel { get; set; }
    public int MaxStartingLevel { get; set; }

    /// <summary>What comes after each push: nearly always the lower one.</summary>
    public int MinNewSpawnLevel { get; set; }
    public int MaxNewSpawnLevel { get; set; }

    /// <summary>How often it is the higher one, 0 to 1.</summary>
    public float NewSpawnHighLevelChance { get; set; }
}

public sealed class Devad2048Strings
{
    /// <summary>What the pictures' names begin with, before "001" to "013".</summary>
    public string SpritePrefix { get; set; } = "";
}

public sealed class Devad2048Sounds
{
    public string Music { get; set; } = "devad-2048-music";
    public string Intro { get; set; } = "devad-2048-intro";
    public string Combine { get; set; } = "devad-2048-combine";
    public string Lose { get; set; } = "devad-2048-lose";
    public string Push { get; set; } = "devad-2048-push";
    public string Record { get; set; } = "devad-2048-record";
    public string Gasp { get; set; } = "devad-2048-gasp";
}

public sealed class Devad2048Config(XElement root)
{
    public Devad2048Settings Settings { get; } = ActivityConfig.Read<Devad2048Settings>(root.Element("Settings"));
    public Devad2048Strings Strings { get; } = ActivityConfig.Read<Devad2048Strings>(root.Element("Strings"));
    public Devad2048Sounds Sounds { get; } = ActivityConfig.Read<Devad2048Sounds>(root.Element("AudioIds"));
}

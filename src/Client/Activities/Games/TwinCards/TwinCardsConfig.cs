namespace Nuvra.Activities.TwinCards;

public sealed class TwinCardsSettings
{
    /// <summary>Seconds to play.</summary>
    public int Time { get; set; }

    /// <summary>Seconds lost by a wrong tap.</summary>
    public float Mistake { get; set; }

    /// <summary>Seconds in which a card slides to its place.</summary>
    public float CardSpeed { get; set; }

    /// <summary>Not used.</summary>
    public float Delay { get; set; }
}

public sealed class TwinCardsStrings
{
    public string Ready { get; set; } = "";
    public string Done { get; set; } = "";
}

public sealed class TwinCardsSounds
{
    public string Music { get; set; } = "";
    public string Intro { get; set; } = "";

    /// <summary>Not used: a tap sounds like what it was, <see cref="Match"/> or <see cref="Mistake"/>.</summary>
    public string Click { get; set; } = "";
    public string Match { get; set; } = "";
    public string Mistake { get; set; } = "";
    public string Slide { get; set; } = "";
    public string Tick { get; set; } = "";
    public string Lose { get; set; } = "";
}

public sealed class TwinCardsConfig
{
    public TwinCardsSettings Settings { get; set; } = new();
    public TwinCardsStrings Strings { get; set; } = new();
    public TwinCardsSounds AudioIds { get; set; } = new();
}

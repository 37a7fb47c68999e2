namespace Nuvra.Activities.Diner;

public sealed class DinerSettings : CounterSettings
{
    /// <summary>Cells for what can be pressed.</summary>
    public int IngTotal { get; set; }

    /// <summary>Seconds that a wrong piece of the order blinks.</summary>
    public float Highlight { get; set; }

    /// <summary>Pictures: of a locked cell, the top piece, the bottom piece, and then what goes between them, as it is unlocked.</summary>
    public string[] Ingredients { get; set; } = [];
}

public sealed class DinerLevel : CounterLevel
{
    /// <summary>Pieces between top and bottom.</summary>
    public int ingMin { get; set; }
    public int ingMax { get; set; }

    /// <summary>Unlocked pieces, with the bottom one.</summary>
    public int types { get; set; }

    /// <summary>Share of the patience that a wrong tray costs.</summary>
    public float mistakeCost { get; set; }
}

public sealed class DinerConfig : CounterConfig
{
    public DinerSettings Settings { get; set; } = new();
    public DinerLevel[] Levels { get; set; } = [];

    public override CounterSettings Common => Settings;
    public override IReadOnlyList<CounterLevel> AllLevels => Levels;

    protected override IEnumerable<string> FindFaults(int level)
    {
        var (least, most, types) = (Levels[level].ingMin, Levels[level].ingMax, Levels[level].types);
        if (most < least || least < 0)
            yield return $"ingMin {least} to ingMax {most} is no range";
        if (types < (most > 0 ? 2 : 1))
            yield return $"{types} types are too few";
        if (types + 1 > Settings.IngTotal)
            yield return $"{types} types and the top piece do not fit into {Settings.IngTotal} cells";
        if (types + 2 > Settings.Ingredients.Length)
            yield return $"{types} types need {types + 2} Ingredients";
    }
}

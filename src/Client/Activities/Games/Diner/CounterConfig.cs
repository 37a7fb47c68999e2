namespace Nuvra.Activities.Diner;

public class CounterSettings
{
    /// <summary>Seconds before the next guest sets out, and before the end after the last napkin.</summary>
    public int Delay { get; set; }

    /// <summary>Seconds that a guest takes to walk in, and out.</summary>
    public float CustomerTime { get; set; }

    /// <summary>Figures to draw from.</summary>
    public int CustomerTypes { get; set; }
}

public class CounterLevel
{
    /// <summary>Guests to serve before the next level.</summary>
    public int customers { get; set; }

    /// <summary>Seconds that each of them waits.</summary>
    public float patience { get; set; }
}

public sealed class CounterSounds
{
    public string Music { get; set; } = "";
    public string Intro { get; set; } = "";
    public string NewCustomer { get; set; } = "";
    public string HappyCustomer { get; set; } = "";
    public string UpsetCustomer { get; set; } = "";
    public string AngryCustomer { get; set; } = "";
    public string Bell { get; set; } = "";
    public string Click { get; set; } = "";
    public string Lose { get; set; } = "";
}

/// <summary>What every counter's document holds, whatever is sold there.</summary>
public abstract class CounterConfig
{
    public CounterSounds AudioIds { get; set; } = new();

    public abstract CounterSettings Common { get; }
    public abstract IReadOnlyList<CounterLevel> AllLevels { get; }

    /// <summary>All that would stop a game half way, each with its entry.</summary>
    public IEnumerable<string> FindFaults()
    {
        if (AllLevels.Count == 0)
            yield return "Levels: there is none";
        if (Common.CustomerTypes < 1)
            yield return "Settings: CustomerTypes must be 1 or more";
        for (var i = 0; i < AllLevels.Count; i++)
        {
            if (AllLevels[i].patience <= 0)
                yield return $"Level {i + 1}: patience must be more than 0";
            foreach (var fault in FindFaults(i))
                yield return $"Level {i + 1}: {fault}";
        }
    }

    /// <param name="level">Its place in the list.</param>
    protected abstract IEnumerable<string> FindFaults(int level);
}

using System.Xml.Linq;

namespace Nuvra.Activities.Flight;

/// <summary>Settings that moth and goat share. Each is a child element of its name; what is missing keeps its value here.</summary>
public abstract class FlightConfig
{
    /// <summary>Units between two pieces of the background.</summary>
    public float backgroundInterval { get; set; }

    public int scorePerCoin { get; set; } = 1;

    /// <summary>What each point is worth when all is counted together at the end.</summary>
    public int finalScorePerCoin { get; set; } = 10;

    /// <summary>Seconds for each point that is counted.</summary>
    public float scoreCountSpeed { get; set; } = 0.05f;

    public float waitBeforeEnding { get; set; } = 1.5f;
    public string collisionFX { get; set; } = "";
    public string bounceFX { get; set; } = "";
    public string musicTrack { get; set; } = "";

    /// <exception cref="FormatException">There is no such setting, or its value does not fit.</exception>
    public static T Read<T>(XElement root) where T : FlightConfig, new()
    {
        var config = new T();
        foreach (var element in root.Elements())
        {
            // Some are written with a capital.
            var name = char.ToLowerInvariant(element.Name.LocalName[0]) + element.Name.LocalName[1..];
            var property = typeof(T).GetProperty(name) ?? throw new FormatException($"<{root.Name}> has no {element.Name}");
            property.SetValue(config, ValueText.Read(element.Value.Trim(), property.PropertyType));
        }
        return config;
    }
}

using System.Xml.Linq;

namespace Nuvra.Packer;

/// <summary>The colours of the interface: single ones by name, and for every solid control a ramp of four.</summary>
internal sealed class Palette
{
    /// <summary>Where it lies in the content folder.</summary>
    public const string File = "palette.xml";

    private readonly Dictionary<string, XElement> m_ramps;

    public Palette(XElement root)
    {
        m_ramps = root.Elements("ramp").ToDictionary(static ramp => ramp.Attribute("name")!.Value);
        Colors = root.Attributes().Select(static attribute => KeyValuePair.Create(attribute.Name.LocalName, attribute.Value))
            .Concat(m_ramps.Keys.SelectMany(name => Ramp(name).Select(color => KeyValuePair.Create($"{name}.{color.Key}", color.Value)))).ToDictionary();
    }

    /// <summary>All colours: "ink", "green.dark".</summary>
    public IReadOnlyDictionary<string, string> Colors { get; }

    /// <summary>Light, base, dark and edge of a ramp.</summary>
    /// <exception cref="FormatException">There is none of that name.</exception>
    public IEnumerable<KeyValuePair<string, string>> Ramp(string name) => m_ramps.TryGetValue(name, out var ramp)
        ? ramp.Attributes().Where(static attribute => attribute.Name != "name").Select(static attribute => KeyValuePair.Create(attribute.Name.LocalName, attribute.Value))
        : throw new FormatException($"The palette has no ramp '{name}'");
}

using System.Globalization;
using System.Xml;
using System.Xml.Linq;

namespace Nuvra.Packer;

/// <summary>Where faults in a sound's text go.</summary>
internal delegate void SoundFault(int line, int column, string text);

/// <summary>Reads one element's attributes; bad values and unknown names are reported, and reading goes on.</summary>
internal sealed class SoundXml(XElement element, SoundFault fault)
{
    private readonly HashSet<string> m_known = [];

    public XElement Element => element;

    public string Text(string name, string otherwise = "")
    {
        m_known.Add(name);
        return element.Attribute(name)?.Value ?? otherwise;
    }

    public float Number(string name, float otherwise, float from, float to)
    {
        var text = Text(name);
        if (text.Length == 0 && element.Attribute(name) == null)
            return otherwise;
        if (TryNumber(text, out var value) && value >= from && value <= to)
            return value;
        Fault(name, string.Create(CultureInfo.InvariantCulture, $"'{text}' is no {name}: a number from {from} to {to} is expected"));
        return otherwise;
    }

    /// <summary>Reports something about an attribute, or about the element where it has none of that name.</summary>
    public void Fault(string attribute, string text) => Fault(element.Attribute(attribute) as IXmlLineInfo ?? element, text);

    public void Fault(string text) => Fault(element, text);

    /// <summary>To be called when all known attributes were read.</summary>
    public void ReportUnknown()
    {
        foreach (var attribute in element.Attributes())
            if (!m_known.Contains(attribute.Name.LocalName))
                Fault(attribute.Name.LocalName, $"<{element.Name}> has no attribute '{attribute.Name}'; it knows {string.Join(", ", m_known.Order())}");
    }

    private void Fault(IXmlLineInfo place, string text) => fault(place.LineNumber, place.LinePosition, text);

    public static bool TryNumber(ReadOnlySpan<char> text, out float value) =>
        float.TryParse(text, NumberStyles.Float, CultureInfo.InvariantCulture, out value) && float.IsFinite(value);
}

using System.Xml.Linq;
using Nuvra.Engine;

namespace Nuvra.Demo;

/// <summary>All words of the scene in the language that is on, by the names of the labels that show them.</summary>
internal sealed class Texts
{
    private Dictionary<string, string> m_texts = [];

    public bool Hebrew { get; private set; }

    public IEnumerable<string> Names => m_texts.Keys;

    public string this[string name] => m_texts.GetValueOrDefault(name, name);

    public void Read(string xml, bool hebrew)
    {
        Hebrew = hebrew;
        m_texts = XElement.Parse(xml).Elements().ToDictionary(
            static text => text.Attribute("name")!.Value,
            static text => RightToLeft.IsMostlyHebrew(text.Value) ? RightToLeft.Fix(text.Value) : text.Value);
    }
}

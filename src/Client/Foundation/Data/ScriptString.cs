using System.Text;
using System.Xml;
using System.Xml.Linq;

namespace Nuvra.Client.Data;

/// <summary>
/// XML inside JSON records: sibling elements without a root, every "&lt;" written as "[" and every "&gt;" as "]".
/// </summary>
public static class ScriptString
{
    // Servers and older clients begin a script with this mark; readers take it for text between the elements.
    private const char BYTE_ORDER_MARK = '\uFEFF';

    private static readonly XmlWriterSettings SETTINGS = new()
    {
        ConformanceLevel = ConformanceLevel.Fragment,
        OmitXmlDeclaration = true,
    };

    /// <summary>The element that holds the script's sections. Fails with an <see cref="XmlException"/>.</summary>
    public static XElement Read(string script) =>
        Xml.Parse($"<script>{script.Replace('[', '<').Replace(']', '>')}</script>").Root!;

    public static string Write(Action<XmlWriter> writeSections)
    {
        var text = new StringBuilder().Append(BYTE_ORDER_MARK);
        using (var writer = XmlWriter.Create(text, SETTINGS))
            writeSections(writer);
        return text.Replace('<', '[').Replace('>', ']').ToString();
    }
}

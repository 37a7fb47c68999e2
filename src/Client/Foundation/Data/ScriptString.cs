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

    /// <summary>
    /// Lets a record take its sections from its script and gives what is left of that: nothing, or all of it when it
    /// cannot be read. A bad script costs the record only what stands in it.
    /// </summary>
    public static string Read(string? script, string record, Action<XElement> readSections)
    {
        if (string.IsNullOrEmpty(script))
            return "";
        try
        {
            readSections(Xml.Parse($"<script>{script.Replace('[', '<').Replace(']', '>')}</script>").Root!);
            return "";
        }
        catch (Exception fault)
        {
            App.Log.Error($"Error while extracting scriptData for {record} - {fault.Message}");
            return script;
        }
    }

    public static string Write(Action<XmlWriter> writeSections)
    {
        var text = new StringBuilder().Append(BYTE_ORDER_MARK);
        using (var writer = XmlWriter.Create(text, SETTINGS))
            writeSections(writer);
        return text.Replace('<', '[').Replace('>', ']').ToString();
    }
}

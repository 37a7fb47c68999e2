using System.Xml;
using System.Xml.Linq;

namespace Nuvra.Engine;

/// <summary>The one way in which XML is read here, whoever it comes from.</summary>
public static class Xml
{
    /// <summary>Longer texts are refused: nothing of ours comes near it.</summary>
    public const int LongestText = 16 << 20;

    private static readonly XmlReaderSettings s_settings = new()
    {
        // No document types and nothing fetched from elsewhere: such a text could read files or fill the memory.
        DtdProcessing = DtdProcessing.Prohibit,
        XmlResolver = null,
        MaxCharactersInDocument = LongestText,
        IgnoreComments = true,
        IgnoreProcessingInstructions = true,
        IgnoreWhitespace = true,
    };

    /// <summary>Reads a document whose elements know their lines; fails with an <see cref="XmlException"/>.</summary>
    public static XDocument Parse(string text)
    {
        using var reader = XmlReader.Create(new StringReader(text), s_settings);
        return XDocument.Load(reader, LoadOptions.SetLineInfo);
    }
}

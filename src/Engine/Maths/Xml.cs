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
    };

    /// <summary>Reads a document whose elements know their lines; fails with an <see cref="XmlException"/>.</summary>
    /// <param name="text">The document.</param>
    /// <param name="keepsSpaces">A text may be nothing but spaces; otherwise such a one is empty.</param>
    public static XDocument Parse(string text, bool keepsSpaces = false)
    {
        var settings = s_settings.Clone();
        settings.IgnoreWhitespace = !keepsSpaces;
        using var reader = XmlReader.Create(new StringReader(text), settings);
        return XDocument.Load(reader, LoadOptions.SetLineInfo);
    }
}

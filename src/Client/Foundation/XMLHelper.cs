/*
 * Converts between XML and typed values, and loads XML documents from the program's built-in text
 * assets. The typed readers fetch the raw text through GetAttributeString or GetChildString, which
 * turn a missing node or entry into null, and then parse it. Vectors, colours and enums share the
 * private parsers at the end, whichever place the text came from. PutChildObject and PutChildEnum
 * write elements that the child readers can take back.
 */
using System.Globalization;
using System.Numerics;
using System.Xml;
using System.Xml.Linq;

namespace Nuvra.Client.Foundation;

/// <summary>
/// How typed values are spelled in XML. A reader gives its default for what is missing. A malformed number or truth
/// value fails with a <see cref="FormatException"/> in an attribute (a number out of range with an
/// <see cref="OverflowException"/>) and gives the default in a child element.
/// </summary>
public static class XMLHelper
{
    /// <summary>
    /// Allows group separators, so "1,000" in a single-number attribute is 1000. Vectors and
    /// colours are split at the commas before their parts get here.
    /// </summary>
    private const NumberStyles ATTRIBUTE_FLOAT = NumberStyles.Float | NumberStyles.AllowThousands;
    /// <summary>
    /// Fixes the decimal point, so that files read the same under every system language.
    /// </summary>
    private static readonly CultureInfo CULTURE = CultureInfo.InvariantCulture;

    // ---- Documents

    /// <summary>A text that comes with the program, by its path with an ending: "XML/GameConfig.xml".</summary>
    public static XDocument? LoadResource(string path)
    {
        // Accepts a longer project path as well: "Assets/Resources/XML/GameConfig.xml" is looked
        // up as "XML/GameConfig". The path must contain a dot, because the last one decides where
        // the ending is cut off.
        const string folder = "/Resources/";
        var start = path.IndexOf(folder, StringComparison.Ordinal);
        if (start >= 0)
            path = path[(start + folder.Length)..];
        return LoadFromTextAsset(App.stage.Assets.BuiltIn<TextAsset>(path[..path.LastIndexOf('.')]));
    }

    public static XDocument? LoadFromTextAsset(TextAsset? textAsset) => textAsset == null ? null : Xml.Parse(textAsset.Text);

    // ---- Attributes

    public static string? GetAttributeString(XElement? node, string name, string? defaultValue = null) =>
        node?.Attribute(name)?.Value ?? defaultValue;

    /// <summary>
    /// Only a missing attribute gives the default; one that is present but empty reaches the parser
    /// and throws.
    /// </summary>
    public static int GetAttributeInt(XElement? node, string name, int defaultValue = 0) =>
        GetAttributeString(node, name) is { } text ? int.Parse(text, CULTURE) : defaultValue;

    public static float GetAttributeFloat(XElement? node, string name, float defaultValue = 0) =>
        GetAttributeString(node, name) is { } text ? ParseFloat(text) : defaultValue;

    public static bool GetAttributeBool(XElement? node, string name, bool defaultValue = false) =>
        GetAttributeString(node, name) is { } text ? bool.Parse(text) : defaultValue;

    /// <summary>
    /// A wrong number of parts gives the default, while a malformed part throws: "3" yields x and
    /// y, "3,a" fails.
    /// </summary>
    public static Vector2 GetAttributeVector2(XElement? node, string name, float x = 0, float y = 0) =>
        GetAttributeString(node, name)?.Split(',') is [var a, var b] ? new Vector2(ParseFloat(a), ParseFloat(b)) : new Vector2(x, y);

    public static Vector3 GetAttributeVector3(XElement? node, string name, float x = 0, float y = 0, float z = 0) =>
        GetAttributeString(node, name)?.Split(',') is [var a, var b, var c]
            ? new Vector3(ParseFloat(a), ParseFloat(b), ParseFloat(c))
            : new Vector3(x, y, z);

    /// <summary>Whole numbers from 0 to 255, with or without alpha.</summary>
    public static Color GetAttributeColor(XElement? node, string name, float r = 0, float g = 0, float b = 0, float a = 0) =>
        ParseColor(GetAttributeString(node, name), static part => int.Parse(part, CULTURE) / 255f) ?? new Color(r, g, b, a);

    public static T GetAttributeEnum<T>(XElement? node, string name, T defaultValue = default) where T : struct, Enum =>
        ParseEnum(GetAttributeString(node, name), defaultValue);

    // ---- Child elements

    public static string? GetChildString(XElement? node, string name, string? defaultValue = null) =>
        node?.Element(name)?.Value ?? defaultValue;

    /// <summary>
    /// TryParse refuses null, so missing, malformed and out-of-range text all end in the default.
    /// The style is wider than for attributes: "1,000" is 1000 here but throws in GetAttributeInt.
    /// </summary>
    public static int GetChildInt(XElement? node, string name, int defaultValue = 0) =>
        int.TryParse(GetChildString(node, name), NumberStyles.Any, CULTURE, out var value) ? value : defaultValue;

    public static long GetChildLong(XElement? node, string name, long defaultValue = 0) =>
        long.TryParse(GetChildString(node, name), NumberStyles.Any, CULTURE, out var value) ? value : defaultValue;

    public static float GetChildFloat(XElement? node, string name, float defaultValue = 0) =>
        float.TryParse(GetChildString(node, name), NumberStyles.Any, CULTURE, out var value) ? value : defaultValue;

    /// <summary>
    /// Takes "true" and "false" in any case; "1" is not a truth value and gives the default.
    /// </summary>
    public static bool GetChildBool(XElement? node, string name, bool defaultValue = false) =>
        bool.TryParse(GetChildString(node, name), out var value) ? value : defaultValue;

    /// <summary>
    /// The parts go through the throwing ParseFloat, so unlike a single number in a child element,
    /// a malformed part fails here instead of giving the default.
    /// </summary>
    public static Vector2 GetChildVector2(XElement? node, string name, float x = 0, float y = 0) =>
        GetChildString(node, name)?.Split(',') is [var a, var b] ? new Vector2(ParseFloat(a), ParseFloat(b)) : new Vector2(x, y);

    /// <summary>Numbers from 0 to 1, with or without alpha: not as in attributes.</summary>
    public static Color GetChildColor(XElement? node, string name, float r = 0, float g = 0, float b = 0, float a = 0) =>
        ParseColor(GetChildString(node, name), ParseFloat) ?? new Color(r, g, b, a);

    public static T GetChildEnum<T>(XElement? node, string name, T defaultValue = default) where T : struct, Enum =>
        ParseEnum(GetChildString(node, name), defaultValue);

    // ---- Writing

    /// <summary>Writes a text, number or truth value as an element of its own; nothing gives an empty element.</summary>
    public static void PutChildObject(XmlWriter writer, string name, object? value)
    {
        writer.WriteStartElement(name);
        // WriteValue does not accept null. The empty element reads back as an empty text through
        // GetChildString, but as the default through the number, truth and enum readers.
        if (value != null)
            writer.WriteValue(value);
        writer.WriteEndElement();
    }

    /// <summary>
    /// The lower-case spelling reads back because ParseEnum ignores case.
    /// </summary>
    public static void PutChildEnum(XmlWriter writer, string name, Enum? value) =>
        PutChildObject(writer, name, value?.ToString().ToLowerInvariant());

    private static float ParseFloat(string text) => float.Parse(text, ATTRIBUTE_FLOAT, CULTURE);

    /// <summary>
    /// An unknown name gives the default without failing, even in an attribute. Digits are accepted
    /// too and become the value of that number, whether or not T names it.
    /// </summary>
    private static T ParseEnum<T>(string? text, T defaultValue) where T : struct, Enum =>
        Enum.TryParse<T>(text, ignoreCase: true, out var value) ? value : defaultValue;

    /// <summary>
    /// The caller's parsePart sets the scale: "255,0,0" in an attribute and "1,0,0" in a child
    /// element are the same red. Null, for missing text or a count other than three or four, lets
    /// the caller use its own default; a malformed part throws.
    /// </summary>
    private static Color? ParseColor(string? text, Func<string, float> parsePart) => text?.Split(',') switch
    {
        [var r, var g, var b] => new Color(parsePart(r), parsePart(g), parsePart(b)),
        [var r, var g, var b, var a] => new Color(parsePart(r), parsePart(g), parsePart(b), parsePart(a)),
        _ => null,
    };
}

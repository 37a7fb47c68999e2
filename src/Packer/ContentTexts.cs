using System.Text.RegularExpressions;
using Nuvra.Engine;

namespace Nuvra.Packer;

/// <summary>
/// The texts of all languages. In lists and configurations {KEY} stands for one of them, so that one file makes the packages
/// of every language: "data" in Hebrew, "data_en_us" in English. {0} stays as it is.
/// </summary>
internal sealed partial class ContentTexts
{
    public const string OwnLanguage = "he_il";

    private readonly Dictionary<string, List<string>> m_tables = [];

    /// <summary>Languages that a package needs a translation for.</summary>
    public IEnumerable<string> Others => m_tables.Keys.Where(static language => language != OwnLanguage);

    /// <summary>Takes note of a file such as "general_en_us.xml" or "general_en_us.part.xml"; others are no tables.</summary>
    public void AddTable(string path)
    {
        if (Ending().Match(Path.GetFileName(path).Split('.')[0]) is not { Success: true } match)
            return;
        if (!m_tables.TryGetValue(match.Groups[1].Value, out var files))
            m_tables[match.Groups[1].Value] = files = [];
        files.Add(path);
    }

    public static string LanguageOf(string package) => Ending().Match(package) is { Success: true } match ? match.Groups[1].Value : OwnLanguage;

    /// <summary>All texts of a language by their keys.</summary>
    public Dictionary<string, string> Read(string language, Func<string, string> readFile)
    {
        var texts = new Dictionary<string, string>();
        foreach (var file in m_tables.GetValueOrDefault(language) ?? [])
            foreach (var entry in Xml.Parse(readFile(file)).Root!.Elements())
                if (entry.Attribute("id")?.Value is { } id)
                    texts[id] = entry.Attribute("text")?.Value.Replace("\\n", "\n") ?? "";
        return texts;
    }

    /// <summary>Finds the texts that one language has and another lacks.</summary>
    public IEnumerable<Fault> FindGaps()
    {
        var tables = m_tables.ToDictionary(static table => table.Key, static table => table.Value
            .SelectMany(static file => Xml.Parse(File.ReadAllText(file)).Root!.Elements().Select(entry => (Id: entry.Attribute("id")?.Value, Place: entry.Place(), File: file))).ToList());
        return from table in tables
               from other in tables
               from text in table.Value.ExceptBy(other.Value.Select(static known => known.Id), static text => text.Id)
               select new Fault(text.File, text.Place.Line, text.Place.Column, $"There is no text '{text.Id}' in {other.Key}");
    }

    /// <summary>A place where a text belongs.</summary>
    [GeneratedRegex("{([A-Z][A-Z0-9_]*)}")]
    public static partial Regex Place();

    [GeneratedRegex("_([a-z]{2}_[a-z]{2})$")]
    private static partial Regex Ending();
}

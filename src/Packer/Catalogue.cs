using System.Text.Json;
using Nuvra.Engine;

namespace Nuvra.Packer;

/// <summary>What the world server has to know of the packages: which games there are, and where else than in a zone one takes photos.</summary>
internal static class Catalogue
{
    public const string FileName = "catalogue.json";

    /// <summary>Texts with such keys are names of places.</summary>
    private const string PlaceEnding = "__PLACE";

    private static readonly string[] s_lists = ["activities.xml", "multiplayer-activities.xml"];

    /// <param name="sources">Of all packages.</param>
    /// <param name="texts">In all languages.</param>
    public static byte[] Make(IEnumerable<ContentSource> sources, ContentTexts texts) => JsonSerializer.SerializeToUtf8Bytes(new
    {
        // Each with the highest score that it pays for.
        games = sources.Where(static source => s_lists.Contains(Path.GetFileName(source.Path))).SelectMany(static list => list.Parts.Prepend(list.Path)).Distinct()
            .SelectMany(static file => Xml.Parse(File.ReadAllText(file)).Root!.Elements())
            .ToDictionary(static game => game.Attribute("id")!.Value, static game => game.Descendants("RewardTier").Max(static tier => (int?)tier.Attribute("score")) ?? 0),
        places = texts.Others.Append(ContentTexts.OwnLanguage).SelectMany(language => texts.Read(language, File.ReadAllText)).Where(static text => text.Key.EndsWith(PlaceEnding, StringComparison.Ordinal)).Select(static text => text.Value),
    });
}

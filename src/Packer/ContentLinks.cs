using System.Text.RegularExpressions;
using System.Xml.Linq;
using Nuvra.Engine;

namespace Nuvra.Packer;

/// <summary>
/// What packages need of one another without being loaded together: the lists of screens and popups name templates
/// anywhere, and a package in another language stands in for the whole of the original.
/// </summary>
internal static partial class ContentLinks
{
    private const string PopupPackage = "ui_popups";

    /// <param name="sources">Every content file with the name of its package.</param>
    /// <param name="report">Takes faults.</param>
    public static void Check(IReadOnlyCollection<(string Package, ContentSource Source)> sources, Action<Fault> report)
    {
        var assets = sources
            .SelectMany(static entry => entry.Source.Cached.Assets.Select(asset => (entry.Package, Name: asset[(asset.LastIndexOf('/') + 1)..])))
            .ToLookup(static asset => asset.Package, static asset => asset.Name);
        foreach (var (_, source) in sources)
            if (Path.GetFileName(source.Path) is "menuscreens.xml" or "popups.xml" && !source.IsFaulty)
                foreach (var file in source.Parts.Prepend(source.Path))
                    foreach (var entry in Xml.Parse(File.ReadAllText(file)).Root!.Elements())
                        CheckEntry(entry, file, assets, report);
        foreach (var package in assets)
            if (Translation().Match(package.Key) is { Success: true } match && assets.Contains(match.Groups["original"].Value))
                foreach (var name in assets[match.Groups["original"].Value].Select(name => name.Replace(ContentTexts.OwnLanguage, match.Groups["language"].Value)))
                    if (!package.Contains(name, StringComparer.OrdinalIgnoreCase))
                        report(new Fault(FolderOf(package.Key, sources), 1, 1, $"The package '{package.Key}' has no '{name}', as the original has"));
    }

    private static void CheckEntry(XElement entry, string file, ILookup<string, string> assets, Action<Fault> report)
    {
        var package = entry.Name == "Popup" ? PopupPackage : entry.Attribute("package")?.Value ?? "";
        var template = entry.Attribute("prefab")?.Value ?? "";
        if (assets[package.ToLowerInvariant()].Contains(template, StringComparer.OrdinalIgnoreCase))
            return;
        var (line, column) = entry.Place();
        report(new Fault(file, line, column, $"There is no template '{package}:{template}'"));
    }

    private static string FolderOf(string package, IEnumerable<(string Package, ContentSource Source)> sources)
    {
        var source = sources.First(entry => entry.Package == package).Source;
        return source.Path[..^(source.Place.Length + 1)];
    }

    [GeneratedRegex("^(?<original>.+)_(?<language>[a-z]{2}_[a-z]{2})$")]
    private static partial Regex Translation();
}

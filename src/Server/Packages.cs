using System.Text.Json;
using System.Text.Json.Nodes;

namespace Nuvra.Server;

/// <summary>The packages that clients download, as the packer lists them.</summary>
internal sealed class Packages(ServerSettings settings)
{
    /// <summary>
    /// No game pays for more than a very good play. So many times as much is out of reach even for the longest one: runners
    /// have no end, but get too fast for anybody.
    /// </summary>
    private const int OutOfReach = 100;

    /// <param name="Games">With the highest score that each pays for.</param>
    /// <param name="Places">Where one takes photos beside the zones, in all languages.</param>
    private sealed record Catalogue(Dictionary<string, int> Games, HashSet<string> Places);

    private readonly Catalogue m_catalogue = JsonSerializer.Deserialize<Catalogue>(File.ReadAllText(Path.Combine(settings.PackageFolder, "catalogue.json")), Json.Strict)!;

    private readonly List<(string Name, string Hash)> m_packages = [.. Json.Parse(File.ReadAllText(Path.Combine(settings.PackageFolder, "manifest.json")))!
        .AsArray().Select(static entry => (entry!["name"].AsText()!, entry["hash"].AsText()!))];

    public bool HasPlace(string name) => m_catalogue.Places.Contains(name);

    /// <summary>False for a score that nobody can have, and for a game that does not exist. Whoever pays for a mistake with the last points ends below 0.</summary>
    public bool MayReach(string game, int score) => m_catalogue.Games.TryGetValue(game, out var best) && Math.Abs((long)score) <= (long)Math.Max(best, 1) * OutOfReach;

    /// <summary>What a client needs to find them. File names end in the hash, so that a changed package has a new name.</summary>
    /// <param name="baseUrl">How the client calls the world.</param>
    public JsonObject Manifest(string baseUrl) => new()
    {
        ["cdn"] = baseUrl,
        ["assets"] = new JsonArray([.. m_packages.Select(static package =>
        {
            var file = $"{package.Name}_{package.Hash}";
            return (JsonNode)new JsonObject { ["_id"] = package.Name, ["name"] = package.Name, ["url"] = "packages/", ["webfile"] = file, ["iosfile"] = file, ["androidfile"] = file };
        })]),
    };

    /// <summary>The file that a download asks for, or none.</summary>
    public string? FindFile(string name)
    {
        foreach (var package in m_packages)
            if (name == $"{package.Name}_{package.Hash}")
                return Path.Combine(settings.PackageFolder, name);
        return null;
    }
}

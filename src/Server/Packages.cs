using System.Text.Json.Nodes;

namespace Nuvra.Server;

/// <summary>The packages that clients download, as the packer lists them.</summary>
internal sealed class Packages(ServerSettings settings)
{
    private readonly List<(string Name, string Hash)> m_packages = [.. Json.Parse(File.ReadAllText(Path.Combine(settings.PackageFolder, "manifest.json")))!
        .AsArray().Select(static entry => (entry!["name"].AsText()!, entry["hash"].AsText()!))];

    /// <summary>What a client needs to find them. File names end in the hash, so that a changed package has a new name.</summary>
    public JsonObject Manifest() => new()
    {
        ["cdn"] = $"http://{settings.Address}",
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

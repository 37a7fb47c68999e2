using System.Text.Json;

namespace Nuvra.Packer;

/// <summary>What became of a content file.</summary>
/// <param name="Inputs">Every file that went into it, with its hash.</param>
/// <param name="Assets">The assets' paths inside the package.</param>
internal sealed record CachedSource(SortedDictionary<string, string> Inputs, string[] Assets);

/// <summary>What became of a package.</summary>
/// <param name="Hash">The hash of its file.</param>
/// <param name="Checked">Stands for all that it was found to fit together with; empty after faults.</param>
/// <param name="Sources">The files in it that had no fault.</param>
internal sealed record CachedPackage(string Hash, string Checked, SortedDictionary<string, CachedSource> Sources);

/// <summary>What the pictures of the world's items were drawn from.</summary>
/// <param name="Inputs">Stands for all records and all models together.</param>
/// <param name="Pictures">For each picture, what stands for all that it shows.</param>
internal sealed record CachedIcons(string Inputs, SortedDictionary<string, string> Pictures)
{
    public static readonly CachedIcons None = new("", []);
}

/// <summary>Lies beside the packages, so that the next run does only what is new.</summary>
/// <param name="Zones">The hashes of the world's zones, for their shadows.</param>
/// <param name="Shadows">For each shadow, what stands for all that it shows.</param>
/// <param name="Tools">Stands for the packer itself: another one may make other assets of the same files.</param>
internal sealed record BuildCache(string Tools, SortedDictionary<string, string> Zones, SortedDictionary<string, string> Shadows, CachedIcons Icons, SortedDictionary<string, CachedPackage> Packages)
{
    public const string FileName = "cache.json";

    public static BuildCache Read(string folder, string tools)
    {
        var file = Path.Combine(folder, FileName);
        try
        {
            if (File.Exists(file) && JsonSerializer.Deserialize<BuildCache>(File.ReadAllText(file)) is { } known && known.Tools == tools)
                return known;
        }
        catch (JsonException)
        {
            // From another packer, or half a file: everything is packed anew.
        }
        return new BuildCache(tools, [], [], CachedIcons.None, []);
    }
}

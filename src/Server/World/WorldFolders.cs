using System.Reflection;

namespace Nuvra.Server;

/// <summary>Where the build left what the server needs; a published server has it in "content" beside it.</summary>
public static class WorldFolders
{
    public static string World => Find("WorldFolder", Path.Combine("content", "world"), "realms.json");

    public static string Packages => Find("PackedContent", "content", "manifest.json");

    private static string Find(string key, string published, string file)
    {
        var beside = Path.Combine(AppContext.BaseDirectory, published);
        return File.Exists(Path.Combine(beside, file))
            ? beside
            : typeof(WorldFolders).Assembly.GetCustomAttributes<AssemblyMetadataAttribute>().First(entry => entry.Key == key).Value!;
    }
}

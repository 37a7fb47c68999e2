using System.Text.Json;

namespace Nuvra.Engine.Desktop;

/// <summary>The folder of packages that the build leaves.</summary>
public sealed class PackedContent
{
    private sealed record Entry(string name, string hash);

    private readonly string m_folder;
    private readonly Entry[] m_entries;

    /// <exception cref="InvalidDataException">It has no list of packages.</exception>
    public PackedContent(string folder)
    {
        m_folder = folder;
        var list = Path.Combine(folder, "manifest.json");
        try
        {
            m_entries = JsonSerializer.Deserialize<Entry[]>(File.ReadAllText(list)) ?? [];
        }
        catch (Exception fault) when (fault is IOException or JsonException)
        {
            throw new InvalidDataException($"The game's content is missing or damaged: {list}", fault);
        }
    }

    /// <summary>The names of all packages; the built-in one comes first, since the others lean on it.</summary>
    public IEnumerable<string> Names => m_entries.Select(static entry => entry.name).OrderBy(static name => name != AssetLibrary.BuiltInPackage);

    /// <summary>Reads a package into a stage at once.</summary>
    public AssetPackage Load(Stage stage, string name)
    {
        var entry = Array.Find(m_entries, entry => entry.name == name) ?? throw new InvalidDataException($"There is no package '{name}' in {m_folder}");
        return stage.Assets.LoadNow(name, File.ReadAllBytes(Path.Combine(m_folder, $"{entry.name}_{entry.hash}")));
    }
}

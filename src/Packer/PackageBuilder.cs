using System.Collections.Concurrent;
using Nuvra.Engine;

namespace Nuvra.Packer;

/// <summary>A fault in the content, in the form that a build shows as an error.</summary>
internal sealed record Fault(string Path, int Line, int Column, string Text)
{
    public override string ToString() => $"{Path}({Line},{Column}): error PACK001: {Text}";
}

/// <summary>Collects what importers make for one package; several of them work at once.</summary>
internal sealed class PackageBuilder(Press press, string name, Action<Fault> report)
{
    private readonly ConcurrentDictionary<string, (Asset Asset, string Source)> m_assets = new(StringComparer.OrdinalIgnoreCase);
    private readonly ConcurrentDictionary<string, string> m_inputs = new();
    private int m_faults;

    public bool HasFaults => m_faults > 0;

    /// <summary>Everything by its path inside the package.</summary>
    public IEnumerable<KeyValuePair<string, Asset>> Assets => m_assets.Values.Select(static entry => KeyValuePair.Create(entry.Asset.Name, entry.Asset));

    /// <summary>The files that were read, with their hashes.</summary>
    public SortedDictionary<string, string> Inputs => new(m_inputs, StringComparer.Ordinal);

    /// <summary>The file that an asset came from, by its id.</summary>
    public string? FindSource(string id) => m_assets.TryGetValue(id[(id.IndexOf(':') + 1)..], out var entry) ? entry.Source : null;

    public void Fault(string path, int line, int column, string text)
    {
        Interlocked.Increment(ref m_faults);
        report(new Fault(path, line, column, text));
    }

    /// <summary>Lets an importer work for a file in a folder of the package.</summary>
    public void In(string folder, string source, Action<IPackageBuilder> import)
    {
        var place = new Place(this, folder);
        try
        {
            import(place);
        }
        catch (Exception fault) when (fault is IOException or InvalidDataException or ArgumentException or FormatException)
        {
            Fault(source, 1, 1, fault.Message);
        }
    }

    private void Add(string folder, string assetName, string source, Asset asset)
    {
        asset.Name = folder + assetName;
        // Only the last part of a name counts when somebody asks for it.
        if (!m_assets.TryAdd(assetName, (asset, source)))
            Fault(source, 1, 1, $"The package '{name}' has another asset called '{assetName}', made from {m_assets[assetName].Source}");
    }

    private sealed class Place(PackageBuilder builder, string folder) : IPackageBuilder
    {
        private string m_source = "";

        public string Name => builder.Name;

        public byte[] Read(string path)
        {
            var full = Path.GetFullPath(path);
            if (m_source.Length == 0)
                m_source = full;
            builder.m_inputs[builder.Press.Relative(full)] = builder.Press.HashOf(full);
            return File.ReadAllBytes(full);
        }

        public string FindFont(string file) => builder.Press.FindFont(file);

        public string FindShared(string file) => builder.Press.FindShared(file);

        public void Add(string assetName, Asset asset) => builder.Add(folder, assetName, m_source, asset);

        public void Fault(string path, int line, int column, string text) => builder.Fault(path, line, column, text);
    }

    private string Name => name;

    private Press Press => press;
}

using System.Text;
using System.Xml;
using Nuvra.Engine;

namespace Nuvra.Packer;

/// <summary>One content file (or a folder that counts as one) and what becomes of it.</summary>
/// <param name="files">Finds and remembers files.</param>
/// <param name="package">The package's name.</param>
/// <param name="path">Where it lies.</param>
/// <param name="place">Its path inside the package's folder.</param>
/// <param name="report">Takes faults.</param>
internal sealed class ContentSource(ContentFiles files, string package, string path, string place, Action<Fault> report) : IPackageBuilder
{
    private readonly SortedDictionary<string, string> m_inputs = new(StringComparer.Ordinal) { [files.Relative(path)] = files.HashOf(path) };
    private readonly List<PackedAsset> m_assets = [];
    private readonly List<string> m_parts = [];
    private CachedSource? m_cached;
    private Dictionary<string, string>? m_texts;

    public string Path => path;

    /// <summary>Its path inside the package's folder.</summary>
    public string Place => place;

    /// <summary>What it is called when somebody asks for it.</summary>
    public string AssetName { get; private set; } = "";

    public IReadOnlyList<PackedAsset> Assets => m_assets;

    /// <summary>Files in any package whose entries go into this list.</summary>
    public IReadOnlyList<string> Parts => m_parts;

    public bool IsFaulty { get; private set; }

    /// <summary>What the next run needs to know of it.</summary>
    public CachedSource Cached => m_cached ?? new(m_inputs, [.. m_assets.Select(static asset => asset.Name)]);

    string IPackageBuilder.Name => package;

    /// <summary>Says whether everything that went into it in an earlier run is still as it was.</summary>
    public bool IsUnchanged(CachedSource earlier)
    {
        if (!m_inputs.Keys.All(earlier.Inputs.ContainsKey) || !earlier.Inputs.All(input => files.HashOf(files.Absolute(input.Key)) == input.Value))
            return false;
        m_cached = earlier;
        return true;
    }

    public void AddPart(string file) => m_parts.Add(Remember(file));

    /// <summary>Takes what an unchanged file became then.</summary>
    public void Reuse(IReadOnlyDictionary<string, PackedAsset> earlier) => m_assets.AddRange(m_cached!.Assets.Select(name => earlier[name]));

    /// <summary>Lets go of the assets once they are in their package. Only their names are asked for after that.</summary>
    public void Release()
    {
        m_cached = Cached;
        m_assets.Clear();
    }

    public void Import(IReadOnlyList<IImporter> importers)
    {
        var (importer, ending) = importers
            .SelectMany(static importer => importer.Endings.Select(ending => (importer, ending)))
            .Where(entry => path.EndsWith(entry.ending, StringComparison.OrdinalIgnoreCase)).OrderBy(static entry => entry.ending.Length).LastOrDefault();
        if (importer == null)
        {
            Fault(path, 1, 1, "Nothing is made of files with this ending");
            return;
        }
        AssetName = System.IO.Path.GetFileName(place)[..^ending.Length];
        try
        {
            importer.Import(new SourceFile(path, AssetName, m_parts), this);
        }
        catch (XmlException fault)
        {
            Fault(path, fault.LineNumber, fault.LinePosition, fault.Message);
        }
        catch (Exception fault) when (fault is IOException or InvalidDataException or ArgumentException or FormatException)
        {
            Fault(path, 1, 1, fault.Message);
        }
        catch (Exception fault)
        {
            // The importer's own fault: whoever mends it needs to know where.
            Fault(path, 1, 1, fault.ToString().ReplaceLineEndings(" "));
        }
    }

    public byte[] Read(string file)
    {
        Remember(file);
        return File.ReadAllBytes(file);
    }

    public string FindFont(string file) => Remember(System.IO.Path.Combine(files.Fonts, file));

    public string FindShared(string file) => Remember(System.IO.Path.Combine(files.Content, file));

    public string? FindText(string key) =>
        (m_texts ??= files.Texts.Read(ContentTexts.LanguageOf(package), file => Encoding.UTF8.GetString(Read(file)).TrimStart('\uFEFF'))).GetValueOrDefault(key);

    // The folder stays in the name: the built-in package is asked for whole paths.
    public void Add(string assetName, Asset asset) => m_assets.Add(PackageFile.Pack(place[..(place.LastIndexOf('/') + 1)] + assetName, asset));

    public void Fault(string file, int line, int column, string text)
    {
        IsFaulty = true;
        report(new Fault(file, line, column, text));
    }

    /// <summary>A file that is not there counts too: it may come.</summary>
    private string Remember(string file)
    {
        var full = System.IO.Path.GetFullPath(file);
        m_inputs[files.Relative(full)] = files.HashOf(full);
        return full;
    }
}

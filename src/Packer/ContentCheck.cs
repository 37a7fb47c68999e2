using System.Reflection;
using System.Runtime.Loader;
using Nuvra.Engine;

namespace Nuvra.Packer;

/// <summary>Loads packages as the game does, builds every template, and reports what does not fit together.</summary>
internal sealed class ContentCheck
{
    private readonly Stage m_stage;
    private readonly HashSet<string> m_loaded = [];
    private readonly Dictionary<string, ContentSource> m_sources = new(StringComparer.OrdinalIgnoreCase);
    private readonly List<string> m_broken = [];
    private readonly Action<Fault> m_report;
    private bool m_isValid;

    /// <param name="classFiles">Assemblies with component classes.</param>
    /// <param name="sources">Where everything comes from, with the names of the packages.</param>
    /// <param name="report">Takes faults.</param>
    public ContentCheck(string[] classFiles, IEnumerable<(string Package, ContentSource Source)> sources, Action<Fault> report)
    {
        m_stage = NewStage(classFiles);
        m_report = report;
        foreach (var (package, source) in sources)
        {
            foreach (var asset in source.Cached.Assets)
                m_sources[$"{package}:{asset[(asset.LastIndexOf('/') + 1)..]}"] = source;
            if (source.IsFaulty)
                m_broken.Add($"'{package}:{source.AssetName}'");
        }
    }

    /// <summary>A stage that knows the classes in templates.</summary>
    public static Stage NewStage(string[] classFiles) => new(new StageSettings { Catalog = new ComponentCatalog([.. classFiles.Select(LoadClasses)]) });

    /// <summary>Checks one package.</summary>
    /// <param name="name">Its name.</param>
    /// <param name="file">The package.</param>
    /// <param name="bases">What it may use beside itself. They stay loaded: the next package may use them as well.</param>
    public bool IsValid(string name, byte[] file, IEnumerable<(string Name, Func<byte[]> Read)> bases)
    {
        m_isValid = true;
        foreach (var other in bases)
            if (m_loaded.Add(other.Name))
                m_stage.Assets.LoadNow(other.Name, other.Read());
        var package = m_stage.Assets.LoadNow(name, file);
        foreach (var asset in package.Assets)
            if (asset is Template template)
                new TemplateReader(m_stage, Report).Read(template);
            else if (asset is Material { TextureName.Length: > 0, Texture: null } material)
                Report(asset, 1, 1, $"There is no texture '{material.TextureName}'");
            else if (asset is Mesh mesh)
                for (var i = 0; i < mesh.Parts.Count; i++)
                    if (mesh.Parts[i].Material.Length > 0 && mesh.PartMaterials[i] == null)
                        Report(asset, 1, 1, $"There is no material '{mesh.Parts[i].Material}'");
        m_stage.Assets.Unload(package);
        return m_isValid;
    }

    private void Report(Asset asset, int line, int column, string text)
    {
        m_isValid = false;
        // What a faulty file should have become is missing elsewhere too: one report is enough.
        if (!m_broken.Exists(id => text.Contains(id, StringComparison.OrdinalIgnoreCase)))
            m_report(new Fault(m_sources[asset.Name].Path, line, column, text));
    }

    private static Assembly LoadClasses(string file)
    {
        var folder = Path.GetDirectoryName(Path.GetFullPath(file))!;
        AssemblyLoadContext.Default.Resolving += (context, name) =>
            Path.Combine(folder, $"{name.Name}.dll") is var path && File.Exists(path) ? context.LoadFromAssemblyPath(path) : null;
        return AssemblyLoadContext.Default.LoadFromAssemblyPath(Path.GetFullPath(file));
    }
}

using System.Collections.Concurrent;
using System.Reflection;
using System.Runtime.Loader;
using System.Security.Cryptography;
using System.Text.Json;
using Nuvra.Engine;

namespace Nuvra.Packer;

/// <summary>
/// Turns all of the content into packages, each in one file named after its content. A package whose files did not change
/// is not packed again.
/// </summary>
internal sealed class Press
{
    public const string ManifestName = "manifest.json";

    private const int HashLength = 32;

    /// <summary>What is remembered of a package: the files that went into it with their hashes, and the result's own.</summary>
    internal sealed record Memory(string Tools, SortedDictionary<string, string> Inputs, string Hash, long Size);

    private readonly string m_content;
    private readonly string m_output;
    private readonly string m_fonts;
    private readonly string[] m_classFiles;
    private readonly string m_tools;
    private readonly List<IImporter> m_importers;
    private readonly ConcurrentDictionary<string, string> m_hashes = new();
    private readonly ConcurrentBag<Fault> m_faults = [];
    private readonly Lazy<Stage> m_checker;

    /// <param name="content">The folder with "builtin" and "packages".</param>
    /// <param name="output">Where the packages go.</param>
    /// <param name="fonts">Where font files lie.</param>
    /// <param name="classFiles">Assemblies with the game's component classes, which templates may use.</param>
    public Press(string content, string output, string fonts, string[] classFiles)
    {
        m_content = Path.GetFullPath(content);
        m_output = Path.GetFullPath(output);
        m_fonts = fonts;
        m_classFiles = classFiles;
        m_importers = [.. typeof(Press).Assembly.GetTypes().Where(static type => type.IsClass && type.IsAssignableTo(typeof(IImporter))).Select(static type => (IImporter)Activator.CreateInstance(type)!)];
        // Another packer, or other classes, may make other packages of the same files.
        m_tools = Hash(string.Concat(
            new[] { typeof(Press).Assembly.Location, typeof(Stage).Assembly.Location }.Concat(classFiles).Where(File.Exists).Select(static file => Hash(File.ReadAllBytes(file)))));
        m_checker = new Lazy<Stage>(MakeChecker);
    }

    /// <summary>All faults by file and line.</summary>
    public IReadOnlyList<Fault> Faults => [.. m_faults.Distinct().OrderBy(static fault => fault.Path, StringComparer.Ordinal).ThenBy(static fault => fault.Line)];

    /// <summary>Packs what changed; gives the number of packages that were packed.</summary>
    public int Run()
    {
        Directory.CreateDirectory(m_output);
        var memories = ReadMemories();
        var folders = new List<(string Name, string Folder)> { (AssetLibrary.BuiltInPackage, Path.Combine(m_content, "builtin")) };
        if (Directory.Exists(Path.Combine(m_content, "packages")))
            folders.AddRange(Directory.GetDirectories(Path.Combine(m_content, "packages")).Order(StringComparer.Ordinal).Select(static folder => (Path.GetFileName(folder), folder)));

        var count = 0;
        var results = new SortedDictionary<string, Memory>(StringComparer.Ordinal);
        var baseHash = "";
        foreach (var (name, folder) in folders)
        {
            if (name != name.ToLowerInvariant())
                m_faults.Add(new Fault(folder, 1, 1, $"The package '{name}' must be in lower case: ids are looked up that way"));
            // Templates lean on the built-in package, so its change concerns everybody.
            var tools = Hash(m_tools + baseHash);
            if (memories.GetValueOrDefault(name) is { } known && known.Tools == tools && IsUnchanged(folder, known))
                results[name] = known;
            else if (Pack(name, folder, tools) is { } packed)
            {
                results[name] = packed;
                count++;
            }
            if (name == AssetLibrary.BuiltInPackage)
                baseHash = results.GetValueOrDefault(name)?.Hash ?? "";
        }
        if (m_faults.IsEmpty)
            Finish(results);
        return count;
    }

    public static string FileName(string package, string hash) => $"{package}_{hash}";

    internal string HashOf(string path) => m_hashes.GetOrAdd(path, static path => File.Exists(path) ? Hash(File.ReadAllBytes(path)) : "");

    internal string FindFont(string name) => Path.Combine(m_fonts, name);

    internal string FindShared(string file) => Path.Combine(m_content, file);

    private Memory? Pack(string name, string folder, string tools)
    {
        var builder = new PackageBuilder(this, name, m_faults.Add);
        var files = Directory.Exists(folder) ? SourceFiles(folder) : [];
        Parallel.ForEach(files, file => Import(file, folder, builder));
        if (builder.HasFaults)
            return null;
        var assets = builder.Assets;
        var bytes = PackageFile.Write(assets);
        CheckTemplates(name, bytes, builder);
        if (builder.HasFaults)
            return null;
        var hash = Hash(bytes);
        File.WriteAllBytes(Path.Combine(m_output, FileName(name, hash)), bytes);
        return new Memory(tools, builder.Inputs, hash, bytes.Length);
    }

    private void Import(string path, string folder, PackageBuilder builder)
    {
        var relative = Path.GetRelativePath(folder, path).Replace('\\', '/');
        var (importer, ending) = m_importers
            .SelectMany(static importer => importer.Endings.Select(ending => (importer, ending)))
            .Where(entry => path.EndsWith(entry.ending, StringComparison.OrdinalIgnoreCase)).OrderBy(static entry => entry.ending.Length).LastOrDefault();
        if (importer == null)
        {
            builder.Fault(path, 1, 1, "Nothing is made of files with this ending");
            return;
        }
        // The folder stays in the name: the built-in package is asked for whole paths.
        builder.In(relative[..(relative.LastIndexOf('/') + 1)], relative, inner =>
            importer.Import(new SourceFile(path, Path.GetFileName(path)[..^ending.Length]), inner));
    }

    /// <summary>All files of a package. A folder that one importer takes as a whole, such as "icons.atlas", counts as one.</summary>
    private List<string> SourceFiles(string folder)
    {
        var endings = m_importers.SelectMany(static importer => importer.Endings).ToList();
        var files = new List<string>();
        void Collect(string place)
        {
            files.AddRange(Directory.GetFiles(place));
            foreach (var inner in Directory.GetDirectories(place))
                if (Path.GetFileName(inner).Contains('.') && endings.Contains(Path.GetExtension(inner)))
                    files.Add(inner);
                else
                    Collect(inner);
        }
        Collect(folder);
        files.Sort(StringComparer.Ordinal);
        return files;
    }

    private bool IsUnchanged(string folder, Memory known)
    {
        if (!File.Exists(Path.Combine(m_output, FileName(Path.GetFileName(folder), known.Hash))))
            return false;
        foreach (var (path, hash) in known.Inputs)
            if (HashOf(Path.Combine(m_content, path)) != hash)
                return false;
        return !Directory.Exists(folder) || Directory.EnumerateFiles(folder, "*", SearchOption.AllDirectories).All(file => known.Inputs.ContainsKey(Relative(file)));
    }

    internal string Relative(string path) => Path.GetRelativePath(m_content, path).Replace('\\', '/');

    /// <summary>Builds every template as the game will, and reports what it finds wrong.</summary>
    private void CheckTemplates(string name, byte[] bytes, PackageBuilder builder)
    {
        var stage = m_checker.Value;
        var package = stage.Assets.LoadNow(name, bytes);
        foreach (var template in package.Assets.OfType<Template>())
            new TemplateReader(stage, (place, line, column, text) => builder.Fault(builder.FindSource(place.Name) ?? place.Name, line, column, text)).Read(template);
        foreach (var material in package.Assets.OfType<Material>())
            if (material.TextureName.Length > 0 && material.Texture == null)
                builder.Fault(builder.FindSource(material.Name)!, 1, 1, $"There is no texture '{material.TextureName}'");
        foreach (var mesh in package.Assets.OfType<Mesh>())
            for (var i = 0; i < mesh.Parts.Count; i++)
                if (mesh.Parts[i].Material.Length > 0 && mesh.PartMaterials[i] == null)
                    builder.Fault(builder.FindSource(mesh.Name)!, 1, 1, $"There is no material '{mesh.Parts[i].Material}'");
        if (name != AssetLibrary.BuiltInPackage)
            stage.Assets.Unload(package);
    }

    private Stage MakeChecker()
    {
        var stage = new Stage(new StageSettings { Catalog = new ComponentCatalog([.. m_classFiles.Select(LoadClasses)]) });
        // The built-in package is there already if it was packed in an earlier run.
        if (ReadMemories().GetValueOrDefault(AssetLibrary.BuiltInPackage) is { } known && Path.Combine(m_output, FileName(AssetLibrary.BuiltInPackage, known.Hash)) is var file && File.Exists(file))
            stage.Assets.LoadNow(AssetLibrary.BuiltInPackage, File.ReadAllBytes(file));
        return stage;
    }

    private static Assembly LoadClasses(string file)
    {
        var folder = Path.GetDirectoryName(Path.GetFullPath(file))!;
        AssemblyLoadContext.Default.Resolving += (context, name) =>
            Path.Combine(folder, $"{name.Name}.dll") is var path && File.Exists(path) ? context.LoadFromAssemblyPath(path) : null;
        return AssemblyLoadContext.Default.LoadFromAssemblyPath(Path.GetFullPath(file));
    }

    /// <summary>Writes the list of packages, and removes files of earlier versions.</summary>
    private void Finish(SortedDictionary<string, Memory> results)
    {
        Write("memory.json", JsonSerializer.Serialize(results));
        Write(ManifestName, JsonSerializer.Serialize(results.Select(static entry => new { name = entry.Key, hash = entry.Value.Hash, size = entry.Value.Size })));
        var wanted = results.Select(static entry => FileName(entry.Key, entry.Value.Hash)).Append("memory.json").Append(ManifestName).ToHashSet();
        foreach (var file in Directory.GetFiles(m_output))
            if (!wanted.Contains(Path.GetFileName(file)))
                File.Delete(file);
    }

    private void Write(string name, string text)
    {
        var file = Path.Combine(m_output, name);
        if (!File.Exists(file) || File.ReadAllText(file) != text)
            File.WriteAllText(file, text);
    }

    private Dictionary<string, Memory> ReadMemories()
    {
        var file = Path.Combine(m_output, "memory.json");
        try
        {
            return File.Exists(file) ? JsonSerializer.Deserialize<Dictionary<string, Memory>>(File.ReadAllText(file))! : [];
        }
        catch (JsonException)
        {
            // An interrupted run left half a file: everything is packed anew.
            return [];
        }
    }

    private static string Hash(string text) => Hash(System.Text.Encoding.UTF8.GetBytes(text));

    private static string Hash(byte[] bytes) => Convert.ToHexStringLower(SHA256.HashData(bytes))[..HashLength];
}

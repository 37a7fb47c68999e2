using System.Collections.Concurrent;
using System.Reflection;
using System.Text.Json;
using System.Xml;
using Nuvra.Engine;

namespace Nuvra.Packer;

/// <summary>
/// The content pipeline: presses all of the content into packages, each in one file named after its content. Only what
/// changed is made anew, file by file; then every package whose parts may no longer fit together is checked.
/// </summary>
internal sealed class Press
{
    /// <summary>Lists the packages in the order in which they must be loaded.</summary>
    public const string ManifestName = "manifest.json";

    /// <summary>In a package's folder, &lt;package shared="true"/&gt; lets the templates of all others use its assets.</summary>
    private const string PackageSettings = "package.xml";

    private const string PartEnding = ".part.xml";

    /// <summary>Here and in the built-in package lie the lists to which all others add.</summary>
    private const string ListPackage = "data";

    /// <summary>What of all the time importing takes, and what it takes together with the shadows.</summary>
    private const double ImportShare = 0.7;
    private const double ShadowShare = 0.85;

    /// <summary>Each takes 50 MB while it is worked out.</summary>
    private const int ShadowsAtOnce = 3;

    /// <summary>The client never unloads a package that has an asset of this name. Whoever uses a shared one may come at any time.</summary>
    private const string KeepFlag = "_DONT_UNLOAD";

    private sealed class Package(string name, string folder, List<ContentSource> sources, int rank, string sameAs)
    {
        public string Name => name;
        public string Folder => folder;
        public List<ContentSource> Sources => Original?.Sources ?? sources;

        /// <summary>The name of another one that holds the same, or nothing.</summary>
        public string SameAs => sameAs;

        /// <summary>That other one. All is made there, and only written once more.</summary>
        public Package? Original { get; set; }

        /// <summary>0 for the built-in package, 1 for shared ones, 2 for the others. Each may use assets of lower ranks.</summary>
        public int Rank => rank;

        public string Hash { get; set; } = "";

        /// <summary>Nobody had packed the same before.</summary>
        public bool IsNew { get; set; }

        public string Checked { get; set; } = "";
    }

    private readonly string m_output;
    private readonly ContentFiles m_files;
    private readonly string[] m_classFiles;
    private readonly IImporter[] m_importers;
    private readonly string m_tools;
    private readonly ConcurrentBag<Fault> m_faults = [];
    private readonly Dictionary<Package, AssetPackage> m_loaded = [];
    private Action<double> m_progress = static _ => { };
    private Stage? m_stage;

    /// <param name="content">The folder with "builtin" and "packages".</param>
    /// <param name="output">Where the packages go.</param>
    /// <param name="fonts">Where font files lie.</param>
    /// <param name="classFiles">Assemblies with the game's component classes, which templates may use.</param>
    public Press(string content, string output, string fonts, string[] classFiles)
    {
        m_output = Path.GetFullPath(output);
        m_files = new ContentFiles(Path.GetFullPath(content), Path.GetFullPath(fonts, Path.GetFullPath(content)));
        m_classFiles = classFiles;
        m_importers = [.. typeof(Press).Assembly.GetTypes().Where(static type => type.IsClass && type.IsAssignableTo(typeof(IImporter))).Select(static type => (IImporter)Activator.CreateInstance(type)!)];
        m_tools = typeof(Press).Assembly.GetCustomAttributes<AssemblyMetadataAttribute>().Single(static entry => entry.Key == "Makers").Value + PackageFile.Version;
    }

    /// <summary>All faults by file and line.</summary>
    public IReadOnlyList<Fault> Faults => [.. m_faults.Distinct().OrderBy(static fault => fault.Path, StringComparer.Ordinal).ThenBy(static fault => fault.Line).ThenBy(static fault => fault.Column)];

    /// <summary>Packs what changed; gives the number of packages that became others.</summary>
    /// <param name="progress">Hears how much is done, 0 to 1, where everything must be made.</param>
    public int Run(Action<double>? progress = null)
    {
        Directory.CreateDirectory(m_output);
        var cache = BuildCache.Read(m_output, m_tools);
        if (progress != null && cache.Packages.Count == 0)
            m_progress = progress;
        var packages = FindPackages();
        var made = packages.FindAll(static package => package.Original == null);
        var unknown = made.SelectMany(package => Recall(package, cache.Packages.GetValueOrDefault(package.Name))).ToList();
        // One piece of music takes as long as a hundred pictures: it comes first, and nobody gets a share in advance.
        var longestFirst = unknown.OrderByDescending(Weight);
        var (all, done) = (unknown.Sum(Weight), 0);
        // More threads than cores would only hold more pictures in memory at once.
        Parallel.ForEach(Partitioner.Create(longestFirst, EnumerablePartitionerOptions.NoBuffering), new ParallelOptions { MaxDegreeOfParallelism = Environment.ProcessorCount }, source =>
        {
            source.Import(m_importers);
            m_progress(ImportShare * Interlocked.Add(ref done, Weight(source)) / all);
        });
        var changed = made.FindAll(static package => package.Hash.Length == 0);
        Parallel.ForEach(changed, package =>
        {
            Join(package);
            package.Sources.ForEach(static source => source.Release());
        });
        if (changed.Count > 0)
            // Many large pictures are garbage by now, and would stay beside all that comes.
            GC.Collect();
        AddShadows(made, changed, cache);
        var icons = AddIcons(made, changed, cache);
        if (m_stage != null)
        {
            // The check loads packages for itself.
            m_stage = null;
            m_loaded.Clear();
            GC.Collect();
        }
        foreach (var copy in packages.Except(made))
            Write(copy, Read(copy.Original!));
        Check(packages, cache);
        return Finish(packages, icons, cache);
    }

    public static string FileName(string package, string hash) => $"{package}_{hash}";

    // ---- Finding

    private List<Package> FindPackages()
    {
        var packages = new List<Package> { FindPackage(AssetLibrary.BuiltInPackage, Path.Combine(m_files.Content, AssetLibrary.BuiltInPackage)) };
        var folder = Path.Combine(m_files.Content, "packages");
        if (Directory.Exists(folder))
            packages.AddRange(Directory.GetDirectories(folder).Select(inner => FindPackage(Path.GetFileName(inner), inner)));
        foreach (var package in packages)
            package.Original = packages.Find(other => other.Name == package.SameAs);
        if (m_files.Items.Any() && !packages.Exists(static package => package.Name == ItemIcons.Package))
            packages.Add(FindPackage(ItemIcons.Package, Path.Combine(folder, ItemIcons.Package)));
        packages.AddRange(FindTranslations(packages).ToList());
        AddVariants(packages);
        packages = [.. packages.OrderBy(static package => package.Rank).ThenBy(static package => package.Name, StringComparer.Ordinal)];
        HandOutParts(packages);
        return packages;
    }

    /// <summary>
    /// An item may show a model in other materials: for "wearables:Hat_Beanie.cloth_blue" the template Hat_Beanie is imported
    /// once more, under that name.
    /// </summary>
    private void AddVariants(List<Package> packages)
    {
        foreach (var asset in m_files.Items.SelectMany(ItemIcons.Read).Select(static item => item.Asset).Where(static asset => asset.Contains('.')).Distinct())
        {
            var (colon, dot) = (asset.IndexOf(':'), asset.IndexOf('.'));
            var package = packages.Find(package => package.Name == asset[..Math.Max(0, colon)]);
            if (package?.Sources.Find(source => Path.GetFileName(source.Place) == asset[(colon + 1)..dot] + TemplateImporter.Ending) is { } model)
                package.Sources.Add(new ContentSource(m_files, package.Name, model.Path, model.Place[..^TemplateImporter.Ending.Length] + asset[dot..] + TemplateImporter.Ending, m_faults.Add));
        }
    }

    /// <summary>A package with texts of the string tables in it is made once more for each other language.</summary>
    private IEnumerable<Package> FindTranslations(List<Package> packages)
    {
        foreach (var table in packages.Where(static package => package.Name == ListPackage || package.Sources.Exists(IsPart)).SelectMany(static package => package.Sources))
            if (table.Place.StartsWith("strings/", StringComparison.Ordinal) || IsPart(table))
                m_files.Texts.AddTable(table.Path);
        foreach (var group in packages.SelectMany(package => package.Sources.Where(HasTexts).Select(source => (Name: IsPart(source) ? ListPackage : package.Name, source))).ToLookup(static entry => entry.Name, static entry => entry.source))
        {
            if (ContentTexts.LanguageOf(group.Key) != ContentTexts.OwnLanguage || packages.Find(package => package.Name == group.Key) is not { } original)
                continue;
            if (!original.Sources.TrueForAll(IsText))
                m_faults.Add(new Fault(group.First().Path, 1, 1, "A file with texts needs a small package of its own: all that lies beside it would be made once more for each language"));
            else
                foreach (var name in m_files.Texts.Others.Select(language => $"{original.Name}_{language}").Where(name => !packages.Exists(package => package.Name == name)))
                    yield return FindPackage(name, original.Folder);
        }

        static bool IsText(ContentSource source) => IsPart(source) || (Path.GetExtension(source.Path) is ".xml" or ".txt" && Path.GetFileName(source.Path).Count(static letter => letter == '.') == 1);

        static bool HasTexts(ContentSource source) => IsText(source) && ContentTexts.Place().IsMatch(File.ReadAllText(source.Path));
    }

    private static bool IsPart(ContentSource source) => source.Path.EndsWith(PartEnding, StringComparison.Ordinal);

    /// <summary>"sounds.part.xml" in any package is no asset of its own: its entries go into the client's list "sounds.xml".</summary>
    private void HandOutParts(List<Package> packages)
    {
        var lists = packages.SelectMany(static package => package.Sources).Distinct().Where(static source => !IsPart(source)).ToLookup(static source => Path.GetFileName(source.Path));
        foreach (var part in packages.SelectMany(static package => package.Sources).Where(IsPart).DistinctBy(static source => source.Path).ToList())
        {
            var name = Path.GetFileName(part.Path)[..^PartEnding.Length] + ".xml";
            foreach (var list in lists[name])
                list.AddPart(part.Path);
            if (!lists.Contains(name))
                m_faults.Add(new Fault(part.Path, 1, 1, $"There is no list '{name}' to add to"));
        }
        foreach (var package in packages)
            package.Sources.RemoveAll(IsPart);
    }

    private Package FindPackage(string name, string folder)
    {
        if (name != name.ToLowerInvariant())
            m_faults.Add(new Fault(folder, 1, 1, $"The package '{name}' must be in lower case: ids are looked up that way"));
        var sources = new List<ContentSource>();
        var (isShared, sameAs) = ReadSettings(Path.Combine(folder, PackageSettings));
        if (Directory.Exists(folder))
            Collect(folder);
        var rank = name == AssetLibrary.BuiltInPackage ? 0 : isShared ? 1 : 2;
        return new Package(name, folder, sources, rank, sameAs);

        void Collect(string place)
        {
            foreach (var path in ContentFiles.In(place))
                // A folder that an importer takes as a whole, such as "icons.atlas", counts as one file.
                if (Directory.Exists(path) && !m_importers.Any(importer => importer.Endings.Contains(Path.GetExtension(path))))
                    Collect(path);
                else if (path != Path.Combine(folder, PackageSettings))
                    sources.Add(new ContentSource(m_files, name, path, Path.GetRelativePath(folder, path).Replace('\\', '/'), m_faults.Add));
        }
    }

    /// <summary>
    /// Reads &lt;package shared="true"/&gt;, a package whose assets all others may use, or &lt;package sameAs="ui_popups"/&gt;, one
    /// that holds the same as another because the game asks for it under a name for each language.
    /// </summary>
    private (bool IsShared, string SameAs) ReadSettings(string file)
    {
        if (!File.Exists(file))
            return (false, "");
        try
        {
            var root = Xml.Parse(File.ReadAllText(file)).Root!;
            if (root.Name == "package" && root.Attributes().All(static attribute => attribute.Name.LocalName is "shared" or "sameAs"))
                return ((bool?)root.Attribute("shared") ?? false, (string?)root.Attribute("sameAs") ?? "");
            m_faults.Add(new Fault(file, 1, 1, "This file may only say <package shared=\"true\"/> or <package sameAs=\"…\"/>"));
        }
        catch (Exception fault) when (fault is XmlException or FormatException)
        {
            m_faults.Add(new Fault(file, 1, 1, fault.Message));
        }
        return (false, "");
    }

    // ---- Packing

    /// <summary>How long a file takes beside others: one piece of music is worth a hundred pictures.</summary>
    private static int Weight(ContentSource source) =>
        source.Path.EndsWith(SoundImporter.MusicEnding, StringComparison.Ordinal) ? 100 : Path.GetExtension(source.Path) is ".atlas" ? 5 : Path.GetExtension(source.Path) is ".svg" ? 2 : 1;

    /// <summary>Takes from the earlier package what is still as it was; gives the sources that must be imported.</summary>
    private List<ContentSource> Recall(Package package, CachedPackage? cached)
    {
        var file = cached == null ? "" : Path.Combine(m_output, FileName(package.Name, cached.Hash));
        if (!File.Exists(file))
            return package.Sources;
        var changed = package.Sources.Where(source => !cached!.Sources.TryGetValue(source.Place, out var known) || !source.IsUnchanged(known)).ToList();
        if (changed.Count == 0 && package.Sources.Count == cached!.Sources.Count)
        {
            package.Hash = cached.Hash;
            return changed;
        }
        var earlier = PackageFile.Split(File.ReadAllBytes(file)).ToDictionary(static asset => asset.Name);
        foreach (var source in package.Sources.Except(changed))
            source.Reuse(earlier);
        return changed;
    }

    private void Join(Package package)
    {
        var assets = new Dictionary<string, (PackedAsset Asset, ContentSource Source)>(StringComparer.OrdinalIgnoreCase);
        foreach (var source in package.Sources)
            foreach (var asset in source.Assets)
            {
                // Only the last part of a name counts when somebody asks for it.
                var name = asset.Name[(asset.Name.LastIndexOf('/') + 1)..];
                if (!assets.TryAdd(name, (asset, source)))
                    source.Fault(source.Path, 1, 1, $"The package '{package.Name}' has another asset called '{name}', made from {assets[name].Source.Place}");
            }
        Join(package, assets.Values.Select(static entry => entry.Asset).Concat(package.Rank == 1 && !assets.ContainsKey(KeepFlag) ? [PackageFile.Pack(KeepFlag, new TextAsset(""))] : []));
    }

    /// <summary>Writes a package at once: all of them together would take too much memory.</summary>
    private void Join(Package package, IEnumerable<PackedAsset> assets) => Write(package, PackageFile.Join(assets));

    private void Write(Package package, byte[] bytes)
    {
        package.Hash = ContentFiles.Hash(bytes);
        package.IsNew = !File.Exists(FileOf(package));
        if (package.IsNew)
            Write(FileOf(package), bytes);
    }

    private string FileOf(Package package) => Path.Combine(m_output, FileName(package.Name, package.Hash));

    private byte[] Read(Package package) => File.ReadAllBytes(FileOf(package));

    /// <summary>Adds the shadows of all zones in which something changed to the packages with their ground. Those that look as before are taken from there.</summary>
    private void AddShadows(List<Package> packages, List<Package> changed, BuildCache cache)
    {
        // Zones are built one after another, while the shadows of some are worked out already.
        var shadows = Partitioner.Create(FindShadows(packages, changed, cache), EnumerablePartitionerOptions.NoBuffering).AsParallel().AsOrdered().WithDegreeOfParallelism(ShadowsAtOnce)
            .Select(static found => (found.Owner, Shadow: found.Make())).ToList();
        foreach (var (owner, shadow) in shadows)
            Join(owner, PackageFile.Split(Read(owner)).Where(other => other.Name != shadow.Name).Append(shadow));
    }

    private IEnumerable<(Package Owner, Func<PackedAsset> Make)> FindShadows(List<Package> packages, List<Package> changed, BuildCache cache)
    {
        foreach (var (i, zone) in m_files.Zones.Index())
        {
            m_progress(ImportShare + (ShadowShare - ImportShare) * i / m_files.Zones.Count());
            var names = ZoneShadows.PackagesOf(zone).ToHashSet();
            var needed = packages.FindAll(package => package.Rank < 2 || names.Contains(package.Name));
            if (cache.Zones.GetValueOrDefault(Path.GetFileName(zone)) == ContentFiles.HashOfZone(zone) && !needed.Exists(changed.Contains))
                continue;
            if (new ZoneShadows(Load(needed)).Find(zone) is var (ground, key, bake)
                && packages.Find(package => ground.StartsWith(package.Name + ":", StringComparison.Ordinal)) is { } owner)
            {
                var name = ground[(owner.Name.Length + 1)..] + ZoneShadows.Ending;
                var earlier = cache.Shadows.GetValueOrDefault(ground) == key && cache.Packages.GetValueOrDefault(owner.Name) is { } known && Path.Combine(m_output, FileName(owner.Name, known.Hash)) is var file && File.Exists(file)
                    ? PackageFile.Split(File.ReadAllBytes(file)).FirstOrDefault(asset => asset.Name == name) : null;
                cache.Shadows[ground] = key;
                yield return (owner, () => earlier ?? PackageFile.Pack(name, bake()));
            }
        }
    }

    /// <summary>Draws the world's items whose models changed, and adds their pictures to the package that is there for them.</summary>
    private CachedIcons AddIcons(List<Package> packages, List<Package> changed, BuildCache cache)
    {
        if (packages.Find(static package => package.Name == ItemIcons.Package) is not { } owner)
            return CachedIcons.None;
        var items = m_files.Items.SelectMany(ItemIcons.Read).ToList();
        var names = items.Select(static item => item.Asset[..Math.Max(0, item.Asset.IndexOf(':'))]).Append(ItemIcons.BodyPackage).ToHashSet();
        var needed = packages.FindAll(package => package.Rank < 2 || names.Contains(package.Name));
        var inputs = ContentFiles.Hash(string.Concat(m_files.Items.Select(m_files.HashOf).Concat(needed.Select(static package => package.Hash))));
        if (inputs == cache.Icons.Inputs && !changed.Contains(owner))
            return cache.Icons;

        var stage = Load(needed);
        var known = new List<(ItemIcons.Item, Template)>();
        foreach (var item in items)
            if (stage.Assets.Get<Template>(item.Asset) is { } template)
                known.Add((item, template));
            // A faulty file says itself why nothing became of it.
            else if (m_faults.IsEmpty)
                m_faults.Add(new Fault(item.File, item.Line, 1, $"The item '{item.Name}' has no template '{item.Asset}'"));
        var earlier = PackageFile.Split(Read(owner)).ToDictionary(static asset => asset.Name);
        var drawn = 0;
        var icons = new ItemIcons(stage).Draw(known, (name, hash) =>
        {
            m_progress(ShadowShare + (1 - ShadowShare) * Interlocked.Increment(ref drawn) / known.Count);
            return earlier.ContainsKey(name) && cache.Icons.Pictures.GetValueOrDefault(name) == hash;
        });
        Join(owner, earlier.Values.Where(asset => !cache.Icons.Pictures.ContainsKey(asset.Name)).Concat(icons.Select(icon => icon.Picture ?? earlier[icon.Name])));
        // What is missing must be reported until it is there.
        return new CachedIcons(known.Count == items.Count ? inputs : "", new(icons.ToDictionary(static icon => icon.Name, static icon => icon.Hash), StringComparer.Ordinal));
    }

    /// <summary>The stage for zones and items, on which these packages are loaded by now. All others are gone: together they take much room.</summary>
    private Stage Load(List<Package> packages)
    {
        m_stage ??= ContentCheck.NewStage(m_classFiles);
        foreach (var package in m_loaded.Keys.Except(packages).ToList())
        {
            m_stage.Assets.Unload(m_loaded[package]);
            m_loaded.Remove(package);
        }
        foreach (var package in packages.Except(m_loaded.Keys).ToList())
            m_loaded[package] = m_stage.Assets.LoadNow(package.Name, Read(package));
        return m_stage;
    }

    // ---- Checking

    /// <summary>Looks at each package together with those that it may use, unless it was found sound with the very same ones.</summary>
    private void Check(List<Package> packages, BuildCache cache)
    {
        var tools = m_tools + string.Concat(m_classFiles.Append(typeof(Stage).Assembly.Location).Select(m_files.HashOf));
        var sources = packages.SelectMany(static package => package.Sources.Select(source => (package.Name, source))).ToList();
        ContentLinks.Check(sources, m_faults.Add);
        // What a broken table holds is not known.
        if (m_faults.IsEmpty)
            foreach (var gap in m_files.Texts.FindGaps())
                m_faults.Add(gap);
        ContentCheck? check = null;
        foreach (var package in packages)
        {
            var bases = packages.Where(other => other.Rank < package.Rank).ToList();
            var key = ContentFiles.Hash(tools + string.Concat(bases.Select(static other => other.Hash)) + package.Hash);
            if (cache.Packages.GetValueOrDefault(package.Name)?.Checked != key)
            {
                check ??= new ContentCheck(m_classFiles, sources, m_faults.Add);
                if (!check.IsValid(package.Name, Read(package), bases.Select(other => (other.Name, new Func<byte[]>(() => Read(other))))))
                    continue;
            }
            package.Checked = key;
        }
    }

    // ---- Writing

    private int Finish(List<Package> packages, CachedIcons icons, BuildCache cache)
    {
        var count = packages.Count(static package => package.IsNew);
        // What is sound needs no second look, even while something else is not.
        Write(Path.Combine(m_output, BuildCache.FileName), JsonSerializer.SerializeToUtf8Bytes(new BuildCache(m_tools, new(m_files.Zones.ToDictionary(static zone => Path.GetFileName(zone), ContentFiles.HashOfZone)), cache.Shadows, icons, new(packages.ToDictionary(
            static package => package.Name,
            static package => new CachedPackage(package.Hash, package.Checked, new(package.Sources.Where(static source => !source.IsFaulty).ToDictionary(static source => source.Place, static source => source.Cached), StringComparer.Ordinal))), StringComparer.Ordinal))));
        if (!m_faults.IsEmpty)
            return count;

        Write(Path.Combine(m_output, ManifestName), JsonSerializer.SerializeToUtf8Bytes(packages.Select(package => new { name = package.Name, hash = package.Hash, size = new FileInfo(FileOf(package)).Length })));
        Write(Path.Combine(m_output, Catalogue.FileName), Catalogue.Make(packages.SelectMany(static package => package.Sources), m_files.Texts));
        var wanted = packages.Select(static package => FileName(package.Name, package.Hash)).Concat([BuildCache.FileName, ManifestName, Catalogue.FileName]).ToHashSet();
        foreach (var file in Directory.GetFiles(m_output))
            if (!wanted.Contains(Path.GetFileName(file)))
                File.Delete(file);
        return count;
    }

    /// <summary>An interrupted run leaves no half file under a name that counts.</summary>
    private static void Write(string file, byte[] bytes)
    {
        if (File.Exists(file) && File.ReadAllBytes(file).AsSpan().SequenceEqual(bytes))
            return;
        File.WriteAllBytes(file + ".new", bytes);
        File.Move(file + ".new", file, overwrite: true);
    }
}

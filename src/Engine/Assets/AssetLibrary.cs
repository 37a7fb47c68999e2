namespace Nuvra.Engine;

/// <summary>A package whose assets are there.</summary>
public sealed class AssetPackage
{
    private readonly Dictionary<string, Asset> m_byLastSegment = new(StringComparer.OrdinalIgnoreCase);
    private readonly Dictionary<string, Asset> m_byPath = new(StringComparer.OrdinalIgnoreCase);

    internal AssetPackage(string name, IEnumerable<KeyValuePair<string, Asset>> assets)
    {
        Name = name;
        foreach (var (path, asset) in assets)
        {
            asset.Name = $"{name}:{LastSegment(path)}";
            m_byLastSegment[LastSegment(path)] = asset;
            m_byPath[path] = asset;
            if (asset is Template template)
                template.Home = this;
        }
    }

    public string Name { get; }

    public IReadOnlyCollection<Asset> Assets => m_byPath.Values;

    /// <summary>An asset by the last part of its path, ignoring case.</summary>
    public Asset? Find(string name) => m_byLastSegment.GetValueOrDefault(LastSegment(name));

    /// <summary>An asset of this very package by "package:asset". One in another language also goes by the original's name.</summary>
    internal Asset? Find(string id, Type type)
    {
        var end = id.IndexOf(':');
        return end > 0 && Name.StartsWith(id[..end], StringComparison.OrdinalIgnoreCase) && (Name.Length == end || IsLanguage(Name.AsSpan(end)))
            && Find(id[(end + 1)..]) is { } found && type.IsInstanceOfType(found) ? found : null;
    }

    /// <summary>Such as "_en_us".</summary>
    private static bool IsLanguage(ReadOnlySpan<char> ending) => ending is ['_', _, _, '_', _, _];

    internal Asset? FindByPath(string path) => m_byPath.GetValueOrDefault(path);

    internal static string LastSegment(string path) => path[(path.LastIndexOf('/') + 1)..];
}

/// <summary>A package that is being read beside the game.</summary>
public sealed class PackageLoad
{
    /// <summary>0 to 1.</summary>
    public float Progress { get; internal set; }

    /// <summary>It ended, well or not.</summary>
    public bool Done { get; internal set; }

    /// <summary>The package, or none if it could not be read.</summary>
    public AssetPackage? Package { get; internal set; }

    public string? Error { get; internal set; }
}

/// <summary>The assets of all loaded packages.</summary>
public sealed class AssetLibrary
{
    /// <summary>The package that comes with the program.</summary>
    public const string BuiltInPackage = "builtin";

    private readonly Stage m_stage;
    private readonly Dictionary<string, AssetPackage> m_packages = new(StringComparer.OrdinalIgnoreCase);

    /// <summary>Assets that name others of a package that is not there yet.</summary>
    private readonly List<Asset> m_unlinked = [];
    private int m_lastRelease = -1;

    /// <summary>Bytes that were left when the memory was last tidied.</summary>
    private long m_tidySize;

    internal AssetLibrary(Stage stage) => m_stage = stage;

    /// <summary>An asset of a loaded package by "package:asset", ignoring case and folders before the name; null where there is none.</summary>
    public T? Get<T>(string id) where T : Asset => Find(id, typeof(T)) as T;

    public Asset? Find(string id, Type type)
    {
        var colon = id.IndexOf(':');
        var found = colon > 0 && m_packages.TryGetValue(id[..colon], out var package) ? package.Find(id[(colon + 1)..]) : null;
        return type.IsInstanceOfType(found) ? found : null;
    }

    /// <summary>An asset that comes with the program, by its path without an ending: "Prefabs/Chat/ChatBubble".</summary>
    public T? BuiltIn<T>(string path) where T : Asset => m_packages.GetValueOrDefault(BuiltInPackage)?.FindByPath(path) as T;

    /// <summary>
    /// Reads a package beside the game; it is there once the load is done. It may come from anywhere, so it brings no fonts:
    /// their library believes what a file says of its parts, and a damaged one ends the game or worse.
    /// </summary>
    public PackageLoad Load(string name, byte[] file)
    {
        var load = new PackageLoad();
        m_stage.RunAside(() =>
        {
            try
            {
                var assets = PackageFile.Read(file, progress => load.Progress = progress);
                return () => End(load, Add(name, assets.Where(static entry => entry.Value is not Font)), null);
            }
            catch (Exception fault)
            {
                // Even where memory ran out: whoever waits for the package must hear of it.
                return () =>
                {
                    m_stage.Log.Error($"[AssetLibrary] The package '{name}' cannot be read: {fault.Message}");
                    End(load, null, fault.Message);
                };
            }
        });
        return load;
    }

    /// <summary>Reads a package at once; fails with an <see cref="InvalidDataException"/>.</summary>
    public AssetPackage LoadNow(string name, byte[] file) => Add(name, PackageFile.Read(file));

    /// <summary>Adds assets that were made elsewhere.</summary>
    public AssetPackage Add(string name, IEnumerable<KeyValuePair<string, Asset>> assets) => Add(new AssetPackage(name, assets));

    /// <summary>Adds a package, also one that was taken out before.</summary>
    public AssetPackage Add(AssetPackage package)
    {
        m_packages[package.Name] = package;
        m_unlinked.AddRange(package.Assets);
        m_unlinked.RemoveAll(Link);
        return package;
    }

    /// <summary>Opens a picture beside the game, so that no frame has to wait for its pixels.</summary>
    /// <param name="then">Runs at once if it is open already, else in a later frame.</param>
    public void Open(Texture texture, Action then)
    {
        if (texture.IsOpen)
            then();
        else
            m_stage.RunAside(() =>
            {
                _ = texture.Levels;
                return then;
            });
    }

    /// <summary>Takes a package out. Assets that somebody holds stay as they are; the others go.</summary>
    public void Unload(AssetPackage package)
    {
        if (m_packages.GetValueOrDefault(package.Name) == package)
            m_packages.Remove(package.Name);
        m_unlinked.RemoveAll(package.Assets.Contains);
    }

    /// <summary>Bytes by which the memory has grown since it was last tidied. Most of that is room that nobody needs any more.</summary>
    public long Growth => GC.GetTotalMemory(forceFullCollection: false) + GC.GetGCMemoryInfo().FragmentedBytes - m_tidySize;

    /// <summary>
    /// Lets go of the memory behind assets that nobody holds any more, also on the graphics card. It happens beside the
    /// game, and at most once a frame however many ask.
    /// </summary>
    /// <param name="tidy">
    /// Also closes the gaps that large assets leave. The game stands still for it, some 50 ms, so something must hide that.
    /// </param>
    public void ReleaseUnused(bool tidy = false)
    {
        if (m_lastRelease == m_stage.Clock.Frame)
            return;
        m_lastRelease = m_stage.Clock.Frame;
        // The window's side drops a texture or a mesh with the last reference to its asset, and the collector finds that out.
        GC.Collect(GC.MaxGeneration, tidy ? GCCollectionMode.Aggressive : GCCollectionMode.Forced, blocking: tidy, compacting: tidy);
        if (tidy)
            m_tidySize = GC.GetTotalMemory(forceFullCollection: false);
    }

    private void End(PackageLoad load, AssetPackage? package, string? error)
    {
        load.Package = package;
        load.Error = error;
        load.Progress = 1;
        load.Done = true;
    }

    /// <summary>Finds the assets that another one names; false as long as one may still come.</summary>
    private bool Link(Asset asset)
    {
        var isComplete = true;
        if (asset is Material { TextureName.Length: > 0 } material)
            material.Texture ??= Demand<Texture>(asset, material.TextureName, ref isComplete);
        else if (asset is Mesh mesh)
            for (var i = 0; i < mesh.Parts.Count; i++)
                if (mesh.Parts[i].Material is { Length: > 0 } id)
                    mesh.PartMaterials[i] ??= Demand<Material>(asset, id, ref isComplete);
        return isComplete;
    }

    private T? Demand<T>(Asset owner, string id, ref bool isComplete) where T : Asset
    {
        var found = Get<T>(id);
        if (found != null)
            return found;
        if (m_packages.ContainsKey(id.Split(':')[0]))
            m_stage.Log.Error($"[AssetLibrary] {owner.Name} names the {typeof(T).Name.ToLowerInvariant()} '{id}', which is not there");
        else
            isComplete = false;
        return null;
    }
}

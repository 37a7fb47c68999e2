namespace Nuvra.Client.Startup;

/// <summary>An asset on its way.</summary>
public sealed class AssetRequest(string package, string asset) : AsyncRequest<Asset>
{
    private readonly string m_id = $"{package}:{asset}";

    /// <summary>The package after the choice of language.</summary>
    public string package { get; } = package;
    public string asset { get; } = asset;

    /// <summary>Its package could not be had, which says nothing about the asset: it may be there another time.</summary>
    public bool isPackageLost { get; internal set; }

    /// <summary>The asset, also before the request's turn has come: what is in memory need not wait for that.</summary>
    public T? Find<T>() where T : Asset => result as T ?? App.stage.Assets.Get<T>(m_id);

    internal static AssetRequest Failed(string package, string asset, string message) =>
        new(package, asset) { state = AsyncState.Error, errorMessage = message };
}

/// <summary>A package's file on this machine, "name_hash".</summary>
public sealed record LocalPackage(string name, string file, string hash)
{
    /// <summary>The name of a file as the parts it tells; none for another file.</summary>
    public static LocalPackage? FromFile(string file) => file.Length <= RemotePackage.HASH_LENGTH + 1
        ? null
        : new LocalPackage(file[..^(RemotePackage.HASH_LENGTH + 1)], file, file[^RemotePackage.HASH_LENGTH..]);
}

/// <summary>One package: where it is, and how far it is on its way into the game.</summary>
public sealed class CachedPackage(string name, string remoteBase)
{
    public enum State
    {
        Invalid = 0,
        Downloading = 1,
        LoadingLocal = 2,
        Decompressing = 3,
        Ready = 4,
        Error = 5,
    }

    internal const string FOLDER = "packages";
    private const string DONT_UNLOAD_FLAG_NAME = "_DONT_UNLOAD";

    /// <summary>Seconds until a lost download is tried again, and how often that is done at least.</summary>
    private const float RETRY_DELAY = 2;
    private const int RETRIES = 3;

    /// <summary>
    /// Seconds for which it is tried while nobody answers: a router takes about that long to come back, and many ask for a thing
    /// only once.
    /// </summary>
    private const float PATIENCE = 25;

    private readonly List<AssetRequest> m_assetRequests = [];
    private byte[]? m_buffer;
    private WebRequest? m_download;
    private PackageLoad? m_decompressRequest;
    private AssetPackage? m_assetBundle;

    /// <summary>What was let go of, for as long as somebody still wears or shows anything of it.</summary>
    private readonly WeakReference<AssetPackage?> m_former = new(null);
    private int m_size;
    private bool m_isReading;

    /// <summary>What is being downloaded, or was last: there may be a newer one by the time it is here.</summary>
    private RemotePackage? m_origin;
    private int m_lostDownloads;
    private double m_lostSince;
    private double? m_nextDownload;

    public LocalPackage? local { get; set; }
    public RemotePackage? remote { get; set; }
    public State state { get; private set; }

    /// <summary>Why it could not be had; none once it was.</summary>
    public string? errorMessage { get; private set; }

    public int accessedFrameNumber { get; private set; }
    public int packageSize => m_assetBundle == null ? 0 : m_size;
    public bool dontUnload { get; private set; }

    public bool fetching => state is State.Downloading or State.LoadingLocal or State.Decompressing;

    /// <summary>It is on its way, or will be once more in a moment.</summary>
    public bool expected => fetching || m_nextDownload != null;

    /// <summary>How many live off it: as long as there is one, it stays.</summary>
    public int holders { get; private set; }

    public bool ready => state == State.Ready;
    public bool error => state == State.Error;

    /// <summary>The copy on this machine is the newest.</summary>
    public bool valid => local != null && remote != null && local.hash == remote.hash;

    public float progress => state switch
    {
        State.Downloading => 0.9f * (m_download?.Progress ?? 0),
        State.Decompressing => 0.9f + 0.1f * (m_decompressRequest?.Progress ?? 0),
        State.Ready => 1,
        _ => 0,
    };

    public void GetAsset(AssetRequest request)
    {
        accessedFrameNumber = App.Clock.Frame;
        request.state = AsyncState.Running;
        m_assetRequests.Add(request);
        if (state is State.Invalid or State.Error)
            Get();
    }

    public void Hold() => holders++;

    public void Release()
    {
        holders = Math.Max(0, holders - 1);
        accessedFrameNumber = App.Clock.Frame;
    }

    /// <summary>Begins to fetch the package, unless it is there or on its way.</summary>
    public void Get()
    {
        if (state == State.Error)
            FailRequests();
        else if (state != State.Invalid || m_nextDownload != null)
            return;
        else if (m_former.TryGetTarget(out var former))
            TakeBack(former);
        else if (valid)
            SetState(State.LoadingLocal);
        else if (remote != null)
            SetState(State.Downloading);
        else
            Fail("[CachedPackage]Could not get package, invalid local and remote targets");
    }

    /// <summary>Read anew it would lie in memory twice: once for each player who dressed at another time.</summary>
    private void TakeBack(AssetPackage former)
    {
        App.stage.Assets.Add(former);
        m_assetBundle = former;
        accessedFrameNumber = App.Clock.Frame;
        SetState(State.Ready);
    }

    public void Unload()
    {
        if (m_assetBundle != null)
            App.stage.Assets.Unload(m_assetBundle);
        m_former.SetTarget(m_assetBundle);
        m_assetBundle = null;
        SetState(State.Invalid);
    }

    public void Update()
    {
        switch (state)
        {
            case State.Invalid when m_nextDownload <= App.Clock.RealTime:
                m_nextDownload = null;
                Get();
                break;
            case State.Downloading when m_download!.Done:
                var download = m_download;
                m_download = null;
                if (download.Succeeded)
                {
                    m_buffer = download.Bytes;
                    SetState(State.Decompressing);
                }
                else
                    Lose($"[CachedPackage]Could not download bundle - {download.Error ?? $"{download.Status}"}!", isRefused: download.Error == null);
                break;
            case State.LoadingLocal when !m_isReading:
                ReadCopy();
                break;
            case State.Decompressing when m_decompressRequest!.Done:
                FinishLoading(m_decompressRequest);
                break;
            case State.Ready:
                ServeRequests();
                break;
        }
    }

    private void SetState(State next)
    {
        state = next;
        if (next == State.Downloading)
        {
            m_origin = remote!;
            m_download = App.platform.Web.Get($"{remoteBase}/{m_origin.url}{m_origin.file}");
        }
        else if (next == State.Decompressing)
            m_decompressRequest = App.stage.Assets.Load(name, m_buffer!);
    }

    /// <summary>Apart from <see cref="Update"/>, which would make room for what is captured here in every frame.</summary>
    private void ReadCopy()
    {
        m_isReading = true;
        byte[]? bytes = null;
        UseDisk($"read {local!.file}", files => bytes = files.Read($"{FOLDER}/{local.file}"), () => TakeCopy(bytes));
    }

    private void TakeCopy(byte[]? bytes)
    {
        m_isReading = false;
        m_buffer = bytes;
        if (bytes != null)
        {
            SetState(State.Decompressing);
            return;
        }
        local = null;
        SetState(State.Invalid);
        Get();
    }

    private void FinishLoading(PackageLoad load)
    {
        m_decompressRequest = null;
        if (load.Package == null)
        {
            m_buffer = null;
            if (local == null)
            {
                // What came was something else, such as the login page of a hotel.
                Lose("[CachedPackage]Could not decompress bundle!");
                return;
            }
            DeleteCopy(local.file);
            local = null;
            state = State.Invalid;
            Get();
            return;
        }
        m_lostDownloads = 0;
        errorMessage = null;
        if (!valid)
            Keep();
        m_assetBundle = load.Package;
        m_size = m_buffer!.Length;
        m_buffer = null;
        dontUnload = m_assetBundle.Find(DONT_UNLOAD_FLAG_NAME) != null;
        accessedFrameNumber = App.Clock.Frame;
        SetState(State.Ready);
        App.Log.Info($"[CachedPackage] Read {name}");
    }

    private void Keep()
    {
        var (bytes, copy) = (m_buffer!, new LocalPackage(name, $"{name}_{m_origin!.hash}", m_origin.hash!));
        var isKept = false;
        UseDisk($"keep {copy.file}", files =>
        {
            files.WriteCache($"{FOLDER}/{copy.file}", bytes);
            isKept = true;
        }, () => local = isKept ? copy : local);
    }

    /// <summary>At once: a new copy may get the same name.</summary>
    internal static void DeleteCopy(string file) => TryOnDisk($"delete {file}", files => files.Delete($"{FOLDER}/{file}"), App.platform.Files)?.Invoke();

    /// <summary>Works on the disk beside the game: with a large package that takes longer than a frame.</summary>
    private static void UseDisk(string what, Action<ProfileFiles> work, Action then)
    {
        var files = App.platform.Files;
        App.stage.RunAside(() => TryOnDisk(what, work, files) + then);
    }

    /// <summary>A disk that is full or refuses costs another download, never the start. Gives what there is to say about it.</summary>
    private static Action? TryOnDisk(string what, Action<ProfileFiles> work, ProfileFiles files)
    {
        try
        {
            work(files);
            return null;
        }
        catch (Exception fault) when (fault is IOException or UnauthorizedAccessException)
        {
            return () => App.Log.Warning($"[CachedPackage] Could not {what}: {fault.Message}");
        }
    }

    private void ServeRequests()
    {
        if (m_assetRequests.Count == 0)
            return;
        // Who gets an asset may ask for the next.
        var requests = m_assetRequests.ToArray();
        m_assetRequests.Clear();
        foreach (var request in requests.Reverse())
            if (m_assetBundle!.Find(request.asset) is not { } asset)
                request.Reject($"[CachedPackage]Could not load asset {request.asset} from package {name}");
            else if (asset is Texture picture)
                App.stage.Assets.Open(picture, () => request.Resolve(picture));
            else
                request.Resolve(asset);
    }

    /// <summary>A download came to nothing. Whoever waits hears of it only when further ones did, too.</summary>
    private void Lose(string message, bool isRefused = false)
    {
        Tell(message);
        state = State.Invalid;
        if (m_lostDownloads == 0)
            m_lostSince = App.Clock.RealTime;
        if (m_lostDownloads++ < RETRIES || !isRefused && App.Clock.RealTime - m_lostSince < PATIENCE)
        {
            m_nextDownload = App.Clock.RealTime + RETRY_DELAY;
            return;
        }
        m_lostDownloads = 0;
        FailRequests();
    }

    private void Fail(string message)
    {
        Tell(message);
        state = State.Error;
        FailRequests();
    }

    private void Tell(string message)
    {
        errorMessage = message;
        App.Log.Warning($"{message} ({name})");
    }

    private void FailRequests()
    {
        var failed = m_assetRequests.ToArray();
        m_assetRequests.Clear();
        foreach (var request in failed)
        {
            request.isPackageLost = true;
            request.Reject(errorMessage);
        }
    }
}

/// <summary>
/// The one place from which assets come: it knows all packages, downloads each version once, keeps it on this machine, and
/// lets go of those that nobody asked for lately.
/// </summary>
public class PackageManager : ManagerBase<PackageManager>
{
    public enum State
    {
        Inactive = 0,
        FetchingManifest = 1,
        CachingLocal = 2,
        Ready = 3,
    }

    private const char PACKAGE_NAME_DELIMITER = ':';
    private const int KEEPALIVE_GRACE_PERIOD = 60;
    private const float MANIFEST_RETRY_SECONDS = 2;

    private readonly Dictionary<string, CachedPackage> m_packages = [];
    private readonly List<string> m_preloading = [];
    private State m_state;
    private string m_cdn = "";
    private double m_nextManifestRequest;
    private bool m_manifestRequested;

    public bool preloading => m_preloading.Count > 0;

    /// <summary>Some package is on its way: time that passes meanwhile is the line's, and nobody hangs.</summary>
    public bool fetching { get; private set; }

    /// <summary>How often the list of packages could not be had so far.</summary>
    public int failedManifestRequests { get; private set; }

    public CachedPackage? this[string name] => m_packages.GetValueOrDefault(name);

    protected override void OnInit()
    {
        m_packages.Clear();
        m_preloading.Clear();
        m_state = State.FetchingManifest;
        RequestManifest();
    }

    /// <summary>Asks for an asset by "package:asset"; a package of the player's language goes first.</summary>
    public AssetRequest GetAsset(string? fullId, Action<Asset?>? success = null, Action<string?>? error = null)
    {
        if (fullId?.Trim().ToLowerInvariant().Split(PACKAGE_NAME_DELIMITER) is not [var package, var asset])
            return AssetRequest.Failed("", "", $"'{fullId}' names no asset");
        return GetAsset(Localize(package), asset, success, error);
    }

    /// <summary>The package of the player's language, where there is one.</summary>
    private string Localize(string package)
    {
        var locale = Config.Instance?.GetValue<string>("locale", null);
        return locale != "he_IL" && $"{package}_{locale?.ToLowerInvariant()}" is var localized && m_packages.ContainsKey(localized) ? localized : package;
    }

    /// <summary>
    /// Keeps a package once it is there, so that it is read only once however long nobody asks for anything of it. For who
    /// lives off it, such as a game or a zone; each ends in one <see cref="Release"/>.
    /// </summary>
    /// <param name="package">Its name; the player's language is chosen as for an asset. An unknown one changes nothing.</param>
    public void Hold(string package) => Find(package)?.Hold();

    /// <summary>Lets go of a held package: unless somebody else holds it, it goes after the usual while.</summary>
    public void Release(string package) => Find(package)?.Release();

    /// <summary>Holds the packages of some assets in place of those that were held for the same reason.</summary>
    /// <param name="held">What this gave back last time, if it was not let go of since.</param>
    /// <param name="assets">"package:asset"; what is none is passed over.</param>
    public string[] HoldInstead(string[] held, IEnumerable<string?> assets)
    {
        string[] packages = [.. assets.Select(static id => id?.Split(PACKAGE_NAME_DELIMITER)[0].Trim().ToLowerInvariant() ?? "").Distinct()];
        Array.ForEach(packages, Hold);
        Array.ForEach(held, Release);
        return packages;
    }

    private CachedPackage? Find(string package) => m_packages.GetValueOrDefault(Localize(package.ToLowerInvariant()));

    public AssetRequest GetAsset(string package, string asset, Action<Asset?>? success, Action<string?>? error)
    {
        asset = asset[(asset.LastIndexOf('/') + 1)..];
        if (package == AssetLibrary.BuiltInPackage)
            return GetBuiltIn(asset, success, error);
        if (m_state != State.Ready)
            return AssetRequest.Failed(package, asset, "Package manager not initialized!");
        if (!m_packages.TryGetValue(package, out var known))
            return AssetRequest.Failed(package, asset, $"Invalid package name {package}!");
        var request = new AssetRequest(package, asset) { successCallback = success, errorCallback = error };
        known.GetAsset(request);
        return request;
    }

    /// <summary>What came with the program is there at once, but its callbacks come a frame later like all others.</summary>
    private AssetRequest GetBuiltIn(string asset, Action<Asset?>? success, Action<string?>? error)
    {
        var request = new AssetRequest(AssetLibrary.BuiltInPackage, asset) { successCallback = success, errorCallback = error, state = AsyncState.Running };
        Stage.Post(() =>
        {
            if (request.Find<Asset>() is { } found)
                request.Resolve(found);
            else
                request.Reject($"There is no {asset} in the built-in package");
        });
        return request;
    }

    /// <summary>Fetches a package before anybody needs it.</summary>
    public void PreloadPackage(string package)
    {
        if (m_state != State.Ready)
            App.Log.Warning($"[PackageManager] Could not preload package {package}, PackageManager is not initialized.");
        else if (!m_packages.TryGetValue(package, out var known))
            App.Log.Warning($"[PackageManager] Could not preload package {package}, it does not exist in the package manifest.");
        else
        {
            if (!m_preloading.Contains(package))
                m_preloading.Add(package);
            known.Get();
        }
    }

    /// <summary>Asks again where packages are: a server that was away may be back with newer ones, and has the old ones no more.</summary>
    public void RenewManifest()
    {
        if (m_state == State.Ready)
            AssetsAPI.GetAssetManifest((_, manifest) => Array.ForEach(manifest?.assets ?? [], Renew));
    }

    protected override void OnFrameStep()
    {
        switch (m_state)
        {
            case State.FetchingManifest when !m_manifestRequested && App.Clock.RealTime >= m_nextManifestRequest:
                RequestManifest();
                break;
            case State.CachingLocal:
                m_state = State.Ready;
                SetReady();
                break;
            case State.Ready:
                StepPackages();
                break;
        }
    }

    private void StepPackages()
    {
        var isUnloaded = false;
        fetching = false;
        foreach (var package in m_packages.Values)
        {
            package.Update();
            fetching |= package.expected;
            if (!package.ready || package.dontUnload || package.holders > 0 || App.Clock.Frame - package.accessedFrameNumber < KEEPALIVE_GRACE_PERIOD)
                continue;
            package.Unload();
            isUnloaded = true;
        }
        if (isUnloaded)
        {
            App.Log.Info("[PackageManager] Unloading resources after package unloaded.");
            Stage.Assets.ReleaseUnused();
        }
        // One that could not be had leaves the list too: the start waits for nothing that will not come.
        if (m_preloading.Count > 0)
            m_preloading.RemoveAll(name => !m_packages[name].expected);
    }

    private void RequestManifest()
    {
        m_manifestRequested = true;
        AssetsAPI.GetAssetManifest(OnManifest);
    }

    private void OnManifest(bool success, PackageManifestModel? manifest)
    {
        m_manifestRequested = false;
        try
        {
            if (success && manifest != null)
            {
                m_cdn = manifest.cdn ?? "";
                foreach (var entry in manifest.assets!)
                    Add(entry);
                FindCopies();
                m_state = State.CachingLocal;
                return;
            }
        }
        catch (Exception fault)
        {
            App.Log.Warning($"[PackageManager]Could not process remote package manifest: ({fault.InnerException?.Message}) {fault.Message}");
        }
        failedManifestRequests++;
        m_nextManifestRequest = App.Clock.RealTime + MANIFEST_RETRY_SECONDS;
    }

    private void Add(RemotePackage entry)
    {
        // What comes with the program is there already, and must never be unloaded.
        if (string.Equals(entry.name, AssetLibrary.BuiltInPackage, StringComparison.OrdinalIgnoreCase))
            return;
        if (!IsSound(entry.name) || !IsSound(entry.hash))
            App.Log.Warning($"[PackageManager] The package '{entry.name}' with the file '{entry.file}' cannot be used");
        else if (!m_packages.TryAdd(entry.name!, new CachedPackage(entry.name!, m_cdn) { remote = entry }))
            App.Log.Warning($"[PackageManager]Package manifest contains duplicate entry for package name {entry.name}");
    }

    /// <summary>What is on this machine goes on to serve until the next start, beside all that is in use already.</summary>
    private void Renew(RemotePackage entry)
    {
        if (!m_packages.TryGetValue(entry.name ?? "", out var known))
            Add(entry);
        else if (!known.valid && IsSound(entry.hash))
            known.remote = entry;
    }

    /// <summary>It becomes part of a file's name on this machine, which must not lead anywhere else.</summary>
    private static bool IsSound(string? part) => !string.IsNullOrEmpty(part) && !part.Contains("..") && part.AsSpan().IndexOfAny('/', '\\', ':') < 0;

    /// <summary>Looks at what was downloaded in earlier runs, and deletes what is old.</summary>
    private void FindCopies()
    {
        foreach (var file in App.platform.Files.List(CachedPackage.FOLDER))
        {
            if (LocalPackage.FromFile(file) is not { } copy)
                continue;
            if (m_packages.GetValueOrDefault(copy.name) is { } package && package.remote!.hash == copy.hash)
                package.local = copy;
            else
                CachedPackage.DeleteCopy(file);
        }
    }
}

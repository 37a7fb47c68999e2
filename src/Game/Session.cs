using System.ComponentModel;
using System.Diagnostics;
using Nuvra.Client.Foundation;
using Nuvra.Engine;
using Nuvra.Engine.Desktop;
using Nuvra.Server;

namespace Nuvra.Program;

/// <summary>
/// The client on a real machine. It brings a world server of its own, unless one is named.
/// </summary>
internal sealed class Session : IDisposable
{
    private readonly WorldHost? m_server;
    private readonly NetWeb m_web;

    /// <param name="content">Where the packages lie.</param>
    /// <param name="options">What the player wants.</param>
    /// <param name="folder">Where the client keeps what lasts.</param>
    /// <param name="remote">The world on another computer, if it is known by its key.</param>
    /// <param name="log">Takes a line; from several threads.</param>
    /// <param name="note">Takes each thing that the client does.</param>
    public Session(PackedContent content, Options options, string folder, RemoteWorld? remote, Action<string> log, Action<string> note)
    {
        // Beside the rest, which takes as long.
        var server = options.Server == null ? Task.Run(() => WorldHost.Start(Path.Combine(folder, "server"), WorldFolders.World, WorldFolders.Packages, options.Port, log, options.Open)) : null;
        Stage = new Stage(new StageSettings
        {
            Catalog = new ComponentCatalog(typeof(App).Assembly), Seed = options.Preview.Count > 0 ? 1 : Environment.TickCount,
            Width = options.Width, Height = options.Height, RunAside = work => Task.Run(() => Stage!.Post(work())),
        });
        Stage.Log.Written += (level, text) => (level == LogLevel.Info ? note : log)($"{level.ToString().ToUpperInvariant()} {text}");
        content.Load(Stage, AssetLibrary.BuiltInPackage);
        m_server = server?.GetAwaiter().GetResult();
        var world = remote?.Address ?? options.Server ?? new Uri($"http://{m_server!.Address}");
        log($"INFO [Session] The world is at {world.GetLeftPart(UriPartial.Authority)}");
        m_web = new NetWeb(Stage);
        var files = new ProfileFiles(folder, Thread.Sleep);
        App.Start(Stage, new Platform
        {
            Sockets = new NetSocketFactory(Stage, isSecure: world.Scheme == Uri.UriSchemeHttps, remote == null ? null : remote.Check), Web = m_web, Timers = new ThreadTimers(TimeProvider.System), Files = files, Device = new Device(files),
            Browser = OpenBrowser, Arguments = options.Arguments, Output = Console.WriteLine,
            Settings = new Dictionary<string, string>
            {
                ["locale"] = options.Locale ?? (options.Preview.Count == 0 && Display.Language == "he" ? "he_IL" : "en_US"), ["server"] = $"{world.Authority}/gateway", ["server_status_endpoint"] = $"{world.GetLeftPart(UriPartial.Authority)}/status",
                ["web_protocol"] = world.Scheme, ["web_homepage"] = world.Authority,
            },
        });
    }

    public Stage Stage { get; }

    /// <summary>Changes the world that the game brings; another one stays as it is.</summary>
    public void ChangeWorld(Action<WorldServer> change) => m_server?.Change(change);

    /// <summary>Lets the client start; all else follows from its first scene.</summary>
    public void Begin() => Stage.Scenes.Load("Loading");

    private void OpenBrowser(string page)
    {
        try
        {
            Process.Start(new ProcessStartInfo(page) { UseShellExecute = true })?.Dispose();
        }
        catch (Exception fault) when (fault is Win32Exception or FileNotFoundException)
        {
            Stage.Log.Warning($"[Session] No browser opens {page}: {fault.Message}");
        }
    }

    public void Dispose()
    {
        m_web.Dispose();
        m_server?.Dispose();
    }
}

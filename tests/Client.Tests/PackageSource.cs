using Newtonsoft.Json.Linq;
using Nuvra.Client.Foundation;
using Nuvra.Client.Startup;
using Nuvra.Engine;

namespace Nuvra.Client.Tests;

/// <summary>A client with a profile on the disk, whose packages come from the test.</summary>
internal sealed class PackageSource : IWeb, IDisposable
{
    private readonly string m_folder = Directory.CreateTempSubdirectory("nuvra").FullName;
    private readonly Dictionary<string, byte[]> m_files = [];
    private readonly JArray m_manifest = [];

    public PackageSource(string locale = "he_IL")
    {
        Files = new ProfileFiles(m_folder) { FindRoom = _ => FreeRoom };
        App.Start(Wire.Stage, new Platform { Sockets = Wire, Timers = Wire, Web = this, Files = Files, Device = new Device(Files) });
        Wire.Stage.Create("Config").Add<Config>().ParseConfig($"""<Config><Entry name="locale" type="string" value="{locale}"/></Config>""");
    }

    public Wire Wire { get; } = new();

    public ProfileFiles Files { get; }

    /// <summary>Bytes on the disk.</summary>
    public long FreeRoom { get; set; } = long.MaxValue;

    /// <summary>Names of the files that were downloaded.</summary>
    public List<string> Fetched { get; } = [];

    /// <summary>So many more downloads come to nothing.</summary>
    public int LostDownloads { get; set; }

    /// <summary>In their place something else arrives, as if all were well.</summary>
    public bool PageInstead { get; set; }

    /// <summary>What a file's name ends in while the package stays as it is.</summary>
    public static string Hash(char digit) => new(digit, 32);

    /// <summary>Offers a package of texts.</summary>
    public void Offer(string name, string hash, params (string Name, string Text)[] texts) =>
        Offer(name, hash, texts.ToDictionary(static text => text.Name, static Asset (text) => new TextAsset(text.Text)));

    public void Offer(string name, string hash, Dictionary<string, Asset> assets)
    {
        m_files[$"{name}_{hash}"] = PackageFile.Write(assets);
        m_manifest.Add(new JObject { ["name"] = name, ["url"] = "files/", ["webfile"] = $"{name}_{hash}" });
    }

    /// <summary>Starts the manager, up to the moment when it knows what is offered.</summary>
    public PackageManager Start()
    {
        var gateway = Wire.ConnectGateway();
        var manager = Wire.Stage.Create("Packages").Add<PackageManager>();
        manager.Init();
        gateway.Receive(new JObject { ["type"] = "eventResponse", ["reqId"] = 0, ["data"] = new JObject { ["cdn"] = "http://packages.test", ["assets"] = m_manifest } }.ToString());
        Step(1);
        return manager;
    }

    public void Step(int frames)
    {
        for (var i = 0; i < frames; i++)
            Wire.Stage.Step(0.01f);
    }

    public WebRequest Get(string address, Action<WebRequest>? finished = null)
    {
        Assert.StartsWith("http://packages.test/files/", address, StringComparison.Ordinal);
        Fetched.Add(Path.GetFileName(address));
        if (LostDownloads-- <= 0)
            return new WebRequest { Done = true, Status = 200, Bytes = m_files[Fetched[^1]] };
        return PageInstead ? new WebRequest { Done = true, Status = 200, Bytes = "<html>Please log in</html>"u8.ToArray() } : new WebRequest { Done = true, Error = "Nobody answers" };
    }

    public void Dispose() => Directory.Delete(m_folder, recursive: true);
}

using System.Text;
using System.Text.Json.Nodes;

namespace Nuvra.Server.Tests;

/// <summary>A world server of a test's own, on its own data and with its own time. Clients talk to it in real messages.</summary>
internal sealed class TestWorld : IDisposable
{
    private readonly string m_folder = Directory.CreateTempSubdirectory("nuvra-world-").FullName;
    private readonly List<WorldServer> m_servers = [];
    private readonly TestClock m_clock = new();
    private readonly Queue<Func<Action>> m_aside = new();
    private readonly Queue<Func<Action>> m_lowPriority = new();

    public TestWorld()
    {
        Directory.CreateDirectory(Packages);
        File.WriteAllText(Path.Combine(Packages, "manifest.json"), """[{"name":"data","hash":"0123456789abcdef0123456789abcdef"}]""");
        // All games that there are, and one whose name tests may use for any.
        var catalogue = JsonNode.Parse(File.ReadAllText(Path.Combine(WorldFolders.Packages, "catalogue.json")))!;
        catalogue["games"]!["race"] = 50;
        File.WriteAllText(Path.Combine(Packages, "catalogue.json"), catalogue.ToJsonString());
        Start();
    }

    /// <summary>Slow work waits until <see cref="WorkAside"/>; otherwise it is done at once.</summary>
    public bool HoldsWork { get; set; }

    /// <summary>How the next clients call the server.</summary>
    public string BaseUrl { get; set; } = "http://127.0.0.1:5000";

    /// <summary>What the next server that starts here knows.</summary>
    public string World { get; set; } = WorldFolders.World;

    /// <summary>What the next server wants to be free of its disk.</summary>
    public long LeastFreeSpace { get; set; }

    /// <summary>The mail server of the next server that starts here, as the environment names it.</summary>
    public string? Mail { get; set; }

    public WorldServer Server => m_servers[^1];

    public List<string> Log { get; } = [];

    /// <summary>Where the server keeps what lasts.</summary>
    public string Data => Path.Combine(m_folder, $"data{m_servers.Count}");

    private string Packages => Path.Combine(m_folder, "packages");

    public void Pass(TimeSpan time) => m_clock.Now += time;

    /// <summary>Does the slow work that waits, what has low priority last.</summary>
    public void WorkAside(Func<bool>? until = null)
    {
        while (until?.Invoke() != true && (m_aside.TryDequeue(out var work) || m_lowPriority.TryDequeue(out work)))
            work()();
    }

    /// <summary>Goes on with what a killed server leaves behind: its files as they are now, never closed.</summary>
    /// <param name="damage">What happens to the files meanwhile.</param>
    public void KillAndRestart(Action<string>? damage = null)
    {
        var left = Data;
        var found = Path.Combine(m_folder, $"data{m_servers.Count + 1}");
        foreach (var file in Directory.EnumerateFiles(left, "*", SearchOption.AllDirectories))
        {
            var copy = Path.Combine(found, Path.GetRelativePath(left, file));
            Directory.CreateDirectory(Path.GetDirectoryName(copy)!);
            File.Copy(file, copy);
        }
        damage?.Invoke(found);
        Start();
    }

    public TestClient Gateway(string? address = null) => new(Server, "/gateway", new Dictionary<string, string>
    {
        ["x-nuvra-version"] = "1.3.50", ["x-nuvra-fingerprint"] = Convert.ToBase64String(new byte[18]),
    }, BaseUrl, address);

    /// <summary>A new player on a realm.</summary>
    public TestClient Player(string realm = "Sunny Bay")
    {
        var gateway = Gateway();
        var account = gateway.Get("auth/register_temporary", new { deviceId = "device" });
        return Enter(gateway.Get("auth/login", new { username = (string)account["username"]!, password = (string)account["password"]! }), realm, account: account);
    }

    /// <summary>Goes to a realm with what a login gave.</summary>
    public TestClient Enter(JsonNode login, string realm = "Sunny Bay", string? language = null, JsonNode? account = null) =>
        new(Server, $"/{Convert.ToBase64String(Encoding.UTF8.GetBytes($"{login["avatar"]}|{login["id"]}|{realm}"))}", language == null ? [] : new() { ["accept-language"] = language }, BaseUrl) { Login = login, Account = account };

    public void Dispose()
    {
        foreach (var server in m_servers)
            server.Dispose();
        Directory.Delete(m_folder, recursive: true);
    }

    private void Start() => m_servers.Add(new WorldServer(new ServerSettings
    {
        DataFolder = Path.Combine(m_folder, $"data{m_servers.Count + 1}"), WorldFolder = World, PackageFolder = Packages, Clock = m_clock, PasswordRounds = 1, Log = Log.Add,
        LeastFreeSpace = LeastFreeSpace, Mail = MailServer.Read(Mail),
        Hash = (work, lowPriorityOwner) =>
        {
            if (HoldsWork)
                (lowPriorityOwner != null ? m_lowPriority : m_aside).Enqueue(work);
            else
                work()();
        },
    }));

    private sealed class TestClock : TimeProvider
    {
        public DateTimeOffset Now { get; set; } = new(2030, 6, 3, 12, 0, 0, TimeSpan.Zero);

        public override TimeZoneInfo LocalTimeZone => TimeZoneInfo.Utc;

        public override long TimestampFrequency => TimeSpan.TicksPerSecond;

        public override DateTimeOffset GetUtcNow() => Now;

        public override long GetTimestamp() => Now.Ticks;
    }
}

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

    public TestWorld()
    {
        Directory.CreateDirectory(Packages);
        File.WriteAllText(Path.Combine(Packages, "manifest.json"), """[{"name":"data","hash":"0123456789abcdef0123456789abcdef"}]""");
        Start();
    }

    /// <summary>Slow work waits until <see cref="WorkAside"/>; otherwise it is done at once.</summary>
    public bool HoldsWork { get; set; }

    public WorldServer Server => m_servers[^1];

    public List<string> Log { get; } = [];

    /// <summary>Where the server keeps what lasts.</summary>
    public string Data => Path.Combine(m_folder, $"data{m_servers.Count}");

    private string Packages => Path.Combine(m_folder, "packages");

    public void Pass(TimeSpan time) => m_clock.Now += time;

    public void WorkAside()
    {
        while (m_aside.TryDequeue(out var work))
            work()();
    }

    /// <summary>Goes on with what a killed server leaves behind: its files as they are now, never closed.</summary>
    public void KillAndRestart()
    {
        var left = Data;
        var found = Path.Combine(m_folder, $"data{m_servers.Count + 1}");
        foreach (var file in Directory.EnumerateFiles(left, "*", SearchOption.AllDirectories))
        {
            var copy = Path.Combine(found, Path.GetRelativePath(left, file));
            Directory.CreateDirectory(Path.GetDirectoryName(copy)!);
            File.Copy(file, copy);
        }
        Start();
    }

    public TestClient Gateway() => new(Server, "/gateway", new Dictionary<string, string>
    {
        ["x-nuvra-version"] = "1.3.50", ["x-nuvra-fingerprint"] = Convert.ToBase64String(new byte[18]),
    });

    /// <summary>A new player on a realm.</summary>
    public TestClient Player(string realm = "Sunny Bay")
    {
        var gateway = Gateway();
        var account = gateway.Get("auth/register_temporary", new { deviceId = "device" });
        return Enter(gateway.Get("auth/login", new { username = (string)account["username"]!, password = (string)account["password"]! }), realm);
    }

    /// <summary>Goes to a realm with what a login gave.</summary>
    public TestClient Enter(JsonNode login, string realm = "Sunny Bay") =>
        new(Server, $"/{Convert.ToBase64String(Encoding.UTF8.GetBytes($"{login["avatar"]}|{login["id"]}|{realm}"))}", []) { Login = login };

    public void Dispose()
    {
        foreach (var server in m_servers)
            server.Dispose();
        Directory.Delete(m_folder, recursive: true);
    }

    private void Start() => m_servers.Add(new WorldServer(new ServerSettings
    {
        DataFolder = Path.Combine(m_folder, $"data{m_servers.Count + 1}"), WorldFolder = WorldFolders.World, PackageFolder = Packages, Address = "127.0.0.1:5000", Clock = m_clock, PasswordRounds = 1, Log = Log.Add,
        RunAside = work =>
        {
            if (HoldsWork)
                m_aside.Enqueue(work);
            else
                work()();
        },
    }));

    private sealed class TestClock : TimeProvider
    {
        public DateTimeOffset Now { get; set; } = new(2030, 6, 3, 12, 0, 0, TimeSpan.Zero);

        public override DateTimeOffset GetUtcNow() => Now;
    }
}

/// <summary>A client on a link in the same process.</summary>
internal sealed class TestClient : IClientLink
{
    private readonly WorldServer m_server;
    private readonly Connection? m_connection;
    private int m_lastId;

    public TestClient(WorldServer server, string target, Dictionary<string, string> headers)
    {
        m_server = server;
        m_connection = server.Accept(target, headers.GetValueOrDefault, this);
    }

    /// <summary>Messages that no one has looked at yet.</summary>
    public List<JsonNode> Received { get; } = [];

    public List<byte[]> Frames { get; } = [];

    public (int Code, string Reason)? Closed { get; private set; }

    public JsonNode? Login { get; init; }

    public string Avatar => (string)Login!["avatar"]!;

    public void Send(string text) => m_server.Receive(m_connection!, text);

    public void Send(byte[] frame) => m_server.Receive(m_connection!, frame);

    public void Leave() => m_server.Leave(m_connection!);

    /// <summary>Sends a request; gives its id.</summary>
    public int Request(string name, object? data = null)
    {
        Send(JsonObjectOf(new { reqId = ++m_lastId, type = "eventRequest", eventName = name, data = data ?? new { } }));
        return m_lastId;
    }

    /// <summary>The whole reply to a request.</summary>
    public JsonNode Ask(string name, object? data = null)
    {
        var id = Request(name, data);
        var reply = Received.Single(message => (int?)message["reqId"] == id);
        Received.Remove(reply);
        return reply;
    }

    /// <summary>The data of a reply that must not be an error.</summary>
    public JsonNode Get(string name, object? data = null)
    {
        var reply = Ask(name, data);
        Assert.True((string?)reply["type"] == "eventResponse", $"{name}: {reply.ToJsonString()}");
        return reply["data"] ?? new JsonObject();
    }

    /// <summary>The code of a reply that must be an error.</summary>
    public int Fail(string name, object? data = null)
    {
        var reply = Ask(name, data);
        Assert.True((string?)reply["type"] == "errorResponse", $"{name}: {reply.ToJsonString()}");
        return (int)reply["data"]!["code"]!;
    }

    public void Chat(object message) => Send(JsonObjectOf(new { type = "chat", data = JsonObjectOf(message) }));

    /// <summary>The room messages since the last look.</summary>
    public List<JsonNode> Heard()
    {
        var heard = Received.Where(message => (string?)message["type"] == "chat").Select(message => JsonNode.Parse((string)message["data"]!)!).ToList();
        Received.Clear();
        return heard;
    }

    void IClientLink.Send(ReadOnlyMemory<byte> text) => Received.Add(JsonNode.Parse(text.Span)!);

    void IClientLink.SendBinary(byte[] bytes) => Frames.Add(bytes);

    void IClientLink.Close(int code, string reason) => Closed = (code, reason);

    private static string JsonObjectOf(object value) => System.Text.Json.JsonSerializer.Serialize(value);
}

using System.Net;
using System.Net.WebSockets;
using System.Text;
using System.Text.Json.Nodes;

namespace Nuvra.Server.Tests;

/// <summary>What only true sockets can get wrong.</summary>
public sealed class HostTests : IDisposable
{
    private readonly DirectoryInfo m_folder = Directory.CreateTempSubdirectory("nuvra-host-");

    /// <summary>A network's proxy is not asked for what runs on this machine.</summary>
    static HostTests() => HttpClient.DefaultProxy = new WebProxy();

    public HostTests()
    {
        File.WriteAllText(Path.Combine(m_folder.FullName, "manifest.json"), "[]");
        File.WriteAllText(Path.Combine(m_folder.FullName, "catalogue.json"), """{"games":{},"places":[]}""");
    }

    public void Dispose() => m_folder.Delete(recursive: true);

    [Fact]
    public async Task AClientComesInOverSockets()
    {
        var ending = TestContext.Current.CancellationToken;
        using var host = WorldHost.Start(m_folder.FullName, WorldFolders.World, m_folder.FullName, 0, static _ => { });
        using var web = new HttpClient { BaseAddress = new Uri($"http://{host.Address}") };
        Assert.True((bool)JsonNode.Parse(await web.GetStringAsync("/status", ending))!["available"]!);
        Assert.Contains("<h1>For Parents</h1>", await web.GetStringAsync("/pages/parents", ending));
        web.DefaultRequestHeaders.Add("Accept-Language", "he-IL");
        Assert.Contains("dir=\"rtl\"", await web.GetStringAsync("/pages/parents", ending));
        var port = new Uri($"http://{host.Address}").Port;
        var taken = Assert.Throws<IOException>(() => WorldHost.Start(Path.Combine(m_folder.FullName, "other"), WorldFolders.World, m_folder.FullName, port, static _ => { }));
        Assert.StartsWith($"Port {port} is taken", taken.Message, StringComparison.Ordinal);
        // Two servers on one folder would undo each other's work.
        Assert.Contains("is running already", Assert.Throws<IOException>(() => WorldHost.Start(m_folder.FullName, WorldFolders.World, m_folder.FullName, 0, static _ => { })).Message, StringComparison.Ordinal);

        using var gateway = new Socket();
        await gateway.OpenGateway(host);
        var account = await gateway.Ask("auth/register_temporary", new { deviceId = "d" });
        var login = await gateway.Ask("auth/login", new { username = (string)account["username"]!, password = (string)account["password"]! });
        var realm = (await gateway.Ask("realms/list", new { }))[0]!;
        Assert.Equal(host.Address, $"{realm["ip"]}:{realm["port"]}");

        using var game = new Socket();
        await game.Open($"ws://{host.Address}/{Convert.ToBase64String(Encoding.UTF8.GetBytes($"{login["avatar"]}|{login["id"]}|{realm["name"]}"))}");
        Assert.Equal(1, (int)await game.Ask("blog/post", new { }));
        Assert.Null(await gateway.Receive());
        Assert.Equal(4005, (int?)gateway.Client.CloseStatus);

        // Such a path must reach the server as it is: "~~>~~~???" with blanks around.
        using var stranger = new Socket();
        await stranger.Client.ConnectAsync(new Uri($"ws://{host.Address}//n5+fj4//Pz8="), ending);
        Assert.Null(await stranger.Receive());
        Assert.Equal((4003, "Please log in again"), ((int?)stranger.Client.CloseStatus, stranger.Client.CloseStatusDescription));
    }

    [Fact]
    public async Task BehindAProxyItKnowsWhoComesAndByWhichName()
    {
        using var host = WorldHost.Start(m_folder.FullName, WorldFolders.World, m_folder.FullName, 0, static _ => { });
        using var gateway = new Socket();
        gateway.Client.Options.SetRequestHeader("Host", "world.example");
        gateway.Client.Options.SetRequestHeader("X-Forwarded-For", "203.0.113.5");
        gateway.Client.Options.SetRequestHeader("X-Forwarded-Proto", "https");
        await gateway.OpenGateway(host);
        await gateway.Ask("auth/register_temporary", new { deviceId = "d" });
        var realm = (await gateway.Ask("realms/list", new { }))[0]!;
        Assert.Equal("world.example:443", $"{realm["ip"]}:{realm["port"]}");

        // Else all players would share what one address may do.
        var address = new TaskCompletionSource<string?>(TaskCreationOptions.RunContinuationsAsynchronously);
        host.Change(world => address.SetResult(world.Database.ReadOne("SELECT address FROM registrations", static row => row.GetString(0))));
        Assert.Equal("203.0.113.5", await address.Task);
    }

    /// <summary>Either would cost the memory of a small machine, and with it the world.</summary>
    [Fact]
    public async Task HundredsWhoNeverReadOrNeverEndTakeLittle()
    {
        var ending = TestContext.Current.CancellationToken;
        using var host = WorldHost.Start(m_folder.FullName, WorldFolders.World, m_folder.FullName, 0, static _ => { });
        using var gateway = new Socket();
        await gateway.OpenGateway(host);
        // More than would be kept for anybody.
        const int Questions = 150;
        for (var i = 0; i < Questions; i++)
            await gateway.Client.SendAsync("""{"reqId":1,"type":"eventRequest","eventName":"dictionary/list"}"""u8.ToArray(), WebSocketMessageType.Text, endOfMessage: true, ending);
        await Task.Delay(2000, ending);
        for (var answers = 0; answers < Questions;)
            answers += (await gateway.Client.ReceiveAsync(new byte[1 << 20], ending)).EndOfMessage ? 1 : 0;

        var ends = new List<Task<JsonNode?>>();
        for (var i = 0; i < 12; i++)
        {
            using var login = new Socket();
            await login.OpenGateway(host);
            var account = await login.Ask("auth/register_temporary", new { deviceId = $"{i}" });
            var token = await login.Ask("auth/login", new { username = (string)account["username"]!, password = (string)account["password"]! });
            var player = new Socket();
            await player.Open($"ws://{host.Address}/{Convert.ToBase64String(Encoding.UTF8.GetBytes($"{token["avatar"]}|{token["id"]}|Sunny Bay"))}");
            ends.Add(player.Receive());
            _ = player.Client.SendAsync(new byte[7 << 20], WebSocketMessageType.Text, endOfMessage: false, ending);
        }
        Assert.Null(await (await Task.WhenAny(ends).WaitAsync(TimeSpan.FromSeconds(20), ending)));
    }

    [Fact]
    public void WhatLiesInTheWorkingDirectoryIsNotItsBusiness()
    {
        const string Settings = "appsettings.json";
        File.WriteAllText(Settings, "Somebody else's, and no JSON");
        try
        {
            WorldHost.Start(m_folder.FullName, WorldFolders.World, m_folder.FullName, 0, static _ => { }).Dispose();
        }
        finally
        {
            File.Delete(Settings);
        }
    }

    private sealed class Socket : IDisposable
    {
        private int m_lastId;

        public ClientWebSocket Client { get; } = new();

        public Task OpenGateway(WorldHost host)
        {
            Client.Options.SetRequestHeader("x-nuvra-version", "1.3.50");
            Client.Options.SetRequestHeader("x-nuvra-fingerprint", Convert.ToBase64String(new byte[18]));
            return Open($"ws://{host.Address}/gateway");
        }

        public async Task Open(string address)
        {
            await Client.ConnectAsync(new Uri(address), TestContext.Current.CancellationToken);
            Assert.Equal("connectAccept", (string?)(await Receive())!["type"]);
        }

        public async Task<JsonNode> Ask(string name, object data)
        {
            var text = System.Text.Json.JsonSerializer.SerializeToUtf8Bytes(new { reqId = ++m_lastId, type = "eventRequest", eventName = name, data });
            await Client.SendAsync(text, WebSocketMessageType.Text, endOfMessage: true, TestContext.Current.CancellationToken);
            return (await Receive())!["data"]!;
        }

        /// <summary>The next message, or none when the server closes.</summary>
        public async Task<JsonNode?> Receive()
        {
            var buffer = new byte[64 * 1024];
            var part = await Client.ReceiveAsync(buffer, TestContext.Current.CancellationToken);
            return part.MessageType == WebSocketMessageType.Close ? null : JsonNode.Parse(buffer.AsSpan(0, part.Count));
        }

        public void Dispose() => Client.Dispose();
    }
}

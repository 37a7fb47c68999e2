using System.Net;
using System.Net.Sockets;
using System.Net.WebSockets;
using System.Text;

namespace Nuvra.Engine.Tests;

/// <summary>True connections: what only they can get wrong.</summary>
public sealed class NetTests : IDisposable
{
    /// <summary>Only a fault takes so long, even on a machine with much else to do.</summary>
    private static readonly TimeSpan s_patience = TimeSpan.FromMinutes(1);

    private readonly Stage m_stage = new();
    private readonly HttpListener m_server = new();
    private readonly CancellationTokenSource m_end = new(s_patience);
    private readonly List<string> m_log = [];
    private readonly int m_port;

    /// <summary>As on a school's computers, where nobody thought of servers on the same machine.</summary>
    static NetTests() => HttpClient.DefaultProxy = new WebProxy("http://127.0.0.1:1");

    public NetTests()
    {
        using (var probe = new TcpListener(IPAddress.Loopback, 0))
        {
            probe.Start();
            m_port = ((IPEndPoint)probe.LocalEndpoint).Port;
        }
        m_server.Prefixes.Add($"http://127.0.0.1:{m_port}/");
        m_server.Start();
    }

    public void Dispose()
    {
        m_server.Close();
        m_end.Dispose();
    }

    [Fact]
    public async Task A_socket_says_all_it_has_to_say_and_then_goodbye()
    {
        var socket = Connect("/gate//a+b==", new() { ["x-who"] = "me" });
        var request = await m_server.GetContextAsync().WaitAsync(m_end.Token);
        Assert.Equal(("/gate//a+b==", "me"), (request.Request.RawUrl, request.Request.Headers["x-who"]));
        var server = (await request.AcceptWebSocketAsync(null)).WebSocket;
        Until(() => socket.IsOpen);

        await server.SendAsync("שלום"u8.ToArray(), WebSocketMessageType.Text, true, m_end.Token);
        await server.SendAsync(new byte[] { 1, 2 }, WebSocketMessageType.Binary, true, m_end.Token);
        Until(() => m_log.Count == 3);
        Assert.Equal(["opened", "שלום", "0102"], m_log);

        for (var i = 0; i < 100; i++)
            socket.Send($"{i}");
        socket.Close(4101, "Enough");
        for (var i = 0; i < 100; i++)
            Assert.Equal($"{i}", await Receive(server));
        Assert.Equal("4101 Enough", await Receive(server));
        await server.CloseOutputAsync(WebSocketCloseStatus.NormalClosure, null, m_end.Token);
        server.Dispose();
        Until(() => m_log.Count == 4);
        Assert.Equal("closed 4101 Enough", m_log[3]);
    }

    /// <summary>Signs of life go between its parts.</summary>
    [Fact]
    public async Task A_large_picture_arrives_as_one()
    {
        var socket = Connect("/", []);
        var server = (await (await m_server.GetContextAsync().WaitAsync(m_end.Token)).AcceptWebSocketAsync(null)).WebSocket;
        Until(() => socket.IsOpen);
        var buffer = new byte[1 << 20];
        foreach (var size in new[] { 100_000, 0, 1 << 15 })
        {
            socket.Send(new byte[size]);
            var arrived = 0;
            WebSocketReceiveResult part;
            do
            {
                part = await server.ReceiveAsync(buffer, m_end.Token);
                arrived += part.Count;
            }
            while (!part.EndOfMessage);
            Assert.Equal(size, arrived);
        }
    }

    [Fact]
    public async Task A_socket_answers_a_goodbye_and_tells_its_reason()
    {
        Connect("/", []);
        var server = (await (await m_server.GetContextAsync().WaitAsync(m_end.Token)).AcceptWebSocketAsync(null)).WebSocket;
        await server.CloseAsync((WebSocketCloseStatus)4004, "http://127.0.0.1/update", m_end.Token);
        Assert.Equal(WebSocketState.Closed, server.State);
        Until(() => m_log.Count == 2);
        Assert.Equal("closed 4004 http://127.0.0.1/update", m_log[1]);
    }

    [Theory]
    [InlineData("ws://127.0.0.1:1/")] // nobody listens there
    [InlineData("nonsense")]
    public void A_socket_without_a_server_closes(string address)
    {
        Listen(new NetSocketFactory(m_stage).Create(address, new Dictionary<string, string>()));
        Until(() => m_log.Count == 1);
        Assert.StartsWith("closed 0 ", m_log[0]);
    }

    [Fact]
    public async Task Files_are_fetched_with_their_status()
    {
        using var web = new NetWeb(m_stage);
        foreach (var status in new[] { 200, 404 })
        {
            var request = web.Get($"http://127.0.0.1:{m_port}/a", ended => m_log.Add(ended.Text));
            var answer = (await m_server.GetContextAsync().WaitAsync(m_end.Token)).Response;
            answer.StatusCode = status;
            answer.Close(Encoding.UTF8.GetBytes($"It is {status}"), willBlock: true);
            Until(() => request.Done);
            Assert.Equal((status, status == 200, $"It is {status}"), (request.Status, request.Succeeded, m_log[^1]));
        }
        var refused = web.Get("file:///etc/passwd");
        Until(() => refused.Done);
        Assert.False(refused.Succeeded);
    }

    [Fact]
    public async Task A_download_can_be_given_up()
    {
        using var web = new NetWeb(m_stage);
        var request = web.Get($"http://127.0.0.1:{m_port}/a");
        var answer = (await m_server.GetContextAsync().WaitAsync(m_end.Token)).Response;
        answer.ContentLength64 = 100;
        await answer.OutputStream.WriteAsync(new byte[50], m_end.Token);
        Until(() => request.Progress == 0.5f);
        request.Cancel();
        Until(() => request.Done);
        Assert.False(request.Succeeded);
        answer.Abort();
    }

    private ISocket Connect(string path, Dictionary<string, string> headers) =>
        Listen(new NetSocketFactory(m_stage).Create($"ws://127.0.0.1:{m_port}{path}", headers));

    private ISocket Listen(ISocket socket)
    {
        socket.Opened += () => m_log.Add("opened");
        socket.TextReceived += m_log.Add;
        socket.BytesReceived += bytes => m_log.Add(Convert.ToHexString(bytes));
        socket.Closed += (code, reason) => m_log.Add($"closed {code} {reason}");
        socket.Open();
        return socket;
    }

    private async Task<string> Receive(WebSocket server)
    {
        var buffer = new byte[100];
        var part = await server.ReceiveAsync(buffer, m_end.Token);
        return part.MessageType == WebSocketMessageType.Close
            ? $"{(int)part.CloseStatus!} {part.CloseStatusDescription}"
            : Encoding.UTF8.GetString(buffer, 0, part.Count);
    }

    /// <summary>Plays on until the other side has done its part.</summary>
    private void Until(Func<bool> condition) => Assert.True(SpinWait.SpinUntil(
        () =>
        {
            m_stage.Step(0.01f);
            return condition();
        },
        s_patience));
}

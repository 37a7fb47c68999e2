using System.Text;
using Microsoft.AspNetCore.Http;
using Nuvra.Engine;
using Nuvra.Server;

namespace Nuvra.Play.Tests;

/// <summary>The world server, and the way to it without any cable: real messages, handed over between frames.</summary>
public sealed class TestNetwork(Stage stage, TimeProvider clock, string dataFolder, string packageFolder, string worldFolder) : ISocketFactory, IWeb, IDisposable
{
    private readonly List<Link> m_links = [];
    private readonly Queue<Action> m_toServer = new();
    private readonly List<Transfer> m_transfers = [];
    private readonly List<(DateTimeOffset Due, Action Arrive)> m_onTheWay = [];
    private WorldServer? m_server;
    private HttpEndpoints? m_endpoints;

    public WorldServer Server => m_server!;

    /// <summary>Addresses of all that was fetched over the web.</summary>
    public List<string> Fetched { get; } = [];

    /// <summary>Happens to the answer to a download before it arrives.</summary>
    public Action<WebRequest, string>? OnTheWay { get; set; }

    /// <summary>Happens each time that the server has worked off a text of a client.</summary>
    public Action<string>? OnReceived { get; set; }

    /// <summary>Bytes that all downloads together get between two frames.</summary>
    public float Line { get; set; } = float.PositiveInfinity;

    /// <summary>Seconds that the next message or download is on its way. None overtakes another on its connection.</summary>
    public Func<float> Delay { get; set; } = static () => 0;

    /// <summary>All that was sent has arrived.</summary>
    public bool IsQuiet => m_onTheWay.Count + m_transfers.Count + m_toServer.Count == 0;

    /// <summary>Starts the server, also anew after it was stopped.</summary>
    public void Start()
    {
        var settings = new ServerSettings
        {
            DataFolder = dataFolder, WorldFolder = worldFolder, PackageFolder = packageFolder, Clock = clock, PasswordRounds = 1,
        };
        Join(new WorldServer(settings));
    }

    /// <summary>Leads to a server that may be another game's.</summary>
    public void Join(WorldServer server)
    {
        m_server = server;
        m_endpoints = new HttpEndpoints(server);
    }

    /// <summary>Ends the server as if somebody pulled its plug.</summary>
    public void Stop()
    {
        foreach (var link in m_links.ToArray())
            link.End(0, "The connection broke");
        m_toServer.Clear();
        m_server?.Dispose();
        m_server = null;
    }

    /// <summary>Closes the connections to the gateway, or to the game's own server, with a code as the server would.</summary>
    public void Close(bool gateway, int code, string reason)
    {
        foreach (var link in m_links.Where(link => link.IsGateway == gateway).ToArray())
            link.End(code, reason);
    }

    public void Dispose() => Stop();

    /// <summary>Brings to the server what was sent since the last frame.</summary>
    public void Step()
    {
        foreach (var message in m_onTheWay.FindAll(message => message.Due <= clock.GetUtcNow()))
        {
            m_onTheWay.Remove(message);
            message.Arrive();
        }
        for (var i = m_toServer.Count; i > 0; i--)
            m_toServer.Dequeue()();
        m_server?.Step();
        foreach (var transfer in m_transfers)
            transfer.Arrived += Line / m_transfers.Count;
        foreach (var transfer in m_transfers.FindAll(static transfer => transfer.Arrived >= transfer.Request.Bytes.Length))
        {
            m_transfers.Remove(transfer);
            transfer.Request.Done = true;
            transfer.Finished?.Invoke(transfer.Request);
        }
    }

    public ISocket Create(string address, IReadOnlyDictionary<string, string> headers) => new Link(this, new Uri(address).PathAndQuery, headers);

    public WebRequest Get(string address, Action<WebRequest>? finished = null)
    {
        var request = new WebRequest();
        Fetched.Add(address);
        var last = default(DateTimeOffset);
        Carry(ref last, () => stage.Post(() =>
        {
            if (m_endpoints == null || m_server == null)
                request.Error = "Nobody answers";
            else
            {
                var context = new DefaultHttpContext();
                var body = new MemoryStream();
                context.Response.Body = body;
                context.Request.Method = "GET";
                m_endpoints.Serve(context, new Uri(address).PathAndQuery).Wait();
                request.Status = context.Response.StatusCode;
                request.Bytes = body.ToArray();
            }
            OnTheWay?.Invoke(request, address);
            m_transfers.Add(new Transfer(request, finished));
        }));
        return request;
    }

    private sealed record Transfer(WebRequest Request, Action<WebRequest>? Finished)
    {
        public float Arrived { get; set; }
    }

    private sealed class Link(TestNetwork network, string target, IReadOnlyDictionary<string, string> headers) : ISocket, IClientLink
    {
        private Connection? m_connection;
        private DateTimeOffset m_lastToServer;
        private DateTimeOffset m_lastToClient;
        private bool m_left;

        public bool IsOpen { get; private set; }

        public bool IsGateway => target.StartsWith("/gateway", StringComparison.Ordinal);

        public event Action? Opened;
        public event Action<int, string>? Closed;
        public event Action<string>? TextReceived;
        public event Action<byte[]>? BytesReceived;

        public void Open()
        {
            network.m_links.Add(this);
            ToServer(server =>
            {
                if (server == null)
                {
                    End(0, "Nobody answers");
                    return;
                }
                ToClient(() =>
                {
                    if (m_left)
                        return;
                    IsOpen = true;
                    Opened?.Invoke();
                });
                m_connection = server.Accept(target, name => headers.GetValueOrDefault(name), this, "http://127.0.0.1:5000");
            });
        }

        public void Send(string text) => ToServer(server =>
        {
            server?.Receive(m_connection!, text);
            network.OnReceived?.Invoke(text);
        });

        void ISocket.Send(byte[] bytes) => ToServer(server => server?.Receive(m_connection!, bytes));

        /// <summary>What was sent before arrives before.</summary>
        void ISocket.Close(int code, string reason)
        {
            m_left = true;
            IsOpen = false;
            ToServer(_ => End(code, reason));
        }

        void IClientLink.Send(ReadOnlyMemory<byte> text)
        {
            var received = Encoding.UTF8.GetString(text.Span);
            ToClient(() => TextReceived?.Invoke(received));
        }

        void IClientLink.SendBinary(byte[] bytes) => ToClient(() => BytesReceived?.Invoke(bytes));

        void IClientLink.Close(int code, string reason) => End(code, reason);

        public void End(int code, string reason)
        {
            if (!network.m_links.Remove(this))
                return;
            if (m_connection != null)
                network.m_server?.Leave(m_connection);
            ToClient(() =>
            {
                IsOpen = false;
                Closed?.Invoke(code, reason);
            });
        }

        private void ToServer(Action<WorldServer?> action) => network.Carry(ref m_lastToServer, () => network.m_toServer.Enqueue(() =>
        {
            if (network.m_links.Contains(this))
                action(network.m_server);
        }));

        private void ToClient(Action action) => network.Carry(ref m_lastToClient, () => network.Deliver(action));
    }

    private void Deliver(Action action) => stage.Post(action);

    /// <param name="last">When the message before it arrives.</param>
    private void Carry(ref DateTimeOffset last, Action arrive)
    {
        var (now, due) = (clock.GetUtcNow(), clock.GetUtcNow().AddSeconds(Delay()));
        last = due > last ? due : last;
        if (last <= now)
            arrive();
        else
            m_onTheWay.Add((last, arrive));
    }
}

using Nuvra.Client.Foundation;
using Nuvra.Engine;

namespace Nuvra.Client.Tests;

/// <summary>
/// A client whose servers are played by the test: it sees what the client sends, and answers. Time passes only when the
/// test lets it.
/// </summary>
internal sealed class Wire : ISocketFactory, ITimers
{
    private const float Frame = 0.25f;

    private readonly List<Timer> m_timers = [];

    public Wire()
    {
        Stage = ClientStage.Make();
        Stage.Log.Written += (level, text) => Log.Add($"{level} {text}");
        App.Start(Stage, new Platform { Sockets = this, Timers = this, Web = null!, Files = null!, Device = null! });
    }

    public Stage Stage { get; }

    public List<string> Log { get; } = [];

    /// <summary>All connections that the client began, the last one at the end.</summary>
    public List<Socket> Sockets { get; } = [];

    /// <summary>A connection to a game server that stands.</summary>
    public Socket ConnectGame()
    {
        Net.GameClient.instance.Connect("token", "avatar", "game.test", 5000, "realm");
        Sockets[^1].Greet();
        return Sockets[^1];
    }

    public Socket ConnectGateway()
    {
        Net.GatewayClient.instance.Connect("gateway.test/gateway", "1.3.50", null);
        Sockets[^1].Greet();
        return Sockets[^1];
    }

    public void Run(float seconds)
    {
        for (var time = 0f; time < seconds; time += Frame)
        {
            foreach (var timer in m_timers.ToArray())
                timer.Advance(Frame);
            Stage.Step(Frame);
        }
    }

    ISocket ISocketFactory.Create(string address, IReadOnlyDictionary<string, string> headers)
    {
        Sockets.Add(new Socket(address, headers));
        return Sockets[^1];
    }

    IDisposable ITimers.Start(TimeSpan interval, bool repeat, Action tick)
    {
        var timer = new Timer(m_timers, (float)interval.TotalSeconds, repeat, tick);
        m_timers.Add(timer);
        return timer;
    }

    private sealed class Timer(List<Timer> all, float interval, bool repeat, Action tick) : IDisposable
    {
        private readonly float m_interval = interval;
        private float m_left = interval;

        public void Advance(float seconds)
        {
            if ((m_left -= seconds) > 0)
                return;
            m_left = m_interval;
            if (!repeat)
                Dispose();
            tick();
        }

        public void Dispose() => all.Remove(this);
    }

    /// <summary>One connection as its server sees it.</summary>
    public sealed class Socket(string address, IReadOnlyDictionary<string, string> headers) : ISocket
    {
        public string Address => address;
        public IReadOnlyDictionary<string, string> Headers => headers;
        public bool IsOpen { get; private set; }
        public List<string> Sent { get; } = [];
        public List<byte[]> SentBytes { get; } = [];

        /// <summary>What the client closed it with.</summary>
        public string? ClosedWith { get; private set; }

        public event Action? Opened;
        public event Action<int, string>? Closed;
        public event Action<string>? TextReceived;
        public event Action<byte[]>? BytesReceived;

        public void Accept()
        {
            IsOpen = true;
            Opened?.Invoke();
        }

        public void Greet()
        {
            Accept();
            Receive("""{"type":"connectAccept","tag":{"Env":"test"},"store":"http://store.test"}""");
        }

        public void Receive(string text) => TextReceived?.Invoke(text);

        public void Receive(byte[] bytes) => BytesReceived?.Invoke(bytes);

        public void Break(int code, string reason)
        {
            IsOpen = false;
            Closed?.Invoke(code, reason);
        }

        void ISocket.Open() { }

        void ISocket.Send(string text) => Sent.Add(text);

        void ISocket.Send(byte[] bytes) => SentBytes.Add((byte[])bytes.Clone());

        void ISocket.Close(int code, string reason)
        {
            IsOpen = false;
            ClosedWith = $"{code} {reason}";
        }
    }
}

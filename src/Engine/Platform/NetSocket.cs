using System.Net;
using System.Net.WebSockets;
using System.Text;
using System.Threading.Channels;

namespace Nuvra.Engine;

/// <summary>Makes real connections, whose events come in the stage's frames.</summary>
/// <param name="stage">Whose frames they are.</param>
/// <param name="isSecure">All connections go through TLS.</param>
/// <param name="greet">Comes before each connection; if it fails, there is none. It may tell where the name leads.</param>
public sealed class NetSocketFactory(Stage stage, bool isSecure = false, Func<Task<IPAddress?>>? greet = null) : ISocketFactory
{
    public ISocket Create(string address, IReadOnlyDictionary<string, string> headers) => new NetSocket(stage, isSecure ? "wss" + address["ws".Length..] : address, headers, greet);
}

/// <summary>A WebSocket. It pings every second, and a server that does not answer counts as gone.</summary>
internal sealed class NetSocket(Stage stage, string address, IReadOnlyDictionary<string, string> headers, Func<Task<IPAddress?>>? greet) : ISocket
{
    private const int LongestMessage = 16 << 20;

    /// <summary>Pings, and the answers to the server's, go between the parts: a large picture on a slow line would hold them up for too long.</summary>
    private const int LongestPart = 16 << 10;

    private static readonly TimeSpan s_longestGreeting = TimeSpan.FromSeconds(15);
    private static readonly TimeSpan s_pingInterval = TimeSpan.FromSeconds(1);
    private static readonly TimeSpan s_longestSilence = TimeSpan.FromSeconds(15);
    private static readonly TimeSpan s_longestFarewell = TimeSpan.FromSeconds(2);

    private readonly ClientWebSocket m_socket = new();
    private readonly Channel<(byte[] Bytes, WebSocketMessageType Type)> m_outgoing = Channel.CreateUnbounded<(byte[], WebSocketMessageType)>();

    /// <summary>Ends whatever the connection waits for.</summary>
    private readonly CancellationTokenSource m_end = new();

    /// <summary>What this side closes it with; null as long as it does not.</summary>
    private volatile Tuple<int, string>? m_farewell;
    private bool m_closed;

    public bool IsOpen { get; private set; }

    public event Action? Opened;
    public event Action<int, string>? Closed;
    public event Action<string>? TextReceived;
    public event Action<byte[]>? BytesReceived;

    public void Open() => Task.Run(Live);

    public void Send(string text) => m_outgoing.Writer.TryWrite((Encoding.UTF8.GetBytes(text), WebSocketMessageType.Text));

    public void Send(byte[] bytes) => m_outgoing.Writer.TryWrite(((byte[])bytes.Clone(), WebSocketMessageType.Binary));

    public void Close(int code, string reason)
    {
        if (m_farewell != null || m_closed)
            return;
        m_farewell = Tuple.Create(code, reason);
        m_outgoing.Writer.TryComplete();
        if (IsOpen)
            m_end.CancelAfter(s_longestFarewell);
        else
            m_end.Cancel();
        IsOpen = false;
    }

    private async Task Live()
    {
        var (code, reason) = (0, "");
        var writing = Task.CompletedTask;
        try
        {
            foreach (var (name, value) in headers)
                m_socket.Options.SetRequestHeader(name, value);
            m_socket.Options.KeepAliveInterval = s_pingInterval;
            m_socket.Options.KeepAliveTimeout = s_longestSilence;
            m_end.CancelAfter(s_longestGreeting);
            // The path may hold "//" and "+", which must arrive as they are.
            var asItIs = new UriCreationOptions { DangerousDisablePathAndQueryCanonicalization = true };
            var target = new Uri(address, asItIs);
            if (greet != null && await greet() is { } place)
            {
                m_socket.Options.SetRequestHeader("Host", WebAddress.HostOf(target));
                target = new Uri($"{target.Scheme}://{new IPEndPoint(place, target.Port)}{target.PathAndQuery}", asItIs);
            }
            // The system's proxy does not find a server on this machine.
            if (target.IsLoopback)
                m_socket.Options.Proxy = null;
            await m_socket.ConnectAsync(target, m_end.Token);
            m_end.CancelAfter(Timeout.InfiniteTimeSpan);
            Tell(() =>
            {
                if (m_farewell != null)
                    return;
                IsOpen = true;
                Opened?.Invoke();
            });
            writing = Write();
            await Read();
            (code, reason) = ((int)(m_socket.CloseStatus ?? 0), m_socket.CloseStatusDescription ?? "");
        }
        catch (Exception fault)
        {
            // Whatever it was, the game must hear that there is no connection.
            reason = fault is OperationCanceledException ? "The server does not answer" : fault.Message;
        }
        if (m_farewell is { } farewell)
            (code, reason) = farewell;
        Tell(() =>
        {
            IsOpen = false;
            m_closed = true;
            Closed?.Invoke(code, reason);
        });

        // The server may still wait for an answer to its farewell.
        m_outgoing.Writer.TryComplete();
        m_end.CancelAfter(s_longestFarewell);
        await writing;
        m_socket.Dispose();
    }

    private async Task Read()
    {
        var buffer = new byte[16 * 1024];
        var message = new MemoryStream();
        while (true)
        {
            var part = await m_socket.ReceiveAsync(buffer, m_end.Token);
            if (part.MessageType == WebSocketMessageType.Close)
                return;
            message.Write(buffer, 0, part.Count);
            if (message.Length > LongestMessage)
                throw new WebSocketException("The server sent a message that is too long");
            if (!part.EndOfMessage)
                continue;
            var bytes = message.ToArray();
            message.SetLength(0);
            if (part.MessageType == WebSocketMessageType.Binary)
                Tell(() => BytesReceived?.Invoke(bytes));
            else
            {
                var text = Encoding.UTF8.GetString(bytes);
                Tell(() => TextReceived?.Invoke(text));
            }
        }
    }

    /// <summary>Sends what there is, and at last the farewell: the own one, or the answer to the server's.</summary>
    private async Task Write()
    {
        try
        {
            await foreach (var (bytes, type) in m_outgoing.Reader.ReadAllAsync(m_end.Token))
            {
                var sent = 0;
                do
                {
                    var part = bytes.AsMemory(sent, Math.Min(LongestPart, bytes.Length - sent));
                    sent += part.Length;
                    await m_socket.SendAsync(part, type, endOfMessage: sent == bytes.Length, m_end.Token);
                }
                while (sent < bytes.Length);
            }
            var (code, reason) = m_farewell ?? Tuple.Create((int)WebSocketCloseStatus.NormalClosure, "");
            await m_socket.CloseOutputAsync((WebSocketCloseStatus)code, reason, m_end.Token);
        }
        catch (Exception)
        {
            // Reading ends with it and says so.
            m_socket.Abort();
        }
    }

    private void Tell(Action action) => stage.Post(() =>
    {
        if (!m_closed)
            action();
    });
}

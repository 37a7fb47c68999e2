using System.Net.WebSockets;
using System.Text;
using System.Threading.Channels;

namespace Nuvra.Engine;

/// <summary>Makes real connections, whose events come in the stage's frames.</summary>
public sealed class NetSocketMaker(Stage stage) : ISocketMaker
{
    public ISocket Make(string address, IReadOnlyDictionary<string, string> headers) => new NetSocket(stage, address, headers);
}

/// <summary>A WebSocket. It pings every second, and a server that does not answer counts as gone.</summary>
internal sealed class NetSocket(Stage stage, string address, IReadOnlyDictionary<string, string> headers) : ISocket
{
    private const int LongestMessage = 16 << 20;
    private static readonly TimeSpan s_pingInterval = TimeSpan.FromSeconds(1);
    private static readonly TimeSpan s_longestSilence = TimeSpan.FromSeconds(15);
    private static readonly TimeSpan s_longestFarewell = TimeSpan.FromSeconds(2);

    private readonly ClientWebSocket m_socket = new();
    private readonly Channel<(byte[] Bytes, WebSocketMessageType Type)> m_outgoing = Channel.CreateUnbounded<(byte[], WebSocketMessageType)>();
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
        IsOpen = false;
        m_outgoing.Writer.TryComplete();
        Task.Run(async () =>
        {
            using var limit = new CancellationTokenSource(s_longestFarewell);
            try
            {
                if (m_socket.State == WebSocketState.Open)
                    await m_socket.CloseAsync((WebSocketCloseStatus)code, reason, limit.Token);
            }
            catch (Exception fault) when (IsNetworkFault(fault))
            {
                // It is closed either way.
            }
            m_socket.Abort();
        });
    }

    private async Task Live()
    {
        var (code, reason) = (0, "");
        try
        {
            foreach (var (name, value) in headers)
                m_socket.Options.SetRequestHeader(name, value);
            m_socket.Options.KeepAliveInterval = s_pingInterval;
            m_socket.Options.KeepAliveTimeout = s_longestSilence;
            // The path may hold "//" and "+", which must arrive as they are.
            await m_socket.ConnectAsync(new Uri(address, new UriCreationOptions { DangerousDisablePathAndQueryCanonicalization = true }), CancellationToken.None);
            Tell(() =>
            {
                IsOpen = true;
                Opened?.Invoke();
            });
            _ = Task.Run(Write);
            await Read();
            (code, reason) = ((int)(m_socket.CloseStatus ?? 0), m_socket.CloseStatusDescription ?? "");
        }
        catch (Exception fault) when (IsNetworkFault(fault) || fault is UriFormatException or ArgumentException)
        {
            reason = fault.Message;
        }
        m_outgoing.Writer.TryComplete();
        Tell(() =>
        {
            IsOpen = false;
            m_closed = true;
            Closed?.Invoke(code, reason);
        });
        m_socket.Dispose();
    }

    private async Task Read()
    {
        var buffer = new byte[16 * 1024];
        var message = new MemoryStream();
        while (true)
        {
            var part = await m_socket.ReceiveAsync(buffer, CancellationToken.None);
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

    private async Task Write()
    {
        try
        {
            await foreach (var (bytes, type) in m_outgoing.Reader.ReadAllAsync())
                await m_socket.SendAsync(bytes, type, endOfMessage: true, CancellationToken.None);
        }
        catch (Exception fault) when (IsNetworkFault(fault))
        {
            m_socket.Abort();
        }
    }

    private void Tell(Action action) => stage.Post(() =>
    {
        if (!m_closed)
            action();
    });

    private static bool IsNetworkFault(Exception fault) =>
        fault is WebSocketException or IOException or OperationCanceledException or ObjectDisposedException or System.Net.Sockets.SocketException or InvalidOperationException;
}

using System.Net.WebSockets;
using System.Text;
using System.Threading.Channels;

namespace Nuvra.Server;

/// <summary>A client's socket. What it is sent waits in a queue of its own, so a slow client holds up nobody.</summary>
internal sealed class SocketLink(WebSocket socket, WorldServer world, Action<Action> post, CancellationToken ending) : IClientLink
{
    private const int MostWaiting = 4000;
    private const int LongestMessage = 5 << 20;

    /// <summary>How long a client may take to end its side after the server's.</summary>
    private static readonly TimeSpan s_farewell = TimeSpan.FromSeconds(3);

    private readonly CancellationTokenSource m_over = CancellationTokenSource.CreateLinkedTokenSource(ending);

    private readonly Channel<(ReadOnlyMemory<byte> Bytes, WebSocketMessageType Type, int Code, string Reason)> m_outgoing =
        Channel.CreateBounded<(ReadOnlyMemory<byte>, WebSocketMessageType, int, string)>(new BoundedChannelOptions(MostWaiting) { SingleReader = true });

    public void Send(ReadOnlyMemory<byte> text) => Enqueue(text, WebSocketMessageType.Text);

    public void SendBinary(byte[] bytes) => Enqueue(bytes, WebSocketMessageType.Binary);

    public void Close(int code, string reason)
    {
        Enqueue(default, WebSocketMessageType.Close, code, reason);
        m_outgoing.Writer.TryComplete();
    }

    /// <summary>Lasts as long as the connection.</summary>
    public async Task Talk(string target, Func<string, string?> header)
    {
        var writing = Write();
        Connection? connection = null;
        try
        {
            var accepted = new TaskCompletionSource<Connection?>(TaskCreationOptions.RunContinuationsAsynchronously);
            post(() => accepted.SetResult(connection = world.Accept(target, header, this)));
            await accepted.Task.WaitAsync(m_over.Token);
            await Read(connection);
        }
        catch (Exception fault) when (fault is WebSocketException or OperationCanceledException or IOException)
        {
            // The client is gone; the world hears of it below.
        }
        post(() =>
        {
            if (connection != null)
                world.Leave(connection);
        });
        m_outgoing.Writer.TryComplete();
        m_over.CancelAfter(s_farewell);
        await writing;
        // In the world's turn, which may still be sending to this client.
        post(m_over.Dispose);
    }

    private async Task Read(Connection? connection)
    {
        var buffer = new byte[16 * 1024];
        var message = new MemoryStream();
        while (true)
        {
            var part = await socket.ReceiveAsync(buffer, m_over.Token);
            if (part.MessageType == WebSocketMessageType.Close)
                return;
            // A client that was not let in may still talk until it hears so.
            if (connection == null)
                continue;
            message.Write(buffer, 0, part.Count);
            if (message.Length > LongestMessage)
            {
                Close((int)WebSocketCloseStatus.MessageTooBig, "The message is too long");
                return;
            }
            if (!part.EndOfMessage)
                continue;
            if (part.MessageType == WebSocketMessageType.Text)
            {
                var text = Encoding.UTF8.GetString(message.GetBuffer(), 0, (int)message.Length);
                post(() => world.Receive(connection, text));
            }
            else
            {
                var bytes = message.ToArray();
                post(() => world.Receive(connection, bytes));
            }
            message.SetLength(0);
        }
    }

    private async Task Write()
    {
        try
        {
            await foreach (var (bytes, type, code, reason) in m_outgoing.Reader.ReadAllAsync(m_over.Token))
                if (type == WebSocketMessageType.Close)
                {
                    await socket.CloseOutputAsync((WebSocketCloseStatus)code, reason, m_over.Token);
                    m_over.CancelAfter(s_farewell);
                }
                else
                    await socket.SendAsync(bytes, type, endOfMessage: true, m_over.Token);
            if (socket.State == WebSocketState.CloseReceived)
                await socket.CloseOutputAsync(WebSocketCloseStatus.NormalClosure, "", m_over.Token);
        }
        catch (Exception fault) when (fault is WebSocketException or OperationCanceledException or IOException)
        {
            socket.Abort();
        }
    }

    private void Enqueue(ReadOnlyMemory<byte> bytes, WebSocketMessageType type, int code = 0, string reason = "")
    {
        // Thousands of unread messages: this client no longer listens.
        if (!m_outgoing.Writer.TryWrite((bytes, type, code, reason)) && m_outgoing.Reader.Count >= MostWaiting)
            _ = m_over.CancelAsync();
    }
}

using System.Net;
using System.Net.WebSockets;
using System.Text;
using System.Threading.Channels;

namespace Nuvra.Server;

/// <summary>
/// A client's socket. What it is sent waits in a queue of its own, so a slow client holds up nobody; what it sends is
/// read one message after another, each when the one before is worked off, so a busy one doesn't either.
/// </summary>
internal sealed class SocketLink(WebSocket socket, WorldServer world, WorkQueue queue, CancellationToken ending) : IClientLink
{
    private const int MostWaiting = 4000;
    private const int MostWaitingBytes = 4 << 20;

    /// <summary>Who has so much still to read waits for the next answer: asking is quickly done, and hundreds who never read would have all the memory.</summary>
    private const int MostUnread = 1 << 20;

    /// <summary>The same at the gateway, where nobody needs an account, and nothing comes unasked.</summary>
    private const int MostUnreadOfStrangers = 256 << 10;

    private static readonly TimeSpan s_pollInterval = TimeSpan.FromSeconds(0.05);

    /// <summary>Bytes that all long messages from one place may take until they are worked off: twenty children who send a design at once.</summary>
    private const long MostHeld = 64 << 20;

    /// <summary>How long a client may take to end its side after the server's.</summary>
    private static readonly TimeSpan s_closeTimeout = TimeSpan.FromSeconds(3);

    private readonly CancellationTokenSource m_over = CancellationTokenSource.CreateLinkedTokenSource(ending);

    private readonly Channel<(ReadOnlyMemory<byte> Bytes, WebSocketMessageType Type, int Code, string Reason)> m_outgoing =
        Channel.CreateBounded<(ReadOnlyMemory<byte>, WebSocketMessageType, int, string)>(new BoundedChannelOptions(MostWaiting) { SingleReader = true });

    /// <summary>Opens when the last message is worked off.</summary>
    private readonly SemaphoreSlim m_next = new(0);

    private int m_waitingBytes;
    private int m_held;

    /// <summary>Those from there have used up what they may take of the world's time.</summary>
    private bool m_isLowPriority;

    public void Send(ReadOnlyMemory<byte> text) => Enqueue(text, WebSocketMessageType.Text);

    public void SendBinary(byte[] bytes) => Enqueue(bytes, WebSocketMessageType.Binary);

    public void Close(int code, string reason)
    {
        Enqueue(default, WebSocketMessageType.Close, code, reason);
        m_outgoing.Writer.TryComplete();
    }

    /// <summary>Lasts as long as the connection.</summary>
    public async Task Talk(string target, Func<string, string?> header, string baseUrl, IPAddress? address)
    {
        var writing = Write();
        Connection? connection = null;
        try
        {
            queue.Add(() =>
            {
                connection = world.Accept(target, header, this, baseUrl, address);
                m_next.Release();
            });
            await m_next.WaitAsync(m_over.Token);
            await Read(connection);
        }
        catch (Exception fault) when (fault is WebSocketException or OperationCanceledException or IOException)
        {
            // The client is gone; the world hears of it below.
        }
        Hold(connection, -m_held);
        queue.Add(() =>
        {
            if (connection != null)
                world.Leave(connection);
        });
        m_outgoing.Writer.TryComplete();
        m_over.CancelAfter(s_closeTimeout);
        await writing;
        // In the world's turn, which may still be sending to this client.
        queue.Add(m_over.Dispose);
    }

    private async Task Read(Connection? connection)
    {
        var buffer = new byte[16 * 1024];
        var message = new MemoryStream();
        var coming = socket.ReceiveAsync(buffer, m_over.Token);
        while (true)
        {
            var part = await coming;
            if (part.MessageType == WebSocketMessageType.Close)
                return;
            // A client that was not let in, or was thrown out, may still talk until it hears so.
            if (connection is { Closed: false })
            {
                message.Write(buffer, 0, part.Count);
                var isBinary = part.MessageType == WebSocketMessageType.Binary;
                if (message.Length > MessageSizes.Longest(connection, isBinary) || message.Length > buffer.Length && !Hold(connection, part.Count))
                {
                    Close((int)WebSocketCloseStatus.MessageTooBig, "The message is too long");
                    return;
                }
                if (part.EndOfMessage)
                {
                    var bytes = message.ToArray();
                    message = new MemoryStream();
                    var text = isBinary ? "" : Encoding.UTF8.GetString(bytes);
                    var working = WorkOff(connection, () =>
                    {
                        if (isBinary)
                            world.Receive(connection, bytes);
                        else
                            world.Receive(connection, text);
                    });
                    // Listened to all the while: for signs of life, and for its end.
                    coming = socket.ReceiveAsync(buffer, m_over.Token);
                    if (await Task.WhenAny(working, coming) == coming && (await coming).MessageType == WebSocketMessageType.Close)
                        return;
                    await working;
                    Hold(connection, -m_held);
                    while (Volatile.Read(ref m_waitingBytes) > (connection.IsGateway ? MostUnreadOfStrangers : MostUnread) && socket.State == WebSocketState.Open)
                        await Task.Delay(s_pollInterval, m_over.Token);
                    continue;
                }
            }
            coming = socket.ReceiveAsync(buffer, m_over.Token);
        }
    }

    /// <summary>Counts what a long message takes; false if all those from there take too much.</summary>
    private bool Hold(Connection? connection, int bytes)
    {
        m_held += bytes;
        return bytes == 0 || world.LongMessages.AddOrUpdate(connection!.Address, bytes, (_, sum) => sum + bytes) <= MostHeld;
    }

    private Task WorkOff(Connection connection, Action receive)
    {
        queue.Add(() =>
        {
            var start = TimeProvider.System.GetTimestamp();
            receive();
            m_isLowPriority = !world.TimeBudget.Take(connection.Address, TimeProvider.System.GetElapsedTime(start).TotalSeconds);
            WorldServer.WhenFree(connection, () => m_next.Release());
        }, lowPriorityOwner: m_isLowPriority ? connection.Address : null);
        return m_next.WaitAsync(m_over.Token);
    }

    private async Task Write()
    {
        try
        {
            await foreach (var (bytes, type, code, reason) in m_outgoing.Reader.ReadAllAsync(m_over.Token))
                if (type == WebSocketMessageType.Close)
                {
                    await socket.CloseOutputAsync((WebSocketCloseStatus)code, reason, m_over.Token);
                    m_over.CancelAfter(s_closeTimeout);
                }
                else
                {
                    await socket.SendAsync(bytes, type, endOfMessage: true, m_over.Token);
                    Interlocked.Add(ref m_waitingBytes, -bytes.Length);
                }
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
        var waiting = Interlocked.Add(ref m_waitingBytes, bytes.Length);
        // So much unread: this client no longer listens. A single long answer is no sign of that.
        if (!m_outgoing.Writer.TryWrite((bytes, type, code, reason)) && m_outgoing.Reader.Count >= MostWaiting || waiting > MostWaitingBytes && waiting > bytes.Length)
            _ = m_over.CancelAsync();
    }
}

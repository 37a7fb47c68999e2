using System.Buffers.Text;
using System.Collections.Concurrent;
using System.Diagnostics;
using System.Net.WebSockets;
using System.Text.Json;
using Nuvra.Server;

namespace Nuvra.Bench;

/// <summary>A connection as a game has it, to the gateway or to a realm, without the game: thousands fit into one process.</summary>
internal sealed class GameLink : IDisposable
{
    public delegate void Listener(ReadOnlySpan<byte> message);

    /// <summary>A game gives up a request after so long.</summary>
    private static readonly TimeSpan s_timeout = TimeSpan.FromSeconds(20);

    /// <summary>What a connection keeps between long messages, which are rare.</summary>
    private const int UsualBuffer = 4096;

    /// <summary>No proxy is asked for what runs on this machine.</summary>
    private static readonly HttpMessageInvoker s_network = new(new SocketsHttpHandler { UseProxy = false });

    private readonly ClientWebSocket m_socket = new();
    private readonly SemaphoreSlim m_sending = new(1);
    private readonly ConcurrentDictionary<int, (long Sent, TaskCompletionSource<JsonElement> Answer)> m_asked = [];
    private readonly TaskCompletionSource m_greeted = new(TaskCreationOptions.RunContinuationsAsynchronously);
    private readonly Listener m_listener;
    private readonly Histogram m_answers;
    private int m_lastId;

    private GameLink(Listener listener, Histogram answers) => (m_listener, m_answers) = (listener, answers);

    /// <summary>Connects and waits for the server's greeting.</summary>
    /// <param name="address">Host, port and path.</param>
    /// <param name="home">The address of this player, which the server believes a proxy on the same machine.</param>
    /// <param name="listener">Hears what comes unasked.</param>
    /// <param name="answers">How long answers take.</param>
    public static async Task<GameLink> Open(string address, string home, Listener listener, Histogram answers)
    {
        var link = new GameLink(listener, answers);
        try
        {
            link.m_socket.Options.SetRequestHeader("X-Forwarded-For", home);
            link.m_socket.Options.SetRequestHeader("x-nuvra-version", "1.3.50");
            link.m_socket.Options.SetRequestHeader("x-nuvra-fingerprint", Convert.ToBase64String(new byte[18]));
            using var timeout = new CancellationTokenSource(s_timeout);
            await link.m_socket.ConnectAsync(new Uri($"ws://{address}"), s_network, timeout.Token);
            _ = link.Listen();
            await link.m_greeted.Task.WaitAsync(timeout.Token);
            return link;
        }
        catch
        {
            link.Dispose();
            throw;
        }
    }

    public void Dispose() => m_socket.Dispose();

    /// <summary>Asks the server, and gives the data of its answer.</summary>
    public async Task<JsonElement> Ask(string name, object? data = null)
    {
        var id = Interlocked.Increment(ref m_lastId);
        var answer = new TaskCompletionSource<JsonElement>(TaskCreationOptions.RunContinuationsAsynchronously);
        m_asked[id] = (Stopwatch.GetTimestamp(), answer);
        await Send(new { reqId = id, type = "eventRequest", eventName = name, data = data ?? new { } });
        return await answer.Task.WaitAsync(s_timeout);
    }

    /// <summary>Tells the others in the room something.</summary>
    public Task Tell(object message) => Send(new { type = "chat", data = JsonSerializer.Serialize(message) });

    private async Task Send(object message)
    {
        await m_sending.WaitAsync();
        try
        {
            await m_socket.SendAsync(JsonSerializer.SerializeToUtf8Bytes(message), WebSocketMessageType.Text, endOfMessage: true, CancellationToken.None);
        }
        finally
        {
            m_sending.Release();
        }
    }

    private async Task Listen()
    {
        var end = "The connection was lost";
        try
        {
            var (buffer, length) = (new byte[UsualBuffer], 0);
            while (await m_socket.ReceiveAsync(buffer.AsMemory(length), CancellationToken.None) is { MessageType: not WebSocketMessageType.Close } part)
            {
                length += part.Count;
                if (!part.EndOfMessage)
                {
                    if (length == buffer.Length)
                        Array.Resize(ref buffer, length * 2);
                    continue;
                }
                Take(buffer.AsSpan(0, length));
                length = 0;
                if (buffer.Length > UsualBuffer)
                    buffer = new byte[UsualBuffer];
            }
            end = m_socket.CloseStatusDescription ?? end;
        }
        catch (Exception fault) when (fault is WebSocketException or ObjectDisposedException or OperationCanceledException)
        {
            // Whoever waits hears of it below.
        }
        m_greeted.TrySetException(new IOException(end));
        foreach (var (_, answer) in m_asked.Values)
            answer.TrySetException(new IOException(end));
    }

    private void Take(ReadOnlySpan<byte> message)
    {
        var answer = "{\"reqId\":"u8;
        if (message.StartsWith("{\"type\":\"connectAccept\""u8))
            m_greeted.TrySetResult();
        else if (!message.StartsWith(answer))
            m_listener(message);
        else if (Utf8Parser.TryParse(message[answer.Length..], out int id, out _) && m_asked.TryRemove(id, out var asked))
        {
            m_answers.Add(Stopwatch.GetElapsedTime(asked.Sent));
            var content = JsonElement.Parse(message);
            if (content.GetProperty("type").GetString() == "eventResponse")
                asked.Answer.TrySetResult(content.GetProperty("data"));
            else
                asked.Answer.TrySetException(new RefusedException(content.GetProperty("data").GetProperty("code").GetInt32(), content.GetProperty("data").GetProperty("msg").GetString()!));
        }
    }
}

using System.Net;
using System.Net.WebSockets;
using System.Text;
using System.Threading.Channels;
using Microsoft.AspNetCore.Builder;
using Microsoft.AspNetCore.Hosting;
using Microsoft.AspNetCore.Hosting.Server;
using Microsoft.AspNetCore.Hosting.Server.Features;
using Microsoft.AspNetCore.Http;
using Microsoft.AspNetCore.Http.Features;
using Microsoft.Extensions.DependencyInjection;
using Microsoft.Extensions.Hosting;
using Microsoft.Extensions.Logging;

namespace Nuvra.Server;

/// <summary>
/// The server on a port of this machine, alone or inside the game: a web host that hands everything to the world's one
/// thread.
/// </summary>
public sealed class WorldHost : IDisposable
{
    private readonly WebApplication m_web;
    private readonly Channel<Action> m_turns = Channel.CreateUnbounded<Action>(new UnboundedChannelOptions { SingleReader = true });
    private readonly Thread m_thread;
    private readonly WorldServer m_world;
    private readonly Pages m_pages;

    private WorldHost(string dataFolder, string worldFolder, string packageFolder, int port, Action<string> log)
    {
        var builder = WebApplication.CreateSlimBuilder();
        builder.Logging.ClearProviders();
        builder.WebHost.ConfigureKestrel(options => options.Listen(IPAddress.Loopback, port));
        // The program around decides when to end; the host's own handler would swallow the signal.
        builder.Services.AddSingleton<IHostLifetime, NoLifetime>();
        m_web = builder.Build();
        m_web.UseWebSockets(new WebSocketOptions { KeepAliveInterval = TimeSpan.FromSeconds(10), KeepAliveTimeout = TimeSpan.FromSeconds(20) });
        m_web.Run(Serve);
        m_web.Start();
        Address = new Uri(m_web.Services.GetRequiredService<IServer>().Features.Get<IServerAddressesFeature>()!.Addresses.First()).Authority;
        var settings = new ServerSettings
        {
            DataFolder = dataFolder, WorldFolder = worldFolder, PackageFolder = packageFolder, Address = Address, Log = log,
            RunAside = work => Task.Run(() => Post(work())),
        };
        m_world = new WorldServer(settings);
        m_pages = new Pages(settings, m_world);
        m_thread = new Thread(Live) { Name = "World", IsBackground = true };
        m_thread.Start();
    }

    /// <summary>"127.0.0.1:port".</summary>
    public string Address { get; }

    /// <param name="dataFolder">What lasts.</param>
    /// <param name="worldFolder">What a new world knows.</param>
    /// <param name="packageFolder">What clients download.</param>
    /// <param name="port">0 for any free one.</param>
    /// <param name="log">Takes a line; from several threads.</param>
    public static WorldHost Start(string dataFolder, string worldFolder, string packageFolder, int port, Action<string> log) =>
        new(dataFolder, worldFolder, packageFolder, port, log);

    public void Dispose()
    {
        m_turns.Writer.TryComplete();
        m_thread.Join();
        m_world.Dispose();
        m_web.StopAsync(TimeSpan.FromSeconds(1)).Wait();
        ((IDisposable)m_web).Dispose();
    }

    private void Post(Action turn) => m_turns.Writer.TryWrite(turn);

    private void Live()
    {
        while (m_turns.Reader.WaitToReadAsync().AsTask().Result)
            while (m_turns.Reader.TryRead(out var turn))
            {
                try
                {
                    turn();
                }
                catch (Exception fault)
                {
                    m_world.Settings.Log($"ERROR [WorldHost] {fault}");
                }
            }
    }

    private async Task Serve(HttpContext context)
    {
        // As it came: the path of a game connection may hold "//", "+" and "=".
        var target = context.Features.Get<IHttpRequestFeature>()!.RawTarget;
        if (!context.WebSockets.IsWebSocketRequest)
        {
            await m_pages.Serve(context, target);
            return;
        }
        using var socket = await context.WebSockets.AcceptWebSocketAsync();
        await new SocketLink(socket, this).Talk(target, context.Request.Headers);
    }

    private sealed class NoLifetime : IHostLifetime
    {
        public Task WaitForStartAsync(CancellationToken cancellationToken) => Task.CompletedTask;

        public Task StopAsync(CancellationToken cancellationToken) => Task.CompletedTask;
    }

    /// <summary>A client's socket. Its messages wait in a queue of its own, so a slow client holds up nobody.</summary>
    private sealed class SocketLink(WebSocket socket, WorldHost host) : IClientLink
    {
        private const int MostWaiting = 4000;
        private const int LongestMessage = 5 << 20;

        private readonly Channel<(ReadOnlyMemory<byte> Bytes, WebSocketMessageType Type, int Code, string Reason)> m_outgoing =
            Channel.CreateBounded<(ReadOnlyMemory<byte>, WebSocketMessageType, int, string)>(MostWaiting);

        public void Send(ReadOnlyMemory<byte> text) => Enqueue((text, WebSocketMessageType.Text, 0, ""));

        public void SendBinary(byte[] bytes) => Enqueue((bytes, WebSocketMessageType.Binary, 0, ""));

        public void Close(int code, string reason)
        {
            Enqueue((default, WebSocketMessageType.Close, code, reason));
            m_outgoing.Writer.TryComplete();
        }

        public async Task Talk(string target, IHeaderDictionary headers)
        {
            var accepted = new TaskCompletionSource<Connection?>(TaskCreationOptions.RunContinuationsAsynchronously);
            host.Post(() => accepted.SetResult(host.m_world.Accept(target, name => headers[name].FirstOrDefault(), this)));
            var writing = Write();
            var connection = await accepted.Task;
            try
            {
                await Read(connection);
            }
            catch (Exception fault) when (fault is WebSocketException or OperationCanceledException or IOException)
            {
                // The client is gone; the world hears of it below.
            }
            finally
            {
                if (connection != null)
                    host.Post(() => host.m_world.Leave(connection));
                m_outgoing.Writer.TryComplete();
                await writing;
            }
        }

        private async Task Read(Connection? connection)
        {
            var buffer = new byte[16 * 1024];
            var message = new MemoryStream();
            while (socket.State is WebSocketState.Open or WebSocketState.CloseSent)
            {
                var part = await socket.ReceiveAsync(buffer, CancellationToken.None);
                if (part.MessageType == WebSocketMessageType.Close)
                    return;
                message.Write(buffer, 0, part.Count);
                if (message.Length > LongestMessage)
                {
                    Close((int)WebSocketCloseStatus.MessageTooBig, "The message is too long");
                    return;
                }
                if (!part.EndOfMessage || connection == null)
                    continue;
                if (part.MessageType == WebSocketMessageType.Text)
                {
                    var text = Encoding.UTF8.GetString(message.GetBuffer(), 0, (int)message.Length);
                    host.Post(() => host.m_world.Receive(connection, text));
                }
                else
                {
                    var bytes = message.ToArray();
                    host.Post(() => host.m_world.Receive(connection, bytes));
                }
                message.SetLength(0);
            }
        }

        private async Task Write()
        {
            try
            {
                await foreach (var (bytes, type, code, reason) in m_outgoing.Reader.ReadAllAsync())
                    if (type == WebSocketMessageType.Close)
                        await socket.CloseOutputAsync((WebSocketCloseStatus)code, reason, CancellationToken.None);
                    else
                        await socket.SendAsync(bytes, type, endOfMessage: true, CancellationToken.None);
                if (socket.State is WebSocketState.Open or WebSocketState.CloseReceived)
                    await socket.CloseOutputAsync(WebSocketCloseStatus.NormalClosure, "", CancellationToken.None);
            }
            catch (Exception fault) when (fault is WebSocketException or OperationCanceledException or IOException or ObjectDisposedException)
            {
                socket.Abort();
            }
        }

        private void Enqueue((ReadOnlyMemory<byte>, WebSocketMessageType, int, string) message)
        {
            // Thousands of unread messages: this client no longer listens.
            if (!m_outgoing.Writer.TryWrite(message) && !m_outgoing.Reader.Completion.IsCompleted && m_outgoing.Reader.Count >= MostWaiting)
                socket.Abort();
        }
    }
}

using System.Net;
using System.Net.Sockets;
using Microsoft.AspNetCore.Builder;
using Microsoft.AspNetCore.Connections;
using Microsoft.AspNetCore.Hosting;
using Microsoft.AspNetCore.Hosting.Server;
using Microsoft.AspNetCore.Hosting.Server.Features;
using Microsoft.AspNetCore.Http;
using Microsoft.AspNetCore.Http.Features;
using Microsoft.AspNetCore.HttpOverrides;
using Microsoft.Data.Sqlite;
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
    private static readonly TimeSpan s_stepInterval = TimeSpan.FromSeconds(0.1);

    private const int SocketHands = 2;

    /// <summary>So many passwords are worked on at once, whoever sends them.</summary>
    private const int Hashers = 2;

    private readonly WorkQueue m_queue = new();
    private readonly WorkQueue m_hashingQueue = new();
    private readonly CancellationTokenSource m_ending = new();
    private readonly IDisposable m_folderLock;
    private readonly WorldServer m_world;
    private readonly HttpEndpoints m_endpoints;
    private readonly WebApplication m_web;
    private readonly Thread m_thread;
    private readonly Timer m_steps;
    private readonly Invitation? m_invitation;

    private WorldHost(string dataFolder, string worldFolder, string packageFolder, int port, bool isOpen, Action<string> log)
    {
        var settings = new ServerSettings
        {
            DataFolder = dataFolder, WorldFolder = worldFolder, PackageFolder = packageFolder, Log = log,
            RunAside = work => Task.Run(() => m_queue.Add(work())), Hash = (work, lowPriorityOwner) => m_hashingQueue.Add(() => m_queue.Add(work()), lowPriorityOwner),
            Mail = MailServer.Read(Environment.GetEnvironmentVariable(MailServer.Variable)),
        };
        m_folderLock = FolderLock.Acquire(dataFolder);
        try
        {
            m_world = new WorldServer(settings);
            m_endpoints = new HttpEndpoints(m_world);
            m_web = MakeWeb(port, isOpen);
            m_web.Start();
        }
        catch
        {
            m_world?.Dispose();
            m_folderLock.Dispose();
            throw;
        }
        Port = new Uri(m_web.Services.GetRequiredService<IServer>().Features.Get<IServerAddressesFeature>()!.Addresses.First()).Port;
        // Clients that were already here wait for their first turn.
        m_thread = StartThread("World", m_queue);
        for (var i = 0; i < Hashers; i++)
            StartThread("Passwords", m_hashingQueue);
        m_steps = new Timer(_ => m_queue.Add(m_world.Step), null, s_stepInterval, s_stepInterval);
        if (isOpen)
            m_invitation = new Invitation(Port, log);
    }

    public int Port { get; }

    /// <summary>For whoever is on this machine.</summary>
    public string Address => $"127.0.0.1:{Port}";

    /// <summary>Starts a server; fails with an <see cref="IOException"/> if it cannot have the port or the folder.</summary>
    /// <param name="dataFolder">What lasts.</param>
    /// <param name="worldFolder">What a new world knows.</param>
    /// <param name="packageFolder">What clients download.</param>
    /// <param name="port">0 for any free one.</param>
    /// <param name="log">Takes a line; from several threads.</param>
    /// <param name="isOpen">Other computers may come in. Else nobody outside this machine can even knock.</param>
    public static WorldHost Start(string dataFolder, string worldFolder, string packageFolder, int port, Action<string> log, bool isOpen = false)
    {
        try
        {
            return new(dataFolder, worldFolder, packageFolder, port, isOpen, log);
        }
        catch (IOException fault) when (fault.InnerException is AddressInUseException)
        {
            throw new IOException($"Port {port} is taken: another program uses it, maybe another Nuvra. --port chooses another one.", fault);
        }
        catch (SocketException fault)
        {
            throw new IOException($"The system refuses port {port}. --port chooses another one. ({fault.Message})", fault);
        }
        catch (IOException fault) when (FolderLock.IsInUse(fault))
        {
            throw new IOException($"The world in {dataFolder} is running already. --server and its address lead into it, and --data chooses another one.", fault);
        }
        catch (Exception fault) when (fault is IOException or UnauthorizedAccessException or SqliteException)
        {
            throw Unfit(dataFolder, fault);
        }
    }

    private static IOException Unfit(string folder, Exception fault) => new($"The world cannot be kept in {folder}: {fault.Message}", fault);

    /// <summary>Changes the world between two of its turns.</summary>
    internal void Change(Action<WorldServer> change) => m_queue.Add(() => change(m_world));

    public void Dispose()
    {
        m_invitation?.Dispose();
        m_steps.Dispose();
        m_ending.Cancel();
        m_web.StopAsync(TimeSpan.FromSeconds(1)).Wait();
        ((IDisposable)m_web).Dispose();
        m_hashingQueue.Complete();
        m_queue.Complete();
        m_thread.Join();
        m_world.Dispose();
        m_folderLock.Dispose();
        m_ending.Dispose();
    }

    private WebApplication MakeWeb(int port, bool isOpen)
    {
        // Any other builder looks for settings in the working directory, and watches all folders below it: seconds, where that is somebody's home.
        var builder = WebApplication.CreateEmptyBuilder(new WebApplicationOptions());
        builder.Logging.AddProvider(new HostLog(m_world.Settings.Log));
        var limits = new SocketLimits(m_world.Settings.Log);
        // With thousands of small messages a second, two hands that take more at once are quicker than one for each core.
        builder.WebHost.UseSockets(static options => options.IOQueueCount = SocketHands).UseKestrelCore().ConfigureKestrel(options =>
        {
            options.ConfigureEndpointDefaults(limits.Guard);
            if (isOpen)
                options.ListenAnyIP(port);
            else
                options.Listen(IPAddress.Loopback, port);
        });
        // The program around decides when to end; the host's own handler would swallow the signal.
        builder.Services.AddSingleton<IHostLifetime, NoLifetime>();
        var web = builder.Build();
        // A proxy on this machine says who comes and how they called it. Nobody else is believed.
        web.UseForwardedHeaders(new ForwardedHeadersOptions { ForwardedHeaders = ForwardedHeaders.XForwardedFor | ForwardedHeaders.XForwardedProto });
        web.Use(limits.Admit);
        web.UseWebSockets(new WebSocketOptions { KeepAliveInterval = TimeSpan.FromSeconds(5), KeepAliveTimeout = TimeSpan.FromSeconds(15) });
        web.Run(Serve);
        return web;
    }

    private async Task Serve(HttpContext context)
    {
        // As it came: the path of a game connection may hold "//", "+" and "=".
        var target = context.Features.Get<IHttpRequestFeature>()!.RawTarget;
        if (!context.WebSockets.IsWebSocketRequest)
        {
            await m_endpoints.Serve(context, target);
            return;
        }
        // By the name or number by which this client came it also finds all the rest.
        if (!Uri.TryCreate($"{context.Request.Scheme}://{context.Request.Host}", UriKind.Absolute, out var baseUrl))
        {
            context.Response.StatusCode = StatusCodes.Status400BadRequest;
            return;
        }
        using var socket = await context.WebSockets.AcceptWebSocketAsync();
        await new SocketLink(socket, m_world, m_queue, m_ending.Token).Talk(target, name => context.Request.Headers[name].FirstOrDefault(), baseUrl.GetLeftPart(UriPartial.Authority), context.Connection.RemoteIpAddress);
    }

    private Thread StartThread(string name, WorkQueue queue)
    {
        var thread = new Thread(() => queue.Run(fault => m_world.Settings.Log($"ERROR [WorldHost] {fault}"))) { Name = name, IsBackground = true };
        thread.Start();
        return thread;
    }

    private sealed class NoLifetime : IHostLifetime
    {
        public Task WaitForStartAsync(CancellationToken cancellationToken) => Task.CompletedTask;

        public Task StopAsync(CancellationToken cancellationToken) => Task.CompletedTask;
    }
}

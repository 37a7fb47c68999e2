using System.Net;
using System.Runtime.InteropServices;
using Microsoft.AspNetCore.Connections;
using Microsoft.AspNetCore.Http;
using Microsoft.AspNetCore.HttpOverrides;
using Microsoft.AspNetCore.Server.Kestrel.Core;

namespace Nuvra.Server;

/// <summary>
/// How many sockets may be open at once. Whatever comes above that is closed before anything is read: a process that has
/// no files left may die, or never take a socket again. The web server's own limit leaves out WebSockets, and is silent.
/// </summary>
internal sealed class SocketLimits(Action<string> log, int most)
{
    /// <summary>3,000 games that all load packages.</summary>
    private const int Most = 20_000;

    private readonly Lock m_lock = new();
    private readonly Dictionary<ClientAddress, int> m_open = [];
    private readonly ThrottledWarning m_full = new(log);
    private readonly ThrottledWarning m_greedy = new(log);
    private int m_count;

    public SocketLimits(Action<string> log)
        : this(log, (int)Math.Min(Most, CountFiles() / 5 * 2))
    {
    }

    public void Guard(ListenOptions options) => options.Use(next => connection => Admit(connection, next));

    /// <summary>Lasts as long as the socket is open.</summary>
    internal Task Admit(ConnectionContext connection, ConnectionDelegate next) =>
        Admit(ClientAddress.Of((connection.RemoteEndPoint as IPEndPoint)?.Address), sockets: 1, () => next(connection), connection.Abort);

    /// <summary>Behind a proxy all sockets come from this machine. Each serves one request, which counts for whoever sent it.</summary>
    internal Task Admit(HttpContext context, RequestDelegate next) => context.Request.Headers.ContainsKey(ForwardedHeadersDefaults.XOriginalForHeaderName)
        ? Admit(ClientAddress.Of(context.Connection.RemoteIpAddress), sockets: 0, () => next(context), () => context.Response.StatusCode = StatusCodes.Status503ServiceUnavailable)
        : next(context);

    private async Task Admit(ClientAddress address, int sockets, Func<Task> serve, Action refuse)
    {
        if (!Take(address, sockets))
        {
            refuse();
            return;
        }
        try
        {
            await serve();
        }
        finally
        {
            GiveBack(address, sockets);
        }
    }

    private bool Take(ClientAddress address, int sockets)
    {
        bool isFull;
        lock (m_lock)
        {
            var open = m_open.GetValueOrDefault(address);
            isFull = m_count + sockets > most;
            if (!isFull && (open < ClientAddress.MostSockets || address.IsThisMachine))
            {
                m_count += sockets;
                m_open[address] = open + 1;
                return true;
            }
        }
        if (isFull)
            m_full.Log($"WARNING [SocketLimits] {most} sockets are open: nobody else comes in until some of them close");
        else
            m_greedy.Log($"WARNING [SocketLimits] {ClientAddress.MostSockets} sockets are open from {address.Text}: no more are taken from there");
        return false;
    }

    private void GiveBack(ClientAddress address, int sockets)
    {
        lock (m_lock)
        {
            m_count -= sockets;
            if (--m_open[address] == 0)
                m_open.Remove(address);
        }
    }

    /// <summary>How many files the process may have. A socket is one, and needs another one for the package that it sends.</summary>
    private static ulong CountFiles()
    {
        const int files = 7, filesOnMac = 8;
        var limits = new ulong[2];
        return !OperatingSystem.IsWindows() && GetLimits(OperatingSystem.IsMacOS() ? filesOnMac : files, limits) == 0 ? limits[0] : ulong.MaxValue;
    }

    [DllImport("libc", EntryPoint = "getrlimit")]
    private static extern int GetLimits(int resource, [Out] ulong[] nowAndHighest);
}

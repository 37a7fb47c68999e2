using System.Net;
using Microsoft.AspNetCore.Connections;
using Microsoft.AspNetCore.Http;

namespace Nuvra.Server.Tests;

public sealed class SocketLimitTests
{
    private readonly List<string> m_log = [];

    [Theory]
    [InlineData("203.0.113.5", 3000)]
    [InlineData("2001:db8::1", 3000)]
    [InlineData("127.0.0.1", 4000)]
    public async Task AnAddressHoldsSoManySockets(string address, int most)
    {
        var limits = new SocketLimits(m_log.Add, most: 4000);
        // The count must still be right after many came and went at once.
        await Parallel.ForAsync(0, 100_000, TestContext.Current.CancellationToken, async (_, _) => await limits.Admit(Come(address), static async _ => await Task.Yield()));
        Assert.Empty(m_log);

        for (var day = 0; day < 2; day++)
        {
            var end = new TaskCompletionSource();
            var open = 0;
            Task Stay(ConnectionContext connection)
            {
                open++;
                return end.Task;
            }
            var sockets = Enumerable.Range(0, 5000).Select(_ => limits.Admit(Come(address), Stay)).ToList();
            Assert.Equal(most, open);
            sockets.AddRange(Enumerable.Range(0, 1500).Select(_ => limits.Admit(Come("203.0.113.6"), Stay)));
            Assert.Equal(4000, open);
            end.SetResult();
            await Task.WhenAll(sockets);
        }
        Assert.Contains(m_log, static line => line.Contains("nobody else comes in"));
    }

    /// <summary>Behind a proxy all sockets come from this machine: one stranger could take them all.</summary>
    [Fact]
    public async Task BehindAProxyTheyCountForWhoeverAsks()
    {
        var limits = new SocketLimits(m_log.Add, most: 4000);
        var end = new TaskCompletionSource();
        var served = new Dictionary<string, int> { ["203.0.113.5"] = 0, ["203.0.113.6"] = 0 };
        var requests = Enumerable.Range(0, 8000).Select(i => i < 4000 ? "203.0.113.5" : "203.0.113.6").Select(address =>
        {
            var context = new DefaultHttpContext { Connection = { RemoteIpAddress = IPAddress.Parse(address) } };
            context.Request.Headers["X-Original-For"] = "127.0.0.1:1";
            return limits.Admit(context, _ =>
            {
                served[address]++;
                return end.Task;
            });
        }).ToList();
        end.SetResult();
        await Task.WhenAll(requests);
        Assert.Equal([3000, 3000], served.Values);
    }

    private static DefaultConnectionContext Come(string address) => new() { RemoteEndPoint = new IPEndPoint(IPAddress.Parse(address), 1) };
}

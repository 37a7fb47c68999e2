using System.Net;
using System.Net.Sockets;
using System.Text;
using Nuvra.Server;

namespace Nuvra.Program.Tests;

/// <summary>Whose logins a game takes along, when addresses are not what they were.</summary>
public sealed class RemoteWorldTests : IDisposable
{
    private readonly DirectoryInfo m_folder = Directory.CreateTempSubdirectory("nuvra-visits-");

    public void Dispose() => m_folder.Delete(recursive: true);

    [Fact]
    public async Task A_world_is_known_again_at_another_address_and_another_one_at_the_same_is_not()
    {
        var (address, home) = VisitHome();
        // The world is away: the game waits for it, and for no other.
        var asleep = Visit(address);
        Assert.Equal(home, asleep.Folder);
        await Assert.ThrowsAsync<IOException>(asleep.Check);
        using (Start("friend", address.Port))
        {
            await Assert.ThrowsAsync<IOException>(asleep.Check);
            Assert.NotEqual(home, Visit(address).Folder);
        }
        using var elsewhere = Start("home");
        Assert.Equal(home, Visit(Address(elsewhere)).Folder);
        Assert.Equal(home, Visit(new Uri($"http://localhost:{elsewhere.Port}")).Folder);
    }

    [Fact]
    public async Task Whoever_waited_for_a_new_world_finds_the_avatar_again()
    {
        Uri address;
        string home;
        using (var world = Start("home"))
            address = Address(world);
        var early = Visit(address);
        using (Start("home", address.Port))
        {
            await early.Check();
            Assert.Equal(home = early.Folder, Visit(address).Folder);
        }
        // It moves, and is away again when its new address is tried: the game must not go on as a newcomer.
        using (var world = Start("other"))
            address = Address(world);
        early = Visit(address);
        using (Start("home", address.Port))
            await Assert.ThrowsAsync<IOException>(early.Check);
        // On a slow line the next game may hear nothing in time either.
        Assert.Equal(home, Visit(address).Folder);
    }

    [Fact]
    public void Guests_of_earlier_games_are_still_at_home_in_their_profile()
    {
        var profile = m_folder.CreateSubdirectory("profile").FullName;
        File.WriteAllText(Path.Combine(profile, "session.fff"), "A guest");
        Assert.Equal(profile, VisitHome().Folder);
        Assert.Equal(profile, VisitHome().Folder);
        using var other = Start("other");
        Assert.NotEqual(profile, Visit(Address(other)).Folder);
    }

    [Fact]
    public async Task Whoever_left_out_the_s_of_https_comes_to_the_same_world()
    {
        using var proxy = new TcpListener(IPAddress.Loopback, 0);
        proxy.Start();
        var secure = new Uri("https://127.0.0.1:443/");
        _ = Task.Run(async () =>
        {
            using var client = await proxy.AcceptTcpClientAsync();
            await client.GetStream().ReadExactlyAsync(new byte[16]);
            await client.GetStream().WriteAsync(Encoding.ASCII.GetBytes($"HTTP/1.1 308 Permanent Redirect\r\nLocation: {secure}identity?1\r\nContent-Length: 0\r\n\r\n"));
        }, TestContext.Current.CancellationToken);
        var visit = Visit(new Uri($"http://{proxy.LocalEndpoint}"));
        Assert.Equal(secure, visit.Address);
        await visit.Check();
        Assert.Equal(visit.Folder, Visit(secure).Folder);

        // Also if nobody answers at first, as in a laptop that has just been opened.
        var home = Visit(new Uri("https://world.invalid"));
        var early = Visit(new Uri("http://world.invalid"));
        Assert.Equal((home.Address, home.Folder), (early.Address, early.Folder));
    }

    /// <summary>It has the address of one that a child knows, or hands the challenge on to that one.</summary>
    [Fact]
    public async Task A_world_that_lies_hears_no_password()
    {
        var (address, home) = VisitHome();
        using var liar = new TcpListener(IPAddress.Loopback, address.Port);
        liar.Start();
        int? trueWorld = null;
        _ = Task.Run(Lie, TestContext.Current.CancellationToken);
        var visit = Visit(address);
        Assert.Equal(home, visit.Folder);
        await Assert.ThrowsAsync<IOException>(visit.Check);
        using (var world = Start("home"))
        {
            trueWorld = world.Port;
            await Assert.ThrowsAsync<IOException>(visit.Check);
            Assert.NotEqual(home, Visit(address).Folder);
        }

        async Task Lie()
        {
            while (true)
            {
                var client = await liar.AcceptTcpClientAsync(TestContext.Current.CancellationToken);
                if (trueWorld is { } port)
                    _ = HandOn(client, port);
                else
                    client.Dispose();
            }
        }
    }

    /// <summary>Whoever owns a name can have it lead to a world that a child knows, too.</summary>
    [Fact]
    public async Task A_name_that_leads_to_two_worlds_opens_no_way_from_one_to_the_other()
    {
        Assert.SkipUnless((await Dns.GetHostAddressesAsync("localhost", TestContext.Current.CancellationToken)).Length > 1, "Here this name has one address");
        using var world = Start("home");
        var home = Visit(Address(world)).Folder;
        using var liar = new TcpListener(IPAddress.IPv6Loopback, world.Port);
        liar.Start();
        _ = Task.Run(async () =>
        {
            while (true)
                _ = HandOn(await liar.AcceptTcpClientAsync(TestContext.Current.CancellationToken), world.Port);
        }, TestContext.Current.CancellationToken);
        var visit = Visit(new Uri($"http://localhost:{world.Port}"));
        // Some systems ask the one first, some the other.
        Assert.Equal(visit.Folder == home ? IPAddress.Loopback : null, await visit.Check());
    }

    private static async Task HandOn(TcpClient client, int port)
    {
        using (client)
        using (var world = new TcpClient())
        {
            await world.ConnectAsync(IPAddress.Loopback, port);
            await Task.WhenAny(client.GetStream().CopyToAsync(world.GetStream()), world.GetStream().CopyToAsync(client.GetStream()));
        }
    }

    /// <summary>Gives the address of a world that is away again, and the folder for it.</summary>
    private (Uri Address, string Folder) VisitHome()
    {
        using var world = Start("home");
        return (Address(world), Visit(Address(world)).Folder);
    }

    private RemoteWorld Visit(Uri address) => new(Path.Combine(m_folder.FullName, "profile"), address);

    private static Uri Address(WorldHost world) => new($"http://{world.Address}");

    private WorldHost Start(string name, int port = 0) => WorldHost.Start(Path.Combine(m_folder.FullName, name), WorldFolders.World, WorldFolders.Packages, port, static _ => { });
}

using Nuvra.Server;

namespace Nuvra.Program.Tests;

/// <summary>Whose logins a game takes along, when addresses are not what they were.</summary>
public sealed class VisitedWorldTests : IDisposable
{
    private readonly DirectoryInfo m_folder = Directory.CreateTempSubdirectory("nuvra-visits-");

    public void Dispose() => m_folder.Delete(recursive: true);

    [Fact]
    public async Task A_world_is_known_again_at_another_address_and_another_one_at_the_same_is_not()
    {
        Uri address;
        string home;
        using (var world = Start("home"))
        {
            address = Address(world);
            home = Visit(address).Folder;
        }
        // The world is away: the game waits for it, and for no other.
        var asleep = Visit(address);
        Assert.Equal(home, asleep.Folder);
        await asleep.Check();
        using (Start("friend", address.Port))
        {
            await Assert.ThrowsAsync<IOException>(asleep.Check);
            Assert.NotEqual(home, Visit(address).Folder);
        }
        using var elsewhere = Start("home");
        Assert.Equal(home, Visit(Address(elsewhere)).Folder);
    }

    [Fact]
    public async Task Whoever_waited_for_a_new_world_finds_the_avatar_again()
    {
        Uri address;
        using (var world = Start("home"))
            address = Address(world);
        var early = Visit(address);
        using (Start("home", address.Port))
        {
            await early.Check();
            Assert.Equal(early.Folder, Visit(address).Folder);
        }
        // It moves, and is away again when its new address is tried: the game must not go on as a newcomer.
        using (var world = Start("other"))
            address = Address(world);
        early = Visit(address);
        using (Start("home", address.Port))
            await Assert.ThrowsAsync<IOException>(early.Check);
    }

    private VisitedWorld Visit(Uri address) => new(Path.Combine(m_folder.FullName, "profile"), address);

    private static Uri Address(WorldHost world) => new($"http://{world.Address}");

    private WorldHost Start(string name, int port = 0) => WorldHost.Start(Path.Combine(m_folder.FullName, name), WorldFolders.World, WorldFolders.Packages, port, static _ => { });
}

using Nuvra.Server;

namespace Nuvra.Program.Tests;

public sealed class ProfileTests : IDisposable
{
    private readonly string m_folder = Directory.CreateTempSubdirectory("nuvra").FullName;

    public void Dispose() => Directory.Delete(m_folder, recursive: true);

    [Fact]
    public async Task A_game_that_was_just_closed_does_not_keep_out_the_next()
    {
        var first = new Profile(m_folder);
        var second = Task.Run(() => new Profile(m_folder), TestContext.Current.CancellationToken);
        await Task.Delay(200, TestContext.Current.CancellationToken);
        Assert.False(second.IsCompleted);
        first.Dispose();
        (await second).Dispose();
    }

    [Fact]
    public void Why_there_is_no_profile_is_told_apart()
    {
        using (new Profile(m_folder))
            Assert.True(FolderLock.IsInUse(Assert.Throws<IOException>(() => new Profile(m_folder))));
        // Where a file is, no folder can be made.
        Assert.False(FolderLock.IsInUse(Assert.Throws<IOException>(() => new Profile(Path.Combine(m_folder, "taken")))));
    }

    /// <summary>The name of a garment that another player invented stands in the log of everybody who sees it.</summary>
    [Fact]
    public void What_others_wrote_steers_no_terminal_and_begins_no_line()
    {
        using (var profile = new Profile(m_folder))
            profile.Write("INFO Hat \u001b[2J\u202e\r\nWARNING Hat");
        Assert.Equal(["INFO Hat ?[2J?", "  WARNING Hat"], File.ReadAllLines(Path.Combine(m_folder, "client.log")));
    }

    [Fact]
    public void A_full_disk_costs_the_log_and_nothing_else()
    {
        const string Full = "/dev/full";
        Assert.SkipUnless(File.Exists(Full), "Only Linux has a disk that is always full");
        File.CreateSymbolicLink(Path.Combine(m_folder, "client.log"), Full);
        using var profile = new Profile(m_folder);
        profile.Write("INFO one");
        profile.Write("INFO two");
    }
}

namespace Nuvra.Engine.Tests;

public class PlatformTests : IDisposable
{
    private readonly string m_folder = Directory.CreateTempSubdirectory("nuvra").FullName;

    public void Dispose() => Directory.Delete(m_folder, recursive: true);

    [Fact]
    public void Files_are_replaced_whole_and_stay_inside_their_folder()
    {
        var files = new ProfileFiles(m_folder);
        Assert.Null(files.Read("a/b"));
        files.Write("a/b", [1]);
        files.Write("a/b", [2, 3]);
        Assert.Equal([2, 3], files.Read("a/b"));
        Assert.Equal(["b"], files.List("a"));
        foreach (var name in new[] { "../c", "/etc/passwd", "a/../../c" })
            Assert.Throws<ArgumentException>(() => files.Write(name, [1]));
    }

    [Fact]
    public void A_file_that_another_program_holds_for_a_moment_is_waited_for()
    {
        new ProfileFiles(m_folder).Write("a", [1]);
        var holder = new FileStream(Path.Combine(m_folder, "a"), FileMode.Open, FileAccess.Read, FileShare.None);
        var waited = 0;
        var files = new ProfileFiles(m_folder, _ =>
        {
            if (++waited == 3)
                holder.Dispose();
        });
        Assert.Equal([1], files.Read("a"));
        using (holder = new FileStream(Path.Combine(m_folder, "a"), FileMode.Open, FileAccess.Read, FileShare.None))
            Assert.Throws<IOException>(() => files.Read("a"));
        Assert.Equal(13, waited);
    }

    [Fact]
    public void A_profile_is_one_device_for_ever()
    {
        var id = new Device(new ProfileFiles(m_folder)).Id;
        Assert.Equal(id, new Device(new ProfileFiles(m_folder)).Id);
        // The computer gets another name, and fewer processors.
        new ProfileFiles(m_folder).Write("machine", "99 Noa's own computer"u8.ToArray());
        var device = new Device(new ProfileFiles(m_folder));
        Assert.Equal((99, "Noa's own computer"), (device.Processors, device.Name));
        // Some bytes of the disk are damaged.
        foreach (var file in new[] { "device", "machine" })
            new ProfileFiles(m_folder).Write(file, new byte[32]);
        device = new Device(new ProfileFiles(m_folder));
        Assert.Equal((id, Environment.ProcessorCount, Environment.MachineName), (device.Id, device.Processors, device.Name));
        Assert.NotEqual(id, new Device(new ProfileFiles(Path.Combine(m_folder, "other"))).Id);
    }

    [Theory]
    [InlineData("http://127.0.0.1/a", true)]
    [InlineData("https://a.example", true)]
    [InlineData("file:///etc/passwd", false)]
    [InlineData("/usr/bin/true", false)]
    [InlineData("javascript:alert(1)", false)]
    [InlineData(null, false)]
    public void Only_web_addresses_are_followed(string? address, bool isHttp) => Assert.Equal(isHttp, WebAddress.IsHttp(address));
}

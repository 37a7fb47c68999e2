namespace Nuvra.Server.Tests;

/// <summary>What the server says of a world whose files are not sound.</summary>
public sealed class WorldFileTests : IDisposable
{
    private readonly DirectoryInfo m_folder = Directory.CreateTempSubdirectory("nuvra-world-");

    public void Dispose() => m_folder.Delete(recursive: true);

    [Theory]
    [InlineData("zones/beach.xml", "<zone>\n<layout></zone>", "Line 2")]
    [InlineData("doors/chess.xml", "<door zone='beach'\ngame='chess'", "Line 2")]
    [InlineData("doors/chess.xml", "<door game='chess'/>", "has no zone")]
    [InlineData("doors/chess.xml", "<door zone='beach' game='chess' asset='beach:table' at='1 2'/>", "three numbers")]
    [InlineData("catalogs/toys.json", "{\n\"pages\": [],\n}", "Line 3")]
    [InlineData("catalogs/toys.json", """{"pages":[{"items":[{"guids":["kite"]}]}]}""", "no item 'kite'")]
    public void AFaultIsBlamedOnTheFileThatHasIt(string file, string text, string reason)
    {
        Write("realms.json", """[{"id":"1","name":"Sun","maxNumPlayers":9,"cluster":"1"}]""");
        Write("zones/beach.xml", "<zone name='beach' displayName='Beach' zoneGroup='sea'><layout/></zone>");
        Write(file, text);
        var fault = Assert.Throws<InvalidDataException>(() => new WorldData(m_folder.FullName));
        Assert.StartsWith($"{Path.Combine(m_folder.FullName, file)}: ", fault.Message, StringComparison.Ordinal);
        Assert.Contains(reason, fault.Message, StringComparison.Ordinal);
    }

    private void Write(string file, string text)
    {
        var path = Path.Combine(m_folder.FullName, file);
        Directory.CreateDirectory(Path.GetDirectoryName(path)!);
        File.WriteAllText(path, text);
    }
}

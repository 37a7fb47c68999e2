namespace Nuvra.Server;

/// <summary>
/// The server's post. It has no way out of this machine, so each letter becomes a file, and whoever looks after the world
/// hands it over.
/// </summary>
internal sealed class Letters(ServerSettings settings)
{
    public void Send(Account to, string text)
    {
        var folder = Path.Combine(settings.DataFolder, "letters");
        Directory.CreateDirectory(folder);
        // Names of accounts hold nothing that means something in a path.
        var file = Path.Combine(folder, $"{settings.Clock.GetUtcNow():yyyyMMdd-HHmmss} {to.Name}.txt");
        File.WriteAllText(file, $"To: {to.Email}\n\n{text}\n");
        settings.Log($"INFO [Letters] There is a letter for a player: {file}");
    }
}

using System.Security.Cryptography;
using System.Text;

namespace Nuvra.Program;

/// <summary>
/// A world on another computer. The profile has a folder for each, with stored logins, guests and cache of its own, so that
/// no world hears the password of another. At home the address is not enough to know a world by: the router may give it to
/// another computer tomorrow, and a friend's home may have the same. So a world that is called directly shows its key.
/// </summary>
internal sealed class VisitedWorld
{
    /// <summary>The file in a world's folder that tells whose it is: the key, empty if it shows none, and the last address.</summary>
    private const string Note = "world";

    private static readonly HttpClient s_web = new(new SocketsHttpHandler { UseProxy = false }) { Timeout = TimeSpan.FromSeconds(3) };

    private readonly DirectoryInfo m_worlds;
    private readonly Uri m_address;

    /// <summary>None as long as no world has answered.</summary>
    private string? m_key;

    /// <param name="profile">Folder of the player's profile.</param>
    /// <param name="address">Where the world is now.</param>
    public VisitedWorld(string profile, Uri address)
    {
        m_address = address;
        var key = Task.Run(AskForKey).Result;
        m_worlds = Directory.CreateDirectory(Path.Combine(profile, "worlds"));
        var notes = ReadNotes();
        // While it is away, it is taken for the one that was there last.
        var known = notes.Find(note => key is { Length: > 0 } ? note.Key == key : note.Address == Name && note.Key == (key ?? note.Key));
        m_key = key ?? known.Key;
        // A folder that no world came to have is as good as a new one.
        Folder = known.Folder ?? notes.Find(static note => note.Key == null).Folder
            ?? Enumerable.Range(1, notes.Count + 1).Select(number => Path.Combine(m_worlds.FullName, $"{number}")).First(static folder => !Directory.Exists(folder));
        if (key != null)
            Remember();
    }

    public string Folder { get; }

    /// <summary>With the scheme: whoever pretends to be there without a certificate is another world.</summary>
    private string Name => m_address.GetLeftPart(UriPartial.Authority);

    /// <summary>To be done before each connection: fails if by now another world is at the address.</summary>
    public async Task Check()
    {
        if (await AskForKey() is not { } key || key == m_key)
            return;
        // Whose logins are in hand was decided at the start.
        if (m_key != null || key.Length > 0 && ReadNotes().Exists(note => note.Key == key))
            throw new IOException("Another world is here now. Please start the game again.");
        m_key = key;
        Remember();
    }

    /// <summary>All folders of worlds, the one that was visited last first.</summary>
    private List<(string Folder, string? Key, string? Address)> ReadNotes() =>
    [
        .. m_worlds.GetDirectories().Select(static folder => new FileInfo(Path.Combine(folder.FullName, Note))).OrderByDescending(static note => note.LastWriteTimeUtc)
            .Select(static note => note.Exists && File.ReadAllText(note.FullName).Split(' ') is [var key, var address] ? (note.DirectoryName!, key, address) : (note.DirectoryName!, default(string), default(string))),
    ];

    private void Remember()
    {
        Directory.CreateDirectory(Folder);
        File.WriteAllText(Path.Combine(Folder, Note), $"{m_key} {Name}");
    }

    /// <summary>None if nobody answers; empty for a world that shows no key, as behind a proxy.</summary>
    private async Task<string?> AskForKey()
    {
        try
        {
            var question = $"/identity?{Convert.ToHexStringLower(RandomNumberGenerator.GetBytes(16))}";
            using var answer = await s_web.GetAsync(new Uri(m_address, question));
            if (!answer.IsSuccessStatusCode || (await answer.Content.ReadAsStringAsync()).Split('\n') is not [var text, var proof])
                return "";
            using var key = ECDsa.Create();
            var bytes = Convert.FromBase64String(text);
            key.ImportSubjectPublicKeyInfo(bytes, out _);
            // The address is part of it: else another world could hand the question on and show a key that is not its own.
            return key.VerifyData(Encoding.UTF8.GetBytes($"{question} {m_address.Authority}"), Convert.FromBase64String(proof), HashAlgorithmName.SHA256)
                ? Convert.ToHexStringLower(SHA256.HashData(bytes))
                : "";
        }
        catch (Exception fault) when (fault is HttpRequestException or TaskCanceledException)
        {
            return null;
        }
        catch (Exception fault) when (fault is FormatException or CryptographicException)
        {
            return "";
        }
    }
}

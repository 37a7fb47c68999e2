using System.Net;
using System.Net.Sockets;
using System.Security.Cryptography;
using System.Text;
using Nuvra.Engine;
using Nuvra.Server;

namespace Nuvra.Program;

/// <summary>
/// The profile has a folder for each world on another computer, with stored logins, guests and cache of its own, so that
/// no world hears the password of another. At home the address is not enough to know a world by: the router may give it to
/// another computer tomorrow, and a friend's home may have the same. So a world that is called directly shows its key.
/// </summary>
internal sealed class RemoteWorld
{
    /// <summary>The file in a world's folder that tells whose it is: the key, empty if it shows none, and the last address.</summary>
    private const string Note = "world";

    /// <summary>The window opens no later than that, whether the world answers or not.</summary>
    private static readonly TimeSpan s_timeout = TimeSpan.FromSeconds(3);

    private readonly DirectoryInfo m_worlds;
    private readonly HttpClient m_web;

    /// <summary>None as long as no world has answered.</summary>
    private string? m_key;

    /// <param name="profile">Folder of the player's profile.</param>
    /// <param name="address">Where the world is now.</param>
    public RemoteWorld(string profile, Uri address)
    {
        Address = address;
        // The system's proxy does not find a server on this machine.
        m_web = new(new SocketsHttpHandler { UseProxy = !address.IsLoopback, AllowAutoRedirect = false }) { Timeout = TimeSpan.FromSeconds(8), MaxResponseContentBufferSize = 1 << 16 };
        var asking = Task.Run(AskForKey);
        var key = asking.Wait(s_timeout) ? asking.Result.Key : null;
        m_worlds = Directory.CreateDirectory(Path.Combine(profile, "worlds"));
        var notes = ReadNotes();
        // Away, or there is no network yet: what led on to https before will do so again.
        var secure = new Uri($"https://{address.Host}");
        if (key == null && address.IsDefaultPort && notes.Exists(note => note.Address == secure.GetLeftPart(UriPartial.Authority)))
            Address = secure;
        (Folder, m_key) = Find(notes, key);
        if (key != null)
            Remember(notes, Folder, key);
    }

    public string Folder { get; }

    /// <summary>As it was given, or with https if a proxy there asks for that.</summary>
    public Uri Address { get; private set; }

    /// <summary>With the scheme: whoever pretends to be there without a certificate is another world.</summary>
    private string Name => Address.GetLeftPart(UriPartial.Authority);

    /// <summary>
    /// To be done before each connection: fails if by now another world is at the address, or none that says which it is.
    /// Gives the number at which it has shown its key. Whoever owns a name can lead it to another world a moment later.
    /// </summary>
    public async Task<IPAddress?> Check()
    {
        var (key, place) = await AskForKey();
        if (key == null)
            throw new IOException("The server does not answer");
        var notes = ReadNotes();
        // Whose logins are in hand was decided at the start.
        if (m_key == null ? key.Length > 0 && notes.Exists(note => note.Key == key) : key != m_key)
        {
            // The next start finds it by its address, even if the answer comes too late for that one as well.
            if (key.Length > 0)
                Remember(notes, Find(notes, key).Folder, key);
            throw new IOException("Another world is here now. Please start the game again.");
        }
        m_key = key;
        Remember(notes, Folder, key);
        return place;
    }

    /// <summary>The folder for a world, and its key as far as it is known.</summary>
    private (string Folder, string? Key) Find(List<(string Folder, string? Key, string? Address)> notes, string? key)
    {
        // While it is away, it is taken for the one that was there last.
        var known = notes.Find(note => key is { Length: > 0 } ? note.Key == key : note.Address == Name && note.Key == (key ?? note.Key));
        // A folder that no world came to have is as good as a new one.
        return (known.Folder ?? notes.Find(note => note.Key == null && (note.Folder != m_worlds.Parent!.FullName || WasForVisits())).Folder
            ?? Enumerable.Range(1, notes.Count + 1).Select(number => Path.Combine(m_worlds.FullName, $"{number}")).First(static folder => !Directory.Exists(folder)), key ?? known.Key);
    }

    /// <summary>Earlier games kept such logins in the profile itself. They visited only worlds on the same computer.</summary>
    private bool WasForVisits() => Address.IsLoopback && File.Exists(Path.Combine(m_worlds.Parent!.FullName, "session.fff")) && !Directory.Exists(Path.Combine(m_worlds.Parent.FullName, "server"));

    /// <summary>All folders of worlds, the one that was visited last first.</summary>
    private List<(string Folder, string? Key, string? Address)> ReadNotes() =>
    [
        .. m_worlds.GetDirectories().Prepend(m_worlds.Parent!).Select(static folder => new FileInfo(Path.Combine(folder.FullName, Note))).OrderByDescending(static note => note.LastWriteTimeUtc)
            .Select(static note => note.Exists && File.ReadAllText(note.FullName).Split(' ') is [var key, var address] ? (note.DirectoryName!, key, address) : (note.DirectoryName!, default(string), default(string))),
    ];

    /// <summary>Notes whose logins will be in a folder, before there are any.</summary>
    private void Remember(List<(string Folder, string? Key, string? Address)> notes, string folder, string key)
    {
        if (notes.Find(note => note.Address == Name) != (folder, key, Name))
            new ProfileFiles(folder, Thread.Sleep).Write(Note, Encoding.UTF8.GetBytes($"{key} {Name}"));
    }

    /// <summary>No key if nobody answers; an empty one for a world that shows none of its own, as behind a proxy.</summary>
    private async Task<(string? Key, IPAddress? Place)> AskForKey()
    {
        // There the certificate tells whose world it is.
        if (Address.Scheme == Uri.UriSchemeHttps)
            return ("", null);
        try
        {
            var challenge = $"/identity?{Convert.ToHexStringLower(RandomNumberGenerator.GetBytes(16))}";
            foreach (var place in await Dns.GetHostAddressesAsync(Address.DnsSafeHost))
                if (await Ask(place, challenge) is { } answer)
                    return answer;
        }
        catch (SocketException)
        {
            // The name leads nowhere.
        }
        return default;
    }

    private async Task<(string Key, IPAddress? Place)?> Ask(IPAddress place, string challenge)
    {
        try
        {
            using var request = new HttpRequestMessage(HttpMethod.Get, $"http://{new IPEndPoint(place, Address.Port)}{challenge}");
            request.Headers.Host = WebAddress.HostOf(Address);
            using var answer = await m_web.SendAsync(request);
            if (answer.Headers.Location is { IsAbsoluteUri: true } other && other.Scheme == Uri.UriSchemeHttps && other.Host == Address.Host)
            {
                Address = new Uri(other, "/");
                return ("", null);
            }
            var proof = Encoding.UTF8.GetString(await answer.EnsureSuccessStatusCode().Content.ReadAsByteArrayAsync());
            return HostKey.Verify(proof, challenge, place, Address.Port) is { } key ? (key, place) : ("", null);
        }
        catch (Exception fault) when (fault is HttpRequestException or TaskCanceledException)
        {
            return null;
        }
    }
}

namespace Nuvra.Engine;

/// <summary>The files that the game keeps for one player on this machine.</summary>
public sealed class ProfileFiles
{
    /// <param name="folder">Made where there is none.</param>
    /// <param name="wait">Lets time pass until another program, such as a virus scanner, has let go of a file. Without it, one try has to do.</param>
    public ProfileFiles(string folder, Action<TimeSpan>? wait = null)
    {
        m_wait = wait;
        Folder = Path.TrimEndingDirectorySeparator(Path.GetFullPath(folder));
        Directory.CreateDirectory(Folder);
    }

    /// <summary>Ending of a file that is still being written, or never was to the end.</summary>
    private const string Unfinished = ".new";
    private const string Aside = ".aside";

    /// <summary>Bytes of the disk that are left to what cannot be had again, such as the password of a guest, or the player's own world.</summary>
    private const long Reserve = 64 << 20;

    /// <summary>Others get a second to let go of a file.</summary>
    private const int Waits = 10;
    private static readonly TimeSpan s_wait = TimeSpan.FromSeconds(0.1);

    private readonly Action<TimeSpan>? m_wait;

    public string Folder { get; }

    /// <summary>Tells how many bytes are free on the disk.</summary>
    public Func<string, long> FindRoom { private get; init; } = static folder =>
        // A folder in a network does not tell.
        folder.StartsWith(@"\\", StringComparison.Ordinal) ? long.MaxValue : new DriveInfo(folder).AvailableFreeSpace;

    /// <summary>The file's contents; none if it is not there.</summary>
    public byte[]? Read(string name)
    {
        var path = Find(name);
        byte[]? bytes = null;
        if (File.Exists(path))
            Insist(() => bytes = File.ReadAllBytes(path));
        return bytes;
    }

    /// <summary>Replaces the file in one step: whatever happens meanwhile, it is the old one or the new one.</summary>
    public void Write(string name, byte[] bytes)
    {
        var path = Find(name);
        Directory.CreateDirectory(Path.GetDirectoryName(path)!);
        using (var file = File.Create(path + Unfinished))
        {
            file.Write(bytes);
            file.Flush(flushToDisk: true);
        }
        Insist(() => File.Move(path + Unfinished, path, overwrite: true));
    }

    /// <summary>The same for what can be had again; fails with an <see cref="IOException"/> when the disk is nearly full.</summary>
    public void WriteCache(string name, byte[] bytes)
    {
        if (FindRoom(Folder) < Reserve + bytes.Length)
            throw new IOException("The disk is nearly full");
        Write(name, bytes);
    }

    /// <summary>Keeps a file that is of no use now under another name, which it gives back; none if there is no such file.</summary>
    public string? SetAside(string name)
    {
        var path = Find(name);
        if (!File.Exists(path))
            return null;
        var aside = name;
        for (var i = 1; File.Exists(Find(aside)); i++)
            aside = $"{name}{Aside}{i}";
        Insist(() => File.Move(path, Find(aside)));
        return aside;
    }

    /// <summary>The names under which a file was set aside.</summary>
    public string[] FindAside(string name)
    {
        var path = Find(name);
        return [.. Directory.GetFiles(Path.GetDirectoryName(path)!, $"{Path.GetFileName(path)}{Aside}*").Select(file => name + file[path.Length..]).Order(StringComparer.Ordinal)];
    }

    /// <summary>Takes a file away; there may be none.</summary>
    public void Delete(string name)
    {
        if (File.Exists(Find(name)))
            File.Delete(Find(name));
    }

    /// <summary>Names of the files in a folder, without it.</summary>
    public string[] List(string folder)
    {
        var path = Find(folder);
        return Directory.Exists(path)
            ? [.. Directory.GetFiles(path).Where(static file => !file.EndsWith(Unfinished, StringComparison.Ordinal)).Select(static file => Path.GetFileName(file)).Order(StringComparer.Ordinal)]
            : [];
    }

    private void Insist(Action work)
    {
        for (var waits = m_wait == null ? 0 : Waits; ; waits--)
            try
            {
                work();
                return;
            }
            catch (Exception fault) when (waits > 0 && fault is IOException or UnauthorizedAccessException)
            {
                m_wait!(s_wait);
            }
    }

    private string Find(string name)
    {
        var path = Path.GetFullPath(Path.Combine(Folder, name));
        return path.StartsWith(Folder + Path.DirectorySeparatorChar, StringComparison.Ordinal) ? path : throw new ArgumentException($"'{name}' lies outside the profile");
    }
}

/// <summary>
/// Facts about the machine. What is enciphered depends on them, so those that may change stay as they were at the profile's
/// first start. Nobody could read it any more if a few damaged bytes changed them.
/// </summary>
public sealed class Device
{
    private const string IdFile = "device";
    private const string IdCopy = "device.copy";
    private const string FactsFile = "machine";

    public Device(ProfileFiles files)
    {
        var (id, copy) = (ReadId(files, IdFile), ReadId(files, IdCopy));
        Id = id ?? copy ?? Guid.NewGuid().ToString("N");
        if (id == null)
            Keep(files, IdFile, Id);
        if (copy != Id)
            Keep(files, IdCopy, Id);
        if (ReadText(files, FactsFile)?.Split(' ', 2) is not [var processors, { Length: > 0 } name] || !int.TryParse(processors, out var count))
        {
            (count, name) = (Environment.ProcessorCount, Environment.MachineName);
            Keep(files, FactsFile, $"{count} {name}");
        }
        (Processors, Name) = (count, name);
    }

    /// <summary>Of this profile: two profiles on one machine are two devices.</summary>
    public string Id { get; }

    public string Name { get; }

    public string Model { get; } = global::System.Runtime.InteropServices.RuntimeInformation.ProcessArchitecture.ToString();

    public int Processors { get; }

    /// <summary>The system's family; its version changes with every update.</summary>
    public string System { get; } = OperatingSystem.IsWindows() ? "Windows" : OperatingSystem.IsMacOS() ? "macOS" : "Linux";

    /// <summary>Largest side of a picture that every graphics card we support can draw.</summary>
    public int TextureLimit { get; } = 8192;

    private static string? ReadId(ProfileFiles files, string file) => ReadText(files, file) is { Length: 32 } id && id.All(char.IsAsciiHexDigitLower) ? id : null;

    private static string? ReadText(ProfileFiles files, string file) => files.Read(file) is { } bytes ? global::System.Text.Encoding.UTF8.GetString(bytes) : null;

    private static void Keep(ProfileFiles files, string file, string text)
    {
        try
        {
            files.Write(file, global::System.Text.Encoding.UTF8.GetBytes(text));
        }
        catch (IOException)
        {
            // On a full disk nothing else is kept either, and the next start tries again.
        }
    }
}

namespace Nuvra.Engine;

/// <summary>The files that the game keeps for one player on this machine.</summary>
public sealed class ProfileFiles
{
    public ProfileFiles(string folder)
    {
        Folder = Path.TrimEndingDirectorySeparator(Path.GetFullPath(folder));
        Directory.CreateDirectory(Folder);
    }

    /// <summary>Ending of a file that is still being written, or never was to the end.</summary>
    private const string Unfinished = ".new";

    public string Folder { get; }

    /// <summary>The file's contents; none if it is not there.</summary>
    public byte[]? Read(string name)
    {
        var path = Find(name);
        return File.Exists(path) ? File.ReadAllBytes(path) : null;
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
        File.Move(path + Unfinished, path, overwrite: true);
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

    private string Find(string name)
    {
        var path = Path.GetFullPath(Path.Combine(Folder, name));
        return path.StartsWith(Folder + Path.DirectorySeparatorChar, StringComparison.Ordinal) ? path : throw new ArgumentException($"'{name}' lies outside the profile");
    }
}

/// <summary>Facts about the machine that are the same with and without a window.</summary>
public sealed class Device
{
    private const string IdFile = "device";

    public Device(ProfileFiles files)
    {
        if (files.Read(IdFile) is not { Length: 32 } id)
            files.Write(IdFile, id = global::System.Text.Encoding.ASCII.GetBytes(Guid.NewGuid().ToString("N")));
        Id = global::System.Text.Encoding.ASCII.GetString(id);
    }

    /// <summary>Of this profile: two profiles on one machine are two devices.</summary>
    public string Id { get; }

    public string Name { get; } = Environment.MachineName;

    public string Model { get; } = global::System.Runtime.InteropServices.RuntimeInformation.ProcessArchitecture.ToString();

    public int Processors { get; } = Environment.ProcessorCount;

    /// <summary>The system's family; its version changes with every update.</summary>
    public string System { get; } = OperatingSystem.IsWindows() ? "Windows" : OperatingSystem.IsMacOS() ? "macOS" : "Linux";

    /// <summary>Largest side of a picture that every graphics card we support can draw.</summary>
    public int TextureLimit { get; } = 8192;
}

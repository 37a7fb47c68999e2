using System.Collections.Concurrent;
using System.Security.Cryptography;
using System.Text;
using Nuvra.Protocol;

namespace Nuvra.Packer;

/// <summary>The files that content is made of, by hashes of what is in them. Each is read for that at most once a run.</summary>
/// <param name="content">The folder with "builtin" and "packages".</param>
/// <param name="fonts">Where font files lie.</param>
internal sealed class ContentFiles(string content, string fonts)
{
    private const int HashLength = 32;

    /// <summary>Hidden files are not seen.</summary>
    private static readonly EnumerationOptions s_seen = new() { IgnoreInaccessible = false };

    private readonly ConcurrentDictionary<string, string> m_hashes = new();

    public string Content => content;
    public string Fonts => fonts;
    public ContentTexts Texts { get; } = new();

    /// <summary>The files of the world's zones.</summary>
    public IEnumerable<string> Zones => World("zones");

    /// <summary>The lists of all that players can own.</summary>
    public IEnumerable<string> Items => World("items");

    /// <summary>Stands for a zone with the doors in it.</summary>
    public static string HashOfZone(string path) => Hash(ZoneFile.Read(path).ToString());

    private IEnumerable<string> World(string kind) => Path.Combine(content, "world", kind) is var folder && Directory.Exists(folder) ? In(folder) : [];

    /// <summary>Files and folders in a folder, in the same order on every machine. Systems and editors keep things of their own there, such as .DS_Store.</summary>
    public static IEnumerable<string> In(string folder) =>
        Directory.GetFileSystemEntries(folder, "*", s_seen).Where(static path => !Path.GetFileName(path).StartsWith('.')).Order(StringComparer.Ordinal);

    /// <summary>A path as it is remembered, the same on every machine.</summary>
    public string Relative(string path) => Path.GetRelativePath(content, path).Replace('\\', '/');

    public string Absolute(string path) => Path.GetFullPath(Path.Combine(content, path));

    /// <summary>The hash of a file or of all that a folder holds; empty where there is nothing.</summary>
    public string HashOf(string path) => m_hashes.GetOrAdd(path, path =>
        File.Exists(path) ? Hash(File.ReadAllBytes(path))
        : Directory.Exists(path) ? Hash(string.Concat(In(path).Select(entry => Path.GetFileName(entry) + HashOf(entry))))
        : "");

    public static string Hash(string text) => Hash(Encoding.UTF8.GetBytes(text));

    public static string Hash(byte[] bytes) => Convert.ToHexStringLower(SHA256.HashData(bytes))[..HashLength];
}

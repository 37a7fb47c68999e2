using System.IO.Compression;
using System.Text;

namespace Nuvra.Engine;

/// <summary>
/// How a package lies on the disk and travels: a mark and version, then all assets with kind and name, compressed as one
/// stream. The same assets always give the same bytes.
/// </summary>
public static class PackageFile
{
    private const uint Mark = 0x4B50564E; // "NVPK"
    private const int Version = 1;
    private const int MostAssets = 100_000;

    /// <summary>Writes assets under their names, which may hold folders.</summary>
    public static byte[] Write(IEnumerable<KeyValuePair<string, Asset>> assets)
    {
        var file = new MemoryStream();
        using (var head = new BinaryWriter(file, Encoding.UTF8, leaveOpen: true))
        {
            head.Write(Mark);
            head.Write(Version);
        }
        using (var compressed = new ZLibStream(file, CompressionLevel.Optimal, leaveOpen: true))
        using (var writer = new BinaryWriter(compressed, Encoding.UTF8))
        {
            var sorted = assets.OrderBy(static entry => entry.Key, StringComparer.Ordinal).ToList();
            writer.Write(sorted.Count);
            foreach (var (name, asset) in sorted)
            {
                writer.Write((byte)AssetCodec.KindOf(asset));
                writer.Write(name);
                AssetCodec.Write(writer, asset);
            }
        }
        return file.ToArray();
    }

    /// <summary>Reads all assets; fails with an <see cref="InvalidDataException"/> where the bytes are no sound package.</summary>
    /// <param name="bytes">The whole file.</param>
    /// <param name="progress">Hears how far it is, 0 to 1.</param>
    public static List<KeyValuePair<string, Asset>> Read(byte[] bytes, Action<float>? progress = null)
    {
        if (bytes.Length < 8 || BitConverter.ToUInt32(bytes) != Mark)
            throw new InvalidDataException("This is no package");
        if (BitConverter.ToInt32(bytes, 4) != Version)
            throw new InvalidDataException($"The package is of version {BitConverter.ToInt32(bytes, 4)}, not {Version}");
        try
        {
            using var compressed = new ZLibStream(new MemoryStream(bytes, 8, bytes.Length - 8), CompressionMode.Decompress);
            using var reader = new BinaryReader(new BufferedStream(compressed, 1 << 16), Encoding.UTF8);
            var count = reader.ReadInt32();
            if (count is < 0 or > MostAssets)
                throw new InvalidDataException($"A package with {count} assets cannot be");
            var assets = new List<KeyValuePair<string, Asset>>(count);
            for (var i = 0; i < count; i++)
            {
                var kind = (AssetKind)reader.ReadByte();
                var name = reader.ReadString();
                assets.Add(new(name, AssetCodec.Read(reader, kind)));
                progress?.Invoke((i + 1f) / count);
            }
            return assets;
        }
        catch (Exception fault) when (fault is EndOfStreamException or FormatException or ArgumentException or OverflowException or IndexOutOfRangeException)
        {
            throw new InvalidDataException($"The package is damaged: {fault.Message}", fault);
        }
    }
}

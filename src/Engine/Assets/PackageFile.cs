using System.IO.Compression;
using System.Security.Cryptography;
using System.Text;

namespace Nuvra.Engine;

/// <summary>An asset as it lies in a package: compressed by itself, so that it can go into another one as it is.</summary>
/// <param name="Name">Its path inside the package.</param>
/// <param name="Length">Bytes without compression.</param>
public sealed record PackedAsset(AssetKind Kind, string Name, int Length, ArraySegment<byte> Bytes);

/// <summary>
/// How a package lies on the disk and travels: a mark, the version, a check over all that follows, the list of assets, and
/// then the assets themselves. The same assets always give the same bytes.
/// </summary>
public static class PackageFile
{
    /// <summary>
    /// Of the packed form. Raise it whenever assets are written in another way, or when importers take other results from
    /// parts of the engine that the packer's project does not list: only then is content that did not change packed anew.
    /// </summary>
    public const int Version = 7;

    private const uint Mark = 0x4B50564E; // "NVPK"
    private const int MostAssets = 100_000;
    private const int HeadLength = 8 + SHA256.HashSizeInBytes;

    /// <summary>How hard the compression tries, from 0 to 11. More would take ten times as long to save a hundredth.</summary>
    private const int Effort = 5;

    /// <summary>Bytes that go into it at once, for assets of many small parts.</summary>
    private const int WriteLength = 1 << 14;

    /// <summary>Bytes that all assets of a package may take together in memory.</summary>
    private const long LargestPackage = 1L << 30;

    /// <summary>Writes assets under their names, which may hold folders.</summary>
    public static byte[] Write(IEnumerable<KeyValuePair<string, Asset>> assets) => Join(assets.Select(static entry => Pack(entry.Key, entry.Value)));

    public static PackedAsset Pack(string name, Asset asset)
    {
        var packed = new MemoryStream();
        // Pictures are large: they go into the compression as they are, and are nowhere copied.
        var plain = new CountingStream(new BrotliStream(packed, new BrotliCompressionOptions { Quality = Effort }, leaveOpen: true));
        using (var writer = new BinaryWriter(new BufferedStream(plain, WriteLength), Encoding.UTF8))
            AssetCodec.Write(writer, asset);
        return new PackedAsset(AssetCodec.KindOf(asset), name, (int)plain.Length, packed.ToArray());
    }

    /// <summary>Makes one file of all assets.</summary>
    public static byte[] Join(IEnumerable<PackedAsset> assets)
    {
        var sorted = assets.OrderBy(static asset => asset.Name, StringComparer.Ordinal).ToList();
        var file = new MemoryStream();
        using (var writer = new BinaryWriter(file, Encoding.UTF8, leaveOpen: true))
        {
            writer.Write(Mark);
            writer.Write(Version);
            writer.Write(new byte[SHA256.HashSizeInBytes]);
            writer.Write(sorted.Count);
            foreach (var asset in sorted)
            {
                writer.Write((byte)asset.Kind);
                writer.Write(asset.Name);
                writer.Write(asset.Length);
                writer.Write(asset.Bytes.Count);
            }
            foreach (var asset in sorted)
                writer.Write(asset.Bytes);
        }
        var bytes = file.ToArray();
        SHA256.HashData(bytes.AsSpan(HeadLength), bytes.AsSpan(8));
        return bytes;
    }

    /// <summary>Takes a file apart; fails with an <see cref="InvalidDataException"/> where it is no sound package.</summary>
    public static List<PackedAsset> Split(byte[] bytes)
    {
        if (bytes.Length < HeadLength || BitConverter.ToUInt32(bytes) != Mark)
            throw new InvalidDataException("This is no package");
        if (BitConverter.ToInt32(bytes, 4) != Version)
            throw new InvalidDataException($"The package is of version {BitConverter.ToInt32(bytes, 4)}, not {Version}");
        if (!SHA256.HashData(bytes.AsSpan(HeadLength)).AsSpan().SequenceEqual(bytes.AsSpan(8, SHA256.HashSizeInBytes)))
            throw new InvalidDataException("The package is damaged");
        try
        {
            using var reader = new BinaryReader(new MemoryStream(bytes, HeadLength, bytes.Length - HeadLength), Encoding.UTF8);
            var count = reader.ReadInt32();
            if (count is < 0 or > MostAssets)
                throw new InvalidDataException($"A package with {count} assets cannot be");
            var entries = new (AssetKind Kind, string Name, int Length, int Packed)[count];
            for (var i = 0; i < count; i++)
                entries[i] = ((AssetKind)reader.ReadByte(), reader.ReadString(), reader.ReadInt32(), reader.ReadInt32());
            if (entries.Any(static entry => entry.Length < 0 || entry.Packed < 0) || entries.Sum(static entry => (long)entry.Length) > LargestPackage)
                throw new InvalidDataException("The package's assets have no sound lengths");

            var assets = new List<PackedAsset>(count);
            var place = HeadLength + (int)reader.BaseStream.Position;
            foreach (var (kind, name, length, packed) in entries)
            {
                assets.Add(new PackedAsset(kind, name, length, new ArraySegment<byte>(bytes, place, packed)));
                place += packed;
            }
            return assets;
        }
        catch (Exception fault) when (fault is EndOfStreamException or FormatException or ArgumentException)
        {
            throw new InvalidDataException($"The package's list of assets is damaged: {fault.Message}", fault);
        }
    }

    /// <summary>Reads all assets; fails with an <see cref="InvalidDataException"/> where the bytes are no sound package.</summary>
    /// <param name="bytes">The whole file.</param>
    /// <param name="progress">Hears how far it is, 0 to 1.</param>
    public static KeyValuePair<string, Asset>[] Read(byte[] bytes, Action<float>? progress = null)
    {
        var packed = Split(bytes);
        var assets = new KeyValuePair<string, Asset>[packed.Count];
        var done = 0;
        try
        {
            Parallel.For(0, assets.Length, i =>
            {
                assets[i] = new(packed[i].Name, Unpack(packed[i]));
                lock (packed)
                    progress?.Invoke(++done / (float)assets.Length);
            });
        }
        catch (AggregateException faults)
        {
            throw faults.InnerExceptions[0];
        }
        return assets;
    }

    private static Asset Unpack(PackedAsset packed)
    {
        try
        {
            using var reader = Open(packed);
            if (packed.Kind is not (AssetKind.Texture or AssetKind.Atlas))
                return AssetCodec.Read(reader, packed.Kind);
            // A package may hold hundreds of pictures, of which few are seen: each stays closed until somebody asks for its
            // pixels. With bytes of its own it does not keep the whole package in memory.
            var own = packed with { Bytes = packed.Bytes.ToArray() };
            return AssetCodec.ReadClosed(reader, packed.Kind, () => Open(own));
        }
        catch (Exception fault)
        {
            // Whatever is wrong with it, the package cannot be used.
            throw new InvalidDataException($"'{packed.Name}' in the package is damaged: {fault.Message}", fault);
        }
    }

    /// <summary>Counts the bytes on their way to another stream, and ends together with it.</summary>
    private sealed class CountingStream(Stream next) : Stream
    {
        private long m_length;

        public override bool CanRead => false;
        public override bool CanSeek => false;
        public override bool CanWrite => true;
        public override long Length => m_length;
        public override long Position { get => m_length; set => throw new NotSupportedException(); }

        public override void Write(byte[] buffer, int offset, int count) => Write(buffer.AsSpan(offset, count));

        public override void Write(ReadOnlySpan<byte> buffer)
        {
            next.Write(buffer);
            m_length += buffer.Length;
        }

        public override void Flush() { }
        public override int Read(byte[] buffer, int offset, int count) => throw new NotSupportedException();
        public override long Seek(long offset, SeekOrigin origin) => throw new NotSupportedException();
        public override void SetLength(long value) => throw new NotSupportedException();

        protected override void Dispose(bool disposing)
        {
            next.Dispose();
            base.Dispose(disposing);
        }
    }

    private static BinaryReader Open(PackedAsset packed) => new(new DecompressingStream(packed), Encoding.UTF8);

    /// <summary>The library unpacks at once whatever it gets: it would make megabytes of pixels to tell how large a picture is.</summary>
    private sealed class ChunkedStream(ArraySegment<byte> bytes) : MemoryStream(bytes.Array!, bytes.Offset, bytes.Count)
    {
        private const int Chunk = 1024;

        public override int Read(byte[] buffer, int offset, int count) => base.Read(buffer, offset, Math.Min(Chunk, count));
    }

    /// <summary>What an asset is without compression, never all of it at once: large pictures would take twice their room.</summary>
    private sealed class DecompressingStream(PackedAsset packed) : Stream
    {
        private readonly BrotliStream m_inner = new(new ChunkedStream(packed.Bytes), CompressionMode.Decompress);
        private long m_position;

        public override bool CanRead => true;
        public override bool CanSeek => false;
        public override bool CanWrite => false;
        public override long Length => packed.Length;
        public override long Position { get => m_position; set => throw new NotSupportedException(); }

        public override int Read(byte[] buffer, int offset, int count) => Read(buffer.AsSpan(offset, count));

        public override int Read(Span<byte> buffer)
        {
            var count = m_inner.Read(buffer[..(int)Math.Min(buffer.Length, Length - m_position)]);
            m_position += count;
            return count;
        }

        public override void Flush() { }
        public override long Seek(long offset, SeekOrigin origin) => throw new NotSupportedException();
        public override void SetLength(long value) => throw new NotSupportedException();
        public override void Write(byte[] buffer, int offset, int count) => throw new NotSupportedException();

        protected override void Dispose(bool disposing)
        {
            m_inner.Dispose();
            base.Dispose(disposing);
        }
    }
}

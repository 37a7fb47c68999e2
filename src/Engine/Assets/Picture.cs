using System.Runtime.InteropServices;

namespace Nuvra.Engine;

/// <summary>
/// A picture in memory: rows from the top, four bytes a pixel in the order R, G, B, A, alpha multiplied in.
/// </summary>
public sealed class Picture
{
    public Picture(int width, int height, byte[]? pixels = null)
    {
        if (width <= 0 || height <= 0)
            throw new ArgumentException($"A picture of {width} x {height} pixels cannot be");
        if (pixels != null && pixels.Length != width * height * 4)
            throw new ArgumentException($"{pixels.Length} bytes are no picture of {width} x {height} pixels");
        Width = width;
        Height = height;
        Pixels = pixels ?? new byte[width * height * 4];
    }

    public int Width { get; }
    public int Height { get; }
    public byte[] Pixels { get; }

    /// <summary>The picture and all its halves, so that it stays calm when it is drawn small.</summary>
    public Picture[] WithMipmaps()
    {
        var levels = new List<Picture> { this };
        while (levels[^1] is { } last && (last.Width > 1 || last.Height > 1))
            levels.Add(last.Halve());
        return [.. levels];
    }

    private Picture Halve()
    {
        var small = new Picture(Math.Max(1, Width / 2), Math.Max(1, Height / 2));
        // A single column lies in memory like a single row.
        var (width, height) = Width > 1 ? (Width, Height) : (Height, 1);
        for (var y = 0; y < Math.Max(1, height / 2); y++)
        {
            var upper = PairsOf(y * 2);
            var lower = PairsOf(Math.Min(y * 2 + 1, height - 1));
            var means = MemoryMarshal.Cast<byte, uint>(small.Pixels.AsSpan(y * (width / 2) * 4, width / 2 * 4));
            for (var x = 0; x < means.Length; x++)
                means[x] = Mean(upper[x], lower[x]);
        }
        return small;

        ReadOnlySpan<ulong> PairsOf(int row) => MemoryMarshal.Cast<byte, ulong>(Pixels.AsSpan(row * width * 4, width / 2 * 8));
    }

    /// <summary>The mean of two pairs of pixels. Every other part is added at once: between them is room for the sums.</summary>
    private static uint Mean(ulong upper, ulong lower)
    {
        const ulong parts = 0x00FF00FF00FF00FF;
        return Quarter((upper & parts) + (lower & parts)) | Quarter((upper >> 8 & parts) + (lower >> 8 & parts)) << 8;

        static uint Quarter(ulong sums) => (uint)(sums + (sums >> 32)) + 0x00020002 >> 2 & 0x00FF00FF;
    }
}

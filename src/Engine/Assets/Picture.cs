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
    public Picture[] WithSmallerLevels()
    {
        var levels = new List<Picture> { this };
        while (levels[^1] is { } last && (last.Width > 1 || last.Height > 1))
            levels.Add(last.Halve());
        return [.. levels];
    }

    private Picture Halve()
    {
        var small = new Picture(Math.Max(1, Width / 2), Math.Max(1, Height / 2));
        var pixels = MemoryMarshal.Cast<byte, uint>(Pixels);
        var means = MemoryMarshal.Cast<byte, uint>(small.Pixels.AsSpan());
        for (var y = 0; y < small.Height; y++)
        {
            var upper = pixels.Slice(y * 2 * Width, Width);
            var lower = pixels.Slice(Math.Min(y * 2 + 1, Height - 1) * Width, Width);
            for (var x = 0; x < small.Width; x++)
            {
                var right = Math.Min(x * 2 + 1, Width - 1);
                means[y * small.Width + x] = Mean(upper[x * 2], upper[right], lower[x * 2], lower[right]);
            }
        }
        return small;
    }

    /// <summary>Adds two parts of each pixel at once: between them is room for the sums.</summary>
    private static uint Mean(uint a, uint b, uint c, uint d)
    {
        const uint parts = 0x00FF00FF, half = 0x00020002;
        var even = (a & parts) + (b & parts) + (c & parts) + (d & parts) + half;
        var odd = (a >> 8 & parts) + (b >> 8 & parts) + (c >> 8 & parts) + (d >> 8 & parts) + half;
        return even >> 2 & parts | (odd >> 2 & parts) << 8;
    }
}

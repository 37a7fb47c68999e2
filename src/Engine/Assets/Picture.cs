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
        // Every other part of a pixel, so that sums of four have room between them.
        const uint Apart = 0x00FF00FF;
        const uint Half = 0x00020002;
        var small = new Picture(Math.Max(1, Width / 2), Math.Max(1, Height / 2));
        var from = MemoryMarshal.Cast<byte, uint>(Pixels.AsSpan());
        var to = MemoryMarshal.Cast<byte, uint>(small.Pixels.AsSpan());
        for (var y = 0; y < small.Height; y++)
        {
            var upper = from.Slice(y * 2 * Width, Width);
            var lower = from.Slice(Math.Min(y * 2 + 1, Height - 1) * Width, Width);
            for (var x = 0; x < small.Width; x++)
            {
                var (left, right) = (x * 2, Math.Min(x * 2 + 1, Width - 1));
                var (a, b, c, d) = (upper[left], upper[right], lower[left], lower[right]);
                to[y * small.Width + x] =
                    ((a & Apart) + (b & Apart) + (c & Apart) + (d & Apart) + Half) / 4 & Apart
                    | (((a >> 8 & Apart) + (b >> 8 & Apart) + (c >> 8 & Apart) + (d >> 8 & Apart) + Half) / 4 & Apart) << 8;
            }
        }
        return small;
    }
}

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
        for (var y = 0; y < small.Height; y++)
            for (var x = 0; x < small.Width; x++)
            {
                var (left, top) = (x * 2, y * 2);
                var (right, bottom) = (Math.Min(left + 1, Width - 1), Math.Min(top + 1, Height - 1));
                for (var part = 0; part < 4; part++)
                    small.Pixels[(y * small.Width + x) * 4 + part] = (byte)((
                        Pixels[(top * Width + left) * 4 + part] + Pixels[(top * Width + right) * 4 + part]
                        + Pixels[(bottom * Width + left) * 4 + part] + Pixels[(bottom * Width + right) * 4 + part] + 2) / 4);
            }
        return small;
    }
}

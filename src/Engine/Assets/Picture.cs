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

    public Picture Copy() => new(Width, Height, (byte[])Pixels.Clone());
}

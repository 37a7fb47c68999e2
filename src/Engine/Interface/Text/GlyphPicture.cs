using System.Numerics;

namespace Nuvra.Engine;

/// <summary>How much of each pixel a letter covers, rows from the top.</summary>
/// <param name="Left">From the pen to the picture's left edge.</param>
/// <param name="Top">From the base line down to the picture's top edge: negative for what stands above the line.</param>
internal sealed record GlyphPicture(byte[] Pixels, int Width, int Height, int Left, int Top)
{
    /// <summary>Makes a shape thicker by the same width all round, with round corners.</summary>
    /// <param name="radius">In pixels; the shape keeps that much room to the picture's edges.</param>
    public static byte[] Grow(byte[] pixels, int width, int height, float radius)
    {
        // A pixel that the shape covers by c, d pixels away, covers c + radius - d of the new one: exact along straight
        // edges, and smooth round corners. Rows are padded so that whole vectors can be read past their ends.
        var reach = (int)MathF.Ceiling(radius);
        var lanes = Vector<float>.Count;
        var stride = width + 2 * reach + lanes;
        var shape = new float[stride * height];
        Array.Fill(shape, float.NegativeInfinity);
        for (var y = 0; y < height; y++)
            for (var x = 0; x < width; x++)
                if (pixels[y * width + x] != 0)
                    shape[y * stride + reach + x] = pixels[y * width + x] / 255f;

        var grown = new byte[pixels.Length];
        var row = new float[width + lanes];
        for (var y = 0; y < height; y++)
        {
            Array.Clear(row);
            for (var dy = Math.Max(-reach, -y); dy <= Math.Min(reach, height - 1 - y); dy++)
                for (var dx = -reach; dx <= reach; dx++)
                {
                    var rest = radius - MathF.Sqrt(dx * dx + dy * dy);
                    // Well within the radius a few places are enough to find the shape: it is thicker than the gaps.
                    if (rest <= -1 || rest > 2 && (dx % 3 != 0 || dy % 3 != 0))
                        continue;
                    var from = (y + dy) * stride + reach + dx;
                    var more = new Vector<float>(rest);
                    for (var x = 0; x < width; x += lanes)
                        Vector.Max(new Vector<float>(row, x), new Vector<float>(shape, from + x) + more).CopyTo(row, x);
                }
            for (var x = 0; x < width; x++)
                grown[y * width + x] = (byte)(Math.Min(row[x], 1) * 255 + 0.5f);
        }
        return grown;
    }
}

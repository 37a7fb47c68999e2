using SkiaSharp;
using Svg.Skia;

namespace Nuvra.Packer;

/// <summary>The program's own picture: in its file, on its window and in the task bar.</summary>
internal static class ProgramIcon
{
    private const int WindowSize = 64;
    private const int HeadLength = 6;
    private const int EntryLength = 16;

    /// <summary>In which systems show it.</summary>
    private static readonly int[] s_sizes = [16, 24, 32, 48, 64, 128, 256];

    /// <summary>Writes "icon.ico" for the program's file, and "icon.bmp", which the window library looks for.</summary>
    /// <param name="drawing">A square SVG.</param>
    /// <param name="folder">Where they go; files that would stay the same are not touched.</param>
    public static void Write(string drawing, string folder)
    {
        using var svg = new SKSvg();
        if (svg.Load(drawing) is not { } picture)
            throw new InvalidDataException($"{drawing} cannot be drawn");
        Directory.CreateDirectory(folder);
        Write(Path.Combine(folder, "icon.ico"), writer => WriteSizes(writer, [.. s_sizes.Select(size => Draw(picture, size, static bitmap => bitmap.Encode(SKEncodedImageFormat.Png, 100).ToArray()))]));
        Write(Path.Combine(folder, "icon.bmp"), writer => WriteBitmap(writer, Draw(picture, WindowSize, static bitmap => bitmap.Bytes)));
    }

    private static byte[] Draw(SKPicture picture, int size, Func<SKBitmap, byte[]> encode)
    {
        using var bitmap = new SKBitmap(size, size, SKColorType.Bgra8888, SKAlphaType.Unpremul);
        using var canvas = new SKCanvas(bitmap);
        canvas.Clear(SKColors.Transparent);
        canvas.Scale(size / picture.CullRect.Width);
        canvas.DrawPicture(picture);
        canvas.Flush();
        return encode(bitmap);
    }

    private static void WriteSizes(BinaryWriter writer, byte[][] pictures)
    {
        writer.Write([0, 0, 1, 0, (byte)pictures.Length, 0]);
        var place = HeadLength + EntryLength * pictures.Length;
        for (var i = 0; i < pictures.Length; i++)
        {
            // 256 is written as 0.
            writer.Write([(byte)s_sizes[i], (byte)s_sizes[i], 0, 0, 1, 0, 32, 0]);
            writer.Write(pictures[i].Length);
            writer.Write(place);
            place += pictures[i].Length;
        }
        foreach (var picture in pictures)
            writer.Write(picture);
    }

    /// <param name="writer">Takes it.</param>
    /// <param name="pixels">Blue, green, red and opacity, the upper row first.</param>
    private static void WriteBitmap(BinaryWriter writer, byte[] pixels)
    {
        const int Head = 14 + 40;
        writer.Write("BM"u8);
        foreach (var number in (ReadOnlySpan<int>)[Head + pixels.Length, 0, Head, 40, WindowSize, -WindowSize, 1 | 32 << 16, 0, pixels.Length, 0, 0, 0, 0])
            writer.Write(number);
        writer.Write(pixels);
    }

    private static void Write(string file, Action<BinaryWriter> write)
    {
        var bytes = new MemoryStream();
        using (var writer = new BinaryWriter(bytes, System.Text.Encoding.UTF8, leaveOpen: true))
            write(writer);
        if (!File.Exists(file) || !File.ReadAllBytes(file).AsSpan().SequenceEqual(bytes.ToArray()))
            File.WriteAllBytes(file, bytes.ToArray());
    }
}

using System.Buffers.Binary;
using System.Runtime.InteropServices;
using StbImageSharp;
using StbImageWriteSharp;
using ColorComponents = StbImageSharp.ColorComponents;

namespace Nuvra.Engine;

/// <summary>
/// The decoder believes what a file says of its parts: it would wait for ever for an end that it has passed, or go back to
/// the same part again and again.
/// </summary>
internal sealed class ForwardOnlyStream(byte[] file) : MemoryStream(file, writable: false)
{
    public override long Seek(long offset, SeekOrigin loc) =>
        loc == SeekOrigin.Begin || offset >= 0 && offset <= Length - Position ? base.Seek(offset, loc) : throw new EndOfStreamException();
}

/// <summary>Reads and writes picture files.</summary>
public static class PictureFile
{
    /// <summary>Pixels along a side; what a graphics card surely takes.</summary>
    private const int Largest = 8192;

    /// <summary>A JPG may come in passes, of which programs write about ten. Each takes as long as a whole picture.</summary>
    private const int MostPasses = 100;

    /// <summary>Reads a PNG or JPG file, which may come from anywhere; null when it is none, damaged or too large.</summary>
    /// <param name="file">Its bytes.</param>
    /// <param name="largest">The most pixels along a side.</param>
    public static Picture? Read(byte[] file, int largest = Largest)
    {
        try
        {
            if (file is [0xFF, 0xD8, ..] && file.AsSpan().Count<byte>([0xFF, 0xDA]) > MostPasses)
                return null;
            if (file is [0x89, ..] && !HasItsParts(file))
                return null;
            // The size first: a small file can claim a picture that fills the memory.
            using var stream = new ForwardOnlyStream(file);
            if (ImageInfo.FromStream(stream) is not { Width: > 0, Height: > 0 } size || Math.Max(size.Width, size.Height) > largest)
                return null;
            stream.Position = 0;
            var image = ImageResult.FromStream(stream, ColorComponents.RedGreenBlueAlpha);
            var pixels = image.Data;
            for (var i = 0; i < pixels.Length; i += 4)
                for (var part = 0; part < 3; part++)
                    pixels[i + part] = (byte)((pixels[i + part] * pixels[i + 3] + 127) / 255);
            return new Picture(image.Width, image.Height, pixels);
        }
        catch (Exception fault) when (fault is InvalidOperationException or ArgumentException or IndexOutOfRangeException or EndOfStreamException or ExternalException or OverflowException or NullReferenceException)
        {
            // The decoder knows no better way to say that a file is damaged.
            return null;
        }
    }

    /// <summary>The decoder makes room for whatever length a part of a PNG claims: gigabytes, for a file of a hundred bytes.</summary>
    private static bool HasItsParts(byte[] file)
    {
        const int head = 8, frame = 12;
        for (var place = head; place <= file.Length - frame;)
        {
            var length = BinaryPrimitives.ReadUInt32BigEndian(file.AsSpan(place));
            if (length > file.Length - place - frame)
                return false;
            // What follows the end belongs to nobody.
            if (file.AsSpan(place + 4, 4).SequenceEqual("IEND"u8))
                break;
            place += (int)length + frame;
        }
        return true;
    }

    /// <param name="quality">1 to 100.</param>
    public static byte[] WriteJpg(Picture picture, int quality)
    {
        using var stream = new MemoryStream();
        new ImageWriter().WriteJpg(picture.Pixels, picture.Width, picture.Height, StbImageWriteSharp.ColorComponents.RedGreenBlueAlpha, stream, Math.Clamp(quality, 1, 100));
        return stream.ToArray();
    }

    public static byte[] WritePng(Picture picture)
    {
        var pixels = (byte[])picture.Pixels.Clone();
        for (var i = 0; i < pixels.Length; i += 4)
            if (pixels[i + 3] is > 0 and < 255 and var alpha)
                for (var part = 0; part < 3; part++)
                    pixels[i + part] = (byte)Math.Min(255, (pixels[i + part] * 255 + alpha / 2) / alpha);
        using var stream = new MemoryStream();
        new ImageWriter().WritePng(pixels, picture.Width, picture.Height, StbImageWriteSharp.ColorComponents.RedGreenBlueAlpha, stream);
        return stream.ToArray();
    }
}

using System.Numerics;
using System.Runtime.InteropServices;
using System.Security.Cryptography;
using Nuvra.Engine;

namespace Nuvra.Packer;

/// <summary>Puts many pictures on one texture, in rows from high to low.</summary>
internal static class AtlasSheet
{
    /// <summary>Pixels round each picture that go on like its edge, so that it keeps that edge when it is drawn small or stretched.</summary>
    private const int Rim = 2;

    private const int LargestSide = 4096;

    /// <param name="drawings">The pictures with what is known of them; X and Y are found here.</param>
    public static Atlas Lay(IReadOnlyList<(Sprite Sprite, Picture Picture)> drawings)
    {
        // States of a piece often look the same: they share one place.
        var looks = drawings.GroupBy(static drawing => (drawing.Picture.Width, Convert.ToHexString(SHA256.HashData(drawing.Picture.Pixels))))
            .OrderByDescending(static look => look.First().Picture.Height).ThenByDescending(static look => look.Key.Width).ToList();
        var pictures = looks.ConvertAll(static look => look.First().Picture);
        var width = (int)BitOperations.RoundUpToPowerOf2((uint)Math.Sqrt(pictures.Sum(static picture => (double)(picture.Width + 2 * Rim) * (picture.Height + 2 * Rim))));
        width = Math.Clamp(width, pictures.Max(static picture => picture.Width) + 2 * Rim, LargestSide);
        var places = Place(pictures, width, out var height);
        if (height > LargestSide)
            throw new InvalidDataException($"The pictures do not fit on a texture of {LargestSide} × {LargestSide}");

        var sheet = new Picture(width, height);
        var sprites = new Dictionary<string, Sprite>();
        foreach (var (look, picture, (x, y)) in looks.Zip(pictures, places))
        {
            Copy(picture, sheet, x, y);
            foreach (var (sprite, _) in look)
                sprites[sprite.Name] = sprite with { X = x, Y = y, Width = picture.Width, Height = picture.Height };
        }
        return new Atlas(new Texture(sheet.WithMipmaps()), [.. drawings.Select(drawing => sprites[drawing.Sprite.Name])]);
    }

    private static List<(int X, int Y)> Place(List<Picture> pictures, int width, out int height)
    {
        var places = new List<(int X, int Y)>();
        var (x, y, rowHeight) = (0, 0, 0);
        foreach (var picture in pictures)
        {
            if (x + picture.Width + 2 * Rim > width)
                (x, y, rowHeight) = (0, y + rowHeight, 0);
            places.Add((x + Rim, y + Rim));
            x += picture.Width + 2 * Rim;
            rowHeight = Math.Max(rowHeight, picture.Height + 2 * Rim);
        }
        height = y + rowHeight;
        return places;
    }

    private static void Copy(Picture picture, Picture sheet, int left, int top)
    {
        var from = MemoryMarshal.Cast<byte, uint>(picture.Pixels.AsSpan());
        var to = MemoryMarshal.Cast<byte, uint>(sheet.Pixels.AsSpan());
        for (var y = -Rim; y < picture.Height + Rim; y++)
        {
            var source = from.Slice(Math.Clamp(y, 0, picture.Height - 1) * picture.Width, picture.Width);
            var target = to.Slice((top + y) * sheet.Width + left - Rim, picture.Width + 2 * Rim);
            target[..Rim].Fill(source[0]);
            source.CopyTo(target[Rim..]);
            target[^Rim..].Fill(source[^1]);
        }
    }
}

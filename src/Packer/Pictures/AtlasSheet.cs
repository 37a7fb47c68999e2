using System.Numerics;
using System.Security.Cryptography;
using Nuvra.Engine;

namespace Nuvra.Packer;

/// <summary>Puts many pictures on one texture, in rows from high to low.</summary>
internal static class AtlasSheet
{
    /// <summary>Pixels between pictures, so that none shows in its neighbour when the texture is drawn small.</summary>
    private const int Gap = 4;

    private const int LargestSide = 4096;

    /// <param name="drawings">The pictures with what is known of them; X and Y are found here.</param>
    public static Atlas Lay(IReadOnlyList<(Sprite Sprite, Picture Picture)> drawings)
    {
        // States of a piece often look the same: they share one place.
        var pictures = drawings.DistinctBy(static drawing => Convert.ToBase64String(SHA256.HashData(drawing.Picture.Pixels)) + drawing.Picture.Width)
            .Select(static drawing => drawing.Picture).OrderByDescending(static picture => picture.Height).ThenByDescending(static picture => picture.Width).ToList();
        var width = (int)BitOperations.RoundUpToPowerOf2((uint)Math.Sqrt(pictures.Sum(static picture => (double)(picture.Width + Gap) * (picture.Height + Gap))));
        width = Math.Clamp(width, pictures.Max(static picture => picture.Width) + 2 * Gap, LargestSide);
        var places = Place(pictures, width, out var height);
        if (height > LargestSide)
            throw new InvalidDataException($"The pictures do not fit on a texture of {LargestSide} × {LargestSide}");
        var sheet = new Picture(width, height);
        foreach (var (picture, place) in places)
            for (var row = 0; row < picture.Height; row++)
                picture.Pixels.AsSpan(row * picture.Width * 4, picture.Width * 4).CopyTo(sheet.Pixels.AsSpan(((place.Y + row) * width + place.X) * 4));
        return new Atlas(new Texture(PictureImporter.WithSmallerLevels(sheet)), [.. drawings.Select(drawing =>
        {
            var place = places.First(place => place.Key.Width == drawing.Picture.Width && place.Key.Pixels.AsSpan().SequenceEqual(drawing.Picture.Pixels)).Value;
            return drawing.Sprite with { X = place.X, Y = place.Y, Width = drawing.Picture.Width, Height = drawing.Picture.Height };
        })]);
    }

    private static Dictionary<Picture, (int X, int Y)> Place(List<Picture> pictures, int width, out int height)
    {
        var places = new Dictionary<Picture, (int X, int Y)>();
        var (x, y, rowHeight) = (Gap, Gap, 0);
        foreach (var picture in pictures)
        {
            if (x + picture.Width + Gap > width)
                (x, y, rowHeight) = (Gap, y + rowHeight + Gap, 0);
            places[picture] = (x, y);
            x += picture.Width + Gap;
            rowHeight = Math.Max(rowHeight, picture.Height);
        }
        height = y + rowHeight + Gap;
        return places;
    }
}

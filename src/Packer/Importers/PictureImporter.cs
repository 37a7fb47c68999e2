using Nuvra.Engine;

namespace Nuvra.Packer;

/// <summary>Draws a picture that is described in SVG.</summary>
internal sealed class PictureImporter : IImporter
{
    public IReadOnlyList<string> Endings => [".svg"];

    public void Import(SourceFile file, IPackageBuilder package)
    {
        if (Read(file.Path, package) is { } drawing)
            package.Add(file.AssetName, new Texture(WithSmallerLevels(drawing.Draw())));
    }

    /// <summary>Gives none where something is wrong with the file; that is reported then.</summary>
    internal static Drawing? Read(string path, IPackageBuilder package, double time = 0) =>
        ContentText.Parse(path, ContentText.Read(path, package), package) is { } root && new SharedParts(package, time).FillIn(root, path) ? Drawing.Read(root, path, package) : null;

    /// <summary>All pictures of a drawing by their names: with frames="10" there are ten, "name_01" to "name_10".</summary>
    internal static IEnumerable<(string Name, Drawing Drawing)> ReadFrames(string path, IPackageBuilder package)
    {
        var name = Path.GetFileNameWithoutExtension(path);
        var count = (int?)ContentText.Parse(path, ContentText.Read(path, package), package)?.Attribute("frames") ?? 1;
        for (var i = 0; i < count; i++)
            if (Read(path, package, (double)i / count) is { } drawing)
                yield return (count == 1 ? name : $"{name}_{i + 1:00}", drawing);
    }

    /// <summary>The picture and all its halves, so that it stays calm when it is drawn small.</summary>
    internal static Picture[] WithSmallerLevels(Picture picture)
    {
        var levels = new List<Picture> { picture };
        while (levels[^1] is { } last && (last.Width > 1 || last.Height > 1))
            levels.Add(Halve(last));
        return [.. levels];
    }

    private static Picture Halve(Picture large)
    {
        var small = new Picture(Math.Max(1, large.Width / 2), Math.Max(1, large.Height / 2));
        for (var y = 0; y < small.Height; y++)
            for (var x = 0; x < small.Width; x++)
            {
                var (left, top) = (x * 2, y * 2);
                var (right, bottom) = (Math.Min(left + 1, large.Width - 1), Math.Min(top + 1, large.Height - 1));
                for (var part = 0; part < 4; part++)
                    small.Pixels[(y * small.Width + x) * 4 + part] = (byte)((
                        large.Pixels[(top * large.Width + left) * 4 + part] + large.Pixels[(top * large.Width + right) * 4 + part]
                        + large.Pixels[(bottom * large.Width + left) * 4 + part] + large.Pixels[(bottom * large.Width + right) * 4 + part] + 2) / 4);
            }
        return small;
    }
}

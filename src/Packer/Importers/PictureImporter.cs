using Nuvra.Engine;

namespace Nuvra.Packer;

/// <summary>Draws a picture that is described in SVG.</summary>
internal sealed class PictureImporter : IImporter
{
    public IReadOnlyList<string> Endings => [".svg"];

    public void Import(SourceFile file, IPackageBuilder package)
    {
        if (Read(file.Path, package) is { } drawing)
            package.Add(file.AssetName, new Texture(drawing.Draw().WithMipmaps()));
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
}

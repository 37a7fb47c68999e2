using System.Globalization;
using System.Xml.Linq;
using Nuvra.Engine;

namespace Nuvra.Packer;

/// <summary>
/// A folder "icons.atlas" of drawings becomes one atlas, with a sprite for each file. Its "pieces.xml", if there is one,
/// adds pieces from the recipes that all atlases share:
/// &lt;piece name="button" recipe="body" colors="green blue" width="108" height="120" radius="50" corner="54 60" margin="32"/&gt;
/// gives "button-green" and "button-blue", and with the recipe "body-hover" also "button-green-hover" and so on. The
/// corner is what keeps its size when the piece is stretched; everything else is for the recipe. With color="green" the
/// piece keeps its plain name.
/// </summary>
internal sealed class AtlasImporter : IImporter
{
    private const string PieceList = "pieces.xml";

    /// <summary>What a button puts behind the name of its picture.</summary>
    private static readonly string[] s_states = ["", "-hover", "-pressed", "-disabled"];

    public IReadOnlyList<string> Endings => [".atlas"];

    public void Import(SourceFile file, IPackageBuilder package)
    {
        var drawings = new List<(Sprite, Picture)>();
        foreach (var path in Directory.GetFiles(file.Path, "*.svg").Order(StringComparer.Ordinal))
        {
            var text = ContentText.Read(path, package);
            if (ContentText.Parse(path, text, package) != null)
                drawings.Add((new Sprite(Path.GetFileNameWithoutExtension(path), 0, 0, 0, 0), PictureImporter.Draw(text)));
        }
        var list = Path.Combine(file.Path, PieceList);
        if (File.Exists(list) && ContentText.Parse(list, ContentText.Read(list, package), package) is { } root)
        {
            var palette = new Palette(XDocument.Parse(ContentText.Read(package.FindShared(Palette.File), package)).Root!);
            foreach (var piece in root.Elements())
                try
                {
                    if ((string?)piece.Attribute("colors") is { } colors)
                        foreach (var color in colors.Split(' '))
                            drawings.AddRange(Draw(piece, "-" + color, color, palette, package));
                    else
                        drawings.AddRange(Draw(piece, "", (string?)piece.Attribute("color") ?? "white", palette, package));
                }
                catch (FormatException fault)
                {
                    var (line, column) = piece.Place();
                    package.Fault(list, line, column, fault.Message);
                }
        }
        if (drawings.Count > 0)
            package.Add(file.AssetName, AtlasSheet.Lay(drawings));
    }

    private static IEnumerable<(Sprite, Picture)> Draw(XElement piece, string ending, string color, Palette palette, IPackageBuilder package)
    {
        string Read(string name) => (string?)piece.Attribute(name) ?? throw new FormatException($"The piece has no {name}");
        var margin = (int?)piece.Attribute("margin") ?? 0;
        var corner = ValueText.Split((string?)piece.Attribute("corner") ?? "").Select(static number => int.Parse(number, CultureInfo.InvariantCulture) is var length and > 0 ? length : 0).ToArray();
        var (across, up) = corner.Length == 0 ? (0, 0) : (corner[0] + margin, corner[^1] + margin);
        var name = Read("name") + ending;
        var (width, height) = (int.Parse(Read("width"), CultureInfo.InvariantCulture), int.Parse(Read("height"), CultureInfo.InvariantCulture));
        var found = false;
        foreach (var state in s_states)
        {
            var recipe = package.FindShared($"recipes/{Read("recipe")}{state}.svg");
            if (!File.Exists(recipe))
                continue;
            found = true;
            var values = new Dictionary<string, string>(palette.Colors);
            foreach (var (key, value) in palette.Ramp(state == "-disabled" ? "grey" : color))
                values[key] = value;
            foreach (var attribute in piece.Attributes())
                values[attribute.Name.LocalName] = attribute.Value;

            var drawing = XDocument.Parse(Recipe.Fill(ContentText.Read(recipe, package), values)).Root!;
            drawing.SetAttributeValue("width", width + 2 * margin);
            drawing.SetAttributeValue("height", height + 2 * margin);
            drawing.SetAttributeValue("viewBox", $"{-margin} {-margin} {width + 2 * margin} {height + 2 * margin}");
            yield return (new Sprite(name + state, 0, 0, 0, 0, across, up, across, up, margin), PictureImporter.Draw(drawing.ToString()));
        }
        if (!found)
            throw new FormatException($"There is no recipe '{Read("recipe")}'");
    }
}

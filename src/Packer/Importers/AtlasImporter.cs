using System.Globalization;
using System.Xml.Linq;
using Nuvra.Engine;

namespace Nuvra.Packer;

/// <summary>
/// A folder "icons.atlas" of drawings becomes one atlas, with a sprite for each file, or several where one moves. Its "pieces.xml", if there is one,
/// adds pieces from the recipes that all atlases share:
/// &lt;piece name="button" recipe="body" colors="green blue" width="108" height="120" radius="50" corner="54 60" margin="32"/&gt;
/// gives "button-green" and "button-blue", and for the states in the recipe also "button-green-hover" and so on. The corner
/// is what keeps its size when the piece is stretched; everything else is for the recipe. With color="green" the piece
/// keeps its plain name.
/// </summary>
internal sealed class AtlasImporter : IImporter
{
    private const string PieceList = "pieces.xml";

    public IReadOnlyList<string> Endings => [".atlas"];

    public void Import(SourceFile file, IPackageBuilder package)
    {
        var sprites = new List<(Sprite Sprite, Drawing Drawing)>();
        foreach (var path in ContentFiles.In(file.Path).Where(static path => path.EndsWith(".svg", StringComparison.Ordinal)))
            sprites.AddRange(PictureImporter.ReadFrames(path, package).Select(static frame => (new Sprite(frame.Name, 0, 0, 0, 0), frame.Drawing)));
        var list = Path.Combine(file.Path, PieceList);
        if (File.Exists(list) && ContentText.Parse(list, ContentText.Read(list, package), package) is { } root)
        {
            var recipes = new RecipeBook(package);
            foreach (var piece in root.Elements())
                try
                {
                    if ((string?)piece.Attribute("colors") is { } colors)
                        foreach (var color in colors.Split(' '))
                            sprites.AddRange(Build(piece, "-" + color, color, recipes, package));
                    else
                        sprites.AddRange(Build(piece, "", (string?)piece.Attribute("color") ?? "white", recipes, package));
                }
                catch (FormatException fault)
                {
                    var (line, column) = piece.Place();
                    package.Fault(list, line, column, fault.Message);
                }
        }
        if (sprites.CountBy(static entry => entry.Sprite.Name).FirstOrDefault(static entry => entry.Value > 1).Key is { } twice)
            package.Fault(file.Path, 1, 1, $"The atlas has two pictures called '{twice}'");
        else if (sprites.Count > 0)
            // Into an array: whoever wants them one by one waits while others draw, and when all wait, nobody does.
            package.Add(file.AssetName, AtlasSheet.Lay(sprites.AsParallel().AsOrdered().Select(static entry => (entry.Sprite, entry.Drawing.Draw())).ToArray()));
    }

    private static IEnumerable<(Sprite, Drawing)> Build(XElement piece, string ending, string color, RecipeBook recipes, IPackageBuilder package)
    {
        string Read(string name) => (string?)piece.Attribute(name) ?? throw new FormatException($"The piece has no {name}");
        var margin = (int?)piece.Attribute("margin") ?? 0;
        var corner = ValueText.Split((string?)piece.Attribute("corner") ?? "").Select(static number => int.Parse(number, CultureInfo.InvariantCulture) is var length and > 0 ? length : 0).ToArray();
        var (across, up) = corner.Length == 0 ? (0, 0) : (corner[0] + margin, corner[^1] + margin);
        var name = Read("name") + ending;
        var (width, height) = (int.Parse(Read("width"), CultureInfo.InvariantCulture), int.Parse(Read("height"), CultureInfo.InvariantCulture));
        foreach (var state in recipes.StatesOf(piece))
        {
            var root = recipes.Draw(piece, color, state, out var recipe);
            root.SetAttributeValue("width", width + 2 * margin);
            root.SetAttributeValue("height", height + 2 * margin);
            root.SetAttributeValue("viewBox", string.Create(CultureInfo.InvariantCulture, $"{-margin} {-margin} {width + 2 * margin} {height + 2 * margin}"));
            if (Drawing.Read(root, recipe, package) is { } drawing)
                yield return (new Sprite(state == RecipeBook.Plain ? name : $"{name}-{state}", 0, 0, 0, 0, across, up, across, up, margin), drawing);
        }
    }
}

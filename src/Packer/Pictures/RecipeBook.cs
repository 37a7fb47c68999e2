using System.Xml.Linq;
using Nuvra.Engine;

namespace Nuvra.Packer;

/// <summary>
/// The drawings in "recipes", by which all pieces of the interface are made. A recipe can say in which states its pieces
/// are drawn, and what is different in each: &lt;states lip="12"&gt;&lt;hover shine="0.25"/&gt;&lt;pressed lip="3"/&gt;&lt;/states&gt;. A hole
/// takes its value from the state, or else from the piece, from &lt;states&gt;, from the palette.
/// </summary>
internal sealed class RecipeBook(IPackageBuilder package)
{
    /// <summary>The state that needs no name.</summary>
    public const string Plain = "";

    private Palette? m_palette;

    private Palette Palette => m_palette ??= new(Xml.Parse(ContentText.Read(package.FindShared(Palette.File), package)).Root!);

    /// <summary>All states in which a piece can be drawn, the plain one first.</summary>
    /// <exception cref="FormatException">It has no recipe.</exception>
    public IEnumerable<string> StatesOf(XElement piece) =>
        [Plain, .. FindStates(Open(piece, out _, out _))?.Elements().Select(static state => state.Name.LocalName) ?? []];

    /// <summary>Draws a piece by its recipe.</summary>
    /// <param name="color">A ramp of the palette.</param>
    /// <param name="file">Where the recipe stands, for faults.</param>
    /// <exception cref="FormatException">There is no such recipe, state or colour, or a hole cannot be filled.</exception>
    public XElement Draw(XElement piece, string color, string state, out string file)
    {
        var states = FindStates(Open(piece, out file, out var text));
        var special = states?.Elements().FirstOrDefault(element => element.Name.LocalName == state);
        if (special == null && state != Plain)
            throw new FormatException($"The recipe '{(string?)piece.Attribute("recipe")}' has no state '{state}'");

        var values = new Dictionary<string, string>(Palette.Colors);
        foreach (var (name, value) in Palette.Ramp((string?)special?.Attribute("color") ?? color))
            values[name] = value;
        foreach (var attribute in piece.Attributes())
            values[attribute.Name.LocalName] = attribute.Value;
        foreach (var attribute in (states?.Attributes() ?? []).Where(attribute => piece.Attribute(attribute.Name) == null).Concat(special?.Attributes() ?? []))
            values[attribute.Name.LocalName] = Recipe.Fill(attribute.Value, values);

        var drawing = Xml.Parse(Recipe.Fill(text, values)).Root!;
        FindStates(drawing)?.Remove();
        return drawing;
    }

    private XElement Open(XElement piece, out string file, out string text)
    {
        var name = (string?)piece.Attribute("recipe") ?? throw new FormatException("The piece has no recipe");
        file = package.FindShared($"recipes/{name}.svg");
        if (!File.Exists(file))
            throw new FormatException($"There is no recipe '{name}'");
        text = ContentText.Read(file, package);
        return ContentText.Parse(file, text, package) ?? throw new FormatException($"The recipe '{name}' cannot be read");
    }

    private static XElement? FindStates(XElement recipe) => recipe.Elements().FirstOrDefault(static element => element.Name.LocalName == "states");
}

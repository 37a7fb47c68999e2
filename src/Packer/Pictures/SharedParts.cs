using System.Globalization;
using System.Xml.Linq;
using Nuvra.Engine;

namespace Nuvra.Packer;

/// <summary>
/// Elements of our own, with which any picture can be made from what all pictures share:
/// &lt;piece recipe="body" color="green" x="40" y="20" width="300" height="120" radius="50"/&gt; is drawn by a recipe, with
/// state="hover" in that state; &lt;icon name="star" x="20" y="20" size="80"/&gt; is an icon of the built-in atlas,
/// with file="cones.atlas/001.svg" another drawing, seen from the place of this one;
/// &lt;sticker&gt; gives the drawing in it a white rim. In a drawing that moves, "{0|12|0}" stands for a number on its way.
/// </summary>
/// <param name="package">Where the parts are found.</param>
/// <param name="time">The moment to draw, from 0 to 1, where the movement begins anew.</param>
internal sealed class SharedParts(IPackageBuilder package, double time = 0)
{
    private const string Icons = "builtin/icons.atlas";

    /// <summary>Of a sticker, on an icon's grid of 100.</summary>
    private const double Rim = 7;
    private const double Shade = 10.5;

    private readonly RecipeBook m_recipes = new(package);
    private int m_count;

    /// <summary>Puts plain SVG in the place of our own elements; false after a report of what is wrong.</summary>
    /// <param name="path">The file that the drawing comes from.</param>
    public bool FillIn(XElement root, string path)
    {
        var isSound = true;
        foreach (var attribute in root.DescendantsAndSelf().Attributes().Where(static attribute => attribute.Value.Contains('|')))
            attribute.Value = Movement.At(time, attribute.Value);
        // From the inside out: a sticker is made of what stands in it by then.
        foreach (var element in root.Descendants().Reverse().ToList())
            try
            {
                if (element.Name.LocalName is "piece" or "icon" or "sticker")
                    element.ReplaceWith(element.Name.LocalName switch { "piece" => DrawPiece(element), "icon" => DrawIcon(element, path), _ => DrawSticker(element) });
            }
            catch (FormatException fault)
            {
                isSound = false;
                var (line, column) = element.Place();
                package.Fault(path, line, column, fault.Message);
            }
        return isSound;
    }

    private XElement DrawPiece(XElement piece)
    {
        var drawing = m_recipes.Draw(piece, (string?)piece.Attribute("color") ?? "white", (string?)piece.Attribute("state") ?? RecipeBook.Plain, out _);
        return Place(drawing, Number(piece, "x", 0), Number(piece, "y", 0), 1);
    }

    private XElement DrawIcon(XElement icon, string path)
    {
        var name = (string?)icon.Attribute("file") ?? (string?)icon.Attribute("name");
        var file = package.FindShared(icon.Attribute("file") != null ? Path.Combine(Path.GetDirectoryName(path)!, name!) : $"{Icons}/{name}.svg");
        if (!File.Exists(file) || ContentText.Parse(file, ContentText.Read(file, package), package) is not { } root)
            throw new FormatException($"There is no icon '{name}'");
        FillIn(root, file);
        var box = ValueText.Split((string?)root.Attribute("viewBox") ?? "0 0 100 100").Select(static number => double.Parse(number, CultureInfo.InvariantCulture)).ToArray();
        var scale = Number(icon, "size", 100) / box[2];
        return Place(root, Number(icon, "x", 0) - box[0] * scale, Number(icon, "y", 0) - box[1] * scale, scale);
    }

    private static XElement DrawSticker(XElement sticker)
    {
        XElement Group(params object[] content) => new(sticker.Name.Namespace + "g", content);
        return Group(
            Group(new XAttribute("opacity", 0.22), new XAttribute("transform", "translate(0 2)"), Widen(sticker, "#2B2358", Shade)),
            Widen(sticker, "#FFF", Rim),
            Group(sticker.Attributes(), sticker.Nodes()));
    }

    /// <summary>The same shapes in one colour, and larger all round.</summary>
    private static XElement Widen(XElement drawing, string color, double more)
    {
        var copy = new XElement(drawing) { Name = drawing.Name.Namespace + "g" };
        foreach (var name in (string[])["fill", "stroke", "stroke-width"])
            copy.SetAttributeValue(name, Inherited(drawing, name));
        foreach (var shape in copy.Descendants().Where(static element => !element.HasElements).ToList())
        {
            var width = Inherited(shape, "stroke") is null or "none" ? 0 : double.Parse(Inherited(shape, "stroke-width") ?? "1", CultureInfo.InvariantCulture);
            if (Inherited(shape, "fill") != "none")
                shape.SetAttributeValue("fill", color);
            shape.SetAttributeValue("stroke-width", width + 2 * more);
        }
        foreach (var element in copy.DescendantsAndSelf())
        {
            element.SetAttributeValue("opacity", null);
            element.SetAttributeValue("stroke", color);
            element.SetAttributeValue("stroke-linejoin", "round");
            element.SetAttributeValue("stroke-linecap", "round");
        }
        return copy;
    }

    private static string? Inherited(XElement element, string name) =>
        element.AncestorsAndSelf().Select(above => (string?)above.Attribute(name)).FirstOrDefault(static value => value != null);

    /// <summary>Another file's drawing as a group of this one, with ids that are its own.</summary>
    private XElement Place(XElement root, double x, double y, double scale)
    {
        var prefix = $"part{++m_count}-";
        foreach (var attribute in root.Descendants().Attributes())
            attribute.Value = attribute.Name.LocalName switch
            {
                "id" => prefix + attribute.Value,
                "href" => attribute.Value.Replace("#", "#" + prefix, StringComparison.Ordinal),
                _ => attribute.Value.Replace("url(#", "url(#" + prefix, StringComparison.Ordinal),
            };
        var looks = root.Attributes().Where(static attribute => !attribute.IsNamespaceDeclaration && attribute.Name.LocalName is not ("width" or "height" or "viewBox"));
        return new XElement(root.Name.Namespace + "g", looks, new XAttribute("transform", string.Create(CultureInfo.InvariantCulture, $"translate({x} {y}) scale({scale})")), root.Nodes());
    }

    private static double Number(XElement element, string name, double missing) =>
        (string?)element.Attribute(name) is not { } text ? missing
        : double.TryParse(text, CultureInfo.InvariantCulture, out var number) ? number : throw new FormatException($"{name}=\"{text}\" is not understood");
}

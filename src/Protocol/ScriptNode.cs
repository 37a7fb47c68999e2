using System.Globalization;
using System.Xml.Linq;

namespace Nuvra.Protocol;

/// <summary>Short ways to write what stands in zones and missions, turned into what their scripts hold.</summary>
public static class ScriptNode
{
    /// <summary>Something that stands in a zone.</summary>
    /// <param name="node">"asset" is its template; "at", "turn" and "scale" place it; "stand" is the place beside it from which one uses it.</param>
    /// <param name="happening">What comes when it is tapped; without, it only stands there.</param>
    /// <param name="isWhole">All of it can be tapped, not only what has a collider in its template.</param>
    public static XElement[] MakeThing(XElement node, string id, string? happening, bool isWhole = true)
    {
        var scale = node.Attribute("scale")?.Value ?? "1";
        var made = new XElement("add", new XElement("id", id), new XElement("asset", Required(node, "asset")), new XElement(
            "transform", Place("translate", Numbers(node, "at", "0 0 0")), Place("rotate", ["0", node.Attribute("turn")?.Value ?? "0", "0"]), Place("scale", [scale, scale, scale])));
        if (happening == null)
            return [made];
        return
        [
            made, new XElement("interactive", new XElement("id", id), new XElement("event", happening), new XElement("radius", "0.6"), new XElement("hasCollider", isWhole),
                Place("pivot", Numbers(node, "stand", "0 0 0.8"))),
        ];
    }

    public static string Required(XElement node, string name) =>
        node.Attribute(name)?.Value ?? throw new InvalidDataException($"A '{node.Name}' has no {name}: {node.Attribute("name")?.Value}");

    /// <summary>Three numbers, as they are written.</summary>
    public static string[] Numbers(XElement node, string name, string usual)
    {
        var numbers = (node.Attribute(name)?.Value ?? usual).Split(' ');
        return numbers.Length == 3 && numbers.All(static number => float.TryParse(number, CultureInfo.InvariantCulture, out _)) ? numbers
            : throw new InvalidDataException($"'{name}' of '{(node.Attribute("id") ?? node.Attribute("game"))?.Value}' has to be three numbers");
    }

    private static XElement Place(string name, string[] numbers) => new(name, new XElement("x", numbers[0]), new XElement("y", numbers[1]), new XElement("z", numbers[2]));
}

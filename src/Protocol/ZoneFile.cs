using System.Xml;
using System.Xml.Linq;

namespace Nuvra.Protocol;

/// <summary>
/// Zones as players find them. A zone is a file of the world; the doors of games that stand in it are files of their own
/// beside it, so that no game touches what others share.
/// </summary>
public static class ZoneFile
{
    /// <summary>Behind a game's id: the event that tells of its result.</summary>
    public const string Played = "-played";

    /// <summary>Reads a zone with the doors that belong to it.</summary>
    /// <exception cref="InvalidDataException">The zone cannot be read, or a door lacks something. The message begins with the file at fault.</exception>
    public static XElement Read(string file)
    {
        var zone = Read(file, static root => root);
        var doors = Path.GetFullPath(Path.Combine(Path.GetDirectoryName(file)!, "..", "doors"));
        if (Directory.Exists(doors) && zone.Element("layout") is { } layout)
            foreach (var door in Directory.GetFiles(doors, "*.xml").Order(StringComparer.Ordinal))
                layout.Add(Read(door, root => ScriptNode.Required(root, "zone") == Path.GetFileNameWithoutExtension(file) ? WriteOut(root) : []));
        return zone;
    }

    private static T Read<T>(string file, Func<XElement, T> read)
    {
        try
        {
            return read(XDocument.Load(file).Root!);
        }
        catch (Exception fault) when (fault is XmlException or InvalidDataException)
        {
            throw new InvalidDataException($"{file}: {fault.Message}", fault);
        }
    }

    /// <summary>
    /// A game's door as the zone's script needs it: what stands there begins the game, and the zone hears of each result,
    /// of "least" points or more.
    /// </summary>
    private static XElement[] WriteOut(XElement door)
    {
        var game = ScriptNode.Required(door, "game");
        var (id, played) = ($"door-{game}", game + Played);
        return
        [
            .. ScriptNode.MakeThing(door, id, id, isWhole: false),
            new("action", new XElement("id", $"start-{game}"), new XElement("type", "StartActivity"), new XElement("trigger", id), new XElement("repeat", "true"), new XElement("data", game)),
            new("cgroup", new XElement("id", played), new XElement("event", played), new XElement("op", "and")),
            new("condition", new XElement("id", $"{game}-result"), new XElement("type", "ActivityScore"), new XElement("group", played), new XElement("data", $"{game}|{door.Attribute("least")?.Value ?? "1"}")),
        ];
    }
}

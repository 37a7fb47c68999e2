using System.Text.Json;
using System.Text.Json.Nodes;
using System.Xml;
using System.Xml.Linq;
using Nuvra.Protocol;

namespace Nuvra.Server;

/// <summary>One of the copies of the world between which players are spread.</summary>
internal sealed record Realm(string Id, string Name, int MostPlayers, string Cluster);

/// <summary>
/// What every new world knows, read from files when the server starts. A fault in a file stops the start with the file's
/// name; a list that a world does not have is empty.
/// </summary>
internal sealed class WorldData
{
    private readonly string m_folder;
    private readonly Dictionary<string, string> m_zones = [];
    private readonly Dictionary<string, JsonObject> m_items = [];
    private readonly Dictionary<string, string> m_catalogs = [];

    public WorldData(string folder)
    {
        m_folder = folder;
        Realms = [.. ReadList("realms.json").Select(ReadRealm)];
        if (Realms.Count == 0)
            throw new InvalidDataException($"{folder}/realms.json names no realm: nobody could play");
        foreach (var file in Files("zones", "*.xml"))
            ReadZone(file);
        foreach (var file in Files("items", "*.json"))
            ReadItems(file);
        foreach (var file in Files("catalogs", "*.json"))
            m_catalogs.Add(Path.GetFileNameWithoutExtension(file), LzString.Compress(ReadJson(file).ToJsonString(Json.Options)));
        Stickers = ReadList("stickers.json");
        Events = ReadList("events.json");
        StickerCatalogs = Files("sticker-catalogs", "*.json").ToDictionary(static file => Path.GetFileNameWithoutExtension(file), ReadJson);
        WordLists = new JsonArray([.. Files("words", "*.txt").Select(ReadWords)]);
        Missions = new JsonObject
        {
            ["mission"] = LzString.Compress(ReadList("missions.json").ToJsonString(Json.Options)),
            ["story"] = LzString.Compress(ReadList("storylines.json").ToJsonString(Json.Options)),
        };
        NewAvatar = ReadJson(Path.Combine(folder, "new-avatar.json")) as JsonObject ?? throw new InvalidDataException("new-avatar.json holds no object");
        CheckNewAvatar();
    }

    public IReadOnlyList<Realm> Realms { get; }

    /// <summary>Headers of all zones, as they go out.</summary>
    public JsonArray ZoneHeaders { get; } = [];

    public JsonArray Stickers { get; }
    public JsonArray Events { get; }
    public IReadOnlyDictionary<string, JsonNode> StickerCatalogs { get; }
    public JsonArray WordLists { get; }

    /// <summary>Missions and storylines, compressed.</summary>
    public JsonObject Missions { get; }

    /// <summary>Where new avatars stand, and what they own: "zone", "coins", and "looks" to choose from by gender.</summary>
    public JsonObject NewAvatar { get; }

    public bool HasZone(string? name) => name != null && m_zones.ContainsKey(name);

    /// <summary>A whole zone, compressed.</summary>
    public string? FindZone(string name) => m_zones.GetValueOrDefault(name);

    public JsonObject? FindItem(string name) => m_items.GetValueOrDefault(name);

    public string? FindCatalog(string name) => m_catalogs.GetValueOrDefault(name);

    private static Realm ReadRealm(JsonNode? node) => new(
        node?["id"].AsText() ?? throw new InvalidDataException("A realm in realms.json has no id"),
        node["name"].AsText() ?? "", (int)(node["maxNumPlayers"].AsWhole() ?? 0), node["cluster"].AsText() ?? "");

    private void ReadZone(string file)
    {
        try
        {
            var root = XDocument.Load(file).Root!;
            string Required(string name) => root.Attribute(name)?.Value ?? throw new InvalidDataException($"The zone has no {name}");
            var name = Required("name");
            var header = new JsonObject
            {
                ["_id"] = name, ["name"] = name, ["displayName"] = Required("displayName"), ["zoneGroup"] = Required("zoneGroup"),
                ["prerequisites"] = new JsonArray([.. root.Elements("prerequisite").Select(static need => (JsonNode)new JsonObject
                {
                    ["type"] = need.Attribute("type")?.Value, ["guid"] = need.Attribute("guid")?.Value ?? "", ["value"] = (float?)need.Attribute("value") ?? 0,
                })]),
            };
            var zone = header.DeepClone().AsObject();
            zone["store"] = root.Attribute("store")?.Value ?? "";
            zone["music"] = root.Attribute("music")?.Value ?? "";
            zone["script"] = string.Concat(root.Elements().Where(static part => part.Name != "prerequisite").Select(static part => part.ToString(SaveOptions.DisableFormatting)))
                .Replace('<', '[').Replace('>', ']');
            if (!m_zones.TryAdd(name, LzString.Compress(zone.ToJsonString(Json.Options))))
                throw new InvalidDataException($"There are two zones called '{name}'");
            ZoneHeaders.Add(header);
        }
        catch (Exception fault) when (fault is XmlException or InvalidDataException or FormatException)
        {
            throw new InvalidDataException($"{file}: {fault.Message}", fault);
        }
    }

    private void ReadItems(string file)
    {
        foreach (var node in (JsonArray)ReadJson(file))
        {
            var name = node?["name"].AsText() ?? throw new InvalidDataException($"{file}: an item has no name");
            if (node["type"].AsText() is not ("Room" or "Wearable"))
                throw new InvalidDataException($"{file}: the item '{name}' is of no known type");
            if (!m_items.TryAdd(name, node.AsObject()))
                throw new InvalidDataException($"{file}: there are two items called '{name}'");
        }
    }

    private void CheckNewAvatar()
    {
        if (!HasZone(NewAvatar["zone"].AsText()))
            throw new InvalidDataException($"new-avatar.json: there is no zone '{NewAvatar["zone"]}'");
        foreach (var look in NewAvatar["looks"]!.AsArray())
            foreach (var item in look!["wearable"]!.AsArray())
                if (FindItem(item.AsText() ?? "") == null)
                    throw new InvalidDataException($"new-avatar.json: there is no item '{item}'");
    }

    private static JsonNode ReadWords(string file) => new JsonObject
    {
        ["id"] = Path.GetFileNameWithoutExtension(file),
        // An empty word would be found in every text.
        ["words"] = new JsonArray([.. File.ReadLines(file).Select(static word => word.Trim()).Where(static word => word.Length > 0).Select(static word => (JsonNode)word)]),
    };

    private JsonArray ReadList(string name)
    {
        var file = Path.Combine(m_folder, name);
        return File.Exists(file) ? (JsonArray)ReadJson(file) : [];
    }

    private IEnumerable<string> Files(string folder, string pattern)
    {
        var path = Path.Combine(m_folder, folder);
        return Directory.Exists(path) ? Directory.EnumerateFiles(path, pattern).Order(StringComparer.Ordinal) : [];
    }

    private static JsonNode ReadJson(string file)
    {
        try
        {
            return Json.Parse(File.ReadAllText(file)) ?? throw new InvalidDataException($"{file} is empty");
        }
        catch (JsonException fault)
        {
            throw new InvalidDataException($"{file}({fault.LineNumber + 1}): {fault.Message}", fault);
        }
    }
}

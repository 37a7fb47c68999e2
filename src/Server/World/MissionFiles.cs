using System.Globalization;
using System.Text.Json.Nodes;
using System.Xml.Linq;
using static Nuvra.Protocol.ScriptNode;

namespace Nuvra.Server;

/// <summary>
/// Reads the missions of the world and writes them as clients want them. Any file may add to a pool of daily missions.
/// </summary>
/// <remarks>
/// The missions of a "storyline" follow one another, unless it is for one level only; those of a "daily" are listed for
/// each rank by itself, with rewards that grow by "perRank". Texts have their Hebrew in a sibling that ends in ".he".
/// </remarks>
internal sealed class MissionFiles
{
    private const string Hebrew = ".he";

    private readonly HashSet<string> m_names = [];
    private readonly Dictionary<string, JsonObject> m_storylines = [];

    public JsonArray Missions { get; } = [];

    public JsonArray Storylines { get; } = [];

    public void Read(XElement root)
    {
        foreach (var part in root.Elements())
            switch (part.Name.LocalName)
            {
                case "storyline":
                    ReadStoryline(part);
                    break;
                case "daily":
                    ReadDailies(part);
                    break;
                case "mission":
                    Add(part, Required(part, "name"), "", "", 0);
                    break;
                default:
                    throw new InvalidDataException($"There is nothing called '{part.Name}' among missions");
            }
    }

    private void ReadStoryline(XElement part)
    {
        var name = Required(part, "name");
        var level = (int?)part.Attribute("level") ?? 0;
        var missions = part.Elements("mission").ToArray();
        AddStoryline(name, part, missions, level, isDaily: false, "");
        for (var i = 0; i < missions.Length; i++)
            Add(missions[i], Required(missions[i], "name"), name, level == 0 && i + 1 < missions.Length ? Required(missions[i + 1], "name") : "", 0);
    }

    private void ReadDailies(XElement part)
    {
        var zoneGroup = Required(part, "zoneGroup");
        var ranks = Required(part, "ranks").Split('-').Select(static rank => int.Parse(rank, CultureInfo.InvariantCulture)).ToArray();
        for (var rank = ranks[0]; rank <= ranks[^1]; rank++)
        {
            var pool = $"daily-{zoneGroup}-{rank}";
            if (!m_storylines.ContainsKey(pool))
                AddStoryline(pool, part, part.Elements("mission"), rank, isDaily: true, $"-{rank}");
            foreach (var mission in part.Elements("mission"))
                Add(mission, $"{Required(mission, "name")}-{rank}", pool, "", rank);
        }
    }

    private void AddStoryline(string name, XElement part, IEnumerable<XElement> missions, int level, bool isDaily, string ending)
    {
        var storyline = new JsonObject
        {
            ["_id"] = name, ["name"] = name, ["displayName"] = part.Attribute("displayName")?.Value ?? "", ["displayName.he"] = part.Attribute("displayName.he")?.Value ?? "",
            ["firstMission"] = missions.FirstOrDefault() is { } first ? Required(first, "name") + ending : throw new InvalidDataException($"'{name}' has no missions"),
            ["daily"] = isDaily, ["level"] = level, ["zoneGroup"] = part.Attribute("zoneGroup")?.Value ?? "",
        };
        if (!m_storylines.TryAdd(name, storyline))
            throw new InvalidDataException($"There are two storylines called '{name}'");
        Storylines.Add(storyline);
    }

    private void Add(XElement mission, string name, string storyline, string next, int rank)
    {
        if (!m_names.Add(name))
            throw new InvalidDataException($"There are two missions called '{name}'");
        Missions.Add(Make(mission, name, storyline, next, rank));
    }

    /// <summary>A mission as clients want it, still in both languages.</summary>
    /// <param name="mission">How it is written.</param>
    /// <param name="name">Under which clients know it.</param>
    /// <param name="storyline">To which it belongs.</param>
    /// <param name="next">The one that follows.</param>
    /// <param name="rank">Grows the rewards.</param>
    /// <param name="always">What clients call a layer that is always there, or everywhere.</param>
    internal static JsonObject Make(XElement mission, string name, string storyline, string next, int rank, string always = "global")
    {
        var script = new MissionScript(mission, always);
        return new JsonObject
        {
            ["_id"] = name, ["name"] = name, ["displayName"] = Required(mission, "displayName"), ["displayName.he"] = Required(mission, "displayName.he"),
            ["description"] = Text(mission, "task", ""), ["description.he"] = Text(mission, "task", Hebrew), ["nextMission"] = next, ["storyLine"] = storyline,
            ["rewards"] = new JsonArray([.. mission.Elements("reward").Select(reward => (JsonNode)new JsonObject
            {
                ["rewardType"] = Required(reward, "type"), ["guid"] = Required(reward, "guid"),
                ["count"] = ((int?)reward.Attribute("count") ?? 1) + Math.Max(0, rank - 1) * ((int?)reward.Attribute("perRank") ?? 0),
            })]),
            ["script"] = script.Write(""), ["script.he"] = script.Write(Hebrew),
        };
    }

    /// <summary>A text in one language; one that is there in English only is a fault.</summary>
    internal static string Text(XElement mission, string name, string ending) => mission.Element(name) is null ? ""
        : mission.Element(name + ending)?.Value ?? throw new InvalidDataException($"The mission '{mission.Attribute("name")?.Value}' has no {name}{ending}");
}

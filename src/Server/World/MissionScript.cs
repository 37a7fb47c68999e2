using System.Xml.Linq;
using static Nuvra.Protocol.ScriptNode;

namespace Nuvra.Server;

/// <summary>
/// Goals and layers of one mission. A layer says when its things stand ("goal": until that one is reached) and where
/// ("zone"); without them, always and everywhere. It holds what a zone's layout may hold, and three shorter ways to say it:
/// "thing" places a model, "when" asks for conditions, and "find" is a goal together with the thing that is to be found.
/// </summary>
internal sealed class MissionScript
{
    /// <summary>How a line may end that is asked for: children shout.</summary>
    private static readonly string[] s_shouts = ["", "!", " !", "!!", "!!!"];

    private readonly XElement m_mission;
    private readonly string m_always;
    private readonly XElement m_goals = new("goals");

    /// <summary>Clients know one layer for each zone and goal.</summary>
    private readonly Dictionary<(string Zone, string Goal), XElement> m_layers = [];

    /// <param name="mission">How it is written.</param>
    /// <param name="always">What clients call a layer that is always there, or everywhere.</param>
    public MissionScript(XElement mission, string always)
    {
        (m_mission, m_always) = (mission, always);
        foreach (var part in mission.Elements())
            switch (part.Name.LocalName)
            {
                case "goal":
                    AddGoal(Required(part, "name"), Required(part, "event"), (int?)part.Attribute("target") ?? 1);
                    break;
                case "find":
                    AddFind(part);
                    break;
                case "layer":
                    foreach (var node in part.Elements())
                        AddTo(part.Attribute("zone")?.Value ?? always, part.Attribute("goal")?.Value ?? always, node);
                    break;
            }
        foreach (var (_, goal) in m_layers.Keys)
            if (goal != always && !m_goals.Elements().Any(known => known.Element("guid")!.Value == goal))
                throw new InvalidDataException($"The mission '{Name}' has a layer for a goal '{goal}' that it does not have");
    }

    private string Name => Required(m_mission, "name");

    /// <param name="language">How the names of its texts end.</param>
    public string Write(string language)
    {
        var greeting = MissionFiles.Text(m_mission, "greeting", language);
        if (m_mission.Element("greeting")?.Attribute("thing") is { } thing)
            greeting += $"|{thing.Value}";
        XElement[] parts =
        [
            m_goals, new("layers", m_layers.Select(static layer => new XElement("layer", new XElement("zone", layer.Key.Zone), new XElement("goal", layer.Key.Goal), layer.Value))),
            new("longDesc", MissionFiles.Text(m_mission, "task", language)), new("category", m_mission.Attribute("category")?.Value ?? "None"),
            new("hideStart", greeting.Length == 0), new("startMessageText", greeting),
            new("hideEnd", m_mission.Element("ending") == null), new("endMessageText", MissionFiles.Text(m_mission, "ending", language)),
            new("autoClaim", (bool?)m_mission.Attribute("autoClaim") ?? false),
            new("timed", m_mission.Attribute("minutes") != null), new("duration", ((int?)m_mission.Attribute("minutes") ?? 0) * 60_000),
        ];
        return ScriptText.Write(parts);
    }

    private void AddGoal(string name, string happening, int target) =>
        m_goals.Add(new XElement("goal", new XElement("guid", name), new XElement("target", target), new XElement("progEvent", happening)));

    private void AddTo(string zone, string goal, XElement node)
    {
        if (!m_layers.TryGetValue((zone, goal), out var layout))
            m_layers.Add((zone, goal), layout = new XElement("layout"));
        layout.Add(node.Name.LocalName switch
        {
            "thing" => MakeThing(node, Required(node, "id"), node.Attribute("event")?.Value),
            "when" => MakeWhen(node),
            _ => [node],
        });
    }

    /// <summary>The thing goes once it is found, so what is heard and seen then belongs to the whole mission.</summary>
    private void AddFind(XElement find)
    {
        var id = Required(find, "id");
        var zone = Required(find, "zone");
        var happening = $"{Name}-{id}";
        AddGoal(id, happening, 1);
        foreach (var node in MakeThing(find, id, happening))
            AddTo(zone, id, node);
        if ((find.Attribute("sound") ?? find.Attribute("effect")) != null)
            AddTo(zone, m_always, new XElement("action", new XElement("id", $"found-{id}"), new XElement("type", "PlayEffect"), new XElement("trigger", happening), new XElement("data",
                $"{find.Attribute("sound")?.Value}|{find.Attribute("effect")?.Value}|{string.Join(',', Numbers(find, "at", "0 0 0"))}")));
    }

    /// <summary>Its children are conditions, by their kinds; "any" of them is enough if it says so, and then each line may be shouted.</summary>
    private static XElement[] MakeWhen(XElement node)
    {
        var happening = Required(node, "event");
        var id = node.Attribute("id")?.Value ?? $"when-{happening}";
        var isAny = (bool?)node.Attribute("any") ?? false;
        return
        [
            new("cgroup", new XElement("id", id), new XElement("event", happening), new XElement("op", isAny ? "or" : "and")),
            .. node.Elements()
                .SelectMany(condition => (isAny && condition.Name == "TextSpoken" ? s_shouts : [""]).Select(shout => (Kind: condition.Name.LocalName, Data: condition.Value + shout)))
                .Select((condition, index) => new XElement("condition",
                    new XElement("id", $"{id}-{index}"), new XElement("type", condition.Kind), new XElement("group", id), new XElement("data", condition.Data))),
        ];
    }
}

/// <summary>XML within JSON, as clients read it: with square brackets.</summary>
internal static class ScriptText
{
    public static string Write(IEnumerable<XElement> parts)
    {
        var script = string.Concat(parts.Select(static part => part.ToString(SaveOptions.DisableFormatting)));
        if (script.AsSpan().IndexOfAny('[', ']') >= 0)
            throw new InvalidDataException("A square bracket in a script would reach the clients as an angle bracket");
        return script.Replace('<', '[').Replace('>', ']');
    }
}

using System.Globalization;
using System.Text.Json.Nodes;
using System.Xml.Linq;
using Nuvra.Protocol;
using static Nuvra.Protocol.ScriptNode;

namespace Nuvra.Server;

/// <summary>
/// The world's events. They take turns for ever, in the order of their files: each is announced, runs, and shows its
/// winners. The number of the turn is part of all names, for clients remember what they have done.
/// </summary>
/// <remarks>An event is written like missions, with "prize" and "rule" beside them. Its missions say how they score.</remarks>
internal sealed class EventFiles
{
    private const long Day = 24 * 60 * 60 * 1000;
    private const long Announced = 2 * Day;
    private const long Running = 10 * Day;
    private const long Turn = Announced + Running + 2 * Day;

    /// <summary>They are announced on Mondays, and 1970 began on a Thursday.</summary>
    private const long FirstMonday = 4 * Day;

    /// <summary>In clients' scripts of events: everywhere, and always.</summary>
    private const string Always = "general";

    /// <summary>An event without a time.</summary>
    /// <param name="Name">Its turn's number comes behind it.</param>
    /// <param name="Texts">What clients show of it.</param>
    /// <param name="Missions">How they count.</param>
    /// <param name="Scripts">The same missions as clients read them. The number is missing in their names, too.</param>
    private sealed record WrittenEvent(string Name, Localized<JsonObject> Texts, List<EventMission> Missions, List<JsonObject> Scripts);

    private readonly List<WrittenEvent> m_events = [];

    public void Read(XElement root)
    {
        var name = Required(root, "name");
        if (m_events.Exists(known => known.Name == name))
            throw new InvalidDataException($"There are two events called '{name}'");
        var texts = new JsonObject { ["name"] = Required(root, "displayName"), ["name.he"] = Required(root, "displayName.he") };
        foreach (var language in (string[])["", ".he"])
        {
            texts[$"prizeHeader{language}"] = MissionFiles.Text(root, "prize", language);
            texts[$"rules{language}"] = string.Join('|', root.Elements($"rule{language}").Select(static rule => rule.Value));
        }
        var missions = root.Elements("mission").ToArray();
        m_events.Add(new WrittenEvent(name, Localized.Make(texts, static both => both.AsObject()), [.. missions.Select(ReadMission)], [.. missions.Select(MakeScript)]));
    }

    private static EventMission ReadMission(XElement mission)
    {
        var read = new EventMission(
            Required(mission, "name"), Enum.Parse<Scoring>(Required(mission, "scoring")), (int?)mission.Attribute("value") ?? 0,
            float.Parse(mission.Attribute("weight")?.Value ?? "1", CultureInfo.InvariantCulture), (int?)mission.Attribute("attempts") ?? 0, mission.Elements("goal").Concat(mission.Elements("find")).Count());
        if (read.Scoring == Scoring.BestActivityScore)
            read = read with
            {
                Game = mission.Element("goal")?.Attribute("event")?.Value is { } result && result.EndsWith(ZoneFile.Played, StringComparison.Ordinal)
                    ? result[..^ZoneFile.Played.Length]
                    : throw new InvalidDataException($"'{read.Name}' counts a game's score, but its goal waits for no game's result"),
            };
        if (read.Attempts > 0 && (read.Goals != 1 || (int?)mission.Element("goal")?.Attribute("target") > 1))
            throw new InvalidDataException($"'{read.Name}' counts attempts, so it needs one goal that is reached at once");
        // All of them start at one login.
        if (mission.Element("greeting") != null)
            throw new InvalidDataException($"'{read.Name}' has a greeting, which an event's missions cannot show");
        return read;
    }

    private static JsonObject MakeScript(XElement mission) => MissionFiles.Make(mission, Required(mission, "name"), "", "", 0, Always);

    /// <summary>The event whose turn it is; none if the world has no events.</summary>
    /// <param name="now">Milliseconds since 1970.</param>
    public EventTurn? At(long now)
    {
        if (m_events.Count == 0)
            return null;
        var number = NumberAt(now);
        var (name, texts, missions, _) = m_events[(int)(number % m_events.Count)];
        var start = FirstMonday + number * Turn + Announced;
        return new EventTurn($"{name}-{number}", now < start ? "Preview" : now < start + Running ? "Active" : "Ended", start, start + Running, texts,
            [.. missions.Select(mission => mission with { Name = $"{mission.Name}-{number}" })]);
    }

    public static long NumberAt(long now) => (now - FirstMonday) / Turn;

    /// <summary>Whether a mission's turn was over a year ago, by the number behind its name. Later ones matter again when a clock that was ahead is set right.</summary>
    public static bool IsLongOver(string? mission, long now) => long.TryParse(mission?.Split('-')[^1], CultureInfo.InvariantCulture, out var number) && number < NumberAt(now - 365 * Day);

    /// <summary>The missions of all events as clients read them, under the names of their present or next turn.</summary>
    public IEnumerable<JsonNode> MissionsFrom(long number)
    {
        for (var next = number; next < number + m_events.Count; next++)
            foreach (var mission in m_events[(int)(next % m_events.Count)].Scripts)
            {
                var script = mission.DeepClone();
                var name = $"{mission["name"]}-{next}";
                (script["_id"], script["name"]) = (name, name);
                yield return script;
            }
    }
}

/// <summary>How a mission counts for its event, under the names that clients know.</summary>
internal enum Scoring
{
    /// <summary>Each of its goals once.</summary>
    OneTime,

    /// <summary>As often as one likes.</summary>
    Cumulative,

    /// <summary>The best score of a game.</summary>
    BestActivityScore,
}

/// <param name="Name">As clients report it.</param>
/// <param name="Scoring">What becomes of a report.</param>
/// <param name="Value">What a report earns, unless a game's score counts.</param>
/// <param name="Weight">By which its score is multiplied.</param>
/// <param name="Attempts">So many reports count; all of them if it is 0.</param>
/// <param name="Goals">How many there are.</param>
internal sealed record EventMission(string Name, Scoring Scoring, int Value, float Weight, int Attempts, int Goals)
{
    /// <summary>The game whose score counts, if one does.</summary>
    public string? Game { get; init; }

    /// <summary>More of them are not to be had.</summary>
    public int MostReports => Scoring == Scoring.OneTime ? Goals : Attempts > 0 ? Attempts : int.MaxValue;
}

/// <summary>An event at its time; times are milliseconds since 1970.</summary>
internal sealed record EventTurn(string Id, string State, long Start, long End, Localized<JsonObject> Texts, List<EventMission> Missions)
{
    public bool IsRunning => State == "Active";
}

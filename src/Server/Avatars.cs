using System.Text.Json;
using System.Text.Json.Nodes;

namespace Nuvra.Server;

/// <summary>
/// The players' records. A record belongs to its player's client, coins included; the server checks whose it is, its form
/// and its size.
/// </summary>
internal sealed class Avatars(Database database, WorldData world, TimeProvider clock)
{
    private const int LongestRecord = 1 << 20;

    /// <summary>What a client may write, section by section; a dot leads into the inventory.</summary>
    private static readonly Dictionary<string, JsonValueKind> s_sections = new()
    {
        ["zone"] = JsonValueKind.String, ["loginTime"] = JsonValueKind.Number, ["rooms"] = JsonValueKind.Array, ["friends"] = JsonValueKind.Array,
        ["currencies"] = JsonValueKind.Array, ["inventory.room"] = JsonValueKind.Array, ["inventory.wearable"] = JsonValueKind.Array,
        ["inventory.emoticons"] = JsonValueKind.Array, ["inventory.emoticonbar"] = JsonValueKind.Array, ["levels"] = JsonValueKind.Array,
        ["trackedEvents"] = JsonValueKind.Array, ["dailyRiddle"] = JsonValueKind.Object, ["eventMissions"] = JsonValueKind.Array,
        ["missions"] = JsonValueKind.Array, ["achievementState"] = JsonValueKind.Array, ["completedAchievements"] = JsonValueKind.Array,
    };

    private readonly HashSet<string> m_online = [];

    public void SetOnline(string guid, bool online)
    {
        if (online)
            m_online.Add(guid);
        else
            m_online.Remove(guid);
    }

    public bool Exists(string guid) => database.Count("SELECT COUNT(*) FROM avatars WHERE guid = ?1", guid) > 0;

    public bool HasName(string name) => database.Count("SELECT COUNT(*) FROM avatars WHERE name = ?1", name) > 0;

    public JsonObject? Find(string guid)
    {
        var text = database.ReadOne("SELECT record FROM avatars WHERE guid = ?1", static row => row.GetString(0), guid);
        if (text == null || Json.Parse(text) is not JsonObject record)
            return null;
        record["online"] = m_online.Contains(guid);
        // A zone that is gone would leave the player before a loading screen for ever.
        if (!world.HasZone(record["zone"].AsText()))
            record["zone"] = world.NewAvatar["zone"].Clone();
        return record;
    }

    /// <summary>Makes a new avatar that stands somewhere and wears something.</summary>
    public string Create(string name)
    {
        var guid = Guid.NewGuid().ToString("N");
        var looks = world.NewAvatar["looks"]!.AsArray();
        var look = looks[Random.Shared.Next(looks.Count)]!;
        var now = clock.GetUtcNow().ToUnixTimeMilliseconds();
        var record = new JsonObject
        {
            ["_id"] = guid, ["name"] = name, ["gender"] = look["gender"].Clone(), ["skinTone"] = look["skinTone"].Clone(), ["creationDate"] = now,
            ["online"] = false, ["loginTime"] = now, ["zone"] = world.NewAvatar["zone"].Clone(),
            ["currencies"] = new JsonArray(new JsonObject { ["guid"] = "coins", ["balance"] = world.NewAvatar["coins"].Clone() }),
            ["inventory"] = new JsonObject
            {
                ["room"] = new JsonArray(),
                ["wearable"] = new JsonArray([.. look["wearable"]!.AsArray().Select(static item => (JsonNode)new JsonObject { ["guid"] = item.Clone(), ["equipped"] = true })]),
                ["emoticons"] = new JsonArray(), ["emoticonbar"] = new JsonArray(),
            },
            ["levels"] = new JsonArray(new JsonObject { ["guid"] = "general", ["xp"] = 1 }),
            ["trackedEvents"] = new JsonArray(new JsonObject { ["name"] = "ftue", ["value"] = 1 }),
        };
        foreach (var section in s_sections)
            if (section.Value == JsonValueKind.Array && !section.Key.Contains('.') && record[section.Key] == null)
                record[section.Key] = new JsonArray();
        database.Change("INSERT INTO avatars (guid, name, record) VALUES (?1, ?2, ?3)", guid, name, record.ToJsonString(Json.Options));
        return guid;
    }

    /// <summary>Puts changed sections into an avatar's record. One that cannot be takes all others with it.</summary>
    /// <param name="guid">The avatar.</param>
    /// <param name="sections">The new contents by section, as JSON text inside the JSON.</param>
    public void Update(string guid, JsonObject sections)
    {
        var record = Find(guid)!;
        foreach (var (name, value) in sections)
        {
            if (!s_sections.TryGetValue(name, out var kind))
                throw new RefusedException(RefusedException.BadRequest, $"An avatar has no section '{name}'");
            var content = Json.Parse(value.AsText() ?? "null");
            if (content != null && content.GetValueKind() != kind)
                throw new RefusedException(RefusedException.BadRequest, $"The section '{name}' is not what it should be");
            if (name == "zone" && !world.HasZone(content.AsText()))
                throw new RefusedException(RefusedException.NotFound, $"There is no zone '{content}'");
            var dot = name.IndexOf('.');
            var place = dot < 0 ? record : record[name[..dot]]!.AsObject();
            place[name[(dot + 1)..]] = content;
        }
        Save(guid, record);
    }

    public void Save(string guid, JsonObject record)
    {
        var text = record.ToJsonString(Json.Options);
        if (text.Length > LongestRecord)
            throw new RefusedException(RefusedException.BadRequest, "The avatar's record is too large");
        database.Change("UPDATE avatars SET name = ?2, record = ?3 WHERE guid = ?1", guid, record["name"].AsText(), text);
    }

    /// <summary>Only some members of a record, for others to see.</summary>
    public JsonObject? FindPart(string guid, params ReadOnlySpan<string> members)
    {
        if (Find(guid) is not { } record)
            return null;
        var part = new JsonObject { ["_id"] = guid };
        foreach (var member in members)
            part[member] = (record[member] ?? record["inventory"]?[member]).Clone();
        return part;
    }
}

using System.Security.Cryptography;
using System.Text.Json.Nodes;

namespace Nuvra.Server;

/// <summary>
/// The players' records. A record belongs to its player's client, coins included; the server checks whose it is, its form
/// and its size.
/// </summary>
internal sealed class Avatars(Database database, WorldData world, TimeProvider clock)
{
    /// <summary>Twice what somebody needs who owns all there is.</summary>
    private const int LongestRecord = 400_000;

    /// <summary>More than there are places on a body.</summary>
    private const int MostWorn = 20;

    private const double HighestLevel = 100;

    /// <summary>The level that counts in all cities.</summary>
    private const string GeneralLevel = "general";

    /// <summary>What a client may write, section by section; a dot leads into the inventory.</summary>
    private static readonly Dictionary<string, Validator> s_sections = new()
    {
        ["zone"] = Schema.Text,
        ["loginTime"] = Schema.Time,
        ["rooms"] = Schema.List(Schema.Record(("zoneId", Schema.Text))),
        ["friends"] = Schema.List(Schema.Record(("guid", Schema.Text))),
        ["currencies"] = Schema.List(Schema.Record(("guid", Schema.Text), ("balance", Schema.Amount))),
        ["inventory.room"] = Schema.List(Schema.Record(
            ("guid", Schema.Text), ("placed", Schema.Boolean), ("room", Schema.Text),
            ("transform", Schema.Record(("translate", Schema.Vector), ("rotatet", Schema.Vector), ("scale", Schema.Vector))))),
        ["inventory.wearable"] = Schema.List(Schema.Record(("guid", Schema.Text), ("equipped", Schema.Boolean), ("custom", Schema.Boolean), ("ownerId", Schema.Text))),
        ["inventory.emoticons"] = Schema.List(Schema.Name),
        ["inventory.emoticonbar"] = Schema.List(Schema.Name),
        ["levels"] = Schema.List(Schema.Record(("guid", Schema.Text), ("xp", Schema.Amount))),
        ["trackedEvents"] = Schema.List(Schema.Record(("name", Schema.Text), ("value", Schema.Integer))),
        ["completedAchievements"] = Schema.List(Schema.Name),
        ["dailyRiddle"] = Schema.Own,
        ["eventMissions"] = Schema.List(Schema.Own),
        ["missions"] = Schema.List(Schema.Own),
        ["achievementState"] = Schema.List(IsAchievementState),
    };

    /// <summary>What an achievement can count. Clients can't read a record that holds another.</summary>
    private static readonly HashSet<string> s_achievementGoals = new(StringComparer.OrdinalIgnoreCase)
    {
        "enter-room", "earn-currency", "reach-rank", "enter-player-room", "buy-item", "play-game", "buy-room", "add-friend", "send-mail", "avatar-age",
        "claim-daily", "claim-mission", "daily-login", "host-guests", "get-emoticon", "leaderboard", "daily-riddle", "activity-event", "room-likes", "place-furniture",
    };

    private static readonly Validator s_achievementState = Schema.Record(
        ("id", Schema.Text), ("type", Schema.Name), ("index", Schema.Integer), ("count", Schema.Integer), ("itemCount", Schema.Integer), ("earned", Schema.Integer), ("balance", Schema.Integer),
        ("visited", Schema.List(Schema.Name)), ("lastLogin", Schema.Date), ("lastAnswer", Schema.Date));

    /// <summary>The event by which games know that the player has chosen a name and a password.</summary>
    private const string Registered = "avatar_registered";

    /// <summary>What is nobody else's business.</summary>
    private static readonly string[] s_private = ["friends", "dailyRiddle", "eventMissions", "missions", "achievementState", "zone", "loginTime"];

    /// <summary>How the names of those events begin that passports show. Others tell when somebody has played, and what is set up on that computer.</summary>
    private static readonly string[] s_publicEvents = ["statistics::", "passport_"];

    private readonly HashSet<string> m_online = [];

    public void SetOnline(string guid, bool online)
    {
        if (online)
            m_online.Add(guid);
        else
            m_online.Remove(guid);
    }

    public bool Exists(string guid) => FindName(guid) != null;

    public string? FindName(string guid) => database.ReadOne("SELECT name FROM avatars WHERE guid = ?1", static row => row.GetString(0), guid);

    public bool HasName(string name) => database.Count("SELECT COUNT(*) FROM avatars WHERE name = ?1", name) > 0;

    public bool IsOnline(string guid) => m_online.Contains(guid);

    public JsonObject? Find(string guid)
    {
        var text = database.ReadOne("SELECT record FROM avatars WHERE guid = ?1", static row => row.GetString(0), guid);
        if (text == null)
            return null;
        var record = Json.Parse(text)!.AsObject();
        record["online"] = IsOnline(guid);
        // A zone that is gone would leave the player before a loading screen for ever.
        if (!world.HasZone(record["zone"].AsText()))
            record["zone"] = world.NewAvatar.Zone;
        return record;
    }

    /// <summary>The record as another player may see it.</summary>
    public JsonObject? FindPublic(string guid)
    {
        var record = Find(guid);
        foreach (var section in s_private)
            record?.Remove(section);
        record?["trackedEvents"]!.AsArray().RemoveAll(static known =>
            known!["name"].AsText() is not { } name || !Array.Exists(s_publicEvents, start => name.StartsWith(start, StringComparison.Ordinal)));
        return record;
    }

    /// <summary>Only some members of a record.</summary>
    public JsonObject? FindPart(string guid, params ReadOnlySpan<string> members)
    {
        if (Find(guid) is not { } record)
            return null;
        var part = new JsonObject { ["_id"] = guid };
        foreach (var member in members)
            part[member] = (record[member] ?? record["inventory"]![member]).Clone();
        return part;
    }

    /// <summary>How the avatar looks, for those who meet it: what hangs in its wardrobe stays there.</summary>
    public JsonObject? FindVisual(string guid)
    {
        var text = database.ReadOne("SELECT look FROM visuals WHERE guid = ?1", static row => row.GetString(0), guid);
        // Records of earlier versions have none until they are saved.
        var look = text != null ? Json.Parse(text)!.AsObject() : Find(guid) is { } record ? MakeVisual(record) : null;
        if (look != null)
            look["online"] = IsOnline(guid);
        return look;
    }

    /// <summary>Makes a new avatar that stands somewhere and wears something: what the screens show for its looks, if its player chose these. Gives its guid.</summary>
    public string Create(string name, string gender, int skinTone, bool isRegistered)
    {
        var guid = Guid.NewGuid().ToString("N");
        var now = clock.GetUtcNow().ToUnixTimeMilliseconds();
        var record = new JsonObject
        {
            ["_id"] = guid, ["name"] = name, ["gender"] = gender, ["skinTone"] = skinTone, ["creationDate"] = now, ["loginTime"] = now, ["zone"] = world.NewAvatar.Zone,
            ["currencies"] = new JsonArray(new JsonObject { ["guid"] = "coins", ["balance"] = world.NewAvatar.Coins }),
            ["inventory"] = new JsonObject { ["wearable"] = new JsonArray([.. world.NewAvatar.FirstClothes[gender].Select(items => Wear(isRegistered ? items[0] : items[RandomNumberGenerator.GetInt32(items.Count)]))]) },
            ["levels"] = new JsonArray(new JsonObject { ["guid"] = GeneralLevel, ["xp"] = 0 }),
            // The first steps in the world are still to be shown.
            ["trackedEvents"] = new JsonArray(new JsonObject { ["name"] = "ftue", ["value"] = 1 }),
            ["dailyRiddle"] = new JsonObject(),
        };
        foreach (var section in s_sections.Keys)
        {
            var (place, member) = Locate(record, section);
            place[member] ??= new JsonArray();
        }
        Furnish(record);
        if (isRegistered)
            NoteRegistration(record);
        database.Change("INSERT INTO avatars (guid) VALUES (?1)", guid);
        Save(guid, record);
        return guid;
    }

    /// <summary>
    /// Gives an avatar of earlier days, which has no furniture at all, what new ones begin with. Missions of events that are
    /// long over go: nobody reads them any more, and over the years they would fill the record.
    /// </summary>
    public void Welcome(string guid)
    {
        if (Find(guid) is not { } record)
            return;
        var isBare = world.NewAvatar.Furniture.Count > 0 && record["inventory"]!["room"]!.AsArray().Count == 0;
        if (isBare)
            Furnish(record);
        var now = clock.GetUtcNow().ToUnixTimeMilliseconds();
        if (record["eventMissions"]!.AsArray().RemoveAll(mission => EventFiles.IsLongOver(mission!["guid"].AsText(), now)) > 0 || isBare)
            Save(guid, record);
    }

    private void Furnish(JsonObject record)
    {
        var inventory = record["inventory"]!;
        foreach (var piece in world.NewAvatar.Furniture)
            inventory["room"]!.AsArray().Add(new JsonObject { ["guid"] = piece, ["placed"] = false });
        foreach (var section in new[] { "emoticons", "emoticonbar" })
            foreach (var sticker in world.NewAvatar.Stickers)
                if (!inventory[section]!.AsArray().Any(owned => owned.AsText() == sticker))
                    inventory[section]!.AsArray().Add(sticker);
    }

    /// <summary>Notes that the player has chosen a name and a password.</summary>
    public void NoteRegistration(string guid)
    {
        var record = Find(guid)!;
        NoteRegistration(record);
        Save(guid, record);
    }

    private static void NoteRegistration(JsonObject record)
    {
        var events = record["trackedEvents"]!.AsArray();
        if (events.FirstOrDefault(static known => known!["name"].AsText() == Registered) is { } noted)
            noted["value"] = 1;
        else
            events.Add(new JsonObject { ["name"] = Registered, ["value"] = 1 });
    }

    /// <summary>Puts changed sections into an avatar's record. One that cannot be takes all others with it.</summary>
    /// <param name="guid">The avatar.</param>
    /// <param name="sections">New contents by section.</param>
    public void Update(string guid, IEnumerable<(string Name, JsonNode? Content)> sections)
    {
        var record = Find(guid)!;
        foreach (var (name, content) in sections)
        {
            if (!s_sections.TryGetValue(name, out var isValid))
                throw new RefusedException(RefusedException.BadRequest, $"An avatar has no section '{name}'");
            var (place, member) = Locate(record, name);
            // Nothing yet, for a client, is an empty list for the next reader.
            var value = content ?? (place[member] is JsonArray ? new JsonArray() : null);
            if (!isValid(value))
                throw new RefusedException(RefusedException.BadRequest, $"The section '{name}' is not what it should be");
            if (name == "zone" && !world.HasZone(value.AsText()))
                throw new RefusedException(RefusedException.NotFound, $"There is no zone '{value}'");
            if (name == "rooms" && !AreRooms(value!.AsArray()))
                throw new RefusedException(RefusedException.BadRequest, "A room is no zone, or is there twice");
            if (name == "levels" && !value!.AsArray().All(IsLevel))
                throw new RefusedException(RefusedException.BadRequest, "Nobody can have such a level");
            place[member] = value.Clone();
        }
        Save(guid, record);
    }

    /// <summary>Puts a whole record in place of the old one; whose it is, its name and its looks stay.</summary>
    public void Replace(string guid, JsonObject record) => Update(guid, s_sections.Keys.Select(section =>
    {
        var dot = section.IndexOf('.');
        return (section, dot < 0 ? record[section] : (record[section[..dot]] as JsonObject)?[section[(dot + 1)..]]);
    }).Where(static entry => entry.Item2 != null));

    private static bool IsAchievementState(JsonNode? state) => s_achievementState(state) && s_achievementGoals.Contains(state!["type"].AsText() ?? "");

    private bool AreRooms(JsonArray rooms) =>
        rooms.All(room => world.HasZone(room!["zoneId"].AsText())) && rooms.DistinctBy(static room => room!["zoneId"].AsText()).Count() == rooms.Count;

    private bool IsLevel(JsonNode? level) =>
        (level!["guid"].AsText() is var group && group == GeneralLevel || world.HasZoneGroup(group)) && (level["xp"]?.GetValue<double>() ?? 0) <= HighestLevel;

    /// <summary>Whether the avatar has a room in a city.</summary>
    public bool HasRoom(string guid, string zoneGroup) =>
        Find(guid)?["rooms"]!.AsArray().Any(room => world.FindZoneGroup(room!["zoneId"].AsText()) == zoneGroup) == true;

    /// <summary>Gives an avatar other looks, and another name if its player chose one. First clothes that no longer suit it are changed.</summary>
    public void ChangeLooks(string guid, string gender, int skinTone, string? name = null)
    {
        var record = Find(guid)!;
        var old = record["gender"].AsText()!;
        if (old != gender)
        {
            var wardrobe = record["inventory"]!["wearable"]!.AsArray();
            var (worn, others) = (world.NewAvatar.FirstClothes[old], world.NewAvatar.FirstClothes[gender]);
            for (var i = 0; i < worn.Count; i++)
                if (wardrobe.FirstOrDefault(entry => worn[i].Except(others[i]).Contains(entry!["guid"].AsText()) && entry!["equipped"]?.GetValue<bool>() == true) is { } entry)
                    entry.ReplaceWith(Wear(others[i][0]));
        }
        record["gender"] = gender;
        record["skinTone"] = skinTone;
        if (name != null)
        {
            record["name"] = name;
            NoteRegistration(record);
        }
        Save(guid, record);
    }

    private static JsonNode Wear(string item) => new JsonObject { ["guid"] = item, ["equipped"] = true, ["custom"] = false, ["ownerId"] = null };

    private static (JsonObject Place, string Member) Locate(JsonObject record, string section)
    {
        var dot = section.IndexOf('.');
        return dot < 0 ? (record, section) : (record[section[..dot]]!.AsObject(), section[(dot + 1)..]);
    }

    private void Save(string guid, JsonObject record)
    {
        var text = record.ToJsonString(Json.Options);
        if (text.Length > LongestRecord)
            throw new RefusedException(RefusedException.BadRequest, "The avatar's record is too large");
        database.RunInTransaction(() =>
        {
            database.Change("UPDATE avatars SET name = ?2, record = ?3 WHERE guid = ?1", guid, record["name"].AsText(), text);
            database.Change("INSERT OR REPLACE INTO visuals (guid, look) VALUES (?1, ?2)", guid, MakeVisual(record).ToJsonString(Json.Options));
        });
    }

    private static JsonObject MakeVisual(JsonObject record) => new()
    {
        ["_id"] = record["_id"].Clone(), ["name"] = record["name"].Clone(), ["skinTone"] = record["skinTone"].Clone(), ["gender"] = record["gender"].Clone(),
        ["wearable"] = new JsonArray([.. record["inventory"]!["wearable"]!.AsArray()
            .Where(static item => item!["equipped"] is { } worn && worn.GetValue<bool>()).Take(MostWorn).Select(static item => item.Clone())]),
    };
}

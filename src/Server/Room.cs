using System.Text;
using System.Text.Json.Nodes;

namespace Nuvra.Server;

/// <summary>The players who see each other.</summary>
internal sealed class Room(string id)
{
    public string Id { get; } = id;

    public List<Connection> Players { get; } = [];
}

/// <summary>
/// Passes on what players in a room do, written anew: clients read names without regard to case and take the last of two,
/// so nothing may reach them that the server did not understand itself. The sender never hears of its own message.
/// </summary>
internal sealed class Rooms(WorldData world, Mutes mutes, TimeProvider clock)
{
    private const int LongestMessage = 4000;
    private const int LongestId = 200;

    /// <summary>What the line takes in which players write.</summary>
    private const int LongestLine = 60;

    /// <summary>Each newcomer makes all others tell where they are, so nobody may come all the time.</summary>
    private static readonly TimeSpan s_betweenJoins = TimeSpan.FromSeconds(1);

    /// <summary>Of what an avatar tells about itself within this time, only the last counts.</summary>
    private static readonly TimeSpan s_betweenSyncs = TimeSpan.FromSeconds(0.2);

    private static readonly (string, Validator) s_position = ("pos", Schema.Vector);
    private static readonly (string, Validator) s_rotation = ("rot", Schema.Record(("x", Schema.Number), ("y", Schema.Number), ("z", Schema.Number), ("w", Schema.Number)));

    /// <summary>What is passed on, and what may stand in it.</summary>
    private static readonly Dictionary<string, (string Name, Validator IsValid)[]> s_passedOn = new()
    {
        ["move"] = [s_position, s_rotation, ("target", Schema.Vector)],
        ["stop"] = [s_position, s_rotation],
        ["idlerotate"] = [s_position, s_rotation],
        ["emote"] = [("emoteId", Schema.Text)],
        ["chat"] = [("text", Schema.Text)],
        ["emoticon"] = [("emoticon", Schema.Text)],
        ["equip"] = [("guid", Schema.Text), ("state", Schema.Boolean), ("custom", Schema.Boolean), ("ownerId", Schema.Text)],
        ["sync"] =
        [
            s_position, s_rotation, ("special", Schema.Boolean), ("clip", Schema.Text), ("session", Schema.Integer), ("effect", Schema.Text), ("activityId", Schema.Text),
            ("cachedBuffStates", Schema.Record(("XPBoost", Schema.Boolean), ("CoinBoost", Schema.Boolean), ("SpeedBoost", Schema.Boolean))),
        ],
        ["buff"] = [("buffType", Schema.Integer), ("isEnabled", Schema.Boolean)],
        ["roommodified"] = [],
        ["roomupgraded"] = [],
        ["roomliked"] = [],
    };

    /// <summary>What only the owner of a player's room may tell its guests: they do as they are told, and follow.</summary>
    private static readonly string[] s_ownersOnly = ["roommodified", "roomupgraded"];

    /// <summary>These come with each step. All others make everybody's client fetch or show something, so there may not be too many.</summary>
    private static readonly string[] s_steps = ["move", "stop", "idlerotate", "sync"];

    /// <summary>What games tell again for each newcomer.</summary>
    private static readonly string[] s_toldAgain = ["sync", "move"];

    private readonly Dictionary<string, Room> m_rooms = [];

    /// <summary>How often somebody came into any room.</summary>
    private long m_arrivals;

    /// <summary>Those for whom something waits until its time has come.</summary>
    private readonly HashSet<Connection> m_hasty = [];

    public void Receive(Connection player, string? payload)
    {
        if (payload is not { Length: <= LongestMessage } || Json.Parse(payload) is not JsonObject message || message["message"].AsText() is not { } kind)
            return;
        if (kind == "join")
            Join(player, message["roomId"].AsText());
        else if (kind == "leave")
            Leave(player, withFarewell: true);
        else if (player.Room is { } room && s_passedOn.TryGetValue(kind, out var members) && (kind != "chat" || MaySay(player, message["text"].AsText()))
            // The id of a player's room holds its owner's guid.
            && (!s_ownersOnly.Contains(kind) || room.Id.Contains(player.Avatar, StringComparison.Ordinal))
            && (s_steps.Contains(kind) || player.RoomActions.Take(clock.GetUtcNow())))
            Relay(player, kind, members, message);
    }

    /// <summary>The player's own game has asked the word lists already, unless somebody changed it.</summary>
    private bool MaySay(Connection player, string? text) => text is { Length: <= LongestLine } && !mutes.IsMuted(player.Avatar) && world.MayBeSaid(text);

    /// <summary>Does what had to wait.</summary>
    public void Step()
    {
        foreach (var player in m_hasty.ToArray())
        {
            if (player.WaitingRoom is { } id && clock.GetUtcNow() >= player.NextJoin)
                Enter(player, id);
            if (player.WaitingSync != null && clock.GetUtcNow() >= player.NextSync)
                TellSync(player);
            if (player.WaitingRoom == null && player.WaitingSync == null)
                m_hasty.Remove(player);
        }
    }

    public void Leave(Connection player, bool withFarewell)
    {
        player.WaitingRoom = null;
        player.WaitingSync = null;
        m_hasty.Remove(player);
        if (withFarewell)
            player.Send(Wrap(new JsonObject { ["message"] = "bye" }));
        if (player.Room is not { } room)
            return;
        player.Room = null;
        room.Players.Remove(player);
        if (room.Players.Count == 0)
            m_rooms.Remove(room.Id);
        else
            Broadcast(room, new JsonObject { ["message"] = "left", ["userId"] = player.Avatar });
    }

    private void Relay(Connection player, string kind, (string Name, Validator IsValid)[] members, JsonObject message)
    {
        var known = new JsonObject { ["message"] = kind };
        foreach (var (name, isValid) in members)
        {
            if (!message.TryGetPropertyValue(name, out var value))
                continue;
            if (value != null && !isValid(value))
                return;
            known[name] = value.Clone();
        }
        known["avatarId"] = player.Avatar;
        if (kind == "sync")
        {
            // Others' comings make a client send these, however many they are.
            player.Forgive();
            player.WaitingSync = known;
            if (clock.GetUtcNow() >= player.NextSync)
                TellSync(player);
            else
                m_hasty.Add(player);
            return;
        }
        // In the order in which they came, or the avatar would jump back.
        if (player.WaitingSync != null)
            TellSync(player);
        TellOthers(player, kind, known);
    }

    private void TellSync(Connection player)
    {
        player.NextSync = clock.GetUtcNow() + s_betweenSyncs;
        TellOthers(player, "sync", player.WaitingSync!);
        player.WaitingSync = null;
    }

    /// <summary>
    /// Whoever comes makes all others tell again how they are and where they go. Only newcomers need to hear that: with three
    /// hundred on a beach, each would cost ninety thousand messages.
    /// </summary>
    private void TellOthers(Connection player, string kind, JsonObject message)
    {
        // Where it is meanwhile, the others have seen.
        var news = string.Join(' ', message.Where(static member => member.Key is not ("pos" or "rot")));
        var knowing = player.Told.TryGetValue(kind, out var told) && told.News == news ? told.Arrivals : 0;
        // Whoever hears of it may take the walk for ended.
        if (player.Told.TryGetValue("move", out var walk))
            player.Told["move"] = (walk.News, Math.Min(walk.Arrivals, knowing));
        if (s_toldAgain.Contains(kind))
            player.Told[kind] = (news, m_arrivals);
        Broadcast(player.Room!, message, other => other != player && other.Arrival > knowing);
    }

    private void Join(Connection player, string? id)
    {
        if (id is not { Length: > 0 and <= LongestId })
            return;
        if (player.Room?.Id == MakeKey(player, id))
        {
            Welcome(player, id);
            return;
        }
        Leave(player, withFarewell: false);
        player.WaitingRoom = id;
        if (clock.GetUtcNow() >= player.NextJoin)
            Enter(player, id);
        else
            m_hasty.Add(player);
    }

    private void Enter(Connection player, string id)
    {
        player.WaitingRoom = null;
        player.NextJoin = clock.GetUtcNow() + s_betweenJoins;
        var key = MakeKey(player, id);
        if (!m_rooms.TryGetValue(key, out var room))
            m_rooms[key] = room = new Room(key);
        Broadcast(room, new JsonObject { ["message"] = "joined", ["userId"] = player.Avatar });
        room.Players.Add(player);
        player.Room = room;
        player.Told.Clear();
        Welcome(player, id);
    }

    /// <summary>A game that is welcomed forgets whom it saw.</summary>
    private void Welcome(Connection player, string id)
    {
        player.Arrival = ++m_arrivals;
        player.Send(Wrap(new JsonObject
        {
            ["message"] = "welcome", ["roomId"] = id,
            ["existingUsers"] = new JsonArray([.. player.Room!.Players.Where(other => other != player).Select(static other => (JsonNode)other.Avatar)]),
        }));
    }

    /// <summary>Rooms of two realms are apart, whatever they are called.</summary>
    private static string MakeKey(Connection player, string id) => $"{player.Realm!.Id}/{id}";

    private static void Broadcast(Room room, JsonObject message, Func<Connection, bool>? isConcerned = null)
    {
        // Written once for all of them.
        ReadOnlyMemory<byte>? text = null;
        foreach (var player in room.Players)
            if (isConcerned == null || isConcerned(player))
                player.Send(text ??= Encoding.UTF8.GetBytes(Wrap(message).ToJsonString(Json.Options)));
    }

    private static JsonObject Wrap(JsonObject message) => new() { ["type"] = "chat", ["data"] = message.ToJsonString(Json.Options) };
}

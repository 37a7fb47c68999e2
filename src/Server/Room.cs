using System.Text;
using System.Text.Json.Nodes;

namespace Nuvra.Server;

/// <summary>The players who see each other.</summary>
internal sealed class Room(string id)
{
    public string Id { get; } = id;

    public List<Connection> Players { get; } = [];
}

/// <summary>Passes on what players in a room do. The sender never hears of its own message.</summary>
internal sealed class Rooms(Silences silences)
{
    private const int LongestMessage = 4000;
    private const int LongestId = 200;

    private static readonly HashSet<string> s_passedOn =
    [
        "move", "stop", "idlerotate", "emote", "chat", "emoticon", "equip", "sync", "buff", "roommodified", "roomupgraded", "roomliked",
    ];

    private readonly Dictionary<string, Room> m_rooms = [];

    public void Receive(Connection player, string? payload)
    {
        if (payload is not { Length: <= LongestMessage } || Json.Parse(payload) is not JsonObject message || message["message"].AsText() is not { } kind)
            return;
        if (kind == "join")
            Join(player, message["roomId"].AsText());
        else if (kind == "leave")
            Leave(player, withFarewell: true);
        else if (player.Room != null && s_passedOn.Contains(kind) && !(kind == "chat" && silences.IsSilent(player.Avatar)))
        {
            message["avatarId"] = player.Avatar;
            Tell(player.Room, message, except: player);
        }
    }

    public void Leave(Connection player, bool withFarewell)
    {
        if (withFarewell)
            player.Send(Wrap(new JsonObject { ["message"] = "bye" }));
        if (player.Room is not { } room)
            return;
        player.Room = null;
        room.Players.Remove(player);
        if (room.Players.Count == 0)
            m_rooms.Remove(room.Id);
        else
            Tell(room, new JsonObject { ["message"] = "left", ["userId"] = player.Avatar }, except: null);
    }

    private void Join(Connection player, string? id)
    {
        if (id is not { Length: > 0 and <= LongestId })
            return;
        Leave(player, withFarewell: false);
        // Rooms of two realms are apart, whatever they are called.
        var key = $"{player.Realm!.Id}/{id}";
        if (!m_rooms.TryGetValue(key, out var room))
            m_rooms[key] = room = new Room(key);
        player.Send(Wrap(new JsonObject
        {
            ["message"] = "welcome", ["roomId"] = id, ["existingUsers"] = new JsonArray([.. room.Players.Select(static other => (JsonNode)other.Avatar)]),
        }));
        Tell(room, new JsonObject { ["message"] = "joined", ["userId"] = player.Avatar }, except: null);
        room.Players.Add(player);
        player.Room = room;
    }

    private static void Tell(Room room, JsonObject message, Connection? except)
    {
        if (room.Players.Count == 0)
            return;
        // Written once for all of them.
        ReadOnlyMemory<byte> text = Encoding.UTF8.GetBytes(Wrap(message).ToJsonString(Json.Options));
        foreach (var player in room.Players)
            if (player != except)
                player.Send(text);
    }

    private static JsonObject Wrap(JsonObject message) => new() { ["type"] = "chat", ["data"] = message.ToJsonString(Json.Options) };
}

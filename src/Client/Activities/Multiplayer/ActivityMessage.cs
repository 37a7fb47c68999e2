using Newtonsoft.Json;

namespace Nuvra.Activities.Multiplayer.Messages;

/// <summary>
/// What the players of a game for two and the server tell each other. Each game has kinds of its own; they are read again
/// from <see cref="raw"/> as what they are.
/// </summary>
public class ActivityMessage
{
    public const string TYPE = "mpa";

    public string? type { get; set; }

    /// <summary>The kind, "mpt-…".</summary>
    public string? mpt { get; set; }

    /// <summary>The player's avatar; the server fills it in.</summary>
    public string? sender { get; set; }

    /// <summary>The whole text as it came.</summary>
    [JsonIgnore] public string raw { get; set; } = "";
}

/// <summary>The session that the player's own request made or found.</summary>
public sealed class RoomStateMessage : ActivityMessage
{
    public int id { get; set; }

    /// <summary>Whose client decides in the game.</summary>
    public string? owner { get; set; }
    public string? activity { get; set; }

    /// <summary>Avatars by team and place; none for a free place.</summary>
    public string?[][]? teams { get; set; }
    public int playerCount { get; set; }
    public int maxPlayers { get; set; }
}

/// <summary>Somebody has come.</summary>
public sealed class JoinMessage : ActivityMessage
{
    public string? id { get; set; }
    public int team { get; set; }
    public int slot { get; set; }
}

/// <summary>Somebody has gone before the game began.</summary>
public sealed class LeaveMessage : ActivityMessage
{
    public string? id { get; set; }
    public int team { get; set; }
    public int slot { get; set; }
}

/// <summary>The game has loaded here.</summary>
public sealed class PlayerReadyMessage : ActivityMessage
{
    public PlayerReadyMessage() => (type, mpt) = (TYPE, "mpt-ready");
}

/// <summary>Asks for the session's end, and tells of it.</summary>
public sealed class EndMessage : ActivityMessage
{
    public enum EndReason
    {
        UserLeft = 0,
        MatchmakingTimeout = 1,
        LoadingTimeout = 2,
        ActivityComplete = 3,
    }

    public EndMessage() => (type, mpt) = (TYPE, "mpt-end");

    public EndReason reason { get; set; }

    /// <summary>Who left.</summary>
    public string? who { get; set; }
}

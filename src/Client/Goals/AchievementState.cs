using Newtonsoft.Json.Linq;

namespace Nuvra.Client.Goals;

/// <summary>NOT BUILT YET: how far one condition of an achievement is. What its kind adds is not kept.</summary>
public class AchievementState
{
    public string? id { get; set; }

    /// <summary>The kind of condition.</summary>
    public string? type { get; set; }

    public int index { get; set; }
}

/// <summary>Refuses states of a kind that the client does not know.</summary>
public sealed class AchievementStateConverter : JsonCreationConverter<AchievementState>
{
    private static readonly string[] KINDS =
    [
        "enter-room", "earn-currency", "reach-rank", "enter-player-room", "buy-item", "play-game", "buy-room", "add-friend", "send-mail",
        "avatar-age", "claim-daily", "claim-mission", "daily-login", "host-guests", "get-emoticon", "leaderboard", "daily-riddle",
        "activity-event", "room-likes",
    ];

    protected override AchievementState? Create(Type objectType, JObject jsonObject) =>
        KINDS.Contains(((string?)jsonObject["type"])?.ToLowerInvariant()) ? new AchievementState() : null;
}

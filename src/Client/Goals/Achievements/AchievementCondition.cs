using Newtonsoft.Json;
using Newtonsoft.Json.Linq;

namespace Nuvra.Client.Goals;

/// <summary>
/// A goal of an achievement. While the achievement can be won it listens to what happens, or looks at the player's record, and
/// counts. Its public properties are the settings of its entry in the list of achievements.
/// </summary>
/// <param name="fresh">A count that begins.</param>
public abstract class AchievementCondition(AchievementState fresh)
{
    /// <summary>How far it is: this is kept in the player's record.</summary>
    [JsonIgnore] public AchievementState state { get; set; } = fresh;

    /// <summary>It has counted since its achievement last looked.</summary>
    [JsonIgnore] public bool dirty { get; set; }

    /// <summary>The word for its kind in files and records.</summary>
    [JsonIgnore] public abstract string TYPE { get; }

    [JsonIgnore] public string type => TYPE;

    /// <summary>Begins to listen. Some kinds also count what the player had before.</summary>
    public virtual void Start() { }

    public virtual void Stop() { }

    /// <summary>Once a frame, after all that happened in it.</summary>
    public virtual void Update() { }

    public abstract int Current();

    public abstract int Goal();

    public bool IsComplete() => Current() >= Goal();

    /// <summary>Anything will do where nothing is wanted in particular.</summary>
    protected static bool Fits(string? wanted, string? found) => string.IsNullOrEmpty(wanted) || wanted == found;
}

/// <summary>A goal that is reached by a number.</summary>
/// <param name="fresh">A count that begins.</param>
public abstract class AchievementCountCondition(AchievementCountState fresh) : AchievementCondition(fresh)
{
    protected AchievementCountState myState => (AchievementCountState)state;

    public override int Current() => myState.count;
}

/// <summary>How far a goal is, as the player's record keeps it. Each kind has a class of its own.</summary>
public abstract class AchievementState
{
    /// <summary>Of the achievement.</summary>
    public string? id { get; set; }

    /// <summary>The kind of goal.</summary>
    public string? type { get; set; }

    /// <summary>Which of the achievement's goals it is, from 0.</summary>
    public int index { get; set; }
}

/// <summary>What most kinds keep.</summary>
public abstract class AchievementCountState : AchievementState
{
    public int count { get; set; }
}

/// <summary>Makes the goals of achievements by their "type".</summary>
public sealed class AchivementConditionConverter : JsonCreationConverter<AchievementCondition>
{
    private static readonly Dictionary<string, Func<AchievementCondition>> KINDS = new()
    {
        [AchievementConditionEnterRoom.TYPE_NAME] = static () => new AchievementConditionEnterRoom(),
        [AchievementConditionEarnCurrency.TYPE_NAME] = static () => new AchievementConditionEarnCurrency(),
        [AchievementConditionReachRank.TYPE_NAME] = static () => new AchievementConditionReachRank(),
        [AchievementConditionEnterPlayerRoom.TYPE_NAME] = static () => new AchievementConditionEnterPlayerRoom(),
        [AchievementConditionBuyItem.TYPE_NAME] = static () => new AchievementConditionBuyItem(),
        [AchievementConditionPlayGame.TYPE_NAME] = static () => new AchievementConditionPlayGame(),
        [AchievementConditionBuyRoom.TYPE_NAME] = static () => new AchievementConditionBuyRoom(),
        [AchievementConditionAddFriend.TYPE_NAME] = static () => new AchievementConditionAddFriend(),
        [AchievementConditionSendMail.TYPE_NAME] = static () => new AchievementConditionSendMail(),
        [AchievementConditionAvatarAge.TYPE_NAME] = static () => new AchievementConditionAvatarAge(),
        [AchievementConditionClaimDaily.TYPE_NAME] = static () => new AchievementConditionClaimDaily(),
        [AchievementConditionClaimMission.TYPE_NAME] = static () => new AchievementConditionClaimMission(),
        [AchievementConditionDailyLogin.TYPE_NAME] = static () => new AchievementConditionDailyLogin(),
        [AchievementConditionHostGuests.TYPE_NAME] = static () => new AchievementConditionHostGuests(),
        [AchievementConditionGetEmoticon.TYPE_NAME] = static () => new AchievementConditionGetEmoticon(),
        [AchievementConditionLeaderboard.TYPE_NAME] = static () => new AchievementConditionLeaderboard(),
        [AchievementConditionDailyRiddle.TYPE_NAME] = static () => new AchievementConditionDailyRiddle(),
        [AchievementConditionActivityEvent.TYPE_NAME] = static () => new AchievementConditionActivityEvent(),
        [AchievementConditionGetRoomLikes.TYPE_NAME] = static () => new AchievementConditionGetRoomLikes(),
        [AchievementConditionPlaceFurniture.TYPE_NAME] = static () => new AchievementConditionPlaceFurniture(),
    };

    public static IEnumerable<string> kinds => KINDS.Keys;

    protected override AchievementCondition? Create(Type objectType, JObject jsonObject) => Make(jsonObject);

    /// <summary>A new goal of the kind that the object names; none for an unknown one.</summary>
    internal static AchievementCondition? Make(JObject jsonObject) =>
        KINDS.GetValueOrDefault(((string?)jsonObject["type"])?.ToLowerInvariant() ?? "")?.Invoke();
}

/// <summary>Makes what the player's record keeps of those goals.</summary>
public sealed class AchievementStateConverter : JsonCreationConverter<AchievementState>
{
    protected override AchievementState? Create(Type objectType, JObject jsonObject) => AchivementConditionConverter.Make(jsonObject)?.state;
}

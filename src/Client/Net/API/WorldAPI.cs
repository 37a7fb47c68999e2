using Nuvra.Protocol;

namespace Nuvra.Client.API;

public static class ZoneAPI
{
    public static void GetZoneHeaders(Action<bool, ZoneHeaderModel[]?>? callback) => Api.Send(
        GameClient.instance, new EventRequest("zone/headers"),
        "[ZoneAPI] Could not fetch zone header data ", "[ZoneAPI] Could not parse zone header data ",
        Api.CountedJson<ZoneHeaderModel>(static count => $"[ZoneAPI] Got zone list - {count} zones found."), callback);

    public static void GetZone(string name, Action<bool, ZoneModel?>? callback) => Api.Send(
        GameClient.instance, new EventRequest("zone/get_lzs").AddData("name", name),
        "[ZoneAPI] Could not get zone data ", "[ZoneAPI] Could not parse zone data ", Api.CompressedJson<ZoneModel>(), callback);
}

public static class MissionAPI
{
    /// <summary>Two lists, each compressed.</summary>
    public sealed class MissionResponseData
    {
        public string? mission { get; set; }
        public string? story { get; set; }
    }

    public static void GetMissionData(Action<bool, MissionModel[]?, StorylineModel[]?> callback) => Api.SendForLong(
        GameClient.instance, new EventRequest("mission/get_data_lzs"),
        "[MissionAPI] Could not fetch mission data ", "[MissionAPI] Could not parse mission data ", Read,
        (success, lists) => callback(success, lists.Missions, lists.Storylines));

    public static (MissionModel[]? Missions, StorylineModel[]? Storylines) Read(string text)
    {
        var lists = text.AsModel<MissionResponseData>()!;
        return (Api.ReadEntries<MissionModel>(LzString.Decompress(lists.mission!)), Api.ReadEntries<StorylineModel>(LzString.Decompress(lists.story!)));
    }
}

public static class EventAPI
{
    public static void GetEvents(Action<bool, EventModel[]?>? callback) => Api.Send(
        GameClient.instance, new EventRequest("events/list"),
        "[EventAPI] Could not fetch event data ", "[EventAPI] Could not parse event data ",
        Api.CountedJson<EventModel>(static count => $"[EventAPI] Got {count} events."), callback);

    public static void ReportMissionProgress(string eventId, string missionName, int score, Action<bool>? callback) => Api.Send(
        GameClient.instance, new EventRequest("events/progress").AddData("eventId", eventId).AddData("missionName", missionName).AddData("score", score),
        "[EventAPI] Could not report event mission complete ", callback);
}

public static class LeaderboardAPI
{
    public enum Timespan
    {
        Weekly = 0,
        AllTime = 1,
    }

    private const string FAILURE = "[LeaderboardAPI] Could not get leaderboard data ";
    private const string UNREADABLE = "[LeaderboardAPI] Could not parse leaderboard data ";

    public static string MakeQualifiedLeaderboardName(string activityId, Timespan timespan) => timespan switch
    {
        Timespan.AllTime => $"{activityId}_alltime",
        Timespan.Weekly => $"{activityId}_timespan",
        _ => activityId,
    };

    public static void GetMyStatus(string userId, string[] leaderboards, Action<bool, LeaderboardStatus[]?>? callback) => Api.Send(
        GameClient.instance, new EventRequest("leaderboard/status").AddData("guid", userId).AddData("leaderboard", leaderboards),
        FAILURE, UNREADABLE, Api.Json<LeaderboardStatus[]>(), callback);

    public static void GetLeaderboard(string game, Timespan timespan, int recordCount, Action<bool, GameScore[]?>? callback) =>
        Get(game, timespan, "top", recordCount, callback);

    public static void GetAroundMe(string game, Timespan timespan, int recordCount, Action<bool, GameScore[]?>? callback) =>
        Get(game, timespan, "aroundme", recordCount, callback);

    private static void Get(string game, Timespan timespan, string sort, int recordCount, Action<bool, GameScore[]?>? callback) => Api.Send(
        GameClient.instance,
        new EventRequest("leaderboard/get")
            .AddData("game", game).AddData("leaderboard", timespan == Timespan.AllTime ? "alltime" : "timespan").AddData("sort", sort).AddData("rows", recordCount),
        FAILURE, UNREADABLE, Api.Json<GameScore[]>(), callback);

    public static void SubmitScore(string avatarId, string game, int score, Action<bool>? callback) => Api.Send(
        GameClient.instance,
        new EventRequest("leaderboard/submit").AddData("game", game).AddData("score", score).AddData("i", CalculateIntegrity(avatarId, game, score)),
        "[LeaderboardAPI] Could not submit score! ", callback);

    private static string CalculateIntegrity(string avatarId, string game, int score) =>
        ScoreSignature.Make(AuthClient.instance?.loginToken ?? "", avatarId, game, score);
}

public static class DailyBonusAPI
{
    public static void GetStatus(Action<bool, DailyBonusModel?>? callback) => Api.Send(
        GameClient.instance, new EventRequest("daily_bonus/status"),
        "[DailyBonusAPI] Could not get daily bonus data ", "[DailyBonusAPI] Could not parse daily bonus data ", Api.Json<DailyBonusModel>(), callback);

    public static void SetClaimed(Action<bool>? callback) => Api.Send(
        GameClient.instance, new EventRequest("daily_bonus/claim"), "[DailyBonusAPI] Could not set claim to daily bonus ", callback);
}

public static class BlogAPI
{
    /// <summary>Gets the number of the newest post.</summary>
    public static void GetPost(Action<bool, int>? callback) => Api.Send(
        GameClient.instance, new EventRequest("blog/post"),
        "[BlogAPI] Could not get blog post data ", "[BlogAPI] Could not parse blog post data ", Api.Json<int>(), callback);
}

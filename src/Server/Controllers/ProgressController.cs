using System.Text.Json.Nodes;
using Nuvra.Protocol;

namespace Nuvra.Server.Controllers;

/// <summary>Missions, events, games, scores and the bonus of the day.</summary>
internal sealed class ProgressController : Controller
{
    private const int MostRows = 100;
    private const long DayMilliseconds = 24 * 60 * 60 * 1000;

    private long Today => Server.NowMilliseconds / DayMilliseconds;

    protected override void Register()
    {
        Server.OnGame("mission/get_data_lzs", request => Server.World.FindMissions(Server.NowMilliseconds).For(request.Connection).Cached());
        Server.OnGame("events/list", request =>
            Server.World.Events.At(Server.NowMilliseconds) is { } turn ? List([Server.EventScores.Describe(turn, request.Connection)]) : new JsonArray());
        Server.OnGame("events/progress", ReportProgress);
        Server.OnGame("leaderboard/get", GetBoard);
        Server.OnGame("leaderboard/status", GetStandings);
        Server.OnGame("leaderboard/submit", Submit);
        Server.OnGame("daily_bonus/status", GetBonus);
        Server.OnGame("daily_bonus/claim", ClaimBonus);
        Server.OnGame("blog/post", _ => Server.World.BlogPosts);
        Server.OnGame("mpactivity/start", request =>
        {
            Server.Sessions.Start(request.Connection, request.Text("activity"), request.Numbers("teams"));
            return null;
        });
        Server.OnGame("mpactivity/join", request =>
        {
            Server.Sessions.Join(request.Connection, request.Number("id"));
            return null;
        });
        Server.OnGame("mpactivity/leave", request =>
        {
            Server.Sessions.Leave(request.Connection);
            return null;
        });
    }

    private JsonNode? ReportProgress(Request request)
    {
        var (id, name, score) = (request.Text("eventId"), request.Text("missionName"), request.Number("score"));
        if (Server.World.Events.At(Server.NowMilliseconds) is not { IsRunning: true } turn || turn.Id != id)
            throw NotFound("No such event runs");
        var mission = turn.Missions.Find(known => known.Name == name) ?? throw NotFound("The event has no such mission");
        if (mission.Game is { } game && !Server.Packages.MayReach(game, score))
            throw Unfit("Nobody can have this score");
        return Server.EventScores.Add(turn, mission, request.Connection.Avatar, score) ? null : throw Unfit("This mission counts no more");
    }

    private JsonNode? Submit(Request request)
    {
        var (avatar, game, score) = (request.Connection.Avatar, request.Text("game"), request.Number("score"));
        if (request.Text("i") != ScoreSignature.Make(request.Connection.Account!.Token, avatar, game, score))
            throw Unfit("The score is not sound");
        if (!Server.Packages.MayReach(game, score))
            throw Unfit("Nobody can have this score");
        Server.Scores.Add(game, avatar, score);
        return null;
    }

    private JsonNode GetBoard(Request request)
    {
        var week = request.Text("leaderboard") == "alltime" ? Scores.AllTime : Server.Scores.Week;
        var around = request.Text("sort") == "aroundme" ? request.Connection.Avatar : null;
        return List(Server.Scores.Read(request.Text("game"), week, Math.Clamp(request.Number("rows"), 0, MostRows), around).Select(static row => new JsonObject
        {
            ["avatar"] = row.Avatar, ["rank"] = row.Rank, ["score"] = row.Score, ["time"] = row.Time,
        }));
    }

    /// <summary>Only boards on which the avatar stands: no place is better than 0, so nobody could ever improve on it.</summary>
    private JsonNode GetStandings(Request request)
    {
        var avatar = request.Text("guid");
        return List(request.Texts("leaderboard").Select(name =>
        {
            var isAllTime = name.EndsWith("_alltime", StringComparison.Ordinal);
            var game = isAllTime || name.EndsWith("_timespan", StringComparison.Ordinal) ? name[..name.LastIndexOf('_')] : name;
            var (rank, score) = Server.Scores.FindPlace(game, isAllTime ? Scores.AllTime : Server.Scores.Week, avatar);
            return new JsonObject { ["leaderboard"] = name, ["rank"] = rank, ["score"] = score };
        }).Where(static standing => (int)standing["rank"]! > 0));
    }

    private JsonNode GetBonus(Request request)
    {
        var avatar = request.Connection.Avatar;
        var (claims, claimedOn) = ReadBonus(avatar);
        var claimed = claimedOn == Today;
        var day = claimed ? claims - 1 : claims;
        return new JsonObject { ["claimed"] = claimed, ["currentDay"] = day, ["rewards"] = Server.World.DailyBonus.RoundOf(day, claims, Server.Avatars.FindPart(avatar, "wearable", "emoticons")!) };
    }

    /// <summary>A second claim on a day changes nothing: the end of a player's first tour claims as well.</summary>
    private JsonNode? ClaimBonus(Request request)
    {
        var (claims, claimedOn) = ReadBonus(request.Connection.Avatar);
        if (claimedOn != Today)
            Database.Change("INSERT OR REPLACE INTO dailyBonus (avatar, claims, claimedOn) VALUES (?1, ?2, ?3)", request.Connection.Avatar, claims + 1, Today);
        return null;
    }

    private (int Claims, long ClaimedOn) ReadBonus(string avatar) =>
        Database.ReadOne("SELECT claims, claimedOn FROM dailyBonus WHERE avatar = ?1", static row => (row.GetInt32(0), row.GetInt64(1)), avatar);
}

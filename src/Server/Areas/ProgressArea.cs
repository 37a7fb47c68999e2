using System.Text.Json.Nodes;
using Nuvra.Protocol;

namespace Nuvra.Server.Areas;

/// <summary>Missions, events, games, scores and the bonus of the day.</summary>
internal sealed class ProgressArea : Area
{
    private const int AllTime = 0;
    private const int MostRows = 100;
    private const long DayMilliseconds = 24 * 60 * 60 * 1000;

    private long Today => Server.NowMilliseconds / DayMilliseconds;

    /// <summary>Number of the week, which begins on Monday; 1970 began on a Thursday.</summary>
    private int Week => (int)((Today + 3) / 7) + 1;

    protected override void Register()
    {
        Server.OnGame("mission/get_data_lzs", _ => Server.World.Missions.Clone());
        Server.OnGame("events/list", _ => Server.World.Events.Clone());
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
        var guid = request.Text("eventId");
        if (!Server.World.Events.Any(known => known!["eventId"].AsText() == guid))
            throw NotFound("There is no such event");
        // An event has its own leaderboard.
        Score(guid, request.Connection.Avatar, request.Number("score"));
        return null;
    }

    private JsonNode? Submit(Request request)
    {
        var (avatar, game, score) = (request.Connection.Avatar, request.Text("game"), request.Number("score"));
        if (request.Text("i") != ScoreSeal.Make(request.Connection.Account!.Token, avatar, game, score))
            throw Unfit("The score is not sound");
        Score(game, avatar, score);
        return null;
    }

    /// <summary>Keeps the score where it is the player's best.</summary>
    private void Score(string game, string avatar, int score) => Database.Together(() =>
    {
        foreach (var week in new[] { AllTime, Week })
            Database.Change(
                "INSERT INTO scores (game, week, avatar, score, time) VALUES (?1, ?2, ?3, ?4, ?5) ON CONFLICT DO UPDATE SET score = ?4, time = ?5 WHERE ?4 > score",
                game, week, avatar, score, Server.NowMilliseconds);
    });

    private JsonNode GetBoard(Request request)
    {
        var game = request.Text("game");
        var week = request.Text("leaderboard") == "alltime" ? AllTime : Week;
        var rows = Math.Clamp(request.Number("rows"), 0, MostRows);
        var first = request.Text("sort") == "aroundme" ? Math.Max(0, FindPlace(game, week, request.Connection.Avatar).Rank - 1 - rows / 2) : 0;
        var rank = first;
        return List(Database.Read("SELECT avatar, score, time FROM scores WHERE game = ?1 AND week = ?2 ORDER BY score DESC, time, avatar LIMIT ?3 OFFSET ?4", row => new JsonObject
        {
            ["avatar"] = row.GetString(0), ["rank"] = ++rank, ["score"] = row.GetInt32(1), ["time"] = row.GetInt64(2),
        }, game, week, rows, first));
    }

    /// <summary>Only boards on which the avatar stands: no place is better than 0, so nobody could ever improve on it.</summary>
    private JsonNode GetStandings(Request request)
    {
        var avatar = request.Text("guid");
        return List(request.Texts("leaderboard").Select(name =>
        {
            var isAllTime = name.EndsWith("_alltime", StringComparison.Ordinal);
            var game = isAllTime || name.EndsWith("_timespan", StringComparison.Ordinal) ? name[..name.LastIndexOf('_')] : name;
            var (rank, score) = FindPlace(game, isAllTime ? AllTime : Week, avatar);
            return new JsonObject { ["leaderboard"] = name, ["rank"] = rank, ["score"] = score };
        }).Where(static standing => (int)standing["rank"]! > 0));
    }

    /// <summary>The place on a board, from 1, and the score there; 0 and 0 for somebody who is not on it. Who was first with a score is ahead.</summary>
    private (int Rank, int Score) FindPlace(string game, int week, string avatar) => Database.ReadOne("""
        SELECT (SELECT COUNT(*) FROM scores WHERE game = ?1 AND week = ?2 AND (score > mine.score OR score = mine.score AND (time, avatar) < (mine.time, mine.avatar))) + 1, score
        FROM scores AS mine WHERE game = ?1 AND week = ?2 AND avatar = ?3
        """, static row => (row.GetInt32(0), row.GetInt32(1)), game, week, avatar);

    private JsonNode GetBonus(Request request)
    {
        var (claims, claimedOn) = ReadBonus(request.Connection.Avatar);
        var claimed = claimedOn == Today;
        return new JsonObject { ["claimed"] = claimed, ["currentDay"] = claimed ? claims - 1 : claims, ["rewards"] = new JsonArray() };
    }

    private JsonNode? ClaimBonus(Request request)
    {
        var (claims, claimedOn) = ReadBonus(request.Connection.Avatar);
        if (claimedOn == Today)
            throw Unfit("Come back tomorrow");
        Database.Change("INSERT OR REPLACE INTO dailyBonus (avatar, claims, claimedOn) VALUES (?1, ?2, ?3)", request.Connection.Avatar, claims + 1, Today);
        return null;
    }

    private (int Claims, long ClaimedOn) ReadBonus(string avatar) =>
        Database.ReadOne("SELECT claims, claimedOn FROM dailyBonus WHERE avatar = ?1", static row => (row.GetInt32(0), row.GetInt64(1)), avatar);
}

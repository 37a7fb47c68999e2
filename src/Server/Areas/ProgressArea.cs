using System.Text.Json.Nodes;
using Microsoft.Data.Sqlite;
using Nuvra.Protocol;

namespace Nuvra.Server.Areas;

/// <summary>Missions, events, scores and the bonus of the day.</summary>
internal sealed class ProgressArea : Area
{
    private const int AllTime = 0;
    private const int MostRows = 100;
    private const long DayMilliseconds = 24 * 60 * 60 * 1000;

    protected override void Register()
    {
        Server.OnGame("mission/get_data_lzs", _ => Server.World.Missions.Clone());
        Server.OnGame("events/list", _ => Server.World.Events.Clone());
        Server.OnGame("events/progress", request =>
        {
            Score($"event:{request.Text("eventId")}", request.Connection.Avatar, request.Number("score"));
            return null;
        });
        Server.OnGame("leaderboard/get", GetBoard);
        Server.OnGame("leaderboard/status", GetStanding);
        Server.OnGame("leaderboard/submit", Submit);
        Server.OnGame("daily_bonus/status", BonusStatus);
        Server.OnGame("daily_bonus/claim", ClaimBonus);
        Server.OnGame("blog/post", _ => 1);
        foreach (var name in new[] { "mpactivity/start", "mpactivity/join", "mpactivity/leave" })
            Server.OnGame(name, static _ => throw new RefusedException(RefusedException.NotFound, "There are no games for two yet"));
    }

    /// <summary>Weeks since 1970, from 1.</summary>
    private int Week => (int)(Server.NowMilliseconds / (7 * DayMilliseconds)) + 1;

    private JsonNode? Submit(Request request)
    {
        var (avatar, game, score) = (request.Connection.Avatar, request.Text("game"), request.Number("score"));
        if (request.Text("i") != ScoreSeal.Make(request.Connection.Account!.Token, avatar, game, score))
            throw new RefusedException(RefusedException.BadRequest, "The score is not sound");
        Score(game, avatar, score);
        return null;
    }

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
        var first = request.Text("sort") == "aroundme" ? Math.Max(0, Rank(game, week, request.Connection.Avatar) - 1 - rows / 2) : 0;
        var rank = first;
        return List(Database.Read("SELECT avatar, score, time FROM scores WHERE game = ?1 AND week = ?2 ORDER BY score DESC, time LIMIT ?3 OFFSET ?4", row => new JsonObject
        {
            ["avatar"] = row.GetString(0), ["rank"] = ++rank, ["score"] = row.GetInt32(1), ["time"] = row.GetInt64(2),
        }, game, week, rows, first));
    }

    private JsonNode GetStanding(Request request)
    {
        var avatar = request.Text("guid");
        return List(request.Texts("leaderboard").Select(name =>
        {
            var isAllTime = name.EndsWith("_alltime", StringComparison.Ordinal);
            var game = name.Replace("_alltime", "").Replace("_timespan", "");
            var week = isAllTime ? AllTime : Week;
            return new JsonObject
            {
                ["leaderboard"] = name, ["rank"] = Rank(game, week, avatar),
                ["score"] = Database.ReadOne("SELECT score FROM scores WHERE game = ?1 AND week = ?2 AND avatar = ?3", ReadNumber, game, week, avatar),
            };
        }));
    }

    /// <summary>The place on a board, from 1; 0 for nobody.</summary>
    private int Rank(string game, int week, string avatar)
    {
        var score = Database.ReadOne("SELECT score FROM scores WHERE game = ?1 AND week = ?2 AND avatar = ?3", static row => (int?)row.GetInt32(0), game, week, avatar);
        return score == null ? 0 : (int)Database.Count("SELECT COUNT(*) FROM scores WHERE game = ?1 AND week = ?2 AND score > ?3", game, week, score) + 1;
    }

    private long Today => Server.NowMilliseconds / DayMilliseconds;

    private JsonNode BonusStatus(Request request)
    {
        var (day, claimedOn) = ReadBonus(request.Connection.Avatar);
        return new JsonObject { ["claimed"] = claimedOn == Today, ["currentDay"] = day, ["rewards"] = new JsonArray() };
    }

    private JsonNode? ClaimBonus(Request request)
    {
        var (day, claimedOn) = ReadBonus(request.Connection.Avatar);
        if (claimedOn != Today)
            Database.Change("INSERT OR REPLACE INTO dailyBonus (avatar, day, claimedOn) VALUES (?1, ?2, ?3)", request.Connection.Avatar, day + 1, Today);
        return null;
    }

    private (int Day, long ClaimedOn) ReadBonus(string avatar) =>
        Database.ReadOne("SELECT day, claimedOn FROM dailyBonus WHERE avatar = ?1", static row => (row.GetInt32(0), row.GetInt64(1)), avatar);

    private static int ReadNumber(SqliteDataReader row) => row.GetInt32(0);
}

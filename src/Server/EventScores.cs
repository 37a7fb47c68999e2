using System.Text.Json.Nodes;

namespace Nuvra.Server;

/// <summary>What players have reached in the missions of events. The sum of it is their place on the event's leaderboard.</summary>
internal sealed class EventScores(Database database, Scores scores)
{
    private sealed record Entry(string Mission, int Score, int Reports);

    /// <summary>Counts a report. False if there were enough of them.</summary>
    /// <param name="turn">The event, which runs.</param>
    /// <param name="mission">Its mission.</param>
    /// <param name="avatar">Who has reached something.</param>
    /// <param name="reported">A game's score; for other missions the event knows better.</param>
    public bool Add(EventTurn turn, EventMission mission, string avatar, int reported)
    {
        var entries = Read(turn.Id, avatar);
        var old = entries.Find(entry => entry.Mission == mission.Name) ?? new Entry(mission.Name, 0, 0);
        if (old.Reports >= mission.MostReports)
            return false;
        var score = mission.Scoring switch
        {
            Scoring.OneTime => mission.Value,
            Scoring.Cumulative => old.Score + mission.Value,
            _ => Math.Max(old.Score, reported),
        };
        entries.Remove(old);
        entries.Add(new Entry(mission.Name, score, old.Reports + 1));
        var sum = entries.Sum(entry => entry.Score * (double)(turn.Missions.Find(known => known.Name == entry.Mission)?.Weight ?? 1));
        database.RunInTransaction(() =>
        {
            database.Change("INSERT OR REPLACE INTO eventScores (event, avatar, mission, score, reports) VALUES (?1, ?2, ?3, ?4, ?5)", turn.Id, avatar, mission.Name, score, old.Reports + 1);
            scores.Add(turn.Id, avatar, (int)Math.Min(Math.Round(sum), int.MaxValue));
        });
        return true;
    }

    /// <summary>The event as its player gets it.</summary>
    public JsonNode Describe(EventTurn turn, Connection player)
    {
        var entries = Read(turn.Id, player.Avatar);
        var described = turn.Texts.For(player).DeepClone();
        (described["eventId"], described["leaderboardGuid"], described["eventState"], described["startTime"], described["endTime"]) = (turn.Id, turn.Id, turn.State, turn.Start, turn.End);
        described["missions"] = new JsonArray([.. turn.Missions.Select(mission => (JsonNode)new JsonObject
        {
            ["name"] = mission.Name, ["scoringType"] = mission.Scoring.ToString(), ["value"] = mission.Value, ["weight"] = mission.Weight, ["attempts"] = mission.Attempts,
            ["playerAttempts"] = entries.Find(entry => entry.Mission == mission.Name)?.Reports ?? 0, ["resetTime"] = 0,
        })]);
        return described;
    }

    /// <summary>For the player's own record.</summary>
    public JsonArray Of(EventTurn turn, string avatar) => new([.. Read(turn.Id, avatar).Select(entry => (JsonNode)new JsonObject
    {
        ["eventId"] = turn.Id, ["missionName"] = entry.Mission, ["score"] = entry.Score, ["timesCompleted"] = entry.Reports,
    })]);

    private List<Entry> Read(string turn, string avatar) => database.Read(
        "SELECT mission, score, reports FROM eventScores WHERE event = ?1 AND avatar = ?2", static row => new Entry(row.GetString(0), row.GetInt32(1), row.GetInt32(2)), turn, avatar);
}

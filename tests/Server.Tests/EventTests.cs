using System.Text.Json.Nodes;
using Nuvra.Protocol;

namespace Nuvra.Server.Tests;

/// <summary>Timed events as the server counts them, whatever a client says. The test world begins on the first day of an event's turn.</summary>
public sealed class EventTests : IDisposable
{
    private static readonly TimeSpan s_turn = TimeSpan.FromDays(14);

    private readonly TestWorld m_world = new();

    public void Dispose() => m_world.Dispose();

    [Fact]
    public void Events_take_turns_for_ever()
    {
        var player = m_world.Player();
        var names = new List<string>();
        for (var turn = 0; turn < 5; turn++)
        {
            Assert.Equal("Preview", State(player));
            m_world.Pass(TimeSpan.FromDays(2));
            Assert.Equal("Active", State(player));
            var shown = Event(player);
            names.Add((string)shown["name"]!);
            // All that an event names is there, under a name that no earlier turn had.
            var known = JsonNode.Parse(LzString.Decompress((string)player.Get("mission/get_data_lzs")["mission"]!))!.AsArray().Select(static mission => (string)mission!["name"]!).ToHashSet();
            Assert.All(shown["missions"]!.AsArray(), mission => Assert.Contains((string)mission!["name"]!, known));
            m_world.Pass(TimeSpan.FromDays(9.4));
            Assert.Equal("Active", State(player));
            m_world.Pass(TimeSpan.FromDays(0.1));
            Assert.Equal("Ended", State(player));
            m_world.Pass(TimeSpan.FromDays(2.5));
        }
        Assert.Equal(names[0], names[4]);
        Assert.Equal(4, names.Distinct().Count());
    }

    /// <summary>Each case: how a mission scores, how many reports of what come, how many of them count, and the mission's score.</summary>
    [Theory]
    [InlineData("OneTime", 9999, 8, 6, 50)]
    [InlineData("Cumulative", 9999, 31, 30, 300)]
    [InlineData("BestActivityScore", 700, 11, 10, 700)]
    [InlineData("BestActivityScore", 0, 1, 1, 0)]
    public void The_server_knows_what_a_report_is_worth(string scoring, int sent, int reports, int counted, int score)
    {
        m_world.Pass(TimeSpan.FromDays(3));
        var player = m_world.Player();
        var shown = Event(player);
        var mission = shown["missions"]!.AsArray().First(entry => (string?)entry!["scoringType"] == scoring)!;
        var report = new { eventId = (string)shown["eventId"]!, missionName = (string)mission["name"]!, score = sent };
        var accepted = Enumerable.Range(0, reports).Count(_ => (string?)player.Ask("events/progress", report)["type"] == "eventResponse");
        m_world.KillAndRestart();
        player = m_world.Enter(m_world.Gateway().Get("auth/login", new { username = (string)player.Account!["username"]!, password = (string)player.Account["password"]! }));
        var kept = Assert.Single(player.Get("avatar/get", new { guid = player.Avatar })["events"]!.AsArray())!;
        Assert.Equal((counted, counted, score), (accepted, (int)kept["timesCompleted"]!, (int)kept["score"]!));
        Assert.Equal(counted, (int)Event(player)["missions"]!.AsArray().First(entry => (string?)entry!["name"] == report.missionName)!["playerAttempts"]!);
        Assert.Equal((int)Math.Round(score * (double)mission["weight"]!), (int)Board(player, report.eventId).Single()["score"]!);
    }

    [Fact]
    public void Only_what_was_done_for_an_event_stands_on_its_board()
    {
        var player = m_world.Player();
        var shown = Event(player);
        var (id, mission) = ((string)shown["eventId"]!, (string)shown["missions"]![0]!["name"]!);
        Assert.Equal(404, player.Fail("events/progress", new { eventId = id, missionName = mission, score = 5 }));
        m_world.Pass(TimeSpan.FromDays(2));
        Assert.Equal(404, player.Fail("events/progress", new { eventId = id, missionName = "another", score = 5 }));
        Assert.Equal(400, player.Fail("leaderboard/submit", new { game = id, score = 5, i = ScoreSignature.Make((string)player.Login!["id"]!, player.Avatar, id, 5) }));
        var game = new { eventId = id, missionName = (string)shown["missions"]!.AsArray().First(static entry => (string?)entry!["scoringType"] == "BestActivityScore")!["name"]! };
        foreach (var score in new[] { int.MinValue, int.MaxValue })
            Assert.Equal(400, player.Fail("events/progress", new { game.eventId, game.missionName, score }));
        Assert.Empty(Board(player, id));

        // The last in the list is not worse than the first: their points add up.
        var other = m_world.Player();
        player.Get("events/progress", new { eventId = id, missionName = mission, score = 0 });
        foreach (var entry in shown["missions"]!.AsArray().Take(3))
            other.Get("events/progress", new { eventId = id, missionName = (string)entry!["name"]!, score = 0 });
        Assert.Equal([other.Avatar, player.Avatar], Board(player, id).Select(static row => (string)row["avatar"]!));

        m_world.Pass(s_turn);
        Assert.Empty(player.Get("avatar/get", new { guid = player.Avatar })["events"]!.AsArray());
        Assert.Equal(404, player.Fail("events/progress", new { eventId = id, missionName = mission, score = 5 }));
    }

    [Fact]
    public void Whoever_plays_for_years_carries_only_the_events_of_the_last_one()
    {
        m_world.Pass(TimeSpan.FromDays(3));
        var account = m_world.Player().Account;
        for (var turn = 0; turn < 60; turn++)
        {
            var player = m_world.Enter(m_world.Gateway().Get("auth/login", account));
            var states = player.Get("avatar/get", new { guid = player.Avatar })["eventMissions"]!.DeepClone().AsArray();
            Assert.Equal(Math.Min(turn, 26), states.Count);
            states.Add(new JsonObject { ["guid"] = (string)Event(player)["missions"]![0]!["name"]! });
            player.Get("avatar/update_delta", new { avatar = new { eventMissions = states.ToJsonString() } });
            m_world.Pass(s_turn);
        }
    }

    private static JsonNode Event(TestClient player) => Assert.Single(player.Get("events/list").AsArray())!;

    private static string? State(TestClient player) => (string?)Event(player)["eventState"];

    private static IEnumerable<JsonNode> Board(TestClient player, string id) =>
        player.Get("leaderboard/get", new { game = id, leaderboard = "alltime", sort = "top", rows = 10 }).AsArray().Select(static row => row!);
}

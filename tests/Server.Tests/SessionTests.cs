namespace Nuvra.Server.Tests;

/// <summary>Two players who play one game.</summary>
public sealed class SessionTests : IDisposable
{
    private const int UserLeft = 0;
    private const int MatchmakingTimeout = 1;
    private const int LoadingTimeout = 2;
    private const int ActivityComplete = 3;

    private readonly TestWorld m_world = new();

    public void Dispose() => m_world.Dispose();

    private TestClient Start(string game = "four", string zone = "viz-landing", string realm = "Sunny Bay", int[]? teams = null)
    {
        var player = m_world.Player(realm);
        Start(player, game, zone, teams);
        return player;
    }

    private static void Start(TestClient player, string game = "four", string zone = "viz-landing", int[]? teams = null) =>
        player.Get("mpactivity/start", new { activity = game, zone, zoneGroup = zone.Split('-')[0], teams = teams ?? [1, 1] });

    private static string Kinds(TestClient player) => string.Join(' ', player.Played().Select(static message => ((string)message["mpt"]!)[4..]));

    private static void Say(TestClient player, string message) => player.Send(message);

    private (TestClient Host, TestClient Guest) Play()
    {
        var (host, guest) = (Start(), Start());
        foreach (var player in new[] { host, guest })
            Say(player, """{"type":"mpa","mpt":"mpt-ready","sender":null}""");
        Assert.Equal("state join loading start", Kinds(host));
        Assert.Equal("state loading start", Kinds(guest));
        return (host, guest);
    }

    [Fact]
    public void WhoPressesTheSameButtonMeets()
    {
        var host = Start();
        var state = host.Played().Single();
        Assert.Equal(
            $$"""{"id":1,"owner":"{{host.Avatar}}","activity":"four","teams":[["{{host.Avatar}}"],[null]],"playerCount":1,"maxPlayers":2,"type":"mpa","mpt":"mpt-state","sender":null}""",
            state.ToJsonString());
        // Neither another game nor another realm, nor other teams.
        foreach (var other in new[] { Start("race"), Start(realm: "Coconut Cove"), Start(teams: [1, 2]) })
            Assert.Equal("state", Kinds(other));

        var guest = Start(zone: "devad-landing");
        state = guest.Played()[0];
        Assert.Equal((host.Avatar, 2, guest.Avatar), ((string)state["owner"]!, (int)state["playerCount"]!, (string)state["teams"]![1]![0]!));
        var joined = host.Played()[0];
        Assert.Equal((guest.Avatar, 1, 0), ((string)joined["id"]!, (int)joined["team"]!, (int)joined["slot"]!));
    }

    [Fact]
    public void TheGamesMessagesReachTheOtherOnlyAndInTheSendersOwnName()
    {
        var (early, late) = (Start(), Start());
        early.Played();
        late.Played();
        Say(early, """{"type":"mpa","mpt":"mpt-fir-turn"}""");
        Say(early, """{"type":"mpa","mpt":"mpt-ready"}""");
        Say(early, """{"type":"mpa","mpt":"mpt-fir-turn"}""");
        Assert.Empty(late.Played());
        early.Get("mpactivity/leave");

        var (host, guest) = Play();
        Say(guest, $$"""{"type":"mpa","Type":"chat","mpt":"mpt-fir-action","MPT":"mpt-ended","column":3,"sender":null,"Sender":"{{host.Avatar}}"}""");
        Say(guest, """{"type":"mpa","mpt":"mpt-fir-action","column":4}""");
        Assert.Equal(
            [
                $$"""{"column":3,"type":"mpa","mpt":"mpt-fir-action","sender":"{{guest.Avatar}}"}""",
                $$"""{"column":4,"type":"mpa","mpt":"mpt-fir-action","sender":"{{guest.Avatar}}"}""",
            ], host.Played().Select(static message => message.ToJsonString()));
        foreach (var kind in new[] { "mpt-state", "mpt-join", "mpt-left", "mpt-loading", "mpt-start", "mpt-ended", "mpt-ready", "MPT-Ended" })
            Say(guest, $$"""{"type":"mpa","mpt":"{{kind}}","reason":3}""");
        Say(guest, $$"""{"type":"mpa","mpt":"mpt-fir-action","text":"{{new string('x', 16 * 1024)}}"}""");
        Assert.Empty(host.Played());
        Assert.Empty(guest.Played());
    }

    /// <summary>Each way in which it ends; both hear of it once.</summary>
    [Theory]
    [InlineData("complete", ActivityComplete)]
    [InlineData("quit", UserLeft)]
    [InlineData("leave", UserLeft)]
    [InlineData("disconnect", UserLeft)]
    [InlineData("another", UserLeft)]
    [InlineData("silence", UserLeft)]
    public void TheEndReachesBothOnce(string way, int reason)
    {
        var (host, guest) = Play();
        switch (way)
        {
            case "complete" or "quit":
                Say(guest, $$"""{"type":"mpa","mpt":"mpt-end","reason":{{reason}},"who":null}""");
                Say(host, """{"type":"mpa","mpt":"mpt-end","reason":3,"who":null}""");
                break;
            case "leave":
                guest.Get("mpactivity/leave");
                break;
            case "disconnect":
                guest.Leave();
                break;
            case "another":
                Start(guest, "race");
                break;
            case "silence":
                for (var i = 0; i < 3; i++)
                {
                    m_world.Pass(TimeSpan.FromSeconds(45));
                    if (i == 0)
                        Say(host, """{"type":"mpa","mpt":"mpt-fir-turn"}""");
                    m_world.Server.Step();
                }
                break;
        }
        var who = reason == UserLeft ? guest.Avatar : null;
        foreach (var player in new[] { host, guest })
        {
            var end = Assert.Single(player.Played(), static message => (string?)message["mpt"] == "mpt-ended");
            Assert.Equal((reason, who, who), ((int)end["reason"]!, (string?)end["who"], (string?)end["sender"]));
        }
        // Nothing is left of it.
        Say(host, """{"type":"mpa","mpt":"mpt-fir-turn"}""");
        Assert.Empty(guest.Played());
        Start(host);
        Assert.Equal("state", Kinds(host));
    }

    [Fact]
    public void NobodyWaitsForEver()
    {
        var alone = Start();
        m_world.Pass(TimeSpan.FromSeconds(119));
        m_world.Server.Step();
        // Pressed again, it is the same waiting.
        Start(alone);
        Assert.Equal("state state", Kinds(alone));
        m_world.Pass(TimeSpan.FromSeconds(1));
        m_world.Server.Step();
        Assert.Equal(MatchmakingTimeout, (int)alone.Played().Single()["reason"]!);

        var (host, guest) = (Start(), Start());
        Say(host, """{"type":"mpa","mpt":"mpt-ready"}""");
        m_world.Pass(TimeSpan.FromSeconds(120));
        m_world.Server.Step();
        Assert.Equal("state join loading", Kinds(host));
        m_world.Pass(TimeSpan.FromSeconds(60));
        m_world.Server.Step();
        Assert.Equal((LoadingTimeout, LoadingTimeout), ((int)host.Played()[^1]["reason"]!, (int)guest.Played()[^1]["reason"]!));
    }

    [Fact]
    public void OneGoesToWhoWaits()
    {
        var waiting = Start();
        var id = (int)waiting.Played().Single()["id"]!;
        Assert.Equal(404, m_world.Player("Coconut Cove").Fail("mpactivity/join", new { id }));
        var guest = m_world.Player();
        guest.Get("mpactivity/join", new { id });
        Assert.Equal("state loading", Kinds(guest));
        Assert.Equal(404, m_world.Player().Fail("mpactivity/join", new { id }));
    }

    [Fact]
    public void WhoLeavesALargerTeamFreesThePlace()
    {
        var (owner, second) = (Start(teams: [2, 2]), Start(teams: [2, 2]));
        owner.Played();
        second.Get("mpactivity/leave");
        var left = owner.Played().Single();
        Assert.Equal(("mpt-left", second.Avatar, 1, 0), ((string)left["mpt"]!, (string)left["id"]!, (int)left["team"]!, (int)left["slot"]!));
        Assert.Equal("state ended", Kinds(second));
        var third = Start(teams: [2, 2]);
        Assert.Equal(2, (int)third.Played().Single()["playerCount"]!);
    }
}

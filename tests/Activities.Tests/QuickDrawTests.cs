using Nuvra.Activities.QuickDraw;
using Nuvra.Client.Activities;
using Nuvra.Client.Avatar;
using Nuvra.Server.Tests;
using State = Nuvra.Activities.QuickDraw.QuickDrawActivity.State;

namespace Nuvra.Activities.Tests;

/// <summary>The duel: here is one player, and the other one is a bare connection to the same server.</summary>
[Collection("One game at a time")]
public class QuickDrawTests
{
    private const string Id = "mp-activity-quickdraw";

    private static QuickDrawActivity Activity => (QuickDrawActivity)MultiplayerActivityBase.current!;

    /// <summary>From the card in the list to the first moment of the game.</summary>
    internal static TestGame Begin(string id, int page, bool asHost, out TestClient other)
    {
        var game = new TestGame();
        game.EnterWorld();
        other = game.Meet();
        if (!asHost)
            PairTests.Press(other, id);
        game.Click("MultiplayerButton");
        for (var i = 0; i < page; i++)
        {
            game.Click("MultiplayerGamesContainer/Right");
            game.Run(0.7f);
        }
        game.Click($"MULTIPLAYER_GAME:{id}");
        var manager = MultiplayerActivityManager.instance!;
        if (asHost)
        {
            game.RunUntil(() => manager.state == MultiplayerActivityManager.State.Matchmaking, atMost: 5);
            PairTests.Press(other, id);
        }
        game.RunUntil(() => manager.state == MultiplayerActivityManager.State.WaitingStart, atMost: 20);
        PairTests.Send(other, """{"mpt":"mpt-ready"}""");
        game.RunUntil(() => manager.state == MultiplayerActivityManager.State.Playing, atMost: 5);
        other.Played();
        Assert.Equal(asHost, MultiplayerActivityBase.current!.isHost);
        return game;
    }

    /// <summary>Two shots before the signal bring nothing, whatever the other one says of its own; after it the faster one gets the point, and three points the reward.</summary>
    [Fact]
    public void Whoever_is_faster_three_times_is_paid()
    {
        using var game = Begin(Id, page: 3, asHost: true, out var other);
        var coins = Player.instance!.avatar!.data!.GetCurrencyBalance("coins");
        foreach (var (own, others, points) in (ValueTuple<bool, string, string>[])[(false, "-0.3", "0:0"), (false, "0.01", "0:0"), (true, "-0.3", "1:0"), (true, "0.01", "1:1"), (true, "2", "2:1"), (true, "0", "3:1")])
        {
            game.RunUntil(() => Activity.state == State.RoundDraw, atMost: 10);
            if (own)
                game.RunUntil(() => game.Stage.Lookup.First<QuickDrawScreen>()!.Object.Find("OSF_Draw")!.Active, atMost: 6);
            game.Run(0.1f);
            game.Play("tap 0 0");
            PairTests.Send(other, $$"""{"mpt":"mpt-qd-input","time":{{others}}}""");
            game.RunUntil(() => Activity.state == State.RoundOver, atMost: 2);
            // Whoever is late changes nothing.
            PairTests.Send(other, """{"mpt":"mpt-qd-input","time":0.001}""");
            game.Run(0.2f);
            Assert.Equal(points, $"{game.TextOf("QuickDrawScreen/Left/P1Score")}:{game.TextOf("QuickDrawScreen/Right/P2Score")}");
            game.RunUntil(() => Activity.state != State.RoundOver, atMost: 5);
        }
        game.RunUntil(() => game.Screen == "MultiplayerActivityOverScreen", atMost: 20);
        Assert.Equal(20, Player.instance.avatar.data.GetCurrencyBalance("coins") - coins);
    }

    /// <summary>The host shoots half a second after the guest: with cream in the face already, and sees how long it took.</summary>
    [Fact]
    public void The_slower_one_sees_a_time()
    {
        using var game = Begin(Id, page: 3, asHost: true, out var other);
        game.RunUntil(() => game.Stage.Lookup.First<QuickDrawScreen>()!.Object.Find("OSF_Draw")!.Active, atMost: 15);
        game.Run(0.2f);
        PairTests.Send(other, """{"mpt":"mpt-qd-input","time":0.2}""");
        game.Run(0.5f);
        Assert.Equal((State.RoundDraw, true), (Activity.state, Activity.Object.Find("LOC_Avatar1")!.Find("Cream")!.Active));
        game.Play("tap 0 0");
        game.RunUntil(() => Activity.state == State.RoundOver, atMost: 2);
        game.Run(0.2f);
        Assert.Equal("0:1", $"{game.TextOf("QuickDrawScreen/Left/P1Score")}:{game.TextOf("QuickDrawScreen/Right/P2Score")}");
        Assert.EndsWith("seconds", game.TextOf("QuickDrawScreen/P1Stat"));
    }

    /// <summary>The guest follows the host, shoots once a round, and wins when the host goes.</summary>
    [Fact]
    public void Who_stays_wins()
    {
        using var game = Begin(Id, page: 3, asHost: false, out var other);
        foreach (var state in new[] { 7, 99, 11 })
            PairTests.Send(other, $$"""{"mpt":"mpt-qd-state","state":{{state}},"drawTime":0.5}""");
        game.Run(1);
        game.Play("tap 0 0\ntap 0 0");
        Assert.InRange((float)Assert.Single(other.Played())["time"]!, 0.3f, 0.8f);
        PairTests.Send(other, """{"mpt":"mpt-qd-state","state":12,"p1time":0.2,"p1interact":true,"p2time":0.5,"p2interact":true}""");
        game.Run(0.5f);
        Assert.Equal(("1", "0.500 seconds"), (game.TextOf("QuickDrawScreen/Left/P1Score"), game.TextOf("QuickDrawScreen/P2Stat")));
        PairTests.End(game, other);
        Assert.Equal(Player.instance!.avatar!.guid, MultiplayerActivityManager.instance!.result!.playerScores[0].Key);
    }

    /// <summary>The line stood still when the round began, so the host's shot comes before the signal.</summary>
    [Fact]
    public void Nobody_is_hit_before_the_signal()
    {
        using var game = Begin(Id, page: 3, asHost: false, out var other);
        foreach (var state in new[] { 7, 11 })
            PairTests.Send(other, $$"""{"mpt":"mpt-qd-state","state":{{state}},"drawTime":1}""");
        PairTests.Send(other, """{"mpt":"mpt-qd-input","time":0.4}""");
        var cream = Activity.Object.Find("LOC_Avatar2")!.Find("Cream")!;
        game.Run(1.3f);
        Assert.False(cream.Active);
        game.RunUntil(() => cream.Active, atMost: 1);
    }

    /// <summary>After the third point one need not wait for the applause.</summary>
    [Fact]
    public void Who_has_won_may_go()
    {
        using var game = Begin(Id, page: 3, asHost: false, out var other);
        for (var round = 0; round < 3; round++)
            PairTests.Send(other, """{"mpt":"mpt-qd-state","state":12,"p2time":0.5,"p2interact":true}""");
        game.Run(0.5f);
        var coins = Player.instance!.avatar!.data!.GetCurrencyBalance("coins");
        game.Click("QuickDrawScreen/QuickDrawExitButton");
        game.RunUntil(() => game.Screen == "MultiplayerActivityOverScreen", atMost: 5);
        Assert.Equal(20, Player.instance.avatar.data.GetCurrencyBalance("coins") - coins);
    }
}

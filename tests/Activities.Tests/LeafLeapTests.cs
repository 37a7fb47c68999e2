using Nuvra.Activities.LeafLeap;
using Nuvra.Client.Activities;
using Nuvra.Client.Avatar;
using Side = Nuvra.Activities.LeafLeap.LeafLeapActivity.Side;
using State = Nuvra.Activities.LeafLeap.LeafLeapActivity.State;

namespace Nuvra.Activities.Tests;

/// <summary>The leaf race: here is one player, and the other one is a bare connection to the same server.</summary>
[Collection("One game at a time")]
public class LeafLeapTests
{
    private const string Id = "mp-activity-leafleap";

    private static LeafLeapActivity Activity => (LeafLeapActivity)MultiplayerActivityBase.current!;

    private static LeafLeapPath Path(int player) => Activity.Object.Find($"Path{player}")!.Require<LeafLeapPath>();

    private static LeafLeapPlayer Jumper(int player) => Path(player).Object.GetAll<LeafLeapPlayer>().Single();

    /// <summary>Up by the right side, down by the wrong one; then time is over, and the higher one is paid.</summary>
    [Fact]
    public void Whoever_climbs_higher_is_paid()
    {
        using var game = QuickDrawTests.Begin(Id, page: 2, asHost: true, out var other);
        var coins = Player.instance!.avatar!.data!.GetCurrencyBalance("coins");
        game.Run(0.2f);
        Assert.Equal("mpt-ll-seed", (string?)Assert.Single(other.Played())["mpt"]);
        PairTests.Send(other, """{"mpt":"mpt-ll-hasseed"}""");
        game.RunUntil(() => Activity.state == State.Play, atMost: 10);
        var path = Path(1);
        for (var level = 1; level <= 5; level++)
        {
            Press(path.SideAt(level));
            Assert.Equal(level, Jumper(1).level);
            game.RunUntil(() => Jumper(1).IsIdle, atMost: 1);
        }
        var wrong = path.SideAt(6) == Side.Left ? Side.Right : Side.Left;
        var below = path.GetNearestPlatformHeight(5, wrong);
        Press(wrong);
        game.RunUntil(() => Jumper(1).IsDazed, atMost: 3);
        Press(path.SideAt(below + 1));
        game.RunUntil(() => Jumper(1).IsIdle, atMost: 3);
        game.Run(0.1f);
        Assert.Equal((below, below == 0 ? 0f : LeafLeapPlayer.GetX(wrong)), (Jumper(1).level, below == 0 ? 0f : Jumper(1).x));
        Assert.Equal((5, below), other.Played()[^1] is var move ? ((int)move["fh"]!, (int)move["th"]!) : default);

        // The other one jumps as it says, but not to the moon.
        foreach (var (from, to) in new[] { (0, 1), (1, 400), (900, 901), (0, -1) })
            PairTests.Send(other, $$"""{"mpt":"mpt-ll-action","fh":{{from}},"fx":0,"th":{{to}},"ts":0}""");
        game.Run(1);
        Assert.Equal(1, Jumper(2).level);
        Press(path.SideAt(below + 1));
        game.Run(1);
        Press(path.SideAt(below + 2));
        game.RunUntil(() => Activity.state == State.WaitingPlay, atMost: 50);
        PairTests.Send(other, """{"mpt":"mpt-ll-timeup","level":1,"x":1.1}""");
        game.RunUntil(() => Activity.state == State.OutroPause, atMost: 2);
        // The result stands.
        PairTests.Send(other, """{"mpt":"mpt-ll-action","fh":1,"fx":0,"th":2,"ts":0}""");
        game.RunUntil(() => Activity.state == State.OutroFinalPause, atMost: 20);
        game.Run(0.1f);
        Assert.Equal(($"{below + 2}", "1"), (game.TextOf("LeafLeapScreen/LeftCounter"), game.TextOf("LeafLeapScreen/RightCounter")));
        game.RunUntil(() => game.Screen == "MultiplayerActivityOverScreen", atMost: 20);
        Assert.Equal(20, Player.instance.avatar.data.GetCurrencyBalance("coins") - coins);

        void Press(Side side) => game.Play(side == Side.Left ? "key Left\nwait 0.1" : "tap 500 0\nwait 0.1");
    }

    /// <summary>The guest has the host's leaves, and ends where the host says.</summary>
    [Fact]
    public void Both_climb_the_same_leaves()
    {
        using var game = QuickDrawTests.Begin(Id, page: 2, asHost: false, out var other);
        PairTests.Send(other, """{"mpt":"mpt-ll-seed","seed":1}""");
        game.Run(0.3f);
        Assert.Equal("mpt-ll-hasseed", (string?)Assert.Single(other.Played())["mpt"]);
        PairTests.Send(other, """{"mpt":"mpt-ll-start"}""");
        game.RunUntil(() => Activity.state == State.Play, atMost: 10);
        foreach (var player in new[] { 1, 2 })
            Assert.Equal("LLRLRLRR", string.Concat(Enumerable.Range(1, 8).Select(level => Path(player).SideAt(level).ToString()[0])));
        game.Play("key Left\nwait 0.8");
        PairTests.Send(other, """{"mpt":"mpt-ll-complete","level":[0,1],"x":[0,1.1]}""");
        game.Run(0.3f);
        Assert.Equal(State.OutroPause, Activity.state);
        game.RunUntil(() => game.Screen == "MultiplayerActivityOverScreen", atMost: 20);
        Assert.Equal(Player.instance!.avatar!.guid, MultiplayerActivityManager.instance!.result!.playerScores[0].Key);
    }

    /// <summary>Time is over in the middle of a leap, which still counts.</summary>
    [Fact]
    public void The_last_leap_ends_on_its_leaf_for_both()
    {
        using var game = QuickDrawTests.Begin(Id, page: 2, asHost: false, out var other);
        foreach (var message in new[] { """{"mpt":"mpt-ll-seed","seed":1}""", """{"mpt":"mpt-ll-start"}""" })
            PairTests.Send(other, message);
        game.RunUntil(() => Activity.state == State.Play, atMost: 10);
        game.Run(44.8f);
        game.Play("key Left");
        game.RunUntil(() => Activity.state == State.WaitingPlay, atMost: 1);
        Assert.False(Jumper(2).IsIdle);
        game.Run(0.1f);
        Assert.Equal(("mpt-ll-timeup", 1, LeafLeapPlayer.GetX(Side.Left)), other.Played()[^1] is var end ? ((string)end["mpt"]!, (int)end["level"]!, (float)end["x"]!) : default);
    }

    /// <summary>Its window stood still just when the race began, and all that the host had climbed meanwhile came at once.</summary>
    [Fact]
    public void Who_was_held_up_at_the_start_still_learns_how_high_the_other_one_is()
    {
        using var game = QuickDrawTests.Begin(Id, page: 2, asHost: false, out var other);
        foreach (var message in new[] { """{"mpt":"mpt-ll-seed","seed":1}""", """{"mpt":"mpt-ll-start"}""" })
            PairTests.Send(other, message);
        game.Run(0.5f);
        for (var level = 0; level < 40; level++)
            PairTests.Send(other, $$"""{"mpt":"mpt-ll-action","fh":{{level}},"fx":0,"th":{{level + 1}},"ts":0}""");
        game.RunUntil(() => Activity.state == State.Play, atMost: 10);
        game.Run(20);
        PairTests.Send(other, """{"mpt":"mpt-ll-complete","level":[47,0],"x":[0,0]}""");
        game.RunUntil(() => Activity.state == State.OutroPause, atMost: 1);
        Assert.Equal(47, Jumper(1).level);
    }

    /// <summary>The other one says how often it jumps, and its news comes in heaps. Nobody jumps more often than each 0.44 seconds.</summary>
    [Theory]
    [InlineData(true, 0.44f, true)]
    [InlineData(false, 0.44f, true)]
    [InlineData(true, 0.3f, false)]
    [InlineData(false, 0.0125f, false)]
    public void Who_jumps_without_a_pause_is_believed_and_who_has_no_time_for_it_is_not(bool asHost, float each, bool isPossible)
    {
        using var game = QuickDrawTests.Begin(Id, page: 2, asHost, out var other);
        foreach (var message in asHost ? ["""{"mpt":"mpt-ll-hasseed"}"""] : new[] { """{"mpt":"mpt-ll-seed","seed":1}""", """{"mpt":"mpt-ll-start"}""" })
            PairTests.Send(other, message);
        game.RunUntil(() => Activity.state == State.Countdown, atMost: 10);
        // The guest hears late that the host has begun, and the host hears late from the guest.
        var (time, level) = (asHost ? -7f : 1f, 0);
        for (; time <= 45; time += 2)
        {
            for (; level * each < time; level++)
                PairTests.Send(other, $$"""{"mpt":"mpt-ll-action","fh":{{level}},"fx":0,"th":{{level + 1}},"ts":0}""");
            game.Run(2);
        }
        var seen = Jumper(asHost ? 2 : 1).level;
        Assert.True(isPossible ? (seen, level) == (103, 103) : seen < 103, $"{seen} of {level} leaves");
    }
}

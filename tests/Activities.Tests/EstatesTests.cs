using System.Globalization;
using Nuvra.Activities.Estates;
using Nuvra.Client.Activities;
using Nuvra.Client.Avatar;
using Nuvra.Server.Tests;
using CellType = Nuvra.Activities.Estates.EstatesCell.CellType;
using PopupType = Nuvra.Activities.Estates.EstatesPopup.PopupType;
using State = Nuvra.Activities.Estates.EstatesActivity.State;

namespace Nuvra.Activities.Tests;

/// <summary>The property game: here is one player, and the other one is a bare connection to the same server.</summary>
[Collection("One game at a time")]
public class EstatesTests
{
    private const string Id = "mp-activity-estates";

    private static EstatesActivity Activity => (EstatesActivity)MultiplayerActivityBase.current!;

    private static string Me => Player.instance!.avatar!.guid!;

    private static void Begin(TestGame game, TestClient other, bool asHost)
    {
        if (!asHost)
            PairTests.Press(other, Id);
        game.Click("MultiplayerButton");
        for (var i = 0; i < 4; i++)
        {
            game.Click("MultiplayerGamesContainer/Right");
            game.Run(0.7f);
        }
        game.Click($"MULTIPLAYER_GAME:{Id}");
        if (asHost)
        {
            game.RunUntil(() => MultiplayerActivityManager.instance!.state == MultiplayerActivityManager.State.Matchmaking, atMost: 5);
            PairTests.Press(other, Id);
        }
        game.RunUntil(() => MultiplayerActivityManager.instance!.state == MultiplayerActivityManager.State.WaitingStart, atMost: 20);
        PairTests.Send(other, """{"mpt":"mpt-ready"}""");
        game.RunUntil(() => MultiplayerActivityManager.instance!.state == MultiplayerActivityManager.State.Playing, atMost: 5);
        other.Played();
        Assert.Equal(asHost, Activity.isHost);
    }

    /// <summary>From the card in the list to the reward: whoever is on turn for too long has lost, and both know it.</summary>
    [Fact]
    public void Who_takes_too_long_loses_on_both_sides()
    {
        using var game = PairTests.EnterWorld(out var other);
        Begin(game, other, asHost: true);
        game.RunUntil(() => Activity.state == State.Outro, atMost: 60);
        game.Run(0.1f);
        var sent = other.Played();
        var hasHostBegun = (bool)sent.Single(static message => (string?)message["mpt"] == "mpt-estates-turn")["hostTurn"]!;
        Assert.Equal(hasHostBegun ? 1 : 0, (int)sent.Single(static message => (string?)message["mpt"] == "mpt-estates-endgame")["winner"]!);
        var coins = Player.instance!.avatar!.data!.GetCurrencyBalance("coins");
        game.RunUntil(() => game.Screen == "MultiplayerActivityOverScreen", atMost: 20);
        Assert.Equal(hasHostBegun, Player.instance.avatar.data.GetCurrencyBalance("coins") == coins);
    }

    /// <summary>Whatever comes up, the sums of the host are those that it tells, and each round ends.</summary>
    [Fact]
    public void The_host_plays_on_and_both_have_the_same_sums()
    {
        using var game = PairTests.EnterWorld(out var other);
        Begin(game, other, asHost: true);
        var seen = new HashSet<PopupType>();
        for (var turn = 0; turn < 40 && Activity.state < State.Outro; turn++)
        {
            game.RunUntil(() => Activity.state is State.Idle or State.Outro, atMost: 10);
            var own = Activity.currentPlayer.Object.Name == "HostContainer";
            if (own)
            {
                game.Play("tap 0 650");
                // The other one's dice of the round before were slow: the piece waits for its own.
                PairTests.Send(other, """{"mpt":"mpt-estates-state","state":5}""");
                game.Run(0.2f);
                Assert.Equal(State.Rolling, Activity.state);
            }
            else
                PairTests.Send(other, """{"mpt":"mpt-estates-state","state":4}""");
            game.RunUntil(() => Activity.state is State.Popup or State.Outro, atMost: 10);
            game.Run(0.1f);
            if (Activity.state == State.Outro)
                break;
            if (!own)
            {
                PairTests.Send(other, """{"mpt":"mpt-estates-hidepopup"}""");
                continue;
            }
            foreach (var message in other.Played())
                if ((string?)message["mpt"] == "mpt-estates-showpopup")
                    seen.Add((PopupType)(int)message["popupType"]!);
            var button = game.Stage.Lookup.First<EstatesPopup>()!.Object.GetAll<Engine.Button>()[0].Object.Name;
            game.Click($"Popup/{button}");
            game.Run(0.1f);
            if (other.Played().LastOrDefault(static message => (string?)message["mpt"] == "mpt-estates-money") is { } sums)
                Assert.Equal((int)sums["hostMoney"]!, int.Parse(game.TextOf("HostContainer/MoneyLabel"), CultureInfo.InvariantCulture));
        }
        Assert.True(seen.Count >= 4, string.Join(' ', seen));
    }

    /// <summary>What the host tells comes while the guest still sees the piece walk: the bonus of the start is in it, and counts once.</summary>
    [Fact]
    public void The_guest_gets_each_coin_once_and_wins_by_the_last()
    {
        using var game = PairTests.EnterWorld(out var other);
        Begin(game, other, asHost: false);
        var board = game.Stage.Lookup.First<EstatesBoard>()!;
        PairTests.Send(other, """{"mpt":"mpt-estates-turn","hostTurn":true}""");
        PairTests.Send(other, """{"mpt":"mpt-estates-state","state":3}""");
        for (var round = 1; round <= 2; round++)
        {
            PairTests.Send(other, """{"mpt":"mpt-estates-dice","results":[6,6]}""");
            PairTests.Send(other, """{"mpt":"mpt-estates-state","state":4}""");
            game.Run(0.2f);
            PairTests.Send(other, """{"mpt":"mpt-estates-state","state":5}""");
            game.Run(0.2f);
            Assert.Equal(State.Moving, Activity.state);
            var place = board.GetCell(12 * round % 20);
            var coins = round == 1 ? 380 : 400;
            PairTests.Send(other, $$"""{"mpt":"mpt-estates-money","hostMoney":{{coins}},"guestMoney":500}""");
            PairTests.Send(other, $$"""{"mpt":"mpt-estates-showpopup","popupType":14,"cellName":"{{place.Object.Name}}"}""");
            game.RunUntil(() => Activity.state == State.Popup, atMost: 8);
            Assert.Equal(coins, Activity.currentPlayer.money);
            Assert.Equal(12 * round % 20, Activity.currentPlayer.position);
            // Its own dice came to rest later; the piece does not set out again.
            PairTests.Send(other, """{"mpt":"mpt-estates-state","state":5}""");
            game.Run(0.2f);
            Assert.Equal(State.Popup, Activity.state);
            PairTests.Send(other, """{"mpt":"mpt-estates-hidepopup"}""");
            PairTests.Send(other, """{"mpt":"mpt-estates-state","state":3}""");
            game.Run(0.2f);
        }
        Assert.Equal(CellType.Zone, board.GetCell("Viz_Icecream")!.cellType);
        // What does not exist is dropped.
        foreach (var nonsense in new[] { """{"mpt":"mpt-estates-buyzone","cellName":"Start"}""", """{"mpt":"mpt-estates-dice","results":[7]}""", """{"mpt":"mpt-estates-showpopup","popupType":99,"cellName":"Start"}""" })
            PairTests.Send(other, nonsense);
        PairTests.Send(other, """{"mpt":"mpt-estates-money","hostMoney":0,"guestMoney":900}""");
        game.Run(0.2f);
        Assert.Equal(State.Outro, Activity.state);
        var before = Player.instance!.avatar!.data!.GetCurrencyBalance("coins");
        game.RunUntil(() => game.Screen == "MultiplayerActivityOverScreen", atMost: 20);
        Assert.Equal(Me, MultiplayerActivityManager.instance!.result!.playerScores[0].Key);
        Assert.Equal(100, Player.instance.avatar.data.GetCurrencyBalance("coins") - before);
    }

    /// <summary>The other one tells of the last coin, and of the end, before the piece has arrived here.</summary>
    [Fact]
    public void What_was_decided_counts_also_where_it_was_not_seen_yet()
    {
        using var game = PairTests.EnterWorld(out var other);
        Begin(game, other, asHost: false);
        PairTests.Send(other, """{"mpt":"mpt-estates-turn","hostTurn":true}""");
        PairTests.Send(other, """{"mpt":"mpt-estates-state","state":3}""");
        PairTests.Send(other, """{"mpt":"mpt-estates-dice","results":[6,6]}""");
        PairTests.Send(other, """{"mpt":"mpt-estates-state","state":4}""");
        PairTests.Send(other, """{"mpt":"mpt-estates-state","state":5}""");
        PairTests.Send(other, """{"mpt":"mpt-estates-money","hostMoney":900,"guestMoney":0}""");
        game.Run(0.1f);
        Assert.Equal(State.Moving, Activity.state);
        PairTests.Send(other, """{"mpt":"mpt-end","reason":3}""");
        game.RunUntil(() => game.Screen == "MultiplayerActivityOverScreen", atMost: 5);
        Assert.Equal(other.Avatar, MultiplayerActivityManager.instance!.result!.playerScores[0].Key);
    }

    /// <summary>On both sides, and with long numbers.</summary>
    [Theory]
    [InlineData("en_US")]
    [InlineData("he_IL")]
    public void Every_card_can_be_read_to_its_end(string locale)
    {
        using var game = PairTests.EnterWorld(out var other, locale);
        PairTests.Begin(game, other, Id);
        var popup = Activity.Object.Find("Popup")!.Require<EstatesPopup>();
        var label = popup.Object.Find("PopupLabel")!.Require<Engine.Label>();
        var place = game.Stage.Lookup.First<EstatesBoard>()!.GetCell("Hollywood_Studio")!;
        foreach (var type in Enum.GetValues<PopupType>())
            foreach (var isMyTurn in new[] { true, false })
            {
                popup.ShowPopup(type, place, isMyTurn, coins: 1990);
                Assert.Equal(label.Text.Replace('\n', ' '), string.Join(' ', label.Lines));
            }
    }
}

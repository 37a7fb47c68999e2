using System.Text.Json.Nodes;
using Nuvra.Activities.FourInRow;
using Nuvra.Client.Activities;
using Nuvra.Client.Avatar;
using Nuvra.Client.Foundation;
using Nuvra.Client.Startup;
using Nuvra.Client.Ui;
using Nuvra.Client.World;
using Nuvra.Engine;
using Nuvra.Server.Tests;

namespace Nuvra.Activities.Tests;

/// <summary>Games for two: here is one player, and the other one is a bare connection to the same server.</summary>
[Collection("One game at a time")]
public class PairTests
{
    private const string FourInRow = "mp-activity-fourinrow";

    private static MultiplayerActivityManager Manager => MultiplayerActivityManager.instance!;

    private static TestGame EnterWorld(string locale = "en_US")
    {
        var game = new TestGame(locale);
        game.EnterWorld();
        return game;
    }

    /// <summary>Here is one player, and the other one is a bare connection to the same server.</summary>
    internal static TestGame EnterWorld(out TestClient other, string locale = "en_US")
    {
        var game = EnterWorld(locale);
        other = game.Meet();
        return game;
    }

    internal static void Send(TestClient player, string message)
    {
        var whole = JsonNode.Parse(message)!.AsObject();
        whole["type"] = "mpa";
        player.Send(whole.ToJsonString());
    }

    internal static void Press(TestClient player, string activity) =>
        player.Get("mpactivity/start", new { activity, zone = "viz-landing", zoneGroup = "viz", teams = new[] { 1, 1 } });

    /// <summary>From the button to the first moment of the game.</summary>
    internal static void Begin(TestGame game, TestClient other, string activity)
    {
        Manager.StartActivity(activity);
        game.RunUntil(() => Manager.state == MultiplayerActivityManager.State.Matchmaking, atMost: 5);
        Press(other, activity);
        game.RunUntil(() => Manager.state == MultiplayerActivityManager.State.WaitingStart, atMost: 20);
        Send(other, """{"mpt":"mpt-ready"}""");
        game.RunUntil(() => Manager.state == MultiplayerActivityManager.State.Playing, atMost: 5);
    }

    internal static void PlayMoves(TestGame game, TestClient other, string activity) =>
        game.Play(game.Stage.Assets.Get<TextAsset>(PackageOf(activity) + ":play")!.Text, message => Send(other, message));

    private static string PackageOf(string activity) => Manager.GetDefinition(activity)!.prefab.Split(':')[0];

    /// <summary>The other one goes, or says that the game is over when it is not, and this one is back in the world.</summary>
    internal static void End(TestGame game, TestClient other, bool isHonest = true)
    {
        if (isHonest)
            other.Get("mpactivity/leave");
        else
            Send(other, """{"mpt":"mpt-end","reason":3}""");
        game.RunUntil(() => game.Popup == "ErrorNotificationPopup", atMost: 5);
        game.Run(0.5f);
        game.Click("ErrorNotificationPopup/Panel/OkButton");
        LeaveResult(game);
    }

    private static void LeaveResult(TestGame game)
    {
        game.RunUntil(() => game.Screen == "MultiplayerActivityOverScreen", atMost: 20);
        game.Run(3);
        game.Click("MultiplayerActivityOverScreen/ContinueButton");
        game.Run(2);
        // Who wins that often reaches the next level, and is told so.
        if (game.Popup == "LevelUpPopup")
        {
            game.Type("");
            game.Run(1);
        }
        Assert.Equal(("HUD", ""), (game.Screen, game.Popup));
    }

    [Fact]
    public void Every_game_for_two_is_played_again_and_leaves_nothing_behind()
    {
        using var game = EnterWorld();
        var other = game.Meet();
        game.FrameSeconds = 1 / 60f;
        Assert.NotEmpty(Manager.activityIds);
        foreach (var id in Manager.activityIds)
        {
            Play(id, isHonest: true);
            var before = Count(game);
            Play(id, isHonest: false);
            Assert.Equal((id, before), (id, Count(game)));
        }

        void Play(string id, bool isHonest)
        {
            Begin(game, other, id);
            PlayMoves(game, other, id);
            Assert.Equal(MultiplayerActivityManager.State.Playing, Manager.state);
            // The winner is who stays, and is paid for the part that was played.
            var coins = Player.instance!.avatar!.data!.GetCurrencyBalance("coins");
            End(game, other, isHonest);
            var whole = Manager.GetDefinition(id)!.rewards[0].rewards.First(static reward => reward.guid == "coins").count;
            Assert.InRange(Player.instance.avatar.data.GetCurrencyBalance("coins") - coins, 1, whole - 1);
            Assert.False(PackageManager.instance![PackageOf(id)]!.ready);
        }
    }

    [Fact]
    public void A_place_whose_music_is_still_to_come_does_not_keep_that_of_the_place_before()
    {
        using var game = EnterWorld();
        game.Network.Line = 1;
        MusicManager.instance!.CrossFade("Rooms", 0.75f);
        Manager.StartActivity(FourInRow);
        game.RunUntil(() => Manager.state == MultiplayerActivityManager.State.Matchmaking, atMost: 5);
        game.Run(0.5f);
        game.Click("MatchmakingPopup/Panel/ExitButton");
        game.Network.Line = float.PositiveInfinity;
        game.RunUntil(static () => MusicManager.instance.GetCurrentTrackId() == "Rooms", atMost: 2);
    }

    /// <summary>Who joins follows the host: its turns, its guests, its decision. A win because the host let its time run out is paid by the time played.</summary>
    [Fact]
    public void The_one_who_joins_plays_to_a_draw_and_to_a_win()
    {
        using var game = EnterWorld();
        var other = game.Meet();
        var record = Player.instance!.avatar!.data!;
        foreach (var (winner, timeout, coins) in (ValueTuple<int, string, int>[])[(2, "false", 0), (1, "false", 30), (1, "true", 1)])
        {
            Press(other, FourInRow);
            var session = (int)other.Played()[^1]["id"]!;
            foreach (var waits in new[] { false, true })
                other.Chat(new { message = "sync", avatarId = other.Avatar, pos = new { x = 1, y = 0, z = 1 }, rot = new { x = 0, y = 0, z = 0, w = 1 }, special = waits, clip = waits ? "Matchmaking" : "", session, activityId = FourInRow });
            game.Run(0.5f);
            // The bubble over the head joins as well.
            game.ClickWorld(new(1, 2.25f, 1));
            game.RunUntil(() => Manager.state == MultiplayerActivityManager.State.WaitingStart, atMost: 20);
            Send(other, """{"mpt":"mpt-ready"}""");
            game.RunUntil(() => Manager.state == MultiplayerActivityManager.State.Playing, atMost: 5);
            Send(other, """{"mpt":"mpt-fir-turn","hostTurn":false}""");
            game.Run(0.2f);
            // The clock shows the host's time, also where a frame takes long.
            var usual = game.FrameSeconds;
            game.FrameSeconds = 0.25f;
            game.Run(4);
            game.FrameSeconds = usual;
            Assert.Equal("26", game.Stage.Lookup.First<FourInRowScreen>()!.Object.Find("CountdownLabel")!.Require<Label>().Text);
            other.Played();
            game.Play("tap -180 -500\ntap 180 -300\nwait 0.2");
            // One guest a turn, into the column that was tapped: the host's figure stands before it, out of sight.
            Assert.Equal((false, 2), Assert.Single(other.Played()) is var drop ? ((bool)drop["hostTurn"]!, (int)drop["column"]!) : default);
            Send(other, $$"""{"mpt":"mpt-fir-outro","winner":{{winner}},"timeout":{{timeout}},"sequence":null}""");
            game.Run(0.5f);
            Send(other, """{"mpt":"mpt-end","reason":3}""");
            var before = record.GetCurrencyBalance("coins");
            LeaveResult(game);
            Assert.Equal(coins, record.GetCurrencyBalance("coins") - before);
            Assert.Contains($"multiplayer_total_counter-{FourInRow}", game.Network.Server.Avatars.FindPart(record.guid!, "trackedEvents")!.ToJsonString());
            Assert.Equal(winner == 1, Manager.result!.playerScores.Count > 0 && Manager.result.playerScores[0].Key == record.guid);
        }
    }

    /// <summary>The window of the one who joined stood still, so the last guest comes together with the news of the win.</summary>
    [Fact]
    public void All_four_in_the_row_lie_in_their_beds()
    {
        using var game = QuickDrawTests.Begin(FourInRow, page: 0, asHost: false, out var other);
        for (var column = 0; column < 4; column++)
        {
            game.Run(2);
            Send(other, $$"""{"mpt":"mpt-fir-action","hostTurn":true,"column":{{column}}}""");
        }
        Send(other, """{"mpt":"mpt-fir-outro","winner":0,"timeout":false,"sequence":[{"x":0,"y":5},{"x":1,"y":5},{"x":2,"y":5},{"x":3,"y":5}]}""");
        game.Run(2);
        var bed = MultiplayerActivityBase.current!.Object.Find("LOC_BotLeft")!.Position.Y;
        Assert.Equal(4, MultiplayerActivityBase.current.Object.GetAll<FourInRowToken>().Count(guest => Math.Abs(guest.Object.Position.Y - bed) < 0.01f));
    }

    [Fact]
    public void Who_plays_shows_the_sign_of_the_game_also_to_those_who_come_later()
    {
        using var game = EnterWorld(out var other);
        foreach (var plays in new[] { true, false })
        {
            other.Chat(new { message = "sync", avatarId = other.Avatar, pos = new { x = 1, y = 0, z = 1 }, rot = new { x = 0, y = 0, z = 0, w = 1 }, special = plays, clip = "Multiplayer", session = 7, activityId = FourInRow });
            game.Run(0.5f);
            Assert.Equal(plays, game.Stage.Lookup.ByName($"multiplayer-indicator_{FourInRow}") is { Live: true });
        }
    }

    /// <summary>Good news came in the moment in which the server answered.</summary>
    [Fact]
    public void Whoever_waits_sees_who_plays_and_can_leave_also_when_another_popup_came_first()
    {
        using var game = EnterWorld();
        Manager.StartActivity(FourInRow);
        PopupManager.Instance!.Show("OkNotificationPopup", null, "HUD__NO_EVENT", false);
        game.RunUntil(() => Manager.state == MultiplayerActivityManager.State.Matchmaking, atMost: 5);
        PopupManager.Instance.Back();
        game.Run(0.5f);
        Assert.Equal(2, game.Stage.Lookup.All<MatchmakingPlayerIcon>().Count);
        game.Click("MatchmakingPopup/Panel/ExitButton");
        game.Run(1);
        var other = game.Meet();
        Press(other, FourInRow);
        Assert.Equal(other.Avatar, (string?)Assert.Single(other.Played())["owner"]);
    }

    /// <summary>However a session ends, the player is back in the world as it was, and told why if that was nobody's wish.</summary>
    [Fact]
    public void The_world_is_as_before()
    {
        using var game = EnterWorld();
        var other = game.Meet();
        Player.instance!.avatar!.EquipItem("bumper-car", null);
        game.RunUntil(() => Player.instance.avatar.visual.IsCarEquipped, atMost: 5);
        var before = Describe(game);
        foreach (var (way, popup) in (ValueTuple<string, string>[])
        [
            ("closed at once", ""), ("closed while waiting", ""), ("nobody comes", "OkNotificationPopup"), ("too late", "OkNotificationPopup"), ("other teams", "OkNotificationPopup"),
            ("other leaves while loading", "OkNotificationPopup"), ("other never ready", "OkNotificationPopup"), ("own exit", ""), ("no such scene", "OkNotificationPopup"),
        ])
        {
            End(game, other, way);
            game.Run(2);
            Assert.Equal((way, popup), (way, game.Popup));
            PopupManager.Instance!.CloseAllPopups();
            game.Run(2);
            Assert.Equal((way, before), (way, Describe(game)));
            Assert.Equal(MultiplayerActivityManager.State.Idle, Manager.state);
            other.Get("mpactivity/leave");
            other.Played();
        }

        // The next login finds no game over the world.
        game.Expect("Client deauthorized");
        Manager.GetDefinition(FourInRow)!.GetType().GetProperty("prefab")!.SetValue(Manager.GetDefinition(FourInRow), "activity-fourinrow:FourInRow");
        Begin(game, other, FourInRow);
        game.Network.Close(gateway: false, 0, "The connection broke");
        game.RunUntil(() => game.Popup == "ErrorNotificationPopup", atMost: 5);
        Assert.Equal(MultiplayerActivityManager.State.Idle, Manager.state);
        game.Run(0.5f);
        game.Click("ErrorNotificationPopup/Panel/OkButton");
        game.EnterWorld();
        game.Run(2);
        Player.instance.avatar!.EquipItem("bumper-car", null);
        game.Run(2);
        Assert.Equal(before, Describe(game));
    }

    private static void End(TestGame game, TestClient other, string way)
    {
        switch (way)
        {
            case "closed at once":
                game.Network.Delay = static () => 1;
                Manager.StartActivity(FourInRow);
                game.Run(0.5f);
                game.Click("MatchmakingPopup/Panel/ExitButton");
                game.Network.Delay = static () => 0;
                game.Run(2);
                // Nobody is matched with a player who is gone.
                Press(other, FourInRow);
                Assert.Equal("mpt-state", (string?)Assert.Single(other.Played())["mpt"]);
                break;
            case "closed while waiting":
                Wait();
                game.Run(0.5f);
                game.Click("MatchmakingPopup/Panel/ExitButton");
                break;
            case "nobody comes":
                Wait();
                game.Run(121);
                break;
            case "too late":
                Manager.JoinActivity(77);
                break;
            // A game for two knows no end for two in one team.
            case "other teams":
                other.Get("mpactivity/start", new { activity = FourInRow, zone = "viz-landing", zoneGroup = "viz", teams = new[] { 2 } });
                Manager.JoinActivity((int)Assert.Single(other.Played())["id"]!);
                game.Run(5);
                break;
            case "other leaves while loading" or "other never ready":
                Wait();
                Press(other, FourInRow);
                for (var minute = 0; way == "other never ready" && minute < 3; minute++)
                {
                    // Its program goes on asking for this and that.
                    other.Get("moderation/status");
                    game.Run(60);
                }
                game.Run(0.2f);
                other.Get("mpactivity/leave");
                break;
            case "no such scene":
                game.Expect("Error while trying to load activity");
                Wait();
                typeof(MultiplayerActivityDefinition).GetProperty("prefab")!.SetValue(Manager.GetDefinition(FourInRow), "activity-fourinrow:valley");
                Press(other, FourInRow);
                game.Run(5);
                break;
            case "own exit":
                Begin(game, other, FourInRow);
                game.Run(1);
                game.Click("FourInRowScreen/FourInRowExitButton");
                LeaveResult(game);
                break;
        }

        void Wait()
        {
            Manager.StartActivity(FourInRow);
            game.RunUntil(() => Manager.state == MultiplayerActivityManager.State.Matchmaking, atMost: 5);
            Assert.False(Player.instance!.avatar!.visual.IsCarEquipped);
        }
    }

    private static string Describe(TestGame game) => string.Join(
        '\n', game.Screen, game.Popup, game.Room, game.Stage.Cameras.Main!.Object.Path, game.Stage.Cameras.Main.Enabled, game.Stage.Lighting.FogColor, game.Stage.Lighting.KeyColor,
        MusicManager.instance!.GetCurrentTrackId(), MusicManager.instance.GetVolume(), MusicManager.instance.currentTrack?.Volume, App.Clock.Scale, game.Stage.Physics.Gravity,
        ZoneManager.instance!.mainLayer!.Object.Active, Player.instance!.avatar!.visual.hidden, Player.instance.avatar.visual.IsCarEquipped);

    private static int Count(TestGame game)
    {
        return game.Stage.Scenes.Loaded.Sum(static scene => scene.Roots.Sum(CountAll));

        static int CountAll(SceneObject thing) => 1 + thing.Children.Sum(CountAll);
    }
}

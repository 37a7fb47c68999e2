using Nuvra.Activities.Photobooth;
using Nuvra.Client.Activities;
using Nuvra.Client.Avatar;
using Nuvra.Client.Data;
using Nuvra.Client.Foundation;
using Nuvra.Client.Goals;
using Nuvra.Client.Social;
using Nuvra.Client.Startup;
using Nuvra.Client.Ui;

namespace Nuvra.Life.Tests;

/// <summary>The connection breaks, the server stops or the game is closed while something is under way.</summary>
[Collection("One game at a time")]
public sealed class BrokenLineTests : IDisposable
{
    private readonly string m_folder = Directory.CreateTempSubdirectory("nuvra").FullName;

    private static bool IsInWorld => Game.instance is { idle: true } && PhotosManager.instance is { initialized: true };

    private static int Coins => Player.instance!.avatar!.data!.GetCurrencyBalance("coins");

    public void Dispose() => Directory.Delete(m_folder, recursive: true);

    /// <param name="deed">What is under way.</param>
    /// <param name="fault">What happens to it.</param>
    /// <param name="frames">When, after it began: it has not left yet, or the server knows it and the answer is on its way.</param>
    [Theory]
    [InlineData("selfie", "stop", 1)]
    [InlineData("booth", "cut", 0)]
    [InlineData("booth", "cut", 1)]
    [InlineData("booth", "close", 1)]
    [InlineData("letter", "stop", 0)]
    [InlineData("letter", "cut", 1)]
    [InlineData("letter", "close", 1)]
    public void Nothing_is_paid_that_did_not_arrive_and_it_can_be_done_again(string deed, string fault, int frames)
    {
        var game = new TestGame(folder: m_folder);
        game.Expect("Client deauthorized");
        game.RunUntil(static () => IsInWorld, 30);
        var friend = game.Network.Server.Avatars.Create("Dana", "Female", 1, isRegistered: true);
        Player.instance!.avatar!.data!.AddFriend(friend);
        Player.instance.Save();
        game.Run(1);
        var before = Coins;
        var price = Begin(game, deed);
        Break(ref game, fault, frames);
        var arrived = CountArrived(game, friend);
        Assert.InRange(before - Coins, 0, arrived * price);

        Begin(game, deed);
        game.Run(1);
        Assert.Equal(arrived + 1, CountArrived(game, friend));
        game.Dispose();
    }

    /// <summary>What a mission brings or costs is there afterwards together with its state, or neither is.</summary>
    /// <param name="deed">What is under way.</param>
    /// <param name="fault">What happens to it.</param>
    /// <param name="arrives">The server knows it, but nobody hears its answer. Otherwise it has not left yet.</param>
    [Theory]
    [InlineData("last goal of the day", "cut", false)]
    [InlineData("last goal of the day", "stop", true)]
    [InlineData("claim", "close", false)]
    [InlineData("claim", "cut", true)]
    [InlineData("claim in a story", "stop", false)]
    [InlineData("claim in a story", "cut", true)]
    [InlineData("story that pays at once", "cut", false)]
    [InlineData("story that pays at once", "close", true)]
    [InlineData("swap", "stop", false)]
    [InlineData("swap", "close", true)]
    public void A_mission_is_paid_whole_or_not_at_all(string deed, string fault, bool arrives)
    {
        var game = new TestGame(folder: m_folder);
        game.Expect("Client deauthorized");
        game.RunUntil(static () => IsInWorld, 30);
        Player.instance!.avatar!.data!.AddCurrency("coins", 100);
        Prepare(game, deed);
        game.Run(1);
        var (before, coins) = (ReadPossessions(), Coins);
        Do(game, deed);
        var (after, coinsAfter) = (ReadPossessions(), Coins);
        Assert.NotEqual(before, after);
        Break(ref game, fault, frames: arrives ? 2 : 0);

        Assert.Equal(arrives ? after : before, ReadPossessions());
        if (!arrives)
            Do(game, deed);
        game.Run(1);
        Assert.Equal(coinsAfter - coins, Coins - coins);
        game.Dispose();
    }

    /// <summary>Lets something happen to the connection, the server or the game, and comes back into the world.</summary>
    private void Break(ref TestGame game, string fault, int frames)
    {
        for (var i = 0; i < frames; i++)
            game.Run(TestGame.Frame);
        switch (fault)
        {
            case "cut":
                game.Network.Close(gateway: false, 0, "The connection broke");
                break;
            case "stop":
                game.Network.Stop();
                game.Run(1);
                game.Network.Start();
                break;
            case "close":
                game.Dispose();
                game = new TestGame(folder: m_folder);
                break;
        }
        game.Run(0.5f);
        var current = game;
        game.RunUntil(() => current.ClickAway() && IsInWorld && current.Screen == "HUD", 60);
        game.Run(1);
    }

    private static Mission[] Dailies => [.. MissionManager.instance!.activeMissions.Where(static mission => mission.daily)];

    private static void Prepare(TestGame game, string deed)
    {
        switch (deed)
        {
            case "last goal of the day":
                Finish(Dailies[0]);
                Finish(Dailies[1]);
                break;
            case "claim":
                Finish(Dailies[0]);
                break;
            case "claim in a story":
                MissionManager.instance!.StartMission("viz-ducklings-lost", null, false);
                Finish(MissionManager.instance.FindActiveMission("viz-ducklings-lost")!);
                break;
            case "story that pays at once":
                MissionManager.instance!.StartMission("ftue-chest", null, false);
                break;
        }
        game.RunUntil(game.ClickAway, 10);
    }

    private static void Do(TestGame game, string deed)
    {
        switch (deed)
        {
            case "last goal of the day":
                Finish(Dailies.Single(static mission => mission.active));
                break;
            case "claim":
                MissionManager.instance!.ClaimMission(Dailies.Single(static mission => mission.state.state == MissionStateModel.MissionStatus.Complete).name);
                break;
            case "claim in a story":
                MissionManager.instance!.ClaimMission("viz-ducklings-lost");
                break;
            case "story that pays at once":
                Finish(MissionManager.instance!.FindActiveMission("ftue-chest")!);
                break;
            case "swap":
                game.Click("MissionButton");
                game.Run(0.5f);
                game.Click("DailyMissionsButton");
                game.Run(0.5f);
                game.Click("ReplaceMissionButton");
                Confirm(game);
                break;
        }
    }

    private static void Finish(Mission mission)
    {
        foreach (var goal in mission.data.goals)
            for (var i = mission.FindGoalState(goal.guid)!.progress; i < goal.target; i++)
                EventDispatcher.Dispatch(goal.progressEvent);
    }

    private static string ReadPossessions()
    {
        var record = AvatarDeltaSnapshot.CreateSnapshot(Player.instance!.avatar!.data!);
        return string.Join('\n', new[] { "currencies", "levels", "missions", "inventory.room", "inventory.wearable", "inventory.emoticons" }.Select(section => record[section]));
    }

    /// <summary>Does it up to the frame in which it is sent; gives its price.</summary>
    private static int Begin(TestGame game, string deed)
    {
        switch (deed)
        {
            case "selfie":
                game.Click("CameraButton");
                game.Run(0.1f);
                game.Click("ShootButton");
                return 0;
            case "booth":
                Game.instance!.StartActivity("photobooth", false);
                game.RunUntil(static () => ActivityBase.current is PhotoboothActivity { state: PhotoboothActivity.State.Idle }, 10);
                game.Click("PhotoButton");
                Confirm(game);
                return 20;
            default:
                var friend = Player.instance!.avatar!.data!.friends[0].guid;
                MenuManager.Instance!.SetScreen("MailScreen", $"ChooseRecipient:{friend}:Dana", false, null);
                game.Run(0.5f);
                game.Click("MessageTextBodyInput");
                game.Type("good morning");
                Confirm(game);
                return 10;
        }
    }

    private static void Confirm(TestGame game)
    {
        game.RunUntil(() => game.Popup == "OkCancelPopup", 5);
        game.Run(0.5f);
        game.Click("OkCancelPopup/Panel/OkButton");
    }

    private static int CountArrived(TestGame game, string friend) => (int)game.Network.Server.Database.Count(
        "SELECT (SELECT COUNT(*) FROM photos WHERE avatar = ?1 AND type = 0) + (SELECT COUNT(*) FROM mail WHERE recipient = ?2)", Player.instance!.avatar!.guid, friend);
}

using Nuvra.Activities.Photobooth;
using Nuvra.Client.Activities;
using Nuvra.Client.Avatar;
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
        game.RunUntil(() => game.ClickAway() && IsInWorld && game.Screen == "HUD", 60);
        game.Run(1);
        var arrived = CountArrived(game, friend);
        Assert.InRange(before - Coins, 0, arrived * price);

        Begin(game, deed);
        game.Run(1);
        Assert.Equal(arrived + 1, CountArrived(game, friend));
        game.Dispose();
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

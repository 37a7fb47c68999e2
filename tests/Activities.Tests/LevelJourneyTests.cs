using Nuvra.Client.Activities;
using Nuvra.Client.Avatar;
using Nuvra.Client.Data;
using Nuvra.Client.Economy;
using Nuvra.Client.Ui;
using Nuvra.Engine;

namespace Nuvra.Activities.Tests;

/// <summary>From a good play to a new rank and its gift, also when the player leaves in between.</summary>
[Collection("One game at a time")]
public sealed class LevelJourneyTests : IDisposable
{
    private const string Gift = "star-glasses";

    private readonly DirectoryInfo m_folder = Directory.CreateTempSubdirectory("nuvra");

    public void Dispose() => m_folder.Delete(recursive: true);

    private static AvatarModel Record => Player.instance!.avatar!.data!;

    /// <summary>The second case: the window is closed over the result of the game, before anybody has told of the new level.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void A_good_play_leads_to_a_new_rank_which_pays_once(bool leavesBefore)
    {
        int coins;
        using (var game = Enter())
        {
            PlayWell(game);
            Assert.Equal((3, true), (Record.GetRank(), Record.GetExpAtZone("viz") > 0));
            coins = Record.GetCurrencyBalance("coins");
            if (!leavesBefore)
            {
                game.Click("ActivityOverScreen/ExitButton");
                Celebrate(game);
            }
            // What was earned has to arrive at the server.
            game.Run(1);
        }
        using var again = Enter();
        if (leavesBefore)
            Celebrate(again);
        again.Run(2);
        Assert.Equal("", again.Popup);
        Assert.Equal((coins + 100, true), (Record.GetCurrencyBalance("coins"), Record.inventory.HasWearableItem(Gift, null)));
    }

    private TestGame Enter()
    {
        var game = new TestGame(folder: m_folder.FullName);
        game.RunUntil(static () => Player.instance is { ready: true }, 30);
        if (Record.GetRank() == 0)
        {
            // With the first steps in the world it is nearly three.
            Record.SetTrackedEvent(GradeUpPopup.LAST_LEVEL, 2);
            Record.SetExpAtZone("general", 2.75f);
        }
        game.EnterWorld();
        return game;
    }

    private static void PlayWell(TestGame game)
    {
        ActivityTests.Start(game, "activity-2048-icecream");
        ActivityBase.current!.SetScore(600);
        ActivityBase.current.DispatchActivityComplete(false);
        game.RunUntil(static () => MenuManager.Instance!.GetCurrentScreen() is ActivityOverScreen { state: ActivityOverScreen.State.Idle }, 15, "the end of the result");
    }

    private static void Celebrate(TestGame game)
    {
        game.RunUntil(() => game.Popup == "LevelUpPopup", 30);
        game.Run(1.1f);
        var popup = PopupManager.Instance!.GetCurrentPopup()!.Object;
        Assert.Equal(("3", "Visitor"), (popup.Find("LevelLabel")!.Require<Label>().Text, popup.Find("BadgeNameLabel")!.Require<Label>().Text));
        Assert.Equal(2, popup.Find("RewardsGrid")!.Children.Count);
        // Enter presses the green button.
        game.Type("");
        Assert.NotEqual("LevelUpPopup", game.Popup);
    }
}

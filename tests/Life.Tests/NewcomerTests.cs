using System.Globalization;
using System.Numerics;
using Nuvra.Client.Avatar;
using Nuvra.Client.Goals;

namespace Nuvra.Life.Tests;

/// <summary>The first minutes of a new player.</summary>
[Collection("One game at a time")]
public class NewcomerTests
{
    [Fact]
    public void A_newcomer_is_greeted_finds_the_chest_and_chooses_a_way()
    {
        using var game = new TestGame { IsStoryNew = true, IsGiftNew = true, IsFirstLevelNew = true };
        game.RunUntil(() => game.Screen == "DailyBonus", atMost: 40);
        game.Run(1);
        Assert.Equal("", game.Popup);
        game.Click("RewardClaimButton");
        // The new level first, then the greeting.
        game.Run(0.5f);
        Assert.Equal("LevelUpPopup", game.Popup);
        game.ClickAway();
        game.RunUntil(() => game.Popup == "MissionStartedPopup", atMost: 5);
        game.RunUntil(game.ClickAway, atMost: 5);

        // At a balloon, not at its string.
        game.ClickWorld(new Vector3(-1.7f, 2.3f, -1));
        game.RunUntil(() => game.Screen == "FTUEScreen", atMost: 8);
        game.Run(3);
        var coins = Coins;
        game.Click("FTUEScreen/Panel/OkButton");
        game.Run(0.2f);
        Assert.Equal(coins + 500 + 40, Coins);
        game.RunUntil(game.ClickAway, atMost: 10);
        game.RunUntil(() => game.TextOf("HUD/NotChat/Currency/CoinAmountLabel") == Coins.ToString("n0", CultureInfo.InvariantCulture), atMost: 5);

        game.ClickWorld(new Vector3(-3.4f, 1, -14));
        game.RunUntil(() => game.Screen == "TutorialScreen", atMost: 15);
        game.Click("TutorialScreen/Panel/GamesButton");
        game.RunUntil(() => game.Screen == "HUD", atMost: 2);
        Assert.Equal("MissionStartedPopup", game.Popup);
        Assert.Equal(["ftue-ways", "ftue-games-icecream"], MissionManager.instance!.activeMissions.Where(static mission => mission is { daily: false, active: true, storyline.level: 0 }).Select(static mission => mission.name));
    }

    /// <summary>Whoever has pressed or said something knows how to play, and is busy.</summary>
    [Theory]
    [InlineData("", true)]
    [InlineData("ClothesCatalogButton", false)]
    [InlineData("Say", false)]
    public void A_newcomer_who_only_stands_there_is_told_how_to_walk(string done, bool isTold)
    {
        using var game = new TestGame { IsStoryNew = true };
        game.EnterWorld();
        MissionManager.instance!.StartStoryline("ftue_welcome");
        game.RunUntil(() => game.Popup == "MissionStartedPopup", atMost: 5);
        game.RunUntil(game.ClickAway, atMost: 5);
        if (done == "Say")
            Player.instance!.avatar!.Speak("Hello");
        else if (done.Length > 0)
            game.Click(done);
        game.Run(61);
        Assert.Equal(isTold ? "TutorialPopup" : "", game.Popup);
    }

    private static int Coins => Player.instance!.avatar!.data!.GetCurrencyBalance("coins");
}

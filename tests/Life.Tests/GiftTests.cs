using Nuvra.Client.Avatar;
using Nuvra.Client.Data;
using Nuvra.Client.Economy;
using Nuvra.Client.Ui;
using Nuvra.Engine;

namespace Nuvra.Life.Tests;

/// <summary>What players get without paying: for coming, for waiting, and for finding a parcel.</summary>
[Collection("One game at a time")]
public sealed class GiftTests
{
    private static AvatarModel Record => Player.instance!.avatar!.data!;

    private static int Coins => Record.GetCurrencyBalance("coins");

    [Fact]
    public void The_first_minutes_begin_with_a_gift_and_then_a_level()
    {
        using var game = new TestGame { IsGiftNew = true, IsFirstLevelNew = true };
        game.RunUntil(static () => MenuManager.Instance?.GetCurrentScreen() is DailyBonusScreen { state: DailyBonusScreen.State.Idle }, 30);
        // The story of the beach waits until the gift was seen.
        Assert.Equal("", game.Popup);
        Assert.Contains(Record.name!, game.TextOf("DailyBonusText"));
        Assert.Equal(["Today!", "Day 2"], [game.TextOf("DayLabel (1)"), game.TextOf("DayLabel (2)")]);
        var coins = Coins;
        game.Click("RewardClaimButton");
        // The second click of a double click on the gift.
        game.Run(0.3f);
        game.Click("LevelUpPopup/Panel/OkButton");
        Assert.Equal(("HUD", "LevelUpPopup", coins + 50 + 100), (game.Screen, game.Popup, Coins));
        game.RunUntil(game.ClickAway, 5);

        // Whoever comes back on the same day finds nothing, whatever opens the screen.
        DailyBonusManager.instance!.UpdateData();
        game.Run(0.5f);
        Assert.False(DailyBonusManager.instance.shouldDisplay);
        MenuManager.Instance!.SetScreen("DailyBonus", true);
        game.Run(1);
        game.Click("RewardClaimButton");
        Assert.Equal(coins + 150, Coins);
    }

    /// <summary>Meanwhile the game's own clock stands still, and the connection ends.</summary>
    [Fact]
    public void Who_lets_the_computer_sleep_at_night_finds_the_next_gift_in_the_morning()
    {
        using var game = new TestGame { IsGiftNew = true };
        game.Expect("Client deauthorized");
        AwaitGift();
        game.Click("RewardClaimButton");
        game.Run(1);
        game.Skip(TimeSpan.FromHours(20));
        game.Network.Close(gateway: false, 0, "The connection broke");
        game.RunUntil(() => game.Popup.Length > 0, 5);
        AwaitGift();

        void AwaitGift() => game.RunUntil(() => game.ClickAway() && MenuManager.Instance?.GetCurrentScreen() is DailyBonusScreen { state: DailyBonusScreen.State.Idle }, 40);
    }

    [Fact]
    public void Nobody_has_to_wait_for_a_gift_that_does_not_come()
    {
        using var game = new TestGame { IsGiftNew = true };
        game.RunUntil(() => game.Screen == "DailyBonus", 30);
        var coins = Coins;
        DailyBonusManager.instance!.ClearData();
        MenuManager.Instance!.SetScreen("DailyBonus", true);
        game.Run(1);
        game.Click("RewardClaimButton");
        Assert.Equal(("HUD", coins), (game.Screen, Coins));
        DailyBonusManager.instance.UpdateData();
        game.RunUntil(static () => DailyBonusManager.instance.shouldDisplay, 5);
    }

    [Fact]
    public void The_crate_opens_every_twenty_minutes()
    {
        using var game = InTheWorld();
        var crate = game.Stage.Lookup.First<TimedLootboxUI>()!;
        Assert.Equal(TimedLootboxUI.State.Countdown, crate.state);
        game.Click("TimedLootbox");
        Assert.Equal("", game.Popup);
        for (var i = 0; i < 2; i++)
        {
            var coins = Coins;
            Record.SetTrackedEvent(TimedLootboxManager.LAST_RESET, Record.GetTrackedEvent(TimedLootboxManager.LAST_RESET) - 20 * 60);
            game.RunUntil(() => crate.state == TimedLootboxUI.State.ReadyToClaim, 3);
            game.Click("TimedLootbox");
            game.Run(0.5f);
            // Nothing covers coins that still fly.
            Assert.Equal(i == 0 ? "" : "RezizuRewardPopup", game.Popup);
            game.Run(1.5f);
            Assert.Equal(("RezizuRewardPopup", i + 1), (game.Popup, Record.GetTrackedEvent(TimedLootboxManager.LAST_REWARD)));
            if (i == 0)
                Assert.Equal((coins + 40, "40"), (Coins, game.TextOf("RewardLabel")));
            else
                Assert.Equal("Coin boost", game.TextOf("RewardLabel"));
            game.Click("RezizuRewardPopup/Panel/OkButton");
            game.Run(0.1f);
            Assert.Equal(TimedLootboxUI.State.Countdown, crate.state);
            Assert.InRange(TimedLootboxManager.instance!.countDown.TotalMinutes, 19.9, 20);
        }
        // The computer's clock was a year ahead, and has been put right.
        Record.SetTrackedEvent(TimedLootboxManager.LAST_RESET, Record.GetTrackedEvent(TimedLootboxManager.LAST_RESET) + 365 * 24 * 60 * 60);
        game.Run(1.5f);
        Assert.InRange(TimedLootboxManager.instance!.countDown.TotalMinutes, 19.9, 20);
    }

    [Fact]
    public void One_thing_out_of_a_parcel_is_kept_once()
    {
        using var game = InTheWorld();
        Find();
        Assert.Equal("PresentScreen", game.Screen);
        game.Click("ExitButton");
        Find();
        // Nothing is chosen yet.
        Assert.False(game.Stage.Lookup.ByName("AcceptButton")!.Require<Button>().Enabled);
        game.Click("Multiple/Choices/Option1");
        game.Click("AcceptButton");
        Assert.Equal(("HUD", true), (game.Screen, Record.HasEmoticon("emoticon_013")));
        Find();
        Assert.Equal(("HUD", "OkNotificationPopup"), (game.Screen, game.Popup));

        void Find()
        {
            Client.Foundation.EventDispatcher.Dispatch("viz-parcel");
            game.Run(1);
        }
    }

    [Theory]
    [InlineData(1, "Single", "Option1")]
    [InlineData(2, "Multiple", "Option1 Option2")]
    [InlineData(4, "Multiple", "Option1 Option2 Option3")]
    public void A_present_shows_up_to_three_things(int count, string layout, string options)
    {
        using var game = InTheWorld();
        PresentsManager.instance!.GivePresent("test", [.. Enumerable.Range(1, count).Select(static i => new RewardModel { rewardType = RewardModel.RewardType.Currency, guid = "coins", count = i })]);
        game.Run(0.1f);
        var shown = game.Stage.Lookup.ByName(layout)!;
        Assert.Equal(options.Split(' '), shown.GetAll<Button>().Select(static button => button.Object.Name));
        var coins = Coins;
        if (count > 1)
            game.Click($"{layout}/Choices/Option2");
        game.Click("AcceptButton");
        Assert.Equal(coins + Math.Min(count, 2), Coins);
    }

    [Theory]
    [InlineData(false, 4, 0, "no")]
    [InlineData(true, 2, 0, "no")]
    [InlineData(true, 4, 0, "CancelButton 1")]
    [InlineData(true, 4, 2, "OkButton -1")]
    [InlineData(true, 4, 3, "no -1")]
    [InlineData(true, 4, -1, "no -1")]
    public void Only_phones_ask_for_a_rating_and_not_too_often(bool isMobile, int days, int declined, string told)
    {
        using var game = new TestGame(isMobile: isMobile);
        game.RunUntil(static () => Player.instance is { avatar.data: not null }, 30);
        Record.createTime -= TimeSpan.FromDays(days);
        Record.SetTrackedEvent(RateUsPopupManager.TRACKED_EVENT, declined);
        Record.SetTrackedEvent("ftue", 0);
        Record.SetTrackedEvent(GradeUpPopup.LAST_LEVEL, 2);
        Record.SetExpAtZone(AvatarModel.GENERAL_LEVEL, 2.9f);
        game.RunUntil(() => game.Screen == "HUD", 30);
        game.Run(0.5f);
        PlayerLevelManager.instance!.AddExpToCurrentPlayer(AvatarModel.GENERAL_LEVEL, 90);
        game.Run(1.5f);
        game.Click("LevelUpPopup/Panel/OkButton");
        game.Run(0.5f);
        var answer = told.Split(' ')[0];
        Assert.Equal(answer == "no" ? "" : "RateUsPopup", game.Popup);
        if (answer != "no")
            game.Click($"RateUsPopup/Panel/{answer}");
        Assert.Equal(told.Contains(' ', StringComparison.Ordinal) ? int.Parse(told.Split(' ')[1]) : declined, Record.GetTrackedEvent(RateUsPopupManager.TRACKED_EVENT));
        Assert.Equal("", game.Popup);
    }

    private static TestGame InTheWorld()
    {
        var game = new TestGame();
        game.RunUntil(() => game.Screen == "HUD", 30);
        game.Run(1.5f);
        return game;
    }
}

using Nuvra.Activities.Gacha;
using Nuvra.Client.Activities;
using Nuvra.Client.Avatar;
using Nuvra.Client.Data;
using Nuvra.Client.Economy;
using Nuvra.Client.Startup;
using Nuvra.Client.Ui;
using State = Nuvra.Activities.Gacha.GachaScreen.State;

namespace Nuvra.Life.Tests;

[Collection("One game at a time")]
public sealed class GachaTests
{
    private static GachaActivity Machine => (GachaActivity)ActivityBase.current!;

    private static AvatarModel Own => Player.instance!.avatar!.data!;

    private static int Coins => Own.GetCurrencyBalance("coins");

    /// <summary>The reel is shuffled for each spin, so every tile on it is as likely as any other.</summary>
    [Fact]
    public void A_spin_brings_half_its_price_in_coins_and_never_more_than_it_costs()
    {
        using var game = Enter();
        var prizes = Machine.GachaRewards;
        var coins = prizes.Where(static prize => prize.rewardType == RewardModel.RewardType.Currency).Sum(static prize => prize.count);
        Assert.True(prizes.Count >= 24);
        Assert.Equal(50, (double)coins / prizes.Count);

        // The luckiest: has all that there is only once, and gets the price back for it; with the best boosts; and about to reach the first level.
        double BestBoost(BuffsManager.BuffData.BuffType type) => BuffsManager.instance!.allBuffs!.Values.Where(buff => buff.buffType == type).Max(static buff => buff.value);
        var single = prizes.Where(static prize => prize.rewardType is RewardModel.RewardType.Item or RewardModel.RewardType.Emoticon).ToList();
        Assert.Equal(single.Count, single.DistinctBy(static prize => prize.guid).Count());
        Assert.All(single.Where(static prize => prize.rewardType == RewardModel.RewardType.Emoticon),
            static prize => Assert.Equal(EmoticonModel.ObtainabilityType.Gacha, EmoticonManager.instance!.GetEmoticon(prize.guid!)!.acquisition));
        var experience = prizes.Where(static prize => prize.rewardType == RewardModel.RewardType.XP).Sum(static prize => prize.count) * BestBoost(BuffsManager.BuffData.BuffType.XPBoost);
        const double CoinsForExperience = 100 / 270.0;
        Assert.True(coins * BestBoost(BuffsManager.BuffData.BuffType.CoinBoost) + single.Count * Machine.Settings.GachaCost + experience * CoinsForExperience < prizes.Count * Machine.Settings.GachaCost);
    }

    [Fact]
    public void What_stops_in_the_middle_is_given_once_and_who_leaves_before_gets_nothing()
    {
        using var game = Enter();
        var music = MusicManager.instance!.GetVolume();
        var screen = game.Stage.Lookup.First<GachaScreen>()!;
        Fill(new RewardModel { rewardType = RewardModel.RewardType.Currency, guid = "coins", count = 30 });
        var before = Coins;
        Spin(game);
        Assert.Equal(before - 100, Coins);
        game.RunUntil(() => screen.state == State.SelectedReward, 10);
        Assert.Equal((before - 70, music), (Coins, MusicManager.instance.GetVolume()));
        Assert.Contains(screen.Object.GetAll<GachaRewardItem>(), static tile => Math.Abs(tile.Object.Position.X) < 0.02f);
        game.RunUntil(() => screen.state == State.Idle, 5);

        Spin(game);
        game.RunUntil(() => screen.state == State.SelectReward, 10);
        Assert.Equal(0, MusicManager.instance.GetVolume());
        game.Click("GachaScreen/ExitButton");
        game.EnterWorld();
        game.Run(2);
        Assert.Equal((before - 170, music), (Coins, MusicManager.instance.GetVolume()));
    }

    [Fact]
    public void The_price_comes_back_for_what_one_has_already()
    {
        using var game = Enter();
        Fill(new RewardModel { rewardType = RewardModel.RewardType.Emoticon, guid = "emoticon_004", count = 1 });
        var screen = game.Stage.Lookup.First<GachaScreen>()!;
        var before = Coins;
        foreach (var left in new[] { before - 100, before - 100 })
        {
            Spin(game);
            game.RunUntil(() => screen.state == State.SelectedReward, 10);
            Assert.Equal(left, Coins);
            Assert.Single(Own.inventory.emoticons, "emoticon_004");
            game.RunUntil(() => screen.state == State.Idle, 5);
        }
    }

    [Fact]
    public void A_spin_takes_the_last_coins_but_not_more_than_there_are()
    {
        using var game = Enter();
        var screen = game.Stage.Lookup.First<GachaScreen>()!;
        Own.SubtractCurrency("coins", Coins - 99);
        game.Click("GachaButton");
        game.Run(0.5f);
        Assert.Equal(("OkNotificationPopup", 99), (game.Popup, Coins));
        game.ClickAway();
        game.Run(0.5f);
        Own.AddCurrency("coins", 1);
        game.Click("GachaButton");
        game.Run(0.5f);
        game.Click("OkCancelPopup/Panel/CancelButton");
        game.Run(0.5f);
        Assert.Equal((State.Idle, 100), (screen.state, Coins));
        Spin(game);
        Assert.Equal(0, Coins);
    }

    private static void Fill(RewardModel prize)
    {
        prize.Init();
        for (var i = 0; i < Machine.GachaRewards.Count; i++)
            Machine.GachaRewards[i] = prize;
    }

    private static void Spin(TestGame game)
    {
        game.Click("GachaButton");
        game.Run(0.5f);
        game.Click("OkCancelPopup/Panel/OkButton");
        game.Run(0.2f);
    }

    private static TestGame Enter()
    {
        var game = new TestGame { FrameSeconds = 1 / 60f };
        game.EnterWorld();
        Game.instance!.StartActivity("activity-gacha", false);
        game.RunUntil(static () => ActivityManager.instance!.state == ActivityManager.State.ActivityRunning, 10);
        return game;
    }
}

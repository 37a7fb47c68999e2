using Nuvra.Activities.Gacha;
using Nuvra.Client.Activities;
using Nuvra.Client.Avatar;
using Nuvra.Client.Data;
using Nuvra.Client.Economy;
using Nuvra.Client.Foundation;
using Nuvra.Client.Startup;
using Nuvra.Client.Ui;
using Nuvra.Engine;
using Nuvra.Screens.CustomItem;

namespace Nuvra.Life.Tests;

/// <summary>Whenever a game, a connection or a server ends: what was bought is paid and owned, or neither, and no gift comes twice or never.</summary>
[Collection("One game at a time")]
public sealed class PaymentTests : IDisposable
{
    private readonly string m_folder = Directory.CreateTempSubdirectory("nuvra").FullName;

    private static AvatarModel Me => Player.instance!.avatar!.data!;

    public void Dispose() => Directory.Delete(m_folder, recursive: true);

    /// <summary>Everything may end between any two messages that the server gets, so none of them may bring only half.</summary>
    [Theory]
    [InlineData("offer")]
    [InlineData("design")]
    [InlineData("level")]
    [InlineData("crate")]
    [InlineData("present")]
    [InlineData("gift")]
    [InlineData("spin")]
    public void The_price_and_what_it_buys_reach_the_server_together(string deed)
    {
        using var game = Enter(deed);
        game.Run(1);
        var states = new List<string> { ReadBelongings(game) };
        game.Network.OnReceived = _ => states.Add(ReadBelongings(game));
        Do(game, deed);
        game.Run(1);
        game.Network.OnReceived = null;
        Assert.True(states.Distinct().Count() == 2, string.Join('\n', states.Distinct()));
    }

    /// <summary>The line breaks behind a message: its answer, and all that would follow, is lost.</summary>
    /// <param name="deed">What is under way.</param>
    /// <param name="last">The last message that arrives.</param>
    /// <param name="coins">What it brings or costs in spite of that.</param>
    /// <param name="things">What is owned afterwards.</param>
    [Theory]
    [InlineData("offer", "avatar/update_delta", -60, 1)]
    [InlineData("design", "custom_item/create", 0, 0)]
    [InlineData("design", "avatar/update_delta", -200, 1)]
    [InlineData("gift", "avatar/update_delta", 50, 0)]
    [InlineData("gift", "daily_bonus/claim", 50, 0)]
    public void Who_comes_back_has_paid_for_what_is_there_and_can_go_on(string deed, string last, int coins, int things)
    {
        using var game = Enter(deed);
        game.Expect("Client deauthorized");
        game.Run(1);
        var before = Count();
        game.Network.OnReceived = text =>
        {
            if (!text.Contains(last))
                return;
            game.Network.OnReceived = null;
            game.Network.Close(gateway: false, 0, "The connection broke");
        };
        Do(game, deed);
        game.Run(0.5f);
        game.RunUntil(() => game.ClickAway() && Game.instance is { idle: true } && game.Screen is "HUD" or "DailyBonus", 60);
        game.Run(1);
        Assert.Equal(("HUD", before.Coins + coins, before.Things + things), (game.Screen, Count().Coins, Count().Things));
        if (deed != "design")
            return;
        Do(game, deed);
        game.Run(1);
        Assert.Equal((before.Coins + coins - 200, before.Things + things + 1), Count());
    }

    /// <summary>The player need not know of it: what it has is saved once there is room.</summary>
    [Theory]
    [InlineData("offer", -60, 1)]
    [InlineData("gift", 50, 0)]
    public void A_disk_that_was_full_for_a_while_costs_nothing(string deed, int coins, int things)
    {
        using (var game = Enter(deed))
        {
            game.Run(1);
            var before = Count();
            game.Network.Server.Database.Change("PRAGMA query_only=1");
            Do(game, deed);
            game.Run(2);
            game.Network.Server.Database.Change("PRAGMA query_only=0");
            var states = new List<string> { ReadBelongings(game) };
            game.Network.OnReceived = _ => states.Add(ReadBelongings(game));
            game.Run(6);
            Assert.Equal(2, states.Distinct().Count());
            Assert.Equal((before.Coins + coins, before.Things + things), Count());
        }
        var left = Count();
        using var next = new TestGame(folder: m_folder) { IsGiftNew = true };
        next.EnterWorld();
        next.Run(1);
        Assert.Equal(("HUD", left), (next.Screen, Count()));
    }

    [Fact]
    public void A_level_waits_with_its_reward_until_that_is_known()
    {
        using var game = Enter("level");
        PlayerLevelUpRewardsManager.instance!.Object.Destroy();
        var before = Count();
        Do(game, "level");
        game.Run(1.5f);
        Assert.Equal(("LevelUpPopup", before, 2), (game.Popup, Count(), Me.GetTrackedEvent(GradeUpPopup.LAST_LEVEL)));
    }

    [Theory]
    [InlineData("offer")]
    [InlineData("design")]
    [InlineData("letter")]
    public void A_yes_to_a_screen_that_has_gone_buys_nothing(string deed)
    {
        using var game = Enter(deed);
        var before = Count();
        Ask(game, deed);
        MenuManager.Instance!.SetScreen("HUD", true);
        Confirm(game);
        game.Run(1);
        Assert.Equal(("", before), (game.Popup, Count()));
    }

    private static (int Coins, int Things) Count() => (Me.GetCurrencyBalance("coins"), Me.inventory.wearable.Length);

    private TestGame Enter(string deed)
    {
        var game = new TestGame(folder: m_folder) { IsGiftNew = deed == "gift" };
        if (deed == "gift")
        {
            game.RunUntil(static () => MenuManager.Instance?.GetCurrentScreen() is DailyBonusScreen { state: DailyBonusScreen.State.Idle }, 30);
            return game;
        }
        game.EnterWorld();
        game.Run(1.5f);
        return game;
    }

    private static void Do(TestGame game, string deed)
    {
        switch (deed)
        {
            case "offer" or "design":
                Ask(game, deed);
                Confirm(game);
                break;
            case "level":
                Me.SetTrackedEvent(GradeUpPopup.LAST_LEVEL, 2);
                Me.SetExpAtZone(AvatarModel.GENERAL_LEVEL, 2.9f);
                PlayerLevelManager.instance!.AddExpToCurrentPlayer(AvatarModel.GENERAL_LEVEL, 90);
                break;
            case "crate":
                Me.SetTrackedEvent(TimedLootboxManager.LAST_RESET, 1);
                game.RunUntil(static () => !TimedLootboxManager.instance!.isCountdownActive, 3);
                game.Run(0.1f);
                game.Click("TimedLootbox");
                break;
            case "present":
                EventDispatcher.Dispatch("viz-parcel");
                game.Run(1);
                game.Click("Multiple/Choices/Option1");
                game.Click("AcceptButton");
                break;
            case "gift":
                game.Click("RewardClaimButton");
                break;
            case "spin":
                Game.instance!.StartActivity("activity-gacha", false);
                game.RunUntil(static () => ActivityManager.instance!.state == ActivityManager.State.ActivityRunning, 10);
                game.Click("GachaButton");
                Confirm(game);
                game.RunUntil(static () => App.stage.Lookup.First<GachaScreen>() is { state: GachaScreen.State.SelectedReward }, 15);
                break;
        }
    }

    private static void Ask(TestGame game, string deed)
    {
        if (deed == "offer")
        {
            game.Click("ClothesCatalogButton");
            game.RunUntil(static () => MenuManager.Instance!.GetCurrentScreen() is ClothesCatalogScreen { state: ClothesCatalogScreen.State.Idle }, 7);
            // Hats: of other things a new child may have one already.
            for (var i = 0; i < 3; i++)
            {
                game.Click("ClothesCatalogScreen/Paper/Right");
                game.Run(1);
            }
            game.Stage.Lookup.ByName("PagesGrid")!.Require<CenterOnChild>().Centered!.Name = "Hats";
            game.Click("Hats/offer-7/Bundle: offer-7/BuyButton");
            return;
        }
        if (deed == "letter")
        {
            MenuManager.Instance!.SetScreen("MailScreen", $"ChooseRecipient:{Me.guid}:Dana", false, null);
            game.Run(0.5f);
            game.Click("MessageTextBodyInput");
            game.Type("good morning");
            return;
        }
        MenuManager.Instance!.SetScreen("CustomItemsScreen", false);
        game.RunUntil(static () => MenuManager.Instance.GetCurrentScreen() is CustomItemsScreen { state: CustomItemsScreen.State.Ready }, 10);
        game.Run(0.2f);
        game.Click("CustomItemsScreen/PurchaseButton");
    }

    private static void Confirm(TestGame game)
    {
        game.RunUntil(() => game.Popup == "OkCancelPopup", 2);
        game.Run(0.5f);
        game.Click("OkCancelPopup/Panel/OkButton");
    }

    /// <summary>What the server has of the player's coins, things, and notes of what was given.</summary>
    private static string ReadBelongings(TestGame game)
    {
        var record = game.Network.Server.Avatars.Find(Me.guid!)!;
        var notes = record["trackedEvents"]!.AsArray().Where(static known => (string)known!["name"]! is var name && (name.StartsWith("last_") || name.StartsWith("present::")));
        return $"{record["currencies"]!.ToJsonString()} {record["inventory"]!.ToJsonString()} {string.Join(' ', notes.Select(static known => known!.ToJsonString()))}";
    }
}

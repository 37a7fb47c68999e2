using Nuvra.Client.Avatar;
using Nuvra.Client.Data;
using Nuvra.Client.Economy;
using Nuvra.Client.Foundation;
using Nuvra.Client.Startup;
using Nuvra.Client.Ui;
using Nuvra.Client.World;
using Nuvra.Engine;
using Nuvra.Engine.Tests;
using Nuvra.Protocol;

namespace Nuvra.Life.Tests;

/// <summary>The shops of the six cities: their pages, and what one takes home.</summary>
[Collection("One game at a time")]
public sealed class ShopTests
{
    private static AvatarModel Me => Player.instance!.avatar!.data!;

    private static int Coins => Me.GetCurrencyBalance("coins");

    [Fact]
    public void A_new_child_buys_a_hat_and_wears_it()
    {
        using var game = new TestGame();
        game.EnterWorld();
        game.Click("ClothesCatalogButton");
        var shop = Open(game);
        Assert.Equal(500, Coins);
        Assert.False(game.Stage.Lookup.ByName("ClothesCatalogScreen")!.Find("Left")!.Active);
        var figure = game.Stage.Lookup.First<CatalogFigure>()!;
        game.RunUntil(() => figure.Object.GetAll<AvatarVisual>().Count == 1, 5);

        Turn(game, 3);
        Assert.Equal("Hats and Bows", game.TextOf("ClothesCatalogScreen/Paper/HeadlineLabel"));
        var bought = new List<string>();
        ClothesCatalogScreen.OnItemPurchased += (catalog, item) => bought.Add($"{catalog}:{item.name}");
        Buy(game, "offer-7", "OkCancelPopup", "CancelButton");
        Assert.Equal(500, Coins);
        Buy(game, "offer-7", "OkCancelPopup", "OkButton");
        Assert.Equal((440, "viz:hair-bow"), (Coins, string.Join(' ', bought)));
        Buy(game, "offer-7", "OkNotificationPopup", "OkButton");
        Buy(game, "offer-1", "MissingLocalLevelPopup", "OkButton");
        Turn(game, 3);
        Buy(game, "offer-3", "MissingCurrencyPopup", "OkButton");
        Assert.Equal(440, Coins);
        Assert.Equal(ClothesCatalogScreen.State.Idle, shop.state);

        // From the wardrobe it goes onto the head, and the server remembers that.
        game.Click("ClothesCatalogScreen/ExitButton");
        MenuManager.Instance!.SetScreen("LuggageScreen", true);
        game.Run(1);
        game.Click("InventoryTabButton");
        game.RunUntil(() => game.Stage.Lookup.ByName("inventoryitem_hair-bow") != null, 5);
        game.Run(0.5f);
        game.Click("inventoryitem_hair-bow");
        game.Run(0.3f);
        game.Click("LuggageScreen/ExitButton");
        game.RunUntil(() => game.Network.Server.Avatars.Find(Me.guid!)!["inventory"]!["wearable"]!.AsArray().Any(static item => (string?)item!["guid"] == "hair-bow" && (bool)item["equipped"]!), 5);
    }

    [Fact]
    public void The_world_and_its_shop_allocate_nothing_while_nothing_happens()
    {
        using var game = new TestGame();
        game.EnterWorld();
        game.Run(5);
        Assert.Equal(0, Allocations.In(() => game.Stage.Step(TestGame.Frame)));
        game.Click("ClothesCatalogButton");
        Open(game);
        game.Run(1);
        Assert.Equal(0, Allocations.In(() => game.Stage.Step(TestGame.Frame)));
    }

    [Fact]
    public void Furniture_is_sold_again_and_again_until_the_store_room_is_full()
    {
        using var game = new TestGame();
        game.EnterWorld();
        game.Click("ClothesCatalogButton");
        Open(game);
        Turn(game, 7);
        var pieces = Me.inventory.room.Length;
        Buy(game, "offer-2", "OkCancelPopup", "OkButton");
        Buy(game, "offer-2", "OkCancelPopup", "OkButton");
        Assert.Equal((500 - 2 * 90, pieces + 2), (Coins, Me.inventory.room.Length));
        Me.inventory.room = [.. Enumerable.Repeat(Me.inventory.room[0], StoreManager.STORE_ROOM_SIZE)];
        Buy(game, "offer-2", "OkNotificationPopup", "OkButton");
        Assert.Equal(500 - 2 * 90, Coins);

        // Back among the clothes somebody stands where the furnished corner was.
        var shop = game.Stage.Lookup.ByName("ClothesCatalogScreen")!;
        Assert.NotEmpty(shop.Find("FloorPlaces")!.Children[0].Children);
        game.Click("ClothesCatalogScreen/Paper/Left");
        game.Run(1);
        Assert.Equal((true, false), (shop.Find("Figure")!.Active, shop.Find("Corner")!.Active));
    }

    [Fact]
    public void A_pop_up_shop_opens_and_closes_over_those_who_are_there()
    {
        var (start, end) = ReadTimes();
        Assert.Equal((7, DayOfWeek.Monday), ((end - start).Days, start.DayOfWeek));
        using (var game = new TestGame())
        {
            var sign = Come(game, start, LimitedTimeCatalog.ObjectState.PreActive);
            Assert.False(sign.Object.Require<BoxCollider>().Enabled);
            game.RunUntil(() => sign.objectState == LimitedTimeCatalog.ObjectState.Active, 30);
            Assert.True(sign.Object.Require<BoxCollider>().Enabled);
        }
        using (var game = new TestGame())
        {
            var sign = Come(game, end, LimitedTimeCatalog.ObjectState.Active);
            sign.Object.Require<InteractiveObject>().Interact();
            Open(game);
            game.Click("Bundle: offer-7/BuyButton");
            Assert.Equal("OkCancelPopup", game.Popup);
            game.RunUntil(() => game.Popup == "OkNotificationPopup" && game.Screen == "HUD", 30);
            game.RunUntil(() => sign.objectState == LimitedTimeCatalog.ObjectState.PostActive, 1);
            // There is nothing left to answer.
            game.Run(0.5f);
            game.Click("OkNotificationPopup/Panel/OkButton");
            Assert.Equal("", game.Popup);
        }
    }

    /// <summary>When the shop on the beach of Viz is open next.</summary>
    private static (DateTime Start, DateTime End) ReadTimes()
    {
        using var game = new TestGame();
        var shop = LzString.Decompress(game.Network.Server.World.FindCatalog("viz-pop-up", game.Network.Server.NowMilliseconds)!.English).AsModel<CatalogModel>()!;
        return (shop.catalogStartDate, shop.catalogExpirationDate);
    }

    /// <summary>Comes into the world not long before something happens.</summary>
    private static LimitedTimeCatalog Come(TestGame game, DateTime happens, LimitedTimeCatalog.ObjectState state)
    {
        game.Skip(happens - game.Stage.Clock.Now - TimeSpan.FromSeconds(25));
        game.RunUntil(() => Game.instance is { idle: true }, 20);
        var sign = game.Stage.Lookup.First<LimitedTimeCatalog>()!;
        game.RunUntil(() => sign.objectState == state, 3);
        return sign;
    }

    [Fact]
    public void A_shop_that_does_not_open_lets_one_go()
    {
        using var game = new TestGame();
        game.Expect("Could not get catalog data");
        game.EnterWorld();
        MenuManager.Instance!.SetScreen("ClothesCatalogScreen", "nowhere", false, null);
        game.RunUntil(() => game.Popup == "OkNotificationPopup" && game.Screen == "HUD", 8);
    }

    private static ClothesCatalogScreen Open(TestGame game)
    {
        game.RunUntil(() => MenuManager.Instance!.GetCurrentScreen() is ClothesCatalogScreen { state: ClothesCatalogScreen.State.Idle }, 7);
        game.Run(0.2f);
        return (ClothesCatalogScreen)MenuManager.Instance!.GetCurrentScreen()!;
    }

    private static void Turn(TestGame game, int pages)
    {
        for (var i = 0; i < pages; i++)
        {
            game.Click("ClothesCatalogScreen/Paper/Right");
            game.Run(1);
        }
    }

    /// <summary>Presses an offer of the page that shows, and a button of the popup that must follow.</summary>
    private static void Buy(TestGame game, string offer, string popup, string answer)
    {
        // Pages of one kind share a name.
        var page = game.Stage.Lookup.ByName("PagesGrid")!.Require<CenterOnChild>().Centered!;
        page.Name = $"Page {page.LocalPosition.X}";
        game.Click($"{page.Name}/{offer}/Bundle: {offer}/BuyButton");
        Assert.Equal(popup, game.Popup);
        game.Run(0.5f);
        game.Click($"{popup}/Panel/{answer}");
        game.Run(0.3f);
    }
}

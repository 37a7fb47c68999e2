using Nuvra.Activities.Cinema;
using Nuvra.Activities.Diner;
using Nuvra.Client.Activities;
using Nuvra.Engine;

namespace Nuvra.Activities.Tests;

[Collection("One game at a time")]
public class CounterTests
{
    [Fact]
    public void A_sandwich_as_ordered_is_paid_and_another_one_costs_patience()
    {
        using var game = Begin("activity-hollywood-diner");
        var diner = game.Stage.Lookup.First<DinerGame>()!;
        var order = game.Stage.Lookup.First<DinerOrderManager>()!;
        var patience = diner.screen.Object.Find("PatienceBar")!.Require<ProgressBar>();
        game.RunUntil(() => diner.state == CounterGame.State.Running, atMost: 5);

        Tap(game, Cell<DinerIngredientItem>(game, "BunTop"));
        var before = patience.Value;
        Tap(game, diner.Object.Find("Bell")!);
        game.RunUntil(() => diner.state == CounterGame.State.Running, atMost: 2);
        game.Run(0.1f);
        Assert.InRange(patience.Value, before - 0.35f, before - 0.25f);

        for (var guest = 1; guest <= 3; guest++)
        {
            game.RunUntil(() => diner.state == CounterGame.State.Running, atMost: 5);
            foreach (var piece in order.Order.ToList())
                Tap(game, Cell<DinerIngredientItem>(game, piece));
            var score = diner.Score;
            Tap(game, diner.Object.Find("Bell")!);
            Assert.True(diner.Score > score + 5, $"Guest {guest} paid {diner.Score - score}");
        }
        LeaveWithReward(game, "DinerExitButton", diner);
    }

    [Fact]
    public void A_guest_of_the_cinema_goes_as_soon_as_the_tray_is_right_and_three_without_anything_end_it()
    {
        using var game = Begin("activity-diner-cinema");
        var cinema = game.Stage.Lookup.First<CinemaGame>()!;
        var order = cinema.Object.Find("Orders")!.Require<CinemaOrderManager>();
        for (var guest = 1; guest <= 4; guest++)
        {
            game.RunUntil(() => cinema.state == CounterGame.State.Running, atMost: 5);
            // A small cup is as small on the shelf.
            Assert.Equal(WidthOf(Cell<CinemaIngredientItem>(game, order.Order.DrinkSize).Find("IngredientSprite")!), WidthOf(order.Object.Find("OrderDrinkSize/OrderSprite")!), 0.01f);
            // Its outline on the tray is no larger, either.
            var cup = cinema.Object.Find("Trays/Load/TrayDrink")!;
            var outline = cup.LocalScale;
            // The drink has nothing to go into yet.
            foreach (var product in (string[])[order.Order.DrinkType, order.Order.DrinkSize, order.Order.DrinkType])
            {
                Assert.Equal(CounterGame.State.Running, cinema.state);
                Tap(game, Cell<CinemaIngredientItem>(game, product));
            }
            Assert.Equal(CounterGame.State.Winning, cinema.state);
            Assert.Equal(outline, cup.LocalScale);
        }
        var score = cinema.Score;
        game.RunUntil(() => cinema.state == CounterGame.State.Disabled, atMost: 60, "three who wait in vain");
        Assert.Equal(score, ActivityBase.current!.score);
        Assert.NotEmpty(ActivityBase.current.rewards);
    }

    private static TestGame Begin(string id)
    {
        var game = new TestGame();
        game.EnterWorld();
        ActivityTests.Start(game, id);
        return game;
    }

    private static void LeaveWithReward(TestGame game, string exit, CounterGame counter)
    {
        var score = counter.Score;
        game.Click($"{counter.screen.Object.Name}/HUD/{exit}");
        Assert.Equal(score, ActivityBase.current!.score);
        Assert.NotEmpty(ActivityBase.current.rewards);
        game.Run(0.5f);
        game.Click("ActivityOverScreen/ReplayButton");
        Assert.Equal((CounterGame.State.Init, 0), (counter.state, counter.Score));
    }

    private static float WidthOf(SceneObject picture) => picture.Require<SpriteWidget>().Size.X * picture.Parent!.Scale.X;

    private static SceneObject Cell<T>(TestGame game, string type) where T : CounterIngredientItem =>
        ActivityBase.current!.Object.GetAll<T>().Find(cell => cell.Type == type)!.Object;

    private static void Tap(TestGame game, SceneObject thing)
    {
        var place = ActivityBase.current!.Object.Find("Interface")!.FromWorld(thing.ToWorld(new(0, 20, 0)));
        game.Play(string.Create(System.Globalization.CultureInfo.InvariantCulture, $"tap {place.X} {place.Y}"));
        game.Run(0.05f);
    }
}

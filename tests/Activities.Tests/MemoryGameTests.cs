using Nuvra.Activities.PopStyleMemory;
using Nuvra.Client.Activities;
using Nuvra.Client.Startup;
using Slot = Nuvra.Client.Data.WearableTypeDataModel.Slot;

namespace Nuvra.Activities.Tests;

[Collection("One game at a time")]
public class MemoryGameTests
{
    [Fact]
    public void A_stand_in_is_dressed_like_the_star_until_too_much_was_wrong()
    {
        using var game = new TestGame();
        game.EnterWorld();
        ActivityTests.Start(game, "activity-memory");
        var activity = (MemoryGameActivity)ActivityBase.current!;
        var tower = game.Stage.Lookup.First<MemoryGameTimerTower>()!;

        RunToAnswer();
        var star = game.Stage.Lookup.All<MemoryGameAvatar>().Single(static avatar => avatar.Object.LocalPosition.X < 0);
        foreach (var (shelf, items) in new[] { ("Head", activity.headItems), ("Shirt", activity.bodyItems), ("Pants", activity.legsItems), ("Shoes", activity.shoesItems) })
        {
            Assert.Equal(2, items.Count);
            // First the wrong one: the last choice counts.
            foreach (var item in items.OrderBy(IsWorn))
                game.Click($"Container/{shelf}/{item.id}");
        }
        Assert.All(activity.CompareAvatars(), Assert.True);
        game.Click("Container/FinishedButton");
        game.RunUntil(() => activity.score > 0, atMost: 4);
        Assert.Equal((4 * 5, 0), (activity.score, activity.rules.strikes));
        game.RunUntil(static () => ActivityManager.instance!.m_eventsManager.GetEvent("popstyle-perfect-match") is { Value: 1 }, atMost: 10);

        // Whoever touches nothing has four garments wrong.
        RunToAnswer();
        Assert.Equal(3, activity.headItems.Count);
        game.RunUntil(() => activity.rules.strikes == 4, atMost: 20);
        game.RunUntil(() => game.Screen == "ActivityOverScreen", atMost: 60);
        Assert.Equal(20, activity.score);
        Assert.NotEmpty(activity.rewards);

        // After the last mistake one need not wait for the curtain.
        game.Run(0.5f);
        game.Click("ActivityOverScreen/ReplayButton");
        game.RunUntil(() => activity.rules.lost, atMost: 90);
        game.Click("HUD/CloseButton");
        game.RunUntil(() => game.Screen == "ActivityOverScreen", atMost: 1);

        game.Run(0.5f);
        game.Click("ActivityOverScreen/ReplayButton");
        RunToAnswer();
        Assert.Equal((0, 0, 2), (activity.score, activity.rules.strikes, activity.shoesItems.Count));
        game.Click("HUD/CloseButton");
        game.RunUntil(static () => Game.instance!.idle, atMost: 10);

        void RunToAnswer() => game.RunUntil(() => tower.state == MemoryGameTimerTower.State.Countdown, atMost: 30);

        bool IsWorn(MemoryGameItem item) => Enum.GetValues<Slot>().Any(slot => star.GetItemAtSlot(slot) == item.data.asset.Split(':')[1]);
    }
}

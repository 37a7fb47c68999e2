using System.Globalization;
using Nuvra.Activities.CatchFood;
using Nuvra.Client.Activities;
using Nuvra.Engine;

namespace Nuvra.Activities.Tests;

[Collection("One game at a time")]
public class CatchFoodTests
{
    [Fact]
    public void Fruit_is_mixed_until_three_other_things_were_in_the_mixer_and_the_best_game_is_paid()
    {
        using var game = new TestGame { FrameSeconds = 1 / 60f };
        game.EnterWorld();
        ActivityTests.Start(game, "activity-catchfood");
        var activity = (CatchFoodActivity)ActivityBase.current!;
        var notFruit = activity.Object.Find("BadItems")!.Children.Select(static thing => thing.Require<SpriteWidget>().Name).ToHashSet();
        game.Click("CatchFoodScreen/StartButton");
        Assert.Equal(CatchFoodActivity.State.Playing, activity.state);

        GoFor(fruit: true, () => activity is { sessionScore: >= 30, comboLevel: > 0 });
        Assert.InRange(activity.comboLevel, 1, 4);
        // A fruit that nobody catches ends the row.
        game.RunUntil(() => activity.comboLevel == 0, atMost: 10);
        Assert.Equal(0, activity.strikeCount);
        GoFor(fruit: false, () => activity.state != CatchFoodActivity.State.Playing);
        Assert.Equal(3, activity.strikeCount);
        var best = activity.score;
        Assert.True(best >= 30);
        game.RunUntil(() => activity.state == CatchFoodActivity.State.Inactive, atMost: 6);
        Assert.Equal((0, best, 3), (activity.sessionScore, activity.score, activity.strikeCount));
        Assert.DoesNotContain(game.Stage.Lookup.All<CatchFoodItem>(), static item => item.Running);

        game.Click("CatchFoodScreen/ExitButton");
        game.RunUntil(() => game.Screen == "ActivityOverScreen", atMost: 6);
        Assert.Equal(best, activity.score);
        Assert.NotEmpty(activity.rewards);
        game.Run(0.5f);
        game.Click("ActivityOverScreen/ReplayButton");
        Assert.Equal((CatchFoodActivity.State.Inactive, 0, "0"), (activity.state, activity.score, activity.Object.Find("ScoreLabel")!.Require<Label>().Text));

        // Taps the lane of whatever comes down next.
        void GoFor(bool fruit, Func<bool> enough)
        {
            for (var frame = 0; frame < 60 * 120 && !enough(); frame++)
            {
                var next = game.Stage.Lookup.All<CatchFoodItem>().Where(item => item.Running && item.Object.Position.Y > 0.5f && notFruit.Contains(item.Picture) != fruit).MinBy(static item => item.Object.Position.Y);
                if (next != null && MathF.Abs(next.Object.Position.X - activity.Object.Find("Player")!.Position.X) > 0.1f)
                    game.Play(string.Create(CultureInfo.InvariantCulture, $"tap {next.Object.Position.X / 0.003776f:0} -300"));
                else
                    game.Run(game.FrameSeconds);
            }
            Assert.True(enough());
        }
    }
}

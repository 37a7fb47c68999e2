using Nuvra.Activities.TwinCards;
using Nuvra.Client.Activities;
using Nuvra.Engine;

namespace Nuvra.Activities.Tests;

[Collection("One game at a time")]
public class TwinCardsTests
{
    [Fact]
    public void Things_that_hang_twice_are_tapped_until_the_time_is_up()
    {
        using var game = new TestGame();
        game.EnterWorld();
        ActivityTests.Start(game, "activity-twincards");
        var activity = ActivityBase.current!;
        var played = game.Stage.Lookup.First<TwinCardsGame>()!;

        // The first card of all takes no taps; later ones do.
        Tap(isMatch: true, isLeft: true);
        Assert.Equal(0, played.Rules.Score);
        foreach (var (isMatch, isLeft, score) in new[] { (true, false, 2), (true, true, 5), (true, false, 9), (false, true, 9), (true, false, 11), (true, false, 14), (true, true, 18) })
        {
            Tap(isMatch, isLeft);
            Assert.Equal((isMatch, isLeft, score), (isMatch, isLeft, played.Rules.Score));
        }
        game.RunUntil(() => played.state == TwinCardsGame.State.Done, atMost: 62);
        game.RunUntil(() => game.Screen == "ActivityOverScreen", atMost: 4);
        Assert.Equal(18, activity.score);
        Assert.NotEmpty(activity.rewards);

        game.Run(0.5f);
        game.Click("ActivityOverScreen/ReplayButton");
        Tap(isMatch: true, isLeft: false);
        Assert.Equal(2, played.Rules.Score);
        // A few quick points, again and again, are not paid like a whole minute.
        for (var tap = 0; tap < 4; tap++)
            Tap(isMatch: true, isLeft: false);
        game.Click("TwinCardsScreen/TwinCardsExitButton");
        Assert.Equal(20, activity.score);
        Assert.Empty(activity.rewards);

        void Tap(bool isMatch, bool isLeft)
        {
            game.RunUntil(() => played.state == TwinCardsGame.State.Idle, atMost: 10);
            var card = game.Stage.Lookup.All<TwinCardsCard>().First(card => card.Object.LocalPosition.X < 0 == isLeft && (isLeft || card.Object.LocalPosition.Y == 0));
            game.Click(card.Object.GetAll<SpriteWidget>().First(thing => thing.Name.Contains("Asset", StringComparison.Ordinal) && isMatch == (thing.Name == played.Rules.Match)).Object.Path);
        }
    }
}

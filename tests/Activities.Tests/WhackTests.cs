using System.Globalization;
using Nuvra.Activities.Whack;
using Nuvra.Client.Activities;
using Nuvra.Engine;

namespace Nuvra.Activities.Tests;

[Collection("One game at a time")]
public class WhackTests
{
    [Fact]
    public void Pigeons_are_tickled_until_five_have_their_picture()
    {
        using var game = new TestGame();
        game.EnterWorld();
        ActivityTests.Start(game, "activity-hollywood-whack");
        var activity = ActivityBase.current!;
        var played = game.Stage.Lookup.First<WhackGame>()!;
        game.RunUntil(() => played.state == WhackGame.State.Running, atMost: 5);

        for (var hit = 1; hit <= 25; hit++)
        {
            var before = played.Score;
            for (var step = 0; step < 300 && played.Score == before; step++)
                Tap();
            Assert.True(played.Score > before);
        }
        var score = played.Score;
        Assert.True(score > 25 * 26 / 2 - 1, $"{score}");
        game.RunUntil(() => played.state == WhackGame.State.Losing, atMost: 60);
        Assert.DoesNotContain(game.Stage.Lookup.All<WhackMole>(), static mole => mole.Running);
        game.RunUntil(() => game.Screen == "ActivityOverScreen", atMost: 6);
        Assert.Equal(score, activity.score);
        Assert.NotEmpty(activity.rewards);

        game.Run(0.5f);
        game.Click("ActivityOverScreen/ReplayButton");
        Assert.Equal(0, played.Score);
        game.RunUntil(() => played.state == WhackGame.State.Running, atMost: 5);
        while (played.Score == 0)
            Tap();
        game.Click("WhackScreen/ExitButton");
        Assert.Equal(WhackGame.State.Disabled, played.state);
        // The lady is not glad of it any more.
        game.Run(0.5f);
        game.Click("ActivityOverScreen/ReplayButton");
        Assert.Equal("lady_calm", activity.Object.Find("Lady/Self")!.Require<SpriteWidget>().Name);

        // Friends are left alone.
        void Tap()
        {
            var mole = game.Stage.Lookup.All<WhackMole>().FirstOrDefault(static mole => mole.Running && mole.state is WhackMole.State.Idle && !mole.isToAvoid);
            if (mole == null)
                game.Run(game.FrameSeconds);
            else
            {
                var place = mole.Object.Parent!.LocalPosition;
                game.Play(string.Create(CultureInfo.InvariantCulture, $"tap {place.X} {place.Y + 110}"));
            }
        }
    }
}

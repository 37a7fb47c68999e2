using System.Numerics;
using Nuvra.Activities.Runes;
using Nuvra.Client.Activities;
using Nuvra.Client.World;

namespace Nuvra.Activities.Tests;

[Collection("One game at a time")]
public class RunesTests
{
    [Fact]
    public void Pairs_of_stones_are_found_until_the_time_is_up()
    {
        using var game = new TestGame();
        game.EnterWorld();
        ChatManager.instance!.EnterRoom("kruger-landing", null);
        game.RunUntil(() => game.Screen == "HUD" && ZoneManager.instance is { ready: true, data.name: "kruger-landing" }, atMost: 30);
        game.ClickWorld(game.Stage.Lookup.ByName("door-activity-runes")!.Position + new Vector3(0, 0.8f, 0.4f));
        game.RunUntil(() => game.Screen == "ActivityStartScreen", atMost: 20);
        game.Run(0.5f);
        game.Click("ActivityStartScreen/StartButtons/StartButton");
        game.RunUntil(static () => ActivityManager.instance!.state == ActivityManager.State.ActivityRunning, atMost: 10);
        var activity = ActivityBase.current!;
        var played = game.Stage.Lookup.First<RunesGame>()!;

        // Two that differ turn back, and cost nothing that one has not.
        Ready();
        Press(false);
        Assert.Equal(0, played.Rules.Score);
        foreach (var score in new[] { 10, 25, 40 })
        {
            Press(true);
            Assert.Equal(score, played.Rules.Score);
        }
        Assert.Equal(1, played.Rules.Level);
        Ready();
        Press(true);
        Press(true);
        game.RunUntil(() => game.Screen == "ActivityOverScreen", atMost: 100);
        Assert.InRange(activity.score, 65, 70);
        Assert.NotEmpty(activity.rewards);

        // Without rings they lie in a grid and can be pressed at once.
        game.Run(0.5f);
        played.Config.Settings.circleSize = 0;
        game.Click("ActivityOverScreen/ReplayButton");
        game.Run(0.2f);
        foreach (var score in new[] { 10, 25, 40 })
        {
            Press(true);
            Assert.Equal(score, played.Rules.Score);
        }
        game.Click("RunesScreen/RunesExitButton");
        Assert.Equal(40, activity.score);

        void Ready() => game.RunUntil(() => played.state == RunesGame.State.Running && Stones().All(static stone => stone.state == RunesEntity.State.Idle), atMost: 15);

        IEnumerable<RunesEntity> Stones() => game.Stage.Lookup.All<RunesEntity>().Where(static stone => stone.Running);

        void Press(bool isPair)
        {
            game.RunUntil(() => Stones().Any(static stone => stone.state == RunesEntity.State.Idle) && !Stones().Any(static stone => stone.IsFlipping), atMost: 5);
            var first = Stones().First(static stone => stone.state == RunesEntity.State.Idle);
            var second = Stones().First(stone => stone != first && stone.Type == first.Type == isPair);
            foreach (var stone in new[] { first, second })
            {
                game.ClickWorld(stone.Object.Position);
                game.Run(0.4f);
            }
        }
    }
}

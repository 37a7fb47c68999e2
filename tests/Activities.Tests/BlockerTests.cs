using System.Numerics;
using Nuvra.Activities.Blocker;
using Nuvra.Client.Activities;
using Nuvra.Engine;

namespace Nuvra.Activities.Tests;

[Collection("One game at a time")]
public class BlockerTests
{
    /// <param name="slowness">Seconds from one look at the sky to the next.</param>
    [Theory]
    [InlineData(1.3f, 20, 120, 2)]
    [InlineData(0.3f, 200, 260, 12)]
    public void Beginners_see_the_first_clouds_and_practised_players_the_last(float slowness, float atLeast, float atMost, int waves)
    {
        using var game = new TestGame();
        game.Stage.Random.Seed(5);
        game.FrameSeconds = 1 / 60f;
        game.EnterWorld();
        ActivityTests.Start(game, "activity-blocker");
        var activity = (BlockerActivity)ActivityBase.current!;
        var field = activity.Object.GetAll<BlockerGame>(withInactive: true)[0];
        var (seconds, seen) = Play(game, field, slowness, atMost);
        Assert.True(seconds >= atLeast && seen >= waves, $"{seconds:0} s, {seen} waves, {field.Score} points");
        if (field.state == BlockerGame.State.Lost)
        {
            // A dry sock comes too late.
            field.Player.IncreaseHealth(field.Config.Powerups.First(static powerup => powerup.kind == BlockerConfig.Powerup.Kind.ExtraHealth));
            Assert.Equal(0, field.Player.Health);
        }
        if (!activity.ended)
            game.Click("BlockerScreen/BlockerExitButton");
        Assert.Equal((BlockerActivity.State.Done, (float)field.Score), (activity.state, activity.score));

        game.Run(0.5f);
        game.Click("ActivityOverScreen/ReplayButton");
        game.Run(0.2f);
        Assert.Equal((BlockerGame.State.Disabled, 0, 5, 1), (field.state, field.Score, field.Player.Health, field.Rules.WaveNumber));
        game.Run(1.5f);
        Assert.Equal(BlockerGame.State.Running, field.state);
    }

    /// <summary>Holds the umbrella against whatever arrives next, and looks for it now and then.</summary>
    internal static (float Seconds, int Waves) Play(TestGame game, BlockerGame field, float slowness, float atMost)
    {
        var (time, look, pointer, seen) = (0f, 0f, game.Stage.Size / 2, 0);
        for (; field.state != BlockerGame.State.Lost && time < atMost; time += game.FrameSeconds)
        {
            seen = Math.Max(seen, field.Rules.WaveNumber);
            if (time >= look && field.Spawner.Enemies.MinBy(enemy => enemy.Object.LocalPosition.Length() / enemy.Speed) is { } next)
            {
                look = time + slowness;
                var place = game.Stage.Cameras.Main!.ToScreen(next.Object.Position);
                pointer = new Vector2(place.X, place.Y);
            }
            game.Step(new FrameInput { Pointer = pointer, Down = true, Pressed = time == 0 });
        }
        return (time, seen);
    }
}

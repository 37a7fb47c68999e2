using System.Numerics;
using Nuvra.Activities.Breakout;
using Nuvra.Client.Activities;
using Nuvra.Client.Avatar;
using Nuvra.Engine;

namespace Nuvra.Activities.Tests;

[Collection("One game at a time")]
public class BreakoutTests
{
    /// <summary>Whoever throws anywhere loses soon; who looks first plays on, and comes further.</summary>
    /// <param name="sight">Nobody foresees thirty bounces: balloons last for ever then, combs do not.</param>
    [Theory]
    [InlineData("activity-breakout", 4, 1, 200)]
    [InlineData("activity-beebreaker", 40, 30, 100)]
    public void Who_aims_is_paid_for_it_and_may_play_again(string id, int look, int sight, int leastPoints)
    {
        using var game = new TestGame();
        game.Stage.Random.Seed(3);
        game.FrameSeconds = 1 / 60f;
        game.EnterWorld();
        ActivityTests.Start(game, id);
        var activity = (BreakoutActivity)ActivityBase.current!;
        var field = activity.Object.GetAll<BreakoutGame>(withInactive: true)[0];
        var (seconds, turns) = Play(game, look, sight);
        Assert.True(activity.score >= leastPoints && turns > 9 && seconds < 600, $"{activity.score} points in {turns} turns and {seconds} seconds");
        Assert.NotEmpty(activity.rewards);
        // The level stays for the next play, if the game has any.
        Assert.Equal(field.GlobalLevel, Player.instance!.avatar!.data!.GetTrackedEvent("activity_breakout_level"));

        game.Run(0.5f);
        game.Click("ActivityOverScreen/ReplayButton");
        Assert.Equal((BreakoutActivity.State.GameRunning, 0f, 0), (activity.state, activity.score, field.Score));
        // Leaving during the greeting is an end like any other.
        game.Click($"{activity.Object.Name}ExitButton");
        Assert.Equal(BreakoutActivity.State.Done, activity.state);
        game.Run(3);
        Assert.Equal(BreakoutGame.State.Disabled, field.state);
    }

    /// <summary>Quick hands pull while the new row still sinks.</summary>
    [Fact]
    public void A_pull_that_begins_too_early_throws_all_the_same()
    {
        using var game = new TestGame();
        game.EnterWorld();
        ActivityTests.Start(game, "activity-breakout");
        var player = game.Stage.Lookup.First<BreakoutPlayer>()!;
        game.RunUntil(() => player.Object.Parent!.Child("VertGrid")!.Children.Count > 0, atMost: 5);
        var pointer = new SimulatedPointer(game.Stage, game.Step);
        pointer.PressAt(new Vector2(640, 400));
        Assert.False(player.IsListening);
        while (!player.IsListening)
            pointer.MoveTo(new Vector2(640, 200));
        pointer.Release();
        Assert.False(player.IsListening);
    }

    [Fact]
    public void A_bee_that_flies_to_and_fro_comes_down()
    {
        using var game = new TestGame();
        game.EnterWorld();
        ActivityTests.Start(game, "activity-beebreaker");
        var field = game.Stage.Lookup.First<BreakoutGame>()!;
        var bee = field.Object.Child("Instatiables/Ball")!.Copy(field.Object).Require<BreakoutBall>();
        var isDown = false;
        bee.OnBallHitFloor = _ => isDown = true;
        bee.Init(field.Config, Vector2.UnitX);
        bee.Object.Position = new Vector3(0, 0.2f, 0);
        bee.Object.Active = true;
        game.RunUntil(() => isDown, atMost: 10);
    }

    /// <summary>Plays until the end, or for ten minutes.</summary>
    /// <param name="look">At how many ways somebody looks before each throw.</param>
    /// <param name="sight">How many bounces ahead.</param>
    internal static (float Seconds, int Turns) Play(TestGame game, int look, int sight)
    {
        var activity = (BreakoutActivity)ActivityBase.current!;
        var player = activity.Object.GetAll<BreakoutPlayer>(withInactive: true)[0];
        var pointer = new SimulatedPointer(game.Stage, game.Step);
        var random = new Random(look);
        var begin = game.Stage.Clock.Time;
        var turns = 0;
        while (!activity.ended && game.Stage.Clock.Time - begin < 600)
        {
            if (!player.IsListening)
            {
                game.Run(0.2f);
                continue;
            }
            var (best, most) = (Vector2.UnitY, -1f);
            for (var i = 0; i < look; i++)
            {
                var (sin, cos) = MathF.SinCos((20 + 140 * (float)random.NextDouble()) * MathF.PI / 180);
                var way = new Vector2(cos, sin);
                if (Judge(game.Stage, player.Object.Position, way, sight) is var worth && worth > most)
                    (best, most) = (way, worth);
            }
            var start = new Vector2(640, 400);
            pointer.PressAt(start);
            pointer.MoveTo(start - best * 200);
            pointer.Release();
            turns++;
            // One thinks about it.
            game.Run(1);
        }
        return (game.Stage.Clock.Time - begin, turns);
    }

    /// <summary>How many things a single ball would hit, the low ones more.</summary>
    private static float Judge(Stage stage, Vector3 from, Vector2 direction, int sight)
    {
        var way = new SweptCircle(new Vector2(from.X, from.Y), direction, 10, 0.0234f);
        var worth = 0f;
        for (var bounce = 0; bounce < sight && way.Meets(stage, out var hit, Layers.Mask(Layers.Extra16)); bounce++)
        {
            if (hit.Collider.Object.Tag == Tags.Hittable)
                worth += 1.2f - hit.Point.Y;
            way = way with { From = way.At(hit.Distance), Direction = Vector2.Normalize(Vector2.Reflect(way.Direction, new Vector2(hit.Normal.X, hit.Normal.Y))) };
        }
        return worth;
    }
}

using System.Numerics;
using Nuvra.Activities.Bricks;
using Nuvra.Client.Activities;
using Nuvra.Engine;

namespace Nuvra.Activities.Tests;

[Collection("One game at a time")]
public class BricksTests
{
    /// <summary>Who catches most balls sees the town grow; who catches few has soon lost all of them.</summary>
    [Theory]
    [InlineData(0.16f, 60, 1)]
    [InlineData(0.6f, 0, 0)]
    public void The_better_the_drum_is_held_the_longer_the_film(float error, int leastPoints, int leastLevel)
    {
        using var game = new TestGame();
        game.Stage.Random.Seed(3);
        game.FrameSeconds = 1 / 60f;
        game.EnterWorld();
        ActivityTests.Start(game, "activity-bricks");
        var activity = (BricksActivity)ActivityBase.current!;
        var field = activity.Object.GetAll<BricksGame>(withInactive: true)[0];
        var isGood = leastLevel > 0;
        var seconds = Play(game, error, 3, atMost: isGood ? 180 : 120);
        Assert.True(field.Score >= leastPoints && field.Level >= leastLevel, $"{field.Score} points in {seconds} seconds, level {field.Level}");
        Assert.True(isGood || activity.ended, $"{field.Lives} balls are left after {seconds} seconds");
        if (!activity.ended)
            game.Click("BricksScreen/BricksExitButton");
        Assert.Equal((BricksActivity.State.Done, (float)field.Score), (activity.state, activity.score));

        game.Run(0.5f);
        game.Click("ActivityOverScreen/ReplayButton");
        game.Run(0.1f);
        Assert.Equal((BricksGame.State.Running, 0, 3, 1), (field.state, field.Score, field.Lives, field.Player.Balls.Count));
        // Nobody regrets the last ball of the play before.
        Assert.All(activity.Object.GetAll<Onlooker>(), static onlooker => Assert.True(onlooker.Object.GetAll<ClipPlayer>()[0].Loops));
    }

    /// <summary>Whoever presses the drum against a wall squeezes many a ball.</summary>
    [Theory]
    [InlineData(1 / 60f)]
    [InlineData(1 / 20f)]
    public void No_ball_leaves_the_field(float frameSeconds)
    {
        using var game = new TestGame { FrameSeconds = frameSeconds };
        game.Stage.Random.Seed(3);
        game.EnterWorld();
        ActivityTests.Start(game, "activity-bricks");
        var activity = (BricksActivity)ActivityBase.current!;
        var field = activity.Object.GetAll<BricksGame>(withInactive: true)[0];
        for (var play = 0; play < 8; play++)
        {
            for (var time = 0f; activity.state == BricksActivity.State.GameRunning && time < 60; time += frameSeconds)
            {
                var balls = field.Player.Balls;
                Assert.All(balls, static ball => Assert.True(MathF.Abs(ball.Object.Position.X) < 1.3f && ball.Object.Position.Y < 1, $"A ball is at {ball.Object.Position}"));
                var ball = balls.Count > 0 ? balls[0] : null;
                // Caramel holds it at the edge of the drum, then the drum goes to the wall.
                if (time == 0)
                    ball?.BallPowerup(BricksPowerup.PowerupType.Sticky);
                var aside = ball is { Launched: true } ? MathF.Sign(ball.Object.Position.X) * (0.8f + 0.2f * MathF.Sin(time * 7)) : MathF.Sign(MathF.Sin(time * 3));
                var press = time % 1 < frameSeconds;
                game.Step(new FrameInput { Pointer = game.Stage.Size * new Vector2(0.5f + aside * 0.45f, 0.5f), Down = press, Pressed = press, Released = press });
            }
            if (activity.state == BricksActivity.State.GameRunning)
                game.Click("BricksScreen/BricksExitButton");
            game.RunUntil(() => game.Screen == "ActivityOverScreen", atMost: 10);
            game.Run(0.5f);
            game.Click("ActivityOverScreen/ReplayButton");
            game.Run(0.2f);
        }
    }

    [Fact]
    public void No_ball_hops_on_the_middle_of_the_drum_for_ever()
    {
        using var game = new TestGame { FrameSeconds = 1 / 30f };
        game.EnterWorld();
        ActivityTests.Start(game, "activity-bricks");
        var field = game.Stage.Lookup.First<BricksGame>()!;
        for (var frame = 0; field.Lives == 3; frame++)
        {
            Assert.True(frame < 1800, $"After a minute it still hops, with {field.Score} points");
            game.Step(new FrameInput { Pointer = game.Stage.Size / 2, Down = frame == 9, Pressed = frame == 9, Released = frame == 9 });
        }
    }

    /// <summary>It flew to and fro there for minutes, between the walls and the drum that followed it.</summary>
    [Fact]
    public void A_ball_that_the_drum_has_missed_is_soon_gone_however_level_it_flies()
    {
        using var game = new TestGame { FrameSeconds = 1 / 60f };
        game.EnterWorld();
        ActivityTests.Start(game, "activity-bricks");
        var field = game.Stage.Lookup.First<BricksGame>()!;
        var ball = field.Player.Balls[0];
        ball.Launch(Vector2.UnitX);
        ball.Object.Position = ball.Object.Position with { Y = -0.8f };
        Play(game, error: 0, seed: 3, atMost: 3);
        Assert.Equal(2, field.Lives);
    }

    [Fact]
    public void The_caramel_goes_with_the_last_ball_that_stuck_to_it()
    {
        using var game = new TestGame();
        game.EnterWorld();
        ActivityTests.Start(game, "activity-bricks");
        var player = game.Stage.Lookup.First<BricksPlayer>()!;
        var caramel = player.Object.Child("StickyEffect")!;
        player.Balls[0].BallPowerup(BricksPowerup.PowerupType.Sticky);
        Assert.True(caramel.Active);
        player.BallLost(player.Balls[0]);
        Assert.False(caramel.Active);
    }

    /// <summary>Holds the drum under the lowest ball that falls, more or less, until the end or for so many seconds.</summary>
    internal static float Play(TestGame game, float error, int seed, float atMost)
    {
        var activity = (BricksActivity)ActivityBase.current!;
        var field = activity.Object.GetAll<BricksGame>(withInactive: true)[0];
        var camera = activity.Object.Find("Eye")!.Require<Camera>();
        var random = new Random(seed);
        var (begin, slip, last) = (game.Stage.Clock.Time, 0f, 0f);
        while (!activity.ended && game.Stage.Clock.Time - begin < atMost)
        {
            var lowest = field.Player.Balls.MinBy(static ball => ball.Object.Position.Y);
            if (lowest == null)
            {
                game.Run(0.1f);
                continue;
            }
            // Somebody aims anew for each ball that comes down, and misses by a little or a lot.
            if (lowest.Object.Position.Y < last && slip == 0)
                slip = error * ((float)random.NextDouble() + (float)random.NextDouble() - 1) + 1e-5f;
            else if (lowest.Object.Position.Y > last)
                slip = 0;
            last = lowest.Object.Position.Y;
            var place = camera.ToScreen(new Vector3(lowest.Object.Position.X + slip, 0.2f, 0));
            var press = field.Player.Balls.Any(static ball => !ball.Launched) && random.Next(30) == 0;
            game.Step(new FrameInput { Pointer = new Vector2(place.X, place.Y), Down = press, Pressed = press, Released = press });
        }
        return game.Stage.Clock.Time - begin;
    }
}

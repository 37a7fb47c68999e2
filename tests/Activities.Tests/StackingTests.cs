using Nuvra.Activities.Stacking;
using Nuvra.Client.Activities;
using Nuvra.Engine;

namespace Nuvra.Activities.Tests;

[Collection("One game at a time")]
public class StackingTests
{
    /// <summary>Who misses the right moment by less builds higher, and nobody's tower falls by itself.</summary>
    /// <param name="error">Seconds by which somebody usually misses it.</param>
    [Theory]
    [InlineData(0.1f, 10, 25)]
    [InlineData(0.06f, 25, 45)]
    [InlineData(0.03f, 40, 70)]
    public void The_tower_grows_with_practice_and_is_paid(float error, int leastFloors, int mostFloors)
    {
        using var game = new TestGame { FrameSeconds = 1 / 60f };
        game.Stage.Random.Seed(7);
        game.EnterWorld();
        ActivityTests.Start(game, "devad-stacking");
        var activity = (StackingActivity)ActivityBase.current!;
        var towers = Enumerable.Range(1, 3).Select(seed =>
        {
            var (floors, seconds) = Build(game, activity, error, new Random(seed));
            Assert.InRange(seconds, 15, 150);
            Assert.NotEmpty(activity.rewards);
            Assert.Equal(-9.81f, game.Stage.Physics.Gravity.Y);
            game.Run(0.5f);
            // Shorter than a frame, it drops no storey besides.
            game.Step(new FrameInput { Pointer = new SimulatedPointer(game.Stage, game.Step).PlaceOf("ActivityOverScreen/ReplayButton"), Pressed = true, Released = true });
            Assert.Equal((0f, StackingActivity.State.Moving), (activity.score, activity.state));
            return floors;
        }).Order().ToArray();
        Assert.InRange(towers[1], leastFloors, mostFloors);
        game.Click("StackingScreen/ExitButton");
        game.RunUntil(() => game.Screen == "ActivityOverScreen", atMost: 4);
    }

    private static (int Floors, float Seconds) Build(TestGame game, StackingActivity activity, float error, Random random)
    {
        var tower = activity.Object.Child("Site")!.Child("Tower")!;
        var begin = game.Stage.Clock.Time;
        var (floors, late, side, crossed) = (0, 0f, 0, float.NaN);
        while (game.Screen != "ActivityOverScreen")
        {
            Assert.InRange(game.Stage.Clock.Time - begin, 0, 300);
            if (activity.state != StackingActivity.State.Moving)
            {
                // Nobody is always equally late.
                late = error * MathF.Abs(MathF.Sqrt(-2 * MathF.Log(1 - random.NextSingle())) * MathF.Cos(random.NextSingle() * MathF.Tau));
                (side, crossed) = (0, float.NaN);
                game.Run(game.FrameSeconds);
                continue;
            }
            var blocks = tower.Children.Where(static thing => thing is { Active: true } && thing.Get<StackingBlock>() != null).ToArray();
            floors = blocks.Length - 1;
            // Between the last storey and the middle, so that the tower comes back.
            var now = MathF.Sign(blocks[^1].Position.X - (blocks.Length < 2 ? 0 : (blocks[0].Position.X + blocks[^2].Position.X) / 2));
            if (side != 0 && now != side)
                crossed = game.Stage.Clock.Time;
            side = now;
            if (game.Stage.Clock.Time - crossed >= late)
                // Some tap faster than a frame.
                game.Step(blocks.Length % 2 == 0 ? new FrameInput().Press(Key.Space).Release(Key.Space) : new FrameInput { Pressed = true, Released = true });
            else
                game.Run(game.FrameSeconds);
        }
        return (floors, game.Stage.Clock.Time - begin);
    }
}

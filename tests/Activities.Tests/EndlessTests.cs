using System.Numerics;
using System.Reflection;
using Nuvra.Activities.Flight;
using Nuvra.Activities.Lanes;
using Nuvra.Client.Activities;
using Nuvra.Engine;
using Pellmarsh;

namespace Nuvra.Activities.Tests;

[Collection("One game at a time")]
public class EndlessTests
{
    private const int Minute = 60 * 60;

    /// <summary>However far one gets, what lies behind is gone, and a frame takes no longer.</summary>
    [Theory]
    [InlineData("devad-siderunner")]
    [InlineData("devad-sling")]
    [InlineData("activity-pellmarsh")]
    [InlineData("activity-lanes")]
    public void The_tenth_minute_is_as_light_as_the_second(string id)
    {
        using var game = new TestGame();
        game.Stage.Random.Seed(7);
        game.EnterWorld();
        ActivityTests.Start(game, id);
        game.FrameSeconds = 1 / 60f;
        var activity = ActivityBase.current!;
        var steer = Steer(game, activity);
        for (var frame = 0; frame < Minute; frame++)
            steer(frame);
        var second = Measure();
        for (var frame = 2 * Minute; frame < 9 * Minute; frame++)
            steer(frame);
        var tenth = Measure();
        Assert.False(activity.ended);
        Assert.True(tenth.Things < second.Things * 1.3f, $"{tenth.Things} things, once {second.Things}");
        // The machine has other things to do, too.
        Assert.True(tenth.Milliseconds < second.Milliseconds * 1.6f + 0.1f, $"{tenth.Milliseconds:0.00} ms, once {second.Milliseconds:0.00} ms");

        (int Things, double Milliseconds) Measure()
        {
            var (most, times) = (0, new List<double>());
            for (var frame = 0; frame < Minute; frame++)
            {
                steer(frame);
                times.Add(game.LastStep.TotalMilliseconds);
                if (frame % 60 == 0)
                    most = Math.Max(most, Count(activity.Object));
            }
            return (most, times.Order().ElementAt(times.Count / 2));
        }
    }

    /// <summary>A player whom nothing stops.</summary>
    private static Action<int> Steer(TestGame game, ActivityBase activity)
    {
        switch (activity)
        {
            case SiderunnerActivity flight:
                flight.StartGame();
                game.Stage.Lookup.First<SiderunnerPlayer>()!.Object.Require<SphereCollider>().Enabled = false;
                return frame => game.Step(new FrameInput { Down = frame % 80 < 30, Pointer = new Vector2(300, 300) });
            case SlingActivity:
                var goat = game.Stage.Lookup.First<SlingPlayer>()!;
                foreach (var collider in goat.Object.GetAll<Collider>())
                    collider.Enabled = false;
                return _ =>
                {
                    goat.Position += new Vector3(0, 0.2f, 0);
                    goat.Object.Require<Body>().Velocity = new(0, 1, 0);
                    game.Run(game.FrameSeconds);
                };
            case Activities.Pellmarsh.PellmarshActivity crossing:
                foreach (var frog in crossing.Game.playerObjects)
                    frog.Get<QPXPlayer>()!.isInvulnerable = true;
                return frame =>
                {
                    if (frame % 20 == 0)
                        crossing.Game.MovePlayer((frame / 20 % 8) switch { 3 => "left", 7 => "right", _ => "forward" });
                    game.Run(game.FrameSeconds);
                };
            default:
                var lanes = game.Stage.Lookup.First<LanesGame>()!;
                typeof(LanesGame).GetField("m_immortal", BindingFlags.Instance | BindingFlags.NonPublic)!.SetValue(lanes, true);
                return _ => game.Run(game.FrameSeconds);
        }
    }

    private static int Count(SceneObject thing) => 1 + thing.Children.Sum(Count);
}

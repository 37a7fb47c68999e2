using Nuvra.Activities.LaneRunner;
using Nuvra.Client.Activities;
using Nuvra.Client.Startup;
using Nuvra.Client.Ui;
using Nuvra.Engine;

namespace Nuvra.Activities.Tests;

[Collection("One game at a time")]
public class LaneRunnerTests
{
    private const int Minute = 60 * 60;

    private static readonly Key[] s_keys = [Key.Left, Key.Right, Key.Up, Key.Down];

    [Fact]
    public void A_run_is_as_light_after_ten_minutes_as_after_one_and_ends_with_a_result()
    {
        using var game = new TestGame();
        game.EnterWorld();
        game.FrameSeconds = 1f / 60;
        Game.instance!.StartActivity("london-runner", false);
        game.RunUntil(() => ActivityManager.instance!.state == ActivityManager.State.ActivityRunning, atMost: 10);
        game.Run(0.2f);
        var runner = game.Stage.Lookup.First<RunnerGame>()!;
        var figure = game.Stage.Lookup.First<RunnerPlayer>()!.Object;

        var first = RunAMinute();
        for (var i = 0; i < 8; i++)
            RunAMinute();
        var last = RunAMinute();
        Assert.Equal(first.Objects, last.Objects);
        Assert.True(last.Step < first.Step * 2, $"A frame took {first.Step} ms in the first minute, and {last.Step} ms in the last");
        Assert.InRange(runner.Progression.Distance, 8000, 25000);
        Assert.InRange(figure.LocalPosition.Z - runner.Progression.Distance, -10, 10);

        // Without help it meets something soon, and the figure comes back from the street for the result.
        runner.PowerUps.State = Powerup.Normal;
        game.RunUntil(() => runner.state == RunnerGame.State.Stopped, atMost: 60);
        var score = runner.Progression.Score;
        game.RunUntil(() => game.Screen == "ActivityOverScreen", atMost: 4);
        Assert.Equal((score, true), (ActivityBase.current!.score, ActivityBase.current.rewards.Length > 0));
        Assert.Empty(figure.Child("Figure")!.GetAll<Client.Avatar.AvatarVisual>(withInactive: true));

        // A tap on "Again!" that is shorter than a frame does not begin the run, too.
        var again = new SimulatedPointer(game.Stage, game.Step).PlaceOf("ActivityOverScreen/ReplayButton");
        game.Step(new FrameInput { Pointer = again, Pressed = true, Released = true });
        game.Run(0.5f);
        Assert.Equal(RunnerGame.State.Idle, runner.state);

        // Under an umbrella, pressing this and that. The quickest of its frames tells how much there is to do.
        (int Objects, double Step) RunAMinute()
        {
            var quickest = double.MaxValue;
            for (var frame = 0; frame < Minute; frame++)
            {
                runner.PowerUps.State = Powerup.Shield;
                var key = s_keys[game.Stage.Random.Range(0, s_keys.Length)];
                game.Step(frame % 40 == 0 ? new FrameInput().Press(key).Release(key) : new FrameInput());
                quickest = Math.Min(quickest, game.LastStep.TotalMilliseconds);
            }
            return (Count(runner.Object), quickest);
        }
    }

    [Fact]
    public void The_warning_of_an_empty_belly_ends_when_it_is_full_again()
    {
        using var game = new TestGame();
        game.EnterWorld();
        Game.instance!.StartActivity("kruger-runner", false);
        game.RunUntil(() => ActivityManager.instance!.state == ActivityManager.State.ActivityRunning, atMost: 10);
        game.Run(0.2f);
        game.Step(new FrameInput().Press(Key.Up).Release(Key.Up));
        var progression = game.Stage.Lookup.First<RunnerGame>()!.Progression;
        // The first time its file has to come.
        for (var i = 0; i < 2; i++)
        {
            progression.Life = 0.2f;
            game.RunUntil(static () => SoundEffectManager.Instance!.isSoundPlaying("runner-warning"), atMost: 1);
            progression.Life = 1;
            game.Run(0.1f);
            Assert.False(SoundEffectManager.Instance!.isSoundPlaying("runner-warning"));
        }
    }

    private static int Count(SceneObject thing) => 1 + thing.Children.Sum(Count);
}

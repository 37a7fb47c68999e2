using System.Reflection;
using Nuvra.Client.Activities;
using Nuvra.Client.Foundation;
using Nuvra.Client.Startup;
using Nuvra.Engine;

namespace Nuvra.Play.Tests;

/// <summary>What holds for every mini-game, also for those that come later.</summary>
[Collection("One game at a time")]
public class ActivityTests
{
    /// <summary>Many games move by the frame, so they get those of a window.</summary>
    private const float Frame = 1 / 60f;

    [Fact]
    public void Every_game_starts_is_played_again_and_leaves_nothing_behind()
    {
        using var game = new TestGame();
        game.RunUntil(() => Game.instance is { idle: true }, atMost: 30);
        var activities = ActivityManager.instance!.activities.Values.ToList();
        Assert.NotEmpty(activities);
        game.FrameSeconds = Frame;
        // What all of them make once and keep comes with the first round.
        foreach (var activity in activities)
            Play(game, activity);
        foreach (var activity in activities)
        {
            var before = Count(game.Stage);
            Play(game, activity);
            Assert.Equal((activity.id, before), (activity.id, Count(game.Stage)));
        }
    }

    /// <summary>From its door to its end, once more, and out by its own exit.</summary>
    private static void Play(TestGame game, ActivityDefinition activity)
    {
        var manager = ActivityManager.instance!;
        var earlier = game.Log.Count;
        Start(game, activity);
        Assert.Equal("ActivityScreen", game.Screen);
        PlayMoves(game, activity);
        // Its normal end, as the game itself would tell it.
        ActivityBase.current?.DispatchActivityComplete(false);
        game.Run(0.5f);
        game.Click("ActivityOverScreen/ReplayButton");
        Assert.Equal("ActivityScreen", game.Screen);
        PlayMoves(game, activity);
        ActivityBase.current?.DispatchActivityComplete(true);
        game.RunUntil(() => Game.instance is { idle: true }, atMost: 30, $"way back from {activity.id}");
        game.Run(2);
        // A package takes up to a quarter of a second to read, so that happens once; and it goes with its game.
        var read = game.Log.Skip(earlier).Where(static line => line.Contains("[CachedPackage] Read ", StringComparison.Ordinal)).ToList();
        Assert.Equal(read.Distinct(), read);
        Assert.False(PackageManager.instance![activity.prefab[..activity.prefab.IndexOf(':')]]!.ready);
    }

    internal static void Start(TestGame game, ActivityDefinition activity)
    {
        ActivityManager.instance!.ShowStartActivityDialog(activity.id);
        game.Run(0.5f);
        Assert.Matches("^[^{]+$", game.TextOf("ActivityStartScreen/Panel/Ribbon/TitleLabel"));
        game.Click("ActivityStartScreen/StartButtons/StartButton");
        game.RunUntil(static () => ActivityManager.instance!.state == ActivityManager.State.ActivityRunning, atMost: 10, $"start of {activity.id}");
    }

    internal static void PlayMoves(TestGame game, ActivityDefinition activity) =>
        game.Play(game.Stage.Assets.Get<TextAsset>(activity.prefab[..activity.prefab.IndexOf(':')] + ":play")!.Text);

    /// <summary>Scene objects, and who listens to the client's static events.</summary>
    private static (int Objects, int Listeners) Count(Stage stage) =>
    (
        stage.Scenes.Loaded.Sum(static scene => scene.Roots.Sum(Count)),
        typeof(App).Assembly.GetTypes().Where(static type => !type.ContainsGenericParameters)
            .SelectMany(static type => type.GetFields(BindingFlags.Static | BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.DeclaredOnly))
            .Where(static field => !field.IsInitOnly && field.FieldType.IsAssignableTo(typeof(Delegate)) && !field.Name.StartsWith('<'))
            .Sum(static field => ((Delegate?)field.GetValue(null))?.GetInvocationList().Length ?? 0)
    );

    private static int Count(SceneObject thing) => 1 + thing.Children.Sum(Count);
}

using System.Globalization;
using System.Reflection;
using Nuvra.Client.Activities;
using Nuvra.Client.Avatar;
using Nuvra.Client.Foundation;
using Nuvra.Client.Startup;
using Nuvra.Client.Ui;
using Nuvra.Client.World;
using Nuvra.Engine;

namespace Nuvra.Activities.Tests;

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
        game.EnterWorld();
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

    [Fact]
    public void The_world_is_as_before_after_each_way_out_of_a_game()
    {
        using var game = new TestGame();
        game.Expect("Client deauthorized");
        game.Expect("cannot be played");
        game.RunUntil(() => IsInWorld(game), atMost: 30);
        game.RunUntil(() => MusicManager.instance!.currentTrack is { IsPlaying: true }, atMost: 5);
        var id = ActivityManager.instance!.activities.Keys.First();
        var before = Describe(game);
        Leave("its end", () => ActivityBase.current!.DispatchActivityComplete(false));
        Leave("its exit, pressed twice", () =>
        {
            ActivityBase.current!.DispatchActivityComplete(true);
            ActivityBase.current.DispatchActivityComplete(true);
        });
        Leave("a lost connection", () => game.Network.Close(gateway: false, 0, "The connection broke"));
        Leave("a server that was killed", () =>
        {
            game.Network.Stop();
            game.RunUntil(() => game.Popup == "ErrorNotificationPopup", 5);
            game.Network.Start();
        });

        ActivityManager.instance.activities[id].prefab = "nowhere:nothing";
        Game.instance!.StartActivity(id, false);
        AssertWayBack("a scene that is not there");
        Game.instance.StartActivity("nobody-knows-it", false);
        AssertWayBack("a game that there is not");

        void Leave(string way, Action leave)
        {
            Game.instance!.StartActivity(id, false);
            game.RunUntil(() => ActivityManager.instance!.state == ActivityManager.State.ActivityRunning, atMost: 10, way);
            Assert.NotEqual(before, Describe(game));
            game.Stage.Clock.Scale = 0.5f;
            leave();
            game.Run(0.2f);
            if (game.Screen == "ActivityOverScreen")
                Game.instance.ResumeGame();
            AssertWayBack(way);
        }

        void AssertWayBack(string way)
        {
            game.RunUntil(() => game.ClickAway() && IsInWorld(game), atMost: 60, way);
            game.Run(1);
            Assert.Equal((way, before), (way, Describe(game)));
        }
    }

    /// <summary>On a slow line that takes its time.</summary>
    [Fact]
    public void Whoever_has_played_can_leave_the_next_game_before_its_picture_has_come()
    {
        using var game = new TestGame();
        game.EnterWorld();
        string[] games = [.. ActivityManager.instance!.activities.Keys.Take(2)];
        Start(game, games[0]);
        Game.instance!.ResumeGame();
        game.EnterWorld();
        game.Network.Line = 1;
        ActivityManager.instance.ShowStartActivityDialog(games[1]);
        game.Run(0.5f);
        game.Click("ActivityStartScreen/ExitButton");
        Assert.Equal("HUD", game.Screen);
    }

    private static bool IsInWorld(TestGame game) => Game.instance is { idle: true } && game.Screen == "HUD";

    /// <summary>What a player would notice.</summary>
    private static string Describe(TestGame game) => string.Join(' ', ActivityBase.current?.id, ZoneManager.instance!.data?.name, MusicManager.instance!.GetCurrentTrackId(),
        game.Stage.Cameras.Main!.Object.Name, game.Stage.Lighting.FogColor, game.Stage.Clock.Scale, game.Screen, Player.instance!.avatar is { Object.Live: true }, PlayerInput.instance is { Object.Live: true });

    /// <summary>From its door to its end, once more, and out by its own exit.</summary>
    private static void Play(TestGame game, ActivityDefinition activity)
    {
        var manager = ActivityManager.instance!;
        var earlier = game.Log.Count;
        Start(game, activity.id);
        Assert.Equal("ActivityScreen", game.Screen);
        PlayMoves(game, activity);
        var numbers = ActivityBase.current!.Object.GetAll<CountingNumber>(withInactive: true);
        numbers.ForEach(static number => number.Set(500));
        // Its normal end, as the game itself would tell it.
        ActivityBase.current.DispatchActivityComplete(false);
        game.Run(0.5f);
        game.Click("ActivityOverScreen/ReplayButton");
        Assert.Equal("ActivityScreen", game.Screen);
        // It doesn't count down from what was there.
        Assert.All(numbers, static number => Assert.InRange(float.Parse(number.Object.Require<Label>().Text, CultureInfo.InvariantCulture), 0, number.Value));
        PlayMoves(game, activity);
        // Clumsy moves may have ended it before.
        if (game.Screen == "ActivityOverScreen")
            Game.instance!.ResumeGame();
        else
            ActivityBase.current?.DispatchActivityComplete(true);
        game.RunUntil(() => Game.instance is { idle: true }, atMost: 30, $"way back from {activity.id}");
        game.Run(2);
        // A package takes up to a quarter of a second to read, so that happens once; and it goes with its game.
        var read = game.Log.Skip(earlier).Where(static line => line.Contains("[CachedPackage] Read ", StringComparison.Ordinal)).ToList();
        Assert.Equal(read.Distinct(), read);
        Assert.False(PackageManager.instance![PackageOf(activity)]!.ready);
    }

    internal static void Start(TestGame game, string id)
    {
        ActivityManager.instance!.ShowStartActivityDialog(id);
        game.Run(0.5f);
        Assert.Matches("^[^{]+$", game.TextOf("ActivityStartScreen/Panel/Ribbon/TitleLabel"));
        game.Click("ActivityStartScreen/StartButtons/StartButton");
        game.RunUntil(static () => ActivityManager.instance!.state == ActivityManager.State.ActivityRunning, atMost: 10, $"start of {id}");
    }

    internal static void PlayMoves(TestGame game, ActivityDefinition activity) =>
        game.Play(game.Stage.Assets.Get<TextAsset>(PackageOf(activity) + ":play")!.Text);

    private static string PackageOf(ActivityDefinition activity) => activity.prefab[..activity.prefab.IndexOf(':')];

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

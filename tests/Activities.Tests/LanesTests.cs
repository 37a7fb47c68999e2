using System.Numerics;
using Nuvra.Activities.Lanes;
using Nuvra.Client.Activities;
using Nuvra.Engine;

namespace Nuvra.Activities.Tests;

[Collection("One game at a time")]
public class LanesTests
{
    /// <summary>Seconds that a child needs for a tap.</summary>
    private const float Tap = 0.4f;

    /// <param name="pace">Seconds from one tap to the next.</param>
    /// <param name="slips">How often somebody taps whatever is nearest.</param>
    /// <param name="least">Seconds that a usual play lasts at least.</param>
    /// <param name="most">And at most.</param>
    [Theory]
    [InlineData(1.1f, 0.08f, 40, 130)]
    [InlineData(0.55f, 0.02f, 120, 240)]
    [InlineData(0.4f, 0.006f, 180, 420)]
    public void Who_plays_better_plays_longer_and_is_paid(float pace, float slips, int least, int most)
    {
        using var game = new TestGame { FrameSeconds = 1 / 60f };
        game.Stage.Random.Seed(7);
        game.EnterWorld();
        ActivityTests.Start(game, "activity-lanes");
        var activity = (LanesActivity)ActivityBase.current!;
        var plays = Enumerable.Range(1, 3).Select(seed =>
        {
            var seconds = Play(game, activity, pace, slips, new Random(seed));
            Assert.NotEmpty(activity.rewards);
            game.Run(0.5f);
            game.Click("ActivityOverScreen/ReplayButton");
            Assert.Equal((0f, LanesActivity.State.GameRunning), (activity.score, activity.state));
            return seconds;
        }).Order().ToArray();
        Assert.InRange(plays[1], least, most);
        game.Click("LanesScreen/LandscapeContent/LanesExitButton");
        game.RunUntil(() => game.Screen == "ActivityOverScreen", atMost: 4);
    }

    [Fact]
    public void On_a_phone_there_is_another_screen()
    {
        using var game = new TestGame(isMobile: true);
        game.EnterWorld();
        ActivityTests.Start(game, "activity-lanes");
        game.Run(0.5f);
        game.Click("LanesScreen/PortraitContent/LanesExitButton");
        game.RunUntil(() => game.Screen == "ActivityOverScreen", atMost: 4);
    }

    /// <summary>In the first two minutes nobody loses a life who needs 0.4 seconds for a tap; later, nobody with two hands.</summary>
    [Fact]
    public void Every_chunk_can_be_played()
    {
        using var game = new TestGame();
        game.EnterWorld();
        ActivityTests.Start(game, "activity-lanes");
        var config = game.Stage.Lookup.First<LanesGame>()!.Config;
        var (faults, time) = (new List<string>(), 0f);
        for (var level = 0; level < config.Levels.Length; level++)
        {
            var rules = new LanesRules(config) { Level = level };
            foreach (var id in config.Levels[level].chunks)
                foreach (var chunk in config.Chunks.Where(chunk => chunk.Id == id))
                    if (chunk.Tiles.Sum(static tile => tile.Type switch { LanesObject.Type.Multi => tile.Counter, LanesObject.Type.Bomb => 0, _ => 1 }) * (time < 120 ? Tap : Tap / 2) > rules.SpawnDelay)
                        faults.Add($"Level {level} is too fast for a chunk {id}");
            time += rules.LevelTime + config.Settings.DelayBetweenLevels;
        }
        Assert.Empty(faults);
        Assert.NotEmpty(config.Chunks);
    }

    private static float Play(TestGame game, LanesActivity activity, float pace, float slips, Random random)
    {
        var begin = game.Stage.Clock.Time;
        var camera = activity.Object.Child("LanesGame")!.Child("GameCamera")!.Require<Camera>();
        var tiles = activity.Object.Child("LanesGame")!.Child("Tiles")!;
        var pointer = new SimulatedPointer(game.Stage, game.Step);
        var bird = 0;
        while (activity.state == LanesActivity.State.GameRunning && game.Stage.Clock.Time - begin < 600)
        {
            var seen = tiles.Children.Where(static tile => tile is { Active: true, Position.Z: > -50 and < 50 }).OrderByDescending(static tile => tile.Position.Z).ToArray();
            // Birds sing in their order.
            if ((random.NextSingle() < slips ? seen.FirstOrDefault() : Array.Find(seen, tile => PictureOf(tile) != "pillow" && (NumberOf(tile) is var number && (number <= 1 || number == bird + 1)))) is { } next)
            {
                var place = camera.ToScreen(next.Position);
                pointer.PressAt(new Vector2(place.X, place.Y));
                pointer.Release();
                bird = NumberOf(next) is var sung and > 0 ? sung : bird;
            }
            game.Run(pace);
        }
        game.RunUntil(() => game.Screen == "ActivityOverScreen", atMost: 5);
        return game.Stage.Clock.Time - begin;

        static string PictureOf(SceneObject tile) => tile.Child("Picture")!.Require<SpriteWidget>().Name;

        static int NumberOf(SceneObject tile) => PictureOf(tile) == "bird" ? int.Parse(tile.Child("Number")!.Require<Label>().Text) : 0;
    }
}

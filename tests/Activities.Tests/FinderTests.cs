using System.Numerics;
using Nuvra.Activities.Finder;
using Nuvra.Client.Activities;
using Nuvra.Engine;

namespace Nuvra.Activities.Tests;

[Collection("One game at a time")]
public class FinderTests
{
    [Fact]
    public void What_is_on_the_list_is_found_beach_after_beach_until_the_time_is_up()
    {
        using var game = new TestGame { FrameSeconds = 1 / 60f };
        game.EnterWorld();
        ActivityTests.Start(game, "ruvuzizur-finder");
        var activity = (FinderActivity)ActivityBase.current!;
        var rules = activity.Object.Require<FinderGame>();
        var rows = activity.Object.Find("ObjectivesGrid")!.Children;
        WaitForBeach();

        // Three wrong taps cost points, but never more than there are.
        for (var i = 0; i < 3; i++)
            Tap(Things().First(thing => !IsWanted(thing)));
        Assert.Equal(0, rules.Score);
        game.Click("FinderScreen/HintButton");
        Assert.Equal(FinderGame.State.ConfirmHint, rules.state);
        game.Click("HintOSF/HintOSF-ConfirmButton");
        Assert.Equal(FinderGame.State.ConfirmHint, rules.state);
        game.Click("HintOSF/HintOSF-ExitButton");
        game.Click("FinderScreen/HintButton");
        game.Step(new FrameInput().Press(Key.Escape));
        Assert.Equal(FinderGame.State.Running, rules.state);

        // The last one found brings the wave, and with it more of everything.
        var first = Things().Count();
        for (var found = 0; rules.state == FinderGame.State.Running; found++)
        {
            Assert.Equal(found * 10, rules.Score);
            var thing = Things().First(IsWanted);
            var row = rows.First(row => Misses(row, thing)).Require<Label>();
            var before = row.Text;
            // Who clicks twice means what was wanted, not what lay under it.
            thing.Object.SiblingIndex = thing.Object.Parent!.Children.Count - 1;
            Things().First(other => !IsWanted(other)).Object.LocalPosition = thing.Object.LocalPosition;
            Tap(thing, twice: true);
            // The last one takes the whole list with it.
            if (found < 3)
                Assert.Equal(char.IsDigit(before[0]) ? before[4..] : $"[s]{before}[/s]", row.Text[(char.IsDigit(row.Text[0]) ? 4 : 0)..]);
        }
        Assert.Equal(40, rules.Score);
        WaitForBeach();
        Assert.Equal(first + 5, Things().Count());

        // The turtle shows something that is wanted, for 20 points.
        game.Click("FinderScreen/HintButton");
        game.Click("HintOSF/HintOSF-ConfirmButton");
        Assert.Equal((FinderGame.State.Running, 20), (rules.state, rules.Score));
        var ring = activity.Object.Find("HintOverlay")!;
        Assert.Contains(Things().Where(IsWanted), thing => Vector3.Distance(thing.Object.Position, ring.Position) < 0.001f);

        // The offer does not outlive the time.
        game.RunUntil(() => !ring.Active, atMost: 8);
        game.Click("FinderScreen/HintButton");
        game.RunUntil(() => game.Screen == "ActivityOverScreen", atMost: 90);
        Assert.Equal(20, activity.score);
        Assert.NotEmpty(activity.rewards);
        game.Run(0.5f);
        game.Click("ActivityOverScreen/ReplayButton");
        Assert.False(activity.Object.Find("HintOSF")!.Active);
        Assert.Equal((FinderGame.State.Loading, 0, 0), (rules.state, rules.Score, Things().Count()));

        IEnumerable<FinderItem> Things() => game.Stage.Lookup.All<FinderItem>().Where(static thing => thing.Running);

        bool IsWanted(FinderItem thing) => rows.Any(row => Misses(row, thing));

        static bool Misses(SceneObject row, FinderItem thing) => row.Active && !row.Require<Label>().Text.StartsWith("[s]", StringComparison.Ordinal) && row.Child("Picture")!.Require<SpriteWidget>().Name == thing.SpriteName;

        void WaitForBeach() => game.RunUntil(() => rules.state == FinderGame.State.Running && activity.Object.Find("FinderSceneCover")!.Require<FinderSceneCover>().state == FinderSceneCover.State.Idle, atMost: 8);

        // Where one sees it: others may lie on its middle. A quick finger slips a little.
        void Tap(FinderItem thing, bool twice = false)
        {
            var slip = new Vector2(0, game.Stage.Size.Y / 72);
            var camera = game.Stage.Cameras.ForLayer(Layers.Interface)!;
            var pixels = from x in (float[])[0, -60, 60] from y in (float[])[0, -60, 60] select camera.ToScreen(thing.Object.ToWorld(new Vector3(x, y, 0)));
            var pixel = pixels.Select(static place => new Vector2(place.X, place.Y)).First(place => IsSeen(place) && IsSeen(place + slip));
            for (var click = twice ? 2 : 1; click > 0; click--)
            {
                game.Step(new FrameInput { Pointer = pixel, Down = true, Pressed = true });
                game.Step(new FrameInput { Pointer = pixel + slip, Released = true });
            }
            game.Run(0.6f);

            bool IsSeen(Vector2 place) => game.Stage.Interface.AreaAt(place)?.Object == thing.Object;
        }
    }
}

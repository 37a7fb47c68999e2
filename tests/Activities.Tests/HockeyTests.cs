using System.Numerics;
using Nuvra.Activities.DevadHockey;
using Nuvra.Engine;

namespace Nuvra.Activities.Tests;

[Collection("One game at a time")]
public class HockeyTests
{
    [Fact]
    public void A_hand_on_the_lid_shows_how_to_drag_it_until_somebody_does()
    {
        using var game = new TestGame();
        game.EnterWorld();
        ActivityTests.Start(game, "devad-hockey");
        var table = game.Stage.Lookup.First<HockeyGame>()!;
        var lid = game.Stage.Lookup.First<HockeyUserInput>()!.Object;
        var hint = lid.Child("Hint")!;
        game.RunUntil(() => table.state == HockeyGame.GameState.Running, atMost: 5);
        var camera = table.Object.Find("GameCamera")!.Require<Camera>();
        var place = lid.Position + new Vector3(0, 40, 0);
        var pixel = camera.ToScreen(place);

        // A tap is not yet what helps against a raccoon.
        Point(1, isDown: true);
        Point(10, isDown: false);
        Assert.True(hint.Active);
        Point(20, isDown: true);
        Assert.False(hint.Active);
        Assert.InRange(Vector3.Distance(lid.Position, place), 0, 2);

        void Point(int frames, bool isDown)
        {
            for (var frame = 0; frame < frames; frame++)
                game.Step(new FrameInput { Pointer = new Vector2(pixel.X, pixel.Y), Down = isDown, Pressed = isDown && frame == 0, Released = !isDown && frame == 0 });
        }
    }
}

using System.Globalization;
using System.Numerics;
using Nuvra.Activities.Tapper;
using Nuvra.Client.Activities;
using Nuvra.Client.Avatar;
using Nuvra.Client.Startup;

namespace Nuvra.Activities.Tests;

[Collection("One game at a time")]
public class TapperTests
{
    [Fact]
    public void Potatoes_are_washed_peeled_and_cut_until_the_third_chilli()
    {
        using var game = new TestGame();
        game.EnterWorld();
        var gravity = game.Stage.Physics.Gravity;
        ActivityTests.Start(game, "london-tapper");
        var activity = ActivityBase.current!;
        var played = game.Stage.Lookup.First<TapperGame>()!;
        Assert.Equal(-5, game.Stage.Physics.Gravity.Y);
        game.RunUntil(() => played.state == TapperGame.State.GameStarted, atMost: 5);

        // A potato stays in the air for three taps, and is gone after them.
        var potato = WaitFor(static thing => thing.Object.Name == "Potato");
        for (var tap = 1; tap <= 3; tap++)
        {
            Assert.True(potato.Running);
            var before = played.progression.Score;
            Tap(potato);
            Assert.True(played.progression.Score > before);
            game.Run(0.2f);
        }
        Assert.False(potato.Running);

        // What falls down costs no life.
        WaitFor(static thing => thing.type == TapperObject.Type.Item);
        game.RunUntil(() => played.state == TapperGame.State.Striking, atMost: 5);
        Assert.Equal((3, 1), (played.progression.Lives, played.progression.Multiplier));

        // Something to eat may fly before it, and is tapped instead.
        while (played.progression.Lives > 0)
            Tap(WaitFor(static thing => thing.type == TapperObject.Type.Bomb));
        var time = played.progression.GameTimer;
        // Whoever closes it while the last words show has earned the points all the same.
        game.RunUntil(() => played.state == TapperGame.State.AvatarOutro, atMost: 1);
        game.Click("TapperScreen/ExitButton");
        game.RunUntil(() => game.Screen == "ActivityOverScreen", atMost: 1);
        Assert.InRange(time, 10, played.gameData.Time - 1);
        Assert.Equal((played.progression.Score, gravity), (activity.score, game.Stage.Physics.Gravity));

        game.Run(0.5f);
        game.Click("ActivityOverScreen/ReplayButton");
        Assert.Equal((0, 3, TapperGame.State.AvatarIntro), (played.progression.Score, played.progression.Lives, played.state));
        game.Click("TapperScreen/ExitButton");
        game.RunUntil(static () => Game.instance!.idle, atMost: 10);
        Assert.Equal((gravity, true), (game.Stage.Physics.Gravity, Player.instance!.avatar!.isFigureInPlace));

        // As when the connection breaks: nobody has told the game.
        ActivityTests.Start(game, "london-tapper");
        Game.instance!.ResumeGame();
        game.RunUntil(static () => Game.instance!.idle, atMost: 10);
        Assert.Equal((gravity, true), (game.Stage.Physics.Gravity, Player.instance.avatar!.isFigureInPlace));

        // High enough to be seen, and not about to fall.
        TapperObject WaitFor(Predicate<TapperObject> kind)
        {
            TapperObject? found = null;
            game.RunUntil(() => (found = game.Stage.Lookup.All<TapperObject>().FirstOrDefault(thing => thing.Running && kind(thing) && thing.Object.LocalPosition.Y > -1 && thing.Object.Require<Engine.Body>().Velocity.Y > 0)) != null, atMost: 40);
            return found!;
        }

        void Tap(TapperObject thing)
        {
            var at = game.Stage.Cameras.Main!.ToScreen(thing.Object.Position);
            var place = (new Vector2(at.X, at.Y) - game.Stage.Size / 2) * 2731 / Math.Max(game.Stage.Size.X, game.Stage.Size.Y);
            game.Play(string.Create(CultureInfo.InvariantCulture, $"tap {place.X} {place.Y}"));
        }
    }

    [Fact]
    public void A_lost_connection_gives_back_the_figure_and_the_gravity_of_the_world()
    {
        using var game = new TestGame();
        game.Expect("Client deauthorized");
        game.EnterWorld();
        var gravity = game.Stage.Physics.Gravity;
        ActivityTests.Start(game, "london-tapper");
        game.Run(5);
        Assert.False(Player.instance!.avatar!.isFigureInPlace);
        game.Network.Close(gateway: false, 0, "The connection broke");
        game.Run(0.2f);
        game.RunUntil(() => game.ClickAway() && Game.instance is { idle: true } && game.Screen == "HUD", atMost: 60);
        game.Run(1);
        Assert.Equal((gravity, true), (game.Stage.Physics.Gravity, Player.instance.avatar!.isFigureInPlace));
    }
}

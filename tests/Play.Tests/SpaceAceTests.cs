using System.Numerics;
using Nuvra.Activities.SpaceAce;
using Nuvra.Client.Activities;
using Nuvra.Client.Startup;
using Nuvra.Engine;
using QVZ;

namespace Nuvra.Play.Tests;

[Collection("One game at a time")]
public class SpaceAceTests
{
    [Fact]
    public void The_rocket_follows_the_pointer_shoots_by_itself_and_falls_once()
    {
        using var game = new TestGame();
        game.RunUntil(static () => Game.instance is { idle: true }, atMost: 30);
        ActivityTests.Start(game, ActivityManager.instance!.activities["activity-spaceace"]);
        var activity = (SpaceAceActivity)ActivityBase.current!;
        var ship = game.Stage.Lookup.First<QVZPlayer>()!;

        // Far outside the field it stays on the edge.
        Fly(new Vector2(30, -1), 3);
        Assert.Equal(8, ship.Object.LocalPosition.X);
        Fly(new Vector2(0, -1), 12);
        Assert.True(activity.Game.score >= 10, "Nothing was hit");
        Assert.Equal(activity.Game.score.ToString("0000"), game.TextOf("SpaceAceScreen/Points/Text"));

        // What a pick-up has changed ends with the play.
        ship.ToggleGhost(1);
        ship.ChangeSpeed(5);
        activity.Game.SetScoreMultiplier(2);
        activity.Game.GameSpeed(0.5f);
        var score = activity.Game.score;
        ship.ChangeHealth(-60);
        ship.ChangeHealth(-60);
        game.RunUntil(() => game.Screen == "ActivityOverScreen", atMost: 12);
        Assert.True(activity.score >= score);
        Assert.Equal((0, 1, 7, 1), (activity.Game.score, activity.Game.scoreMultiplier, ship.speed, game.Stage.Clock.Scale));
        Assert.True(ship.Object.Require<Collider>().Enabled);

        game.Run(0.5f);
        game.Click("ActivityOverScreen/ReplayButton");
        game.Run(0.2f);
        Assert.Equal((0, 100, false), (activity.Game.currentWave, ship.health, ship.isDead));
        game.Click("SpaceAceScreen/ExitButton");
        Assert.Equal(0, activity.score);

        void Fly(Vector2 place, float seconds)
        {
            for (var time = 0f; time < seconds; time += game.FrameSeconds)
                game.Step(new FrameInput { Pointer = game.Stage.Size / 2 + place * 150 * game.Stage.Size.X / 2731 });
        }
    }

    // TEMP
    [Theory]
    [InlineData(1, 1.2f, 0.9f)]
    [InlineData(2, 2f, 0.45f)]
    [InlineData(3, 2.6f, 0.2f)]
    [InlineData(4, 3f, 0.05f)]
    public void Sim(int skill, float fear, float slowness)
    {
        using var game = new TestGame();
        game.RunUntil(static () => Game.instance is { idle: true }, atMost: 30);
        ActivityTests.Start(game, ActivityManager.instance!.activities["activity-spaceace"]);
        var activity = (SpaceAceActivity)ActivityBase.current!;
        var ship = game.Stage.Lookup.First<QVZPlayer>()!;
        var text = "";
        for (var round = 0; round < 4; round++)
        {
            var time = 0f;
            var next = 0f;
            var goal = new Vector2(0, -2);
            var marks = "";
            var wave = 0;
            var last = 0;
            while (activity.Game is { isPaused: false } && time < 420)
            {
                if (time >= next)
                {
                    next = time + slowness;
                    var at = new Vector2(ship.Object.LocalPosition.X, ship.Object.LocalPosition.Y);
                    var flee = Vector2.Zero;
                    foreach (var thing in game.Stage.Lookup.AllByTag("Enemy").Concat(game.Stage.Lookup.All<QVZShot>().Where(static shot => shot.targetTag == "Player").Select(static shot => shot.Object)))
                    {
                        var way = at - new Vector2(thing.LocalPosition.X, thing.LocalPosition.Y);
                        if (way.Length() < fear)
                            flee += Vector2.Normalize(way) * (fear - way.Length() + 0.5f);
                    }
                    var item = game.Stage.Lookup.AllByTag("Magnet").OrderBy(thing => Vector3.Distance(thing.LocalPosition, ship.Object.LocalPosition)).FirstOrDefault();
                    goal = flee != Vector2.Zero ? at + flee * 3 - at * 0.4f : item != null ? new Vector2(item.LocalPosition.X, item.LocalPosition.Y) : new Vector2(0, -1);
                }
                game.Step(new FrameInput { Pointer = game.Stage.Size / 2 + goal * 150 * game.Stage.Size.X / 2731 });
                time += game.FrameSeconds;
                if (activity.Game.isPaused) break;
                last = activity.Game.score;
                if (activity.Game.currentWave != wave || activity.Game.endlessMode.repeatCount > 0 && marks.Length < 400 && false)
                {
                    wave = activity.Game.currentWave;
                    marks += $" w{wave + 1}@{time:0}s/{last}";
                }
            }
            text += $"skill {skill} round {round}: {time:0} s, {last} points, reps {activity.Game.endlessMode.repeatCount};{marks}\n";
            if (!activity.Game.isPaused) activity.Abort();
            game.RunUntil(() => game.Screen == "ActivityOverScreen", atMost: 12);
            game.Run(0.5f);
            game.Click("ActivityOverScreen/ReplayButton");
            game.Run(0.1f);
        }
        File.WriteAllText($"/tmp/w/space/sim{skill}.txt", text);
    }
}

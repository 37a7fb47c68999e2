using System.Globalization;
using System.Numerics;
using Nuvra.Activities.SpaceAce;
using Nuvra.Client.Activities;
using Nuvra.Engine;
using QVZ;

namespace Nuvra.Activities.Tests;

[Collection("One game at a time")]
public class SpaceAceTests
{
    [Fact]
    public void The_rocket_follows_the_pointer_shoots_by_itself_and_falls_once()
    {
        using var game = new TestGame();
        game.EnterWorld();
        ActivityTests.Start(game, "activity-spaceace");
        var activity = (SpaceAceActivity)ActivityBase.current!;
        var ship = game.Stage.Lookup.First<QVZPlayer>()!;

        // Far outside the field it stays on the edge.
        Fly(new Vector2(30, -1), 3);
        Assert.Equal(8, ship.Object.LocalPosition.X);
        Fly(new Vector2(0, -1), 12);
        Assert.True(activity.Game.score >= 10, "Nothing was hit");
        Assert.Equal(activity.Game.score.ToString("0000", CultureInfo.InvariantCulture), game.TextOf("SpaceAceScreen/Points/Text"));

        // What a pick-up has changed ends with the play.
        ship.ToggleGhost(1);
        ship.ChangeSpeed(5);
        activity.Game.SetScoreMultiplier(2);
        activity.Game.GameSpeed(0.5f);
        var score = activity.Game.score;
        ship.ChangeHealth(-60);
        ship.ChangeHealth(-60);
        game.RunUntil(() => ship.isDead, atMost: 2);
        Assert.True(ship.Object.GetAll<QVZWeapon>()[0].Running, "The weapon has gone with the rocket");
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
                Point(game, place);
        }
    }

    [Fact]
    public void What_is_caught_at_the_last_moment_ends_its_effect_all_the_same()
    {
        using var game = new TestGame();
        game.EnterWorld();
        ActivityTests.Start(game, "activity-spaceace");
        var ship = game.Stage.Lookup.First<QVZPlayer>()!.Object;
        var set = game.Stage.Lookup.First<QVZCopies>()!;
        var original = set.Object.Child("Originals/Sheet")!;
        original.Require<QVZItem>().removeAfter = 0.1f;
        var sheet = set.Make(original, new Vector3(7, 3, 0));
        game.Run(0.2f);
        sheet.LocalPosition = ship.LocalPosition;
        game.Run(0.5f);
        var rocket = ship.Find("Rocket")!.Require<SpriteWidget>();
        Assert.Equal((false, 0.3f), (ship.Require<Collider>().Enabled, rocket.Color.A));
        game.Run(5);
        Assert.Equal((true, 1), (ship.Require<Collider>().Enabled, rocket.Color.A));
        game.Run(1);
        Assert.False(sheet.Active);
    }

    [Fact]
    public void Robots_shoot_at_the_rocket()
    {
        using var game = new TestGame();
        game.EnterWorld();
        ActivityTests.Start(game, "activity-spaceace");
        var set = game.Stage.Lookup.First<QVZCopies>()!;
        var ship = game.Stage.Lookup.First<QVZPlayer>()!.Object;
        game.RunUntil(() => game.Stage.Lookup.ByTag(Tags.Enemy) != null, atMost: 5);
        set.Make(set.Object.Child("Originals/Robot")!, new Vector3(6, 3, 0));
        game.RunUntil(() => FindPea() != null, atMost: 3);
        var pea = FindPea()!.Object;
        Assert.Equal(0, MathF.IEEERemainder(pea.LocalEuler.Z - QVZCraft.AngleTo(pea.LocalPosition, ship.LocalPosition), 360), 5f);

        QVZShot? FindPea() => game.Stage.Lookup.All<QVZShot>().FirstOrDefault(static shot => shot.targetTag == Tags.Player);
    }

    /// <param name="fear">How near something comes before it is avoided.</param>
    /// <param name="slowness">Seconds between two looks.</param>
    [Theory]
    [InlineData(1.2f, 0.9f, 15, 160, 2, 30)]
    [InlineData(3, 0.05f, 130, 420, 12, 30)]
    [InlineData(3, 0.05f, 130, 420, 12, 20)]
    public void Beginners_see_the_first_waves_and_practised_players_the_last(float fear, float slowness, float atLeast, float atMost, int waves, int framesPerSecond)
    {
        using var game = new TestGame { FrameSeconds = 1f / framesPerSecond };
        game.EnterWorld();
        ActivityTests.Start(game, "activity-spaceace");
        var played = game.Stage.Lookup.First<QVZGameController>()!;
        var ship = game.Stage.Lookup.First<QVZPlayer>()!.Object;
        var goal = Vector3.Zero;
        var (time, look, seen) = (0f, 0f, 0);
        for (; !played.isPaused && time < atMost; time += game.FrameSeconds)
        {
            seen = Math.Max(seen, played.currentWave + 1);
            if (time >= look)
            {
                look = time + slowness;
                goal = FindGoal();
            }
            Point(game, new Vector2(goal.X, goal.Y));
        }
        Assert.True(time >= atLeast && seen >= waves, $"{time:0} s, {seen} waves");

        // Away from what is near, else to the nearest pick-up.
        Vector3 FindGoal()
        {
            var at = ship.LocalPosition;
            var away = Vector3.Zero;
            foreach (var danger in game.Stage.Lookup.AllByTag(Tags.Enemy).Concat(game.Stage.Lookup.All<QVZShot>().Where(static shot => shot.targetTag == Tags.Player).Select(static shot => shot.Object)))
                if (at - danger.LocalPosition is var way && way.Length() < fear)
                    away += Vector3.Normalize(way) * (fear - way.Length() + 0.5f);
            return away != Vector3.Zero ? at * 0.6f + away * 3 : game.Stage.Lookup.AllByTag(Tags.Magnet).MinBy(item => Vector3.Distance(item.LocalPosition, at))?.LocalPosition ?? new Vector3(0, -1, 0);
        }
    }

    /// <summary>Moves the pointer to a place of the set for a frame.</summary>
    private static void Point(TestGame game, Vector2 place) => game.Step(new FrameInput { Pointer = game.Stage.Size / 2 + place * 150 * game.Stage.Size.X / 2731 });
}

using System.Numerics;
using Nuvra.Activities.Turret;
using Nuvra.Client.Activities;
using Nuvra.Engine;

namespace Nuvra.Activities.Tests;

[Collection("One game at a time")]
public class TurretTests
{
    /// <param name="slowness">Seconds from one aim to the next.</param>
    /// <param name="error">How far beside it is.</param>
    [Theory]
    [InlineData(1.2f, 1.6f, 15, 200, 2)]
    [InlineData(0.1f, 0.1f, 150, 400, 10)]
    public void Beginners_see_the_first_sneezes_and_practised_players_the_last(float slowness, float error, float atLeast, float atMost, int waves)
    {
        using var game = new TestGame();
        game.Stage.Random.Seed(4);
        game.FrameSeconds = 1 / 60f;
        game.EnterWorld();
        ActivityTests.Start(game, "activity-turret");
        var gravity = game.Stage.Physics.Gravity;
        Assert.Equal(-3, gravity.Y);
        var activity = (TurretActivity)ActivityBase.current!;
        var field = activity.Object.GetAll<TurretGame>(withInactive: true)[0];
        var (seconds, seen) = Play(game, field, slowness, error, atMost);
        Assert.True(seconds >= atLeast && seen >= waves, $"{seconds:0} s, {seen} waves, {field.score} points");
        game.RunUntil(() => game.Screen == "ActivityOverScreen", atMost: 10);
        Assert.Equal(field.score, activity.score);

        // Whoever does nothing doesn't stay dry for long.
        game.Run(0.5f);
        game.Click("ActivityOverScreen/ReplayButton");
        game.RunUntil(() => game.Screen == "ActivityOverScreen", atMost: 25);
        Assert.Equal(1, field.currentWaveNumber);

        // Whoever leaves early gets nothing, and the world falls as before.
        game.Run(0.5f);
        game.Click("ActivityOverScreen/ReplayButton");
        game.RunUntil(() => field.state == TurretGame.State.Game, atMost: 5);
        var snowballs = field.ammoCount;
        game.Step(new FrameInput { Pointer = game.Stage.Size / 2, Pressed = true, Released = true });
        Assert.True(field.ammoCount < snowballs, "A tap that is shorter than a frame fires, too.");
        Assert.Equal((0, 1, -3), (field.score, field.currentWaveNumber, game.Stage.Physics.Gravity.Y));
        game.Click("TurretScreen/TurretExitButton");
        game.EnterWorld();
        Assert.Equal(-9.81f, game.Stage.Physics.Gravity.Y);
    }

    [Fact]
    public void The_chick_rests_when_all_that_flies_is_too_low()
    {
        using var game = new TestGame();
        game.EnterWorld();
        ActivityTests.Start(game, "activity-turret");
        var field = game.Stage.Lookup.First<TurretGame>()!;
        game.RunUntil(() => field.activeProjectiles.Count > 0, atMost: 10);
        field.powerupManager.SetPowerup(TurretConfig.PowerupType.MiniTurret, true);
        var chick = game.Stage.Lookup.First<TurretMiniTurretController>()!;
        foreach (var thing in field.activeProjectiles)
            thing.Object.Position = chick.Object.Position + new Vector3(3, 0, 0);
        game.Run(0.05f);
        Assert.Equal(TurretMiniTurretController.State.Resting, chick.state);
    }

    /// <summary>Fires without a pause at whatever will be on the fort first, more or less.</summary>
    internal static (float Seconds, int Waves) Play(TestGame game, TurretGame field, float slowness, float error, float atMost)
    {
        var camera = field.Object.Find("GameCamera")!.Require<Camera>();
        var random = new Random(7);
        var (time, look, seen, pointer) = (0f, 0f, 0, game.Stage.Size / 2);
        for (; field.state is not (TurretGame.State.PostGame or TurretGame.State.GameOver) && time < atMost; time += game.FrameSeconds)
        {
            seen = Math.Max(seen, field.currentWaveNumber);
            if (time >= look && field.activeProjectiles.MinBy(FindDanger) is { } next && FindDanger(next) < float.MaxValue)
            {
                look = time + slowness;
                var place = camera.ToScreen(next.Object.Position + new Vector3(error * ((float)random.NextDouble() * 2 - 1), 0, 0));
                pointer = new Vector2(place.X, place.Y);
            }
            game.Step(new FrameInput { Pointer = pointer, Down = field.activeProjectiles.Count > 0 });
        }
        return (time, seen);
    }

    /// <summary>Seconds until something is as low as the fort; it will never be there if it comes down beside it.</summary>
    private static float FindDanger(TurretGameProjectile thing)
    {
        var (place, speed) = (thing.Object.Position, thing.Object.Require<Body>().Velocity);
        var seconds = (speed.Y + MathF.Sqrt(Math.Max(0, speed.Y * speed.Y + 6 * (place.Y + 3.2f)))) / 3;
        return place.Y > -3.5f && Math.Abs(place.X + speed.X * seconds) < 2.3f ? seconds : float.MaxValue;
    }
}

using System.Numerics;
using Nuvra.Activities.Bouncer;
using Nuvra.Client.Activities;
using Nuvra.Engine;

namespace Nuvra.Activities.Tests;

[Collection("One game at a time")]
public class BouncerTests
{
    [Theory]
    [InlineData(60)]
    [InlineData(20)]
    public void The_ball_is_kept_up_with_all_three_power_ups_and_the_best_round_is_paid(int framesPerSecond)
    {
        using var game = new TestGame { FrameSeconds = 1f / framesPerSecond };
        game.EnterWorld();
        ActivityTests.Start(game, "activity-bouncer");
        var activity = (BouncerActivity)ActivityBase.current!;
        var played = game.Stage.Lookup.First<BouncerGame>()!;
        var powerups = game.Stage.Lookup.First<BouncerPowerupsManager>()!;
        var camera = played.Object.Child("Camera")!.Require<Camera>();
        var pointer = new SimulatedPointer(game.Stage, game.Step);
        var seen = new HashSet<BouncerPowerup.PowerupType>();
        game.RunUntil(() => played.state == BouncerGame.State.Playing, atMost: 4);

        for (var frame = 0; frame < framesPerSecond * 400 && (seen.Count < 3 || activity.Score.Best < 12); frame++)
        {
            var balls = game.Stage.Lookup.All<BouncerBall>().Where(static ball => ball.Running).ToList();
            Assert.All(balls, static ball => Assert.InRange(ball.Object.Position.Y, -2.2f, 5f));
            if (powerups.CurrentPowerup is { state: BouncerPowerup.State.Showing } icon)
            {
                game.Click(icon.Object.Child("PowerupSprite")!.Path);
                Assert.Equal(BouncerPowerup.State.Active, icon.state);
                Assert.Equal(icon.m_powerupType == BouncerPowerup.PowerupType.MultiBall ? 2 : 1, game.Stage.Lookup.All<BouncerBall>().Count(static ball => ball.Running));
                seen.Add(icon.m_powerupType);
            }
            else if (balls.Find(ball => ball.ballRigidBody.Velocity.Y <= 0.5f && ball.Object.Position.Y < (activity.Score.IsFirstKick ? 5 : -0.3f)) is { } ball)
            {
                var at = camera.ToScreen(ball.Object.Position);
                pointer.PressAt(new Vector2(at.X, at.Y));
                pointer.Release();
            }
            game.Run(game.FrameSeconds);
        }
        Assert.Equal(3, seen.Count);
        // Whoever chases the ball behind the way out means the ball, though it has flown on before the finger is lifted.
        var football = played.Object.Child("Ball")!.Require<BouncerBall>().ballRigidBody;
        (football.Position, football.Velocity) = (camera.ToWorld(pointer.PlaceOf("BouncerScreen/ExitButton"), 0) with { Z = 0 }, default);
        pointer.Press("BouncerScreen/ExitButton");
        (football.Position, football.Velocity) = (default, default);
        pointer.Release();
        Assert.False(activity.ended);
        var best = activity.Score.Best;
        game.Click("BouncerScreen/ExitButton");
        game.RunUntil(() => game.Screen == "ActivityOverScreen", atMost: 4);
        Assert.Equal(best, activity.score);
        Assert.NotEmpty(activity.rewards);

        game.Run(0.5f);
        game.Click("ActivityOverScreen/ReplayButton");
        Assert.Equal((0, 0), (activity.Score.Bounces, activity.Score.Best));
    }
}

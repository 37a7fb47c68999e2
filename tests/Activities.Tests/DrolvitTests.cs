using System.Numerics;
using DrolvitGame;
using Nuvra.Activities.Drolvit;
using Nuvra.Client.Activities;
using Nuvra.Engine;

namespace Nuvra.Activities.Tests;

[Collection("One game at a time")]
public class DrolvitTests
{
    private const string Over = "ActivityOverScreen";

    [Fact]
    public void A_mouse_runs_for_coins_until_it_is_caught_and_is_wound_up_again()
    {
        using var game = new TestGame();
        var (activity, arena) = Begin(game);
        Assert.Equal(new Rect(-8, -5, 8, 5), arena.gameAreaLimits);
        game.Run(1.5f);
        Assert.Equal((1, 1), (arena.enemyCount, game.Stage.Lookup.All<QDXItem>().Count));

        foreach (var crocodile in game.Stage.Lookup.All<QDXEnemy>().ToArray())
            crocodile.Object.Destroy();
        arena.enemyLimit = 0;

        // It runs where one points, but not beyond the line.
        game.ClickWorld(arena.Object.Parent!.ToWorld(new Vector3(3, 0, 3)));
        game.Run(1.5f);
        Assert.True(Vector3.Distance(new Vector3(3, 0, 3), arena.PlayerTransform!.LocalPosition) < 0.1f);

        // Twice as much, twice as large, and nobody bites it.
        arena.ActivatePowerup(0);
        arena.ActivatePowerup(2);
        var before = arena.score;
        arena.ChangeScore(100);
        Assert.Equal((before + 200, 1, 4), (arena.score, arena.currentLevel, arena.enemyLimit));
        arena.enemyLimit = 0;
        game.Run(1.2f);
        Assert.Equal(1.9f, arena.PlayerTransform.LocalScale.X);
        arena.PlayerTransform.Send("Die");
        Assert.False(arena.isGameOver);
        game.Run(7.5f);
        Assert.Equal(1, arena.PlayerTransform!.LocalScale.X, 0.2f);

        arena.PlayerTransform.Send("Die");
        Assert.True(arena.isGameOver);
        game.RunUntil(() => game.Screen == Over, atMost: 5);
        Assert.Equal(arena.score, activity.score);
        Assert.NotEmpty(activity.rewards);

        game.Run(0.5f);
        game.Click(Over + "/ReplayButton");
        game.Run(0.1f);
        Assert.Equal((0, 0, 1, 2, 1f), (arena.score, arena.currentLevel, arena.enemyCount, arena.enemyLimit, arena.scoreMultiplier));
        game.Click("DrolvitScreen/ExitButton");
        game.RunUntil(() => game.Screen == Over, atMost: 5);
        Assert.Empty(activity.rewards);

        // Whoever leaves right after a new level begins without its words.
        game.Run(0.5f);
        game.Click(Over + "/ReplayButton");
        arena.ChangeScore(100);
        Assert.True(arena.levelUpCanvas!.Active);
        game.Click("DrolvitScreen/ExitButton");
        game.Run(0.5f);
        game.Click(Over + "/ReplayButton");
        Assert.False(arena.levelUpCanvas.Active);
    }

    [Fact]
    public void Whoever_looks_round_runs_for_some_minutes()
    {
        using var game = new TestGame();
        var (activity, arena) = Begin(game);
        game.FrameSeconds = 1 / 60f;
        var seconds = 0f;
        for (var play = 0; play < 5; play++)
        {
            for (; game.Screen != Over; seconds += 0.6f)
            {
                if (arena.PlayerTransform is { } mouse)
                    game.ClickWorld(arena.Object.Parent!.ToWorld(Choose(arena, mouse, 1.3f)));
                game.Run(0.6f - 2 * game.FrameSeconds);
            }
            Assert.InRange(activity.score, 10, 6000);
            game.Run(1);
            game.Click(Over + "/ReplayButton");
        }
        Assert.InRange(seconds / 5, 45, 300);
    }

    /// <summary>The best place to run to: coins are good, and so is room.</summary>
    private static Vector3 Choose(QDXGameController arena, SceneObject mouse, float care)
    {
        var (coins, crocodiles) = (arena.Stage.Lookup.All<QDXItem>(), arena.Stage.Lookup.All<QDXEnemy>());
        var from = mouse.LocalPosition;
        var ways = coins.Select(static coin => coin.Object.LocalPosition).Concat(Enumerable.Range(0, 16).Select(way => from + Vector3.Transform(Vector3.UnitX * 2.5f, Quaternion.CreateFromAxisAngle(Vector3.UnitY, way * MathF.Tau / 16))));
        var area = arena.gameAreaLimits;
        return ways.Where(place => place.X > area.X && place.X < area.Width && place.Z > area.Y && place.Z < area.Height).DefaultIfEmpty(Vector3.Zero).MaxBy(place =>
        {
            var (length, worth) = (Vector3.Distance(from, place), coins.Any(coin => coin.Object.LocalPosition == place) ? 3f : 0);
            for (var time = 0f; time < 1.6f; time += 0.2f)
            {
                var here = Vector3.Lerp(from, place, Math.Min(1, time * 3 / Math.Max(0.1f, length)));
                foreach (var crocodile in crocodiles)
                    if (Vector3.Distance(here, crocodile.Object.LocalPosition + crocodile.Object.Forward * crocodile.moveSpeed * time) is var distance && distance < care)
                        worth -= (care - distance) * 10;
            }
            return worth - length * 0.3f;
        });
    }

    private static (DrolvitActivity Activity, QDXGameController Arena) Begin(TestGame game)
    {
        game.EnterWorld();
        ActivityTests.Start(game, "activity-drolvit");
        var activity = (DrolvitActivity)ActivityBase.current!;
        return (activity, activity.Game);
    }
}

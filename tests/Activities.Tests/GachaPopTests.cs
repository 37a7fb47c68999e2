using System.Numerics;
using Nuvra.Activities.GachaPop;
using Nuvra.Client.Activities;
using Nuvra.Client.Startup;
using Nuvra.Engine;

namespace Nuvra.Activities.Tests;

[Collection("One game at a time")]
public class GachaPopTests
{
    [Theory]
    [InlineData("activity-gacha-pop", false)]
    [InlineData("gacha-boom", true)]
    public void Orbs_are_shot_and_swapped_until_one_is_pushed_off_the_board(string id, bool isArmed)
    {
        using var game = Start(id, out var activity);
        var board = game.Stage.Lookup.First<GachaPopBoard>()!;
        var launcher = activity.Object.Find("Launcher")!;
        var camera = activity.Object.Find("GameCamera")!.Require<Camera>();
        var finger = new Finger(game.Stage, game.Step);
        Assert.Equal(isArmed, Held("LaunchPoint") == GachaPopBoard.BOMB_NAME && Held("SecondaryPoint") == GachaPopBoard.BOMB_NAME);

        var before = (Held("LaunchPoint"), Held("SecondaryPoint"));
        Press(launcher.Find("SecondaryPoint")!.Position);
        game.Run(0.3f);
        Assert.Equal(before, (Held("SecondaryPoint"), Held("LaunchPoint")));
        game.Step(new FrameInput().Press(Key.SecondButton).Release(Key.SecondButton));
        game.Run(0.3f);
        Assert.Equal(before, (Held("LaunchPoint"), Held("SecondaryPoint")));

        // Barrel and line follow a mouse that nobody presses.
        finger.MoveTo(PixelOf(launcher.Position + new Vector3(-3, 3, 0)));
        Assert.Equal((135, true), (MathF.Round(launcher.Find("LauncherShaft")!.Euler.Z), launcher.Find("PathElements")!.Active));
        Assert.Equal(before, (Held("LaunchPoint"), Held("SecondaryPoint")));

        for (var shot = 0; shot < 12; shot++)
        {
            Press(launcher.Position + new Vector3(shot % 5 - 2, 3, 0));
            game.Run(0.9f);
        }
        Assert.True(activity.score > 0);
        while (activity.state == GachaPopActivity.State.Playing)
        {
            board.ScrollBoard(1);
            game.Run(game.FrameSeconds);
        }
        game.RunUntil(() => activity.state == GachaPopActivity.State.Done, atMost: 30);
        Assert.Equal("ActivityOverScreen", game.Screen);
        game.Click("ActivityOverScreen/ReplayButton");
        Assert.Equal((0f, -1), (activity.score, board.GetOccupiedRows()));

        string Held(string point) => launcher.Find(point)!.GetAll<GachaPopOrb>().Single().Object.Name;

        void Press(Vector3 place)
        {
            finger.PressAt(PixelOf(place));
            finger.Release();
        }

        Vector2 PixelOf(Vector3 place) => camera.ToScreen(place) is var at ? new Vector2(at.X, at.Y) : default;
    }

    [Fact]
    public void A_gift_takes_others_along_and_what_is_listed_twice_counts_twice()
    {
        using var game = Start("activity-gacha-special", out var activity);
        var board = game.Stage.Lookup.First<GachaPopBoard>()!;
        board.SetBombRadius(2);
        Assert.All(((GachaSpecialConfig)activity.Config).PowerupProbabilities, static weight => Assert.True(weight.initial > 0));
        var score = activity.score;
        foreach (var (gift, x, y, count) in new (GachaSpecialPowerup.PowerupType?, int, int, int)[]
        {
            (null, 2, 0, 3),
            (GachaSpecialPowerup.PowerupType.Bomb, 2, 0, 11),
            (GachaSpecialPowerup.PowerupType.Below, 2, 0, 3 + 1 + 15),
            (GachaSpecialPowerup.PowerupType.Above, 2, 0, 3), // two are too few
            (GachaSpecialPowerup.PowerupType.Above, 3, 1, 3 + 1 + 2),
            (GachaSpecialPowerup.PowerupType.Color, 2, 0, 3 + 7),
            (GachaSpecialPowerup.PowerupType.Points, 2, 0, 3),
            (GachaSpecialPowerup.PowerupType.Multi, 2, 0, 3),
            (GachaSpecialPowerup.PowerupType.Below, 0, 2, 1), // too small a group
        })
        {
            board.Clear();
            // The uppermost row shall not be shifted.
            if (board.GetRowSize(0) == GachaPopBoard.BOARD_WIDTH)
                board.PushRow([]);
            foreach (var row in new[] { "abaab", "bbbab", "aaabb" })
                board.PushRow([.. row.Select(color => Copy<GachaSpecialOrb>(color == 'a' ? "Items/Ball" : "Items/Drop"))]);
            var shot = (GachaSpecialOrb)board.GetRow(y)[x];
            if (gift is { } type)
            {
                shot.Powerup = Copy<GachaSpecialPowerup>("Powerup");
                shot.Powerup.Init(shot, type);
            }
            Assert.Equal((gift, x, y, count), (gift, x, y, board.GetCluster(shot).Count));
            var others = Enumerable.Range(0, board.height).SelectMany(board.GetRow).Count(orb => orb != shot && ((GachaSpecialOrb)orb).Powerup != null);
            Assert.Equal(gift == GachaSpecialPowerup.PowerupType.Multi ? ((GachaSpecialConfig)activity.Config).MultiAddPowerups : 0, others);
        }
        Assert.Equal(score + ((GachaSpecialConfig)activity.Config).ScorePowerup, activity.score);

        T Copy<T>(string template) where T : Component
        {
            var copy = activity.Object.Find("Instantiables")!.Find(template)!.Copy(board.Object);
            copy.Active = true;
            return copy.Require<T>();
        }
    }

    private static TestGame Start(string id, out GachaPopActivity activity)
    {
        var game = new TestGame();
        game.RunUntil(static () => Game.instance is { idle: true }, atMost: 30);
        ActivityTests.Start(game, ActivityManager.instance!.activities[id]);
        var started = activity = (GachaPopActivity)ActivityBase.current!;
        game.RunUntil(() => started.state == GachaPopActivity.State.Playing, atMost: 20);
        return game;
    }
}

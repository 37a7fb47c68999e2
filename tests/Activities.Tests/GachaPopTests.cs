using System.Globalization;
using System.Numerics;
using Nuvra.Activities.GachaPop;
using Nuvra.Client.Activities;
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
        var pointer = new SimulatedPointer(game.Stage, game.Step);
        Assert.Equal(isArmed, Held("LaunchPoint") == GachaPopBoard.BOMB_NAME && Held("SecondaryPoint") == GachaPopBoard.BOMB_NAME);

        var before = (Held("LaunchPoint"), Held("SecondaryPoint"));
        Press(launcher.Find("SecondaryPoint")!.Position);
        game.Run(0.3f);
        Assert.Equal(before, (Held("SecondaryPoint"), Held("LaunchPoint")));
        game.Step(new FrameInput().Press(Key.SecondButton).Release(Key.SecondButton));
        game.Run(0.3f);
        Assert.Equal(before, (Held("LaunchPoint"), Held("SecondaryPoint")));

        // Barrel and line follow a mouse that nobody presses.
        pointer.MoveTo(PixelOf(launcher.Position + new Vector3(-3, 3, 0)));
        Assert.Equal((135, true), (MathF.Round(launcher.Find("LauncherShaft")!.Euler.Z), launcher.Find("PathElements")!.Active));
        Assert.Equal(before, (Held("LaunchPoint"), Held("SecondaryPoint")));

        // The numbers over the board make up the counter, halves and all.
        var shown = 0;
        for (var shot = 0; shot < 12; shot++)
        {
            Press(launcher.Position + new Vector3(shot % 5 - 2, 3, 0));
            game.Run(0.8f);
            shown += activity.Object.Find("Effects")!.GetAll<Label>().Sum(static label => int.Parse(label.Text, CultureInfo.InvariantCulture));
            game.Run(0.8f);
        }
        Assert.True(activity.score > 0);
        Assert.Equal((int)activity.score, shown);

        // A narrow window shows more sky above the board, and the line goes there, too.
        game.Stage.Size = new Vector2(1024, 768);
        pointer.PressAt(new Vector2(512, 760));
        game.Step(new FrameInput { Pointer = new Vector2(512, 760), Down = true });
        Assert.True(launcher.Require<GachaPopLauncher>().aiming);
        while (activity.state == GachaPopActivity.State.Playing)
        {
            board.ScrollBoard(1);
            game.Run(game.FrameSeconds);
        }
        game.RunUntil(() => activity.state == GachaPopActivity.State.Done, atMost: 30);
        Assert.Equal("ActivityOverScreen", game.Screen);
        game.Click("ActivityOverScreen/ReplayButton");
        Assert.Equal((0f, "0", -1), (activity.score, activity.Object.Find("Points/Score")!.Require<Label>().Text, board.GetOccupiedRows()));

        // Whoever leaves in the middle of the end finds nobody sad in the next play.
        var onlooker = activity.Object.Find("GachaAvatar")!.Require<ClipPlayer>();
        onlooker.CrossFade("sorry");
        activity.Exit();
        game.Run(0.5f);
        game.Click("ActivityOverScreen/ReplayButton");
        Assert.False(onlooker.IsPlaying("sorry"));

        string Held(string point) => launcher.Find(point)!.GetAll<GachaPopOrb>().Single().Object.Name;

        void Press(Vector3 place)
        {
            pointer.PressAt(PixelOf(place));
            pointer.Release();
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

    /// <param name="times">How often beginners play: more often where points scatter widely.</param>
    [Theory]
    [InlineData("gacha-boom", 25)]
    [InlineData("activity-gacha-pop", 5)]
    [InlineData("activity-gacha-special", 5)]
    public void Who_aims_gets_more_and_only_practised_players_the_best_reward(string id, int times)
    {
        using var game = Start(id, out var activity);
        var blind = PlayOften(times, pause: 0.4f, ways: 1, shake: 0);
        var beginner = PlayOften(times, pause: 0.9f, ways: 6, shake: 5);
        var practised = PlayOften(5, pause: 0.6f, ways: 20, shake: 1);
        var tiers = activity.definition.rewards.Select(static tier => tier.score).Order().ToArray();
        var plays = $"Tiers {string.Join(' ', tiers)}, blind {string.Join(' ', blind)}, beginner {string.Join(' ', beginner)}, practised {string.Join(' ', practised)}";
        var (usual, good) = (times / 2, times * 4 / 5);
        Assert.True(blind[usual] < beginner[usual] && beginner[usual] * 1.5f < practised[2], plays);
        Assert.True(tiers[0] <= beginner[0] && tiers[^1] > blind[good] && tiers[^1] > beginner[good] && tiers[^1] <= practised[^1], plays);

        // The points of some plays, the worst first.
        int[] PlayOften(int count, float pause, int ways, float shake) => [.. Enumerable.Range(1, count).Select(seed =>
        {
            game.Stage.Random.Seed(seed);
            activity.Restart();
            game.RunUntil(() => activity.state == GachaPopActivity.State.Playing, atMost: 20);
            while (activity.state == GachaPopActivity.State.Playing)
                Shoot(game, activity, pause, ways, shake);
            return (int)activity.score;
        }).Order()];
    }

    /// <summary>Shoots as somebody would who compares some ways, and then misses the best one by some degrees.</summary>
    private static void Shoot(TestGame game, GachaPopActivity activity, float pause, int ways, float shake)
    {
        var board = game.Stage.Lookup.First<GachaPopBoard>()!;
        var launcher = activity.Object.Find("Launcher")!;
        var orbs = ((string[])["LaunchPoint", "SecondaryPoint"]).SelectMany(point => launcher.Find(point)!.GetAll<GachaPopOrb>()).DistinctBy(static orb => orb.Object.Name).ToList();
        var (angle, best) = (game.Stage.Random.Range(42f, 138f), orbs[0]);
        var hanging = Enumerable.Range(0, board.height).SelectMany(board.GetRow).ToList();
        if (ways > 1)
            (angle, best) = Enumerable.Range(0, ways).Select(_ => game.Stage.Random.Range(42f, 138f)).SelectMany(angle => orbs.Select(orb => (angle, orb)))
                .MaxBy(shot => Judge(activity, board, hanging, launcher.Position, WayOf(shot.angle), shot.orb));
        if (best != orbs[0])
        {
            game.Step(new FrameInput().Press(Key.SecondButton).Release(Key.SecondButton));
            game.Run(0.2f);
        }
        var pixel = activity.Object.Find("GameCamera")!.Require<Camera>().ToScreen(launcher.Position + 3 * WayOf(angle + game.Stage.Random.Range(-shake, shake)));
        var pointer = new SimulatedPointer(game.Stage, game.Step);
        pointer.PressAt(new Vector2(pixel.X, pixel.Y));
        pointer.Release();
        // It stays where it was: a press that came while an orb flew is shot there a moment later.
        for (var time = 0f; time < pause; time += game.FrameSeconds)
            pointer.MoveTo(new Vector2(pixel.X, pixel.Y));

        static Vector3 WayOf(float degrees) => new(MathF.Cos(degrees * Poses.DegreesToRadians), MathF.Sin(degrees * Poses.DegreesToRadians), 0);
    }

    /// <summary>How many orbs a shot brings down, and how low they hung; if none, it is better high up and beside its like.</summary>
    private static float Judge(GachaPopActivity activity, GachaPopBoard board, List<GachaPopOrb> hanging, Vector3 launcher, Vector3 way, GachaPopOrb orb)
    {
        const float barrel = 1.36f;
        const int low = 7;
        var flight = new GachaPopFlight(new Vector2(launcher.X, launcher.Y) + barrel * new Vector2(way.X, way.Y), new Vector2(way.X, way.Y));
        var length = 60f;
        while (length > 0 && flight.Fly(orb.Object.Require<SphereCollider>(), ref length))
        {
        }
        var grid = new GachaPopGrid<GachaPopOrb>(static orb => orb.Object.Name);
        if (grid.GetRowSize(0) != board.GetRowSize(0))
            grid.PushRow([]);
        foreach (var thing in hanging)
            grid[thing.x, thing.y] = thing;
        if (grid.FindCell(flight.Place - new Vector2(0, board.Object.Position.Y)) is not { } cell)
            return -100;
        grid[cell.X, cell.Y] = orb;
        var group = new List<GachaPopOrb>();
        var isBomb = orb.Object.Name == GachaPopBoard.BOMB_NAME;
        if (isBomb)
            grid.GetBombRecursive(cell.X, cell.Y, 0, activity.Config.bombRadius, group);
        else
            grid.GetClusterRecursive(cell.X, cell.Y, orb.Object.Name, group);
        if (!isBomb && group.Count < activity.Config.clusterSize)
            return group.Count * 0.3f - cell.Y * 0.1f;
        grid[cell.X, cell.Y] = null;
        foreach (var thing in hanging.Where(group.Contains))
            grid[thing.x, thing.y] = null;
        grid.GetDisconnected(group);
        return group.Sum(static thing => 1 + (thing.y > low ? (thing.y - low) * (thing.y - low) : 0));
    }

    private static TestGame Start(string id, out GachaPopActivity activity)
    {
        var game = new TestGame();
        game.EnterWorld();
        ActivityTests.Start(game, id);
        var started = activity = (GachaPopActivity)ActivityBase.current!;
        game.RunUntil(() => started.state == GachaPopActivity.State.Playing, atMost: 20);
        return game;
    }
}

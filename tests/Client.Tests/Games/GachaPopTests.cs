using System.Numerics;
using System.Xml.Linq;
using Nuvra.Activities.GachaPop;
using Nuvra.Engine;

namespace Nuvra.Client.Tests;

public class GachaPopTests
{
    private const int SHIFTED = 14;

    private sealed record Orb(string Color, int X, int Y);

    /// <summary>Rows from the top, "." is free; the first is not shifted, the second is, by half a cell to the right.</summary>
    [Theory]
    [InlineData("aab/aab/bbb", 0, 0, "a00 a10 a01 a11")]
    [InlineData("aab/aab/bbb", 2, 1, "b21 b20 b02 b12 b22")]
    [InlineData("a.a/.a./...", 1, 1, "a11 a20")] // the shifted row touches what is above at its right
    [InlineData("a.a/.a./...", 0, 0, "a00")]
    public void Orbs_of_one_color_hang_together(string rows, int x, int y, string expected)
    {
        var grid = Fill(rows);
        var cluster = new List<Orb>();
        grid.GetClusterRecursive(x, y, grid[x, y]!.Color, cluster);
        Assert.Equal(expected.Split(' ').Order(), Names(cluster).Order());
    }

    [Theory]
    [InlineData(0, "a11")]
    [InlineData(1, "a11 b10 a20 c01 b21 a12 b22")]
    public void A_bomb_takes_what_is_near(int radius, string expected)
    {
        var area = new List<Orb>();
        Fill("cba/cab/cab").GetBombRecursive(1, 1, 0, radius, area);
        Assert.Equal(expected.Split(' ').Order(), Names(area).Order());
    }

    [Theory]
    [InlineData("aaa/aaa/aaa", "")]
    [InlineData("a../.aa/..a", "a11 a21 a22")]
    [InlineData(".a./a../a..", "")]
    [InlineData("..a/a../a..", "a01 a02")]
    [InlineData("/a", "a01")]
    public void What_hangs_from_nothing_falls(string rows, string expected)
    {
        var loose = new List<Orb>();
        Fill(rows).GetDisconnected(loose);
        Assert.Equal(expected, string.Join(' ', Names(loose)));
    }

    [Fact]
    public void A_row_pushes_the_others_down_and_the_last_one_out()
    {
        var grid = new GachaPopGrid<Orb>(static orb => orb.Color);
        Assert.Equal((-1, SHIFTED), (grid.GetOccupiedRows(), grid.GetRowSize(0)));
        for (var row = 0; row < GachaPopBoard.BOARD_HEIGHT; row++)
        {
            var size = grid.GetRowSize(-1);
            Assert.Equal(SHIFTED + 1 - row % 2, size);
            Assert.Empty(grid.PushRow([.. Enumerable.Range(0, size).Select(x => new Orb("a", x, row))]));
            Assert.Equal((size, row), (grid.GetRow(0).Length, grid.GetOccupiedRows()));
        }
        var before = grid.GetPlace(3, 5).X;
        var pushedOff = grid.PushRow([]);
        Assert.Equal((SHIFTED + 1, 0), (pushedOff.Length, pushedOff[0].Y));
        Assert.Equal(before, grid.GetPlace(3, 6).X);
        Assert.Empty(grid.GetRow(0));
        Assert.DoesNotContain(pushedOff[0], Enumerable.Range(0, GachaPopBoard.BOARD_HEIGHT).SelectMany(grid.GetRow));
        Assert.Empty(grid.GetRow(-1));
        Assert.Empty(grid.GetRow(GachaPopBoard.BOARD_HEIGHT));
    }

    /// <summary>Measured in cells from the first one.</summary>
    [Theory]
    [InlineData("aaa", 1.4f, 1.1f, "1 1")]
    [InlineData("aaa", 0.9f, 0.1f, "0 1")] // the nearest one is taken
    [InlineData("aaa", 5.5f, 4, "6 3")] // alone in the air
    [InlineData("aaa", 5.4f, 0.2f, "5 0")]
    [InlineData("aaa", 5.5f, 13.4f, "5 13")]
    [InlineData("aaa", 5, 13.6f, null)]
    public void What_stops_gets_the_nearest_free_cell(string rows, float right, float down, string? expected)
    {
        var place = GachaPopBoard.ORIGIN_POINT + new Vector2(right * 2 * GachaPopBoard.CELL_HALF_WIDTH, -down * GachaPopBoard.CELL_HEIGHT);
        var cell = Fill(rows).FindCell(place);
        Assert.Equal(expected, cell is { } found ? $"{found.X} {found.Y}" : null);
    }

    [Theory]
    [InlineData(3, 30)]
    [InlineData(5, 65)]
    [InlineData(1, 10)]
    public void More_orbs_bring_more_each(int count, float score) => Assert.Equal(
        score, new GachaPopConfig(XElement.Parse("<GachaPop><ScorePerItem>10</ScorePerItem><MultiplierPerCombo>0.5</MultiplierPerCombo></GachaPop>")).GetScore(count));

    /// <summary>The line with all its bounces, and a shot in frames of any length.</summary>
    [Theory]
    [InlineData(1 / 60f)]
    [InlineData(0.3f)]
    public void A_shot_ends_where_the_line_ends(float frame)
    {
        var stage = ClientStage.Make();
        var field = new Template("""
            <object name="Field">
              <object name="Left" pos="-5.77 3 0"><object name="Wall"><boxCollider size="2 24 1"/></object></object>
              <object name="Right" pos="5.917 3 0"><object name="Wall"><boxCollider size="2 24 1"/></object></object>
              <object name="Ceiling" pos="0 6.58 0"><boxCollider size="16 1 1"/></object>
              <object name="Hanging1" pos="1.2 3 0"><sphereCollider radius="0.28"/></object>
              <object name="Hanging2" pos="-3 4.1 0"><sphereCollider radius="0.28"/></object>
              <object name="Arrow">
                <GachaPopAimingArrow simulatedBounces="50"/>
                <object name="PathElement" active="false"><sprite/></object><object name="PathElements"/>
              </object>
              <object name="Orb"><GachaPopOrb/><sphereCollider radius="0.28"/></object>
            </object>
            """).Make(stage);
        var (orb, arrow) = (field.Find("Orb")!.Require<GachaPopOrb>(), field.Find("Arrow")!.Require<GachaPopAimingArrow>());
        arrow.Init(100, 0);
        for (var shot = 0; shot <= 100; shot++)
        {
            var angle = (40 + shot) * Poses.DegreesToRadians;
            var direction = new Vector3(MathF.Cos(angle), MathF.Sin(angle), 0);
            orb.Object.Position = new Vector3(0.07f, -3.4f, 0);
            arrow.Activate(orb);
            arrow.Aim(direction);
            orb.Launch(direction, 20);
            for (var frames = 0; !orb.idle && frames < 1000; frames++)
                stage.Step(frame);
            Assert.True(orb.idle);
            Assert.Equal(0, Vector2.Distance(arrow.End, new Vector2(orb.Object.Position.X, orb.Object.Position.Y)), 0.01f);
        }
    }

    /// <summary>What is ready and what waits after a bomb came in each state; nothing else is left in the picture.</summary>
    [Theory]
    [InlineData("idle", "Bomb B")]
    [InlineData("swapping", "Bomb A")]
    [InlineData("pushing", "Bomb B")]
    [InlineData("aiming", "A Bomb")]
    public void A_bomb_is_ready_at_once_unless_one_aims(string when, string expected)
    {
        var stage = ClientStage.Make();
        var field = new Template("""
            <object name="Field">
              <object name="Launcher">
                <GachaPopLauncher/>
                <object name="SecondaryPoint" pos="-2 0 0"/>
                <object name="LauncherShaft"><object name="LaunchPoint" pos="1 0 0" rot="0 0 -90"/></object>
                <object name="AimingArrow"><GachaPopAimingArrow/><object name="PathElement" active="false"><sprite/></object><object name="PathElements"/></object>
              </object>
            </object>
            """).Make(stage);
        var launcher = field.Find("Launcher")!.Require<GachaPopLauncher>();
        launcher.SetAimParameters(5, 0);
        launcher.LoadOrb(Make("A"));
        launcher.LoadOrb(Make("B"));
        if (when == "swapping")
            launcher.SwapOrbs();
        else if (when == "aiming")
            launcher.AimTowards(new Vector3(0, 5, 0));
        else if (when == "pushing")
        {
            launcher.Launch().Object.Active = false;
            launcher.LoadOrb(Make("C"));
        }
        launcher.ReplaceOrb(Make("Bomb"));
        stage.Step(0.05f);
        Assert.Equal(expected, $"{Holds("LaunchPoint")} {Holds("SecondaryPoint")}");
        Assert.Equal(2, field.GetAll<GachaPopOrb>().Count);
        Assert.Equal(when != "aiming", launcher.idle);

        // Whoever leaves while two change places finds it ready again.
        launcher.SwapOrbs();
        launcher.Clear();
        stage.Step(0.05f);
        Assert.True(launcher.idle);

        GachaPopOrb Make(string name) => new Template($"""<object name="{name}"><GachaPopOrb/><sphereCollider/></object>""").Make(stage, field).Require<GachaPopOrb>();

        string Holds(string point) => string.Join(' ', field.Find(point)!.GetAll<GachaPopOrb>().Select(static orb => orb.Object.Name));
    }

    [Fact]
    public void What_has_popped_stays_away_until_it_is_used_again()
    {
        var stage = ClientStage.Make();
        var orb = new Template("""<object name="Shaft" rot="0 0 30"><object name="Orb"><GachaPopOrb/><sphereCollider/></object></object>""").Make(stage).Find("Orb")!.Require<GachaPopOrb>();
        orb.Disappear();
        while (!orb.idle)
            stage.Step(0.05f);
        Assert.Equal(Vector3.Zero, orb.Object.LocalScale);
        orb.Renew();
        Assert.Equal(Vector3.One, orb.Object.LocalScale);
        Assert.Equal(0, orb.Object.Rotation.Z, 0.001f);
    }

    private static GachaPopGrid<Orb> Fill(string rows)
    {
        var grid = new GachaPopGrid<Orb>(static orb => orb.Color);
        // The first row of a new grid is shifted.
        grid.PushRow([]);
        foreach (var (y, row) in rows.Split('/').Index())
            foreach (var (x, color) in row.Index())
                if (color != '.')
                    grid[x, y] = new Orb(color.ToString(), x, y);
        return grid;
    }

    private static IEnumerable<string> Names(IEnumerable<Orb> orbs) => orbs.Select(static orb => $"{orb.Color}{orb.X}{orb.Y}");
}

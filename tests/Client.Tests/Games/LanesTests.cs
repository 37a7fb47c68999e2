/*
 * Checks the rules of the lanes game on a small configuration written in XML: how the tiles of a
 * chunk answer taps, how points and levels grow, and which chunk is sent next. The tests meet in
 * LanesChunk: a chunk is idle once its tiles are dealt with, and the pool gives out idle chunks
 * only. LanesRules is tried apart from them, with its level set by hand.
 */
using System.Xml.Linq;
using Nuvra.Activities.Lanes;

namespace Nuvra.Client.Tests;

public class LanesTests
{
    private const string Settings = """
        <LanesConfig>
          <Settings Point="10" MultiPointsStart="100" MultiPointsDelta="50" MultiActiveTime="2" MultiValueDelta="1" MultiMax="3" StartingSpawnDelay="4.5" DelayDeltaPerLevel="0.5" MaxLevelTimeDelta="5" MaxLevelSpeedDelta="0.05"/>
          <Levels><Level time="20" speed="0.5" chunks="1, 2, 2"/><Level time="20" speed="0.6" chunks="2"/><Level time="20" speed="0.7" chunks="2"/></Levels>
          <Chunks>
            <Chunk Id="1"><Tiles><Tile Lane="1" Row="3"/></Tiles></Chunk>
            <Chunk Id="2"><Tiles><Tile Lane="2"/></Tiles></Chunk>
            <Chunk Id="3"><Tiles><Tile Lane="3"/></Tiles></Chunk>
          </Chunks>
        </LanesConfig>
        """;

    /// <summary>
    /// The test framework makes a new instance of this class for each case, so no case sees a
    /// configuration that another has used.
    /// </summary>
    private readonly LanesConfig m_config = LanesConfig.Read(XElement.Parse(Settings));

    /// <param name="tiles">s is plain, 2 and 3 are drums, a to c are birds, X sleeps.</param>
    /// <param name="taps">Numbers of tiles; those with ! have come to the end.</param>
    /// <param name="answers">What each of them does, and whether the chunk may come again.</param>
    [Theory]
    [InlineData("s s s", "2 0! 1", "Taken Missed Taken", true)]
    [InlineData("s s", "0! 0 0!", "Missed None None", false)]
    [InlineData("a b c", "1 0 1 2", "Wrong Taken Taken Taken", true)]
    [InlineData("b a", "1! 0", "Missed Wrong", false)]
    [InlineData("2 3", "0 0 0 1 1 1", "Counted Taken None Counted Counted Taken", true)]
    [InlineData("X X", "0 1!", "Woken Passed", true)]
    public void Each_tile_is_done_once(string tiles, string taps, string answers, bool isIdle)
    {
        var chunk = new LanesChunk(new LanesConfig.Chunk { Tiles = [.. tiles.Split(' ').Select(static tile => Read(tile[0]))] });
        // The second round must give the same answers, which shows that Send resets the tiles.
        for (var round = 0; round < 2; round++)
        {
            chunk.Send();
            // Birds go in order, so tapping b before a is Wrong, and once a is missed b stays
            // Wrong. A drum answers Counted until its last tap. A tile already done gives None.
            Assert.Equal(answers, string.Join(' ', taps.Split(' ').Select(tap => tap[^1] == '!' ? chunk.Miss(tap[0] - '0') : chunk.Tap(tap[0] - '0'))));
            Assert.Equal(isIdle, chunk.IsIdle);
        }
    }

    [Fact]
    public void Good_taps_count_more_from_some_points_on()
    {
        var rules = new LanesRules(m_config);
        var points = Enumerable.Range(0, 12).Select(_ =>
        {
            rules.AddScore();
            return (rules.Score, rules.Multiplier);
        }).ToArray();
        // A tap adds 10 times the present multiplier, which then may rise. The tenth reaches 100
        // and sets it to 2, the next adds 20 and sets it to 3, the last adds 30 and stays at the
        // maximum of 3.
        Assert.Equal([(90, 1), (100, 2), (120, 3), (150, 3)], points[8..]);
        // The times add up: 1.9 is within the 2 seconds, 2.1 is not. After StopMulti even 9
        // seconds end nothing, as nothing is running.
        Assert.Equal([false, true], new[] { 1.9f, 0.2f }.Select(rules.IsMultiOver));
        rules.StopMulti();
        Assert.Equal((1, false), (rules.Multiplier, rules.IsMultiOver(9)));
        rules.Level = 1;
        rules.AddScore();
        Assert.Equal(2, rules.Multiplier);
    }

    /// <summary>The longest chunk has four rows, and the next one waits until it has passed.</summary>
    [Theory]
    [InlineData(0, 20, 0.5f, 4.5f)]
    [InlineData(2, 20, 0.7f, 3.5f)]
    [InlineData(3, 35, 0.85f, 3)]
    [InlineData(40, 220, 2.7f, 0.8f)]
    public void Levels_grow(int level, float time, float speed, float delay)
    {
        // Beyond the three levels given, the last one grows by the level's number: level 3 lasts
        // 20 + 3 * 5 = 35 at speed 0.7 + 3 * 0.05 = 0.85. The delay shrinks by 0.5 a level, which
        // would be below zero at level 40, so a lower limit holds there.
        var rules = new LanesRules(m_config) { Level = level };
        Assert.Equal(time, rules.LevelTime);
        Assert.Equal(speed, rules.Speed, 0.001f);
        Assert.Equal(delay, rules.SpawnDelay, 0.001f);
    }

    [Fact]
    public void What_is_out_does_not_come_again()
    {
        var pool = new LanesSpawnPool(m_config);
        var offers = new List<int>();
        // Takes the last of the choices and notes how many there were. Level 0 lists "1, 2, 2", so
        // 3 are offered first; with chunk 2 out both its entries go and 1 is left.
        LanesChunk? Draw(int level) => pool.GetRandomObject(level, count =>
        {
            offers.Add(count);
            return count - 1;
        });
        var second = Draw(0)!;
        Assert.Equal((2, 1), (second.ID, Draw(0)!.ID));
        Assert.Null(Draw(0));
        // This level is past the list, and chunk 3, which no level names, can now come.
        Assert.Equal(3, Draw(3)!.ID);
        // The tap finishes the chunk's only tile, so the same object may be drawn again.
        second.Tap(0);
        Assert.Same(second, Draw(1));
        Assert.Equal([3, 1, 1, 1], offers);
    }

    /// <summary>
    /// Birds count from 1, so a is 1 and c is 3. Any other character is read as a bird as well.
    /// </summary>
    private static LanesConfig.Tile Read(char tile) => tile switch
    {
        's' => new() { Type = LanesObject.Type.Single },
        'X' => new() { Type = LanesObject.Type.Bomb },
        '2' or '3' => new() { Type = LanesObject.Type.Multi, Counter = tile - '0' },
        _ => new() { Type = LanesObject.Type.Ordered, Counter = tile - 'a' + 1 },
    };
}

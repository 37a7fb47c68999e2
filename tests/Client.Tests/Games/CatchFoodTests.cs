using System.Reflection;
using System.Xml.Linq;
using Nuvra.Activities.CatchFood;
using Nuvra.Engine;

namespace Nuvra.Client.Tests;

public class CatchFoodTests
{
    /// <summary>Seconds from the palms to the mixer's mouth.</summary>
    private const float FallSeconds = 1.8f;

    [Theory]
    [InlineData(5, 0f, 2)]
    [InlineData(5, 0.4f, 2)]
    [InlineData(5, 0.6f, 3)]
    [InlineData(5, 0.5f, 3)]
    [InlineData(5, -9f, 0)]
    [InlineData(5, 9f, 4)]
    [InlineData(4, -0.5f, 1)]
    [InlineData(4, 0f, 2)]
    public void A_tap_finds_the_nearest_lane(int count, float x, int expected) =>
        Assert.Equal(expected, MakeLanes($"<C><LaneCount>{count}</LaneCount></C>").Find(x));

    [Theory]
    [InlineData("ggggg", 1, 0, 6, 0)]
    [InlineData("gggg", 0, 4, 4, 0)]
    [InlineData("ggggggggggggggggggggg", 4, 1, 59, 0)]
    [InlineData("gggggb", 0, 0, 6, 1)]
    [InlineData("ggggg-g", 0, 1, 7, 0)]
    [InlineData("bgb", 0, 0, 1, 2)]
    public void Fruit_in_a_row_counts_more_and_more(string catches, int level, int items, float score, int strikes)
    {
        var kept = new CatchFoodScore(5, 1);
        foreach (var one in catches)
            if (one == 'g')
                kept.Catch();
            else if (one == 'b')
                kept.Strike();
            else
                kept.BreakCombo();
        Assert.Equal((level, items, score, strikes), (kept.comboLevel, kept.comboItems, kept.sessionScore, kept.strikeCount));
    }

    [Fact]
    public void With_one_fruit_for_each_level_the_bar_is_full() => Assert.Equal(1, new CatchFoodScore(1, 1).comboProgress);

    [Fact]
    public void There_is_always_a_way_between_what_is_no_fruit()
    {
        var lanes = MakeLanes("""<C><LaneCount>3</LaneCount><BadItemProbability initial="2" cap="2"/></C>""");
        var random = new RandomSource(1);
        var spoilt = new HashSet<int>();
        for (var frame = 0; frame < 200; frame++)
            if (lanes.TrySpawn(frame, 0, random, out var lane, out var bad))
            {
                Assert.True(bad);
                spoilt.Add(lane);
            }
        Assert.Equal(2, spoilt.Count);
    }

    /// <summary>Half of all games last so long, and bring so much, with the numbers of the game.</summary>
    [Theory]
    [InlineData("a small child", 0.55f, 0.2f, 0.3f, 40, 100)]
    [InlineData("a usual player", 0.35f, 0.06f, 0.1f, 60, 180)]
    [InlineData("a practised one", 0.22f, 0.02f, 0.03f, 80, 300)]
    public void A_game_lasts_as_long_as_it_should(string who, float reaction, float confusion, float inattention, float least, float most)
    {
        var root = XElement.Load(Path.Combine(
            typeof(CatchFoodTests).Assembly.GetCustomAttributes<AssemblyMetadataAttribute>().First(static entry => entry.Key == "Packages").Value!, "catchfood-config/CatchFoodConfig.xml"));
        var games = Enumerable.Range(0, 101).Select(seed => Play(root, new RandomSource(seed), reaction, confusion, inattention)).ToArray();
        var seconds = games.Select(static game => game.Seconds).Order().ElementAt(50);
        var scores = games.Select(static game => game.Score).Order().ToArray();
        Assert.True(seconds >= least && seconds <= most, $"{who}: {seconds:0} s, {scores[10]}, {scores[50]}, {scores[90]} points");
    }

    private static CatchFoodLanes MakeLanes(string config)
    {
        var lanes = new CatchFoodLanes(new CatchFoodConfig(XElement.Parse(config)), new CatchFoodDifficulty(XElement.Parse(config)));
        lanes.Restart();
        return lanes;
    }

    /// <summary>Goes for whatever comes down next, as soon as it is seen, if it looks like fruit.</summary>
    private static (float Seconds, float Score) Play(XElement root, RandomSource random, float reaction, float confusion, float inattention)
    {
        var config = new CatchFoodConfig(root);
        var lanes = new CatchFoodLanes(config, new CatchFoodDifficulty(root));
        var score = new CatchFoodScore(config.itemsForCombo, config.scorePerItem);
        var falling = new List<(float Lands, int Lane, bool Bad, bool Wanted)>();
        var (x, now, free) = (0f, 0f, 0f);
        lanes.Restart();
        for (; score.strikeCount < CatchFoodScore.MAX_STRIKE_COUNT && now < 900; now += 0.02f)
        {
            if (lanes.TrySpawn(now, falling.Count, random, out var lane, out var bad))
                falling.Add((now + FallSeconds, lane, bad, bad ? random.Range(0f, 1f) < confusion : random.Range(0f, 1f) >= inattention));
            // One thing after the other. What is no fruit is stepped aside for, by whoever is quick.
            var target = falling.Find(static thing => thing.Wanted);
            var to = target.Wanted ? lanes.GetCenter(target.Lane) : x;
            if (falling.Find(thing => thing is { Bad: true, Wanted: false } && MathF.Abs(lanes.GetCenter(thing.Lane) - to) < 0.55f) is { Bad: true } spoilt
                && spoilt.Lands < (target.Wanted ? target.Lands : now + 1))
                to = lanes.GetCenter(spoilt.Lane == 0 ? 1 : spoilt.Lane - 1);
            if (now >= free)
                x += Math.Clamp(to - x, -config.playerSpeed * 0.02f, config.playerSpeed * 0.02f);
            if (falling.Count == 0 || falling[0].Lands > now)
                continue;
            var landed = falling[0];
            falling.RemoveAt(0);
            free = now + reaction;
            if (MathF.Abs(lanes.GetCenter(landed.Lane) - x) >= 0.55f)
            {
                if (!landed.Bad)
                    score.BreakCombo();
            }
            else if (landed.Bad)
                score.Strike();
            else
                score.Catch();
        }
        return (now, score.sessionScore);
    }
}

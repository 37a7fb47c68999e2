using System.Reflection;
using System.Xml.Linq;
using Nuvra.Activities.Diner;
using Nuvra.Client.Activities;
using Nuvra.Engine;

namespace Nuvra.Client.Tests;

public class DinerTests
{
    private static readonly string[] s_pieces = ["LOCKED", "top", "bottom", "cheese", "egg", "fish"];

    [Theory]
    [InlineData("bottom cheese top", "bottom cheese top", "")]
    [InlineData("bottom cheese egg top", "bottom egg cheese top", "1 2")]
    [InlineData("bottom cheese top", "bottom cheese", "0 1 2")]
    [InlineData("bottom cheese top", "bottom cheese top top", "0 1 2")]
    [InlineData("bottom top", "", "0 1")]
    public void A_tray_is_compared_piece_by_piece(string order, string tray, string wrong)
    {
        var (wanted, given) = (order.Split(' '), tray.Split(' ', StringSplitOptions.RemoveEmptyEntries));
        Assert.Equal(wrong, string.Join(' ', Enumerable.Range(0, wanted.Length).Where(i => DinerOrder.IsWrong(wanted, given, i))));
    }

    [Theory]
    [InlineData(2, 0, 0)]
    [InlineData(2, 1, 1)]
    [InlineData(2, 3, 3)]
    [InlineData(4, 1, 5)]
    public void Nothing_lies_on_itself_at_the_bottom_and_the_top_is_no_bottom(int types, int min, int max)
    {
        var random = new RandomSource(1);
        var order = new List<string>();
        var lengths = new HashSet<int>();
        for (var i = 0; i < 300; i++)
        {
            DinerOrder.Draw(order, s_pieces[2..(types + 2)], "top", min, max, random);
            lengths.Add(order.Count - 2);
            Assert.Equal(("bottom", "top"), (order[0], order[^1]));
            for (var piece = 1; piece < order.Count; piece++)
                Assert.False(order[piece - 1] == "bottom" && order[piece] == (order.Count > 2 && piece == order.Count - 1 ? "top" : "bottom"), string.Join(' ', order));
        }
        Assert.Equal(Enumerable.Range(min, max - min + 1), lengths.Order());
    }

    [Theory]
    [InlineData(0.125f, 10, 2, 2)]
    [InlineData(0.125f, 14, 2, 4)]
    [InlineData(0.5f, 20, 1, 10)]
    public void Seconds_left_become_points(float left, float patience, int worth, int points) => Assert.Equal(points, CounterGame.Points(left, patience, worth));

    [Theory]
    [InlineData("", "Levels: there is none")]
    [InlineData("<Level types='2' patience='0'/>", "Level 1: patience")]
    [InlineData("<Level types='2' patience='9'/><Level types='1' ingMax='1' patience='9'/>", "Level 2: 1 types are too few")]
    [InlineData("<Level types='3' ingMin='2' ingMax='1' patience='9'/>", "Level 1: ingMin")]
    [InlineData("<Level types='4' ingMax='1' patience='9'/>", "Level 1: 4 types and the top piece do not fit")]
    public void Settings_that_would_stop_a_game_are_named(string levels, string fault)
    {
        var config = ActivityConfig.Read<DinerConfig>(XElement.Parse($"<DinerConfig><Settings IngTotal='4' CustomerTypes='1' Ingredients='{string.Join(',', s_pieces)}'/><Levels>{levels}</Levels></DinerConfig>"));
        Assert.StartsWith(fault, config.FindFaults().First());
    }

    [Fact]
    public void A_first_play_takes_minutes_and_a_practised_one_longer()
    {
        var config = ActivityConfig.Read<DinerConfig>(CounterPlayer.Load("activity-hollywood-diner/hollywood-diner-config"));
        Assert.Empty(config.FindFaults());
        CounterPlayer.AssertGrowth(config, level => (config.Levels[level].ingMin + config.Levels[level].ingMax) / 2f + 3, level => config.Levels[level].mistakeCost, multiplies: true);
    }
}

/// <summary>A rough model of somebody at a counter.</summary>
/// <param name="Start">Seconds until an order is understood.</param>
/// <param name="Press">Seconds for each press.</param>
/// <param name="Mistakes">How often a press is wrong.</param>
public sealed record CounterPlayer(float Start, float Press, float Mistakes)
{
    private const int PLAYS = 400;

    public static readonly CounterPlayer Beginner = new(1.6f, 1.15f, 0.05f);
    public static readonly CounterPlayer Usual = new(1.1f, 0.85f, 0.03f);
    public static readonly CounterPlayer Practised = new(0.7f, 0.6f, 0.015f);

    /// <param name="config">The name of a configuration: its package and file.</param>
    public static XElement Load(string config) =>
        XDocument.Load(Path.Combine(typeof(CounterPlayer).Assembly.GetCustomAttributes<AssemblyMetadataAttribute>().First(static entry => entry.Key == "Strings").Value!, "../..", config + ".xml")).Root!;

    /// <summary>Plays last one to three minutes at first, and up to five with practice.</summary>
    public static void AssertGrowth(CounterConfig config, Func<int, float> presses, Func<int, float> mistakeCost, bool multiplies)
    {
        var results = new[] { Beginner, Usual, Practised }.Select(player => player.Median(config, presses, mistakeCost, multiplies)).ToList();
        Assert.InRange(results[0].Seconds, 60, 180);
        Assert.InRange(results[1].Seconds, results[0].Seconds, 270);
        Assert.InRange(results[2].Seconds, results[1].Seconds, 330);
        Assert.True(results[0].Score * 1.3f < results[1].Score && results[1].Score * 1.3f < results[2].Score, string.Join(' ', results));
    }

    private (float Seconds, int Score) Median(CounterConfig config, Func<int, float> presses, Func<int, float> mistakeCost, bool multiplies)
    {
        var random = new RandomSource(7);
        var plays = Enumerable.Range(0, PLAYS).Select(_ => Play(config, presses, mistakeCost, multiplies, random)).ToList();
        return (plays.Select(static play => play.Seconds).Order().ElementAt(PLAYS / 2), plays.Select(static play => play.Score).Order().ElementAt(PLAYS / 2));
    }

    private (float Seconds, int Score) Play(CounterConfig config, Func<int, float> presses, Func<int, float> mistakeCost, bool multiplies, RandomSource random)
    {
        var (seconds, score, strikes, level, served) = (0f, 0, 0, 0, 0);
        while (strikes < CounterGame.STRIKES)
        {
            var patience = config.AllLevels[level].patience;
            var count = presses(level);
            var used = Start * random.Range(0.7f, 1.5f);
            do
                used += Press * count * random.Range(0.75f, 1.35f);
            while (random.Range(0f, 1f) < Mistakes * count && (used += patience * mistakeCost(level)) < patience);
            seconds += Math.Min(used, patience) + 2 * config.Common.CustomerTime + config.Common.Delay;
            if (used >= patience)
            {
                strikes++;
                continue;
            }
            score += CounterGame.Points(1 - used / patience, patience, multiplies ? (int)count - 1 : 1);
            if (++served == config.AllLevels[level].customers && level < config.AllLevels.Count - 1)
                (served, level) = (0, level + 1);
        }
        return (seconds, score);
    }
}

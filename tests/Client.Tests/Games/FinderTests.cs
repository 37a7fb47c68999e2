using System.Numerics;
using System.Reflection;
using System.Xml.Linq;
using Nuvra.Activities.Finder;
using Nuvra.Engine;

namespace Nuvra.Client.Tests;

public class FinderTests
{
    private static readonly string s_packages = typeof(FinderTests).Assembly.GetCustomAttributes<AssemblyMetadataAttribute>().First(static entry => entry.Key == "Packages").Value!;

    [Theory]
    [InlineData(0, 30, 4, 10, 5, 20, 5)]
    [InlineData(1, 35, 5, 11, 4, 20, 6)]
    [InlineData(4, 50, 8, 14, 1, 8, 7)]
    [InlineData(7, 65, 11, 17, -2, 0, 8)]
    public void Each_beach_is_a_little_harder(int level, int items, int wanted, int points, int secondsEach, int bonus, int perLine)
    {
        var tuning = MakeTuning(level);
        Assert.Equal((items, wanted, points, secondsEach, bonus, perLine), (tuning.numItems, tuning.numObjectives, tuning.scorePerItem, tuning.timeBonusPerItem, tuning.timeBonus, tuning.itemsPerLine));
    }

    [Fact]
    public void Fractions_of_a_step_never_add_up()
    {
        var tuning = new FinderTuning(new FinderSettings { scorePerItem = 10, scoreDelta = 0.9f, mistakeAmount = 3, mistakeAmountDelta = -0.5f, chanceOfDouble = 0.1f, doubleDelta = 0.05f });
        for (var i = 0; i < 10; i++)
            tuning.Advance();
        Assert.Equal((10, 3), (tuning.scorePerItem, tuning.mistakeAmount));
        Assert.Equal(0.6f, tuning.chanceOfDouble, 0.001f);
    }

    [Theory]
    [InlineData(125, "02:05")]
    [InlineData(65, "01:05")]
    [InlineData(0, "00:00")]
    [InlineData(-1, "00:00")]
    public void The_clock_shows_minutes_and_seconds(int seconds, string shown) => Assert.Equal(shown, FinderTimer.Describe(seconds));

    /// <summary>As densely as on the beach of that level.</summary>
    [Theory]
    [InlineData(0)]
    [InlineData(3)]
    [InlineData(6)]
    public void Two_thirds_of_each_thing_can_be_seen(int level)
    {
        var random = new RandomSource(level);
        var tuning = MakeTuning(level);
        var size = new Vector2(150);
        var cell = Math.Min(300, 1380f / (tuning.itemsPerLine - 1));
        var layout = new FinderLayout();
        var boxes = new List<Rect>();
        for (var i = 0; i < tuning.numItems; i++)
        {
            var home = new Vector2(i % tuning.itemsPerLine, i / tuning.itemsPerLine) * cell;
            layout.Place(() =>
            {
                var place = home + new Vector2(random.Range(-90f, 90f), random.Range(-90f, 90f));
                return (place, new Rect(place.X, place.Y, size.X, size.Y));
            }, place => boxes.Add(new Rect(place.X, place.Y, size.X, size.Y)));
        }
        Assert.Equal(tuning.numItems, boxes.Count);
        for (var i = 0; i < boxes.Count; i++)
        {
            var covered = boxes.Skip(i + 1).Select(above => boxes[i].Intersect(above)).Sum(static both => both.Width * both.Height) / (size.X * size.Y);
            Assert.True(covered <= FinderLayout.MOST_COVERED + 0.001f, $"{covered:0.00} of thing {i} is hidden");
        }
    }

    /// <summary>Somebody looks at one thing after the other until it is one of the list.</summary>
    [Theory]
    [InlineData("a small child", 1, 2, 55, 90, 20)]
    [InlineData("a usual player", 2.2, 1.1, 85, 150, 100)]
    [InlineData("a practised one", 4, 0.7, 120, 300, 300)]
    public void A_play_lasts_as_long_as_it_should(string who, float looks, float tap, float least, float most, int points)
    {
        var plays = Enumerable.Range(0, 101).Select(seed => Play(new RandomSource(seed), looks, tap)).ToArray();
        var seconds = plays.Select(static play => play.Seconds).Order().ElementAt(50);
        var score = plays.Select(static play => play.Score).Order().ElementAt(50);
        Assert.True(seconds >= least && seconds <= most && score >= points, $"{who}: {seconds:0} s, {score} points");
    }

    private static (float Seconds, int Score) Play(RandomSource random, float looks, float tap)
    {
        var settings = ReadSettings();
        var tuning = new FinderTuning(settings);
        var (clock, seconds, score) = ((float)settings.gameTime, 0f, 0);
        for (; ; clock += tuning.timeBonus, tuning.Advance())
            for (var found = 0; found < tuning.numObjectives; found++)
            {
                var time = tap;
                do
                    time += 1 / looks;
                while (random.Range(0f, 1f) > (tuning.numObjectives - found) / (float)(tuning.numItems - found));
                clock -= time;
                seconds += time;
                if (clock <= 0)
                    return (seconds + clock, score);
                score += tuning.scorePerItem;
            }
    }

    /// <summary>What has no name never lies on the beach, and nobody would miss it.</summary>
    [Fact]
    public void All_things_have_a_name_and_a_picture() => Assert.Equal(
        Directory.GetFiles(Path.Combine(s_packages, "activity-viz-finder/finds.atlas"), "*.svg").Select(static file => Path.GetFileNameWithoutExtension(file)).Order(StringComparer.Ordinal),
        new FinderConfig(ReadConfig()).ItemNames.Keys.Order(StringComparer.Ordinal));

    private static FinderTuning MakeTuning(int level)
    {
        var tuning = new FinderTuning(ReadSettings());
        for (var i = 0; i < level; i++)
            tuning.Advance();
        return tuning;
    }

    private static FinderSettings ReadSettings() => new FinderConfig(ReadConfig()).Settings;

    private static XElement ReadConfig() => XElement.Load(Path.Combine(s_packages, "viz-finder-config/viz-finder-config.xml"));
}

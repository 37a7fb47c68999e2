using System.Xml.Linq;
using Nuvra.Activities.Tapper;

namespace Nuvra.Client.Tests;

public class TapperTests
{
    private const float GRAVITY = -9.81f;

    /// <param name="moves">"i" is a tap on something to eat, "b" one on something that bites, "f" something that fell.</param>
    [Theory]
    [InlineData("iiii", 4, 1, 4, 3)]
    [InlineData("iiiii", 6, 2, 0, 3)]
    [InlineData("iiiiiif", 8, 1, 0, 3)]
    [InlineData("iiiiiibi", 9, 1, 1, 2)]
    [InlineData("iiiiiiiiii", 17, 3, 0, 3)]
    [InlineData("bbb", 0, 1, 0, 0)]
    public void Who_misses_nothing_gets_more_for_each_tap(string moves, float score, int multiplier, int step, int lives)
    {
        var play = new TapperProgression(Settings("<x/>"));
        foreach (var move in moves)
            if (move == 'i')
                play.TapItem(1);
            else if (move == 'b')
                play.TapBomb();
            else
                play.ResetMultiplier();
        Assert.Equal((score, multiplier, step, lives, lives == 0), (play.Score, play.Multiplier, play.MultiplierStep, play.Lives, play.Over));
    }

    [Theory]
    [InlineData(0.5f, 0, 10, "3 6 9")]
    [InlineData(0.5f, 10, 10, "")]
    [InlineData(3, 0, 8, "1 2 3 4 5 6 7 8")]
    public void Something_is_thrown_when_more_than_the_interval_is_over(float frame, int flying, int frames, string expected)
    {
        var play = new TapperProgression(Settings("<x/>"));
        Assert.Equal(expected, string.Join(' ', Enumerable.Range(1, frames).Where(_ => play.Step(frame, flying)).ToArray()));
    }

    [Fact]
    public void Throws_come_faster_until_time_is_up()
    {
        var play = new TapperProgression(Settings("<TapperConfig><GlobalParameters Time='30'/></TapperConfig>"));
        List<string> intervals = [];
        for (; !play.Over; play.Step(5, 0))
            intervals.Add(play.SpawnInterval.ToString("0.0", System.Globalization.CultureInfo.InvariantCulture));
        Assert.Equal(["1.0", "1.0", "0.9", "0.9", "0.8", "0.8"], intervals);
    }

    [Theory]
    [InlineData("0:25 5:10 10:30", 0, 0.9f, 0)]
    [InlineData("0:25 5:10 10:30", 6, 0.71f, 0)]
    [InlineData("0:25 5:10 10:30", 6, 0.72f, 1)]
    [InlineData("5:10 0:0 0:10", 1, 1, 2)]
    [InlineData("0:25 5:10 10:30", 12, 1, 2)]
    [InlineData("5:10", 1, 0.5f, -1)]
    [InlineData("", 1, 0.5f, -1)]
    public void Only_what_may_come_by_now_is_drawn(string entries, float time, float chance, int expected)
    {
        var play = new TapperProgression(Settings("<x/>"));
        play.Step(time, 99);
        var list = entries.Split(' ', StringSplitOptions.RemoveEmptyEntries).Select(static entry => entry.Split(':')).Select(static entry => (float.Parse(entry[0]), float.Parse(entry[1]))).ToArray();
        Assert.Equal(expected, play.Draw(list, chance));
    }

    [Fact]
    public void Settings_of_another_name_are_not_its_own()
    {
        var builtIn = Settings("<Tapper><GlobalParameters Gravity='-1'/></Tapper>");
        Assert.Equal((GRAVITY, 5, 4, "london-fishnchips-bigbomb"), (builtIn.Gravity, builtIn.SpawnPoints.Length, builtIn.Items.Length, builtIn.Sounds[TapperGameData.Sound.BigBomb]));
        Assert.Equal((-50, -100), (builtIn.SpawnPoints[3].HorizontalForce.X, builtIn.SpawnPoints[3].HorizontalForce.Y));
        var own = Settings("<TapperConfig><GlobalParameters Gravity='-1'/></TapperConfig>");
        Assert.Equal((-1, 0, ""), (own.Gravity, own.Items.Length, own.Sounds[TapperGameData.Sound.FinalTap]));
    }

    private static TapperGameData Settings(string xml) => new(XElement.Parse(xml), GRAVITY);
}

using System.Numerics;
using Nuvra.Activities.Breakout;

namespace Nuvra.Client.Tests;

public class BreakoutTests
{
    [Theory]
    [InlineData(0, false, 0)]
    [InlineData(0.49f, false, 0)]
    [InlineData(0.5f, false, 2)]
    [InlineData(0.75f, false, -1)] // nothing there
    [InlineData(0.75f, true, 2)] // the last that there is
    [InlineData(1, true, 2)]
    public void A_draw_falls_into_one_of_the_shares(float draw, bool complete, int expected) =>
        Assert.Equal(expected, BreakoutRules.Pick([0.5f, 0, 0.25f, 0], draw, complete));

    [Theory]
    [InlineData(5, 2, 2, false)]
    [InlineData(5, 5, 10, true)]
    [InlineData(1, 3, 6, true)]
    [InlineData(0, 10, 10, false)]
    public void Each_so_many_rows_one_is_twice_as_hard(int every, int count, int expected, bool isDoubled)
    {
        var level = new BreakoutLevel { IncreaseBrickNumber = 1, LevelToDouble = every };
        Assert.Equal((expected, isDoubled), (BreakoutRules.NumberOf(level, count, out var doubled), doubled));
    }

    [Theory]
    [InlineData(0, 1, 8, true)]
    [InlineData(-1, 0.2f, 8, true)]
    [InlineData(-1, 0.1f, 8, false)]
    [InlineData(1, 0, 8, false)]
    [InlineData(0.1f, -1, 0, false)]
    [InlineData(0, 0, 0, false)] // a tap
    public void Only_a_pull_that_aims_upwards_fires(float x, float y, float horizon, bool fires) =>
        Assert.Equal(fires, BreakoutRules.CanFire(new Vector2(x, y), horizon));
}

using System.Numerics;
using Nuvra.Activities.Bricks;

namespace Nuvra.Client.Tests;

public class BricksTests
{
    [Theory]
    [InlineData(0, 0, 1)]
    [InlineData(0, 0.6f, 1)]
    [InlineData(0, 0.61f, 2)]
    [InlineData(0, 1, 2)] // the last that there is
    [InlineData(2, 0.41f, 2)]
    [InlineData(2, 0.95f, 3)]
    [InlineData(9, 0.05f, 2)] // the first kind is used up, and the second one nearly
    [InlineData(9, 0.2f, 3)]
    [InlineData(20, 0.01f, 3)]
    public void The_town_grows_tougher_with_each_level(int level, float draw, int hits) =>
        Assert.Equal(hits, BricksRules.DrawHits([0.6f, 0.4f, 0, 0, 0], [-0.1f, 0, 0.1f, 0, 0], level, draw));

    [Theory]
    [InlineData(5, 5, true)]
    [InlineData(6, 5, false)]
    [InlineData(10, 5, true)]
    [InlineData(3, 1, true)]
    [InlineData(3, 0, false)]
    public void The_level_rises_with_whole_multiples(int rows, float rowsToDelta, bool rises) => Assert.Equal(rises, BricksRules.Rises(rows, rowsToDelta));

    [Theory]
    [InlineData(3, 4, 0.6f, 0.8f)]
    [InlineData(3, -4, 0.6f, 0.8f)]
    [InlineData(0, 0, 0, 1)] // pressed on the drum itself
    public void A_ball_leaves_upwards(float x, float y, float right, float up) =>
        Assert.Equal(0, Vector2.Distance(new Vector2(right, up), BricksRules.LaunchWay(new Vector2(x, y))), 0.001f);
}

using System.Numerics;
using Nuvra.Client.Activities;
using Pellmarsh;
using Pellmarsh.Types;

namespace Nuvra.Client.Tests;

public class PellmarshTests
{
    [Theory]
    [InlineData(11, 11, "forward")]
    [InlineData(-11, -11, "backward")]
    [InlineData(-40, 12, "left")]
    [InlineData(12, -40, "right")]
    [InlineData(0, 200, null)]
    [InlineData(10, 11, null)]
    public void Swipes_are_diagonal(float x, float y, string? expected) => Assert.Equal(expected, QPXGameController.Classify(new Vector2(x, y), 10));

    [Theory]
    [InlineData(3.5f, 4)]
    [InlineData(2.5f, 2)]
    [InlineData(-1.5f, -2)]
    [InlineData(1.4f, 1)]
    public void Hops_end_in_the_middle_of_a_cell(float from, float expected) => Assert.Equal(new Vector3(expected, 0.2f, expected), QPXPlayer.ToCell(new Vector3(from, 0.2f, from)));

    [Fact]
    public void What_weighs_more_is_drawn_more_often()
    {
        var (often, once, never) = (new Lane { laneChance = 2 }, new Lane(), new Lane { laneChance = 0 });
        Assert.Equal([often, often, once], ArcadeController.Weigh([often, never, once], static lane => lane.laneChance));
    }
}

using Nuvra.Activities.LeafLeap;

namespace Nuvra.Client.Tests;

public class LeafLeapTests
{
    /// <summary>Every device, today's and tomorrow's, lets the same leaves grow from a seed.</summary>
    [Theory]
    [InlineData(0, "RLRLLRRRRRRLLRLRRLRLLRRLLLRRRRLLLLLLRLLRRRLLRRLRLLLLRLRRRRRLRLLLLLLRRRRLLRLLLRLL")]
    [InlineData(1, "LLRLRLRRRLRRRRRRRRRRLRRRLRLRRLRLLLLLRLLRRLLRLLLRRLRRLLRLRRRRRRLRLRLLLRRRLRLLRRRL")]
    [InlineData(20250101, "LLRRRLRRRLLLLRLRRLLRRLLLLRLLLRRLLLLLRRRLRRLLRLRLLRRLLLLRLRRRLRRLRRLLLLLLLLLRRRLR")]
    [InlineData(2147483646, "LLLLLRRRRLRLRRRRLRLLLLRRRRLLLLRRLLRRRRLLLLLRRLLLRRLLLLLRRRLLLLRLLRLRRRLRLLLLLRRL")]
    public void A_seed_grows_the_same_leaves_everywhere(int seed, string sides)
    {
        var random = new LeafLeapRandom(seed);
        Assert.Equal(sides, string.Concat(sides.Select(_ => random.Next() < 0.5 ? 'L' : 'R')));
    }
}

using Nuvra.Activities.Devad2048;
using Nuvra.Engine;

namespace Nuvra.Client.Tests;

public class Devad2048Tests
{
    private static readonly Devad2048Settings s_settings = new() { MinStartingBlocks = 4, MaxStartingBlocks = 6, MinStartingLevel = 1, MaxStartingLevel = 3, MinNewSpawnLevel = 1, MaxNewSpawnLevel = 2 };

    private static Devad2048Rules Lay(string board)
    {
        var rules = new Devad2048Rules();
        var levels = board.Split(' ', StringSplitOptions.RemoveEmptyEntries);
        for (var i = 0; i < levels.Length; i++)
            rules[new(i % Devad2048Rules.SIZE, i / Devad2048Rules.SIZE)] = int.Parse(levels[i], null);
        return rules;
    }

    [Theory]
    [InlineData("1 1 2 0", -1, "2 2 0 0", 1)]
    [InlineData("0 0 2 2", 1, "0 0 0 3", 2)]
    [InlineData("1 1 1 1", 1, "0 0 2 2", 2)]
    [InlineData("2 2 2 2", -1, "3 3 0 0", 4)]
    [InlineData("1 1 1 0", 1, "0 0 1 2", 1)]
    [InlineData("1 0 0 1", -1, "2 0 0 0", 1)]
    [InlineData("13 13 0 0", -1, "13 0 0 0", 12)]
    [InlineData("1 2 1 0", -1, "1 2 1 0", 0)]
    public void A_row_is_pushed_together(string row, int way, string expected, int score)
    {
        var rules = Lay(row);
        rules.Push(way, 0);
        Assert.Equal((expected, score), (string.Join(' ', Enumerable.Range(0, 4).Select(x => rules[new(x, 0)])), rules.Score));

        // Down the first column goes what goes to the right in a row.
        rules = Lay(string.Join(" 0 0 0 ", row.Split(' ')));
        rules.Push(0, way);
        Assert.Equal(expected, string.Join(' ', Enumerable.Range(0, 4).Select(y => rules[new(0, y)])));
    }

    [Fact]
    public void A_full_board_is_lost_by_a_push_that_moves_nothing()
    {
        const string board = "1 2 1 2  1 3 4 3  1 2 1 2  2 3 4 3";
        var rules = Lay(board);
        Assert.Empty(rules.Push(1, 0));
        Assert.True(rules.IsFull);
        Assert.Single(rules.Push(0, 1), static move => move.Merges);
        Assert.False(rules.IsFull);
    }

    [Fact]
    public void The_smallest_start_has_only_the_smallest_ice_creams()
    {
        var random = new RandomSource(1);
        var rules = new Devad2048Rules();
        var counts = new HashSet<int>();
        for (var i = 0; i < 100; i++)
        {
            rules.Deal(s_settings, random);
            var levels = Devad2048Rules.Cells.Select(cell => rules[cell]).Where(static level => level > 0).ToList();
            counts.Add(levels.Count);
            Assert.All(levels, level => Assert.InRange(level, 1, levels.Count == 4 ? 1 : 3));
            Assert.Equal(1, rules[rules.Add(s_settings, random)]);
        }
        Assert.Equal([4, 5, 6], counts.Order());
    }
}

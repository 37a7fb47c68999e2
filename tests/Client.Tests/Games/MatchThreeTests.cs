using Nuvra.Activities.MatchThree;
using Type = Nuvra.Activities.MatchThree.MatchThreeMatch.Type;

namespace Nuvra.Client.Tests;

public class MatchThreeTests
{
    private sealed record Piece(string color) : IMatchThreeUnit;

    private readonly List<string> m_reported = [];

    public MatchThreeTests() => ClientStage.Make().Random.Seed(7);

    /// <summary>Rows from the top, divided by blanks; a point is a cell of which nothing is like its neighbours, an underscore is empty.</summary>
    private MatchThreeRules Lay(string board)
    {
        var rules = new MatchThreeRules(m_reported.Add);
        var rows = board.Split(' ');
        foreach (var cell in MatchThreeRules.Cells)
        {
            var mark = rows.ElementAtOrDefault(cell.y)?.ElementAtOrDefault(cell.x) ?? '.';
            if (mark != '_')
                rules[cell] = new Piece(mark is '.' or '\0' ? $"{100 + cell.y * 8 + cell.x}" : $"{mark}");
        }
        return rules;
    }

    private static string Name(MatchThreeCoordinate cell) => cell == MatchThreeCoordinate.INVALID ? "-" : $"{cell.x},{cell.y}";

    [Theory]
    [InlineData("222", 1, 0, Type.NORMAL, 3, "-")]
    [InlineData("22", 1, 0, Type.NONE, 0, "-")]
    [InlineData("22.22", 1, 0, Type.NONE, 0, "-")]
    [InlineData("22_2", 1, 0, Type.NONE, 0, "-")]
    [InlineData("2222", 2, 0, Type.COMBO_ROW_4, 4, "0,0")]
    [InlineData(". .3 .3 .3 .3", 1, 4, Type.COMBO_COL_4, 4, "1,1")]
    [InlineData("..22222", 3, 0, Type.COMBO_SAME_COLOR, 5, "2,0")]
    [InlineData("55555 ..5 ..5", 2, 0, Type.COMBO_SAME_COLOR, 7, "0,0")]
    [InlineData("444 4 4", 0, 0, Type.COMBO_CROSS, 5, "0,0")]
    [InlineData(".4 444 .4", 1, 1, Type.COMBO_CROSS, 5, "1,1")]
    [InlineData("6666 ...6 ...6 ...6", 3, 0, Type.COMBO_CROSS, 7, "3,0")]
    [InlineData("444 4 4", 2, 0, Type.NORMAL, 3, "-")]
    public void What_lies_in_a_line_is_a_match(string board, int x, int y, Type type, int cells, string combo)
    {
        var match = new MatchThreeMatch();
        var rules = Lay(board);
        Assert.Equal((type != Type.NONE, type, cells, combo), (rules.CheckMatch(x, y, match), match.type, match.units.Count, Name(match.comboCoordinate)));
        Assert.Equal(type != Type.NONE, rules.CheckMatch(x, y));
        Assert.Equal(cells > 3, m_reported.Contains("matchthree-special-match"));
    }

    [Theory]
    [InlineData("666", "NORMAL:3")]
    [InlineData("444 4 4", "COMBO_CROSS:5 NORMAL:3 NORMAL:3")]
    [InlineData(". .4444 ....4 ....4", "COMBO_CROSS:6 NORMAL:3")]
    public void Each_match_of_a_board_is_found_once_but_for_the_arms_of_a_corner(string board, string expected)
    {
        var rules = Lay(board);
        rules.FindAllMatches();
        Assert.Equal(expected, string.Join(' ', rules.Matches.Select(static match => $"{match.type}:{match.units.Count}")));
    }

    [Fact]
    public void Goals_hear_of_each_vegetable_that_matches_by_its_own_name()
    {
        Lay("666").FindAllMatches();
        Assert.Equal(Enumerable.Repeat("matchthree-match-color-RedTomato", 3), m_reported);
    }

    [Theory]
    [InlineData("2222", 0, 0, 4)]
    [InlineData("2 2 2 2", 0, 0, 4)]
    [InlineData("444 4 4", 0, 0, 10)]
    [InlineData("22222 . .2 ......2", 0, 0, 2)]
    [InlineData("2222_", 0, 0, 3)]
    [InlineData("222", 0, 0, 0)]
    public void A_combo_takes_more_along_than_its_own(string board, int x, int y, int expected)
    {
        var rules = Lay(board);
        var match = new MatchThreeMatch();
        rules.CheckMatch(x, y, match);
        rules.Matches.Add(match);
        var swept = new List<MatchThreeCoordinate>();
        rules.SweepCombos(swept);
        Assert.Equal(expected, swept.Count);
        Assert.DoesNotContain(swept, match.units.ContainsKey);
    }

    [Theory]
    [InlineData("22. ..2", 2, 0, 2, 1, true)]
    [InlineData("22. ..2", 0, 0, 1, 0, false)]
    [InlineData("22. ..2", 0, 0, -1, 0, false)]
    public void An_exchange_stands_only_if_it_makes_a_match(string board, int x, int y, int toX, int toY, bool expected)
    {
        var rules = Lay(board);
        var before = rules[new(x, y)];
        Assert.Equal(expected, rules.IsSwapValid(new(x, y), new(toX, toY)));
        Assert.Same(before, rules[new(x, y)]);
    }

    [Fact]
    public void The_only_move_is_always_found_and_none_where_there_is_none()
    {
        for (var i = 0; i < 50; i++)
        {
            Assert.True(Lay(". . . ....22 ......2").FindMatchingMove(out var from, out var to));
            Assert.Equal(["6,3", "6,4"], new[] { Name(from), Name(to) }.Order());
        }
        Assert.False(Lay("").FindMatchingMove(out var none, out _));
        Assert.Equal(MatchThreeCoordinate.INVALID, none);
    }

    [Fact]
    public void Shuffling_keeps_all_units_and_gives_up_where_it_cannot_help()
    {
        var rules = Lay("12345612 23456123 34561234 45612345 56123456 61234561 12345612 22233344");
        var before = MatchThreeRules.Cells.Select(cell => rules[cell]!.color).Order().ToList();
        Assert.True(rules.MakePlayable());
        Assert.True(rules.IsPlayable);
        Assert.Equal(before, MatchThreeRules.Cells.Select(cell => rules[cell]!.color).Order());
        Assert.False(Lay(string.Join(' ', Enumerable.Repeat("22222222", 8))).MakePlayable());
    }

    [Theory]
    [InlineData(90, "1:30")]
    [InlineData(75.4f, "1:15")]
    [InlineData(59.6f, "0:60")]
    [InlineData(9.2f, "0:09")]
    public void The_clock_rounds_its_seconds_only(float seconds, string expected) => Assert.Equal(expected, MatchThreeScreen.FormatTime(seconds));
}

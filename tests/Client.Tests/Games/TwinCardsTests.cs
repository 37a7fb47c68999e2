using Nuvra.Activities.TwinCards;
using Nuvra.Engine;

namespace Nuvra.Client.Tests;

public class TwinCardsTests
{
    private static TwinCardsRules Deal(int things)
    {
        var rules = new TwinCardsRules([.. Enumerable.Range(0, things).Select(static i => $"thing {i}")], new RandomSource(3));
        rules.Deal();
        return rules;
    }

    [Theory]
    [InlineData(11)]
    [InlineData(36)]
    public void Two_cards_always_have_one_thing_in_common(int things)
    {
        var rules = Deal(things);
        for (var card = 0; card < 200; card++)
        {
            Assert.Equal([rules.Match], rules.Left.Intersect(rules.Right));
            Assert.Equal((5, 5), (rules.Left.Distinct().Count(), rules.Right.Distinct().Count()));
            var right = rules.Right;
            rules.Next();
            Assert.Equal(right, rules.Left);
        }
    }

    [Theory]
    [InlineData("+++", 9, 4)]
    [InlineData("++-+", 7, 2)]
    [InlineData("--", 0, 1)]
    public void Each_right_tap_in_a_row_is_worth_one_more(string taps, int score, int multiplier)
    {
        var rules = Deal(36);
        foreach (var tap in taps)
            Assert.Equal(tap == '+', rules.Tap(tap == '+' ? rules.Match : rules.Right.First(thing => thing != rules.Match)));
        Assert.Equal((score, multiplier), (rules.Score, rules.Multiplier));
        rules.Deal();
        Assert.Equal((0, 1), (rules.Score, rules.Multiplier));
    }
}

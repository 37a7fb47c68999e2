using System.Xml.Linq;
using Nuvra.Activities.Whack;
using Nuvra.Engine;

namespace Nuvra.Client.Tests;

public class WhackTests
{
    private static WhackRules Begin(string waves, int lives = 3)
    {
        var rules = new WhackRules(new WhackConfig(XElement.Parse($"""<C><Settings Lives="{lives}"/><Moles><Mole ID="1" Sprite="001"/><Mole ID="2" Sprite="006"/></Moles><Waves>{waves}</Waves></C>""")), new RandomSource(5));
        rules.Begin();
        return rules;
    }

    private static string Wave(int moles, float delay = 1, string weights = "1,0") => $"""<Wave TotalMoles="{moles}" DelayMin="{delay}" DelayMax="{delay}" TypeProbability="{weights}"/>""";

    [Theory]
    [InlineData("+++", 18, 3, 3)]
    [InlineData("++-+", 12, 1, 2)]
    [InlineData("+-+-+-", 9, 0, 0)]
    public void Each_hit_in_a_row_is_worth_one_more(string moves, int score, int multiplier, int lives)
    {
        var rules = Begin(Wave(100));
        foreach (var move in moves)
            if (move == '+')
                rules.Hit(3);
            else
                Assert.Equal(rules.Lives > 1, rules.LoseLife());
        Assert.Equal((score, multiplier, lives), (rules.Score, rules.Multiplier, rules.Lives));
    }

    [Fact]
    public void A_wave_ends_with_its_last_hit_and_the_last_one_goes_on()
    {
        var rules = Begin(Wave(2, 3) + Wave(3, 2) + Wave(2, 1));
        Assert.Equal([0, 1, 1, 1, 2, 2, 2, 2], Enumerable.Range(0, 8).Select(_ =>
        {
            rules.Hit(1);
            return rules.Wave;
        }));
        Assert.Equal(1, rules.Delay);
        rules.Begin();
        Assert.Equal((0, 3f, 0), (rules.Wave, rules.Delay, rules.Score));
    }

    [Fact]
    public void Who_comes_is_drawn_by_weight_and_nobody_from_an_empty_wave()
    {
        var rules = Begin(Wave(400, weights: "3,1"));
        Assert.InRange(Enumerable.Range(0, 1000).Count(_ => rules.Draw()!.ID == 2), 150, 350);
        Assert.Null(Begin(Wave(0)).Draw());
    }

    [Theory]
    [InlineData("")]
    [InlineData("1,0,3")]
    [InlineData("1,much")]
    public void Weights_that_fit_no_kind_are_refused(string weights) => Assert.Throws<FormatException>(() => Begin(Wave(5, weights: weights)));
}

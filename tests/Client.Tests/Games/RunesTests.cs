using System.Reflection;
using System.Xml.Linq;
using Nuvra.Activities.Runes;
using Nuvra.Client.Activities;
using Nuvra.Engine;

namespace Nuvra.Client.Tests;

public class RunesTests
{
    private static readonly RunesType s_fish = new(RunesType.FamilyType.Blue, 1);

    private static readonly RunesConfig s_config = ActivityConfig.Read<RunesConfig>(XDocument.Load(Path.Combine(
        typeof(RunesTests).Assembly.GetCustomAttributes<AssemblyMetadataAttribute>().First(static entry => entry.Key == "Packages").Value!, "activity-runes/RunesConfig.xml")).Root);

    /// <summary>A pair (+), two that differ (-), a second that passes (.), a new level (n) that begins (b).</summary>
    [Theory]
    [InlineData("+", 10, 6)]
    [InlineData("++", 25, 6)]
    [InlineData("+......+", 20, 6)]
    [InlineData("+-+", 18, 6)]
    [InlineData("-", 0, 0)]
    [InlineData("+..nb+", 25, 6)]
    [InlineData("+..n......b", 10, 4)]
    public void Pairs_in_a_row_are_worth_more(string moves, int score, float bonus)
    {
        var rules = new RunesRules(s_config, new RandomSource(1));
        foreach (var move in moves)
            switch (move)
            {
                case 'n':
                    rules.AdvanceLevel();
                    break;
                case 'b':
                    rules.Continue();
                    break;
                case '.':
                    rules.Pass(1);
                    break;
                default:
                    Assert.Equal(move == '+', rules.CheckMatch(s_fish, move == '+' ? s_fish : s_fish with { Difficulty = 2 }));
                    break;
            }
        Assert.Equal((score, bonus), (rules.Score, rules.BonusCountdown));
    }

    [Fact]
    public void Every_level_has_pictures_and_turns_enough_and_the_last_one_comes_again()
    {
        var rules = new RunesRules(s_config, new RandomSource(1));
        for (var level = 1; level <= s_config.Levels.Length + 1; level++)
        {
            var types = rules.ChooseTypes();
            Assert.True(types.Distinct().Count() == rules.Layout.NumberOfPairs && types.Length is >= 2 and <= 10, $"level {level}");
            Assert.True(Math.Min(rules.Layout.RotationsOrderInner.Length, rules.Layout.RotationsOrderOuter.Length) >= Math.Min(rules.Layout.RotationsCountInner, rules.Layout.RotationsCountOuter), $"level {level}");
            foreach (var type in types)
                Assert.True(rules.CheckMatch(type, type));
            Assert.True(rules.IsSolved);
            rules.AdvanceLevel();
        }
        Assert.Same(s_config.Levels[^1], rules.Layout);
    }
}

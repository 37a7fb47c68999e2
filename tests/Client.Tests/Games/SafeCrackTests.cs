using System.Reflection;
using System.Xml.Linq;
using Nuvra.Activities.SafeCrack;
using Nuvra.Client.Activities;
using Nuvra.Engine;

namespace Nuvra.Client.Tests;

public class SafeCrackTests
{
    private static readonly SafeCrackConfig s_config = ActivityConfig.Read<SafeCrackConfig>(XDocument.Load(Path.Combine(
        typeof(SafeCrackTests).Assembly.GetCustomAttributes<AssemblyMetadataAttribute>().First(static entry => entry.Key == "Packages").Value!, "activity-safecrack/SafeCrackConfig.xml")).Root);

    /// <summary>The letters are taps: on the wanted digit (+), or on another one (-).</summary>
    [Theory]
    [InlineData("++", 2, 0)]
    [InlineData("+++", 0, 1)]
    [InlineData("++-", 2, 0)]
    [InlineData("++++++", 0, 2)]
    public void A_code_is_cracked_digit_by_digit(string taps, int found, int level)
    {
        var rules = new SafeCrackRules(s_config, new RandomSource(5), 0);
        rules.GenerateNewCode();
        foreach (var tap in taps)
        {
            var wanted = rules.Code[rules.Found] - '0';
            var answer = rules.Tap(tap == '+' ? wanted : wanted + 1);
            Assert.Equal(tap == '-', answer == SafeCrackRules.Answer.Wrong);
            if (answer == SafeCrackRules.Answer.Cracked)
                rules.GenerateNewCode();
        }
        Assert.Equal((found, level), (rules.Found, rules.Level));
    }

    [Fact]
    public void The_wanted_digit_may_come_but_not_go()
    {
        var rules = new SafeCrackRules(s_config, new RandomSource(5), 0);
        rules.GenerateNewCode();
        var wanted = rules.Code[0] - '0';
        Assert.True(rules.Watch(wanted + 1));
        Assert.True(rules.Watch(wanted));
        Assert.True(rules.Watch(wanted));
        Assert.False(rules.Watch(wanted + 1));
        var code = rules.Code;
        rules.Restart();
        Assert.Equal(code, rules.Code);
        Assert.True(rules.Watch(wanted + 1));
    }

    /// <summary>All of its fields lie at the arrow, so the wanted digit does as well.</summary>
    [Theory]
    [InlineData(1)]
    [InlineData(2)]
    public void A_wheel_may_be_very_small(int digits)
    {
        var level = new SafeCrackLevel { combinationLength = 2, combinationDigits = digits, circleSectors = digits, randomDigits = true, noTwins = true };
        var rules = new SafeCrackRules(new SafeCrackConfig { Levels = [level] }, new RandomSource(1), 0);
        rules.GenerateNewCode();
        Assert.Equal((digits, 2), (rules.Digits.Distinct().Count(), rules.Code.Length));
    }

    [Theory]
    [InlineData(0, 4, 0)]
    [InlineData(359, 4, 0)]
    [InlineData(271, 4, 0)]
    [InlineData(269, 4, 1)]
    [InlineData(1, 4, 3)]
    [InlineData(1, 10, 9)]
    public void The_wheel_brings_its_fields_under_the_arrow(float turnedLeft, int fields, int under) =>
        Assert.Equal(under, SafeCrackRules.FieldUnderArrow(turnedLeft, fields));

    [Fact]
    public void Every_level_can_be_won()
    {
        for (var level = 0; level < s_config.Levels.Length + 12; level++)
        {
            var rules = new SafeCrackRules(s_config, new RandomSource(level), level);
            Assert.True(rules.Look is { combinationDigits: >= 3 and <= 10, randomDigits: true } look && look.circleSectors >= look.combinationDigits, $"level {level + 1}");
            for (var play = 0; play < 50; play++)
            {
                rules.GenerateNewCode();
                Assert.All(rules.Code, digit => Assert.Contains(digit - '0', rules.Digits));
                // Beginners are not quick enough for the same digit twice in a row.
                Assert.False(level < 6 && rules.Code.Zip(rules.Code.Skip(1)).Any(static pair => pair.First == pair.Second), $"level {level + 1}: {rules.Code}");
                // It would be gone within a moment.
                Assert.DoesNotContain(rules.Code[0] - '0', new[] { rules.Digits[0], rules.Digits[^1] });
            }
        }
        // From less than five seconds for a turn to three.
        Assert.Equal((1.25f, 2), (new SafeCrackRules(s_config, new RandomSource(1), 0).Speed, new SafeCrackRules(s_config, new RandomSource(1), 19).Speed));
    }
}

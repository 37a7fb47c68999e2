using System.Xml.Linq;
using Nuvra.Activities.PopStyleMemory;
using Nuvra.Engine;
using Slot = Nuvra.Client.Data.WearableTypeDataModel.Slot;

namespace Nuvra.Client.Tests;

public class MemoryGameTests
{
    /// <summary>As it is played: few flashes, and five strikes.</summary>
    private const string PLAYED = """
        <c><Parameters InitialAvatarMemorizationSeconds="6"><InitialSecondsToAnswer>12</InitialSecondsToAnswer><SecondsToReduceEachRound>1</SecondsToReduceEachRound>
        <MinimumSecondsToAnswer>6</MinimumSecondsToAnswer><WrongAnswerLimit>5</WrongAnswerLimit></Parameters></c>
        """;

    [Theory]
    [InlineData("Hat:crown Hair:default TopBody:tee LowerBody:kilt Shoes:flippers", "++++")]
    [InlineData("Hair:mane TopBody:tee LowerBody:kilt Shoes:flippers", "-+++")]
    [InlineData("Hat:crown Hair:mane TopBody:tee LowerBody:kilt Shoes:flippers", "-+++")]
    [InlineData("Hat:bowler Hair:default TopBody:default LowerBody:default Shoes:default", "----")]
    [InlineData("Hat:crown Hair:default TopBody:tee.print_stars LowerBody:kilt Shoes:flippers", "+-++")]
    public void A_garment_is_right_if_both_wear_the_same(string worn, string expected)
    {
        var results = MemoryGameRules.Compare(Wearing("Hat:crown Hair:default TopBody:tee LowerBody:kilt Shoes:flippers"), Wearing(worn));
        Assert.Equal(expected, string.Concat(results.Select(static result => result ? '+' : '-')));

        static Func<Slot, string> Wearing(string list)
        {
            var items = list.Split(' ').Select(static item => item.Split(':')).ToDictionary(static item => Enum.Parse<Slot>(item[0]), static item => item[1]);
            return slot => items.GetValueOrDefault(slot, "");
        }
    }

    [Theory]
    [InlineData("+++-", 5, 3, 1)]
    [InlineData("++++", 3, 12, 0)]
    [InlineData("---- ----", 1, 0, 3)]
    [InlineData("--++ ++++", 2, 10, 2)]
    public void Only_a_perfect_outfit_is_worth_more(string rounds, int multiplier, int points, int strikes)
    {
        var rules = new MemoryGameRules(new MemoryGameConfig(new XElement("c")));
        Assert.Equal(points, rounds.Split(' ').Sum(round => rules.Judge([.. round.Select(static result => result == '+')], multiplier)));
        Assert.Equal((strikes, strikes == 3), (rules.strikes, rules.lost));
    }

    [Theory]
    [InlineData("<c/>", "2:10:9 3:10:9 4:8:8 5:8:8 6:6:7 6:6:7 6:5:6 6:5:6")]
    [InlineData("<c><Parameters MinimumSecondsToMemorize='8'><RoundsIntervalToReduceSeconds>1</RoundsIntervalToReduceSeconds><InitialNumberOfItems>5</InitialNumberOfItems></Parameters></c>", "5:10:9 6:8:9 6:6:8 6:5:8 6:5:8")]
    public void Rounds_get_harder(string config, string expected)
    {
        var rules = new MemoryGameRules(new MemoryGameConfig(XElement.Parse(config)));
        Assert.All(expected.Split(' '), round =>
        {
            Assert.Equal(round, $"{rules.numberOfItemsPerCategory}:{rules.countDownLength}:{rules.memorizingTime}");
            rules.Progress();
        });
    }

    [Fact]
    public void Lists_are_cut_at_commas()
    {
        var config = new MemoryGameConfig(XElement.Parse("<c><Sounds ItemTap='hop'/><ItemsHead>\n a, b,,c,</ItemsHead></c>"));
        Assert.Equal(["a", "b", "c"], config.itemsHead);
        Assert.Empty(config.itemsShoes);
        Assert.Equal(("hop", "memorygame-Full correct answer "), (config.SoundIds[MemoryGameConfig.Sounds.ItemTap], config.SoundIds[MemoryGameConfig.Sounds.PerfectAnswer]));
    }

    /// <param name="remembered">Share of the garments that somebody remembers while there are two of each.</param>
    /// <param name="pace">Seconds for each.</param>
    [Theory]
    [InlineData(0.45f, 2.6f, 60, 120)]
    [InlineData(0.75f, 2.2f, 90, 180)]
    [InlineData(0.96f, 1.1f, 150, 330)]
    public void Whoever_is_better_plays_longer(float remembered, float pace, int atLeast, int atMost)
    {
        var random = new RandomSource(1);
        var lengths = Enumerable.Range(0, 300).Select(_ =>
        {
            var rules = new MemoryGameRules(new MemoryGameConfig(XElement.Parse(PLAYED)));
            var seconds = 0f;
            for (; !rules.lost; rules.Progress())
            {
                var more = rules.numberOfItemsPerCategory - 2;
                var chance = remembered - 0.04f * more;
                rules.Judge([.. Enumerable.Range(0, 4).Select(_ => random.Range(0f, 1f) < chance + (1 - chance) / (more + 2))], 1);
                // Curtains and lights take 11 seconds.
                seconds += 11 + rules.memorizingTime + Math.Min(rules.countDownLength, 4 * pace);
            }
            return seconds;
        }).Order().ToArray();
        Assert.InRange(lengths[150], atLeast, atMost);
    }
}

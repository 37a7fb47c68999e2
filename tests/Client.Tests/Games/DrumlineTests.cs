using Nuvra.Activities.Drumline;
using Nuvra.Engine;

namespace Nuvra.Client.Tests;

public class DrumlineTests
{
    /// <summary>"1+" is the first player's right colour, "2-" the second one's wrong one.</summary>
    [Theory]
    [InlineData("", DrumlineSequence.Verdict.Open)]
    [InlineData("1+", DrumlineSequence.Verdict.Open)]
    [InlineData("2+", DrumlineSequence.Verdict.Open)]
    [InlineData("2+ 1+", DrumlineSequence.Verdict.Right)]
    [InlineData("1-", DrumlineSequence.Verdict.Wrong)]
    [InlineData("1+ 2-", DrumlineSequence.Verdict.Wrong)]
    [InlineData("1+ 1- 2+", DrumlineSequence.Verdict.Right)]
    [InlineData("3-", DrumlineSequence.Verdict.Open)]
    public void A_step_takes_both_players_and_a_mistake_only_one(string strikes, DrumlineSequence.Verdict expected)
    {
        var sequence = new DrumlineSequence(2);
        sequence.CreateSequence(3, new RandomSource(1));
        sequence.Rewind();
        sequence.ClearInput();
        foreach (var strike in strikes.Split(' ', StringSplitOptions.RemoveEmptyEntries))
            sequence.TryStrike(strike[0] - '1', strike[1] == '+' ? sequence.Expected : (sequence.Expected + 1) % DrumlineSequence.NUM_COLORS);
        Assert.Equal(expected, sequence.Judge());
    }

    [Fact]
    public void A_longer_sequence_begins_like_the_one_before()
    {
        var (sequence, random) = (new DrumlineSequence(2), new RandomSource(3));
        sequence.CreateSequence(2, random);
        var before = (sequence[0], sequence[1]);
        sequence.AppendSequence(1, random);
        Assert.Equal((3, before), (sequence.Count, (sequence[0], sequence[1])));
        Assert.All(Enumerable.Range(0, 3), index => Assert.InRange(sequence[index], 0, DrumlineSequence.NUM_COLORS - 1));
    }
}

using QVZ.Types;

namespace Nuvra.Client.Tests;

public class SpaceAceTests
{
    [Fact]
    public void Groups_in_sequence_wait_for_those_before_them()
    {
        var wave = Make(inSequence: true, 2, 2, 2);
        wave.Begin(new EndlessMode());
        Assert.Equal([0, 2, 4], wave.spawns.Select(static spawn => spawn.spawnDelay));
        Assert.Equal(6, wave.spawnTimeTemp);
        Assert.Equal([(0, 1f), (0, 2), (1, 3), (1, 4), (2, 5), (2, 6)], Play(wave, 8));
    }

    [Fact]
    public void Other_groups_share_the_time_of_their_wave()
    {
        var wave = Make(inSequence: false, 1, 4, 0);
        wave.Begin(new EndlessMode());
        Assert.Equal([(1, 2f), (1, 4), (1, 6), (0, 8), (1, 8)], Play(wave, 20));
    }

    [Theory]
    [InlineData(0, 2)]
    [InlineData(1, 5)]
    [InlineData(2, 11)]
    public void Each_repetition_adds_more_than_the_one_before(int repetitions, int expected)
    {
        var original = Make(inSequence: false, 2);
        var wave = original.Copy();
        for (var repetition = 0; repetition <= repetitions; repetition++)
            wave.Begin(new EndlessMode { repeatCount = repetition, spawnIncrease = 3 });
        Assert.Equal((expected, 2), (wave.spawns[0].count, original.spawns[0].count));
    }

    private static Wave Make(bool inSequence, params int[] counts) =>
        new() { spawnTime = 8, spawnInSequence = inSequence, spawns = [.. counts.Select(static count => new Spawn { count = count, spawnRate = 1 })] };

    /// <summary>Which group sends one, and when, in steps of half a second.</summary>
    private static List<(int Group, float Time)> Play(Wave wave, float seconds)
    {
        var sent = new List<(int, float)>();
        for (var time = 0.5f; time <= seconds; time += 0.5f)
            for (var group = 0; group < wave.spawns.Count; group++)
                if (wave.spawns[group].Step(0.5f))
                    sent.Add((group, time));
        return sent;
    }
}

namespace Nuvra.Server.Tests;

public sealed class TurnsTests
{
    [Fact]
    public void WhoWantsMuchKeepsNobodyWaiting()
    {
        var turns = new Turns();
        var done = new List<string>();
        foreach (var turn in new[] { "greedy 1", "greedy 2", "greedy 3", "school 1", "school 2" })
            turns.Add(() => done.Add(turn), patient: turn.Split(' ')[0]);
        turns.Add(() => done.Add("prompt"));
        turns.End();
        turns.Work(static fault => throw fault);
        Assert.Equal(["prompt", "greedy 1", "school 1", "greedy 2", "school 2", "greedy 3"], done);
    }
}

namespace Nuvra.Server.Tests;

public sealed class WorkQueueTests
{
    [Fact]
    public void WhoWantsMuchKeepsNobodyWaiting()
    {
        var queue = new WorkQueue();
        var done = new List<string>();
        foreach (var work in new[] { "greedy 1", "greedy 2", "greedy 3", "school 1", "school 2" })
            queue.Add(() => done.Add(work), lowPriorityOwner: work.Split(' ')[0]);
        queue.Add(() => done.Add("prompt"));
        queue.Complete();
        queue.Run(static fault => throw fault);
        Assert.Equal(["prompt", "greedy 1", "school 1", "greedy 2", "school 2", "greedy 3"], done);
    }
}

namespace Nuvra.Engine.Tests;

internal static class Allocations
{
    /// <summary>
    /// Bytes that an action allocates. When other tests make the runtime collect meanwhile, it counts a part of its own
    /// reserve as well; so the least of several runs is the true number.
    /// </summary>
    public static long In(Action action)
    {
        var least = long.MaxValue;
        for (var i = 0; i < 10 && least > 0; i++)
        {
            var before = GC.GetAllocatedBytesForCurrentThread();
            action();
            least = Math.Min(least, GC.GetAllocatedBytesForCurrentThread() - before);
        }
        return least;
    }
}

namespace Nuvra.Engine;

/// <summary>Timers of a clock; a test gives one that it moves itself.</summary>
public sealed class ThreadTimers(TimeProvider clock) : ITimers
{
    public IDisposable Start(TimeSpan interval, bool repeat, Action tick) =>
        clock.CreateTimer(_ => tick(), null, interval, repeat ? interval : Timeout.InfiniteTimeSpan);
}

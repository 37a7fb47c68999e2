namespace Nuvra.Server;

/// <summary>What strangers can cause as often as they like: a line a minute, or the log would fill the disk. For any thread.</summary>
internal sealed class ThrottledWarning(Action<string> log)
{
    private static readonly TimeSpan s_pause = TimeSpan.FromMinutes(1);

    private readonly Lock m_lock = new();
    private long? m_last;

    public void Log(string line)
    {
        lock (m_lock)
        {
            if (m_last is { } last && TimeProvider.System.GetElapsedTime(last) < s_pause)
                return;
            m_last = TimeProvider.System.GetTimestamp();
        }
        log(line);
    }
}

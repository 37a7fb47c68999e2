namespace Nuvra.Server;

/// <summary>
/// Monotonic, for what lasts so long, not until then: it goes on with another clock, but stands still while somebody sets
/// that one back, and while the whole machine sleeps: its players have missed nothing. A new day they begin anew.
/// </summary>
internal sealed class SteadyClock(TimeProvider clock) : TimeProvider
{
    /// <summary>Awake, the world looks at its clock many times a second.</summary>
    private static readonly TimeSpan s_longestPause = TimeSpan.FromMinutes(2);

    private DateTimeOffset m_seen = clock.GetUtcNow();
    private DateTimeOffset m_now = clock.GetUtcNow();

    public override DateTimeOffset GetUtcNow()
    {
        var (last, seen) = (m_seen, clock.GetUtcNow());
        m_seen = seen;
        if (seen > last && (seen - last <= s_longestPause || seen.Date != last.Date))
            m_now += seen - last;
        return m_now;
    }
}

namespace Nuvra.Server;

/// <summary>
/// How much of something a client may do: a lot at once, and then as much as comes back with time. The framework's own
/// knows only the real time, which tests cannot set.
/// </summary>
internal sealed class TokenBucket(double most, double perSecond)
{
    /// <summary>How much is used up.</summary>
    private double m_used;
    private DateTimeOffset m_last;

    /// <summary>False if there is not so much left.</summary>
    public bool Take(DateTimeOffset now, double amount = 1)
    {
        m_used = UsedAt(now);
        m_last = now;
        if (m_used + amount > most)
            return false;
        m_used += amount;
        return true;
    }

    /// <summary>Takes the last time as if it had not been.</summary>
    public void GiveBack() => m_used--;

    /// <summary>It is as good as a new one.</summary>
    public bool IsFull(DateTimeOffset now) => UsedAt(now) == 0;

    private double UsedAt(DateTimeOffset now) => Math.Max(0, m_used - (now - m_last).TotalSeconds * perSecond);
}

namespace Nuvra.Server;

/// <summary>What all clients of one address may do together.</summary>
/// <param name="most">So much may be taken at once.</param>
/// <param name="perOne">How long it takes until one of it has come back.</param>
/// <param name="clock">Of the world.</param>
internal sealed class RateLimit(double most, TimeSpan perOne, TimeProvider clock)
{
    private const int Few = 1000;

    private readonly Dictionary<ClientAddress, TokenBucket> m_buckets = [];
    private int m_many = Few;

    /// <summary>False if there is not so much left.</summary>
    public bool Take(ClientAddress address, double amount = 1)
    {
        var now = clock.GetUtcNow();
        if (!m_buckets.TryGetValue(address, out var bucket))
        {
            ForgetFull(now);
            m_buckets[address] = bucket = new TokenBucket(most, 1 / perOne.TotalSeconds);
        }
        return bucket.Take(now, amount);
    }

    public void GiveBack(ClientAddress address) => m_buckets.GetValueOrDefault(address)?.GiveBack();

    /// <summary>
    /// Only a full bucket is forgotten, so nobody wipes a count by filling the list. It stays short all the same: an
    /// address is in it only until then.
    /// </summary>
    private void ForgetFull(DateTimeOffset now)
    {
        if (m_buckets.Count < m_many)
            return;
        foreach (var (address, bucket) in m_buckets)
            if (bucket.IsFull(now))
                m_buckets.Remove(address);
        m_many = Math.Max(Few, m_buckets.Count * 2);
    }
}

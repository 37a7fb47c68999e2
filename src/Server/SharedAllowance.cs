namespace Nuvra.Server;

/// <summary>The rate limit of an address: an allowance for each place that clients come from, shared by all who are there.</summary>
/// <param name="most">So much may be taken at once.</param>
/// <param name="perOne">How long it takes until one of it has come back.</param>
/// <param name="clock">Of the world.</param>
internal sealed class SharedAllowance(double most, TimeSpan perOne, TimeProvider clock)
{
    private const int Few = 1000;

    private readonly Dictionary<Origin, Allowance> m_allowances = [];
    private int m_many = Few;

    /// <summary>False if there is not so much left.</summary>
    public bool Take(Origin origin, double amount = 1)
    {
        var now = clock.GetUtcNow();
        if (!m_allowances.TryGetValue(origin, out var allowance))
        {
            ForgetWhole(now);
            m_allowances[origin] = allowance = new Allowance(most, 1 / perOne.TotalSeconds);
        }
        return allowance.Take(now, amount);
    }

    public void GiveBack(Origin origin) => m_allowances.GetValueOrDefault(origin)?.GiveBack();

    /// <summary>
    /// Only what has come back is forgotten, so nobody wipes a count by filling the list. It stays short all the same: an
    /// address is in it only until then.
    /// </summary>
    private void ForgetWhole(DateTimeOffset now)
    {
        if (m_allowances.Count < m_many)
            return;
        foreach (var (origin, allowance) in m_allowances)
            if (allowance.IsWhole(now))
                m_allowances.Remove(origin);
        m_many = Math.Max(Few, m_allowances.Count * 2);
    }
}

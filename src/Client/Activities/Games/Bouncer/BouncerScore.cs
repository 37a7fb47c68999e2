namespace Nuvra.Activities.Bouncer;

/// <summary>Counts a round and remembers the best one. Until its first kick the ball may lie on the sand.</summary>
public sealed class BouncerScore
{
    /// <summary>Smaller ones are no record yet, only a beginning.</summary>
    private const int LEAST_RECORD = 5;

    /// <summary>From here on one holds one's breath.</summary>
    private const int NEAR = 3;

    private int m_record;

    public int Bounces { get; private set; }

    /// <summary>Of all rounds of the session, this one included.</summary>
    public int Best { get; private set; }
    public bool IsFirstKick { get; private set; } = true;

    /// <summary>Bounces since the last power-up was offered.</summary>
    public int SincePowerup { get; private set; }

    public bool IsNearRecord => m_record >= LEAST_RECORD && Bounces <= m_record && Bounces >= m_record - NEAR;

    public void BeginSession()
    {
        Best = 0;
        BeginRound();
    }

    public void BeginRound()
    {
        m_record = Best;
        (Bounces, IsFirstKick, SincePowerup) = (0, true, 0);
    }

    /// <returns>Whether this is the bounce that beats all earlier rounds.</returns>
    public bool Add(int points)
    {
        var wasRecord = Bounces > m_record;
        Bounces += points;
        SincePowerup++;
        Best = Math.Max(Best, Bounces);
        return m_record >= LEAST_RECORD && !wasRecord && Bounces > m_record;
    }

    /// <summary>True for the first one of a round.</summary>
    public bool Kick()
    {
        var isFirst = IsFirstKick;
        IsFirstKick = false;
        return isFirst;
    }

    public void OfferPowerup() => SincePowerup = 0;
}

namespace Nuvra.Activities.Turret;

/// <summary>Something that a wave sends so often, and that comes more or less soon.</summary>
public interface IDrawn
{
    float Weight { get; }
    int Target { get; }
}

/// <summary>What a wave has sent, and what comes next. Entries that are quite the same count together.</summary>
public sealed class TurretDraws<T> where T : class, IDrawn
{
    private readonly Dictionary<T, int> m_sent = [];
    private T[] m_entries = [];

    /// <summary>Each entry has come as often as it should, and at least once.</summary>
    public bool IsComplete
    {
        get
        {
            foreach (var entry in m_entries)
                if (!m_sent.TryGetValue(entry, out var sent) || sent < entry.Target)
                    return false;
            return true;
        }
    }

    public void Begin(T[] entries)
    {
        m_entries = entries;
        m_sent.Clear();
    }

    /// <summary>Draws an entry by its weight and counts it.</summary>
    /// <returns>Nothing, if it has come often enough: try again.</returns>
    public T? Take(RandomSource random)
    {
        var sum = 0f;
        foreach (var entry in m_entries)
            sum += entry.Weight;
        var draw = random.Range(0, sum);
        foreach (var entry in m_entries)
            if ((draw -= entry.Weight) < 0)
            {
                if (m_sent.TryGetValue(entry, out var sent) && sent >= entry.Target)
                    return null;
                m_sent[entry] = sent + 1;
                return entry;
            }
        return null;
    }
}

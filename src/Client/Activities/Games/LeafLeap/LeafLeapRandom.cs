namespace Nuvra.Activities.LeafLeap;

/// <summary>Draws the same numbers from the same seed on every device.</summary>
public sealed class LeafLeapRandom
{
    private const int MBIG = int.MaxValue;
    private const int MSEED = 161803398;

    /// <summary>The first one is not used.</summary>
    private readonly int[] m_numbers = new int[56];
    private int m_first;
    private int m_second = 31;

    public LeafLeapRandom(int seed)
    {
        unchecked
        {
            var next = MSEED - (seed < 0 ? -seed : seed);
            m_numbers[55] = next;
            var after = 1;
            for (var i = 1; i < 55; i++)
            {
                var place = 21 * i % 55;
                m_numbers[place] = after;
                after = Wrap(next - after);
                next = m_numbers[place];
            }
            for (var round = 0; round < 4; round++)
                for (var i = 1; i < 56; i++)
                    m_numbers[i] = Wrap(m_numbers[i] - m_numbers[1 + (i + 30) % 55]);
        }
    }

    /// <summary>0 to 1.</summary>
    public double Next()
    {
        m_first = m_first == 55 ? 1 : m_first + 1;
        m_second = m_second == 55 ? 1 : m_second + 1;
        return (m_numbers[m_first] = Wrap(unchecked(m_numbers[m_first] - m_numbers[m_second]))) * (1.0 / MBIG);
    }

    private static int Wrap(int number) => number < 0 ? unchecked(number + MBIG) : number;
}

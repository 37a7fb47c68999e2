namespace Nuvra.Packer;

/// <summary>
/// The echoes of a room: eight ways for the sound to run round, each as long as no other, that pass it on to one another
/// and lose a little brightness each time.
/// </summary>
internal sealed class Room
{
    private const int Ways = 8;

    private static readonly double[] s_milliseconds = [23.1, 28.7, 33.9, 38.3, 43.7, 49.1, 54.7, 61.3];

    /// <summary>Short ways that spread each sound before it runs round: one knock must not be heard as several.</summary>
    private static readonly double[] s_spreads = [3.1, 5.3, 8.9, 13.7];

    private readonly Spread[] m_left = new Spread[s_spreads.Length];
    private readonly Spread[] m_right = new Spread[s_spreads.Length];
    private readonly float m_bassShare;
    private float m_bassLeft;
    private float m_bassRight;
    private readonly float[][] m_lines = new float[Ways][];
    private readonly float[] m_keep = new float[Ways];
    private readonly float[] m_dull = new float[Ways];
    private readonly int[] m_places = new int[Ways];

    /// <param name="seconds">Until nothing is heard any more.</param>
    public Room(float seconds, int rate)
    {
        m_bassShare = (float)(1 - Math.Exp(-Math.Tau * 220 / rate));
        for (var i = 0; i < s_spreads.Length; i++)
        {
            m_left[i] = new Spread((int)(s_spreads[i] / 1000 * rate));
            m_right[i] = new Spread((int)(s_spreads[i] * 1.07 / 1000 * rate));
        }
        for (var i = 0; i < Ways; i++)
        {
            m_lines[i] = new float[(int)(s_milliseconds[i] / 1000 * rate)];
            m_keep[i] = (float)Math.Pow(0.001, s_milliseconds[i] / 1000 / seconds);
        }
    }

    public (float Left, float Right) Next(float left, float right)
    {
        // Deep tones in a room only make mud.
        m_bassLeft += (left - m_bassLeft) * m_bassShare;
        m_bassRight += (right - m_bassRight) * m_bassShare;
        left -= m_bassLeft;
        right -= m_bassRight;
        for (var i = 0; i < s_spreads.Length; i++)
        {
            left = m_left[i].Next(left);
            right = m_right[i].Next(right);
        }
        var sum = 0f;
        for (var i = 0; i < Ways; i++)
        {
            m_dull[i] += (m_lines[i][m_places[i]] * m_keep[i] - m_dull[i]) * 0.6f;
            sum += m_dull[i];
        }
        float outLeft = 0, outRight = 0;
        for (var i = 0; i < Ways; i++)
        {
            // Each way hands a share to all others, so that echoes soon come so close that none is heard alone.
            m_lines[i][m_places[i]] = (i % 2 == 0 ? left : right) + m_dull[i] - sum * (2f / Ways);
            m_places[i] = (m_places[i] + 1) % m_lines[i].Length;
            var turned = i / 2 % 2 == 0 ? m_dull[i] : -m_dull[i];
            if (i % 2 == 0)
                outLeft += turned;
            else
                outRight += turned;
        }
        return (outLeft, outRight);
    }

    private struct Spread(int length)
    {
        private const float Turn = 0.6f;

        private readonly float[] m_line = new float[length];
        private int m_place;

        public float Next(float value)
        {
            var late = m_line[m_place];
            var kept = value + Turn * late;
            m_line[m_place] = kept;
            m_place = m_place + 1 == m_line.Length ? 0 : m_place + 1;
            return late - Turn * kept;
        }
    }
}

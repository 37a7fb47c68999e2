namespace Nuvra.Packer;

/// <summary>
/// The echoes of a room: eight ways for the sound to run round, each as long as no other, that pass it on to one another
/// and lose a little brightness each time.
/// </summary>
internal sealed class Room
{
    private const int Ways = 8;

    private static readonly double[] s_milliseconds = [23.1, 28.7, 33.9, 38.3, 43.7, 49.1, 54.7, 61.3];

    private readonly float[][] m_lines = new float[Ways][];
    private readonly float[] m_keep = new float[Ways];
    private readonly float[] m_dull = new float[Ways];
    private readonly int[] m_places = new int[Ways];

    /// <param name="seconds">Until nothing is heard any more.</param>
    public Room(float seconds, int rate)
    {
        for (var i = 0; i < Ways; i++)
        {
            m_lines[i] = new float[(int)(s_milliseconds[i] / 1000 * rate)];
            m_keep[i] = (float)Math.Pow(0.001, s_milliseconds[i] / 1000 / seconds);
        }
    }

    public (float Left, float Right) Next(float left, float right)
    {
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
}

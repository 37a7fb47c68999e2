using System.Numerics;
using System.Runtime.Intrinsics;

namespace Nuvra.Packer;

/// <summary>
/// The echoes of a room: eight ways for the sound to run round, each as long as no other, that pass it on to one another
/// and lose a little brightness each time. In a vector each way has its own place.
/// </summary>
internal sealed class Room
{
    private const int Ways = 8;

    /// <summary>So many samples go through it at once: fewer than the shortest spread holds, so that none meets its own echo there.</summary>
    public const int Block = 64;

    /// <summary>Samples that are kept: more than the longest way takes.</summary>
    private const int Kept = 2048;

    private static readonly double[] s_milliseconds = [23.1, 28.7, 33.9, 38.3, 43.7, 49.1, 54.7, 61.3];

    /// <summary>What is heard of each way on each side; some are turned round, so that echoes don't add up.</summary>
    private static readonly Vector256<float> s_left = Vector256.Create(1f, 0, -1, 0, 1, 0, -1, 0);
    private static readonly Vector256<float> s_right = Vector256.Create(0f, 1, 0, -1, 0, 1, 0, -1);

    /// <summary>Short ways that spread each sound before it runs round: one knock must not be heard as several.</summary>
    private static readonly double[] s_spreads = [3.1, 5.3, 8.9, 13.7];

    private readonly Spread[] m_left = new Spread[s_spreads.Length];
    private readonly Spread[] m_right = new Spread[s_spreads.Length];
    private readonly float m_bassShare;
    private float m_bassLeft;
    private float m_bassRight;
    private readonly Vector256<float> m_keep;
    private readonly int[] m_lengths = new int[Ways];
    private readonly float[] m_sent = new float[Kept * Ways];
    private Vector256<float> m_dull;
    private int m_time;
    private readonly float[] m_spreadLeft = new float[Block];
    private readonly float[] m_spreadRight = new float[Block];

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
            m_lengths[i] = (int)(s_milliseconds[i] / 1000 * rate);
            m_keep = m_keep.WithElement(i, (float)Math.Pow(0.001, s_milliseconds[i] / 1000 / seconds));
        }
    }

    /// <summary>Lets up to <see cref="Block"/> samples sound in it; adds what is heard of them to the same place.</summary>
    /// <param name="share">How much of it is heard.</param>
    public void Add(Span<float> left, Span<float> right, float share)
    {
        var spreadLeft = m_spreadLeft.AsSpan(0, left.Length);
        var spreadRight = m_spreadRight.AsSpan(0, right.Length);
        // Deep tones in a room only make mud.
        for (var i = 0; i < left.Length; i++)
        {
            m_bassLeft += (left[i] - m_bassLeft) * m_bassShare;
            m_bassRight += (right[i] - m_bassRight) * m_bassShare;
            spreadLeft[i] = left[i] - m_bassLeft;
            spreadRight[i] = right[i] - m_bassRight;
        }
        for (var i = 0; i < s_spreads.Length; i++)
        {
            m_left[i].Pass(spreadLeft);
            m_right[i].Pass(spreadRight);
        }
        for (var i = 0; i < left.Length; i++)
        {
            var (heardLeft, heardRight) = Next(spreadLeft[i], spreadRight[i]);
            left[i] += share * heardLeft;
            right[i] += share * heardRight;
        }
    }

    private (float Left, float Right) Next(float left, float right)
    {
        var come = Vector256.Create(Come(0), Come(1), Come(2), Come(3), Come(4), Come(5), Come(6), Come(7));
        m_dull += (come * m_keep - m_dull) * 0.6f;
        // Each way hands a share to all others, so that echoes soon come so close that none is heard alone.
        var shared = Vector256.Create(Vector256.Sum(m_dull) * (2f / Ways));
        var sent = Vector256.Create(left, right, left, right, left, right, left, right) + m_dull - shared;
        sent.CopyTo(m_sent, m_time * Ways);
        m_time = (m_time + 1) % Kept;
        return (Vector256.Dot(m_dull, s_left), Vector256.Dot(m_dull, s_right));
    }

    /// <summary>What has run through a way.</summary>
    private float Come(int way) => m_sent[(m_time + Kept - m_lengths[way]) % Kept * Ways + way];

    private struct Spread(int length)
    {
        private const float Turn = 0.6f;

        private readonly float[] m_line = new float[length];
        private int m_place;

        public void Pass(Span<float> values)
        {
            while (values.Length > 0)
            {
                var line = m_line.AsSpan(m_place, Math.Min(values.Length, m_line.Length - m_place));
                var i = 0;
                for (; i <= line.Length - Vector<float>.Count; i += Vector<float>.Count)
                {
                    var late = new Vector<float>(line[i..]);
                    var kept = new Vector<float>(values[i..]) + Turn * late;
                    kept.CopyTo(line[i..]);
                    (late - Turn * kept).CopyTo(values[i..]);
                }
                for (; i < line.Length; i++)
                {
                    var late = line[i];
                    line[i] = values[i] + Turn * late;
                    values[i] = late - Turn * line[i];
                }
                m_place = (m_place + line.Length) % m_line.Length;
                values = values[line.Length..];
            }
        }
    }
}

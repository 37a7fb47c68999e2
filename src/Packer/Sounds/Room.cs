using System.Numerics;
using System.Runtime.Intrinsics;

namespace Nuvra.Packer;

/// <summary>
/// The reverb of a room, by a feedback delay network: eight ways for the sound to run round, each as long as no other, that
/// pass it on to one another and lose a little brightness each time. In a vector each way has its own place.
/// </summary>
internal sealed class Room
{
    private const int Ways = 8;

    /// <summary>So many samples go through it at once: fewer than the shortest spread holds, so that none meets its own echo there.</summary>
    public const int Block = 64;

    /// <summary>Samples that are kept: more than the longest way takes.</summary>
    private const int Kept = 2048;
    private const int Last = Kept * Ways - 1;

    private static readonly double[] s_milliseconds = [23.1, 28.7, 33.9, 38.3, 43.7, 49.1, 54.7, 61.3];

    /// <summary>Short ways that spread each sound before it runs round: one knock must not be heard as several.</summary>
    private static readonly double[] s_spreads = [3.1, 5.3, 8.9, 13.7];

    private readonly Spread[] m_left = new Spread[s_spreads.Length];
    private readonly Spread[] m_right = new Spread[s_spreads.Length];
    private readonly float m_bassShare;
    private float m_bassLeft;
    private float m_bassRight;
    private readonly Vector256<float> m_keep;
    private readonly int[] m_delays = new int[Ways];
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
            m_delays[i] = (int)(s_milliseconds[i] / 1000 * rate) * Ways - i;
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
        var (bassLeft, bassRight, bassShare) = (m_bassLeft, m_bassRight, m_bassShare);
        for (var i = 0; i < left.Length; i++)
        {
            bassLeft += (left[i] - bassLeft) * bassShare;
            bassRight += (right[i] - bassRight) * bassShare;
            spreadLeft[i] = left[i] - bassLeft;
            spreadRight[i] = right[i] - bassRight;
        }
        (m_bassLeft, m_bassRight) = (bassLeft, bassRight);
        for (var i = 0; i < s_spreads.Length; i++)
        {
            m_left[i].Pass(spreadLeft);
            m_right[i].Pass(spreadRight);
        }
        var (sent, delays, keep, dull, time) = (m_sent, m_delays, m_keep, m_dull, m_time);
        for (var i = 0; i < left.Length; i++, time += Ways)
        {
            var come = Vector256.Create(
                sent[time - delays[0] & Last], sent[time - delays[1] & Last], sent[time - delays[2] & Last], sent[time - delays[3] & Last],
                sent[time - delays[4] & Last], sent[time - delays[5] & Last], sent[time - delays[6] & Last], sent[time - delays[7] & Last]);
            dull += (come * keep - dull) * 0.6f;
            // On each side, half of the ways are heard turned round, so that echoes don't add up.
            var plain = dull.GetLower() + dull.GetUpper();
            var turned = Vector128.Shuffle(plain, Vector128.Create(2, 3, 0, 1));
            var heard = plain - turned;
            var sum = plain + turned;
            left[i] += share * heard[0];
            right[i] += share * heard[1];
            // Each way hands a share to all others, so that echoes soon come so close that none is heard alone.
            var shared = (sum[0] + sum[1]) * (2f / Ways);
            var (fromLeft, fromRight) = (spreadLeft[i] - shared, spreadRight[i] - shared);
            var given = Vector128.Create(fromLeft, fromRight, fromLeft, fromRight);
            (dull + Vector256.Create(given, given)).CopyTo(sent, time & Last);
        }
        (m_dull, m_time) = (dull, time & Last);
    }

    /// <summary>An all-pass filter: what comes out is as loud at every pitch, but smeared over time.</summary>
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

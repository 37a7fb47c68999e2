namespace Nuvra.Packer;

internal static class Waves
{
    private const int Size = 8192;
    private static readonly float[] s_sine = [.. Enumerable.Range(0, Size + 1).Select(i => (float)Math.Sin(Math.Tau * i / Size))];

    /// <summary>The sine of a number of turns, never negative ones.</summary>
    public static float Sine(double turns)
    {
        var place = (turns - (long)turns) * Size;
        var i = (int)place;
        return s_sine[i] + (s_sine[i + 1] - s_sine[i]) * (float)(place - i);
    }
}

/// <summary>Lets the frequencies around one through; it can be moved while it runs.</summary>
internal struct BandFilter
{
    private double m_pull;
    private double m_damping;
    private double m_scale;
    private double m_band;
    private double m_low;

    /// <param name="frequency">In turns a sample.</param>
    /// <param name="damping">One over the filter's sharpness.</param>
    public void Tune(double frequency, double damping)
    {
        m_pull = Math.Tan(Math.PI * frequency);
        m_damping = damping;
        m_scale = 1 / (1 + m_pull * (m_pull + damping));
    }

    public double Next(double value)
    {
        var band = m_scale * (m_band + m_pull * (value - m_low));
        var low = m_low + m_pull * band;
        m_band = 2 * band - m_band;
        m_low = 2 * low - m_low;
        return band * m_damping;
    }
}

/// <summary>
/// Measures loudness: hears what a small speaker lets through, deep tones less and bright ones a little more, and feels
/// it over a tenth of a second, as an ear does.
/// </summary>
internal sealed class LoudnessMeter(int rate)
{
    private readonly double m_bassShare = 1 - Math.Exp(-Math.Tau * 180 / rate);
    private readonly double m_trebleShare = 1 - Math.Exp(-Math.Tau * 1500 / rate);
    private readonly double m_windowShare = 1 - Math.Exp(-10.0 / rate);
    private double m_bass;
    private double m_bassOfRest;
    private double m_treble;
    private double m_power;
    private double m_sum;
    private long m_count;

    /// <summary>The loudest moment, as a root of mean squares.</summary>
    public double Peak { get; private set; }

    public double Average => Math.Sqrt(m_sum / Math.Max(1, m_count));

    public void Hear(double sample)
    {
        m_bass += (sample - m_bass) * m_bassShare;
        var rest = sample - m_bass;
        m_bassOfRest += (rest - m_bassOfRest) * m_bassShare;
        rest -= m_bassOfRest;
        m_treble += (rest - m_treble) * m_trebleShare;
        var heard = rest + 0.5 * (rest - m_treble);
        m_power += (heard * heard - m_power) * m_windowShare;
        m_sum += heard * heard;
        m_count++;
        Peak = Math.Max(Peak, Math.Sqrt(m_power));
    }
}

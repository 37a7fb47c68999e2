namespace Nuvra.Packer;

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
    private double m_highestPower;
    private double m_sum;
    private long m_count;

    /// <summary>The loudest moment, as a root of mean squares.</summary>
    public double Peak => Math.Sqrt(m_highestPower);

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
        m_highestPower = Math.Max(m_highestPower, m_power);
    }
}

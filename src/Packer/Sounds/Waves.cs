namespace Nuvra.Packer;

internal static class Waves
{
    private const int Size = 8192;
    private static readonly float[] s_sine = [.. Enumerable.Range(0, Size + 1).Select(i => (float)Math.Sin(Math.Tau * i / Size))];

    /// <summary>The sine of a number of turns, never negative ones.</summary>
    public static float Sine(double turns) => Read(s_sine, turns);

    /// <summary>Where a wave of some shape is after a number of turns, never negative ones.</summary>
    /// <param name="shape">One turn of it, and the first sample of the next.</param>
    public static float Read(float[] shape, double turns)
    {
        var place = (turns - Math.Floor(turns)) * (shape.Length - 1);
        var i = (int)place;
        return shape[i] + (shape[i + 1] - shape[i]) * (float)(place - i);
    }

    /// <summary>Adds a sine that turns so many times while the shape turns once.</summary>
    public static void AddSine(float[] shape, int turns, float start, float volume)
    {
        var place = (int)(start * Size + 0.5f);
        var step = turns * Size / (shape.Length - 1);
        for (var i = 0; i < shape.Length; i++)
            shape[i] += volume * s_sine[(place + i * step) & (Size - 1)];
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

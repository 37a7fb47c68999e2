using System.Runtime.CompilerServices;

namespace Nuvra.Packer;

internal static class Waves
{
    private const int Size = 8192;
    private static readonly float[] s_sine = [.. Enumerable.Range(0, Size + 1).Select(i => (float)Math.Sin(Math.Tau * i / Size))];

    /// <summary>The sine of a number of turns, never negative ones.</summary>
    public static float Sine(double turns) => Sine(Angle(turns - Math.Floor(turns)));

    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    public static float Sine(ulong angle) => Read(s_sine, angle);

    /// <summary>
    /// A part of a turn, from 0 to 1, in steps of which a whole turn has 2^64: added up, angles come round by themselves.
    /// </summary>
    public static ulong Angle(double turn) => (ulong)(turn * 18446744073709551616.0);

    /// <summary>Where a wave of some shape is at an angle.</summary>
    /// <param name="shape">One turn of it, and the first sample of the next.</param>
    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    public static float Read(float[] shape, ulong angle)
    {
        var place = (angle >> 32) * (uint)(shape.Length - 1);
        var i = (int)(place >> 32);
        return shape[i] + (shape[i + 1] - shape[i]) * ((uint)place * (1f / uint.MaxValue));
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

/// <summary>A state-variable filter that lets the frequencies around one through; it can be moved while it runs.</summary>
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

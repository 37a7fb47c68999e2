namespace Nuvra.Bench;

/// <summary>How long something took: counted in steps of a twentieth, since millions come from many threads.</summary>
internal sealed class Histogram
{
    private const double Step = 1.05;
    private const double Shortest = 0.01;

    private readonly int[] m_counts = new int[400];

    public int Count => m_counts.Sum();

    public void Add(TimeSpan time) =>
        Interlocked.Increment(ref m_counts[Math.Clamp((int)Math.Log(Math.Max(time.TotalMilliseconds, Shortest) / Shortest, Step), 0, m_counts.Length - 1)]);

    /// <summary>In milliseconds: 0.99 gives the 99th percentile.</summary>
    public double Quantile(double part)
    {
        var left = (long)Math.Ceiling(Count * part);
        var step = 0;
        while (step < m_counts.Length - 1 && (left -= m_counts[step]) > 0)
            step++;
        return Shortest * Math.Pow(Step, step + 1);
    }

    public void Clear() => Array.Clear(m_counts);

    public override string ToString() => Count == 0 ? "none" : $"{Quantile(0.5):0.#} / {Quantile(0.99):0.#} ms";
}

using System.Numerics;

namespace Nuvra.Engine;

/// <summary>The game's one source of chance; a test gives it a seed.</summary>
public sealed class RandomSource(int seed)
{
    private Random m_random = new(seed);

    /// <summary>Starts a repeatable series.</summary>
    public void Seed(int seed) => m_random = new Random(seed);

    /// <summary>A whole number from the lower limit up to, but without, the upper one; the limits may come in either order.</summary>
    public int Range(int from, int to) => from <= to ? m_random.Next(from, to) : m_random.Next(to, from);

    /// <summary>A number between two limits, both included, in either order.</summary>
    public float Range(float from, float to) => from + (to - from) * (m_random.Next(1 << 24) / (float)((1 << 24) - 1));

    /// <summary>A point in the circle of radius 1, all places equally likely.</summary>
    public Vector2 InCircle()
    {
        var radius = MathF.Sqrt(Range(0f, 1f));
        var (sin, cos) = MathF.SinCos(Range(0f, MathF.Tau));
        return new Vector2(cos, sin) * radius;
    }

    public void Fill(Span<byte> bytes) => m_random.NextBytes(bytes);
}

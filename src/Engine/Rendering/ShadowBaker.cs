using System.Numerics;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using System.Runtime.Intrinsics;
using System.Security.Cryptography;

namespace Nuvra.Engine;

/// <summary>
/// Works out the picture of a <see cref="GroundShadow"/>: everything that stands is flattened onto the ground along many
/// directions, and the average is the shadow.
/// </summary>
public sealed class ShadowBaker(GroundShadow shadow)
{
    /// <summary>Directions around the key light, and from all over the sky, with the strength of all of them together.</summary>
    private const int KeyCount = 24;
    private const float KeyStrength = 0.62f;
    private const float KeyBlur = 0.16f;
    private const int SkyCount = 40;
    private const float SkyStrength = 0.55f;

    /// <summary>What a strength of 1 is in the sums: all directions together still fit.</summary>
    private const int Full = 50_000;

    /// <summary>Pixels whose bits share a number.</summary>
    private const int WordLength = 64;

    private readonly record struct Ray(Vector2 Slope, ushort Strength);

    private readonly int m_size = Math.Clamp(shadow.Size, 16, 4096);
    private readonly Vector3 m_ground = shadow.Object.Position + new Vector3(0, shadow.Height, 0);
    private readonly List<Vector3> m_corners = [];

    /// <summary>Adds what a mesh throws. What has bones moves about and throws nothing.</summary>
    public void Add(MeshRenderer renderer)
    {
        if (renderer.Mesh is not { Bones.Count: 0 } whole)
            return;
        var bounds = renderer.WorldBounds;
        var reach = bounds.Size / 2 + new Vector3((bounds.Max.Y - m_ground.Y) * 2);
        var away = Vector3.Abs(bounds.Center - m_ground) - reach;
        if (bounds.Max.Y <= m_ground.Y || away.X > shadow.Area.X / 2 || away.Z > shadow.Area.Y / 2)
            return;
        var mesh = whole.Coarse ?? whole;
        var world = renderer.Object.World;
        for (var i = 0; i < mesh.Parts.Count; i++)
            if (renderer.MaterialOf(i) is { CastsShadow: true, Surface: Surface.Lit or Surface.Unlit })
                foreach (var corner in mesh.Indices.AsSpan(mesh.Parts[i].FirstIndex, mesh.Parts[i].IndexCount))
                    m_corners.Add(Vector3.Transform(mesh.Vertices[corner].Position, world));
    }

    /// <summary>Stands for all that the picture shows: the same again need not be worked out twice.</summary>
    public string Describe(Vector3 keyDirection) => Convert.ToHexStringLower(SHA256.HashData(MemoryMarshal.AsBytes(CollectionsMarshal.AsSpan([.. m_corners, m_ground, new Vector3(shadow.Area, m_size), keyDirection]))));

    public ShadowPicture Bake(Vector3 keyDirection)
    {
        var rays = Rays(Vector3.Normalize(keyDirection));
        var words = (m_size * m_size + WordLength - 1) / WordLength;
        // A bit for each pixel that a ray meets: it counts once, however many triangles cover it. The last row ends in one word more.
        var met = new ulong[rays.Count][];
        Parallel.For(0, rays.Count, ray => Throw(rays[ray], met[ray] = new ulong[words + 1]));
        var pixels = new byte[words * WordLength];
        Parallel.For(0, words, word =>
        {
            Span<ushort> sums = stackalloc ushort[WordLength];
            sums.Clear();
            for (var ray = 0; ray < rays.Count; ray++)
                Add(met[ray][word], rays[ray].Strength, sums);
            for (var i = 0; i < WordLength; i++)
                pixels[word * WordLength + i] = (byte)Math.Min(255, (sums[i] * 255 + Full / 2) / Full);
        });
        return new ShadowPicture(m_size, m_size, pixels[..(m_size * m_size)]);
    }

    private static List<Ray> Rays(Vector3 key)
    {
        var random = new RandomSource(3);
        var rays = new List<Ray>();
        for (var i = 0; i < KeyCount; i++)
            Add(key + new Vector3(random.Range(-0.5f, 0.5f), random.Range(-0.5f, 0.5f), random.Range(-0.5f, 0.5f)) * KeyBlur, KeyStrength / KeyCount);
        for (var i = 0; i < SkyCount; i++)
        {
            // A sunflower's pattern spreads them evenly.
            var (sin, cos) = MathF.SinCos(MathF.Tau * 0.618f * i);
            var radius = MathF.Sqrt((i + 0.5f) / SkyCount) * 0.92f;
            Add(new Vector3(radius * cos, -MathF.Sqrt(1 - radius * radius), radius * sin), SkyStrength / SkyCount);
        }
        return rays;

        void Add(Vector3 direction, float strength)
        {
            // What comes in flatter would reach from one end to the other.
            if (direction.Y <= -0.05f)
                rays.Add(new Ray(new Vector2(direction.X, direction.Z) / direction.Y, (ushort)(strength * Full)));
        }
    }

    private void Throw(Ray ray, ulong[] met)
    {
        var scale = new Vector2(m_size) / shadow.Area;
        var corner = new Vector2(m_ground.X, m_ground.Z) - shadow.Area / 2;
        for (var i = 0; i + 2 < m_corners.Count; i += 3)
            Fill(Flatten(m_corners[i]), Flatten(m_corners[i + 1]), Flatten(m_corners[i + 2]), met);

        Vector2 Flatten(Vector3 point) => (new Vector2(point.X, point.Z) - ray.Slope * (point.Y - m_ground.Y) - corner) * scale;
    }

    /// <summary>Marks the pixels whose middles lie in a triangle.</summary>
    private void Fill(Vector2 a, Vector2 b, Vector2 c, ulong[] met)
    {
        if (a.Y > b.Y)
            (a, b) = (b, a);
        if (b.Y > c.Y)
            (b, c) = (c, b);
        if (a.Y > b.Y)
            (a, b) = (b, a);
        Span<int> firsts = stackalloc int[Vector256<int>.Count];
        Span<int> ends = stackalloc int[Vector256<int>.Count];
        var end = First(Vector256.Create(c.Y))[0];
        for (var top = First(Vector256.Create(a.Y))[0]; top < end; top += Vector256<float>.Count)
        {
            // As many rows at once as a vector has places.
            var middles = Vector256.Create(top + 0.5f) + Vector256<float>.Indices;
            var (fromA, fromB) = (middles - Vector256.Create(a.Y), middles - Vector256.Create(b.Y));
            var longSide = Vector256.Create(a.X) + (c.X - a.X) * fromA / (c.Y - a.Y);
            var shortSide = Vector256.ConditionalSelect(Vector256.LessThan(fromB, Vector256<float>.Zero),
                Vector256.Create(a.X) + (b.X - a.X) * fromA / (b.Y - a.Y), Vector256.Create(b.X) + (c.X - b.X) * fromB / (c.Y - b.Y));
            var rows = Vector256.Create(top * m_size) + Vector256<int>.Indices * m_size;
            (rows + First(Vector256.MinNative(longSide, shortSide))).CopyTo(firsts);
            (rows + First(Vector256.MaxNative(longSide, shortSide))).CopyTo(ends);
            var count = Math.Min(firsts.Length, end - top);
            for (var row = 0; row < count; row++)
                Mark((uint)firsts[row], (uint)ends[row], met);
        }

        // The first whose middle is not before a place.
        Vector256<int> First(Vector256<float> places) => Vector256.ConvertToInt32Native(
            Vector256.MinNative(Vector256.MaxNative(Vector256.Ceiling(places - Vector256.Create(0.5f)), Vector256<float>.Zero), Vector256.Create((float)m_size)));
    }

    /// <summary>Marks pixels up to an end. Whether there are any is not asked: of most triangles nobody could guess it, which costs more than to write nothing.</summary>
    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    private static void Mark(uint first, uint end, ulong[] met)
    {
        var (head, rest) = (ulong.MaxValue << (int)first, ulong.MaxValue << (int)end);
        var (word, lastWord) = (first / WordLength, end / WordLength);
        for (; word < lastWord; word++, head = ulong.MaxValue)
            met[word] |= head;
        met[word] |= head & ~rest;
    }

    /// <summary>Adds a ray's strength to the pixels that it met.</summary>
    private static void Add(ulong met, ushort strength, Span<ushort> sums)
    {
        var bits = Vector128.Create((ushort)1, 2, 4, 8, 16, 32, 64, 128);
        for (; met != 0; met >>= Vector128<ushort>.Count, sums = sums[Vector128<ushort>.Count..])
            (Vector128.Create<ushort>(sums) + (Vector128.Equals(Vector128.Create((ushort)met) & bits, bits) & Vector128.Create(strength))).CopyTo(sums);
    }
}

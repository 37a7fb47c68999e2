using System.Numerics;

namespace Nuvra.Engine;

/// <summary>A soft ribbon that a moving thing leaves behind, and that fades.</summary>
[Element("trail")]
public sealed class Trail : Component, IBillboard
{
    private const int Most = 64;

    // Between two places lie four triangles: the ribbon is full in the middle and clear at both edges.
    private static readonly int[] s_triangles = [.. Enumerable.Range(0, Most).SelectMany(i => new[] { 0, 1, 4, 0, 4, 3, 1, 2, 5, 1, 5, 4 }.Select(corner => i * 3 + corner))];

    /// <summary>Where it was, and when; the newest last.</summary>
    private readonly List<(Vector3 Place, float Time)> m_places = new(Most);

    /// <summary>Seconds until a place is forgotten.</summary>
    [Field] public float Length { get; set; } = 0.3f;

    /// <summary>In the object's own units; it narrows to nothing.</summary>
    [Field] public float Width { get; set; } = 1;

    [Field] public Color Color { get; set; } = Color.White;

    /// <summary>At its far end.</summary>
    [Field] public Color EndColor { get; set; } = Color.White.WithAlpha(0);

    /// <summary>Forgets the way so far: for what is put elsewhere.</summary>
    public void Clear() => m_places.Clear();

    protected internal override void OnEnabled() => Clear();

    protected internal override void OnLateStep()
    {
        var now = Stage.Clock.Time;
        while (m_places.Count > 0 && (m_places.Count == Most || m_places[0].Time < now - Length))
            m_places.RemoveAt(0);
        if (m_places.Count == 0 || Vector3.DistanceSquared(m_places[^1].Place, Object.Position) > 1e-8f)
            m_places.Add((Object.Position, now));
    }

    /// <summary>Adds the ribbon; nothing if it has a place among widgets.</summary>
    public void Draw(DrawList list, Vector3 right, Vector3 up)
    {
        if (Object.Get<ParticleSlot>() == null)
            Draw(list, right, up, 1);
    }

    internal void Draw(DrawList list, Vector3 right, Vector3 up, float alpha)
    {
        if (m_places.Count < 2)
            return;
        var corners = list.AddTriangles(null, m_places.Count * 3, s_triangles.AsSpan(0, (m_places.Count - 1) * 12));
        var viewing = Vector3.Cross(right, up);
        var half = Width / 2 * MathF.Abs(Object.Scale.X);
        for (var i = 0; i < m_places.Count; i++)
        {
            var (place, time) = m_places[i];
            var age = Math.Clamp((Stage.Clock.Time - time) / Length, 0, 1);
            var side = Vector3.Cross(m_places[Math.Min(i + 1, m_places.Count - 1)].Place - m_places[Math.Max(i - 1, 0)].Place, viewing);
            side = side.LengthSquared() < 1e-12f ? Vector3.Zero : Vector3.Normalize(side) * (half * (1 - age));
            var color = Color.Lerp(Color, EndColor, age);
            corners[i * 3] = new DrawVertex { Position = place - side };
            corners[i * 3 + 1] = new DrawVertex { Position = place, Color = color.WithAlpha(color.A * alpha).ToPremultipliedBytes() };
            corners[i * 3 + 2] = new DrawVertex { Position = place + side };
        }
    }
}

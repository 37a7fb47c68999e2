namespace Nuvra.Engine;

/// <summary>Tells who touches whom, and answers rays.</summary>
public sealed class PhysicsSystem
{
    private readonly Stage m_stage;

    /// <summary>Who touches whom, and how often the two had been switched on when they met.</summary>
    private readonly Dictionary<(Collider, Collider), int> m_pairs = [];
    private readonly List<(Collider, Collider)> m_changes = [];
    private Bounds[] m_bounds = [];

    internal PhysicsSystem(Stage stage) => m_stage = stage;

    /// <summary>
    /// The nearest collider that a ray meets. Triggers count; a collider around the ray's beginning does not.
    /// </summary>
    public bool Raycast(Ray ray, out RayHit hit, float length = float.MaxValue, uint layers = Layers.All)
    {
        hit = default;
        var found = false;
        var colliders = m_stage.Lookup.All<Collider>();
        for (var i = 0; i < colliders.Count; i++)
        {
            var collider = colliders[i];
            if (!collider.Running || (layers & 1u << collider.Object.Layer) == 0 || !collider.Raycast(ray, length, out var nearer))
                continue;
            hit = nearer;
            length = nearer.Distance;
            found = true;
        }
        return found;
    }

    /// <summary>Compares everybody's present place; each pair is told once when it meets and once when it parts.</summary>
    internal void Step()
    {
        var colliders = m_stage.Lookup.All<Collider>();
        if (m_bounds.Length < colliders.Count)
            m_bounds = new Bounds[colliders.Count * 2];
        for (var i = 0; i < colliders.Count; i++)
            m_bounds[i] = colliders[i].Bounds;

        foreach (var ((a, b), wakings) in m_pairs)
            if (!a.Running || !b.Running || a.Wakings + b.Wakings != wakings || !a.Touches(b))
                m_changes.Add((a, b));
        foreach (var (a, b) in m_changes)
        {
            m_pairs.Remove((a, b));
            Tell(a, b, entered: false);
        }
        m_changes.Clear();

        for (var i = 0; i < colliders.Count; i++)
        {
            if (!colliders[i].Trigger || !colliders[i].Running)
                continue;
            for (var j = 0; j < colliders.Count; j++)
            {
                var other = colliders[j];
                // Two triggers would otherwise be found twice.
                if (i == j || other.Trigger && j < i || !other.Running || !Overlap(m_bounds[i], m_bounds[j]) || other.Object == colliders[i].Object)
                    continue;
                if (!m_pairs.ContainsKey((colliders[i], other)) && !m_pairs.ContainsKey((other, colliders[i])) && colliders[i].Touches(other))
                    m_changes.Add((colliders[i], other));
            }
        }
        foreach (var (a, b) in m_changes)
        {
            // Whoever heard of an earlier pair may have switched one of these off.
            if (!a.Running || !b.Running)
                continue;
            m_pairs.Add((a, b), a.Wakings + b.Wakings);
            Tell(a, b, entered: true);
        }
        m_changes.Clear();
    }

    private static bool Overlap(in Bounds a, in Bounds b) =>
        a.Min.X <= b.Max.X && b.Min.X <= a.Max.X && a.Min.Y <= b.Max.Y && b.Min.Y <= a.Max.Y && a.Min.Z <= b.Max.Z && b.Min.Z <= a.Max.Z;

    private void Tell(Collider a, Collider b, bool entered)
    {
        Guard(a, b, entered);
        Guard(b, a, entered);
    }

    private void Guard(Collider told, Collider other, bool entered)
    {
        try
        {
            if (entered)
                told.Enter(other);
            else
                told.Exit(other);
        }
        catch (Exception fault)
        {
            m_stage.Log.Error($"[Physics] {told.Object.Path}: {fault}");
        }
    }
}

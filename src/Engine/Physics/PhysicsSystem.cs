using System.Numerics;

namespace Nuvra.Engine;

/// <summary>Moves bodies, tells who touches whom, and answers rays.</summary>
public sealed class PhysicsSystem
{
    private readonly Stage m_stage;

    /// <summary>Who touches whom, and how often the two had been switched on when they met.</summary>
    private readonly Dictionary<(Collider, Collider), int> m_pairs = [];
    private readonly List<(Collider, Collider)> m_changes = [];
    private Bounds[] m_bounds = [];

    private PlaneBodies? m_plane;
    private float m_unit = 1;

    internal PhysicsSystem(Stage stage) => m_stage = stage;

    /// <summary>How often any collider was switched on or off: it may have been part of a body.</summary>
    internal int Switches { get; set; }

    /// <summary>How much faster bodies fall with each second.</summary>
    public Vector3 Gravity { get; set; } = PhysicsRules.PlainGravity;

    /// <summary>How many units of the scene are one of the solver's, which moves things well at 1 to 80 of its units a second.</summary>
    public float Unit
    {
        get => m_unit;
        set
        {
            if (m_unit == value)
                return;
            m_unit = value;
            m_plane = null;
        }
    }

    /// <summary>In how many parts the solver moves bodies within a physics step: with more, higher piles stand, and fast things go further.</summary>
    public int Parts { get; set; } = PhysicsRules.PlainParts;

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

    /// <summary>Adds the colliders of some layers that reach into a sphere to a list.</summary>
    public void FindInSphere(Vector3 center, float radius, uint layers, List<Collider> found)
    {
        var colliders = m_stage.Lookup.All<Collider>();
        for (var i = 0; i < colliders.Count; i++)
            if (colliders[i] is { Running: true } collider && (layers & 1u << collider.Object.Layer) != 0 && Shapes.DistanceTo(collider, center) <= radius)
                found.Add(collider);
    }

    /// <summary>Finds what the player presses in the world, in the picture that was drawn last first.</summary>
    internal void Press(Vector2 pointer)
    {
        var cameras = m_stage.Cameras.InOrder;
        var colliders = m_stage.Lookup.All<Collider>();
        for (var i = cameras.Count - 1; i >= 0; i--)
        {
            var ray = cameras[i].RayThrough(pointer);
            var nearest = default(RayHit);
            foreach (var collider in colliders)
                if (collider is { Running: true, IsPressable: true } && cameras[i].Sees(collider.Object.Layer) && collider.Raycast(ray, nearest.Collider == null ? float.MaxValue : nearest.Distance, out var hit))
                    nearest = hit;
            if (nearest.Collider == null)
                continue;
            Guard(nearest.Collider, nearest, static (told, hit) => told.Press(hit));
            return;
        }
    }

    /// <summary>Before the steps of a frame: driven bodies were moved in the last one.</summary>
    internal void BeginFrame()
    {
        var bodies = m_stage.Lookup.All<Body>();
        for (var i = 0; i < bodies.Count; i++)
            if (bodies[i] is { Running: true, Kind: BodyKind.Driven } body)
                body.Follow();
    }

    internal void Step()
    {
        var bodies = m_stage.Lookup.All<Body>();
        if (bodies.Count > 0)
            MoveBodies(bodies);
        else
            m_plane = null;
        FindMeetings();
    }

    /// <summary>After them: draws bodies where they would be between two steps.</summary>
    internal void EndFrame()
    {
        var bodies = m_stage.Lookup.All<Body>();
        for (var i = 0; i < bodies.Count; i++)
            if (bodies[i] is { Running: true, Kind: BodyKind.Free } body)
                body.Draw(m_stage.Clock.PhysicsRest / Clock.PhysicsStep);
    }

    private void MoveBodies(IReadOnlyList<Body> bodies)
    {
        m_plane ??= new PlaneBodies(m_unit);
        m_plane.Step(bodies, Gravity, m_stage.Lookup.Version + Switches, m_stage.Clock.StepPlace, Parts);
        var impacts = m_plane.Impacts;
        for (var i = 0; i < impacts.Count; i++)
            if (impacts[i] is { Own.Running: true, Other.Running: true } impact)
                Guard(impact.Own, impact, static (told, impact) => told.Meet(impact));
    }

    /// <summary>Compares everybody's present place; each pair is told once when it meets and once when it parts.</summary>
    private void FindMeetings()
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

        foreach (var (a, b) in m_pairs.Keys)
            if (a.HearsStaying || b.HearsStaying)
                m_changes.Add((a, b));
        foreach (var (a, b) in m_changes)
            if (a.Running && b.Running)
            {
                Guard(a, b, static (told, other) => told.Stay(other));
                Guard(b, a, static (told, other) => told.Stay(other));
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
                if (i == j || other.Trigger && j < i || !other.Running || !Overlap(m_bounds[i], m_bounds[j]) || AreOne(colliders[i], other))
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

    /// <summary>Parts of one thing: what belongs to a body does not touch itself.</summary>
    private static bool AreOne(Collider a, Collider b) => a.Object == b.Object || a.Object.GetAbove<Body>() is { } body && body == b.Object.GetAbove<Body>();

    private static bool Overlap(in Bounds a, in Bounds b) =>
        a.Min.X <= b.Max.X && b.Min.X <= a.Max.X && a.Min.Y <= b.Max.Y && b.Min.Y <= a.Max.Y && a.Min.Z <= b.Max.Z && b.Min.Z <= a.Max.Z;

    private void Tell(Collider a, Collider b, bool entered)
    {
        Action<Collider, Collider> tell = entered ? static (told, other) => told.Enter(other) : static (told, other) => told.Exit(other);
        Guard(a, b, tell);
        Guard(b, a, tell);
    }

    private void Guard<T>(Collider told, T what, Action<Collider, T> tell)
    {
        try
        {
            tell(told, what);
        }
        catch (Exception fault)
        {
            m_stage.Log.Error($"[Physics] {told.Object.Path}: {fault}");
        }
    }
}

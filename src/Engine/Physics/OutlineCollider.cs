using System.Numerics;

namespace Nuvra.Engine;

/// <summary>
/// The outline of a picture: flat, without hollows, in its object's plane of x and y. It is as large as its object is just
/// now, so a picture that swells pushes its outline with it.
/// </summary>
[Element("outlineCollider")]
public sealed class OutlineCollider : Collider, ITemplateCheck
{
    /// <summary>What the solver of bodies can take.</summary>
    internal const int MostCorners = 8;

    private readonly Vector2[] m_corners = new Vector2[MostCorners];
    private int m_version = -1;
    private Bounds m_bounds;

    /// <summary>Corners in the object's own space, to the one side or the other: points="0 0  4 0  4 3".</summary>
    [Field] public List<Vector2> Points { get; set; } = [];

    /// <summary>The corners in the world, counter-clockwise.</summary>
    internal ReadOnlySpan<Vector2> Corners
    {
        get
        {
            Follow();
            return m_corners.AsSpan(0, Points.Count);
        }
    }

    public override Bounds Bounds
    {
        get
        {
            Follow();
            return m_bounds;
        }
    }

    /// <summary>A ray meets its face; one that runs along the plane is for <see cref="SweptCircle"/>.</summary>
    public override bool Raycast(Ray ray, float length, out RayHit hit)
    {
        hit = default;
        var normal = Object.Forward;
        var slope = Vector3.Dot(ray.Direction, normal);
        if (MathF.Abs(slope) < 1e-6f)
            return false;
        var distance = Vector3.Dot(Object.ToWorld(Center) - ray.Origin, normal) / slope;
        if (distance < 0 || distance > length || !Outlines.Holds(Corners, Outlines.Flat(ray.At(distance))))
            return false;
        hit = new RayHit(this, ray.At(distance), slope > 0 ? -normal : normal, distance);
        return true;
    }

    string? ITemplateCheck.FindFault()
    {
        if (Points.Count is < 3 or > MostCorners)
            return $"An outline has 3 to {MostCorners} points";
        var turns = 0;
        for (var i = 0; i < Points.Count; i++)
            turns += MathF.Sign(Cross(Points[(i + 1) % Points.Count] - Points[i], Points[(i + 2) % Points.Count] - Points[(i + 1) % Points.Count]));
        return Math.Abs(turns) < Points.Count ? "An outline has no hollows, and no points in one line" : null;
    }

    private void Follow()
    {
        if (m_version == Object.PoseVersion)
            return;
        m_version = Object.PoseVersion;
        var corners = m_corners.AsSpan(0, Points.Count);
        var depth = Object.ToWorld(Center).Z;
        var (least, most) = (new Vector2(float.MaxValue), new Vector2(float.MinValue));
        var area = 0f;
        for (var i = 0; i < corners.Length; i++)
        {
            corners[i] = Outlines.Flat(Object.ToWorld(Center + new Vector3(Points[i], 0)));
            (least, most) = (Vector2.Min(least, corners[i]), Vector2.Max(most, corners[i]));
            area += i == 0 ? 0 : Cross(corners[i - 1] - corners[0], corners[i] - corners[0]);
        }
        if (area < 0)
            corners.Reverse();
        m_bounds = new Bounds(new Vector3(least, depth), new Vector3(most, depth));
    }

    private static float Cross(Vector2 a, Vector2 b) => a.X * b.Y - a.Y * b.X;
}

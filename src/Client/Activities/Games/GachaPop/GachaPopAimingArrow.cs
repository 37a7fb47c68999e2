/*
 * Keeps a row of dot sprites and lays them along the way a shot would take from the orb's present
 * place. Init makes the dots and must come first; then Activate hands over the orb's collider and
 * Aim does the rest. Aim flies a GachaPopFlight to collect way points, then DrawPath spreads the
 * dots over them and fades those near the end. Reset hides the line and forgets the collider, so
 * another Activate is needed before the next Aim shows anything.
 */
using System.Globalization;
using System.Numerics;

namespace Nuvra.Activities.GachaPop;

/// <summary>The dots that run along the way of a shot.</summary>
public class GachaPopAimingArrow : Component
{
    /// <summary>
    /// Compared with a squared length, so anything up to 0.001 long counts as no direction; a zero
    /// vector could not be normalized by the flight.
    /// </summary>
    private const float MIN_DIRECTION = 1e-6f;

    [Bind("PathElement")] private SceneObject m_pathElementTemplate = null!;
    [Bind("PathElements")] private SceneObject m_pathElementsContainer = null!;
    /// <summary>
    /// The orb's place comes first, then the end of each straight leg. It is empty until an Aim
    /// succeeds, so End must not be read before that.
    /// </summary>
    private readonly List<Vector2> m_pathWayPoints = [];
    private SpriteWidget[] m_pathElements = [];
    private SphereCollider? m_collider;
    private float m_simulationDistance;
    private float m_fadeDistance;
    private float m_pathLength;

    /// <summary>From dot to dot.</summary>
    [Field] public float PathElementSpacing { get; set; } = 1;

    /// <summary>How far the dots run in a second.</summary>
    [Field] public float PathAnimationSpeed { get; set; }

    /// <summary>Walls that the line follows the shot around.</summary>
    [Field] public int SimulatedBounces { get; set; } = 1;

    /// <summary>Where the shot ends, as far as the line knows.</summary>
    public Vector2 End => m_pathWayPoints[^1];

    /// <param name="length">Of the whole line.</param>
    /// <param name="fadeDistance">How much of its end does not show.</param>
    public void Init(float length, float fadeDistance)
    {
        m_simulationDistance = length;
        m_fadeDistance = fadeDistance;
        // Rounded up so that the dots cover the whole length: 5 long at a spacing of 0.4 gives
        // 12.5, so 13 dots.
        m_pathElements = new SpriteWidget[(int)MathF.Ceiling(length / PathElementSpacing)];
        for (var i = 0; i < m_pathElements.Length; i++)
        {
            var dot = m_pathElementTemplate.Copy(m_pathElementsContainer);
            dot.Name = string.Create(CultureInfo.InvariantCulture, $"PathElement{i:00}");
            dot.Active = true;
            m_pathElements[i] = dot.Require<SpriteWidget>();
        }
        Reset();
    }

    public void Activate(GachaPopOrb orb) => m_collider = orb.Object.Require<SphereCollider>();

    public void Reset()
    {
        m_collider = null;
        m_pathElementsContainer.Active = false;
    }

    public void Aim(Vector3 direction)
    {
        var isAimed = m_collider != null && direction.LengthSquared() > MIN_DIRECTION;
        m_pathElementsContainer.Active = isAimed;
        if (!isAimed)
            return;
        Simulate(m_collider!, new Vector2(direction.X, direction.Y));
        DrawPath();
    }

    private void Simulate(SphereCollider orb, Vector2 direction)
    {
        var flight = new GachaPopFlight(new Vector2(orb.Object.Position.X, orb.Object.Position.Y), direction);
        m_pathWayPoints.Clear();
        m_pathWayPoints.Add(flight.Place);
        var rest = m_simulationDistance;
        // One bounce means up to two legs. With 10 to fly and a wall after 4, the second leg gets
        // the remaining 6.
        for (var bounces = 0; bounces <= SimulatedBounces && rest > 0; bounces++)
        {
            // The place is added even when the flight has stopped, so the line reaches the point
            // of contact.
            var flies = flight.Fly(orb, ref rest);
            m_pathWayPoints.Add(flight.Place);
            if (!flies)
                break;
        }
        m_pathLength = m_simulationDistance - rest;
    }

    private void DrawPath()
    {
        // The remainder keeps the shift below one spacing; each dot then jumps back to where its
        // neighbour began, which looks like endless running.
        var offset = (float)(PathAnimationSpeed * App.Clock.RealTime % PathElementSpacing);
        var fadeEnd = m_pathLength - m_fadeDistance;
        for (var i = 0; i < m_pathElements.Length; i++)
        {
            var distance = offset + i * PathElementSpacing;
            // Full until two spacings before fadeEnd, then down to 0. With a path of 10, a fade of
            // 2 and a spacing of 1, the dot at 7 gets (8 - 7) / 2 = 0.5.
            var alpha = PlaceElementOnPath(m_pathElements[i].Object, distance) ? Math.Clamp((fadeEnd - distance) / (2 * PathElementSpacing), 0, 1) : 0;
            m_pathElements[i].Color = Color.White.WithAlpha(alpha);
        }
    }

    private bool PlaceElementOnPath(SceneObject element, float distance)
    {
        for (var i = 1; i < m_pathWayPoints.Count; i++)
        {
            var way = m_pathWayPoints[i] - m_pathWayPoints[i - 1];
            var length = way.Length();
            // Legs of 4 and 6 put distance 5 at 1 along the second. From 0 upwards, a leg without
            // length is skipped too, so the division below never meets a zero.
            if (distance >= length)
            {
                distance -= length;
                continue;
            }
            element.Position = new Vector3(m_pathWayPoints[i - 1] + way * (distance / length), 0);
            // The angle is measured from straight up, so the dot's own up points along the leg: a
            // way to the right gives -90.
            element.Euler = new Vector3(0, 0, MathF.Atan2(-way.X, way.Y) / Poses.DegreesToRadians);
            return true;
        }
        return false;
    }
}

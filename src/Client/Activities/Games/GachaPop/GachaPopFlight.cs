using System.Numerics;

namespace Nuvra.Activities.GachaPop;

/// <summary>
/// An orb on its way: straight on, off walls as light off a mirror, until it meets anything else. The dotted line and the shot
/// both fly like this, so the one always ends where the other did.
/// </summary>
public struct GachaPopFlight(Vector2 place, Vector2 direction)
{
    private const string WALL_COLLIDER_NAME = "Wall";

    public Vector2 Place { get; private set; } = place;
    public Vector2 Direction { get; private set; } = Vector2.Normalize(direction);

    /// <summary>Flies on until there is something in the way.</summary>
    /// <param name="orb">Its own shape.</param>
    /// <param name="length">How far it may go, and what is left of that.</param>
    /// <returns>False if it has stopped for good.</returns>
    public bool Fly(SphereCollider orb, ref float length)
    {
        var way = new SweptCircle(Place, Direction, length, orb.Radius);
        if (!way.Meets(orb.Stage, out var hit, Layers.Mask(orb.Object.Layer), orb))
        {
            Place = way.At(length);
            length = 0;
            return true;
        }
        Place = way.At(hit.Distance);
        length -= hit.Distance;
        if (hit.Collider.Object.Name != WALL_COLLIDER_NAME)
            return false;
        Direction = Vector2.Normalize(Vector2.Reflect(Direction, new Vector2(hit.Normal.X, hit.Normal.Y)));
        return true;
    }
}

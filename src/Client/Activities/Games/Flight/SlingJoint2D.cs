using System.Numerics;

namespace Nuvra.Activities.Flight;

/// <summary>Holds the goat to its strap, and lets it swing until it hangs still.</summary>
public class SlingJoint2D : Component
{
    [Bind(".")] private Body m_rigidbody = null!;

    /// <summary>What it hangs from; null for nothing.</summary>
    public SceneObject? ConnectedRigidBody { get; set; }

    /// <summary>Where the arms begin, from the middle.</summary>
    [Field] public Vector2 Anchor { get; set; }

    /// <summary>How far below it hangs.</summary>
    [Field] public float Distance { get; set; }
    [Field] public float Force { get; set; }
    [Field] public float DampeningForce { get; set; }

    protected override void OnPhysicsStep()
    {
        if (ConnectedRigidBody is not { Destroyed: false } strap)
            return;
        var anchor = m_rigidbody.Position + new Vector3(Anchor, 0);
        var (toStrap, stretched) = Split(strap.Position - anchor);
        if (stretched > Distance)
            m_rigidbody.Push(toStrap * ((stretched - Distance) * Force * Clock.PhysicsStep));
        var (toRest, away) = Split(strap.Position - new Vector3(0, Distance, 0) - anchor);
        m_rigidbody.Push(toRest * (DampeningForce * Clock.PhysicsStep));
        if (away < Distance)
            m_rigidbody.Velocity *= away / Distance;
    }

    /// <summary>Direction and length, in the plane.</summary>
    private static (Vector3 Direction, float Length) Split(Vector3 way)
    {
        way.Z = 0;
        var length = way.Length();
        return (length > 0 ? way / length : Vector3.Zero, length);
    }
}

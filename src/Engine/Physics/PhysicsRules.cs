using System.Numerics;

namespace Nuvra.Engine;

/// <summary>What holds for all bodies for as long as its object is there: a table seen from above has no gravity, a large one another unit.</summary>
[Element("physics")]
public sealed class PhysicsRules : Component
{
    internal static readonly Vector3 PlainGravity = new(0, -9.81f, 0);

    private (Vector3 Gravity, float Unit) m_before;

    /// <inheritdoc cref="PhysicsSystem.Gravity"/>
    [Field] public Vector3 Gravity { get; set; } = PlainGravity;

    /// <inheritdoc cref="PhysicsSystem.Unit"/>
    [Field] public float Unit { get; set; } = 1;

    protected internal override void OnEnabled()
    {
        var physics = Stage.Physics;
        m_before = (physics.Gravity, physics.Unit);
        (physics.Gravity, physics.Unit) = (Gravity, Unit);
    }

    protected internal override void OnDisabled() => (Stage.Physics.Gravity, Stage.Physics.Unit) = m_before;
}

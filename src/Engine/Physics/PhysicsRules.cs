using System.Numerics;

namespace Nuvra.Engine;

/// <summary>What holds for all bodies for as long as its object is there: a table seen from above has no gravity, a large one another unit.</summary>
[Element("physics")]
public sealed class PhysicsRules : Component
{
    internal static readonly Vector3 PlainGravity = new(0, -9.81f, 0);

    internal const int PlainParts = 4;

    private (Vector3 Gravity, float Unit, int Parts) m_before;

    /// <inheritdoc cref="PhysicsSystem.Gravity"/>
    [Field] public Vector3 Gravity { get; set; } = PlainGravity;

    /// <inheritdoc cref="PhysicsSystem.Unit"/>
    [Field] public float Unit { get; set; } = 1;

    /// <inheritdoc cref="PhysicsSystem.Parts"/>
    [Field] public int Parts { get; set; } = PlainParts;

    protected internal override void OnEnabled()
    {
        var physics = Stage.Physics;
        m_before = (physics.Gravity, physics.Unit, physics.Parts);
        (physics.Gravity, physics.Unit, physics.Parts) = (Gravity, Unit, Parts);
    }

    protected internal override void OnDisabled() => (Stage.Physics.Gravity, Stage.Physics.Unit, Stage.Physics.Parts) = m_before;
}

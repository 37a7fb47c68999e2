using System.Numerics;

namespace Nuvra.Activities.CatchFood;

/// <summary>Something that falls.</summary>
public class CatchFoodItem : Component
{
    /// <summary>Degrees a second that a torque of 1 gives in the one physics step for which it acts.</summary>
    private const float SPIN_OF_TORQUE = 22;

    [Bind("Visual")] private SceneObject m_visualRoot = null!;
    [Bind(".")] private Body m_rigidbody = null!;
    private float m_gravity;

    /// <summary>The name of its picture.</summary>
    public string Picture => m_visualRoot.GetAll<SpriteWidget>(withInactive: true)[0].Name;

    public void AttachVisual(SceneObject visual) => visual.Copy(m_visualRoot).Active = true;

    public void PlaceAt(Vector3 place) => m_rigidbody.Position = place;

    /// <param name="gravity">Units a second, each second, whatever it weighs.</param>
    public void Fall(float gravity, float minTorque, float maxTorque)
    {
        m_gravity = gravity;
        m_rigidbody.Spin = new Vector3(0, 0, Stage.Random.Range(minTorque, maxTorque) * SPIN_OF_TORQUE);
    }

    protected override void OnPhysicsStep() => m_rigidbody.Velocity -= new Vector3(0, m_gravity * Clock.PhysicsStep, 0);
}

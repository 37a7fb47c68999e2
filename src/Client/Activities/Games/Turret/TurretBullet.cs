using System.Numerics;

namespace Nuvra.Activities.Turret;

/// <summary>A snowball. It melts after a while.</summary>
public class TurretBullet : Component
{
    [Bind(".")] private Body m_body = null!;
    [Bind(".")] private Trail m_trail = null!;
    private float m_timeToLive;

    public void Fire(SceneObject barrel, float force, float timeToLive)
    {
        m_timeToLive = timeToLive;
        Object.Position = barrel.Position;
        Object.Rotation = barrel.Rotation;
        m_trail.Clear();
        m_body.Velocity = m_body.Spin = Vector3.Zero;
        m_body.Push(Object.Up * force);
    }

    protected override void OnFrameStep()
    {
        if ((m_timeToLive -= App.Clock.Delta) <= 0)
            Object.Active = false;
    }
}

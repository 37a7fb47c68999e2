using System.Numerics;

namespace Nuvra.Activities.Bricks;

/// <summary>A load of confetti: one hit brings down any house.</summary>
public class BricksLaser : Component
{
    /// <summary>The picture ends here.</summary>
    private const float TOP = 1.1f;

    private Vector3 m_speed;

    protected override void OnCreated() => Object.Require<Collider>().Entered += other =>
    {
        if (other.Object.Get<BricksBrick>() is not { } brick || !Object.Active)
            return;
        Object.Active = false;
        brick.Hit(fire: true);
    };

    public void Init(Vector3 place, Vector3 speed)
    {
        Object.Position = place;
        m_speed = speed;
    }

    protected override void OnFrameStep()
    {
        Object.Position += m_speed * App.Clock.Delta;
        if (Object.Position.Y > TOP)
            Object.Active = false;
    }
}

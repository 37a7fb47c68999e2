using System.Numerics;
using Nuvra.Activities.Breakout;

namespace Nuvra.Activities.BeeBreaker;

/// <summary>A bee looks where it flies, and lets no fan turn it.</summary>
public class BeeBreakerBall : BreakoutBall
{
    protected override void OnFrameStep()
    {
        base.OnFrameStep();
        Object.Rotation = Quaternion.CreateFromAxisAngle(Vector3.UnitZ, MathF.Atan2(m_direction.Y, m_direction.X));
        // Never on its back.
        Object.LocalScale = new Vector3(1, m_direction.X < 0 ? -1 : 1, 1);
    }

    protected override void MeetPowerup(SceneObject thing) { }
}

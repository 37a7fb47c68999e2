using System.Numerics;
using Nuvra.Engine;

namespace Nuvra.Demo;

/// <summary>Takes a figure to where it is sent, in a straight line.</summary>
public sealed class Walker : Component
{
    /// <summary>Metres a second: the speed for which the walk is drawn.</summary>
    private const float Speed = 2;

    /// <summary>Part of a turn that is left after a second.</summary>
    private const float TurnLeft = 0.0001f;

    private Vector3 m_target;
    private bool m_walks;
    private ClipPlayer? m_clips;

    /// <summary>Metres so far.</summary>
    public float Walked { get; private set; }

    public void WalkTo(Vector3 target)
    {
        m_target = target;
        if (!m_walks)
            Clips?.CrossFade("WalkLoop");
        m_walks = true;
    }

    /// <summary>Plays a movement and stands there afterwards.</summary>
    public void Perform(string clip)
    {
        m_walks = false;
        Clips?.CrossFade(clip);
        Clips?.Queue("Idle");
    }

    private ClipPlayer? Clips => m_clips ??= Object.Get<ClipPlayer>();

    protected override void OnFrameStep()
    {
        if (!m_walks)
            return;
        var way = m_target - Object.Position;
        var step = Speed * Stage.Clock.Delta;
        if (way.Length() <= step)
        {
            Object.Position = m_target;
            Walked += way.Length();
            m_walks = false;
            Clips?.CrossFade("Idle");
            return;
        }
        var direction = Vector3.Normalize(way);
        Object.Position += direction * step;
        Walked += step;
        var facing = Quaternion.CreateFromAxisAngle(Vector3.UnitY, MathF.Atan2(direction.X, direction.Z));
        Object.Rotation = Quaternion.Slerp(Object.Rotation, facing, 1 - MathF.Pow(TurnLeft, Stage.Clock.Delta));
    }
}

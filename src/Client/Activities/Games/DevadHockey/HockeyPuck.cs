using System.Numerics;

namespace Nuvra.Activities.DevadHockey;

/// <summary>Tells what it hits. Nothing brakes it but a limit to its speed.</summary>
public class HockeyPuck : Component
{
    /// <summary>A puck that moves more slowly than this from side to side, in units a second, would stay in the raccoon's half or in the player's corner for ever.</summary>
    private const float SLOW = 15;

    /// <summary>From here on the player's mallet does not get behind it.</summary>
    private const float CORNER = 128;

    /// <summary>Where the table leans, it leans as much as this.</summary>
    private static readonly Vector3 s_lean = new(12, 0, 0);

    [Bind(".")] private Body m_rigidBody = null!;
    [Bind(".")] private Trail m_trail = null!;
    [Bind] private SceneObject m_particleFlash = null!;
    private bool m_isServed;
    private float m_speed;
    private float m_drag;
    private HockeySounds m_sounds = new();

    /// <summary>The name of the goal that it is in.</summary>
    public event Action<string>? ScoreGoalEvent;

    /// <summary>A mallet has touched it: true for the player's.</summary>
    public event Action<bool>? PlayerCollidedLastEvent;

    protected override void OnCreated() => Object.Require<Collider>().Hit += impact => OnHit(impact.Other.Object);

    public void Init(HockeyConfig config)
    {
        m_particleFlash.Active = false;
        (m_speed, m_drag, m_sounds) = (config.puckMaxSpeed, config.puckDrag, config.sounds);
    }

    public void Improve(HockeyConfig config)
    {
        m_speed += config.puckSpeedDelta;
        m_drag += config.puckDragDelta;
    }

    public void Stop() => m_rigidBody.Velocity = m_rigidBody.Spin = Vector3.Zero;

    public void MoveTo(Vector3 place)
    {
        m_rigidBody.Position = place;
        m_trail.Clear();
        m_isServed = false;
    }

    protected override void OnPhysicsStep()
    {
        var velocity = m_rigidBody.Velocity;
        var speed = velocity.Length();
        if (speed > m_speed)
            m_rigidBody.Push(velocity / speed * (m_drag * (m_speed - speed)));
        if (m_isServed && MathF.Abs(velocity.X) < SLOW && m_rigidBody.Position.X is < 0 or > CORNER)
            m_rigidBody.Push(m_rigidBody.Position.X < 0 ? s_lean : -s_lean);
    }

    private void OnHit(SceneObject other)
    {
        m_isServed = true;
        m_particleFlash.Active = false;
        m_particleFlash.Active = true;
        if (other.Tag == Tags.HockeyWall)
            ActivityBase.PlaySound(m_sounds.PuckBounce);
        else if (other.Name.Contains("Player"))
        {
            ActivityBase.PlaySound(m_sounds.PuckHit);
            PlayerCollidedLastEvent?.Invoke(other.Name == "RightPlayer");
        }
        // The speed is that after the bounce: whoever flies out of a goal was in it.
        else if (other.Name == "GoalRight" && m_rigidBody.Velocity.X <= 0 || other.Name == "GoalLeft" && m_rigidBody.Velocity.X >= 0)
            ScoreGoalEvent?.Invoke(other.Name);
    }
}

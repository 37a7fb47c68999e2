using System.Numerics;

namespace Nuvra.Activities.DevadHockey;

/// <summary>Tells what it hits. Nothing brakes it but a limit to its speed.</summary>
public class HockeyPuck : Component
{
    [Bind(".")] private Body m_rigidBody = null!;
    [Bind(".")] private Trail m_trail = null!;
    [Bind] private SceneObject m_particleFlash = null!;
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
    }

    protected override void OnPhysicsStep()
    {
        var velocity = m_rigidBody.Velocity;
        var speed = velocity.Length();
        if (speed > m_speed)
            m_rigidBody.Push(velocity / speed * (m_drag * (m_speed - speed)));
    }

    private void OnHit(SceneObject other)
    {
        m_particleFlash.Active = false;
        m_particleFlash.Active = true;
        if (other.Tag == Tags.HockeyWall)
            SoundEffectManager.Instance?.Play(m_sounds.PuckBounce);
        else if (other.Name.Contains("Player"))
        {
            SoundEffectManager.Instance?.Play(m_sounds.PuckHit);
            PlayerCollidedLastEvent?.Invoke(other.Name == "RightPlayer");
        }
        // The speed is that after the bounce: whoever flies out of a goal was in it.
        else if (other.Name == "GoalRight" && m_rigidBody.Velocity.X <= 0 || other.Name == "GoalLeft" && m_rigidBody.Velocity.X >= 0)
            ScoreGoalEvent?.Invoke(other.Name);
    }
}

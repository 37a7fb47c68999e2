/*
 * Links the computer's mallet to the physics: it gathers what the computer sees into a view, asks
 * the decisions for a move, and applies that move to the body. Three things ask for a move by
 * themselves: each physics step, a hit by the puck, and the puck entering the circle round the
 * mallet. A serve is asked for from outside. Init must come before play, as it hands over the
 * skill and the place to return to.
 */
using System.Numerics;

namespace Nuvra.Activities.DevadHockey;

/// <summary>Moves the left mallet as <see cref="HockeyDecisions"/> say.</summary>
public class HockeyAI : Component
{
    [Bind(".")] private Body m_rigidBody = null!;
    [Bind(".")] private HockeyPlayer m_player = null!;
    [Bind("HockeyAiRadius")] private HockeyAiRadius m_aiRadius = null!;
    [Bind("../Puck")] private Body m_puck = null!;
    private HockeyDecisions m_decisions = null!;
    private HockeyConfig m_config = new();

    /// <summary>
    /// Built anew at each use, so that every decision sees the present positions and speeds.
    /// </summary>
    private HockeyView View => new(ToFlat(m_puck.Position), ToFlat(m_puck.Velocity), ToFlat(m_rigidBody.Position), m_player.zone.Contains(m_puck.Position));

    protected override void OnCreated()
    {
        m_decisions = new HockeyDecisions(() => Stage.Random.Range(0f, 1f));
        Object.Require<Collider>().Hit += impact =>
        {
            // Walls and other things also hit the mallet; only the puck matters here.
            if (impact.Other.Object.Name == m_puck.Object.Name)
                Do(m_decisions.Touch(View));
        };
        m_aiRadius.PuckCame += () => Do(m_decisions.Notice(View));
    }

    /// <summary>Begins with the skill that the configuration gives it.</summary>
    public void Init(HockeyConfig config, Vector2 start)
    {
        // Kept because Improve takes its steps from it. The skill itself grows in the decisions,
        // so another Init puts it back to the configured values.
        m_config = config;
        (m_decisions.start, m_decisions.speed, m_decisions.force) = (start, config.aiSpeed, config.aiForce);
        (m_decisions.trackDistance, m_decisions.distanceFromStart, m_decisions.attackChance) = (config.trackDistance, config.distanceFromStart, config.aiAttackChance);
        m_aiRadius.SetRadius(config.aiRadius);
        SetStateToIdle();
    }

    /// <summary>The player has scored, and it wakes up a little more.</summary>
    public void Improve()
    {
        // The steps add up: an attack chance of 0.4 with a delta of 0.1 is 0.7 after three calls.
        m_decisions.speed += m_config.aiSpeedDelta;
        m_decisions.force += m_config.aiForceDelta;
        m_decisions.trackDistance += m_config.trackDelta;
        m_decisions.attackChance += m_config.aiAttackChanceDelta;
    }

    /// <summary>
    /// Gives no move, so the mallet keeps the velocity it has.
    /// </summary>
    public void SetStateToDisabled() => m_decisions.Rest();

    public void SetStateToIdle() => m_decisions.Wait();

    /// <summary>
    /// The shove is aimed from where puck and mallet are now, so both must be in place before this
    /// call. Steps do nothing more until the mallet meets a puck.
    /// </summary>
    public void SetStateToStarting() => Do(m_decisions.Serve(View));

    protected override void OnPhysicsStep() => Do(m_decisions.Step(View));

    private void Do(HockeyMove move)
    {
        // No velocity means that the mallet keeps its own, while a velocity of zero stops it. An
        // empty move therefore changes nothing, as its push is zero too.
        if (move.Velocity is { } velocity)
            m_rigidBody.Velocity = new Vector3(velocity, 0);
        m_rigidBody.Push(new Vector3(move.Push, 0));
    }

    private static Vector2 ToFlat(Vector3 place) => new(place.X, place.Y);
}

/// <summary>A circle round the computer's mallet that tells when the puck comes near.</summary>
public class HockeyAiRadius : Component
{
    /// <summary>
    /// Its radius is scaled along with the object, so SetRadius divides by the scale: 100 units at
    /// a scale of 2 need a radius of 50.
    /// </summary>
    [Bind(".")] private SphereCollider m_circle = null!;

    public event Action? PuckCame;

    /// <param name="radius">In units of the world.</param>
    public void SetRadius(float radius) => m_circle.Radius = radius / Object.Scale.X;

    protected override void OnCreated() => m_circle.Entered += other =>
    {
        if (other.Object.Name == "Puck")
            PuckCame?.Invoke();
    };
}

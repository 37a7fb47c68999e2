using System.Numerics;

namespace Nuvra.Activities.DevadHockey;

/// <summary>What the computer sees of the table.</summary>
/// <param name="PuckInZone">The puck is in the computer's half.</param>
public readonly record struct HockeyView(Vector2 Puck, Vector2 PuckVelocity, Vector2 Mallet, bool PuckInZone)
{
    /// <summary>The player sits on the right.</summary>
    public bool PuckOnRight => Puck.X > Mallet.X;
    public bool PuckMovingRight => PuckVelocity.X > 0;
}

/// <summary>What it does with its mallet: a new velocity, or a push, or nothing.</summary>
public readonly record struct HockeyMove(Vector2? Velocity, Vector2 Push)
{
    public static HockeyMove Go(Vector2 velocity) => new(velocity, default);

    public static HockeyMove Shove(Vector2 force) => new(null, force);
}

/// <summary>How the computer plays: it serves, goes home, follows the puck up and down, and strikes when it dares to.</summary>
/// <param name="chance">Draws a number from 0 to 1.</param>
public sealed class HockeyDecisions(Func<float> chance)
{
    public enum State
    {
        Disabled = 0,

        /// <summary>The puck is on its way to the other side.</summary>
        Idle = 1,

        /// <summary>It has shoved its mallet towards a resting puck, and waits until they meet.</summary>
        Starting = 2,
        Attacking = 3,
        Defending = 4,
    }

    /// <summary>A serve may miss the puck's middle by so many units.</summary>
    private const float SERVE_SCATTER = 10;

    public State state { get; private set; }
    public Vector2 start { get; set; }
    public float speed { get; set; }
    public float force { get; set; }
    public float trackDistance { get; set; }
    public float distanceFromStart { get; set; }

    /// <summary>At 1 and above it always strikes.</summary>
    public float attackChance { get; set; }

    public void Rest() => state = State.Disabled;

    public void Wait() => state = State.Idle;

    public HockeyMove Serve(in HockeyView view)
    {
        state = State.Starting;
        return HockeyMove.Shove((view.Puck - view.Mallet + new Vector2(0, SERVE_SCATTER * (chance() * 2 - 1))) * force);
    }

    /// <summary>Once in each physics step.</summary>
    public HockeyMove Step(in HockeyView view)
    {
        switch (state)
        {
            case State.Idle when view.PuckMovingRight:
                var way = start - view.Mallet;
                return HockeyMove.Go(way.Length() >= distanceFromStart && way != default ? Vector2.Normalize(way) * speed : default);
            case State.Idle:
                state = State.Defending;
                break;
            case State.Attacking when view.PuckInZone:
                return TryAttack(view);
            case State.Attacking:
                state = State.Idle;
                break;
            case State.Defending:
                if (view.PuckMovingRight)
                    state = State.Idle;
                var distance = Vector2.Distance(view.Puck, view.Mallet);
                if (distance <= trackDistance && distance > 0)
                    return HockeyMove.Go(new Vector2(0, (view.Puck.Y - view.Mallet.Y) * speed / distance));
                break;
        }
        return default;
    }

    /// <summary>Its mallet has met the puck.</summary>
    public HockeyMove Touch(in HockeyView view)
    {
        if (state == State.Idle && view.PuckOnRight)
            return TryAttack(view);
        state = State.Idle;
        return default;
    }

    /// <summary>The puck has come near.</summary>
    public HockeyMove Notice(in HockeyView view) =>
        view.PuckOnRight && state is not (State.Starting or State.Disabled) ? TryAttack(view) : default;

    private HockeyMove TryAttack(in HockeyView view)
    {
        if (chance() > attackChance)
            return default;
        state = State.Attacking;
        return HockeyMove.Shove((view.Puck - view.Mallet) * force);
    }
}

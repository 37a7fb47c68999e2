/*
 * Moves and scales one orb according to its state. Launch, MoveTo, Fall and Disappear store what
 * the motion needs and then set the state; OnStep carries it on each frame, with m_timer as the
 * measure of progress. Flights end when they meet something other than a wall, timed motions when
 * their duration is over, and both return to Idle. Others, such as the launcher, watch idle to
 * learn that an orb has arrived.
 */
using System.Numerics;

namespace Nuvra.Activities.GachaPop;

/// <summary>One orb. Its colour is its object's name.</summary>
public class GachaPopOrb : StateComponent<GachaPopOrb.State>
{
    public enum State
    {
        Idle = 0,
        Launched = 1,
        Moving = 2,
        Appearing = 3,
        Disappearing = 4,
        Falling = 5,
    }

    /// <summary>
    /// An average, since the fall speeds up: a drop of 5 takes 0.5 seconds.
    /// </summary>
    private const float FALL_SPEED = 10;
    private const float APPEAR_TIME = 0.15f;
    private const float DISAPPEAR_TIME = 0.25f;

    /// <summary>
    /// Off while the orb falls or disappears, so that it stops no shot; Renew turns it on again.
    /// </summary>
    [Bind(".")] private SphereCollider m_collider = null!;
    private Vector3 m_moveOriginPosition;
    private Vector3 m_moveTargetPosition;
    private float m_moveDuration;
    /// <summary>
    /// A struct that Fly changes in place. If it were readonly, each call would work on a copy and
    /// the orb would not advance.
    /// </summary>
    private GachaPopFlight m_flight;
    private float m_launchForceMagnitude;

    /// <summary>Its cell, while it hangs on the board.</summary>
    public int x { get; set; }
    public int y { get; set; }

    public bool idle => m_state == State.Idle;

    /// <summary>Comes back from the pool, as new.</summary>
    public virtual void Renew()
    {
        m_collider.Enabled = true;
        Object.Rotation = Quaternion.Identity;
        SetState(State.Idle);
    }

    /// <param name="direction">Where it flies.</param>
    /// <param name="force">How far in a second.</param>
    public void Launch(Vector3 direction, float force)
    {
        var place = Object.Position;
        m_flight = new GachaPopFlight(new Vector2(place.X, place.Y), new Vector2(direction.X, direction.Y));
        m_launchForceMagnitude = force;
        SetState(State.Launched);
    }

    public void MoveTo(Vector3 position, float duration)
    {
        // Reads the present position as the start, so a move that interrupts another goes on from
        // where the orb is.
        Begin(position, duration);
        SetState(State.Moving);
    }

    public void Fall(Vector3 target)
    {
        m_collider.Enabled = false;
        Begin(target, Math.Abs(target.Y - Object.Position.Y) / FALL_SPEED);
        SetState(State.Falling);
    }

    public void Disappear()
    {
        m_collider.Enabled = false;
        SetState(State.Disappearing);
    }

    /// <summary>
    /// Each state but Appearing starts at full size, so an orb interrupted while growing is whole
    /// at once.
    /// </summary>
    protected override void OnEnter(State state) => Object.LocalScale = state == State.Appearing ? Vector3.Zero : Vector3.One;

    protected override void OnStep()
    {
        switch (m_state)
        {
            case State.Launched:
                // Speed becomes this frame's distance: 20 a second over 0.02 seconds is 0.4.
                Fly(m_launchForceMagnitude * App.Clock.Delta);
                break;
            case State.Moving:
                Object.Position = Vector3.Lerp(m_moveOriginPosition, m_moveTargetPosition, Share(m_moveDuration, EasingType.LINEAR));
                StopAfter(m_moveDuration);
                break;
            case State.Appearing:
                // No StopAfter here: the state lasts until another call, such as MoveTo or Launch,
                // replaces it.
                Object.LocalScale = new Vector3(Share(APPEAR_TIME, EasingType.OUT_QUADRATIC));
                break;
            case State.Disappearing:
                Object.LocalScale = new Vector3(1 - Share(DISAPPEAR_TIME, EasingType.OUT_QUADRATIC));
                // Entering Idle sets full size through OnEnter within this call, so the scale has
                // to be set to zero again afterwards.
                StopAfter(DISAPPEAR_TIME);
                // It is taken away a frame later, and shall not come back for that.
                if (idle)
                    Object.LocalScale = Vector3.Zero;
                break;
            case State.Falling:
                var target = m_moveTargetPosition;
                // Sideways evenly, downwards ever faster, which bends the way like a throw: at
                // half time X has done 0.5 of its way and Y 0.25.
                Object.Position = new Vector3(
                    float.Lerp(m_moveOriginPosition.X, target.X, Share(m_moveDuration, EasingType.LINEAR)),
                    float.Lerp(m_moveOriginPosition.Y, target.Y, Share(m_moveDuration, EasingType.IN_QUADRATIC)), m_moveOriginPosition.Z);
                StopAfter(m_moveDuration);
                break;
        }
    }

    private void Fly(float length)
    {
        // One frame may hold several legs: with 0.4 to fly and a wall after 0.1, the other 0.3
        // follow in the new direction. Meeting anything else sets Idle, which ends the loop and
        // drops the rest.
        while (length > 0 && m_state == State.Launched)
            if (!m_flight.Fly(m_collider, ref length))
                SetState(State.Idle);
        // Set after the loop, so the orb also rests exactly where it was stopped.
        Object.Position = new Vector3(m_flight.Place, 0);
    }

    private void Begin(Vector3 target, float duration)
    {
        m_moveOriginPosition = Object.Position;
        m_moveTargetPosition = target;
        m_moveDuration = duration;
    }

    /// <summary>How much of a change is done, 0 to 1.</summary>
    private float Share(float duration, EasingType easing) => Easing.Apply(0, 1, m_timer, duration, easing);

    private void StopAfter(float duration)
    {
        if (m_timer >= duration)
            SetState(State.Idle);
    }
}

/*
 * Carries up to two orbs, one at the launch point and one waiting, and turns pointer positions
 * into a barrel angle and an aiming line. Launch empties the first place, and the next LoadOrb
 * moves the waiting orb up before it puts the new one behind it. Swaps and pushes exchange the
 * fields at once in OnEnter, while the orbs still travel; OnStep returns to Idle when they have
 * arrived. Until then PointTowards refuses to aim.
 */
using System.Numerics;

namespace Nuvra.Activities.GachaPop;

/// <summary>Holds the orb that is shot next and the one after it, and turns to where the player points.</summary>
public class GachaPopLauncher : StateComponent<GachaPopLauncher.State>
{
    /// <summary>
    /// SwappingOrb and PushingSecondary end by themselves in OnStep; Aiming lasts until StopAiming,
    /// a swap or Clear.
    /// </summary>
    public enum State
    {
        Idle = 0,

        /// <summary>The two orbs change places.</summary>
        SwappingOrb = 1,

        /// <summary>The waiting orb moves up.</summary>
        PushingSecondary = 2,
        Aiming = 3,
    }

    /// <summary>Degrees; 90 is straight up.</summary>
    private const float ANGLE_MIN = 40;
    private const float ANGLE_MAX = 140;
    private const float ORB_PUSH_TIME = 0.15f;
    private const float LAUNCH_FORCE = 20;

    [Bind("LauncherShaft")] private SceneObject m_launcher = null!;
    [Bind] private SceneObject m_launchPoint = null!;
    [Bind] private SceneObject m_secondaryPoint = null!;
    [Bind("AimingArrow")] private GachaPopAimingArrow m_aim = null!;
    /// <summary>
    /// Null from Launch until the waiting orb moves up.
    /// </summary>
    private GachaPopOrb? m_primary;
    private GachaPopOrb? m_secondary;

    public bool idle => m_state == State.Idle;
    public bool aiming => m_state == State.Aiming;

    protected override void OnCreated()
    {
        App.Log.Info($"{Object.Name} launch point: {m_launchPoint.Position}");
        App.Log.Info($"{Object.Name} secondary point: {m_secondaryPoint.Position}");
    }

    public void SetAimParameters(float aimLength, float aimFadeDistance) => m_aim.Init(aimLength, aimFadeDistance);

    /// <summary>Takes the orb that comes next.</summary>
    public void LoadOrb(GachaPopOrb? orb)
    {
        if (orb == null)
            return;
        if (m_primary == null && m_secondary == null)
        {
            m_primary = orb;
            Put(orb, m_launchPoint);
            return;
        }
        // SetState must have run OnEnter by the time it returns: the waiting orb has to be in
        // m_primary before m_secondary is overwritten.
        if (m_primary == null)
            SwapOrbs();
        m_secondary = orb;
        Put(orb, m_secondaryPoint);
        orb.SetState(GachaPopOrb.State.Appearing);
    }

    /// <summary>
    /// Both ways use the waiting orb without a check, so m_secondary must not be null here.
    /// </summary>
    public void SwapOrbs() => SetState(m_primary == null ? State.PushingSecondary : State.SwappingOrb);

    /// <summary>Takes a bomb, which is always ready at once: only who is aiming already shoots first.</summary>
    public void ReplaceOrb(GachaPopOrb orb)
    {
        if (m_state == State.Aiming)
        {
            // The orb being aimed stays; the bomb takes the place of the waiting one.
            Remove(m_secondary);
            m_secondary = orb;
            Put(orb, m_secondaryPoint);
        }
        else
        {
            if (m_state == State.SwappingOrb)
                Stop(m_secondary!);
            else if (m_state == State.PushingSecondary)
            {
                // It goes back to where another one waits by now.
                Remove(m_secondary);
                // m_primary is emptied after this, or the Remove below would hide the very orb
                // that was just sent back.
                m_secondary = m_primary;
                m_primary = null;
                Stop(m_secondary!);
            }
            Remove(m_primary);
            m_primary = orb;
            Put(orb, m_launchPoint);
            // Cuts short a swap or push. OnStep would otherwise wait for the new orb to become
            // idle, which Appearing never does by itself.
            SetState(State.Idle);
        }
        orb.SetState(GachaPopOrb.State.Appearing);
    }

    public void AimAtAngle(float angle) => m_launcher.Euler = new Vector3(0, 0, Math.Clamp(angle, ANGLE_MIN, ANGLE_MAX));

    public void AimTowards(Vector3 point)
    {
        // PointTowards stands first so that the barrel keeps turning while already Aiming.
        if (PointTowards(point) && m_state == State.Idle)
            SetState(State.Aiming);
    }

    /// <summary>Barrel and line follow the pointer, pressed or not.</summary>
    public bool PointTowards(Vector3 point)
    {
        var way = point - Object.Position;
        if (m_state is not (State.Idle or State.Aiming) || way.X == 0 && way.Y == 0)
            return false;
        // Atan2 gives -180 to 180. A pointer at the lower left, say -135, becomes 225 and is
        // clamped to 140; unchanged, it would be clamped to 40, on the right.
        var angle = MathF.Atan2(way.Y, way.X) / Poses.DegreesToRadians;
        // Below, too, left is left.
        AimAtAngle(angle < -90 ? angle + 360 : angle);
        if (m_primary == null)
            return false;
        // The orb hangs on the turning launch point; this keeps it upright.
        m_primary.Object.Rotation = Quaternion.Identity;
        m_aim.Activate(m_primary);
        // Uses the barrel's direction after clamping, not the pointer's, because Launch shoots
        // along the same vector.
        m_aim.Aim(m_launchPoint.Up);
        return true;
    }

    public void StopAiming()
    {
        // Outside the check, since PointTowards shows the line in Idle too.
        m_aim.Reset();
        if (m_state == State.Aiming)
            SetState(State.Idle);
    }

    /// <summary>Shoots; there must be an orb.</summary>
    public GachaPopOrb Launch()
    {
        var orb = m_primary!;
        m_primary = null;
        // Takes the orb off the barrel, so that later turns do not carry it along.
        orb.Object.SetParent(Object.Parent);
        orb.Launch(m_launchPoint.Up, LAUNCH_FORCE);
        return orb;
    }

    public void Clear()
    {
        Remove(m_primary);
        Remove(m_secondary);
        m_primary = m_secondary = null;
        // OnStep reads the orbs during a swap or push, so those states must end once the fields
        // are null.
        SetState(State.Idle);
    }

    protected override void OnEnter(State state)
    {
        switch (state)
        {
            case State.SwappingOrb:
                m_aim.Reset();
                (m_primary, m_secondary) = (m_secondary, m_primary);
                Push(m_primary!, m_launchPoint);
                Push(m_secondary!, m_secondaryPoint);
                break;
            case State.PushingSecondary:
                (m_primary, m_secondary) = (m_secondary, null);
                // The waiting place is free from here on, so LoadOrb can fill it while this orb
                // still moves.
                m_primary!.MoveTo(m_launchPoint.Position, ORB_PUSH_TIME);
                break;
        }
    }

    protected override void OnStep()
    {
        if (m_state == State.SwappingOrb && m_primary!.idle && m_secondary!.idle)
            SetState(State.Idle);
        else if (m_state == State.PushingSecondary && m_primary!.idle)
        {
            // Unlike in Push, the parent changes only on arrival.
            m_primary.Object.SetParent(m_launchPoint);
            SetState(State.Idle);
        }
    }

    private static void Push(GachaPopOrb orb, SceneObject point)
    {
        orb.Object.SetParent(point);
        orb.MoveTo(point.Position, ORB_PUSH_TIME);
    }

    private static void Put(GachaPopOrb orb, SceneObject point)
    {
        orb.Object.SetParent(point);
        // Comes after SetParent, because zero is measured from the new parent.
        orb.Object.LocalPosition = Vector3.Zero;
        orb.Object.Rotation = Quaternion.Identity;
    }

    /// <summary>An orb that was on its way waits at once.</summary>
    private void Stop(GachaPopOrb orb)
    {
        // Leaves Moving, whose next step would pull the orb away from where Put sets it.
        orb.SetState(GachaPopOrb.State.Idle);
        Put(orb, m_secondaryPoint);
    }

    private static void Remove(GachaPopOrb? orb)
    {
        if (orb != null)
            orb.Object.Active = false;
    }
}

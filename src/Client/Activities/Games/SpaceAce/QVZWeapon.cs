using System.Numerics;
using QVZ.Types;

namespace QVZ;

/// <summary>Turns to its target and shoots by itself, in bursts.</summary>
public class QVZWeapon : Component
{
    private QVZCopies m_copies = null!;
    private SceneObject? m_target;
    private float m_burstDelayCount;
    private int m_burstShotsCount;
    private float m_shotRateCount;
    private int m_sequenceIndex;
    private bool m_isShooting = true;

    [Field] public List<WeaponSlot> weaponSlots { get; set; } = [];

    /// <summary>Seconds before each burst.</summary>
    [Field] public float burstDelay { get; set; }
    [Field] public int burstShots { get; set; } = 1;

    /// <summary>Seconds between two shots.</summary>
    [Field] public float shotRate { get; set; } = 0.5f;

    /// <summary>One slot after another, not all at once.</summary>
    [Field] public bool shootInSequence { get; set; }
    [Field] public string targetTag { get; set; } = Tags.Enemy;
    [Field] public bool lookAtTarget { get; set; } = true;

    /// <summary>Degrees a second for one that does not aim.</summary>
    [Field] public float rotateSpeed { get; set; }
    [Field] public string audioShoot { get; set; } = "";

    /// <summary>Puts a copy of a weapon on a craft.</summary>
    public static QVZWeapon Mount(SceneObject original, SceneObject craft, string targetTag)
    {
        // Once it is on it looks for a target, and has to know which.
        original.Active = false;
        var made = original.Copy(craft);
        made.LocalPosition = Vector3.Zero;
        var weapon = made.Require<QVZWeapon>();
        weapon.targetTag = targetTag;
        made.Active = true;
        return weapon;
    }

    protected override void OnCreated() => m_copies = Object.GetAbove<QVZCopies>()!;

    /// <summary>As new: the enemy that carries it is used again.</summary>
    protected override void OnEnabled()
    {
        m_target = Stage.Lookup.ByTag(targetTag);
        (m_burstDelayCount, m_burstShotsCount, m_sequenceIndex) = (0, 0, 0);
        StartShooting();
    }

    protected override void OnFrameStep()
    {
        if (m_target is not { Live: true })
            return;
        var delta = Stage.Clock.Delta;
        if (lookAtTarget)
            Object.Euler = new Vector3(0, 0, QVZCraft.AngleTo(Object.Position, m_target.Position));
        else
            Object.Turn(new Vector3(0, 0, rotateSpeed * delta));
        if (!m_isShooting || (m_burstDelayCount += delta) < burstDelay)
            return;
        if (m_burstShotsCount >= burstShots)
        {
            m_burstShotsCount = 0;
            m_burstDelayCount = 0;
            return;
        }
        if ((m_shotRateCount += delta) < shotRate)
            return;
        m_burstShotsCount++;
        m_shotRateCount = 0;
        if (shootInSequence)
        {
            Shoot(weaponSlots[m_sequenceIndex]);
            m_sequenceIndex = (m_sequenceIndex + 1) % weaponSlots.Count;
        }
        else
            foreach (var slot in weaponSlots)
                Shoot(slot);
        ActivityBase.PlaySound(audioShoot);
    }

    private void Shoot(WeaponSlot slot) =>
        m_copies.Make(slot.shotObject, m_copies.Object.FromWorld(slot.muzzle.Position), slot.muzzle.Euler.Z).Require<QVZShot>().SetTargetTag(targetTag);

    public void StartShooting()
    {
        m_isShooting = true;
        m_shotRateCount = 0;
    }

    public void StopShooting() => m_isShooting = false;

    public void SetTarget(SceneObject target) => m_target = target;
}

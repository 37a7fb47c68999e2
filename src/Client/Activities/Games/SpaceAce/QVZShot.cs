using System.Numerics;

namespace QVZ;

/// <summary>Flies along its own rotation until it hits or its time is up.</summary>
public class QVZShot : Component
{
    private float m_initRotation;
    private float m_speed;
    private float m_left;

    [Field] public float speed { get; set; } = 10;
    [Field] public float speedMax { get; set; } = 20;
    [Field] public float acceleration { get; set; } = 1;
    [Field] public float damage { get; set; } = 1;
    [Field] public SceneObject? hitEffect { get; set; }
    [Field] public bool createEffectOnTarget { get; set; }
    [Field] public SceneObject? shieldHitEffect { get; set; }
    [Field] public float removeAfter { get; set; } = 3;

    /// <summary>Otherwise it goes on, and does damage in each physics step of the contact.</summary>
    [Field] public bool removeOnContact { get; set; } = true;
    [Field] public string targetTag { get; set; } = Tags.Enemy;

    /// <summary>Degrees to both sides, for one that weaves.</summary>
    [Field] public float sineRange { get; set; }
    [Field] public float sineSpeed { get; set; }
    [Field] public float sinePhase { get; set; }

    protected override void OnCreated()
    {
        var collider = Object.Require<Collider>();
        collider.Entered += Touch;
        collider.Stayed += Touch;
    }

    protected override void OnEnabled()
    {
        m_initRotation = Object.LocalEuler.Z;
        m_speed = speed;
        m_left = removeAfter;
    }

    protected override void OnFrameStep()
    {
        var delta = Stage.Clock.Delta;
        if ((m_left -= delta) <= 0)
        {
            Object.Active = false;
            return;
        }
        m_speed = m_speed < speedMax ? m_speed + acceleration * delta : speedMax;
        Object.LocalPosition += QVZCraft.Way(Object.LocalEuler.Z) * (m_speed * delta);
        if (sineRange != 0)
            Object.LocalEuler = new Vector3(0, 0, m_initRotation + MathF.Sin((Stage.Clock.Time + sinePhase) * sineSpeed) * sineRange);
    }

    private void Touch(Collider other)
    {
        var target = other.Object;
        // Two that are hit in the same step: the first one has it.
        if (!Running || target.Tag != targetTag)
            return;
        target.Send("DamageShield", damage);
        if (shieldHitEffect != null)
        {
            Place(shieldHitEffect, Object.LocalPosition, QVZCraft.AngleTo(Object.LocalPosition, target.LocalPosition));
            target.Send("ShieldHitEffect", shieldHitEffect);
        }
        if (hitEffect != null)
        {
            Place(hitEffect, createEffectOnTarget ? target.LocalPosition : Object.LocalPosition, Object.LocalEuler.Z);
            target.Send("HitEffect", hitEffect);
        }
        if (removeOnContact)
            Object.Active = false;
    }

    private static void Place(SceneObject effect, Vector3 place, float angle)
    {
        effect.LocalPosition = place;
        effect.LocalEuler = new Vector3(0, 0, angle);
    }

    public void SetTargetTag(string tag) => targetTag = tag;
}

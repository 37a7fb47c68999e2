using System.Numerics;

namespace QVZ;

/// <summary>What the rocket and its enemies have in common: a shield before their health, bars, effects and an end.</summary>
public abstract class QVZCraft : Component
{
    private const float LOW_HEALTH = 0.2f;

    private ClipPlayer? m_clips;

    [Field] public float health { get; set; } = 100;
    [Field] public float shield { get; set; }
    [Field] public ProgressBar? healthBar { get; set; }
    [Field] public ProgressBar? shieldBar { get; set; }

    /// <summary>A part of the craft that shows while little health is left.</summary>
    [Field] public SceneObject? lowHealthEffect { get; set; }

    /// <summary>A part that flashes when the shield is hit, and goes by itself.</summary>
    [Field] public SceneObject? shieldEffect { get; set; }
    [Field] public SceneObject? deathEffect { get; set; }
    [Field] public SceneObject? meleeEffect { get; set; }
    [Field] public float meleeDamage { get; set; } = 1;
    [Field] public float speed { get; set; } = 3;

    /// <summary>Seconds between the end of its health and its own.</summary>
    [Field] public float removeDeadTime { get; set; }
    [Field] public string defaultAnimation { get; set; } = "";
    [Field] public string hitAnimation { get; set; } = "";
    [Field] public string audioMelee { get; set; } = "";

    public float healthMax { get; private set; }
    public float shieldMax { get; private set; }
    public bool isDead { get; protected set; }

    /// <summary>All that flies hangs below the same object, so places are counted from there.</summary>
    protected QVZCopies Copies { get; private set; } = null!;

    protected override void OnCreated()
    {
        Copies = Object.GetAbove<QVZCopies>()!;
        m_clips = Object.Get<ClipPlayer>();
        healthMax = health;
        shieldMax = shield;
    }

    /// <summary>As good as new: copies are used again.</summary>
    protected override void OnEnabled()
    {
        health = healthMax;
        shield = shieldMax;
        isDead = false;
        ShowHealth();
        UpdateBar(shieldBar, shield, shieldMax);
        if (shieldEffect != null)
            shieldEffect.Active = false;
    }

    /// <summary>A shot has hit. What is more than the shield holds is lost.</summary>
    public void DamageShield(float damage)
    {
        if (shield <= 0)
        {
            ChangeHealth(-damage);
            return;
        }
        shield -= damage;
        UpdateBar(shieldBar, shield, shieldMax);
        OnHit();
    }

    /// <summary>Below 0 it is damage.</summary>
    public void ChangeHealth(float change)
    {
        health = Math.Min(health + change, healthMax);
        if (change < 0)
            OnHit();
        Run(FollowHealth(change < 0));
    }

    public void ShieldHitEffect(SceneObject effect)
    {
        if (shield <= 0)
            return;
        Copies.Make(effect, effect.LocalPosition, effect.LocalEuler.Z);
        if (shieldEffect == null)
            return;
        shieldEffect.Active = false;
        shieldEffect.Active = true;
        shieldEffect.Euler = effect.Euler + new Vector3(0, 0, 180);
    }

    public void HitEffect(SceneObject effect)
    {
        if (shield <= 0)
            Copies.Make(effect, effect.LocalPosition, effect.LocalEuler.Z);
    }

    /// <summary>Shield or health were damaged.</summary>
    protected virtual void OnHit() { }

    /// <summary>Its health has come to an end, once.</summary>
    protected abstract IEnumerator<Wait> Die();

    /// <summary>A bump between the two, with its sound.</summary>
    protected void MeleeEffect(SceneObject other)
    {
        if (meleeEffect != null)
            Copies.Make(meleeEffect, (Object.LocalPosition + other.LocalPosition) / 2);
        ActivityBase.PlaySound(audioMelee);
    }

    protected static void UpdateBar(ProgressBar? bar, float value, float most)
    {
        if (bar != null)
            bar.Value = most > 0 ? value / most : 0;
    }

    private void ShowHealth()
    {
        UpdateBar(healthBar, health, healthMax);
        if (lowHealthEffect != null)
            lowHealthEffect.Active = health < LOW_HEALTH * healthMax;
    }

    private IEnumerator<Wait> FollowHealth(bool wasHurt)
    {
        if (wasHurt && m_clips != null && hitAnimation.Length > 0)
        {
            m_clips.Stop();
            m_clips.Play(hitAnimation);
            if (defaultAnimation.Length > 0)
            {
                yield return Wait.Seconds(m_clips.LengthOf(hitAnimation));
                m_clips.Play(defaultAnimation);
            }
        }
        ShowHealth();
        if (health > 0 || isDead)
            yield break;
        isDead = true;
        Run(Die());
    }

    /// <summary>Degrees from one place to another.</summary>
    public static float AngleTo(Vector3 from, Vector3 to) => MathF.Atan2(to.Y - from.Y, to.X - from.X) / Poses.DegreesToRadians;

    public static Vector3 Way(float angle)
    {
        var (sin, cos) = MathF.SinCos(angle * Poses.DegreesToRadians);
        return new Vector3(cos, sin, 0);
    }
}

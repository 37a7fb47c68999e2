using System.Numerics;

namespace QVZ;

/// <summary>The cardboard rocket: it flies to the pointer and shoots at whatever is nearest.</summary>
public class QVZPlayer : QVZCraft
{
    private const float BANK = 3;
    private const float GHOST_ALPHA = 0.3f;

    /// <summary>The pilot's faces, and the seconds for which he makes one.</summary>
    private const string CALM = "pilot_calm";
    private const float FACE_TIME = 0.7f;

    [Bind("Base")] private SceneObject m_base = null!;
    [Bind("Pilot")] private SpriteWidget m_pilot = null!;
    private Collider m_collider = null!;
    private QVZWeapon? m_weapon;
    private SceneObject? m_target;
    private Vector3 m_targetPosition;
    private Rect m_spawnArea;
    private float m_rechargeDelayCount;
    private float m_faceTime;
    private (float Melee, float MagnetRange, float MagnetSpeed) m_plain;

    public QVZPlayer() => (shield, removeDeadTime) = (100, 2.5f);

    [Field] public Rect moveArea { get; set; } = new(-9, -5, 9, 5);
    [Field] public float rechargeSpeed { get; set; } = 10;

    /// <summary>Seconds without damage before the shield fills again.</summary>
    [Field] public float rechargeDelay { get; set; } = 2;
    [Field] public List<SceneObject> weapons { get; set; } = [];
    [Field] public int weaponIndex { get; set; }
    [Field] public string targetTag { get; set; } = Tags.Enemy;

    /// <summary>How far it pulls pick-ups; 0 for not at all.</summary>
    [Field] public float magnetRange { get; set; }
    [Field] public float magnetSpeed { get; set; } = 1;
    [Field] public string magnetTag { get; set; } = Tags.Magnet;

    protected override void OnCreated()
    {
        base.OnCreated();
        m_targetPosition = Object.LocalPosition;
        m_plain = (meleeDamage, magnetRange, magnetSpeed);
        m_collider = Object.Require<Collider>();
        m_collider.Entered += Touch;
        SetWeapon(weaponIndex);
    }

    /// <summary>Ready for the next play, whatever pick-ups have changed.</summary>
    public void Refill(float plainSpeed)
    {
        StopCoroutines();
        speed = plainSpeed;
        (meleeDamage, magnetRange, magnetSpeed) = m_plain;
        m_target = null;
        ToggleGhost(0);
        SetWeapon(0);
        OnEnabled();
        m_base.Active = true;
        ShowFace(CALM);
    }

    protected override void OnFrameStep()
    {
        if (isDead)
            return;
        var delta = Stage.Clock.Delta;
        FlyTo(FindPointer(), delta);
        FindTarget();
        if (m_rechargeDelayCount < rechargeDelay)
            m_rechargeDelayCount += delta;
        else if (shield < shieldMax)
        {
            shield = Math.Min(shield + rechargeSpeed * delta, shieldMax);
            UpdateBar(shieldBar, shield, shieldMax);
        }
        QVZMagnet.Pull(Object, magnetTag, magnetRange, magnetSpeed * delta);
        if (m_faceTime > 0 && (m_faceTime -= delta) <= 0)
            ShowFace(CALM);
    }

    /// <summary>Without a pointer in the window it flies on to where the last one was.</summary>
    private Vector3 FindPointer()
    {
        if (Stage.Input.Pointer != default && Stage.Cameras.ForLayer(Layers.Interface) is { } camera)
            m_targetPosition = Object.Parent!.FromWorld(camera.ToWorld(Stage.Input.Pointer, 0)) with { Z = 0 };
        return m_targetPosition;
    }

    private void FlyTo(Vector3 target, float delta)
    {
        var place = Object.LocalPosition;
        var way = (target - place) with { Z = 0 };
        var step = speed * delta;
        place += way.Length() > step * 4 ? Vector3.Normalize(way) * step : way * Math.Min(1, step * 2);
        if (Stage.Clock.Scale > 0)
            Object.LocalEuler = new Vector3(0, 0, (place.X - target.X) * BANK);
        Object.LocalPosition = place with { X = Math.Clamp(place.X, moveArea.X, moveArea.Width), Y = Math.Clamp(place.Y, moveArea.Y, moveArea.Height) };
    }

    /// <summary>Whatever in the picture is nearest. One that leaves it stays the target until another is nearer.</summary>
    private void FindTarget()
    {
        var place = Object.LocalPosition;
        if (m_target is not { Live: true })
            m_target = null;
        var all = Stage.Lookup.AllByTag(targetTag);
        for (var i = 0; i < all.Count; i++)
        {
            var at = all[i].LocalPosition;
            if (at.X > m_spawnArea.X && at.X < m_spawnArea.Width && at.Y > m_spawnArea.Y && at.Y < m_spawnArea.Height
                && (m_target == null || Vector3.DistanceSquared(at, place) < Vector3.DistanceSquared(m_target.LocalPosition, place)))
                m_target = all[i];
        }
        if (m_target != null)
            m_weapon?.SetTarget(m_target);
    }

    private void Touch(Collider other)
    {
        if (other.Object.Tag != targetTag)
            return;
        other.Object.Send("ChangeHealth", -meleeDamage);
        MeleeEffect(other.Object);
    }

    protected override void OnHit()
    {
        m_rechargeDelayCount = 0;
        ShowFace("pilot_ouch", FACE_TIME);
    }

    /// <summary>The pilot keeps his weapon, which goes on shooting at its last target.</summary>
    protected override IEnumerator<Wait> Die()
    {
        m_base.Active = false;
        if (deathEffect != null)
            Copies.Make(deathEffect, Object.LocalPosition, Object.LocalEuler.Z);
        yield return Wait.Seconds(removeDeadTime);
        Stage.Lookup.First<QVZGameController>()?.Activity?.Abort();
    }

    /// <summary>Something good was caught.</summary>
    public void Cheer() => ShowFace("pilot_glad", FACE_TIME);

    private void ShowFace(string name, float seconds = 0)
    {
        m_pilot.Name = name;
        m_faceTime = seconds;
    }

    // ---- Messages

    public void SetSpawnArea(Rect area) => m_spawnArea = area;

    public void ChangeSpeed(float change) => speed += change;

    public void ChangeMelee(float change) => meleeDamage += change;

    public void ChangeMagnetRange(float change) => magnetRange += change;

    public void ChangeMagnetSpeed(float change) => magnetSpeed += change;

    /// <summary>Beyond the last one it gets the same again.</summary>
    public void ChangeWeapon(float change)
    {
        if (weaponIndex + change < weapons.Count)
            weaponIndex += (int)change;
        SetWeapon(weaponIndex);
    }

    /// <param name="index">Below 0 it keeps the one it has.</param>
    public void SetWeapon(int index)
    {
        weaponIndex = index;
        if (index < 0)
            return;
        m_weapon?.Object.Destroy();
        m_weapon = QVZWeapon.Mount(weapons[index], Object, targetTag);
    }

    /// <param name="on">1: nothing touches the rocket. 0: all is as before.</param>
    public void ToggleGhost(int on)
    {
        if (on is not (0 or 1))
            return;
        m_collider.Enabled = on == 0;
        foreach (var sprite in Object.GetAll<SpriteWidget>(withInactive: true))
            sprite.Color = sprite.Color.WithAlpha(on == 0 ? 1 : GHOST_ALPHA);
    }
}

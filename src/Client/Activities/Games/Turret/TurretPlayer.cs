using System.Numerics;

namespace Nuvra.Activities.Turret;

/// <summary>The penguin in its snow fort, and its cannon.</summary>
public class TurretPlayer : TurretGun
{
    [Bind("Cannon")] private SceneObject m_cannon = null!;
    [Bind("Cannon/Recoil")] private TweenPosition m_recoil = null!;
    [Bind("BulletsContainer")] private SceneObject m_bulletsContainer = null!;
    [Bind("Shield")] private SceneObject m_shield = null!;
    [Bind("BigShotArea")] private SceneObject m_bigShotClickArea = null!;
    [Bind("Gunner")] private Onlooker m_gunner = null!;
    private float m_ammoReplenishTimer;
    private bool m_isStopped = true;

    /// <summary>Something touches the fort.</summary>
    public event Action<Impact>? OnPlayerHit;

    public int ammoCount { get; private set; }

    public void Init(TurretGame game)
    {
        Init(game, m_cannon, m_bulletsContainer);
        m_shield.Active = false;
        m_bigShotClickArea.LocalScale = new Vector3(game.Config.Settings.bigShotClickScale);
        ammoCount = game.Config.Settings.initialAmmoCount;
        SetStopped(false);
    }

    public void Restart()
    {
        Clear();
        ammoCount = m_game.Config.Settings.initialAmmoCount;
        m_gunner.SetMood("Waiting");
    }

    public void SetStopped(bool isStopped) => m_isStopped = isStopped;

    public void SetShield(bool isOn) => m_shield.Active = isOn;

    public void Cheer() => m_gunner.React("Cheering");

    public void FallOver() => m_gunner.SetMood("Lost");

    protected override void OnCreated()
    {
        foreach (var collider in Object.GetAll<Collider>(withInactive: true))
            collider.Hit += OnHit;
    }

    protected override void OnFrameStep()
    {
        if (m_isStopped)
            return;
        CountTime();
        m_ammoReplenishTimer += App.Clock.Delta;
        // A tap may be shorter than a frame.
        if (Stage.Input.PointerIsDown || Stage.Input.PointerWentDown)
        {
            Turn(GetAngle(m_game.Pointer));
            Shoot();
        }
        UpdateReplenishAmmo();
    }

    private void Shoot()
    {
        var intake = m_game.Config.Settings.normalBulletAmmoIntake;
        if (ammoCount < intake || !TryToShoot(m_game.powerupManager.GetPowerupStatus(TurretConfig.PowerupType.BigShots)))
            return;
        m_recoil.Replay();
        if (!m_game.powerupManager.GetPowerupStatus(TurretConfig.PowerupType.EndlessAmmo))
            ammoCount -= intake;
    }

    private void UpdateReplenishAmmo()
    {
        var settings = m_game.Config.Settings;
        if (m_ammoReplenishTimer > settings.ammoReplenishRate)
        {
            m_ammoReplenishTimer = 0;
            ammoCount += settings.ammoReplenishStep;
        }
        if (settings.maximumAmmoCount > 0 && settings.maximumAmmoCount >= settings.initialAmmoCount)
            ammoCount = Math.Min(ammoCount, settings.maximumAmmoCount);
    }

    private void OnHit(Impact contact)
    {
        ActivityBase.PlaySound(m_game.Config.AudioIds.TurretDestroyed);
        OnPlayerHit?.Invoke(contact);
    }
}

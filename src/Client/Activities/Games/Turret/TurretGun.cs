using System.Numerics;

namespace Nuvra.Activities.Turret;

/// <summary>What both cannons do alike: they turn their barrel and fire, not too often.</summary>
public abstract class TurretGun : Component
{
    protected TurretGame m_game = null!;
    private SceneObject m_cannon = null!;
    private Pool<TurretBullet> m_bullets = null!;
    private Pool<TurretBullet> m_specialBullets = null!;
    private float m_bulletTimer;
    private float m_ammoSoundTimer;

    protected void Init(TurretGame game, SceneObject cannon, SceneObject bulletsContainer)
    {
        (m_game, m_cannon) = (game, cannon);
        m_bullets = new Pool<TurretBullet>(game.Object.Child("Instatiables/Bullet")!.Require<TurretBullet>(), bulletsContainer);
        m_specialBullets = new Pool<TurretBullet>(game.Object.Child("Instatiables/SpecialBullet")!.Require<TurretBullet>(), bulletsContainer);
        m_bullets.Fill(8);
    }

    protected void Clear()
    {
        m_cannon.LocalRotation = Quaternion.Identity;
        m_bullets.Clear();
        m_specialBullets.Clear();
    }

    protected void CountTime()
    {
        m_bulletTimer += App.Clock.Delta;
        m_ammoSoundTimer += App.Clock.Delta;
    }

    /// <summary>Degrees from straight up, to the left.</summary>
    protected float GetAngle(Vector3 point)
    {
        var way = point - m_cannon.Position;
        return MathF.IEEERemainder(MathF.Atan2(way.Y, way.X) / Poses.DegreesToRadians - 90, 360);
    }

    protected void Turn(float angle) => m_cannon.LocalEuler = new Vector3(0, 0, angle);

    protected bool TryToShoot(bool isBig)
    {
        var settings = m_game.Config.Settings;
        if (m_bulletTimer <= settings.delayBetweenBullets)
            return false;
        m_bulletTimer = 0;
        if (m_ammoSoundTimer >= settings.ammoSoundDelay)
        {
            m_ammoSoundTimer = 0;
            ActivityBase.PlaySound(isBig ? m_game.Config.AudioIds.BigShot : m_game.Config.AudioIds.NormalShot);
        }
        (isBig ? m_specialBullets : m_bullets).Take().Fire(m_cannon, isBig ? settings.specialBulletForce : settings.bulletForce, settings.bulletTimeToLive);
        return true;
    }
}

using System.Numerics;

namespace Nuvra.Activities.Blocker;

/// <summary>The umbrella, and how many socks are dry. It turns as a whole; the fox beside it does not.</summary>
public class BlockerPlayer : Component
{
    [Bind("Shield")] private SceneObject m_shield = null!;
    [Bind("ShieldBack")] private SceneObject m_shieldBack = null!;
    [Bind("Shield360")] private SceneObject m_shield360 = null!;
    [Bind("Shield")] private TweenScale m_shieldScale = null!;
    [Bind("Shield/Look")] private TweenScale m_bump = null!;
    [Bind("HandL")] private SceneObject m_handL = null!;
    [Bind("HandR")] private SceneObject m_handR = null!;
    private BlockerGame m_game = null!;
    private float m_timer;

    /// <summary>Seconds that the running shield effect lasts; 0 without one.</summary>
    private float m_shieldDuration;

    public int Health { get; private set; }

    public void Init(BlockerGame game)
    {
        m_game = game;
        m_shieldScale.From = m_shield.LocalScale;
        m_shieldScale.To = m_shield.LocalScale * game.Config.Settings.ShieldPowerupSize;
        ResetPlayer();
    }

    public void ResetPlayer()
    {
        Health = m_game.Config.Settings.PlayerHealth;
        Object.LocalRotation = Quaternion.Identity;
        ResetShield();
        m_shieldScale.Enabled = false;
        m_shieldScale.ToStart();
    }

    public void Move(Vector2 point)
    {
        if (!m_shield360.Active)
            Object.LocalEuler = new Vector3(0, 0, BlockerRules.Turn(point));
    }

    /// <summary>The umbrella gives way a little.</summary>
    public void Bump() => m_bump.Replay();

    public void DecreaseHealth(BlockerConfig.Enemy enemy)
    {
        if (Health > 0)
            Health -= enemy.HealthPerHit;
        m_game.OnHealthDecreased();
    }

    public void IncreaseHealth(BlockerConfig.Powerup powerup)
    {
        m_game.AddScore(powerup.Score, Object.Position);
        // One that comes after the last has got wet would hang there for nothing: it is over all the same.
        if (Health <= 0 || Health >= m_game.Config.Settings.MaxHealth)
            return;
        Health += (int)powerup.Param;
        m_game.OnHealthIncreased();
    }

    /// <summary>Only one shield effect runs at a time; another one is used up for nothing.</summary>
    public void SetShield(BlockerConfig.Powerup powerup)
    {
        if (m_shieldDuration > 0)
            return;
        m_shieldDuration = powerup.Duration;
        m_game.AddScore(powerup.Score, Object.Position);
        switch (powerup.kind)
        {
            case BlockerConfig.Powerup.Kind.ShieldBack:
                m_shieldBack.Active = true;
                m_handL.Active = false;
                break;
            case BlockerConfig.Powerup.Kind.Shield360:
                m_shield360.Active = true;
                m_shield.Active = m_handR.Active = false;
                Object.LocalRotation = Quaternion.Identity;
                break;
            case BlockerConfig.Powerup.Kind.ShieldWide:
                m_shieldScale.PlayForward();
                break;
        }
    }

    protected override void OnFrameStep()
    {
        if (m_shieldDuration > 0 && (m_timer += App.Clock.Delta) >= m_shieldDuration)
            ResetShield();
    }

    private void ResetShield()
    {
        if (m_shieldDuration > 0 && !m_shieldBack.Active && !m_shield360.Active)
            m_shieldScale.PlayReverse();
        m_shieldBack.Active = m_shield360.Active = false;
        m_shield.Active = m_handL.Active = m_handR.Active = true;
        (m_timer, m_shieldDuration) = (0, 0);
    }
}

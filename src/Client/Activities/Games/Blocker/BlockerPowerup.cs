using System.Globalization;
using System.Numerics;

namespace Nuvra.Activities.Blocker;

/// <summary>Something for the tea table. It helps whoever lets it come.</summary>
public class BlockerPowerup : BlockerProjectile
{
    [Bind("Sprite")] private TweenScale m_sprite = null!;

    public BlockerConfig.Powerup Data { get; set; } = null!;

    protected override void InitProjectileType()
    {
        ShowLook(m_sprite, "powerup_00" + ((int)Data.kind + 1).ToString(CultureInfo.InvariantCulture));
        // Cakes are served upright.
        m_sprite.Object.Rotation = Quaternion.Identity;
    }

    protected override void OnPlayerMet()
    {
        ActivityBase.PlaySound(m_game.Config.AudioIds.PowerupHit);
        m_game.ShowEffect("Eaten", Object.Position);
        Object.Active = false;
        switch (Data.kind)
        {
            case BlockerConfig.Powerup.Kind.ExtraHealth:
                m_game.Player.IncreaseHealth(Data);
                break;
            case BlockerConfig.Powerup.Kind.SlowEnemies:
                m_game.Spawner.SlowEnemies(Data.Param, Data.Duration);
                break;
            case BlockerConfig.Powerup.Kind.ClearBoard:
                m_game.ShowEffect("Sun", m_game.Object.Position);
                m_game.Spawner.ClearBoard(Data.Param);
                break;
            default:
                m_game.Player.SetShield(Data);
                break;
        }
        m_game.OnEaten();
    }

    protected override void OnShieldMet()
    {
        ActivityBase.PlaySound(m_game.Config.AudioIds.PowerupBlocked);
        m_game.ShowEffect("Crumbs", Object.Position);
        Object.Active = false;
        m_game.Player.Bump();
        m_game.OnMissed();
    }
}

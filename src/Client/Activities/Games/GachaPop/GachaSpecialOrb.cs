using System.Numerics;

namespace Nuvra.Activities.GachaPop;

public class GachaSpecialOrb : GachaPopOrb
{
    /// <summary>Of the rim of its gift, which covers much of it.</summary>
    [Field] public Color Tint { get; set; } = Color.White;

    public GachaSpecialPowerup? Powerup { get; set; }

    public override void Renew()
    {
        if (Powerup != null)
            Powerup.Object.Active = false;
        Powerup = null;
        base.Renew();
    }
}

/// <summary>The gift on an orb. Its sign tells what it does.</summary>
public class GachaSpecialPowerup : Component
{
    public enum PowerupType
    {
        /// <summary>Takes what is near.</summary>
        Bomb = 0,

        /// <summary>Takes its own row and all below.</summary>
        Below = 1,

        /// <summary>Takes what hangs in a line above.</summary>
        Above = 2,

        /// <summary>Takes all of its colour.</summary>
        Color = 3,

        /// <summary>Brings points.</summary>
        Points = 4,

        /// <summary>Gives gifts to others.</summary>
        Multi = 5,
    }

    [Bind(".")] private SpriteWidget m_rim = null!;
    [Bind("Sign")] private SpriteWidget m_sign = null!;

    public PowerupType Type { get; private set; }

    public string Picture => m_sign.Name;

    public void Init(GachaSpecialOrb orb, PowerupType type)
    {
        Type = type;
        m_sign.Name = $"powerup_00{(int)type}";
        m_rim.Color = orb.Tint;
        Object.SetParent(orb.Object, Keep.Nothing);
        Object.SetLocal(Vector3.Zero, Quaternion.Identity, Vector3.One);
    }
}

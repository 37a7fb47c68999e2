using System.Xml.Linq;

namespace Nuvra.Activities.GachaPop;

/// <summary>Some orbs carry a gift, which does something when they pop.</summary>
public class GachaSpecialActivity : GachaPopActivity
{
    [Bind("Powerup")] private GachaSpecialPowerup m_template = null!;
    private Pool<GachaSpecialPowerup> m_powerups = null!;

    protected override string reportName => "gachaspecial";
    protected override string ownName => "gacha-special";

    // Goals that count bombs and groups take both variants together.
    protected override string eventPrefix => "gachabomb";
    protected override string screenName => "GachaSpecialScreen";

    private GachaSpecialConfig config => (GachaSpecialConfig)Config;

    protected override GachaPopConfig ReadConfig(XElement root) => new GachaSpecialConfig(root);

    protected override void Init(XDocument config)
    {
        m_powerups = new Pool<GachaSpecialPowerup>(m_template, Object);
        base.Init(config);
    }

    protected override GachaPopOrb SpawnHanging()
    {
        var orb = (GachaSpecialOrb)SpawnOrb();
        if (Stage.Random.Range(0f, 1f) < config.PowerupProbability.GetValue(difficulty))
            SpawnPowerup(orb);
        return orb;
    }

    /// <summary>Gives an orb a gift of a kind drawn by chance; none while no kind has any.</summary>
    public void SpawnPowerup(GachaSpecialOrb orb)
    {
        var weights = config.PowerupProbabilities;
        var rest = Stage.Random.Range(0f, weights.Sum(weight => weight.GetValue(difficulty)));
        for (var kind = 0; kind < weights.Length; kind++)
        {
            rest -= weights[kind].GetValue(difficulty);
            if (rest >= 0)
                continue;
            orb.Powerup = m_powerups.Take();
            orb.Powerup.Init(orb, (GachaSpecialPowerup.PowerupType)kind);
            return;
        }
    }

    /// <summary>Shows what a gift does, larger than on its orb.</summary>
    public void ShowFired(GachaSpecialOrb orb, GachaSpecialPowerup powerup)
    {
        PlaySound(Config.Sounds.Powerup);
        PlayEffect("Fired", orb).Child("Sign")!.Require<SpriteWidget>().Name = powerup.Picture;
    }
}

public class GachaSpecialScreen : GachaPopScreen;

public sealed class GachaSpecialConfig(XElement root) : GachaPopConfig(root)
{
    /// <summary>How often an orb of a new row has a gift.</summary>
    public ScaledParameter PowerupProbability { get; } = new(root.Element("PowerupProbability"));

    /// <summary>How often each kind comes, beside the others, in the order of <see cref="GachaSpecialPowerup.PowerupType"/>.</summary>
    public ScaledParameter[] PowerupProbabilities { get; } =
    [
        .. new[] { "BombProbability", "BelowProbability", "AboveProability", "ColorProbability", "PointsProbability", "MultiProbability" }
            .Select(name => new ScaledParameter(root.Element(name))),
    ];

    public float ScorePowerup { get; } = XMLHelper.GetChildFloat(root, "PointsPowerupScore");
    public int MultiAddPowerups { get; } = XMLHelper.GetChildInt(root, "MultiAddPowerups", 2);
}

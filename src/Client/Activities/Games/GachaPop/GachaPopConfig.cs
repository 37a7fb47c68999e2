using System.Xml.Linq;

namespace Nuvra.Activities.GachaPop;

/// <summary>Sounds of the game, as named in the client's lists.</summary>
public sealed class GachaPopSounds
{
    public string OutGong { get; set; } = "out-gong";
    public string OneRowDown { get; set; } = "one-row-down";
    public string HitMismatch { get; set; } = "hit-mismatch";
    public string HitMatch { get; set; } = "hit-match";
    public string GameStart { get; set; } = "game-start";
    public string BubbleGunShoot { get; set; } = "bubble-gun-shoot";
    public string BombEffect { get; set; } = "bomb-effect";
    public string BoardClear { get; set; } = "board-clear";
    public string Music { get; set; } = "viz-gacha-pop";

    /// <summary>Only where orbs carry something.</summary>
    public string Powerup { get; set; } = "powerup";
}

/// <summary>The numbers that designers change.</summary>
public class GachaPopConfig(XElement root)
{
    /// <summary>Orbs of one colour that pop together.</summary>
    public int clusterSize { get; } = XMLHelper.GetChildInt(root, "ClusterSize", 3);
    public float scorePerItem { get; } = XMLHelper.GetChildFloat(root, "ScorePerItem");

    /// <summary>How much more each orb beyond the cluster's size brings than the one before it.</summary>
    public float multiplierPerCombo { get; } = XMLHelper.GetChildFloat(root, "MultiplierPerCombo");
    public int bonusForClear { get; } = XMLHelper.GetChildInt(root, "BonusForClear");
    public int rowsAfterClear { get; } = XMLHelper.GetChildInt(root, "RowsAfterClear", 1);
    public int orbsForHappyAnimation { get; } = XMLHelper.GetChildInt(root, "OrbsForHappyAnimation");

    /// <summary>Orbs that charge a bomb; 0 for none.</summary>
    public int itemsForBomb { get; } = XMLHelper.GetChildInt(root, "ItemsForBomb");
    public int bombRadius { get; } = XMLHelper.GetChildInt(root, "BombRadius");
    public float aimArrowLength { get; } = XMLHelper.GetChildFloat(root, "AimArrowLength");
    public float aimArrowFadeDistance { get; } = XMLHelper.GetChildFloat(root, "AimArrowFadeDistance");

    /// <summary>The lowest row at the start, counted from 0.</summary>
    public int startingRowsCount { get; } = XMLHelper.GetChildInt(root, "StartingRowsCount");

    /// <summary>Orbs as low as this are a danger.</summary>
    public int warningRow { get; } = XMLHelper.GetChildInt(root, "WarningRow");

    /// <summary>Seconds in which difficulty grows by 1; with 0 it never does.</summary>
    public float difficultyIncreaseTime { get; } = XMLHelper.GetChildFloat(root, "DifficultyIncreaseTime");
    public ScaledParameter totalColors { get; } = new(root.Element("TotalColors"));

    /// <summary>Rows that the board comes down in a second.</summary>
    public ScaledParameter boardSpeed { get; } = new(root.Element("BoardSpeed"));
    public GachaPopSounds Sounds { get; } = ActivityConfig.Read<GachaPopSounds>(root.Element("SoundIds"));

    /// <summary>What orbs bring that pop and fall with one shot.</summary>
    public float GetScore(int count)
    {
        var score = 0f;
        for (var i = 0; i < count; i++)
            score += scorePerItem * (i < clusterSize ? 1 : 1 + (i + 1 - clusterSize) * multiplierPerCombo);
        return score;
    }
}

using System.Xml.Linq;

namespace Nuvra.Activities.CatchFood;

/// <summary>Lanes, heights and sounds. Each is the text of a child element.</summary>
public sealed class CatchFoodConfig
{
    public enum Strings
    {
        /// <summary>What the mixer asks for before a game.</summary>
        Start = 0,

        /// <summary>What everybody calls when the glass gets one more thing.</summary>
        Shake = 1,
    }

    public CatchFoodConfig(XElement root)
    {
        var strings = root.Element("Strings");
        StringTags = Enum.GetValues<Strings>().ToDictionary(static tag => tag, tag => (string?)strings?.Attribute(tag.ToString()) ?? "");
        originOffset = XMLHelper.GetChildFloat(root, "OriginOffset");
        laneCount = XMLHelper.GetChildInt(root, "LaneCount", 5);
        laneOffset = XMLHelper.GetChildFloat(root, "LaneOffset", 1);
        playerHeight = XMLHelper.GetChildFloat(root, "PlayerHeight");
        playerSpeed = XMLHelper.GetChildFloat(root, "PlayerSpeed", 1);
        spawnHeight = XMLHelper.GetChildFloat(root, "SpawnHeight", 1);
        despawnHeight = XMLHelper.GetChildFloat(root, "DespawnHeight", -1);
        scorePerItem = XMLHelper.GetChildFloat(root, "ScorePerItem", 1);
        itemsForCombo = XMLHelper.GetChildInt(root, "ItemsPerCombo", 5);
        minItemTorque = XMLHelper.GetChildFloat(root, "MinItemTorque");
        maxItemTorque = XMLHelper.GetChildFloat(root, "MaxItemTorque", 3);
        musicTrack = Sound("MusicTrack");
        soundCombo = Sound("SoundCombo");
        soundGoodItem = Sound("SoundGoodItem");
        soundBadItem = Sound("SoundBadItem");
        soundGameStart = Sound("SoundGameStart");
        soundGameOver = Sound("SoundGameOver");
        soundPlayerMove = Sound("SoundPlayerMove");
        soundComboOSF = Sound("SoundComboOSF");
        soundEndComment = Sound("SoundEndComment");

        string Sound(string name) => XMLHelper.GetChildString(root, name) ?? "";
    }

    /// <summary>Those of the game that was read last.</summary>
    public static IReadOnlyDictionary<Strings, string> StringTags { get; private set; } = new Dictionary<Strings, string>();

    /// <summary>The middle of all lanes.</summary>
    public float originOffset { get; }
    public int laneCount { get; }

    /// <summary>From the middle of a lane to that of the next one.</summary>
    public float laneOffset { get; }
    public float playerHeight { get; }
    public float playerSpeed { get; }
    public float spawnHeight { get; }

    /// <summary>What is as low as that has landed on the counter.</summary>
    public float despawnHeight { get; }
    public float scorePerItem { get; }
    public int itemsForCombo { get; }
    public float minItemTorque { get; }
    public float maxItemTorque { get; }
    public string musicTrack { get; }
    public string soundCombo { get; }
    public string soundGoodItem { get; }
    public string soundBadItem { get; }
    public string soundGameStart { get; }
    public string soundGameOver { get; }
    public string soundPlayerMove { get; }
    public string soundComboOSF { get; }
    public string soundEndComment { get; }
}

/// <summary>What grows while one plays. Something that is missing is 0 for ever.</summary>
public sealed class CatchFoodDifficulty(XElement root)
{
    /// <summary>Seconds of a step.</summary>
    private readonly float m_difficultyIncreaseTime = XMLHelper.GetChildFloat(root, "DifficultyIncreaseTime", 0.1f);

    /// <summary>Only its first value is used: things fall alike from beginning to end.</summary>
    public ScaledParameter itemDropSpeed { get; } = new(root.Element("ItemDropSpeed"));
    public ScaledParameter badItemProbability { get; } = new(root.Element("BadItemProbability"));

    /// <summary>With fewer in the air, the next one comes at once.</summary>
    public ScaledParameter minItemCount { get; } = new(root.Element("MinItemCount"));

    // Seconds from one to the next, by chance between the two.
    public ScaledParameter minSpawnInterval { get; } = new(root.Element("MinSpawnInterval"));
    public ScaledParameter maxSpawnInterval { get; } = new(root.Element("MaxSpawnInterval"));

    /// <summary>Seconds for which a lane stays closed.</summary>
    public ScaledParameter minLaneInterval { get; } = new(root.Element("MinLaneInterval"));

    /// <summary>Seconds from one fruit to the next.</summary>
    public ScaledParameter minGoodItemInterval { get; } = new(root.Element("MinGoodItemInterval"));

    /// <param name="seconds">Since the game has begun.</param>
    public float At(float seconds) => seconds / m_difficultyIncreaseTime;
}

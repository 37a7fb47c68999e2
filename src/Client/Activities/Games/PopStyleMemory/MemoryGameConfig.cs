using System.Xml.Linq;

namespace Nuvra.Activities.PopStyleMemory;

public sealed class MemoryGameConfig
{
    public enum Sounds
    {
        CurtainSlide = 0,
        CameraShutters = 1,
        PerfectAnswer = 2,
        WrongAnswer = 3,
        ItemTap = 4,
        Music = 5,
        CountdownEnd = 6,
        CountdownHit = 7,
        GreenLight = 8,
        RedLight = 9,
        Ready = 10,
    }

    /// <summary>By the number of the sound. The blanks at the end belong to two of them.</summary>
    private static readonly string[] s_soundIds =
    [
        "memorygame-Curtain open close", "memorygame-Camera shutters ", "memorygame-Full correct answer ", "memorygame-Wrong lose", "memorygame-Item tap", "general-pop",
        "memorygame-countdown-end", "memorygame-countdown-hit", "memorygame-greenlight", "memorygame-redlight", "memorygame-ready",
    ];

    public MemoryGameConfig(XElement root)
    {
        foreach (var sound in Enum.GetValues<Sounds>())
            SoundIds[sound] = XMLHelper.GetAttributeString(root.Element("Sounds"), sound.ToString(), s_soundIds[(int)sound])!;

        var parameters = root.Element("Parameters");
        initialItemsPerCategory = XMLHelper.GetChildInt(parameters, "InitialNumberOfItems", 2);
        initialSecondsToAnswer = XMLHelper.GetChildInt(parameters, "InitialSecondsToAnswer", 10);
        roundsIntervalToReduceSeconds = XMLHelper.GetChildInt(parameters, "RoundsIntervalToReduceSeconds", 2);
        secondsToReduceEachRound = XMLHelper.GetChildInt(parameters, "SecondsToReduceEachRound", 2);
        minimumSecondsToAnswer = XMLHelper.GetChildInt(parameters, "MinimumSecondsToAnswer", 5);
        wrongAnswerLimit = XMLHelper.GetChildInt(parameters, "WrongAnswerLimit", 3);
        InitialAvatarMemorizationSeconds = XMLHelper.GetAttributeInt(parameters, "InitialAvatarMemorizationSeconds", 9);
        RoundsIntervalToReduceMemorizationTime = XMLHelper.GetAttributeInt(parameters, "RoundsIntervalToReduceMemoryTime", 2);
        MemorizingSecondsToReduceEachRound = XMLHelper.GetAttributeInt(parameters, "MemorizingSecondsToReduceEachRound", 1);
        MinimumSecondsToMemorize = XMLHelper.GetAttributeInt(parameters, "MinimumSecondsToMemorize", 2);
        DelayBeforeProgress = XMLHelper.GetAttributeFloat(parameters, "DelayOnGameOver", 2.5f);
        CurtainOpenAnimationLength = XMLHelper.GetAttributeFloat(parameters, "CurtainOpenAnimationLength", 1);
        CurtainCloseAnimationLength = XMLHelper.GetAttributeFloat(parameters, "CurtainCloseAnimationLength", 1);
        TimesToBlinkStageLights = XMLHelper.GetAttributeInt(parameters, "TimesToBlinkStageLights", 3);
        TimesToAlternateStageLights = XMLHelper.GetAttributeInt(parameters, "TimesToAlternateSageLights", 3);
        TimesToBlinkBackLights = XMLHelper.GetAttributeInt(parameters, "TimesToBlinkBackLights", 3);
        StageLightsFadeSpeed = XMLHelper.GetAttributeFloat(parameters, "StageLightsFadeSpeed", 0.5f);
        BackLightsFadeSpeed = XMLHelper.GetAttributeFloat(parameters, "BackLightsFadeSpeed", 0.5f);
        LightShutdownAnimationLength = XMLHelper.GetAttributeFloat(parameters, "LightShutdownAnimationLength", 1);
        InventorySlideInSeconds = XMLHelper.GetAttributeFloat(parameters, "InventorySlideInSeconds", 1);
        InventorySlideOutSeconds = XMLHelper.GetAttributeFloat(parameters, "InventorySlideOutSeconds", 1);
        InventorySecondsBetweenResultLights = XMLHelper.GetAttributeFloat(parameters, "InventorySecondsBetweenResultLights", 0.5f);

        (itemsHead, itemsBody, itemsLegs, itemsShoes) = (ReadList("ItemsHead"), ReadList("ItemsBody"), ReadList("ItemsLegs"), ReadList("ItemsShoes"));

        string[] ReadList(string name) => XMLHelper.GetChildString(root, name, "")!.Split(',', StringSplitOptions.TrimEntries | StringSplitOptions.RemoveEmptyEntries);
    }

    public Dictionary<Sounds, string> SoundIds { get; } = [];

    /// <summary>What one chooses from in the first round, of each kind of garment.</summary>
    public int initialItemsPerCategory { get; }

    public int initialSecondsToAnswer { get; }
    public int roundsIntervalToReduceSeconds { get; }
    public int secondsToReduceEachRound { get; }
    public int minimumSecondsToAnswer { get; }

    /// <summary>Wrong garments that end the game.</summary>
    public int wrongAnswerLimit { get; }

    /// <summary>The first number of the count-down while one looks.</summary>
    public int InitialAvatarMemorizationSeconds { get; }
    public int RoundsIntervalToReduceMemorizationTime { get; }
    public int MemorizingSecondsToReduceEachRound { get; }
    public int MinimumSecondsToMemorize { get; }

    /// <summary>Seconds at the end of each round.</summary>
    public float DelayBeforeProgress { get; }
    public float CurtainOpenAnimationLength { get; }
    public float CurtainCloseAnimationLength { get; }
    public int TimesToBlinkStageLights { get; }
    public int TimesToAlternateStageLights { get; }
    public int TimesToBlinkBackLights { get; }

    /// <summary>Seconds for each way, and so for the others that are called a speed.</summary>
    public float StageLightsFadeSpeed { get; }
    public float BackLightsFadeSpeed { get; }
    public float LightShutdownAnimationLength { get; }
    public float InventorySlideInSeconds { get; }
    public float InventorySlideOutSeconds { get; }
    public float InventorySecondsBetweenResultLights { get; }

    // What there is to wear, by the names of items.
    public string[] itemsHead { get; }
    public string[] itemsBody { get; }
    public string[] itemsLegs { get; }
    public string[] itemsShoes { get; }
}

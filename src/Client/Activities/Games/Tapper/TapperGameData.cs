/*
 * Turns an XML document into the settings of one play, with a default given for most attributes. A
 * document whose root has another name is replaced as a whole by the built-in one. TapperGame
 * copies Items onto its templates and looks up Sounds by enum member, TapperObject.Init takes its
 * place and forces from a spawn point, and TapperProgression reads lives, time and intervals. The
 * properties have no setters, so a Reset starts again from the same values.
 */
using System.Numerics;
using System.Xml.Linq;

namespace Nuvra.Activities.Tapper;

/// <summary>Where things are thrown from. Forces and torques are the least and the most.</summary>
public sealed record TapperSpawnPointData(Vector2 Position, Vector2 RandomRange, Vector2 HorizontalForce, Vector2 VerticalForce, Vector2 MinMaxTorqueX, Vector2 MinMaxTorqueY, Vector2 MinMaxTorqueZ, float TimeBeforeActive);

/// <summary>Tunes the template of that name.</summary>
public sealed record TapperItemData(string PrefabName, float Value, float Probability, float TimeToActivate);

public sealed class TapperGameData
{
    /// <summary>
    /// The member names are also the attribute names under AudioIds, so renaming one here means
    /// renaming it in the documents.
    /// </summary>
    public enum Sound
    {
        Music = 0,
        GameStart = 1,
        FinalTap = 2,
        MedianTap = 3,
        LifeLost = 4,
        GameEnd = 5,
        Fly = 6,
        SmallBomb = 7,
        BigBomb = 8,
    }

    private const string ROOT = "TapperConfig";

    /// <summary>What counts without a document of its own.</summary>
    private static readonly XElement s_builtIn = XElement.Parse("""
        <TapperConfig>
          <SpawnPoints>
            <SpawnPoint/>
            <SpawnPoint Position="1,-1.5" HorizontalForceMinMax="-10,-20"/>
            <SpawnPoint Position="-1.5,0.5" RandomPositionOffest="0.2,0.2" HorizontalForceMinMax="50,100" VerticalForceMinMax="100,200" TimeBeforeActive="5"/>
            <SpawnPoint Position="1.5,0.5" RandomPositionOffest="0.2,0.2" HorizontalForceMinMax="-50,-100" VerticalForceMinMax="100,200" TimeBeforeActive="10"/>
            <SpawnPoint Position="0,1.5" RandomPositionOffest="0.5,0.1" HorizontalForceMinMax="-100,100" VerticalForceMinMax="0,5" TimeBeforeActive="15"/>
          </SpawnPoints>
          <ItemTypes>
            <ItemType PrefabName="BigGirl"/>
            <ItemType PrefabName="SmallGirl" Value="2" TimeBeforeActive="5" Probability="10"/>
            <ItemType PrefabName="Test1" Value="8" TimeBeforeActive="10" Probability="30"/>
            <ItemType PrefabName="Test2" Value="10" TimeBeforeActive="10" Probability="15"/>
          </ItemTypes>
          <AudioIds Music="london-fishnchips-music" GameStart="london-fishnchips-gamestart" FinalTap="london-fishnchips-finaltap" MedianTap="london-fishnchips-mediantap"
            LifeLost="london-fishnchips-lifelost" GameEnd="london-fishnchips-gameend" SmallBomb="london-fishnchips-smallbomb" BigBomb="london-fishnchips-bigbomb"/>
        </TapperConfig>
        """);

    /// <param name="document">Its settings.</param>
    /// <param name="gravity">What counts in the world, for a document that has none.</param>
    public TapperGameData(XElement document, float gravity)
    {
        // Nothing is mixed: under another root name none of the document's values count. The name
        // is compared with its namespace, so a root with an xmlns does not match either.
        var root = document.Name == ROOT ? document : s_builtIn;
        var global = root.Element("GlobalParameters");
        Gravity = XMLHelper.GetAttributeFloat(global, "Gravity", gravity);
        Lives = XMLHelper.GetAttributeInt(global, "Lives", 3);
        Time = XMLHelper.GetAttributeInt(global, "Time", 60);
        ItemsPerMultiplier = XMLHelper.GetAttributeInt(global, "ItemsPerMultiplier", 5);
        InitialSpawnInterval = XMLHelper.GetAttributeFloat(global, "InitialSpawnInterval", 1);
        // The attribute's name differs in word order from the property's. With the defaults the
        // interval starts at 1 second and loses 0.1 every 10, so it is about 0.5 in the last ten
        // seconds of 60.
        SpawnIntervalStepDecrease = XMLHelper.GetAttributeFloat(global, "SpawnIntervalDecreaseStep", 0.1f);
        SpawnIntervalDecreaseInterval = XMLHelper.GetAttributeFloat(global, "SpawnIntervalDecreaseInterval", 10);
        HeightToDestroy = XMLHelper.GetAttributeFloat(global, "HeightToDestroyObjects", -2);
        MaximumItemsOnScreen = XMLHelper.GetAttributeInt(global, "MaximumOnScreenObjects", 10);
        // A missing SpawnPoints section gives an empty array, and then nothing can be thrown. The
        // random offset reaches to both sides: 0.1,0.2 moves the place by up to 0.1 in X and 0.2
        // in Y, either way. "RandomPositionOffest" has to stay spelt as the documents have it.
        SpawnPoints = [.. root.Elements("SpawnPoints").Elements("SpawnPoint").Select(static point => new TapperSpawnPointData(
            XMLHelper.GetAttributeVector2(point, "Position", -1, -1.5f), XMLHelper.GetAttributeVector2(point, "RandomPositionOffest", 0.1f, 0.2f),
            XMLHelper.GetAttributeVector2(point, "HorizontalForceMinMax", 10, 20), XMLHelper.GetAttributeVector2(point, "VerticalForceMinMax", 300, 350),
            XMLHelper.GetAttributeVector2(point, "TorqueMinMaxX", 0, 50), XMLHelper.GetAttributeVector2(point, "TorqueMinMaxY", 0, 50), XMLHelper.GetAttributeVector2(point, "TorqueMinMaxZ", 0, 50),
            XMLHelper.GetAttributeFloat(point, "TimeBeforeActive")))];
        // Probability is a weight against the other templates whose time has come, not a
        // percentage. When the built-in four are all in play and alone, their weights 25, 10, 30
        // and 15 make 80, so Test1 comes in 30 of 80 throws.
        Items = [.. root.Elements("ItemTypes").Elements("ItemType").Select(static item => new TapperItemData(
            XMLHelper.GetAttributeString(item, "PrefabName", "")!, XMLHelper.GetAttributeFloat(item, "Value", 1), XMLHelper.GetAttributeFloat(item, "Probability", 25), XMLHelper.GetAttributeFloat(item, "TimeBeforeActive")))];
        // Writes an entry for each member, so a lookup by Sound finds its key even where the
        // document names none, as the built-in one does for Fly.
        foreach (var sound in Enum.GetValues<Sound>())
            Sounds[sound] = XMLHelper.GetAttributeString(root.Element("AudioIds"), sound.ToString(), "")!;
    }

    public TapperSpawnPointData[] SpawnPoints { get; }
    public TapperItemData[] Items { get; }

    /// <summary>Upwards, so it is negative.</summary>
    public float Gravity { get; }

    /// <summary>What bites, and may be tapped so often.</summary>
    public int Lives { get; }

    /// <summary>Seconds of a play.</summary>
    public int Time { get; }

    /// <summary>Taps that raise the multiplier.</summary>
    public int ItemsPerMultiplier { get; }

    /// <summary>Seconds between two throws, and how they get fewer.</summary>
    public float InitialSpawnInterval { get; }
    /// <summary>
    /// Taken off the interval each time SpawnIntervalDecreaseInterval seconds have gone by.
    /// </summary>
    public float SpawnIntervalStepDecrease { get; }
    public float SpawnIntervalDecreaseInterval { get; }

    /// <summary>What is lower has fallen down.</summary>
    public float HeightToDestroy { get; }
    /// <summary>
    /// No throw happens while this many are in the air, bombs included; each pool is also filled
    /// with this number.
    /// </summary>
    public int MaximumItemsOnScreen { get; }
    public Dictionary<Sound, string> Sounds { get; } = [];
}

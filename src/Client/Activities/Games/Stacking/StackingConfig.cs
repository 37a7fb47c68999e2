using System.Xml.Linq;

namespace Nuvra.Activities.Stacking;

/// <summary>The numbers of the tower; each stands in an element of its own.</summary>
public sealed class StackingConfig(XElement root)
{
    private const float PLAIN_GRAVITY = 9.81f;

    /// <param name="PrefabName">Its storey below "Blocks".</param>
    /// <param name="Probability">How often it is drawn, beside the others.</param>
    /// <param name="FirstGain">The first floor at which it comes.</param>
    /// <param name="ProbabilityGain">How much more often it comes with each step from there.</param>
    /// <param name="GainEvery">Floors in a step.</param>
    public sealed record BlockData(string PrefabName, int Probability, int FirstGain, int ProbabilityGain, int GainEvery)
    {
        public int WeightAt(int floor) => Probability + (GainEvery == 0 ? 0 : ProbabilityGain * ((floor - FirstGain) / GainEvery));
    }

    public float blockHeight { get; } = XMLHelper.GetChildFloat(root, "blockHeight", 2.03f);

    /// <summary>Seconds for which a perfect drop counts.</summary>
    public float multiplierTime { get; } = XMLHelper.GetChildFloat(root, "multiplierTime", 6);

    /// <summary>How far aside a perfect drop may be.</summary>
    public float perfectOffest { get; } = XMLHelper.GetChildFloat(root, "perfectOffset", 0.3f);
    public float gravity { get; } = XMLHelper.GetChildFloat(root, "gravity", 5) * PLAIN_GRAVITY;

    /// <summary>How high the camera stands above the last block.</summary>
    public float cameraLookPoint { get; } = XMLHelper.GetChildFloat(root, "cameraLookPoint", 2.4f);

    /// <summary>How far below the camera a block ends the game.</summary>
    public float deathLine { get; } = XMLHelper.GetChildFloat(root, "deathLine", 4);

    /// <summary>How fast the first block swings, and how much faster each one does than the one before.</summary>
    public float movementSpeed { get; } = XMLHelper.GetChildFloat(root, "movementSpeed", 1);
    public float movementAcceleration { get; } = XMLHelper.GetChildFloat(root, "movementAcceleration", 0.15f);

    /// <summary>Seconds between the last look at the tower and the result.</summary>
    public float waitBeforeEnding { get; } = XMLHelper.GetChildFloat(root, "waitBeforeEnding", 1.5f);
    public string text { get; } = XMLHelper.GetChildString(root, "text", "Start building")!;
    public string musicTrack { get; } = XMLHelper.GetChildString(root, "MusicTrack", "")!;
    public string normalDrop { get; } = XMLHelper.GetChildString(root, "NormalDrop", "")!;
    public string perfectDrop { get; } = XMLHelper.GetChildString(root, "PerfectDrop", "")!;
    public string collapseHit { get; } = XMLHelper.GetChildString(root, "CollapseHit", "")!;

    public BlockData[] blocks { get; } = [.. (root.Element("blocks") ?? throw new FormatException("The tower has no <blocks>")).Elements("block").Select(static block => new BlockData(
        XMLHelper.GetAttributeString(block, "prefabName", "")!, XMLHelper.GetAttributeInt(block, "probability"), XMLHelper.GetAttributeInt(block, "firstGain"),
        XMLHelper.GetAttributeInt(block, "probabilityGain"), XMLHelper.GetAttributeInt(block, "gainEvery")))];
}

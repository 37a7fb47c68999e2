using System.Globalization;
using System.Xml;
using System.Xml.Linq;

namespace Nuvra.Client.Activities;

/// <summary>What a score pays that reaches <see cref="score"/>.</summary>
public sealed class ActivityRewardTier
{
    public int score { get; set; }
    public List<RewardModel> rewards { get; set; } = [];

    public static ActivityRewardTier FromXML(XElement node) => new()
    {
        score = XMLHelper.GetAttributeInt(node, "score"),
        rewards = [.. node.Elements("Reward").Select(DataCollection.Read<RewardModel>)],
    };

    public void ToXML(XmlWriter writer)
    {
        writer.WriteStartElement("RewardTier");
        writer.WriteAttributeString("score", score.ToString(CultureInfo.InvariantCulture));
        foreach (var reward in rewards)
        {
            writer.WriteStartElement("Reward");
            writer.WriteAttributeString("type", reward.rewardType.ToString().ToLowerInvariant());
            writer.WriteAttributeString("guid", reward.guid);
            writer.WriteAttributeString("count", reward.count.ToString(CultureInfo.InvariantCulture));
            writer.WriteEndElement();
        }
        writer.WriteEndElement();
    }

    /// <summary>The highest tier that a score reaches, in a list that begins with the lowest.</summary>
    public static ActivityRewardTier? Find(List<ActivityRewardTier> tiers, int score) => tiers.FindLast(tier => tier.score <= score);
}

/// <summary>One mini-game as the catalogue lists it.</summary>
public sealed class ActivityDefinition
{
    /// <summary>Also the name of its leaderboard.</summary>
    public string id { get; set; } = "";

    /// <summary>Its name for players, in their language.</summary>
    public string hebrewName { get; set; } = "";

    /// <summary>"package:asset" of its settings, its scene and the picture on its start screen.</summary>
    public string config { get; set; } = "";
    public string prefab { get; set; } = "";
    public string background { get; set; } = "";

    public PrerequisiteModel[] prerequisites { get; set; } = [];

    /// <summary>From the lowest score to the highest, like <see cref="upgradeRewards"/>.</summary>
    public List<ActivityRewardTier> rewards { get; set; } = [];

    /// <summary>A tier of these stands in for one of <see cref="rewards"/> that is no higher.</summary>
    public List<ActivityRewardTier> upgradeRewards { get; set; } = [];

    public bool rewardsReady => RewardsReady();

    public bool RewardsReady() => rewards.TrueForAll(static tier => tier.rewards.TrueForAll(static reward => reward.ready));

    public static ActivityDefinition FromXML(XElement node)
    {
        var tiers = node.Element("RewardTiers");
        return new ActivityDefinition
        {
            id = XMLHelper.GetAttributeString(node, "id", "")!,
            hebrewName = XMLHelper.GetAttributeString(node, "hebrewName", "")!,
            config = XMLHelper.GetAttributeString(node, "config", "")!,
            prefab = XMLHelper.GetAttributeString(node, "prefab", "")!,
            background = XMLHelper.GetAttributeString(node, "background", "")!,
            prerequisites = node.Element("Prerequisites") is { } list ? DataCollection.GetCollection<PrerequisiteModel>(list) : [],
            rewards = ReadTiers(tiers, "RewardTier"),
            upgradeRewards = ReadTiers(tiers, "UpgradeRewardTier"),
        };
    }

    public void ToXML(XmlWriter writer)
    {
        writer.WriteStartElement("Activity");
        writer.WriteAttributeString("id", id);
        writer.WriteAttributeString("hebrewName", hebrewName);
        writer.WriteAttributeString("config", config);
        writer.WriteAttributeString("prefab", prefab);
        writer.WriteAttributeString("background", background);
        DataCollection.PutCollection(writer, "Prerequisites", "prerequisite", prerequisites);
        writer.WriteStartElement("RewardTiers");
        foreach (var tier in rewards)
            tier.ToXML(writer);
        writer.WriteEndElement();
        writer.WriteEndElement();
    }

    private static List<ActivityRewardTier> ReadTiers(XElement? node, string name) =>
        node == null ? [] : [.. node.Elements(name).Select(ActivityRewardTier.FromXML).OrderBy(static tier => tier.score)];
}

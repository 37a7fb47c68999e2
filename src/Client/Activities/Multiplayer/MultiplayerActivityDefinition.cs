using System.Globalization;
using System.Xml.Linq;

namespace Nuvra.Client.Activities;

/// <summary>One game for two as the catalogue lists it.</summary>
public sealed class MultiplayerActivityDefinition
{
    public string id { get; init; } = "";

    /// <summary>Its name for players, in their language.</summary>
    public string hebrewName { get; init; } = "";

    /// <summary>"package:asset" of its settings and its scene.</summary>
    public string config { get; init; } = "";
    public string prefab { get; init; } = "";

    /// <summary>Explains it in three short sentences.</summary>
    public string rules { get; init; } = "";

    /// <summary>Of its name above the rules.</summary>
    public Color fontColor { get; init; }
    public Color effectColor { get; init; }

    /// <summary>How many players each team has.</summary>
    public int[] teams { get; init; } = [];

    /// <summary>For the winner, from the lowest score to the highest.</summary>
    public List<ActivityRewardTier> rewards { get; init; } = [];

    public bool RewardsReady() => rewards.TrueForAll(static tier => tier.rewards.TrueForAll(static reward => reward.ready));

    public static MultiplayerActivityDefinition FromXML(XElement node) => new()
    {
        id = XMLHelper.GetAttributeString(node, "id", "")!,
        hebrewName = XMLHelper.GetAttributeString(node, "hebrewName", "")!,
        config = XMLHelper.GetAttributeString(node, "config", "")!,
        rules = XMLHelper.GetAttributeString(node, "rules", "")!,
        prefab = XMLHelper.GetAttributeString(node, "prefab", "")!,
        fontColor = XMLHelper.GetAttributeColor(node, "fontColor"),
        effectColor = XMLHelper.GetAttributeColor(node, "effectColor"),
        teams = [.. XMLHelper.GetAttributeString(node, "teams", "")!.Split(',').Select(static size => int.Parse(size, CultureInfo.InvariantCulture))],
        rewards = [.. node.Elements("RewardTiers").Elements("RewardTier").Select(ActivityRewardTier.FromXML).OrderBy(static tier => tier.score)],
    };
}

/// <summary>Who plays with whom.</summary>
public sealed class MultiplayerSessionData
{
    /// <summary>The avatar whose client is the host.</summary>
    public string owner { get; init; } = "";

    /// <summary>Avatars by team and place; none for a free place.</summary>
    public string?[][] teams { get; init; } = [];
    public int playerCount { get; set; }
    public int maxPlayers { get; init; }
}

/// <summary>How a game for two has ended.</summary>
public sealed class MultiplayerActivityResult
{
    private readonly List<KeyValuePair<string, float>> m_scores = [];

    public string hebrewName { get; init; } = "";
    public string owner { get; init; } = "";
    public string?[][] teams { get; init; } = [];

    /// <summary>By avatar, the best first; of equal ones whoever was told first. Empty at a draw.</summary>
    public IReadOnlyList<KeyValuePair<string, float>> playerScores => m_scores;

    /// <summary>What the player has won here.</summary>
    public RewardModel[] actualRewardedRewards { get; set; } = [];

    /// <summary>Who is in no team is passed over.</summary>
    public void SetScore(string playerId, float score)
    {
        if (!Array.Exists(teams, team => team.Contains(playerId)))
            return;
        var own = m_scores.FindIndex(entry => entry.Key == playerId);
        if (own >= 0)
            m_scores[own] = new(playerId, score);
        else
            m_scores.Add(new(playerId, score));
        KeyValuePair<string, float>[] sorted = [.. m_scores.OrderByDescending(static entry => entry.Value)];
        m_scores.Clear();
        m_scores.AddRange(sorted);
    }
}

using System.Text.RegularExpressions;
using System.Xml.Linq;
using Nuvra.Client.Activities;
using Nuvra.Client.Data;
using Nuvra.Client.Foundation;
using Nuvra.Engine;

namespace Nuvra.Play.Tests;

/// <summary>The lists and configurations of all mini-games, as the client gets and reads them.</summary>
[Collection("One game at a time")]
public sealed partial class CatalogueTests
{
    private readonly Stage m_stage = new();
    private readonly List<string> m_faults = [];

    public CatalogueTests()
    {
        App.Start(m_stage, null!);
        foreach (var file in Directory.GetFiles(TestGame.ReadMetadata("Content"), "*_*"))
            m_stage.Assets.LoadNow(Path.GetFileName(file)[..^33], File.ReadAllBytes(file));
    }

    [Fact]
    public void Every_entry_names_what_is_there_and_can_be_played()
    {
        foreach (var data in (string[])["data", "data_en_us"])
        {
            foreach (var node in Read($"{data}:activities").Elements("Activity"))
                Check($"{data}:activities, {(string?)node.Attribute("id")}", ActivityDefinition.FromXML(node));
            foreach (var node in Read($"{data}:multiplayer-activities").Elements("MultiplayerActivity"))
                Check($"{data}:multiplayer-activities, {(string?)node.Attribute("id")}", MultiplayerActivityDefinition.FromXML(node));
            foreach (var (list, entry) in (ValueTuple<string, string>[])[("sounds", "File"), ("music", "Track")])
                foreach (var node in Read($"{data}:{list}").Descendants(entry))
                    Demand<Sound>($"{data}:{list}", (string?)node.Attribute("path") ?? "");
        }
        foreach (var table in (string[])["general", "hud", "menus"])
        {
            var (hebrew, english) = (Keys($"data:{table}_he_il"), Keys($"data:{table}_en_us"));
            m_faults.AddRange(hebrew.Except(english).Select(key => $"{table}: {key} is missing in English"));
            m_faults.AddRange(english.Except(hebrew).Select(key => $"{table}: {key} is missing in Hebrew"));
        }
        Assert.Empty(m_faults);
    }

    private void Check(string entry, ActivityDefinition activity)
    {
        Demand<Texture>(entry, activity.background);
        Check(entry, activity.hebrewName, activity.prefab, activity.config, activity.rewards.Concat(activity.upgradeRewards));
    }

    private void Check(string entry, MultiplayerActivityDefinition activity)
    {
        if (activity.rules.Length == 0 || activity.teams.Sum() < 2)
            m_faults.Add($"{entry} has no rules, or nobody to play with");
        Demand<Template>(entry, $"general-props:multiplayer-indicator_{activity.id}");
        if (m_stage.Assets.Get<Atlas>("ui_sharedart:games")?.Find(activity.id) == null)
            m_faults.Add($"{entry} has no picture in ui_sharedart:games");
        Check(entry, activity.hebrewName, activity.prefab, activity.config, activity.rewards);
    }

    private void Check(string entry, string name, string prefab, string config, IEnumerable<ActivityRewardTier> rewards)
    {
        if (name.Length == 0)
            m_faults.Add($"{entry} has no name");
        Demand<Template>(entry, prefab);
        Demand<TextAsset>(entry, prefab.Split(':')[0] + ":play");
        if (Demand<TextAsset>(entry, config))
            m_faults.AddRange(Read(config).DescendantsAndSelf().Attributes().Where(static value => Clock().IsMatch(value.Name.LocalName) && float.TryParse(value.Value, out var seconds) && seconds <= 0)
                .Select(value => $"{config}: the clock {value.Name} stands at {value.Value}"));
        if (!rewards.Any())
            m_faults.Add($"{entry} pays nothing");
        foreach (var reward in rewards.SelectMany(static tier => tier.rewards))
            if (reward is not { rewardType: RewardModel.RewardType.Currency, guid: "coins", count: > 0 })
                m_faults.Add($"{entry} pays {reward.count} {reward.rewardType} '{reward.guid}', which nobody can be given yet");
    }

    private bool Demand<T>(string entry, string id) where T : Asset
    {
        if (m_stage.Assets.Get<T>(id) != null)
            return true;
        m_faults.Add($"{entry} names the {typeof(T).Name.ToLowerInvariant()} '{id}', which is not there");
        return false;
    }

    private XElement Read(string id) => Xml.Parse(m_stage.Assets.Get<TextAsset>(id)!.Text).Root!;

    private HashSet<string> Keys(string table) => [.. Read(table).Elements().Select(static text => (string)text.Attribute("id")!)];

    [GeneratedRegex("^(game|round|turn|total|play)(Time|Duration|Timeout)$", RegexOptions.IgnoreCase)]
    private static partial Regex Clock();
}

using System.Reflection;
using System.Text.RegularExpressions;
using System.Xml.Linq;
using Nuvra.Client.Activities;
using Nuvra.Client.Data;
using Nuvra.Client.Foundation;
using Nuvra.Engine;

namespace Nuvra.Play.Tests;

/// <summary>Reads the catalogue and the settings of all mini-games with the client's own classes, and names what will not work.</summary>
[Collection("One game at a time")]
public partial class ActivityContentTests
{
    private readonly Stage m_stage = new(new StageSettings { Catalog = new ComponentCatalog(typeof(App).Assembly) });
    private readonly List<string> m_faults = [];
    private readonly Dictionary<string, HashSet<string>> m_texts = [];

    public ActivityContentTests()
    {
        App.Start(m_stage, null!);
        var folder = typeof(TestGame).Assembly.GetCustomAttributes<AssemblyMetadataAttribute>().First(static entry => entry.Key == "Content").Value!;
        foreach (var file in Directory.GetFiles(folder, "*_*"))
        {
            var package = Path.GetFileName(file)[..Path.GetFileName(file).LastIndexOf('_')];
            foreach (var asset in m_stage.Assets.LoadNow(package, File.ReadAllBytes(file)).Assets)
                if (package == "data" && asset is TextAsset table && Language().Match(asset.Name) is { Success: true } language)
                {
                    if (!m_texts.TryGetValue(language.Value, out var keys))
                        m_texts[language.Value] = keys = [];
                    keys.UnionWith(XElement.Parse(table.Text).Elements().Select(static entry => entry.Attribute("id")!.Value));
                }
        }
    }

    [Fact]
    public void What_the_catalogue_promises_is_there()
    {
        var entries = XElement.Parse(m_stage.Assets.Get<TextAsset>("data:activities")!.Text).Elements().ToList();
        Assert.NotEmpty(entries);
        Assert.Equal(2, m_texts.Count);
        foreach (var entry in entries)
        {
            var activity = ActivityDefinition.FromXML(entry);
            CheckTexts(activity.id, entry.ToString());
            if (Find<Template>(activity.id, activity.prefab) is { } scene)
                CheckTexts(activity.prefab, scene.Text);
            Find<Texture>(activity.id, activity.background);
            Find<TextAsset>(activity.id, activity.prefab[..activity.prefab.IndexOf(':')] + ":play");
            if (Find<TextAsset>(activity.id, activity.config) is { } config)
                CheckSettings(activity.config, config.Text);
            foreach (var reward in activity.rewards.Concat(activity.upgradeRewards).SelectMany(static tier => tier.rewards))
                if (reward.rewardType == RewardModel.RewardType.Currency && reward.guid != "coins" || string.IsNullOrEmpty(reward.guid) || reward.count < 1)
                    m_faults.Add($"{activity.id}: nobody can be given {reward.count} of '{reward.guid}'");
            if (activity.rewards.Zip(activity.rewards.Skip(1)).Any(static pair => pair.First.score == pair.Second.score))
                m_faults.Add($"{activity.id}: two rewards ask for the same score");
        }
        Assert.Empty(m_faults);
    }

    private T? Find<T>(string owner, string asset) where T : Asset
    {
        var found = m_stage.Assets.Get<T>(asset.ToLowerInvariant());
        if (found == null)
            m_faults.Add($"{owner}: there is no {typeof(T).Name} '{asset}'");
        return found;
    }

    private void CheckSettings(string file, string text)
    {
        CheckTexts(file, text);
        foreach (var attribute in XElement.Parse(text).DescendantsAndSelf().Attributes())
            if (Clock().IsMatch(attribute.Name.LocalName) && attribute.Value == "0")
                m_faults.Add($"{file}: {attribute.Parent!.Name} has a clock at 0, {attribute.Name}");
    }

    /// <summary>Keys stand in braces, or alone on a label.</summary>
    private void CheckTexts(string file, string text)
    {
        foreach (Match match in Key().Matches(text))
            foreach (var (language, keys) in m_texts)
                if (!keys.Contains(match.Groups[1].Value))
                    m_faults.Add($"{file}: {language} has no text {match.Groups[1].Value}");
    }

    [GeneratedRegex(@"[a-z]{2}_[a-z]{2}$")]
    private static partial Regex Language();

    [GeneratedRegex("[{\"]([A-Z][A-Z0-9]*(?:_[A-Z0-9]+)*__[A-Z0-9_]+)[}\"]")]
    private static partial Regex Key();

    [GeneratedRegex("(Time|Duration|Clock)$", RegexOptions.IgnoreCase)]
    private static partial Regex Clock();
}

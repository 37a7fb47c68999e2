using System.Globalization;
using System.Numerics;
using System.Text.RegularExpressions;
using System.Xml.Linq;
using Nuvra.Client.Activities;
using Nuvra.Client.Data;
using Nuvra.Client.Economy;
using Nuvra.Client.Ui;
using Nuvra.Engine;
using Nuvra.Server;

namespace Nuvra.Play.Tests;

/// <summary>
/// The client's lists and configurations as it gets and reads them: mini-games with all that they name, levels, and what
/// both pay. A fault names the file and the entry.
/// </summary>
[Collection("One game at a time")]
public sealed partial class CatalogueTests
{
    private readonly Stage m_stage = new();
    private readonly WorldData m_world = new(TestGame.ReadMetadata("World"));
    private readonly List<string> m_faults = [];
    private HashSet<string>? m_texts;
    private HashSet<string>? m_sounds;

    public CatalogueTests()
    {
        TestGame.LoadContent(m_stage);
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

    [Fact]
    public void Rows_show_the_whole_name_of_each_game_and_the_whole_task_of_each_mission()
    {
        var names = ((string[])["en_us", "he_il"]).SelectMany(language => Read($"data:general_{language}").Elements())
            .Where(static text => (string)text.Attribute("id")! is var id && id.StartsWith("ACTIVITY__", StringComparison.Ordinal) && id != "ACTIVITY__CANNOT_START").Select(static text => (string)text.Attribute("text")!);
        Fit("ui_luggagescreen:Statistics-TopGames-Item", "Name", names);
        Fit("ui_luggagescreen:Statistics-Multiplayer-Item", "Name", names);
        Fit("ui_missionsscreen:MissionItem-en_us", "BodyLabel", Tasks("missions"));
        Fit("ui_eventscreen:templates/EventMissionItem", "EventMissionLabel", Tasks("events"));
        Assert.Empty(m_faults);

        static IEnumerable<string> Tasks(string folder) => Directory.GetFiles(Path.Combine(TestGame.ReadMetadata("World"), folder), "*.xml")
            .SelectMany(static file => XElement.Load(file).Descendants()).Where(static node => node.Name.LocalName is "task" or "task.he").Select(static node => node.Value);

        void Fit(string row, string name, IEnumerable<string> texts)
        {
            var settings = Xml.Parse(m_stage.Assets.Get<Template>(row)!.Text).Descendants("object").First(part => (string?)part.Attribute("name") == name).Element("label");
            var label = new Template($"<object name=\"{name}\">{settings}</object>").Make(m_stage).Require<Label>();
            foreach (var text in texts)
            {
                HebrewInput.SetLabel(label, text);
                if (!text.Contains('…') && label.Lines.Any(static line => line.Contains('…')))
                    m_faults.Add($"{row} cuts '{text}'");
            }
        }
    }

    [Fact]
    public void Every_door_leads_to_a_game_and_stands_somewhere()
    {
        var games = Read("data:activities").Elements("Activity").Select(static game => (string)game.Attribute("id")!).ToHashSet();
        const float Apart = 2;
        var doors = new List<(string Name, string? Zone, Vector3 Place)>();
        foreach (var file in Directory.GetFiles(Path.Combine(TestGame.ReadMetadata("World"), "doors"), "*.xml"))
        {
            var (name, door) = ("doors/" + Path.GetFileName(file), XElement.Load(file));
            if ((string?)door.Attribute("game") is var game && !games.Contains(game ?? ""))
                m_faults.Add($"{name} leads to the game '{game}', which is not there");
            if ((string?)door.Attribute("zone") is var zone && m_world.FindZone(zone ?? "") == null)
                m_faults.Add($"{name} stands in the zone '{zone}', which is not there");
            Demand<Template>(name, (string?)door.Attribute("asset") ?? "");
            var place = ValueText.ReadVector((string)door.Attribute("at")!);
            if (doors.Find(other => other.Zone == zone && Vector3.Distance(other.Place, place) < Apart) is { Name: { } near })
                m_faults.Add($"{name} stands in the way of {near}");
            doors.Add((name, zone, place));
        }
        Assert.Empty(m_faults);
    }

    /// <summary>Doors and events are written apart from each other, but stand in the same cities.</summary>
    [Fact]
    public void Nothing_of_an_event_hides_a_door()
    {
        var doors = Directory.GetFiles(Path.Combine(TestGame.ReadMetadata("World"), "doors"), "*.xml").Select(static file => XElement.Load(file)).ToArray();
        foreach (var file in Directory.GetFiles(Path.Combine(TestGame.ReadMetadata("World"), "events"), "*.xml"))
            foreach (var thing in XElement.Load(file).Descendants("thing"))
                foreach (var door in doors.Where(door => (string?)door.Attribute("zone") == (string?)thing.Parent!.Attribute("zone")))
                {
                    var ((x, z), (doorX, doorZ)) = (Place(thing), Place(door));
                    if (Math.Abs(x - doorX) < 1.5f && z > doorZ && z < doorZ + 3.3f)
                        m_faults.Add($"{Path.GetFileName(file)}: {(string?)thing.Attribute("asset")} at {x}, {z} hides {(string?)door.Attribute("game")}");
                }
        Assert.Empty(m_faults);
    }

    /// <summary>What is touched in a place is a box, often larger than what is seen.</summary>
    [Fact]
    public void Nothing_tall_of_a_place_is_touched_instead_of_a_door()
    {
        const float Sign = 2;
        foreach (var door in Directory.GetFiles(Path.Combine(TestGame.ReadMetadata("World"), "doors"), "*.xml").Select(static file => XElement.Load(file)))
        {
            var zone = XElement.Load(Path.Combine(TestGame.ReadMetadata("World"), "zones", (string?)door.Attribute("zone") + ".xml"));
            foreach (var thing in zone.Descendants("interactive").Where(static thing => thing.Element("collider")?.Element("size") != null))
            {
                if (zone.Descendants("add").FirstOrDefault(add => (string?)add.Element("id") == (string?)thing.Element("id")) is not { } add)
                    continue;
                var (size, (x, z)) = (Vector(thing.Element("collider")!.Element("size")!), Place(door));
                var middle = Vector(add.Element("transform")!.Element("translate")!) + Vector(thing.Element("collider")!.Element("center")!);
                if (Math.Abs(x - middle.X) < size.X / 2 && z < middle.Z + size.Z / 2 && middle.Y + size.Y / 2 > Sign)
                    m_faults.Add($"{(string?)door.Attribute("zone")}: '{(string?)thing.Element("id")}' is touched instead of the door of {(string?)door.Attribute("game")}");
            }
        }
        Assert.Empty(m_faults);
    }

    private static Vector3 Vector(XElement node) => new((float)node.Element("x")!, (float)node.Element("y")!, (float)node.Element("z")!);

    private static (float X, float Z) Place(XElement thing)
    {
        var numbers = Array.ConvertAll(((string)thing.Attribute("at")!).Split(' '), static number => float.Parse(number, CultureInfo.InvariantCulture));
        return (numbers[0], numbers[2]);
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
        if (Demand<Template>(entry, prefab))
            CheckKeys(prefab, m_stage.Assets.Get<Template>(prefab)!.Text);
        if (rewards.GroupBy(static tier => tier.score).FirstOrDefault(static tiers => tiers.Count() > 1) is { } same)
            m_faults.Add($"{entry} has two rewards for {same.Key} points");
        Demand<TextAsset>(entry, prefab.Split(':')[0] + ":play");
        if (Demand<TextAsset>(entry, config))
        {
            CheckSounds(config);
            m_faults.AddRange(Read(config).DescendantsAndSelf().Attributes().Where(static value => Clock().IsMatch(value.Name.LocalName) && float.TryParse(value.Value, out var seconds) && seconds <= 0)
                .Select(value => $"{config}: the clock {value.Name} stands at {value.Value}"));
        }
        // What sells something, as the photo booth and the prize machine do, has no result to pay for; each riddle pays by itself.
        if (!rewards.Any() && !Read(config).DescendantsAndSelf().Attributes().Any(static value => value.Name.LocalName is "PhotoPrice" or "GachaCost") && !Read(config).Descendants("AcceptableAnswers").Any())
            m_faults.Add($"{entry} pays nothing");
        var prizes = Read(config).Elements("Rewards").Elements("Reward").Select(static node =>
        {
            var prize = new RewardModel();
            prize.FromXML(node);
            return prize;
        });
        foreach (var reward in rewards.SelectMany(static tier => tier.rewards).Concat(prizes))
            Check(entry, reward);
    }

    /// <summary>Labels name their texts by keys.</summary>
    private void CheckKeys(string file, string text)
    {
        var known = m_texts ??= [.. ((string[])["general", "hud", "menus"]).SelectMany(table => Keys($"data:{table}_he_il"))];
        m_faults.AddRange(Key().Matches(text).Select(static match => match.Groups[1].Value).Where(key => !known.Contains(key)).Select(key => $"{file} has a label for the text {key}, which is not there"));
    }

    /// <summary>Settings name sounds and tunes in attributes or elements that say so, or in an element full of them.</summary>
    private void CheckSounds(string file)
    {
        var known = m_sounds ??= [.. Read("data:sounds").Descendants("Effect").Concat(Read("data:music").Descendants()).Select(static entry => (string?)entry.Attribute("id") ?? "")];
        var settings = Read(file).DescendantsAndSelf().ToList();
        var named = settings.SelectMany(static element => element.Attributes().Where(value => Sounds().IsMatch(element.Name.LocalName) || Sounds().IsMatch(value.Name.LocalName)).Select(static value => (value.Name, value.Value)))
            .Concat(settings.Where(static element => !element.HasElements && Sounds().IsMatch(element.Name.LocalName)).Select(static element => (element.Name, element.Value)));
        foreach (var (name, value) in named)
            foreach (var id in value.Split(',', StringSplitOptions.TrimEntries | StringSplitOptions.RemoveEmptyEntries))
                if (!known.Contains(id) && !float.TryParse(id, out _))
                    m_faults.Add($"{file}: {name} is '{id}', and there is no such sound or tune");
    }

    private void Check(string entry, RewardModel reward)
    {
        var id = reward.guid ?? "";
        var isKnown = reward.rewardType switch
        {
            RewardModel.RewardType.Currency => id == "coins",
            RewardModel.RewardType.XP => Read("data:levels").Elements("LevelGroup").Any(group => (string?)group.Attribute("id") == id),
            RewardModel.RewardType.Emoticon => m_world.Stickers.English.AsArray().Any(sticker => (string?)sticker!["name"] == id),
            RewardModel.RewardType.Buff => ReadBoosts("he_il").ContainsKey(id),
            _ => m_world.FindItem(id) != null,
        };
        if (!isKnown || reward.count < 1)
            m_faults.Add($"{entry} pays {reward.count} {reward.rewardType} '{id}', which nobody can be given");
    }

    private OrderedDictionary<string, BuffsManager.BuffData> ReadBoosts(string language) =>
        BuffsManager.BuffsConfig.Read(m_stage.Assets.Get<TextAsset>($"buffs-{language}:buffs-config")!).m_allBuffs;

    [Fact]
    public void Every_level_brings_something_and_a_new_rank_a_garment()
    {
        foreach (var data in (string[])["data", "data_en_us"])
        {
            var levels = Read($"{data}:levels");
            var entries = Read($"{data}:rank-popup-config").Elements("Level").ToDictionary(static level => (int)level.Element("Rank")!, static level => level);
            var ranks = levels.Descendants("Segment").Select(static rank => (int)rank.Attribute("minimumLevel")!).ToHashSet();
            for (var level = 1; level <= levels.Elements("LevelGroup").First().Elements().Count(); level++)
            {
                var rewards = entries[level].Element("Rewards")!.Elements().Select(static node =>
                {
                    var reward = new RewardModel();
                    reward.FromXML(node);
                    return reward;
                }).ToList();
                foreach (var reward in rewards)
                    Check($"{data}:rank-popup-config, level {level}", reward);
                Assert.Equal(ranks.Contains(level), rewards.Exists(static reward => reward.rewardType == RewardModel.RewardType.Item));
                Assert.DoesNotContain(rewards, static reward => reward.rewardType == RewardModel.RewardType.XP);
            }
        }
        Assert.Empty(m_faults);
    }

    [Fact]
    public void Boosts_are_the_same_in_both_languages()
    {
        var hebrew = ReadBoosts("he_il").Values.Select(Describe).ToList();
        Assert.NotEmpty(hebrew);
        Assert.Equal(hebrew, ReadBoosts("en_us").Values.Select(Describe));
        foreach (var language in (string[])["he_il", "en_us"])
            foreach (var boost in ReadBoosts(language).Values)
                foreach (var picture in (string[])[boost.textureName, boost.rewardIconName])
                    Demand<Texture>(boost.guid, $"buffs-{language}:{picture}");
        Assert.Empty(m_faults);

        static string Describe(BuffsManager.BuffData boost) => $"{boost.guid} {boost.buffType} {boost.value} {boost.duration}";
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

    [GeneratedRegex("^(Audio|Sound|Music)")]
    private static partial Regex Sounds();

    [GeneratedRegex("\"([A-Z][A-Z0-9]*(?:_[A-Z0-9]+)*__[A-Z0-9_]+)\"")]
    private static partial Regex Key();

    [GeneratedRegex("^(game|round|turn|total|play)(Time|Duration|Timeout)$", RegexOptions.IgnoreCase)]
    private static partial Regex Clock();
}

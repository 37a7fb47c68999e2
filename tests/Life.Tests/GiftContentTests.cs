using System.Xml.Linq;
using Nuvra.Client.Data;
using Nuvra.Client.Economy;
using Nuvra.Client.Foundation;
using Nuvra.Engine;
using Nuvra.Protocol;
using Nuvra.Server;
using Type = Nuvra.Client.Data.RewardModel.RewardType;

namespace Nuvra.Life.Tests;

/// <summary>What is given, as the client reads it: every fault names where it comes from.</summary>
[Collection("One game at a time")]
public sealed class GiftContentTests
{
    private readonly Stage m_stage = new();
    private readonly WorldData m_world = new(TestGame.ReadMetadata("World"));
    private readonly List<string> m_faults = [];
    private readonly HashSet<string> m_unique = [];
    private readonly HashSet<string> m_sold;
    private readonly HashSet<string> m_boosts;

    public GiftContentTests()
    {
        TestGame.LoadContent(m_stage);
        m_boosts = [.. BuffsManager.BuffsConfig.Read(m_stage.Assets.Get<TextAsset>("buffs-en_us:buffs-config")!).m_allBuffs.Keys];
        m_sold = [.. TestGame.Cities.Concat(TestGame.Cities.Select(static city => $"{city}-pop-up")).Select(shop => m_world.FindCatalog(shop, 0)).OfType<Localized<string>>()
            .SelectMany(static shop => LzString.Decompress(shop.English).AsModel<CatalogModel>()!.pages).SelectMany(static page => page.items).SelectMany(static offer => offer.items)];
    }

    [Fact]
    public void Every_gift_is_there_and_brings_something()
    {
        var nothing = new System.Text.Json.Nodes.JsonObject { ["wearable"] = new System.Text.Json.Nodes.JsonArray(), ["emoticons"] = new System.Text.Json.Nodes.JsonArray() };
        for (var day = 0; day < 60; day += 5)
            foreach (var gift in m_world.DailyBonus.RoundOf(day, 0, nothing).ToJsonString().AsModel<DailyBonusReward[]>()!)
                Check($"day {gift.day + 1}", gift.type, gift.guid, gift.count);

        foreach (var piece in m_world.NewAvatar.Furniture)
            Check("new avatar", Type.Furniture, piece, 1);

        var crate = TimedLootboxConfig.Read(m_stage.Assets.Get<TextAsset>("data:timed_lootbox_config")!)!;
        Assert.Equal((1200, 24, 30), (crate.countdownDuration, crate.rewards.Length, crate.fallbackReward!.count));
        Assert.Equal(Enumerable.Range(1, 24), crate.rewards.Select(static gift => gift.number));
        foreach (var (number, gift) in crate.rewards)
            Check($"crate {number}", gift.rewardType, gift.guid, gift.count);

        foreach (var city in TestGame.Cities)
        {
            var zone = LzString.Decompress(m_world.FindZone($"{city}-landing")!.English);
            var script = XElement.Parse($"<zone>{JsonScript(zone)}</zone>");
            var parcel = Assert.Single(script.Descendants("action"), static action => (string?)action.Element("type") == "GivePresent");
            var fields = parcel.Element("data")!.Value.Split('|');
            Assert.Equal((city, 10), (fields[0], fields.Length));
            for (var i = 1; i < fields.Length; i += 3)
                Check($"parcel in {city}", Enum.Parse<Type>(fields[i], ignoreCase: true), fields[i + 1], int.Parse(fields[i + 2]));
        }

        foreach (var giver in (string[])["data:rank-popup-config", "activity-gacha:GachaConfig"])
            foreach (var gift in XElement.Parse(m_stage.Assets.Get<TextAsset>(giver)!.Text).Descendants("Reward").Where(static gift => (string?)gift.Attribute("type") == "Item"))
                Check(giver, Type.Item, (string?)gift.Attribute("guid"), (int)gift.Attribute("count")!);

        foreach (var story in (string[])["missions", "events"])
            foreach (var file in Directory.GetFiles(Path.Combine(TestGame.ReadMetadata("World"), story), "*.xml"))
                foreach (var gift in XElement.Load(file).Descendants("reward").Where(static gift => (string?)gift.Attribute("type") == "Item"))
                    Check(Path.GetFileName(file), Type.Item, (string?)gift.Attribute("guid"), 1);

        // Whatever there is to wear can be had: bought, or given.
        var garments = Directory.GetFiles(Path.Combine(TestGame.ReadMetadata("World"), "items"), "wearables*.json")
            .SelectMany(static file => System.Text.Json.Nodes.JsonNode.Parse(File.ReadAllText(file))!.AsArray()).Select(static item => (string)item!["name"]!);
        m_faults.AddRange(garments.Where(name => !m_sold.Contains(name) && !m_unique.Contains(name)).Select(static name => $"Nobody sells or gives {name}"));
        Assert.Empty(m_faults);
    }

    private static string JsonScript(string zone) =>
        ((string)System.Text.Json.Nodes.JsonNode.Parse(zone)!["script"]!).Replace('[', '<').Replace(']', '>');

    private void Check(string place, Type type, string? guid, int count)
    {
        var item = m_world.FindItem(guid ?? "");
        var isThere = type switch
        {
            Type.Currency => guid == "coins",
            Type.XP => guid == AvatarModel.GENERAL_LEVEL || TestGame.Cities.Contains(guid),
            Type.Buff => m_boosts.Contains(guid!),
            Type.Emoticon => m_world.Stickers.English.AsArray().Any(sticker => (string?)sticker!["name"] == guid && (string?)sticker["acquisition"] == "Gift"),
            _ => item != null,
        };
        if (!isThere || count < 1)
            m_faults.Add($"{place}: there is no {type} {guid} for {count}");
        if (item?.English["prerequisites"] is System.Text.Json.Nodes.JsonArray { Count: > 0 })
            m_faults.Add($"{place}: {guid} cannot be used at once");
        // One can have these only once.
        if (type == Type.Emoticon && (!m_unique.Add(guid!) || m_world.NewAvatar.Stickers.Contains(guid!)))
            m_faults.Add($"{place}: the sticker {guid} comes from elsewhere already");
        if (item != null && (string?)item.English["type"] == "Wearable" && (!m_unique.Add(guid!) || m_sold.Contains(guid!)))
            m_faults.Add($"{place}: {guid} is sold, or comes from elsewhere already");
    }
}

using System.Xml.Linq;
using Nuvra.Activities.MatchThree;
using Nuvra.Client.Data;
using Nuvra.Client.Economy;
using Nuvra.Client.Foundation;
using Nuvra.Client.Goals;
using Nuvra.Engine;
using Nuvra.Protocol;
using Nuvra.Server;
using Type = Nuvra.Client.Data.RewardModel.RewardType;

namespace Nuvra.Life.Tests;

/// <summary>Reads all achievements as clients get them, and names those that nobody could win.</summary>
[Collection("One game at a time")]
public sealed class AchievementContentTests
{
    private readonly Stage m_stage = new();
    private readonly WorldData m_world = new(TestGame.ReadMetadata("World"));
    private readonly List<string> m_faults = [];
    private readonly HashSet<string> m_sold;
    private readonly HashSet<string> m_missions;
    private readonly HashSet<string> m_rooms;
    private readonly HashSet<string> m_games;

    /// <summary>What games report one by one.</summary>
    private readonly HashSet<string> m_events;

    /// <summary>All that are given somewhere, whatever else one chooses.</summary>
    private readonly HashSet<string> m_stickers;

    public AchievementContentTests()
    {
        TestGame.LoadContent(m_stage);
        m_sold = [.. TestGame.Cities.Select(city => m_world.FindCatalog(city, 0)).OfType<Localized<string>>()
            .SelectMany(static shop => LzString.Decompress(shop.English).AsModel<CatalogModel>()!.pages).SelectMany(static page => page.items).SelectMany(static offer => offer.items)];
        var stories = ReadWorld("missions").ToArray();
        m_missions = [.. stories.SelectMany(static story => story.Descendants("mission")).Select(static mission => (string)mission.Attribute("name")!)];
        m_rooms = [.. Read("data:rooms").Elements("Room").Select(static room => (string)room.Attribute("name")!)];
        var doors = ReadWorld("doors").Select(static door => (string)door.Attribute("game")!).ToHashSet();
        // What pays nothing, such as the photo booth, has no result that would count.
        var games = Read("data:activities").Elements("Activity").Where(game => doors.Contains((string)game.Attribute("id")!) && game.Descendants("Reward").Any()).ToArray();
        m_games = [.. games.Select(static game => (string)game.Attribute("id")!)];
        m_events = ["matchthree-match", "matchthree-special-match", .. Enum.GetNames<MatchThreeBoard.MatchThreeEventData.Colors>().Select(static color => $"matchthree-match-color-{color}"),
            .. m_games.Where(static game => game.EndsWith("-runner", StringComparison.Ordinal)).Select(static game => $"{game}-coins"),
            "gachapop-cluster-cleared-type-Whale", "gachabomb-bomb-used", "GachaSpecial-cluster-color-Ball",
            "viz-bouncer-kicks",
            "catchfood-item-type-good",
            "activity-siderunner-coin",
            "popstyle-perfect-match",
            "stacking-perfect-stack-total",
            "finder-item-found-cumulative",
            "tapper-item-clicked",
            "activity-siderunner-coin", "sling-velk-coin-collected",
            "sling-velk-coin-collected"];
        m_stickers = [.. games.Concat(stories).Append(Read("activity-gacha:GachaConfig")).Append(Read("riddle-config:RiddleConfig")).Append(Read("data:daily_mission_rewards")).SelectMany(static giver => giver.Descendants())
            .Where(static gift => gift.Name.LocalName.Equals("reward", StringComparison.OrdinalIgnoreCase) && "emoticon".Equals((string?)gift.Attribute("type"), StringComparison.OrdinalIgnoreCase))
            .Select(static gift => (string)gift.Attribute("guid")!)];
    }

    [Fact]
    public void Every_achievement_can_be_won()
    {
        var (english, hebrew) = (List("achivements_en_us"), List("achivements"));
        Assert.Equal(english.Select(static achievement => achievement.id), hebrew.Select(static achievement => achievement.id));
        Assert.Equal(english.Length, english.DistinctBy(static achievement => achievement.id).Count());
        Assert.All(Enum.GetValues<Achievement.Category>(), category => Assert.InRange(english.Count(achievement => achievement.category == category), 8, 60));
        Assert.Empty(AchivementConditionConverter.kinds.Except(english.SelectMany(static achievement => achievement.goals).Select(static goal => goal.TYPE)));
        m_stickers.UnionWith(english.SelectMany(static achievement => achievement.rewards).Where(static reward => reward.rewardType == Type.Emoticon).Select(static reward => reward.guid!));

        // The first pages have prizes for other deeds.
        foreach (var page in m_world.StickerCatalogs["emoticons_album"].English["pages"]!.AsArray().Skip(6))
            Assert.Equal(page!["items"]!.AsArray().Select(static item => (string?)item!["value"]),
                Array.Find(english, achievement => achievement.rewards.Any(reward => reward.guid == (string?)page["unlock"]))?.goals.Cast<AchievementConditionGetEmoticon>().Select(static goal => goal.emoticon));

        var given = new HashSet<string>();
        var rooms = Read("data:rooms").Elements("Room").Select(static room => (Name: (string)room.Attribute("name")!, From: (string)room.Attribute("upgradeFrom")!)).ToArray();
        foreach (var achievement in english.Concat(hebrew))
        {
            Check(achievement, achievement.displayName.Length > 0 && achievement.description.Length > 0 && !achievement.description.Contains('{'), "it lacks a text");
            Check(achievement, achievement.goals.Length > 0 && achievement.GetMaxProgress() > 0, "it asks for nothing");
            Check(achievement, achievement.rewards.Length is 1 or 2, "it pays nothing, or more than there is room for");
            foreach (var goal in achievement.goals)
            {
                Check(achievement, CanBeReached(goal), $"nobody can reach its goal '{goal.TYPE}'");
                // Whoever has made a room larger before the achievement begins cannot buy the smaller one any more.
                Check(achievement, achievement.previous.Length == 0 || goal is not AchievementConditionBuyRoom room || !rooms.Any(larger => room.rooms!.Contains(larger.From) && !room.rooms.Contains(larger.Name)),
                    "a larger room does not count for it");
            }
        }
        foreach (var achievement in english)
            foreach (var reward in achievement.rewards)
                Check(achievement, IsThere(reward) && (reward.rewardType != Type.Emoticon || given.Add(reward.guid!)), $"there is no {reward.rewardType} '{reward.guid}' for it");

        var open = english.Where(static achievement => achievement.previous.Length == 0).ToList();
        while (english.FirstOrDefault(next => !open.Contains(next) && next.PrerequisitesMet(open)) is { } next)
            open.Add(next);
        foreach (var achievement in english.Except(open))
            Check(achievement, false, "it never begins");
        var stickersWanted = english.SelectMany(static achievement => achievement.goals).OfType<AchievementConditionGetEmoticon>().Where(static goal => goal.emoticon == null).Sum(static goal => goal.count);
        Assert.True(stickersWanted <= m_stickers.Count, $"{stickersWanted} stickers are wanted, and there are {m_stickers.Count}");
        Assert.True(m_faults.Count == 0, string.Join('\n', m_faults.Distinct()));
    }

    private bool CanBeReached(AchievementCondition goal) => goal switch
    {
        AchievementConditionEnterRoom enter => m_world.FindZone(enter.room ?? "") != null,
        AchievementConditionEarnCurrency earn => earn.currency == "coins",
        AchievementConditionReachRank reach => reach.rank <= (reach.exp == AvatarModel.GENERAL_LEVEL ? 30 : TestGame.Cities.Contains(reach.exp) ? 10 : 0),
        AchievementConditionBuyItem buy => buy.item == null || buy.count == 1 && m_sold.Contains(buy.item),
        AchievementConditionPlayGame play => play.activity == null || m_games.Contains(play.activity),
        AchievementConditionLeaderboard board => (board.activity == null || m_games.Contains(board.activity)) && board.rank > 0,
        AchievementConditionBuyRoom room => room.rooms is { Count: > 0 } && room.rooms.TrueForAll(m_rooms.Contains),
        AchievementConditionClaimMission claim => m_missions.Contains(claim.mission ?? ""),
        AchievementConditionGetEmoticon get => get.emoticon == null || get.count == 1 && m_stickers.Contains(get.emoticon),
        AchievementConditionActivityEvent reported => m_games.Contains(reported.activity ?? "") && reported.events is { Count: > 0 } && reported.events.TrueForAll(m_events.Contains),
        AchievementConditionGetRoomLikes likes => TestGame.Cities.Contains(likes.zone),
        AchievementConditionPlaceFurniture place => place.roomZoneGroup == null || TestGame.Cities.Contains(place.roomZoneGroup),
        _ => true,
    };

    private bool IsThere(RewardModel reward) => reward.count > 0 && reward.rewardType switch
    {
        Type.Currency => reward.guid == "coins",
        Type.XP => reward.guid == AvatarModel.GENERAL_LEVEL || TestGame.Cities.Contains(reward.guid),
        Type.Buff => BuffsManager.BuffsConfig.Read(m_stage.Assets.Get<TextAsset>("buffs-en_us:buffs-config")!).m_allBuffs.ContainsKey(reward.guid!),
        Type.Emoticon => m_world.Stickers.English.AsArray().Any(sticker => (string?)sticker!["name"] == reward.guid && (string?)sticker["acquisition"] == "Achievement"),
        _ => m_world.FindItem(reward.guid!) != null,
    };

    private void Check(Achievement achievement, bool isSo, string fault)
    {
        if (!isSo)
            m_faults.Add($"{achievement.id}: {fault}");
    }

    private Achievement[] List(string package) => AchievementManager.Read(m_stage.Assets.Get<TextAsset>($"{package}:achivements-config")!);

    private XElement Read(string list) => XElement.Parse(m_stage.Assets.Get<TextAsset>(list)!.Text);

    private static IEnumerable<XElement> ReadWorld(string folder) => Directory.GetFiles(Path.Combine(TestGame.ReadMetadata("World"), folder), "*.xml").Select(static file => XElement.Load(file));
}

using System.Numerics;
using System.Reflection;
using System.Xml.Linq;
using Nuvra.Client.Activities;
using Nuvra.Client.Avatar;
using Nuvra.Client.Chat;
using Nuvra.Client.Data;
using Nuvra.Client.Economy;
using Nuvra.Client.Goals;
using Nuvra.Client.Startup;
using Nuvra.Client.Ui;
using Nuvra.Client.World;
using Nuvra.Protocol;

namespace Nuvra.Life.Tests;

/// <summary>Reads from the scripts of a story what each of its missions takes, and does that where it is asked for.</summary>
[Collection("One game at a time")]
public class StoryTests
{
    [Theory]
    [InlineData("london-fox")]
    [InlineData("devad-wool")]
    [InlineData("ruvuzizur-cold")]
    [InlineData("hollywood-film")]
    [InlineData("kruger-sock")]
    public void A_story_can_be_played_alone_from_the_arrival_to_the_keepsake(string story)
    {
        using var game = new TestGame();
        game.RunUntil(static () => Player.instance?.avatar?.data is { missions.Length: > 0 }, 40);
        var record = Player.instance!.avatar!.data!;
        record.missions = [.. record.missions.Where(mission => !mission.guid!.StartsWith(story, StringComparison.Ordinal))];
        record.AddCurrency("coins", 1000);
        game.RunUntil(() => game.Screen == "HUD" && MissionManager.instance is { initialized: true }, 40);
        MissionTests.Travel(game, $"{story.Split('-')[0]}-landing");

        var played = PlayStory(game, story);
        Assert.Equal(5, played.Count);
        var keepsake = played[^1].rewards.Single(static reward => reward.rewardType == RewardModel.RewardType.Furniture);
        Assert.Contains(record.inventory.room, item => item.guid == keepsake.guid);
    }

    [Theory]
    [InlineData("ftue_adventure", 3)]
    [InlineData("ftue_games", 3)]
    [InlineData("ftue_friends", 4)]
    public void Each_way_that_newcomers_choose_can_be_played_alone_to_its_end(string way, int missions)
    {
        using var game = new TestGame();
        game.RunUntil(() => game.Screen == "HUD" && MissionManager.instance is { initialized: true }, 40);
        MissionManager.instance!.StartStoryline(way);
        game.RunUntil(game.ClickAway, 10);
        Assert.Equal(missions, PlayStory(game, way).Count);
    }

    private static List<MissionModel> PlayStory(TestGame game, string story)
    {
        var played = new List<MissionModel>();
        while (MissionManager.instance!.activeMissions.SingleOrDefault(mission => mission.storyline.name == story && mission.active) is { data: var mission })
        {
            played.Add(mission);
            foreach (var goal in mission.goals)
                Reach(game, mission, goal.progressEvent);
            game.RunUntil(game.ClickAway, 10);
            game.RunUntil(() => game.Screen == "HUD", 5, $"way back from {mission.name}");
            MissionTests.Claim(game);
        }
        return played;
    }

    [Theory]
    [InlineData("viz")]
    [InlineData("london")]
    [InlineData("devad")]
    [InlineData("ruvuzizur")]
    [InlineData("hollywood")]
    [InlineData("kruger")]
    public void What_a_city_asks_for_each_day_can_be_done(string city)
    {
        using var game = new TestGame();
        game.RunUntil(() => game.Screen == "HUD" && MissionManager.instance is { initialized: true }, 40);
        MissionTests.Travel(game, $"{city}-landing");
        var missions = MissionManager.instance!;
        var tasks = missions.allMissions.Values.Where(mission => mission.storyLine == $"daily-{city}-1").ToArray();
        Assert.True(tasks.Length >= 4);
        foreach (var task in tasks)
        {
            if (!missions.isMissionStarted(task.name!))
                missions.StartMission(task.name!, null, false);
            game.Run(0.5f);
            foreach (var goal in task.goals)
                Reach(game, task, goal.progressEvent);
            game.RunUntil(() => !missions.FindActiveMission(task.name!)!.active, 5, $"end of {task.name}");
            game.RunUntil(game.ClickAway, 10);
            game.RunUntil(() => game.Screen == "HUD", 5);
        }
    }

    private static void Reach(TestGame game, MissionModel mission, string wanted)
    {
        foreach (var layer in mission.layers)
            if (layer.layout.OfType<ZoneLayoutInteractiveObject>().FirstOrDefault(thing => thing.eventName == wanted) is { } thing)
            {
                GoTo(game, layer.zone);
                Touch(game, $"{mission.name}-{layer.zone}-{layer.goal}", thing.id);
                return;
            }
            else if (layer.layout.OfType<ZoneLayoutConditionGroup>().Any(group => group.eventName == wanted))
            {
                GoTo(game, layer.zone);
                Fulfil(game, layer.layout, wanted);
                return;
            }
        if (!GreetHostOf(game, wanted))
            PlayGameOf(game, wanted);
    }

    /// <summary>Touches whoever lives in a place, such as the big duck; false if it is none of them that is asked for.</summary>
    private static bool GreetHostOf(TestGame game, string wanted)
    {
        var (zone, thing) = ReadZones("interactive").FirstOrDefault(entry => entry.Node.Element("event")!.Value == wanted);
        if (thing == null)
            return false;
        GoTo(game, zone);
        var id = thing.Element("id")!.Value;
        var place = game.Stage.Lookup.All<ZoneLayer>().First(layer => layer.objects.ContainsKey(id)).objects[id].Position;
        Walk(game, place + ReadPlace(thing, "pivot"));
        game.ClickWorld(place + ReadPlace(thing.Element("collider")!, "center"));
        game.Run(2);
        return true;

        static Vector3 ReadPlace(XElement node, string name) => new((float)node.Element(name)!.Element("x")!, (float)node.Element(name)!.Element("y")!, (float)node.Element(name)!.Element("z")!);
    }

    private static IEnumerable<(string Zone, XElement Node)> ReadZones(string kind) => Directory.GetFiles(Path.Combine(TestGame.ReadMetadata("World"), "zones"), "*.xml")
        .SelectMany(file => ZoneFile.Read(file).Descendants(kind).Select(node => (Path.GetFileNameWithoutExtension(file), node)));

    private static void GoTo(TestGame game, string zone)
    {
        if (zone != MissionManager.GLOBAL_ID && ZoneManager.instance!.data!.name != zone)
            MissionTests.Travel(game, zone);
    }

    /// <summary>Touches a thing, which goes with its layer.</summary>
    private static void Touch(TestGame game, string layerName, string id)
    {
        game.RunUntil(() => Find() != null, 5, id);
        var place = Find()!.objects[id].Position;
        Walk(game, place + new Vector3(-1.3f, 0, 0.6f));
        game.ClickWorld(place + new Vector3(0, 0.3f, 0));
        game.RunUntil(() => Find() == null, 8, $"end of {id}");

        ZoneLayer? Find() => game.Stage.Lookup.All<ZoneLayer>().FirstOrDefault(layer => layer.layerName == layerName && layer.objects.ContainsKey(id));
    }

    private static void Fulfil(TestGame game, ZoneLayoutDataModel[] layout, string wanted)
    {
        var group = layout.OfType<ZoneLayoutConditionGroup>().Single(group => group.eventName == wanted);
        var conditions = layout.OfType<ZoneLayoutCondition>().Where(condition => condition.group == group.id);
        // First one goes there.
        foreach (var condition in conditions.OrderBy(static condition => condition.type is "VolumeOccupied" or "ConditionInPlayerRoom" ? 0 : 1).Take(group.op == ConditionGroup.Operand.Or ? 1 : 9))
            Fulfil(game, layout, condition);
    }

    private static void Fulfil(TestGame game, ZoneLayoutDataModel[] layout, ZoneLayoutCondition condition)
    {
        var own = Player.instance!.avatar!;
        switch (condition.type)
        {
            case "VolumeOccupied":
                Walk(game, StringSerializer.UnpackVector3(condition.data.Split('|')[2], default));
                break;
            case "UIScreenShown":
                // One is there already.
                break;
            case "EventDispatched":
                Fulfil(game, layout, condition.data);
                break;
            case "TextSpoken":
                MissionTests.Say(game, condition.data.Length > 0 ? condition.data : "hello");
                break;
            case "PlayEmote":
                own.Emote(condition.data.Split('|')[0] is { Length: > 0 } wanted ? wanted : "Dance1");
                break;
            case "PlayEmoticon":
                own.PlayEmoticon(own.data!.inventory.emoticons[0]);
                break;
            case "ItemEquipped":
                var worn = own.data!.inventory.wearable.First(static item => item.equipped).guid!;
                own.UnequipItem(worn);
                own.EquipItem(worn, null);
                break;
            case "ItemPurchased":
                // Shops have tests of their own.
                var listeners = typeof(ClothesCatalogScreen).GetField(nameof(ClothesCatalogScreen.OnItemPurchased), BindingFlags.Static | BindingFlags.NonPublic)!.GetValue(null);
                ((ClothesCatalogScreen.ItemPurchased)listeners!)("hollywood", new WearableItemModel { name = "cap" });
                break;
            case "TakePicture":
                MenuManager.Instance!.SetScreen("SelfieCamScreen", true);
                game.Run(1.5f);
                game.Click("ShootButton");
                game.Run(3);
                game.RunUntil(game.ClickAway, 10);
                MenuManager.Instance.SetScreen("HUD", true);
                break;
            case "ConditionInPlayerRoom":
                game.Click("RoomButton");
                game.RunUntil(() => game.Popup == "OkCancelPopup", 1);
                game.RunUntil(game.ClickAway, 5);
                game.RunUntil(() => PlayerRoomManager.instance is { isEditable: true } && game.Screen == "HUD" && ChatManager.instance!.ready, 30);
                break;
            case "ActivityEvent" when condition.data.Split('|') is [var happening, var value, ..]:
                // Games have tests of their own.
                ActivityManager.instance!.m_eventsManager.ReportEvent(happening, StringSerializer.UnpackFloat(value, 0), isCumulative: false, keepHigherScore: false);
                break;
            case "UIButtonClicked" when condition.data == "AvatarManagementScreen|":
                game.Click("AvatarManagerButton");
                game.Run(0.5f);
                game.Click("ExitButton");
                break;
            case "UIButtonClicked":
                game.Click("EditRoomButton");
                game.Run(1);
                game.Click($"Grid/{own.data!.inventory.room[0].guid}");
                game.RunUntil(static () => PlayerRoomManager.instance!.currentItem is { complete: true }, 2);
                game.Click("TopButtons/Confirm");
                game.RunUntil(game.ClickAway, 10);
                game.Click("RoomCustomization/EditRoomButton");
                game.Run(1);
                break;
            default:
                Assert.Fail($"Nobody knows how to do '{condition.type}'");
                break;
        }
    }

    /// <summary>The zone with a game's door tells of its results.</summary>
    private static void PlayGameOf(TestGame game, string wanted)
    {
        var (zone, group) = ReadZones("cgroup").Single(entry => entry.Node.Element("event")!.Value == wanted);
        GoTo(game, zone);
        var result = group.Parent!.Elements("condition").Single(condition => condition.Element("group")!.Value == group.Element("id")!.Value);
        Game.instance!.StartActivity(result.Element("data")!.Value.Split('|')[0], false);
        game.RunUntil(static () => ActivityManager.instance!.state == ActivityManager.State.ActivityRunning, 20);
        ActivityBase.current!.SetScore(100);
        ActivityBase.current.DispatchActivityComplete(false);
        game.RunUntil(() => game.Screen == "ActivityOverScreen", 10);
        Game.instance.ResumeGame();
        game.RunUntil(() => game.Popup.Length > 0 || game.Screen == "HUD", 20);
        // Nobody thanks for it before the loading screen has gone.
        Assert.Equal("HUD", game.Screen);
    }

    /// <summary>As near as one gets.</summary>
    private static void Walk(TestGame game, Vector3 place)
    {
        var own = Player.instance!.avatar!;
        own.MoveTo(place);
        var last = own.Object.Position;
        game.Run(0.3f);
        while (Vector3.Distance(own.Object.Position, last) > 0.01f)
        {
            last = own.Object.Position;
            game.Run(0.3f);
        }
        game.Run(1);
    }
}

using System.Globalization;
using System.Numerics;
using System.Xml.Linq;
using Nuvra.Client.Chat;
using Nuvra.Client.Data;
using Nuvra.Client.Goals;
using Nuvra.Client.Startup;
using Nuvra.Client.World;
using Nuvra.Engine;
using Nuvra.Protocol;

namespace Nuvra.Life.Tests;

/// <summary>Reads all missions as clients get them, and names what no player could finish.</summary>
[Collection("One game at a time")]
public sealed class MissionContentTests
{
    private readonly List<string> m_faults = [];

    [Fact]
    public void Every_mission_can_be_played_to_its_end()
    {
        using var game = new TestGame();
        game.EnterWorld();
        var missions = MissionManager.instance!.allMissions;
        Assert.NotEmpty(missions);
        var inZones = Directory.GetFiles(Path.Combine(TestGame.ReadMetadata("World"), "zones"), "*.xml")
            .SelectMany(static file => ZoneFile.Read(file).Descendants("event")).Select(static raised => raised.Value).ToHashSet();
        var sounds = ReadIds(game, "data:sounds").Concat(ReadIds(game, "builtin:XML/VisualEffects")).Append("").ToHashSet();
        var place = game.Stage.Create("Place");
        place.Active = false;
        var assets = new Dictionary<string, AssetRequest>();

        foreach (var mission in missions.Values)
        {
            void Check(bool isSo, string fault)
            {
                if (!isSo)
                    m_faults.Add($"{mission.name}: {fault}");
            }

            var nodes = mission.layers.SelectMany(static layer => layer.layout).ToArray();
            var raised = nodes.Select(static node => (node as ZoneLayoutInteractiveObject)?.eventName ?? (node as ZoneLayoutConditionGroup)?.eventName).ToHashSet();
            Check(mission.goals.Length > 0, "it asks for nothing");
            foreach (var goal in mission.goals)
                Check(raised.Contains(goal.progressEvent) || inZones.Contains(goal.progressEvent), $"nothing raises '{goal.progressEvent}'");
            Check(string.IsNullOrEmpty(mission.nextMission) || missions.ContainsKey(mission.nextMission), $"'{mission.nextMission}' does not follow, for it does not exist");
            foreach (var layer in mission.layers)
                Check(layer.zone is MissionManager.GLOBAL_ID or EventManager.GENERAL_ID || ZoneListManager.instance!.GetZone(layer.zone) != null, $"there is no zone '{layer.zone}'");
            foreach (var reward in mission.rewards)
            {
                Check(reward.rewardType != RewardModel.RewardType.Emoticon || Client.Avatar.EmoticonManager.instance!.GetEmoticon(reward.guid!) != null, $"there is no sticker '{reward.guid}'");
                Check(reward.rewardType is not (RewardModel.RewardType.Item or RewardModel.RewardType.Furniture) || game.Network.Server.World.FindItem(reward.guid!) != null, $"there is no item '{reward.guid}'");
            }
            foreach (var node in nodes)
                switch (node)
                {
                    case ZoneLayoutAdd add:
                        assets.TryAdd(add.asset, PackageManager.instance!.GetAsset(add.asset));
                        break;
                    case ZoneLayoutAction action:
                        Check(ActionBaseMapping.AttachAction(place, action) != null, $"there is no action '{action.type}'");
                        Check(action.type is not ("PlaySound" or "PlayEffect") || action.data.Split('|').Take(2).All(sounds.Contains), $"'{action.data}' is not heard or seen");
                        break;
                    case ZoneLayoutCondition condition:
                        Check(ConditionBaseMapping.AttachCondition(place, condition) != null, $"there is no condition '{condition.type}', so its group would always hold");
                        break;
                }
            if (mission.startMessageText.Split('|') is [_, var thing])
                assets.TryAdd(thing, PackageManager.instance!.GetAsset(thing));
        }
        game.RunUntil(() => assets.Values.All(static request => request.isComplete), 20);
        m_faults.AddRange(assets.Where(static asset => asset.Value.result is not Template).Select(static asset => $"There is no template '{asset.Key}'"));
        m_faults.AddRange(game.Log.Where(static line => line.Contains("lacks settings", StringComparison.Ordinal)));
        Assert.Empty(m_faults);
    }

    /// <summary>Where one has to touch something, or to stand, there is ground, and a way to it.</summary>
    [Fact]
    public void Every_place_that_a_mission_leads_to_can_be_reached()
    {
        using var game = new TestGame();
        game.EnterWorld();
        var layers = MissionManager.instance!.allMissions.Values.SelectMany(static mission => mission.layers.Select(layer => (mission.name, layer.zone, layer.layout))).ToLookup(static layer => layer.zone);
        foreach (var zone in ZoneListManager.instance!.AllZones().Where(zone => layers.Contains(zone.name!)))
        {
            MissionTests.Travel(game, zone.name!);
            var here = Client.Avatar.Player.instance!.avatar!.Object.Position;
            foreach (var (name, _, layout) in layers[zone.name!].Append((zone.name, zone.name!, ZoneManager.instance!.data!.layout)))
                foreach (var (id, place, reach) in FindPlaces(layout))
                {
                    var way = Pathfinder.instance!.GetPath(here, place, autoCorrectOrigin: true, autoCorrectTarget: true);
                    game.RunUntil(() => way.result != NavQuery.Result.Queued, 1);
                    if (way.result != NavQuery.Result.Complete || Vector3.Distance(way.to, place) > reach)
                        m_faults.Add($"{name}: '{id}' wants one at {place}, but one gets only to {way.to}");
                }
        }
        Assert.True(m_faults.Count == 0, string.Join('\n', m_faults));
    }

    /// <summary>Whatever event is on: none of its cakes and gates swallows or hides a coin, or a duckling that a story has lost.</summary>
    [Fact]
    public void Nothing_that_is_searched_for_stands_in_or_behind_what_an_event_puts_up()
    {
        const float Room = 1.1f;
        const float Hidden = 4;
        var lost = Read("missions").SelectMany(static file => file.Descendants("find")).ToLookup(static thing => (string)thing.Attribute("zone")!);
        Assert.NotEmpty(lost);
        foreach (var thing in Read("events").SelectMany(static file => file.Descendants("thing")).Where(static thing => !((string)thing.Attribute("asset")!).Contains(":sky_", StringComparison.Ordinal)))
            foreach (var found in lost[(string)thing.Parent!.Attribute("zone")!])
                if (FindPlace(thing) - FindPlace(found) is var way && MathF.Abs(way.X) < Room && way.Z is > -Room and < Hidden)
                    m_faults.Add($"{(string?)found.Parent!.Attribute("name")}: '{(string?)found.Attribute("id")}' stands in or behind '{(string?)thing.Attribute("id")}' of {(string?)thing.Parent.Parent!.Attribute("name")}");
        Assert.True(m_faults.Count == 0, string.Join('\n', m_faults));

        static IEnumerable<XDocument> Read(string folder) => Directory.GetFiles(Path.Combine(TestGame.ReadMetadata("World"), folder), "*.xml").Select(XDocument.Load);
        static Vector3 FindPlace(XElement thing) => ((string)thing.Attribute("at")!).Split(' ').Select(static number => float.Parse(number, CultureInfo.InvariantCulture)).ToArray() is [var x, var y, var z] ? new(x, y, z) : default;
    }

    private static IEnumerable<(string Id, Vector3 Place, float Reach)> FindPlaces(ZoneLayoutDataModel[] layout)
    {
        foreach (var node in layout)
            if (node is ZoneLayoutInteractiveObject thing)
                yield return (thing.id, layout.OfType<ZoneLayoutAdd>().First(add => add.id == thing.id).transform.translate.ToVector3() + thing.pivotOffset.ToVector3(), thing.radius);
            else if (node is ZoneLayoutCondition { type: "VolumeOccupied" } condition && condition.data.Split('|') is ["local", _, var middle, var radius, "greater"])
                yield return (condition.id, StringSerializer.UnpackVector3(middle, default), StringSerializer.UnpackFloat(radius, 0));
    }

    private static IEnumerable<string> ReadIds(TestGame game, string list)
    {
        var text = list.StartsWith("builtin:", StringComparison.Ordinal) ? game.Stage.Assets.BuiltIn<TextAsset>(list["builtin:".Length..]) : null;
        if (text == null)
        {
            var request = PackageManager.instance!.GetAsset(Client.Ui.DataPaths.Find(list["data:".Length..]));
            game.RunUntil(() => request.isComplete, 5);
            text = (TextAsset)request.result!;
        }
        return XElement.Parse(text.Text).Descendants("Effect").Select(static effect => effect.Attribute("id")!.Value);
    }
}

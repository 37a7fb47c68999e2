using BenchmarkDotNet.Attributes;
using Nuvra.Client.API;
using Nuvra.Client.Avatar;
using Nuvra.Client.Data;
using Nuvra.Client.Goals;
using Nuvra.Client.Ui;
using Nuvra.Client.World;
using Nuvra.Play.Tests;

namespace Nuvra.Bench;

/// <summary>A frame on the beach, in the whole game. The second row shows what the scripts of the place and of missions add to it.</summary>
[MemoryDiagnoser]
[Config(typeof(InProcessConfig))]
public class LandingSteps
{
    private const float Frame = 1 / 60f;
    private const int Avatars = 25;
    private const int Missions = 15;
    private const int Groups = 40;

    private TestGame m_game = null!;

    [Params(false, true)]
    public bool HasRules { get; set; }

    [GlobalSetup]
    public void Prepare()
    {
        m_game = GoalScreens.EnterWorld(Missions, areDaily: false);
        for (var i = 1; i < Avatars; i++)
        {
            var friend = m_game.Meet($"friend {i}");
            friend.Chat(new { message = "sync", avatarId = friend.Avatar, pos = new { x = i % 5 * 2 - 4, y = 0, z = i / 5 * 1.5 }, rot = new { x = 0, y = 0, z = 0, w = 1 }, special = false });
        }
        var nodes = MissionManager.instance!.allMissions.Values.SelectMany(static mission => mission.layers).SelectMany(static layer => layer.layout).ToArray();
        var groups = nodes.OfType<ZoneLayoutConditionGroup>().DistinctBy(static group => group.id).Take(Groups - m_game.Stage.Lookup.All<ConditionGroup>().Count).ToArray();
        ZoneManager.instance!.CreateZoneLayer([.. groups, .. nodes.OfType<ZoneLayoutCondition>().Where(node => groups.Any(group => group.id == node.group)).DistinctBy(static node => (node.id, node.group))], "More rules", null, null, false);
        m_game.Run(5);
        if (m_game.Stage.Lookup.All<ConditionGroup>().Count != Groups || m_game.Stage.Lookup.All<PlayerAvatar>().Count(static avatar => !avatar.visual.hidden) != Avatars)
            throw new InvalidOperationException("The beach is not as full as it should be");
        if (HasRules)
            return;
        foreach (var rule in m_game.Stage.Lookup.All<ConditionGroup>().Select(static group => group.Object).Concat(m_game.Stage.Lookup.All<TrackMissionProgress>().Select(static listener => listener.Object)).ToArray())
            rule.Active = false;
    }

    [GlobalCleanup]
    public void End() => m_game.Dispose();

    [Benchmark(Description = "A landing with 25 avatars, 15 missions and 40 groups of conditions")]
    public void Landing() => m_game.Stage.Step(Frame);
}

/// <summary>What a child waits for: the list of all missions at login, and the screen with its own.</summary>
[MemoryDiagnoser]
[Config(typeof(InProcessConfig))]
public class GoalScreens
{
    private const float Frame = 1 / 60f;
    private const int Rows = 40;

    private TestGame m_game = null!;
    private string m_missions = "";

    [GlobalSetup]
    public void Prepare()
    {
        m_game = EnterWorld(Rows, areDaily: true);
        m_missions = m_game.Meet().Get("mission/get_data_lzs").ToJsonString();
        // The packages of a first time come over the network.
        MenuManager.Instance!.SetScreen("MissionsAndAchievementsScreen", false);
        m_game.Run(3);
        m_game.Click("DailyMissionsButton");
        m_game.RunUntil(() => m_game.Stage.Lookup.All<MissionScreenItem>().Count >= Rows, 10);
        m_game.Run(3);
    }

    [GlobalCleanup]
    public void End() => m_game.Dispose();

    [Benchmark(Description = "All missions are read at login")]
    public object Read() => MissionAPI.Read(m_missions);

    [IterationSetup(Target = nameof(Open))]
    public void Close()
    {
        MenuManager.Instance!.SetScreen("HUD", true);
        m_game.Run(1);
    }

    [Benchmark(Description = "The missions screen opens, with 40 rows")]
    public void Open()
    {
        MenuManager.Instance!.SetScreen("MissionsAndAchievementsScreen", false);
        do
            m_game.Stage.Step(Frame);
        while (m_game.Stage.Lookup.All<MissionScreenItem>().Count < Rows);
        m_game.Stage.Step(Frame);
    }

    /// <summary>A game whose player has so many missions of the day, or adventures.</summary>
    internal static TestGame EnterWorld(int missionCount, bool areDaily)
    {
        var game = new TestGame();
        game.RunUntil(() => game.Screen == "HUD" && MissionManager.instance is { initialized: true } && ZoneManager.instance is { ready: true }, 60);
        var missions = MissionManager.instance!;
        foreach (var mission in missions.allMissions.Values.Where(mission => mission.storyLine is { Length: > 0 } story && story.StartsWith("daily", StringComparison.Ordinal) == areDaily).ToArray())
            if (missions.activeMissions.Count(running => running.active && running.daily == areDaily) < missionCount)
                missions.StartMission(mission.name!, null, false);
        PopupManager.Instance!.CloseAllPopups();
        game.Run(2);
        return game;
    }
}

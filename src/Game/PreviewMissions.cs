using Nuvra.Client.Avatar;
using Nuvra.Client.Data;
using Nuvra.Client.Foundation;
using Nuvra.Client.Goals;
using Nuvra.Client.Ui;

namespace Nuvra.Program;

/// <summary>Gives the player of the previews missions of every kind: begun, done, with little time left, and claimed; and some achievements.</summary>
internal static class PreviewMissions
{
    public static bool AreSeenOn(string screen) => screen == "MissionsAndAchievementsScreen";

    public static void Begin()
    {
        var missions = MissionManager.instance!;
        if (missions.isMissionStarted("viz-ducklings-lost"))
            return;
        // One of each story, whose popups nobody wants to see now.
        foreach (var mission in missions.allMissions.Values.Where(static mission => mission.storyLine is { Length: > 0 } story && !story.StartsWith("daily", StringComparison.Ordinal)).DistinctBy(static mission => mission.storyLine).ToArray())
            missions.StartMission(mission.name!, null, false);
        missions.StartMission("viz-ducklings-dance", null, false);
        missions.StartMission("viz-ducklings-shy", null, false);
        PopupManager.Instance?.CloseAllPopups();
        EventDispatcher.Dispatch("viz-ducklings-lost-by-towel");
        EventDispatcher.Dispatch("viz-ducklings-lost-by-pier");
        if (missions.FindActiveMission("viz-ducklings-dance") is { } dance)
            (dance.data.timed, dance.data.duration) = (true, TimeSpan.FromMinutes(83));
        Finish(missions.FindActiveMission("viz-ducklings-shy"));
        Finish(missions.activeMissions.FirstOrDefault(static mission => mission.daily));
        Player.instance!.avatar!.data!.SetTrackedEvent("last_daily_reward", 9);
        foreach (var achievement in (string[])["level-5", "ready-for-takeoff", "my-own-key"])
            AchievementManager.instance!.Claim(achievement);
    }

    private static void Finish(Mission? mission)
    {
        if (mission == null)
            return;
        foreach (var goal in mission.data.goals)
            mission.FindGoalState(goal.guid)!.progress = goal.target;
        mission.state.state = MissionStateModel.MissionStatus.Complete;
    }
}

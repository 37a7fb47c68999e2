using Nuvra.Client.Data;
using Nuvra.Client.Goals;
using Nuvra.Client.Ui;
using Nuvra.Client.World;

namespace Nuvra.Program;

/// <summary>Shows events as they are at other times, and what they hang up in the world.</summary>
internal static class PreviewEvents
{
    private static readonly string[] s_players = ["Mia", "Noam", "Lily77", "Tom", "Adi", "Gali", "Ben10", "Shira", "Max", "Yael"];

    /// <summary>Opens the screen with the event in another state, with others on its leaderboard and some missions done.</summary>
    public static void Open(Session session, EventModel.EventState state)
    {
        var shown = EventManager.instance!.CurrentEvent!;
        shown.eventState = state;
        if (state == EventModel.EventState.Preview)
            (shown.eventStartDate, shown.eventEndDate) = (shown.eventStartDate.AddDays(14), shown.eventEndDate.AddDays(14));
        var missions = EventManager.instance.activeMissions;
        for (var i = 0; i < missions.Count; i++)
        {
            var meta = missions[i].meta!;
            missions[i].missionScore = i == 3 ? (int)(260 / meta.weight) : i * 100;
            meta.playerAttempts = meta.scoringType == EventMissionMetaDataModel.ScoringType.BestActivityScore ? 4 : 0;
            if (i == 1)
                foreach (var goal in missions[i].state.goals.Take(4))
                    goal.progress = 1;
            else if (i == 2)
                missions[i].state.state = MissionStateModel.MissionStatus.Complete;
        }
        session.ChangeWorld(world =>
        {
            for (var i = 0; i < s_players.Length; i++)
                if (!world.Avatars.HasName(s_players[i]))
                    world.Scores.Add(shown.guid!, world.Avatars.Create(s_players[i], i % 3 == 1 ? "Male" : "Female", i % 3, isRegistered: false), 980 - 83 * i);
        });
        MenuManager.Instance!.SetScreen("EventScreen", true);
    }

    /// <summary>The missions of an event, or one of them; none if it is no event's.</summary>
    public static MissionModel[] Find(string name) => [.. MissionManager.instance!.allMissions.Values
        .Where(mission => name.Length > 0 && string.IsNullOrEmpty(mission.storyLine) && mission.name!.StartsWith($"{name}-", StringComparison.Ordinal))];

    /// <summary>Takes away what belongs to the event that is on.</summary>
    public static void Quiet()
    {
        foreach (var mission in EventManager.instance!.activeMissions)
            mission.state.state = MissionStateModel.MissionStatus.Complete;
    }

    public static void Decorate(MissionModel[] missions)
    {
        foreach (var mission in missions)
            foreach (var layer in mission.layers)
                if (layer.zone == ZoneManager.instance!.data!.name)
                    ZoneManager.instance.CreateZoneLayer(layer.layout, $"{mission.name}-{layer.goal}", null, null, false);
    }
}

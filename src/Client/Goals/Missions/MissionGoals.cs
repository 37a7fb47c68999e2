using MissionStatus = Nuvra.Client.Data.MissionStateModel.MissionStatus;

namespace Nuvra.Client.Goals;

// Counting goals, and what missions add to zones while they run.
public partial class MissionManager
{
    /// <summary>One step on the way to a goal.</summary>
    /// <param name="missionId">The mission's name.</param>
    /// <param name="goalId">The goal's.</param>
    /// <param name="originatingSource">The listener, which goes once the goal is reached.</param>
    public void UpdateMissionProgress(string missionId, string goalId, SceneObject originatingSource)
    {
        var place = $"(mission={missionId}, goal={goalId})";
        if (FindActiveMission(missionId) is not { } mission)
            App.Log.Warning($"[MissionManager] Could not update mission progress because mission was not found! {place}");
        else if (mission.FindGoalState(goalId) is not { } goal)
            App.Log.Warning($"[MissionManager] Could not update mission progress because specified goal was not found! {place}");
        else if (mission.FindGoalTarget(goalId) is not { } wanted)
            App.Log.Warning($"[MissionManager] Could not update mission progress because the target value for the specified goal was not found! {place}");
        else if (mission.active && goal.progress < wanted.target)
        {
            goal.progress++;
            OnMissionProgress?.Invoke(mission, goalId);
            if (goal.progress >= wanted.target)
                CompleteGoal(mission, goalId, originatingSource);
            Player.instance!.Save();
        }
    }

    private void CompleteGoal(Mission mission, string goalId, SceneObject listener)
    {
        listener.Destroy();
        foreach (var layer in mission.data.layers)
            if (layer.goal == goalId)
                ZoneManager.instance?.RemoveZoneLayer(GetNameForLayer(mission.data, layer));
        OnMissionGoalComplete?.Invoke(mission, goalId);
        if (mission.IsMissionComplete())
            CompleteMission(mission);
    }

    private void CompleteMission(Mission mission)
    {
        RemoveMissionListeners(mission);
        Report("mission_complete", mission);
        if (!mission.data.hideEndMessage && !mission.daily)
            PopupManager.Instance?.Show("MissionEndedPopup", null, mission.name, false);
        if (mission.daily || mission.data.rewards.Length > 0 && !mission.data.autoClaimMission)
            mission.state.state = MissionStatus.Complete;
        else
        {
            TellClaimed(mission, Pay(mission));
            HandleWorldMissionClaimed(mission);
        }
        if (OnMissionComplete != null)
        {
            NotificationsManager.Instance?.ScheduleNotification(NotificationsManager.NotificationID.ClaimDailys);
            OnMissionComplete(mission);
        }
        CheckDailyMissionCompletionStatus();
    }

    /// <summary>One for each goal that is open.</summary>
    private void CreateMissionListeners(Mission mission)
    {
        if (m_missionListeners.ContainsKey(mission))
            return;
        var parent = m_missionListeners[mission] = Stage.Create(mission.name, Object);
        foreach (var goal in mission.data.goals)
        {
            var progress = mission.FindGoalState(goal.guid)?.progress ?? 0;
            if (progress >= goal.target)
                continue;
            var listener = Stage.Create($"goal: {goal.guid} ({progress}/{goal.target}) [{goal.progressEvent}]", parent).Add<TrackMissionProgress>();
            (listener.triggerEvent, listener.missionId, listener.goalId) = (goal.progressEvent, mission.name, goal.guid);
        }
    }

    /// <summary>Takes away its layers, too.</summary>
    private void RemoveMissionListeners(Mission mission)
    {
        if (m_missionListeners.Remove(mission, out var listeners))
            listeners.Destroy();
        foreach (var layer in mission.data.layers)
            ZoneManager.instance?.RemoveZoneLayer(GetNameForLayer(mission.data, layer));
    }

    private void OnZoneCreated(ZoneModel zone)
    {
        foreach (var mission in m_activeMissions)
            CreateMissionZoneLayers(mission, zone.name ?? "");
    }

    private static void CreateMissionZoneLayers(Mission mission, string zoneName)
    {
        if (!mission.active || ZoneManager.instance is not { } zones)
            return;
        foreach (var layer in mission.data.layers)
        {
            var name = GetNameForLayer(mission.data, layer);
            var isMeant = (layer.zone == GLOBAL_ID || layer.zone == zoneName) && (layer.goal == GLOBAL_ID || mission.FindGoalTarget(layer.goal) != null && !mission.IsGoalComplete(layer.goal));
            if (isMeant && !zones.HasZoneLayer(name))
                zones.CreateZoneLayer(layer.layout, name, null, null, false);
        }
    }

    /// <summary>Under this name the zone manager keeps a mission's layer.</summary>
    public static string GetNameForLayer(MissionModel mission, ZoneLayoutLayer layer) => $"{mission.name}-{layer.zone}-{layer.goal}";
}

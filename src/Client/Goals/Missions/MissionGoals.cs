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
        MissionTraces.Remove(mission, goalId, listener);
        OnMissionGoalComplete?.Invoke(mission, goalId);
        if (mission.IsMissionComplete())
            CompleteMission(mission);
    }

    private void CompleteMission(Mission mission)
    {
        m_traces!.RemoveMissionListeners(mission);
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

    private void OnZoneCreated(ZoneModel zone)
    {
        foreach (var mission in m_activeMissions)
            m_traces!.CreateMissionZoneLayers(mission, zone.name ?? "");
    }
}

namespace Nuvra.Client.Goals;

/// <summary>Runs missions: as long as one is active, it has a listener for each open goal, and its layers in the zone.</summary>
/// <param name="always">Layers of this zone stand in all of them, those of this goal as long as the mission runs.</param>
/// <param name="logName">Begins what the log is told.</param>
public abstract class MissionManagerBase<TManager, T>(string always, string logName) : ManagerBase<TManager>
    where TManager : MissionManagerBase<TManager, T> where T : RunningMission
{
    protected readonly List<T> m_activeMissions = [];
    private readonly Dictionary<T, SceneObject> m_listeners = [];

    public IReadOnlyList<T> activeMissions => m_activeMissions;

    protected static AvatarModel? avatar => Player.instance?.avatar?.data;

    protected override void OnEnabled() => ZoneManager.OnZoneCreated += OnZoneCreated;

    protected override void OnDisabled() => ZoneManager.OnZoneCreated -= OnZoneCreated;

    public T? FindActiveMission(string name) => m_activeMissions.Find(mission => mission.name == name);

    /// <summary>The goal of which a listener tells. What is missing is told to the log.</summary>
    protected (T Mission, GoalModel Goal, GoalTargetModel Wanted)? FindGoal(string missionId, string goalId)
    {
        var mission = FindActiveMission(missionId);
        var (goal, wanted) = (mission?.FindGoalState(goalId), mission?.FindGoalTarget(goalId));
        if (mission != null && goal != null && wanted != null)
            return (mission, goal, wanted);
        var missing = mission == null ? "mission" : goal == null ? "specified goal" : "the target value for the specified goal";
        App.Log.Warning($"[{logName}] Could not update mission progress because {missing} was not found! (mission={missionId}, goal={goalId})");
        return null;
    }

    // ---- What missions have in the scene

    protected void AddToScene(T mission)
    {
        CreateMissionListeners(mission);
        if (ZoneManager.instance?.data is { } zone)
            CreateMissionZoneLayers(mission, zone.name ?? "");
    }

    private void CreateMissionListeners(T mission)
    {
        if (m_listeners.ContainsKey(mission))
            return;
        var parent = m_listeners[mission] = Stage.Create(mission.name, Object);
        foreach (var goal in mission.data.goals)
        {
            var progress = mission.FindGoalState(goal.guid)?.progress ?? 0;
            if (progress >= goal.target)
                continue;
            var listener = Stage.Create($"goal: {goal.guid} ({progress}/{goal.target}) [{goal.progressEvent}]", parent).Add<TrackMissionProgress>();
            (listener.triggerEvent, listener.missionId, listener.goalId) = (goal.progressEvent, mission.name, goal.guid);
        }
    }

    private void OnZoneCreated(ZoneModel zone)
    {
        foreach (var mission in m_activeMissions)
            CreateMissionZoneLayers(mission, zone.name ?? "");
    }

    private void CreateMissionZoneLayers(T mission, string zoneName)
    {
        if (!mission.active || ZoneManager.instance is not { } zones)
            return;
        foreach (var layer in mission.data.layers)
        {
            var name = GetNameForLayer(mission, layer);
            var isMeant = (layer.zone == always || layer.zone == zoneName) && (layer.goal == always || mission.FindGoalTarget(layer.goal) != null && !mission.IsGoalComplete(layer.goal));
            if (isMeant && !zones.HasZoneLayer(name))
                zones.CreateZoneLayer(layer.layout, name, null, null, false);
        }
    }

    /// <summary>Takes away what belongs to one goal.</summary>
    protected static void RemoveGoal(T mission, string goalId, SceneObject listener)
    {
        listener.Destroy();
        foreach (var layer in mission.data.layers)
            if (layer.goal == goalId)
                ZoneManager.instance?.RemoveZoneLayer(GetNameForLayer(mission, layer));
    }

    /// <summary>Takes away all that belongs to a mission.</summary>
    protected void RemoveMissionListeners(T mission)
    {
        if (m_listeners.Remove(mission, out var listeners))
            listeners.Destroy();
        foreach (var layer in mission.data.layers)
            ZoneManager.instance?.RemoveZoneLayer(GetNameForLayer(mission, layer));
    }

    /// <summary>Another login brings its own.</summary>
    protected void ForgetMissions()
    {
        foreach (var mission in m_activeMissions)
            RemoveMissionListeners(mission);
        m_activeMissions.Clear();
    }

    /// <summary>Under this name the zone manager keeps a mission's layer.</summary>
    private static string GetNameForLayer(T mission, ZoneLayoutLayer layer) => $"{mission.name}-{layer.zone}-{layer.goal}";
}

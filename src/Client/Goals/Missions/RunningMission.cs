namespace Nuvra.Client.Goals;

/// <summary>What a player is to do, and how far it is.</summary>
/// <param name="data">What it asks for.</param>
/// <param name="state">How far it is: the very entry of the avatar's record, so a change is saved with that.</param>
public abstract class RunningMission(MissionModel data, MissionStateModel state)
{
    public MissionModel data { get; } = data;
    public MissionStateModel state { get; } = state;

    public string name => data.name ?? "";
    public bool active => state.state == MissionStateModel.MissionStatus.Active;

    public GoalModel? FindGoalState(string goalName) => Array.Find(state.goals, goal => goal.guid == goalName);

    public GoalTargetModel? FindGoalTarget(string goalName) => Array.Find(data.goals, goal => goal.guid == goalName);

    public bool IsGoalComplete(string goalName) => FindGoalState(goalName) is { } goal && FindGoalTarget(goalName) is { } wanted && goal.progress >= wanted.target;

    /// <summary>How far one is that begins now.</summary>
    /// <param name="replaced">It comes in place of another.</param>
    public static MissionStateModel NewState(MissionModel data, bool replaced) => new()
    {
        guid = data.name, replaced = replaced, startTime = NuvraTime.nowDateTime, goals = Array.ConvertAll(data.goals, static goal => new GoalModel { guid = goal.guid }),
    };

    public bool IsMissionComplete() => Array.TrueForAll(data.goals, goal => IsGoalComplete(goal.guid));
}

/// <summary>What running missions have in the scene: a listener for each open goal, and their layers in the zone.</summary>
/// <param name="owner">Their manager's object.</param>
/// <param name="always">Layers of this zone stand in all of them, those of this goal as long as the mission runs.</param>
internal sealed class MissionTraces(SceneObject owner, string always)
{
    private readonly Dictionary<RunningMission, SceneObject> m_listeners = [];

    public void Add(RunningMission mission)
    {
        CreateMissionListeners(mission);
        if (ZoneManager.instance?.data is { } zone)
            CreateMissionZoneLayers(mission, zone.name ?? "");
    }

    private void CreateMissionListeners(RunningMission mission)
    {
        if (m_listeners.ContainsKey(mission))
            return;
        var parent = m_listeners[mission] = owner.Stage.Create(mission.name, owner);
        foreach (var goal in mission.data.goals)
        {
            var progress = mission.FindGoalState(goal.guid)?.progress ?? 0;
            if (progress >= goal.target)
                continue;
            var listener = owner.Stage.Create($"goal: {goal.guid} ({progress}/{goal.target}) [{goal.progressEvent}]", parent).Add<TrackMissionProgress>();
            (listener.triggerEvent, listener.missionId, listener.goalId) = (goal.progressEvent, mission.name, goal.guid);
        }
    }

    public void CreateMissionZoneLayers(RunningMission mission, string zoneName)
    {
        if (!mission.active || ZoneManager.instance is not { } zones)
            return;
        foreach (var layer in mission.data.layers)
        {
            var name = GetNameForLayer(mission.data, layer);
            var isMeant = (layer.zone == always || layer.zone == zoneName) && (layer.goal == always || mission.FindGoalTarget(layer.goal) != null && !mission.IsGoalComplete(layer.goal));
            if (isMeant && !zones.HasZoneLayer(name))
                zones.CreateZoneLayer(layer.layout, name, null, null, false);
        }
    }

    /// <summary>Takes away what belongs to one goal.</summary>
    public static void Remove(RunningMission mission, string goalId, SceneObject listener)
    {
        listener.Destroy();
        foreach (var layer in mission.data.layers)
            if (layer.goal == goalId)
                ZoneManager.instance?.RemoveZoneLayer(GetNameForLayer(mission.data, layer));
    }

    /// <summary>Takes away all that belongs to a mission.</summary>
    public void RemoveMissionListeners(RunningMission mission)
    {
        if (m_listeners.Remove(mission, out var listeners))
            listeners.Destroy();
        foreach (var layer in mission.data.layers)
            ZoneManager.instance?.RemoveZoneLayer(GetNameForLayer(mission.data, layer));
    }

    /// <summary>Under this name the zone manager keeps a mission's layer.</summary>
    private static string GetNameForLayer(MissionModel mission, ZoneLayoutLayer layer) => $"{mission.name}-{layer.zone}-{layer.goal}";
}

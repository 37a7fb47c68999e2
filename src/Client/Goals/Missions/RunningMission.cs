namespace Nuvra.Client.Goals;

/// <summary>What a player is to do, and how far it is.</summary>
/// <param name="data">What it asks for.</param>
/// <param name="state">How far it is: the very entry of the avatar's record, so a change is saved with that.</param>
public abstract class RunningMission(MissionModel data, MissionStateModel state)
{
    public MissionModel data { get; } = data;
    public MissionStateModel state { get; } = Renew(state, data);

    public string name => data.name ?? "";
    public bool active => state.state == MissionStateModel.MissionStatus.Active;

    public GoalModel? FindGoalState(string goalName) => Array.Find(state.goals, goal => goal.guid == goalName);

    public GoalTargetModel? FindGoalTarget(string goalName) => Array.Find(data.goals, goal => goal.guid == goalName);

    public bool IsGoalComplete(string goalName) => FindGoalState(goalName) is { } goal && FindGoalTarget(goalName) is { } wanted && goal.progress >= wanted.target;

    /// <summary>What an earlier version asked for may have been other goals: those that it did not know begin now, or the mission could never end.</summary>
    private static MissionStateModel Renew(MissionStateModel state, MissionModel data)
    {
        if (state.state == MissionStateModel.MissionStatus.Active)
            state.goals = Array.ConvertAll(data.goals, goal => Array.Find(state.goals, known => known.guid == goal.guid) ?? new GoalModel { guid = goal.guid });
        return state;
    }

    /// <summary>How far one is that begins now.</summary>
    /// <param name="replaced">It comes in place of another.</param>
    public static MissionStateModel NewState(MissionModel data, bool replaced) => new()
    {
        guid = data.name, replaced = replaced, startTime = NuvraTime.nowDateTime, goals = Array.ConvertAll(data.goals, static goal => new GoalModel { guid = goal.guid }),
    };

    public bool IsMissionComplete() => Array.TrueForAll(data.goals, goal => IsGoalComplete(goal.guid));
}

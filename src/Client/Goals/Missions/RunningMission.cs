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

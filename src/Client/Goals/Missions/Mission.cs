namespace Nuvra.Client.Goals;

/// <summary>A mission that the player has.</summary>
/// <param name="data">What it asks for.</param>
/// <param name="state">How far it is: the very entry of the avatar's record, so a change is saved with that.</param>
/// <param name="storyline">To which it belongs.</param>
public sealed class Mission(MissionModel data, MissionStateModel state, StorylineModel storyline)
{
    public MissionModel data { get; } = data;
    public MissionStateModel state { get; } = state;
    public StorylineModel storyline { get; } = storyline;

    public string name => data.name ?? "";
    public bool daily => storyline.daily;
    public bool timed => data.timed;
    public bool expires => data.expires;
    public bool active => state.state == MissionStateModel.MissionStatus.Active;

    /// <summary>The city of a daily mission.</summary>
    public string zoneGroup => daily ? storyline.zoneGroup ?? "" : "";

    /// <summary>Milliseconds since 1970.</summary>
    public long expireTime => GetExpirationTime();

    public GoalModel? FindGoalState(string goalName) => Array.Find(state.goals, goal => goal.guid == goalName);

    public GoalTargetModel? FindGoalTarget(string goalName) => Array.Find(data.goals, goal => goal.guid == goalName);

    public bool IsGoalComplete(string goalName) => FindGoalState(goalName) is { } goal && FindGoalTarget(goalName) is { } wanted && goal.progress >= wanted.target;

    public bool IsMissionComplete() => Array.TrueForAll(data.goals, goal => IsGoalComplete(goal.guid));

    public long GetExpirationTime() => Math.Min(
        timed ? Utils.MilisecondsEpochFromDateTime(state.startTime) + (long)data.duration.TotalMilliseconds : long.MaxValue,
        expires ? Utils.MilisecondsEpochFromDateTime(data.expiration) : long.MaxValue);

    public bool IsExpired() => (expires || timed) && GetExpirationTime() < NuvraTime.nowMiliseconds;
}

namespace Nuvra.Client.Goals;

/// <summary>A mission that the player has.</summary>
/// <param name="data">What it asks for.</param>
/// <param name="state">How far it is: the very entry of the avatar's record, so a change is saved with that.</param>
/// <param name="storyline">To which it belongs.</param>
public sealed class Mission(MissionModel data, MissionStateModel state, StorylineModel storyline) : RunningMission(data, state)
{
    public StorylineModel storyline { get; } = storyline;

    public bool daily => storyline.daily;
    public bool timed => data.timed;
    public bool expires => data.expires;

    /// <summary>The city of a daily mission.</summary>
    public string zoneGroup => daily ? storyline.zoneGroup ?? "" : "";

    /// <summary>Milliseconds since 1970.</summary>
    public long expireTime => GetExpirationTime();

    public long GetExpirationTime() => Math.Min(
        timed ? Utils.MilisecondsEpochFromDateTime(state.startTime) + (long)data.duration.TotalMilliseconds : long.MaxValue,
        expires ? Utils.MilisecondsEpochFromDateTime(data.expiration) : long.MaxValue);

    public bool IsExpired() => (expires || timed) && GetExpirationTime() < NuvraTime.nowMiliseconds;
}

namespace Nuvra.Client.Goals;

/// <summary>A mission of the event that runs.</summary>
/// <param name="data">What it asks for.</param>
/// <param name="state">How far it is.</param>
/// <param name="eventModel">The event.</param>
public sealed class EventMission(MissionModel data, MissionStateModel state, EventModel eventModel) : RunningMission(data, state)
{
    public EventModel eventModel { get; } = eventModel;

    /// <summary>In this event, before the mission's weight.</summary>
    public int missionScore { get; set; }

    public EventMissionMetaDataModel? meta => eventModel.GetMissionMeta(name);

    /// <summary>What the mission adds to the event's score.</summary>
    public float weightedScore => missionScore * (meta?.weight ?? 1);
}

using System.Runtime.Serialization;
using Newtonsoft.Json;
using Newtonsoft.Json.Converters;

namespace Nuvra.Client.Data;

/// <summary>A period with missions, a score and a leaderboard of its own.</summary>
public sealed class EventModel
{
    public enum EventState
    {
        Preview = 0,
        Active = 1,
        Ended = 2,
    }

    [JsonProperty("eventId")] public string? guid { get; set; }
    public string? leaderboardGuid { get; set; }
    public long startTime { get; set; }
    public long endTime { get; set; }
    public EventMissionMetaDataModel[]? missions { get; set; }
    [JsonConverter(typeof(StringEnumConverter))] public EventState eventState { get; set; }
    public string? name { get; set; }
    public string? description { get; set; }
    public string? prizeHeader { get; set; }
    public string? prizeContent { get; set; }
    public string? previewHeader { get; set; }
    public string? previewEndTime { get; set; }
    public string? rules { get; set; }
    [JsonIgnore] public DateTime eventStartDate { get; set; }
    [JsonIgnore] public DateTime eventEndDate { get; set; }

    /// <summary>The event's settings for a mission, or none.</summary>
    public EventMissionMetaDataModel? GetMissionMeta(string missionName) =>
        missions == null ? null : Array.Find(missions, mission => mission.name == missionName);

    [OnDeserialized]
    private void ParseTimes(StreamingContext context)
    {
        eventStartDate = Utils.DateTimeFromEpochMiliseconds(startTime);
        eventEndDate = Utils.DateTimeFromEpochMiliseconds(endTime);
    }
}

/// <summary>How a mission counts within an event.</summary>
public sealed class EventMissionMetaDataModel
{
    public enum ScoringType
    {
        OneTime = 0,
        Cumulative = 1,
        BestActivityScore = 2,
    }

    public string? name { get; set; }
    public float weight { get; set; }

    /// <summary>What a completion earns, unless the best score of an activity counts.</summary>
    public float value { get; set; }

    public int attempts { get; set; }
    public int playerAttempts { get; set; }
    public long resetTime { get; set; }
    [JsonConverter(typeof(StringEnumConverter))] public ScoringType scoringType { get; set; }
}

/// <summary>An event's mission that the player has finished.</summary>
public sealed class CompletedEventMissionModel
{
    public string? eventId { get; set; }
    public int timesCompleted { get; set; }
    public int score { get; set; }
    public string? missionName { get; set; }
}

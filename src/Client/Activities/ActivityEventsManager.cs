namespace Nuvra.Client.Activities;

/// <summary>Happenings in mini-games that goals outside them count, by their ids. They are kept from game to game.</summary>
public sealed class ActivityEventsManager
{
    public sealed class ActivityEvent
    {
        public string Id { get; set; } = "";
        public float Value { get; set; }

        /// <summary>What this report told, without what was there before.</summary>
        public float Reported { get; init; }

        /// <summary>It adds to earlier reports.</summary>
        public bool IsCumulative { get; init; }

        /// <summary>It is reported only when it is higher than before.</summary>
        public bool IsRecord { get; init; }

        /// <summary>Until somebody has made use of it.</summary>
        public bool IsTriggered { get; set; }
    }

    public delegate void ActivityEventRaised(ActivityEvent activityEvent);

    private readonly Dictionary<string, ActivityEvent> m_activityEvents = [];

    public static event ActivityEventRaised? OnActivityEvent;

    /// <param name="id">The game's own word for it.</param>
    /// <param name="value">How many, how high.</param>
    /// <param name="isCumulative">Adds to what was reported before.</param>
    /// <param name="keepHigherScore">Only a new record counts.</param>
    public void ReportEvent(string id, float value, bool isCumulative, bool keepHigherScore)
    {
        var reported = value;
        if (m_activityEvents.TryGetValue(id, out var stored))
        {
            if (isCumulative)
                value += stored.Value;
            if (keepHigherScore && stored.Value >= value)
                return;
        }
        var activityEvent = m_activityEvents[id] = new ActivityEvent
        {
            Id = id, Value = value, Reported = reported, IsCumulative = isCumulative, IsRecord = keepHigherScore, IsTriggered = true,
        };
        OnActivityEvent?.Invoke(activityEvent);
    }

    public ActivityEvent? GetEvent(string id) => m_activityEvents.GetValueOrDefault(id);

    public bool IsTriggered(string id) => GetEvent(id) is { IsTriggered: true };
}

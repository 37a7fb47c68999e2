namespace Nuvra.Client.Goals;

/// <summary>The events that the server knows, and the missions of the one that counts now.</summary>
public sealed class EventMissionDatabase
{
    public enum State
    {
        LoadingEvents = 0,
        LoadingMissions = 1,
        Ready = 2,
    }

    private const int MAXIMUM_REQUESTS = 3;

    /// <summary>Seconds after a request that failed.</summary>
    private const float PAUSE = 2;

    private readonly Dictionary<string, EventModel> m_events = [];
    private readonly Dictionary<string, MissionModel> m_eventMissions = [];
    private int m_requestCounter;
    private float m_pause;

    public EventMissionDatabase() => LoadEvents();

    /// <summary>None if there is no event at all.</summary>
    public EventModel? CurrentEvent { get; private set; }

    public State state { get; private set; }

    public MissionModel? GetMission(string name) => m_eventMissions.GetValueOrDefault(name);

    public void Step(float seconds)
    {
        if (m_pause > 0 && (m_pause -= seconds) <= 0)
            LoadEvents();
    }

    private void LoadEvents()
    {
        m_requestCounter++;
        EventAPI.GetEvents(OnEvents);
    }

    private void OnEvents(bool success, EventModel[]? events)
    {
        if (!success)
        {
            App.Log.Warning("[EventMissionDatabase] Could not load events list");
            // The world opens without them, too.
            if (m_requestCounter < MAXIMUM_REQUESTS)
            {
                m_pause = PAUSE;
                return;
            }
        }
        foreach (var model in events ?? [])
            if (!m_events.TryAdd(model.guid ?? "", model))
                App.Log.Warning($"[EventMissionDatabase] Duplicate event name encountered - {model.guid}");
        CurrentEvent = Choose(m_events.Values);
        App.Log.Info($"[EventMissionDatabase] Loaded {m_events.Count} events!");
        state = State.LoadingMissions;
        foreach (var (name, mission) in MissionManager.instance?.allMissions ?? new Dictionary<string, MissionModel>())
            if (CurrentEvent?.GetMissionMeta(name) != null)
                m_eventMissions.Add(name, mission);
        App.Log.Info($"[EventMissionDatabase] Loaded {m_eventMissions.Count} event missions!");
        state = State.Ready;
    }

    /// <summary>Of those that run the one that began last, or else the one that ends last.</summary>
    public static EventModel? Choose(IEnumerable<EventModel> events)
    {
        EventModel? chosen = null;
        foreach (var model in events)
            if (chosen == null || (IsActive(model), IsActive(chosen)) switch
                {
                    (true, true) => model.eventStartDate > chosen.eventStartDate,
                    (false, false) => model.eventEndDate > chosen.eventEndDate,
                    var (isActive, _) => isActive,
                })
                chosen = model;
        return chosen;
    }

    private static bool IsActive(EventModel model) => model.eventState == EventModel.EventState.Active;
}

namespace Nuvra.Client.Startup;

/// <summary>Forwards what players do to one service. A reporter may add to the data, and those after it see that.</summary>
public abstract class AnalyticsReporter : Component
{
    public abstract void Initialize();

    public abstract void ReportEvent(string eventName, Dictionary<string, object> data);

    /// <summary>Says who plays.</summary>
    public abstract void SetTrackedId(string id);
}

/// <summary>The one place to which the client reports what players do; it tells every reporter below it.</summary>
public class AnalyticsManager : ManagerBase
{
    private AnalyticsReporter[] m_reporters = [];

    public static AnalyticsManager? Instance { get; private set; }

    protected override void OnInit()
    {
        m_reporters = [.. Object.GetAll<AnalyticsReporter>()];
        foreach (var reporter in m_reporters)
            reporter.Initialize();
        SetReady();
    }

    protected override void CreateGlobalInstance() => Instance = this;

    protected override void OnDestroyed()
    {
        if (Instance == this)
            Instance = null;
    }

    /// <param name="eventName">One of the names that the services know.</param>
    /// <param name="data">A new map for each report.</param>
    public void ReportEvent(string eventName, Dictionary<string, object> data)
    {
        foreach (var reporter in m_reporters)
            reporter.ReportEvent(eventName, data);
    }

    public void SetTrackedId(string id)
    {
        foreach (var reporter in m_reporters)
            reporter.SetTrackedId(id);
    }
}

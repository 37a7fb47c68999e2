using Nuvra.Client.Startup;
using Nuvra.Engine;

namespace Nuvra.Client.Tests;

/// <summary>What is reported, as the services hear it.</summary>
internal sealed class NotedEvents
{
    private readonly NotedReporter m_reporter;

    public NotedEvents(Stage stage)
    {
        var analytics = stage.Create("Analytics").Add<AnalyticsManager>();
        m_reporter = stage.Create("Reporter", analytics.Object).Add<NotedReporter>();
        analytics.Init();
    }

    /// <summary>The name and all values of each event.</summary>
    public List<string> Heard => m_reporter.Heard;

    public class NotedReporter : AnalyticsReporter
    {
        public List<string> Heard { get; } = [];

        public override void Initialize() { }

        public override void ReportEvent(string eventName, Dictionary<string, object> data) => Heard.Add($"{eventName} {string.Join(' ', data.Values)}");

        public override void SetTrackedId(string id) => Heard.Add($"player {id}");
    }
}

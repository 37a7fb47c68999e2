using System.Globalization;
using Newtonsoft.Json;

namespace Nuvra.Client.Startup;

/// <summary>
/// Where reports go. No outside service takes part: what each would receive stands in this machine's own log.
/// </summary>
internal static class AnalyticsTransport
{
    private static readonly string[] PRIVATE = ["email", "hint_data"];

    public static void Send(string service, string eventName, IReadOnlyDictionary<string, object> data) =>
        App.Log.Info($"[Analytics] {service} {eventName} {JsonConvert.SerializeObject(data.Where(static entry => !PRIVATE.Contains(entry.Key)).ToDictionary())}");
}

/// <summary>Adds to reports who plays and where. What a caller or an earlier reporter said stays as it is.</summary>
internal static class AnalyticsData
{
    public static void AddPlayer(Dictionary<string, object> data, bool withName)
    {
        if (Player.instance?.avatar?.data is not { } avatar)
            return;
        if (withName)
            data.TryAdd("avatarName", avatar.name ?? "");
        data.TryAdd("gender", avatar.gender.ToString().ToUpperInvariant());
        data.TryAdd("avatarAge", avatar.GetAgeInDays());
        data.TryAdd("userLevel", avatar.GetLevelAtZone(AvatarModel.GENERAL_LEVEL));
        data.TryAdd("avatarCoins", avatar.GetCurrencyBalance("coins"));
        data.TryAdd("zoneId", avatar.zone ?? "");
    }
}

/// <summary>Reports everything, and each login.</summary>
public class DeltaDNAAnalyticsReporter : AnalyticsReporter
{
    private const string SERVICE = "deltaDNA";

    private string? m_environmentKey;
    private string? m_locale;

    public override void Initialize()
    {
        m_environmentKey = Config.Instance?.GetValue<string>(Game.isDevelopment ? "analytics_ddna_debug" : "analytics_ddna_live", null);
        m_locale = Game.instance?.GetLocale();
        AnalyticsTransport.Send(SERVICE, "gameStarted", new Dictionary<string, object>
        {
            ["clientVersion"] = Game.VERSION, ["userID"] = App.platform.Device.Id, ["hasKey"] = !string.IsNullOrEmpty(m_environmentKey),
        });
    }

    public override void ReportEvent(string eventName, Dictionary<string, object> data)
    {
        AnalyticsData.AddPlayer(data, withName: true);
        data.TryAdd("playerLocale", m_locale ?? "");
        AnalyticsTransport.Send(SERVICE, eventName, data);
    }

    public override void SetTrackedId(string id) =>
        ReportEvent("player_logged_in", new() { ["avatarName"] = id, ["playerLocale"] = m_locale ?? "" });
}

/// <summary>Reports everything as texts.</summary>
public class FirebaseAnalyticsReporter : AnalyticsReporter
{
    private const string SERVICE = "Firebase";

    private string? m_locale;

    public override void Initialize() => m_locale = Game.instance?.GetLocale();

    public override void ReportEvent(string eventName, Dictionary<string, object> data)
    {
        AnalyticsData.AddPlayer(data, withName: true);
        data.TryAdd("playerLocale", m_locale ?? "");
        AnalyticsTransport.Send(SERVICE, eventName, data.ToDictionary(
            static entry => entry.Key, static entry => (object)(Convert.ToString(entry.Value, CultureInfo.InvariantCulture) ?? "")));
    }

    public override void SetTrackedId(string id) => AnalyticsTransport.Send(SERVICE, "user_id", new Dictionary<string, object> { ["id"] = id });
}

/// <summary>Reports without saying who it was.</summary>
public class EngineAnalyticsReporter : AnalyticsReporter
{
    private const string SERVICE = "engine";

    public override void Initialize() { }

    public override void ReportEvent(string eventName, Dictionary<string, object> data)
    {
        AnalyticsData.AddPlayer(data, withName: false);
        AnalyticsTransport.Send(SERVICE, eventName, data);
    }

    public override void SetTrackedId(string id) => AnalyticsTransport.Send(SERVICE, "user_id", new Dictionary<string, object> { ["id"] = id });
}

/// <summary>Only starts: it counts installations, not what players do.</summary>
public class AppsFlyerAnalyticsReporter : AnalyticsReporter
{
    public override void Initialize() => AnalyticsTransport.Send("AppsFlyer", "start", new Dictionary<string, object> { ["debug"] = Game.isDevelopment });

    public override void ReportEvent(string eventName, Dictionary<string, object> data) { }

    public override void SetTrackedId(string id) { }
}

/// <summary>Shows who is tracked.</summary>
public class DebugConsoleAnalyticsReporter : AnalyticsReporter
{
    public override void Initialize() { }

    public override void ReportEvent(string eventName, Dictionary<string, object> data) { }

    public override void SetTrackedId(string id) => App.Log.Info($"[AnalyticsEvent] Tracked id set to - {id}");
}

/// <summary>Scenes may carry it; it does nothing.</summary>
public class DebugLogFileAnalyticsReporter : AnalyticsReporter
{
    public override void Initialize() { }

    public override void ReportEvent(string eventName, Dictionary<string, object> data) { }

    public override void SetTrackedId(string id) { }
}

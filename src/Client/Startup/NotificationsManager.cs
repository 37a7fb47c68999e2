using System.Globalization;
using Newtonsoft.Json;

namespace Nuvra.Client.Startup;

/// <summary>One reminder, as the configuration lists it.</summary>
public sealed class Notification
{
    public int id { get; set; }
    public string title { get; set; } = "";
    public string text { get; set; } = "";

    /// <summary>Hours from now; below 0 the time of day counts.</summary>
    public float inHours { get; set; }

    /// <summary>Time of day, "HH:mm".</summary>
    public string specificHour { get; set; } = "";

    /// <summary>When it shows if it is scheduled now. Only a delay is kept within the given hours of the day.</summary>
    public DateTime TimeFrom(DateTime now, int firstHour, int lastHour)
    {
        if (inHours > -1)
        {
            var time = now.AddHours(inHours);
            return time.Hour < firstHour ? time.Date.AddHours(firstHour) : time.Hour > lastHour ? time.Date.AddHours(lastHour) : time;
        }
        if (!TimeOnly.TryParseExact(specificHour, "HH:mm", CultureInfo.InvariantCulture, DateTimeStyles.None, out var given))
            given = new TimeOnly(firstHour, 0);
        return now.Date.AddDays(now.Hour >= given.Hour ? 1 : 0) + given.ToTimeSpan();
    }
}

/// <summary>Shows reminders while the game is closed. Only phones and tablets have one.</summary>
public interface INotificationScheduler
{
    event Action<int>? Tapped;

    /// <summary>The player wants reminders.</summary>
    bool Enabled { get; set; }

    void Initialise();
    void Schedule(DateTime time, string title, string text, int id);
    void Cancel(int id);
}

/// <summary>Reminds players to come back, at hours when nobody sleeps. On a desktop it does nothing.</summary>
public class NotificationsManager : ManagerBase
{
    public enum NotificationID
    {
        DailyBonus = 0,
        AchievementUnclaimed = 1,
        Connect = 2,
        CompleteDailys = 3,
        ClaimDailys = 4,
        LootboxReady = 5,
        MailMessageRecieved = 6,
        FriendsOnline = 7,
    }

    public enum State
    {
        Inactive = 0,
        LoadConfig = 1,
        ParseConfig = 2,
        LoadState = 3,
        Active = 4,
    }

    private State m_state;
    private AssetRequest? m_request;
    private Notification[] m_notifications = [];
    private int m_firstHour;
    private int m_lastHour;

    public static NotificationsManager? Instance { get; private set; }

    /// <summary>The machine's own; none on a desktop. Set before the manager starts.</summary>
    public INotificationScheduler? scheduler { get; set; }

    public bool isEnabled => scheduler != null;

    protected override void OnInit()
    {
        if (scheduler == null)
        {
            SetReady();
            return;
        }
        scheduler.Tapped += static id => Report("notification_clicked", id);
        scheduler.Initialise();
        m_firstHour = Config.Instance!.GetValue("notification_min", 14);
        m_lastHour = Config.Instance.GetValue("notification_max", 20);
        App.Log.Info("[NotificationsManager] Requesting config...");
        m_request = PackageManager.instance!.GetAsset("notifications:notifications-config");
        m_state = State.LoadConfig;
    }

    protected override void CreateGlobalInstance() => Instance = this;

    protected override void OnDestroyed()
    {
        if (Instance == this)
            Instance = null;
    }

    public void ScheduleNotification(NotificationID id)
    {
        if (Find(id) is not { } entry)
            return;
        Report("notification_scheduled", entry.id);
        scheduler!.Schedule(entry.TimeFrom(App.Clock.Now, m_firstHour, m_lastHour), entry.title, entry.text, entry.id);
    }

    public void CancelScheduledNotification(NotificationID id)
    {
        if (Find(id) is not { } entry)
            return;
        Report("notification_cancelled", entry.id);
        scheduler!.Cancel(entry.id);
    }

    protected override void OnFrameStep()
    {
        switch (m_state)
        {
            case State.LoadConfig when m_request!.isComplete:
                m_state = State.ParseConfig;
                break;
            case State.ParseConfig:
                ReadConfig();
                m_state = State.LoadState;
                break;
            case State.LoadState:
                m_state = State.Active;
                SetReady();
                break;
        }
    }

    private void ReadConfig()
    {
        try
        {
            m_notifications = (m_request!.result as TextAsset)?.Text.AsModel<Notification[]>() ?? [];
        }
        catch (JsonException fault)
        {
            App.Log.Warning($"[NotificationsManager] Could not read the config ({fault.Message})");
        }
        m_request = null;
    }

    private Notification? Find(NotificationID id) => isEnabled ? Array.Find(m_notifications, entry => entry.id == (int)id) : null;

    private static void Report(string name, int id) => AnalyticsManager.Instance?.ReportEvent(name, new() { ["notification_id"] = id });
}

using System.Globalization;
using Nuvra.Client.Startup;

namespace Nuvra.Client.Tests;

/// <summary>Reminders come at hours when children are awake, and only where a device can show them.</summary>
public class NotificationTests
{
    /// <summary>Between 14 and 20 o'clock; all days are in December.</summary>
    [Theory]
    [InlineData("1 08:00", 0, "", "1 14:00")]
    [InlineData("1 08:00", 1.5, "", "1 14:00")]
    [InlineData("1 13:59", 0, "", "1 14:00")]
    [InlineData("1 10:15", 5, "", "1 15:15")]
    [InlineData("1 20:45", 24, "", "2 20:45")]
    [InlineData("1 20:15", 2, "", "1 20:00")]
    [InlineData("1 20:15", 4, "", "2 14:00")]
    [InlineData("1 17:59", -1, "18:30", "1 18:30")]
    [InlineData("1 18:10", -1, "18:30", "2 18:30")]
    [InlineData("31 23:00", -1, "09:00", "32 09:00")]
    [InlineData("1 08:00", -1, "late", "1 14:00")]
    public void Each_reminder_has_its_time(string now, float inHours, string specificHour, string expected) =>
        Assert.Equal(Read(expected), new Notification { inHours = inHours, specificHour = specificHour }.TimeFrom(Read(now), 14, 20));

    [Fact]
    public void A_device_shows_what_the_configuration_lists()
    {
        using var source = new PackageSource();
        source.Offer("notifications", PackageSource.Hash('a'), ("notifications-config", """[{"id":5,"title":"Box","text":"It is ready","inHours":4},{"id":5,"title":"Second"}]"""));
        source.Start();
        var events = new NotedEvents(source.Wire.Stage);
        var device = new NotedScheduler();
        var manager = source.Wire.Stage.Create("Notifications").Add<NotificationsManager>();
        manager.scheduler = device;
        manager.Init();
        Assert.False(manager.initialized);
        source.Step(10);
        Assert.True(manager.initialized);
        manager.ScheduleNotification(NotificationsManager.NotificationID.LootboxReady);
        manager.ScheduleNotification(NotificationsManager.NotificationID.Connect);
        manager.CancelScheduledNotification(NotificationsManager.NotificationID.LootboxReady);
        manager.CancelScheduledNotification(NotificationsManager.NotificationID.Connect);
        device.Tap(5);
        Assert.Equal(["ready", "5 Box: It is ready", "cancel 5"], device.Heard);
        Assert.Equal(["notification_scheduled 5", "notification_cancelled 5", "notification_clicked 5"], events.Heard);
    }

    [Fact]
    public void A_desktop_is_ready_at_once_and_reports_nothing()
    {
        var stage = ClientStage.Make();
        var events = new NotedEvents(stage);
        var manager = stage.Create("Notifications").Add<NotificationsManager>();
        manager.Init();
        Assert.True(manager.initialized);
        manager.ScheduleNotification(NotificationsManager.NotificationID.Connect);
        manager.CancelScheduledNotification(NotificationsManager.NotificationID.Connect);
        Assert.Empty(events.Heard);
    }

    private static DateTime Read(string time)
    {
        var parts = time.Split(' ');
        return new DateTime(2026, 12, 1).AddDays(int.Parse(parts[0], CultureInfo.InvariantCulture) - 1) + TimeSpan.Parse(parts[1], CultureInfo.InvariantCulture);
    }

    private sealed class NotedScheduler : INotificationScheduler
    {
        public event Action<int>? Tapped;

        public List<string> Heard { get; } = [];

        public bool Enabled { get; set; } = true;

        public void Initialise() => Heard.Add("ready");

        public void Schedule(DateTime time, string title, string text, int id) => Heard.Add($"{id} {title}: {text}");

        public void Cancel(int id) => Heard.Add($"cancel {id}");

        public void Tap(int id) => Tapped?.Invoke(id);
    }
}

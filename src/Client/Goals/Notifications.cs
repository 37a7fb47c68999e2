using System.Globalization;

namespace Nuvra.Client.Goals;

/// <summary>Two small counts on a button: red for what is to do, yellow for what is to be claimed. None is shown for 0.</summary>
public abstract class NotificationsBase : Component
{
    [Bind("ClaimNotification")] private SceneObject m_yelloNotification = null!;
    [Bind("OpenNotification")] private SceneObject m_redNotification = null!;
    [Bind("ClaimLabel")] private Label m_yellowNotificationLabel = null!;
    [Bind("OpenLabel")] private Label m_redNotificationLabel = null!;

    /// <summary>Their rewards wait.</summary>
    protected static int UnclaimedAchievements => AchievementManager.instance?.GetUnclaimedAchievements().Count ?? 0;

    protected abstract int GetRedCount();

    protected abstract int GetYellowCount();

    public void Init() => HideNotifications();

    public void HideNotifications() => m_redNotification.Active = m_yelloNotification.Active = false;

    /// <summary>They do not change by themselves.</summary>
    public void UpdateNotifications()
    {
        Show(GetRedCount(), m_redNotification, m_redNotificationLabel);
        Show(GetYellowCount(), m_yelloNotification, m_yellowNotificationLabel);
    }

    protected static int CountMissions(MissionStateModel.MissionStatus status, bool? daily = null) =>
        MissionManager.instance?.activeMissions.Count(mission => mission.state.state == status && (daily ?? mission.daily) == mission.daily) ?? 0;

    private static void Show(int count, SceneObject badge, Label label)
    {
        badge.Active = count != 0;
        label.Text = count.ToString(CultureInfo.InvariantCulture);
    }
}

public class AllMissionNotifications : NotificationsBase
{
    protected override int GetRedCount() => CountMissions(MissionStateModel.MissionStatus.Active);

    protected override int GetYellowCount() => CountMissions(MissionStateModel.MissionStatus.Complete);
}

public class AllMissionsAndUnclaimedAchievementsNotifications : AllMissionNotifications
{
    protected override int GetYellowCount() => base.GetYellowCount() + UnclaimedAchievements;
}

public class DaillyMissionNotifications : NotificationsBase
{
    protected override int GetRedCount() => CountMissions(MissionStateModel.MissionStatus.Active, daily: true);

    protected override int GetYellowCount() => CountMissions(MissionStateModel.MissionStatus.Complete, daily: true);
}

public class WorldMissionNotifications : NotificationsBase
{
    protected override int GetRedCount() => CountMissions(MissionStateModel.MissionStatus.Active, daily: false);

    protected override int GetYellowCount() => CountMissions(MissionStateModel.MissionStatus.Complete, daily: false);
}

public class AchievementNotifications : NotificationsBase
{
    protected override int GetRedCount() => 0;

    protected override int GetYellowCount() => UnclaimedAchievements;
}

namespace Nuvra.Client.Goals;

/// <summary>NOT BUILT YET: two small badges with counts. They stay hidden.</summary>
public class NotificationsBase : Component
{
    public virtual void Init() => Object.Active = false;

    public void UpdateNotifications() { }
}

/// <summary>NOT BUILT YET: counts missions and rewards to claim.</summary>
public class AllMissionsAndUnclaimedAchievementsNotifications : NotificationsBase;

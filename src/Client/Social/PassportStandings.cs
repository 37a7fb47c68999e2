namespace Nuvra.Client.Social;

/// <summary>Where the avatar of a passport stands in all games. Each list is none until its answer has come.</summary>
public sealed class PassportStandings
{
    /// <summary>Whose they are. Answers for somebody whose passport was closed meanwhile are dropped.</summary>
    private CurrentAvatar? m_owner;

    public LeaderboardStatus[]? alltime { get; private set; }

    public LeaderboardStatus[]? weekly { get; private set; }

    public bool complete => alltime != null && weekly != null;

    public void Request(CurrentAvatar? avatar)
    {
        // Those of the same avatar stay until newer ones come: the page that shows them would be empty for a moment.
        if (avatar != m_owner)
            (m_owner, alltime, weekly) = (avatar, null, null);
        Request(LeaderboardAPI.Timespan.AllTime);
        Request(LeaderboardAPI.Timespan.Weekly);
    }

    private void Request(LeaderboardAPI.Timespan timespan)
    {
        if (m_owner is not { data.guid: { } guid } owner || ActivityManager.instance is not { } games)
            return;
        LeaderboardAPI.GetMyStatus(guid, [.. games.activities.Keys.Select(id => LeaderboardAPI.MakeQualifiedLeaderboardName(id, timespan))], (success, places) =>
        {
            if (!success || owner != m_owner)
                return;
            if (timespan == LeaderboardAPI.Timespan.Weekly)
                weekly = places;
            else
                alltime = places;
            if (!owner.isRemote)
                SetInitialAwardsCount(owner.data!, places!, timespan == LeaderboardAPI.Timespan.Weekly);
        });
    }

    /// <summary>Players who had medals before these were counted start with those that they hold now.</summary>
    private static void SetInitialAwardsCount(AvatarModel own, LeaderboardStatus[] places, bool isWeekly)
    {
        var span = isWeekly ? "weekly" : "alltime";
        string[] counters = [$"statistics::{span}_gold", $"statistics::{span}_silver", $"statistics::{span}_bronze"];
        if (Array.TrueForAll(counters, own.HasTrackedEvent))
            return;
        for (var i = 0; i < counters.Length; i++)
            own.SetTrackedEvent(counters[i], places.Count(place => place.rank == i + 1));
    }
}

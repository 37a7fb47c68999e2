using System.Xml;
using System.Xml.Linq;
using MissionStatus = Nuvra.Client.Data.MissionStateModel.MissionStatus;

namespace Nuvra.Client.Goals;

// A few missions for each day, and a reward for who does them all.
public partial class MissionManager
{
    /// <summary>The reward for all of a day's missions. They are given in the order of their numbers.</summary>
    public sealed record DailyMissionCompletionReward(int number, RewardModel reward);

    private const int FALLBACK_NUMBER = -1;
    private const string LAST_REWARD = "last_daily_reward";

    /// <summary>Day of the month, by this machine's clock.</summary>
    private const string LAST_REWARD_DAY = "last_daily_reward_day";

    /// <summary>With so many done, a reminder of the rest is worth while.</summary>
    private const int NEARLY_ALL = 3;

    private readonly List<Mission> m_dailies = [];
    private int m_dailyCount;
    private long m_lastDailyReset;
    private long m_nextDailyReset;
    private AssetRequest? m_dailyRewardsRequest;
    private DailyMissionCompletionReward[] m_dailyMissionRewards = [];
    private DailyMissionCompletionReward? m_fallbackReward;

    // ---- The day

    private void InitDailyTimers()
    {
        m_dailyCount = Config.Instance?.GetValue("daily_mission_count", 0) ?? 0;
        var now = NuvraTime.nowDateTime;
        var last = now.Date.AddHours(Config.Instance?.GetValue("daily_reset_hour", 0) ?? 0).AddMinutes(Config.Instance?.GetValue("daily_reset_minute", 0) ?? 0);
        if (now < last)
            last = last.AddDays(-1);
        var next = last.AddDays(1);
        m_lastDailyReset = Utils.MilisecondsEpochFromDateTime(last);
        m_nextDailyReset = Utils.MilisecondsEpochFromDateTime(next);
        App.Log.Info($"[MissionManager] Daily timers initialized: last reset was {last:u} ({m_lastDailyReset}), next reset is {next:u} ({m_nextDailyReset})");
        App.Log.Info($"[MissionManager] Current world time is {now:u} ({NuvraTime.nowMiliseconds})");
    }

    /// <summary>After a long pause it comes once for each day.</summary>
    private void ResetDailies()
    {
        m_lastDailyReset = m_nextDailyReset;
        m_nextDailyReset += (long)TimeSpan.FromDays(1).TotalMilliseconds;
        ClearExpiredDailies();
        FillDailyBuckets();
    }

    /// <summary>Who has done a mission may still claim it on another day. One from a day to come was given while a clock was wrong.</summary>
    private void ClearExpiredDailies()
    {
        for (var i = m_dailies.Count - 1; i >= 0; i--)
            if (m_dailies[i] is { state.state: not MissionStatus.Complete } old
                && (Utils.MilisecondsEpochFromDateTime(old.state.startTime) <= m_lastDailyReset || old.state.startTime > NuvraTime.nowDateTime + NuvraTime.LONGEST_SLIP))
                RemoveDaily(old);
    }

    private void RemoveDaily(Mission mission)
    {
        RemoveMissionState(mission);
        RemoveMissionListeners(mission);
        RemoveMission(mission);
    }

    private void FillDailyBuckets()
    {
        if (avatar is not { } record)
            return;
        var pool = m_database!.GetAvailableDailies(record);
        if (pool.Length <= m_dailies.Count)
        {
            App.Log.Warning($"[MissionManager] Not enough daily missions available to fill bucket up to {m_dailyCount} (available={pool.Length})");
            return;
        }
        for (var missing = m_dailyCount - m_dailies.Count; missing > 0; missing--)
            if (DrawDaily(pool) is { } found)
                StartMission(found, null, false);
    }

    /// <summary>One that the player does not have, beginning at any place of the pool. The same task for another rank has another name, but the same title.</summary>
    private string? DrawDaily(MissionModel[] pool)
    {
        var start = Stage.Random.Range(0, pool.Length);
        for (var i = 0; i < pool.Length; i++)
            if (pool[(start + i) % pool.Length] is var found && !m_dailies.Exists(mission => mission.name == found.name || mission.data.displayName == found.displayName))
                return found.name;
        return null;
    }

    /// <summary>Swaps a daily mission for another, once.</summary>
    /// <returns>False if everything stays as it was.</returns>
    public bool ReplaceDaily(string missionName)
    {
        if (m_state != State.Ready || avatar is not { } record)
            return false;
        if (FindActiveMission(missionName) is not { } mission)
            return Refuse($"Could not replace mission {missionName} because it was not found!");
        if (!mission.daily)
            return Refuse($"Could not replace mission {missionName} because it is not a daily mission, only daily missions can be replaced! (state={mission.state.state})");
        if (!mission.active)
            return Refuse($"Could not replace mission {missionName} because it is not active, only active missions can be replaced! (state={mission.state.state})");
        if (mission.state.replaced)
            return Refuse($"Could not replace mission {missionName} because it has already been replaced! (state={mission.state.state})");
        var pool = m_database!.GetAvailableDailies(record);
        if (pool.Length <= m_dailyCount + 1)
            return Refuse($"Not enough daily missions available to replace existing mission {missionName} (available={pool.Length})");
        if (DrawDaily(pool) is not { } replacement)
            return Refuse($"Could not replace daily misson {missionName}, suitable mission was not found!");
        RemoveDaily(mission);
        StartMission(replacement, null, true);
        Player.instance!.Save();
        Report("mission_replaced", mission);
        OnMissionReplaced?.Invoke(mission);
        return true;

        static bool Refuse(string reason)
        {
            App.Log.Warning($"[MissionManager] {reason}");
            return false;
        }
    }

    // ---- The reward for all of them

    public static bool DidPlayerClaimDailyMissionRewardToday() => avatar?.GetTrackedEvent(LAST_REWARD_DAY) == App.Clock.Now.Day;

    /// <summary>Once the table is through comes the fallback. Nobody gets a sticker twice, so the next round passes those over.</summary>
    public DailyMissionCompletionReward? GetNextDailyMissionsRewardData()
    {
        var last = avatar?.GetTrackedEvent(LAST_REWARD) ?? 0;
        return Array.Find(m_dailyMissionRewards, entry => entry.number > last && !IsOwned(entry.reward)) ?? m_fallbackReward;

        static bool IsOwned(RewardModel reward) => reward is { rewardType: RewardModel.RewardType.Emoticon, guid: { } sticker } && avatar?.HasEmoticon(sticker) == true;
    }

    public DailyMissionCompletionReward? GetLastCollectedRewardData()
    {
        var last = avatar?.GetTrackedEvent(LAST_REWARD) ?? 0;
        return last == FALLBACK_NUMBER ? m_fallbackReward : Array.Find(m_dailyMissionRewards, entry => entry.number == last);
    }

    private void CheckDailyMissionCompletionStatus()
    {
        if (DidPlayerClaimDailyMissionRewardToday())
            return;
        var done = m_dailies.Count(static mission => !mission.active);
        if (m_dailies.Count > 0 && done == m_dailies.Count)
        {
            NotificationsManager.Instance?.CancelScheduledNotification(NotificationsManager.NotificationID.CompleteDailys);
            if (CollectDailyMissionsCompletionReward())
                PopupManager.Instance?.Show("DailyMissionsRewardPopup", null, null, false);
        }
        else if (done == NEARLY_ALL)
            NotificationsManager.Instance?.ScheduleNotification(NotificationsManager.NotificationID.CompleteDailys);
    }

    /// <summary>False if there is nothing to give. The day counts all the same.</summary>
    private bool CollectDailyMissionsCompletionReward()
    {
        var entry = GetNextDailyMissionsRewardData();
        if (entry == null)
            App.Log.Warning("[MissionManager] There is no reward for all daily missions");
        else
        {
            Player.instance!.GiveRewards([entry.reward]);
            avatar!.SetTrackedEvent(LAST_REWARD, entry.number);
        }
        avatar!.SetTrackedEvent(LAST_REWARD_DAY, App.Clock.Now.Day);
        Player.instance!.Save();
        return entry != null;
    }

    private void ParseDailyRewards(TextAsset? text)
    {
        if (text == null)
            return;
        try
        {
            var root = XMLHelper.LoadFromTextAsset(text)!.Element("DailyMissionRewards");
            m_dailyMissionRewards = [.. (root?.Elements("Rewards").Elements("Reward") ?? []).Select(static node => Read(node, XMLHelper.GetAttributeInt(node, "number")))];
            m_fallbackReward = root?.Elements("FallbackRewards").Elements("FallbackReward").Select(static node => Read(node, FALLBACK_NUMBER)).FirstOrDefault();
        }
        catch (Exception fault) when (fault is XmlException or FormatException or OverflowException)
        {
            App.Log.Error($"[MissionManager] Could not read the rewards for daily missions ({fault.Message})");
        }

        static DailyMissionCompletionReward Read(XElement node, int number) => new(number, DataCollection.Read<RewardModel>(node));
    }
}

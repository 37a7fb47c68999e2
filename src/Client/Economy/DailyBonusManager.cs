using System.Runtime.Serialization;
using Newtonsoft.Json;
using Newtonsoft.Json.Converters;

namespace Nuvra.Client.Economy;

/// <summary>The daily bonus as the server answers it.</summary>
public sealed class DailyBonusModel
{
    /// <summary>Today's reward was paid already.</summary>
    public bool claimed { get; set; }

    /// <summary>Counted from the player's first; each round has five.</summary>
    public int currentDay { get; set; }
    public DailyBonusReward[]? rewards { get; set; }
}

/// <summary>What one day brings.</summary>
public sealed class DailyBonusReward
{
    public enum DisplayType
    {
        Normal = 1,

        /// <summary>Nothing turns while its picture comes.</summary>
        Hidden = 2,
        Special = 3,
    }

    public string? guid { get; set; }
    public DisplayType displayType { get; set; } = DisplayType.Normal;
    public int day { get; set; }
    public int count { get; set; }
    [JsonConverter(typeof(StringEnumConverter))] public RewardModel.RewardType type { get; set; }
    [JsonIgnore] public RewardModel? reward { get; private set; }

    [OnDeserialized]
    internal void InititalizeReward(StreamingContext context)
    {
        reward = new RewardModel { guid = guid, rewardType = type, count = count };
        reward.Init();
    }
}

/// <summary>Knows what the player gets today for coming.</summary>
public class DailyBonusManager : ManagerBase<DailyBonusManager>
{
    /// <summary>The record's tracked event for the day of the last reward, counted from 1970. It is saved together with that reward.</summary>
    private const string LAST_DAY = "last_daily_bonus";

    public DailyBonusModel? dailyBonus { get; private set; }

    /// <summary>There is something to claim today.</summary>
    public bool shouldDisplay => dailyBonus is { claimed: false, rewards.Length: > 0 };

    /// <summary>All that the screen shows is there.</summary>
    public bool ready => dailyBonus != null && areAllRewardsReady();

    private static int today => (int)(NuvraTime.steadyNow - DateTime.UnixEpoch).TotalDays;

    protected override void OnInit() => SetReady();

    /// <summary>Asks the server anew what there is today.</summary>
    public void UpdateData()
    {
        ClearData();
        DailyBonusAPI.GetStatus(OnGetDailyBonus);
    }

    public void ClearData() => dailyBonus = null;

    /// <summary>Notes that the player has today's reward; whoever gives it saves it.</summary>
    public void NotePaid() => Player.instance?.avatar?.data?.SetTrackedEvent(LAST_DAY, today);

    /// <summary>Tells the server that today's reward is paid. Nobody waits for the answer.</summary>
    public void DispatchClaimed()
    {
        DailyBonusAPI.SetClaimed(null);
        if (dailyBonus != null)
            dailyBonus.claimed = true;
    }

    private void OnGetDailyBonus(bool success, DailyBonusModel? model)
    {
        if (!success)
        {
            App.Log.Warning("[DailyBonusManager] GET error");
            return;
        }
        dailyBonus = model;
        // The last session may have ended before the server heard of it.
        if (shouldDisplay && Player.instance?.avatar?.data?.GetTrackedEvent(LAST_DAY) == today)
            DispatchClaimed();
    }

    private bool areAllRewardsReady() => Array.TrueForAll(dailyBonus!.rewards ?? [], static day => day.reward is { ready: true });
}

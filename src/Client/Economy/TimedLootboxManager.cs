using System.Xml;
using System.Xml.Linq;

namespace Nuvra.Client.Economy;

/// <summary>One of the rewards that come in turn. The one for afterwards has the number -1.</summary>
public sealed record TimedLootboxReward(int number, RewardModel reward);

/// <summary>What lies in the crate, and how long one waits for it.</summary>
public sealed class TimedLootboxConfig
{
    public TimedLootboxReward[] rewards { get; private init; } = [];

    /// <summary>Given when there is no other left.</summary>
    public RewardModel? fallbackReward { get; private init; }

    /// <summary>Seconds from one look at the clock to the next.</summary>
    public float updateInterval { get; private init; }

    /// <summary>Seconds.</summary>
    public float countdownDuration { get; private init; }

    public static TimedLootboxConfig? Read(TextAsset text)
    {
        try
        {
            var root = XMLHelper.LoadFromTextAsset(text)!.Element("LootboxConfig")!;
            return new TimedLootboxConfig
            {
                updateInterval = XMLHelper.GetAttributeFloat(root, "updateInterval"),
                countdownDuration = XMLHelper.GetAttributeFloat(root, "countdownDurationSeconds"),
                rewards = [.. root.Elements("Rewards").Elements("Reward").Select(static node => new TimedLootboxReward(XMLHelper.GetAttributeInt(node, "number"), DataCollection.Read<RewardModel>(node)))],
                fallbackReward = root.Element("FallbackReward") is { } last ? DataCollection.Read<RewardModel>(last) : null,
            };
        }
        catch (Exception fault) when (fault is XmlException or FormatException or OverflowException or NullReferenceException)
        {
            App.Log.Error($"[TimedLootboxManager] Could not read what is in the crate ({fault.Message})");
            return null;
        }
    }
}

/// <summary>Keeps the time of the crate that opens now and then, and pays it out. Both times stand in the player's record.</summary>
public class TimedLootboxManager : ManagerBase<TimedLootboxManager>
{
    public enum State
    {
        Disabled = 0,
        RequestConfig = 1,
        Ready = 2,
    }

    /// <summary>When the countdown began, in seconds since 1970.</summary>
    public const string LAST_RESET = "last_lootbox_timer_reset";

    /// <summary>Number of the last reward that came in turn.</summary>
    public const string LAST_REWARD = "last_lootbox_reward";

    private const int NOT_NUMBERED = -1;

    private AssetRequest? m_configRequest;
    private TimedLootboxConfig? m_config;
    private TimeSpan m_totalDuration;
    private State m_state;
    private float m_timer;

    /// <summary>Whose countdown it is.</summary>
    private string? m_currentPlayer;

    /// <summary>Called after the reward of a box was given.</summary>
    public Action? OnLootboxClaimed { get; set; }

    /// <summary>What is left; nothing once it has run out.</summary>
    public TimeSpan countDown { get; private set; }

    public bool isCountdownActive => countDown > TimeSpan.Zero;

    /// <summary>What the last click brought. Its popup may show later, or again.</summary>
    public TimedLootboxReward? collected { get; private set; }

    private static AvatarModel? record => NuvraTime.instance == null ? null : Player.instance?.avatar?.data;

    protected override void OnInit()
    {
        m_configRequest = PackageManager.instance!.GetAsset(DataPaths.Find("timed_lootbox_config"));
        m_state = State.RequestConfig;
    }

    protected override void OnFrameStep()
    {
        if (record is not { } avatar)
            return;
        if (m_state == State.RequestConfig && m_configRequest!.isComplete)
        {
            // Without it there is no crate, but one can play.
            if (m_configRequest.result is TextAsset text)
                m_config = TimedLootboxConfig.Read(text);
            else
                App.Log.Error("[TimedLootboxManager] Error loading config.");
            m_totalDuration = TimeSpan.FromSeconds(m_config?.countdownDuration ?? 0);
            m_state = State.Ready;
            SetReady();
        }
        if (m_state == State.Ready && m_config != null)
            UpdateCountdown(avatar, m_config);
    }

    private void UpdateCountdown(AvatarModel avatar, TimedLootboxConfig config)
    {
        m_timer += App.Clock.Delta;
        if (m_currentPlayer == avatar.name && m_timer < config.updateInterval)
            return;
        if (m_currentPlayer != avatar.name)
            collected = null;
        m_currentPlayer = avatar.name;
        m_timer = 0;
        var passed = NuvraTime.steadyNow - GetCountDownStart(avatar);
        // A clock that was wrong for a day must not close the crate for years.
        if (passed < -NuvraTime.LONGEST_SLIP)
            SaveCountdownResetTime(avatar);
        else
            countDown = passed < m_totalDuration ? m_totalDuration - passed : TimeSpan.Zero;
    }

    /// <summary>Whoever never had a countdown begins now.</summary>
    private DateTime GetCountDownStart(AvatarModel avatar) =>
        DateTime.UnixEpoch.AddSeconds((uint)(avatar.GetTrackedEvent(LAST_RESET) is not 0 and var start ? start : SaveCountdownResetTime(avatar)));

    private int SaveCountdownResetTime(AvatarModel avatar)
    {
        var start = NuvraTime.steadySeconds;
        avatar.SetTrackedEvent(LAST_RESET, start);
        Player.instance!.Save();
        countDown = m_totalDuration;
        return start;
    }

    /// <summary>Gives what is in the crate, and closes it again. False before anybody knows what that is.</summary>
    public bool CollectLootbox()
    {
        if (record is not { } avatar || (GetNextReward() ?? GetFallbackReward()) is not { } reward)
            return false;
        NotificationsManager.Instance?.CancelScheduledNotification(NotificationsManager.NotificationID.LootboxReady);
        collected = reward;
        Player.instance!.GiveRewards([reward.reward]);
        if (reward.number != NOT_NUMBERED)
            avatar.SetTrackedEvent(LAST_REWARD, reward.number);
        SaveCountdownResetTime(avatar);
        OnLootboxClaimed?.Invoke();
        return true;
    }

    public TimedLootboxReward? GetNextReward() =>
        record is { } avatar ? Array.Find(m_config?.rewards ?? [], reward => reward.number > avatar.GetTrackedEvent(LAST_REWARD)) : null;

    public TimedLootboxReward? GetFallbackReward() => m_config?.fallbackReward is { } reward ? new TimedLootboxReward(NOT_NUMBERED, reward) : null;
}

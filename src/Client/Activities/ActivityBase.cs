using System.Globalization;
using System.Xml.Linq;

namespace Nuvra.Client.Activities;

/// <summary>
/// What every mini-game derives from. A game says when it can be played, what its score is and when it has ended; rewards,
/// leaderboards, reports and the way back follow by themselves. While its result is shown, it rests with all objects below it.
/// </summary>
public abstract class ActivityBase : Component
{
    public delegate void InAppPurcahseMade(string activityId);

    /// <summary>Rows of the week's list.</summary>
    public const int MAX_TOP_SCORES = 10;
    public const int PLAYERS_AROUND_ME = 8;

    /// <summary>Seconds that a player waits for what a reward is; then what is known is paid.</summary>
    private const float REWARD_PATIENCE = 5;

    private const float MUSIC_FADE = 0.75f;

    protected ActivitiesMenuManager? m_menuManager;

    /// <summary>Two players at one keyboard.</summary>
    protected bool m_isMultiPlayer;
    private readonly List<SceneObject> m_resting = [];
    private ActivityStandings m_standings = new("", null);
    private bool m_completed;
    private bool m_waitingRewardData;
    private double m_waitingSince;

    /// <summary>The game that runs.</summary>
    public static ActivityBase? current { get; private set; }

    public static event Action? OnLoadingComplete;

    /// <summary>A game has come to its end, and its rewards are given.</summary>
    public static event Action? OnActivityComplete;

    /// <summary>A game was left without a result.</summary>
    public static event Action? OnActivityAborted;

    /// <summary>Coins were spent inside a game.</summary>
    public static event InAppPurcahseMade? OnInAppPurchaseMade;

    public string id { get; internal set; } = "";
    public ActivityDefinition definition { get; private set; } = new();
    public string activityName { get; protected set; } = "";
    public float score { get; private set; }

    /// <summary>It can be played.</summary>
    public bool loaded { get; private set; }

    /// <summary>It has been played to an end at least once.</summary>
    public bool ended { get; private set; }
    public bool aborted { get; protected set; }
    public DateTime startTime { get; private set; }

    /// <summary>What the last play has really given.</summary>
    public RewardModel[] rewards { get; private set; } = [];

    /// <summary>The score as the leaderboards know it, without a fraction.</summary>
    public int playerScore => m_standings.playerScore;
    public int playerBestScore => m_standings.playerBestScore;
    public int playerWeeklyRank => m_standings.playerWeeklyRank;
    public bool playerScoreReady => m_standings.playerScoreReady;
    public GameScore[] topScores => m_standings.topWeeklyScores;
    public bool topWeeklyScoresReady => m_standings.topWeeklyScoresReady;
    public GameScore[] topAlltimeScores => m_standings.allTimeScores;
    public GameScore[] topThreeAllTimes => m_standings.topThreeAllTimesScores;
    public bool allTimeTopScoresReady => m_standings.allTimeTopScoresReady;

    private int wholeScore => (int)MathF.Floor(score);

    // ---- The game's part

    /// <summary>Its name in reports: "NAME_activity_start", "NAME_activity_end".</summary>
    protected abstract string reportName { get; }

    /// <summary>Prepares the first play; <see cref="DispatchLoadingComplete"/> says that it can begin.</summary>
    protected abstract void Init(XDocument config);

    /// <summary>Begins another play, from score 0.</summary>
    protected abstract void Reset();

    /// <summary>
    /// How much of a play against the clock is over, from 0 to 1. Who leaves early is paid for fewer points: otherwise a row of
    /// short plays would bring more than a whole one.
    /// </summary>
    protected virtual float playedShare => 1;

    /// <summary>Gives back what was borrowed. All below the game still stands.</summary>
    protected virtual void Cleanup() { }

    /// <summary>The game has ended, but what it pays is still on its way.</summary>
    protected virtual void WaitingForData() { }

    /// <summary>Once a frame, after all frame steps.</summary>
    protected virtual void OnLateUpdate() { }

    protected virtual void ReportAnalyticsActivityStarted() => Report($"{reportName}_activity_start", new() { ["activity_id"] = definition.id });

    protected virtual void ReportAnalyticsActivityComplete(bool aborted) => Report($"{reportName}_activity_end", DescribeEnd(aborted));

    // ---- What a game calls

    /// <summary>From now on it can be played.</summary>
    protected void DispatchLoadingComplete()
    {
        loaded = true;
        OnLoadingComplete?.Invoke();
        ReportAnalyticsActivityStarted();
        IncrementTrackedPlayCount();
        startTime = App.Clock.Now;
    }

    /// <summary>After the end of a play its score stands.</summary>
    public void SetScore(float value)
    {
        if (!m_completed)
            score = value;
    }

    public void AddScore(float value) => SetScore(score + value);

    /// <summary>Ends the play. Only the first call counts, until the next play begins.</summary>
    /// <param name="aborted">Straight back to the world, without result and rewards.</param>
    public void DispatchActivityComplete(bool aborted)
    {
        if (m_completed)
            return;
        m_completed = ended = true;
        if (aborted)
            OnActivityAborted?.Invoke();
        else if (definition.rewardsReady)
        {
            ApplyRewards();
            m_standings.Begin(wholeScore);
            Finish();
        }
        else
        {
            m_waitingRewardData = true;
            m_waitingSince = App.Clock.RealTime;
            WaitingForData();
        }
        Report("activity_ended", DescribeEnd(aborted));
        ReportAnalyticsActivityComplete(aborted);
    }

    /// <summary>For a game that sells something, after it has taken the coins.</summary>
    public void DispatchInAppPurchaseMade() => OnInAppPurchaseMade?.Invoke(id);

    /// <summary>For a game with a replay button of its own.</summary>
    public void Restart()
    {
        Enabled = true;
        foreach (var thing in m_resting)
            thing.Active = true;
        m_resting.Clear();
        ReportAnalyticsActivityStarted();
        IncrementTrackedPlayCount();
        ResetScore();
        // Otherwise the last play's points would count down first.
        foreach (var number in Object.GetAll<CountingNumber>(withInactive: true))
            number.Set(0);
        Reset();
    }

    public void ResetScore()
    {
        m_completed = false;
        m_waitingRewardData = false;
        m_standings = new ActivityStandings(definition.id, m_standings);
        score = 0;
    }

    // ---- Life

    internal void Initialize(XDocument config, ActivityDefinition definition, bool isMultiplayer)
    {
        current = this;
        this.definition = definition;
        aborted = false;
        m_isMultiPlayer = isMultiplayer;
        m_menuManager = ActivitiesMenuManager.StartWith(this);
        Init(config);
        ResetScore();
    }

    protected override void OnLateStep()
    {
        OnLateUpdate();
        if (!m_waitingRewardData || !definition.rewardsReady && App.Clock.RealTime - m_waitingSince < REWARD_PATIENCE)
            return;
        m_waitingRewardData = false;
        ApplyRewards();
        m_standings.SubmitScore(wholeScore);
        Finish();
    }

    protected override void OnDestroyed()
    {
        Cleanup();
        if (current == this)
            current = null;
    }

    /// <summary>Tells the result, over a game that rests.</summary>
    private void Finish()
    {
        foreach (var thing in Object.Children)
            if (thing.Active)
                m_resting.Add(thing);
        foreach (var thing in m_resting)
            thing.Active = false;
        Enabled = false;
        SoundEffectManager.Instance?.StopLoops();
        Object.Get<ActivityWorld>()?.ResetTime();
        OnActivityComplete?.Invoke();
    }

    private void ApplyRewards()
    {
        rewards = [];
        // Squared, for whoever leaves saves the rest of the time, too.
        var paidScore = (int)MathF.Floor(score * playedShare * playedShare);
        var tier = ActivityRewardTier.Find(definition.rewards, paidScore);
        if (tier == null)
            return;
        if (ActivityRewardTier.Find(definition.upgradeRewards, paidScore) is { } upgrade && upgrade.score >= tier.score)
            tier = upgrade;
        if (FindRecord() == null)
            App.Log.Warning("[ActivityBase] Player is null, cannot give rewards.");
        else
            rewards = Player.instance!.GiveRewards([.. tier.rewards.Where(static reward => reward.ready)]) ?? [];
    }

    private void IncrementTrackedPlayCount()
    {
        if (FindRecord() is { } record)
            record.SetTrackedMostPlayedStatistics(definition.id, record.GetTrackedMostPlayedStatistics().GetValueOrDefault(definition.id) + 1);
    }

    /// <summary>The player's record; its absence is logged.</summary>
    internal static AvatarModel? FindRecord()
    {
        if (Player.instance?.avatar?.data is { } record)
            return record;
        App.Log.Warning("[ActivityBase] Player is null");
        return null;
    }

    // ---- For all that belongs to a game

    /// <param name="id">As in the list of sounds; none without.</param>
    /// <param name="pitch">1 is as it was made, 2 an octave higher.</param>
    public static void PlaySound(string id, float pitch = 1)
    {
        if (id.Length > 0)
            SoundEffectManager.Instance?.Play(id, pitch: pitch);
    }

    /// <summary>Fades to a tune of the list of music.</summary>
    public static void PlayMusic(string id) => MusicManager.instance?.CrossFade(id, MUSIC_FADE);

    protected Dictionary<string, object> DescribeEnd(bool aborted) => new()
    {
        ["activity_id"] = definition.id, ["activityAborted"] = aborted.ToString(), ["activityScore"] = score.ToString(CultureInfo.InvariantCulture),
        ["activityGameDuration"] = (App.Clock.Now - startTime).TotalSeconds.ToString(CultureInfo.InvariantCulture),
    };

    protected static void Report(string name, Dictionary<string, object> data) => AnalyticsManager.Instance?.ReportEvent(name, data);
}

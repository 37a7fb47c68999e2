namespace Nuvra.Client.Activities;

/// <summary>
/// What the leaderboards say about one play: it sends the score and fetches the lists around it. Each play has its own, so
/// that late answers to an earlier one never show up in the next.
/// </summary>
/// <param name="activityId">Also the leaderboard's name.</param>
/// <param name="earlier">Those of the play before.</param>
internal sealed class ActivityStandings(string activityId, ActivityStandings? earlier)
{
    private const int MAX_ATTEMPTS = 3;
    private const float RETRY_DELAY = 1;

    private LeaderboardStatus? m_currentWeeklyLeaderboardStatus = earlier?.m_currentWeeklyLeaderboardStatus;
    private LeaderboardStatus? m_currentAllTimeLeaderboardStatus = earlier?.m_currentAllTimeLeaderboardStatus;
    private bool m_allTimeTopScoresReady;
    private bool m_allTimeTopThreeScoresReady;

    private delegate void Reader(Action<bool, GameScore[]?> callback);

    public int playerScore { get; private set; }
    public int playerBestScore { get; private set; }

    /// <summary>0 if it is not known.</summary>
    public int playerWeeklyRank { get; private set; }

    public GameScore[] topWeeklyScores { get; private set; } = [];
    public GameScore[] allTimeScores { get; private set; } = [];
    public GameScore[] topThreeAllTimesScores { get; private set; } = [];
    public bool playerScoreReady { get; private set; }
    public bool topWeeklyScoresReady { get; private set; }
    public bool allTimeTopScoresReady => m_allTimeTopScoresReady && m_allTimeTopThreeScoresReady;

    /// <summary>Asks where the player stood so far, and then sends the score.</summary>
    public void Begin(int score) => GetStatus(LeaderboardAPI.Timespan.Weekly, weekly =>
    {
        m_currentWeeklyLeaderboardStatus = weekly ?? m_currentWeeklyLeaderboardStatus;
        GetStatus(LeaderboardAPI.Timespan.AllTime, allTime =>
        {
            m_currentAllTimeLeaderboardStatus = allTime ?? m_currentAllTimeLeaderboardStatus;
            SubmitScore(score);
        });
    });

    public void SubmitScore(int score)
    {
        if (ActivityBase.FindRecord() is not { guid: { } guid })
            return;
        playerScore = score;
        LeaderboardAPI.SubmitScore(guid, activityId, score, success =>
        {
            if (success)
                Read("player score", Weekly(1, isAroundMe: true), OnPlayerRow, needsRow: true);
            else
            {
                App.Log.Warning($"[{activityId}] Could not submit user score");
                playerScoreReady = true;
            }
            Read("top weekly scores", Weekly(ActivityBase.MAX_TOP_SCORES, isAroundMe: false), rows => (topWeeklyScores, topWeeklyScoresReady) = (rows, true));
            Read("alltime scores", callback => LeaderboardAPI.GetAroundMe(activityId, LeaderboardAPI.Timespan.AllTime, ActivityBase.PLAYERS_AROUND_ME, callback),
                rows => (allTimeScores, m_allTimeTopScoresReady) = (rows, true));
            Read("alltime top 3 scores", callback => LeaderboardAPI.GetLeaderboard(activityId, LeaderboardAPI.Timespan.AllTime, 3, callback), OnTopThree);
        });
    }

    private void GetStatus(LeaderboardAPI.Timespan timespan, Action<LeaderboardStatus?> next)
    {
        if (ActivityBase.FindRecord() is { guid: { } guid })
            LeaderboardAPI.GetMyStatus(guid, [LeaderboardAPI.MakeQualifiedLeaderboardName(activityId, timespan)], (success, found) => next(success ? found?.FirstOrDefault() : null));
    }

    private Reader Weekly(int rows, bool isAroundMe) => callback =>
    {
        if (isAroundMe)
            LeaderboardAPI.GetAroundMe(activityId, LeaderboardAPI.Timespan.Weekly, rows, callback);
        else
            LeaderboardAPI.GetLeaderboard(activityId, LeaderboardAPI.Timespan.Weekly, rows, callback);
    };

    /// <summary>Some tries with a pause between them; after the last one the list stays empty, so that no screen waits for ever.</summary>
    private void Read(string what, Reader read, Action<GameScore[]> take, bool needsRow = false, int attempt = 1) => read((success, rows) =>
    {
        if (success && rows != null && (rows.Length > 0 || !needsRow))
        {
            take(rows);
            return;
        }
        App.Log.Warning($"[{activityId}] Could not fetch {what}");
        // Without a connection the answer comes inside the call: the next try must wait.
        if (attempt < MAX_ATTEMPTS && ActivityManager.instance.Exists())
            ActivityManager.instance.Run(ReadLater(() => Read(what, read, take, needsRow, attempt + 1)));
        else
            take([]);
    });

    private static IEnumerator<Wait> ReadLater(Action read)
    {
        yield return Wait.Seconds(RETRY_DELAY);
        read();
    }

    private void OnPlayerRow(GameScore[] rows)
    {
        if (rows.FirstOrDefault() is { } row)
            (playerWeeklyRank, playerBestScore) = (row.rank, row.score);
        playerScoreReady = true;
        GiveMedal("weekly", playerWeeklyRank, m_currentWeeklyLeaderboardStatus);
    }

    private void OnTopThree(GameScore[] rows)
    {
        (topThreeAllTimesScores, m_allTimeTopThreeScoresReady) = (rows, true);
        if (ActivityBase.FindRecord() is { } record && Array.Find(rows, row => row.owner == record.guid) is { } own)
            GiveMedal("alltime", own.rank, m_currentAllTimeLeaderboardStatus);
    }

    /// <summary>Only for a place that the player did not have yet.</summary>
    private static void GiveMedal(string board, int rank, LeaderboardStatus? before)
    {
        var medal = rank switch { 1 => "gold", 2 => "silver", 3 => "bronze", _ => null };
        if (medal == null || before != null && rank >= before.rank || ActivityBase.FindRecord() is not { } record)
            return;
        var id = $"statistics::{board}_{medal}";
        record.SetTrackedEvent(id, record.GetTrackedEvent(id) + 1);
        Player.instance?.Save();
    }
}

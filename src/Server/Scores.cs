namespace Nuvra.Server;

/// <summary>A place on a board, from 1.</summary>
internal sealed record ScoreRow(string Avatar, int Rank, int Score, long Time);

/// <summary>Each player's best score in each game, of all times and of the week. Who was first with a score is ahead.</summary>
internal sealed class Scores(Database database, TimeProvider clock)
{
    public const int AllTime = 0;

    /// <summary>Number of the week, which begins on Monday; 1970 began on a Thursday.</summary>
    public int Week => (int)((clock.GetUtcNow() - DateTimeOffset.UnixEpoch).Days + 3) / 7 + 1;

    /// <summary>Keeps the score where it is the player's best.</summary>
    public void Add(string game, string avatar, int score) => database.RunInTransaction(() =>
    {
        foreach (var week in new[] { AllTime, Week })
            database.Change(
                "INSERT INTO scores (game, week, avatar, score, time) VALUES (?1, ?2, ?3, ?4, ?5) ON CONFLICT DO UPDATE SET score = ?4, time = ?5 WHERE ?4 > score",
                game, week, avatar, score, clock.GetUtcNow().ToUnixTimeMilliseconds());
    });

    /// <param name="game">Its id.</param>
    /// <param name="week">Or <see cref="AllTime"/>.</param>
    /// <param name="rows">At most so many.</param>
    /// <param name="around">The avatar in their middle; none for the best.</param>
    public List<ScoreRow> Read(string game, int week, int rows, string? around)
    {
        var first = around == null ? 0 : Math.Max(0, FindPlace(game, week, around).Rank - 1 - rows / 2);
        var rank = first;
        return database.Read("SELECT avatar, score, time FROM scores WHERE game = ?1 AND week = ?2 ORDER BY score DESC, time, avatar LIMIT ?3 OFFSET ?4",
            row => new ScoreRow(row.GetString(0), ++rank, row.GetInt32(1), row.GetInt64(2)), game, week, rows, first);
    }

    /// <summary>The place on a board and the score there; 0 and 0 for somebody who is not on it.</summary>
    public (int Rank, int Score) FindPlace(string game, int week, string avatar) => database.ReadOne("""
        SELECT (SELECT COUNT(*) FROM scores WHERE game = ?1 AND week = ?2 AND (score > mine.score OR score = mine.score AND (time, avatar) < (mine.time, mine.avatar))) + 1, score
        FROM scores AS mine WHERE game = ?1 AND week = ?2 AND avatar = ?3
        """, static row => (row.GetInt32(0), row.GetInt32(1)), game, week, avatar);
}

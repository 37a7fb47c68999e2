namespace Nuvra.Server;

/// <summary>Who used bad words says nothing to others for a while.</summary>
internal sealed class Mutes(Database database, TimeProvider clock)
{
    private const int StrikesBefore = 3;
    private const int KeptViolations = 100;
    private const int KeptLetters = 200;
    private const long Length = 30 * 60 * 1000;
    private const long Day = 24 * 60 * 60 * 1000;

    /// <summary>Clients let a player speak again some ten seconds before the end, by clocks of their own.</summary>
    private const long Spared = 15 * 1000;

    private long Now => clock.GetUtcNow().ToUnixTimeMilliseconds();

    /// <summary>
    /// When the avatar may speak again, in milliseconds since 1970; 0 if it was never muted, or by a clock that was ahead:
    /// nobody is muted for days.
    /// </summary>
    public long FindEnd(string avatar) => database.ReadOne("SELECT ends FROM silences WHERE avatar = ?1 AND ends <= ?2", static row => row.GetInt64(0), avatar, Now + 2 * Length);

    public bool IsMuted(string avatar) => FindEnd(avatar) - Spared > Now;

    /// <summary>Notes a bad word. The third since the last mute, and within a day, begins a new one; gives its end.</summary>
    public long Strike(string avatar, string kind, string message, string word, string source)
    {
        var now = Now;
        database.RunInTransaction(() =>
        {
            database.Change(
                "INSERT INTO violations (avatar, kind, message, word, source, time) VALUES (?1, ?2, ?3, ?4, ?5, ?6)",
                avatar, kind, Shorten(message), Shorten(word), source, now);
            database.Change(
                "DELETE FROM violations WHERE avatar = ?1 AND rowid NOT IN (SELECT rowid FROM violations WHERE avatar = ?1 ORDER BY time DESC, rowid DESC LIMIT ?2)", avatar, KeptViolations);
            if (database.Count("SELECT COUNT(*) FROM violations WHERE avatar = ?1 AND time > ?2 AND time <= ?3", avatar, Math.Max(FindEnd(avatar), now - Day), now) >= StrikesBefore)
                database.Change("INSERT OR REPLACE INTO silences (avatar, ends) VALUES (?1, ?2)", avatar, now + Length);
        });
        return FindEnd(avatar);
    }

    private static string Shorten(string text) => text.Length <= KeptLetters ? text : text[..KeptLetters];
}

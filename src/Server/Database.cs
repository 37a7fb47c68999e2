using Microsoft.Data.Sqlite;
using SQLitePCL;

namespace Nuvra.Server;

/// <summary>
/// The world's memory. Every change is in the system's hands before the client hears of it, so a killed server loses
/// nothing. The disk itself may take long: it is waited for beside the world, not in its turns.
/// </summary>
internal sealed class Database : IDisposable
{
    private const string Schema = """
        CREATE TABLE IF NOT EXISTS identity (key BLOB);
        CREATE TABLE IF NOT EXISTS accounts (name TEXT PRIMARY KEY, hash BLOB, salt BLOB, rounds INTEGER, avatar TEXT UNIQUE, email TEXT, validated INTEGER DEFAULT 0, bannedUntil INTEGER DEFAULT 0, device TEXT);
        CREATE INDEX IF NOT EXISTS bans ON accounts (bannedUntil);
        CREATE TABLE IF NOT EXISTS newPasswords (name TEXT PRIMARY KEY, hash BLOB, salt BLOB, rounds INTEGER, ends INTEGER);
        CREATE TABLE IF NOT EXISTS formerLogins (name TEXT PRIMARY KEY, hash BLOB, salt BLOB, rounds INTEGER, account TEXT UNIQUE);
        CREATE TABLE IF NOT EXISTS post (avatar TEXT, email TEXT, world TEXT, time INTEGER, nextTry INTEGER);
        CREATE TABLE IF NOT EXISTS avatars (guid TEXT PRIMARY KEY, name TEXT COLLATE NOCASE, record TEXT);
        CREATE INDEX IF NOT EXISTS avatarNames ON avatars (name);
        CREATE TABLE IF NOT EXISTS visuals (guid TEXT PRIMARY KEY, look TEXT);
        CREATE TABLE IF NOT EXISTS registrations (device TEXT, time INTEGER);
        CREATE INDEX IF NOT EXISTS registrationTimes ON registrations (time);
        CREATE TABLE IF NOT EXISTS knownDevices (name TEXT, device TEXT, PRIMARY KEY (name, device));
        CREATE TABLE IF NOT EXISTS deviceBans (device TEXT PRIMARY KEY);
        CREATE TABLE IF NOT EXISTS mail (guid TEXT PRIMARY KEY, sender TEXT, recipient TEXT, body TEXT, read INTEGER DEFAULT 0, time INTEGER);
        CREATE INDEX IF NOT EXISTS mailboxes ON mail (recipient, time);
        CREATE INDEX IF NOT EXISTS letters ON mail (sender, time);
        CREATE TABLE IF NOT EXISTS photos (guid TEXT PRIMARY KEY, avatar TEXT, type INTEGER, script TEXT, time INTEGER);
        CREATE INDEX IF NOT EXISTS albums ON photos (avatar, type);
        CREATE TABLE IF NOT EXISTS likes (owner TEXT, category TEXT, guid TEXT, avatar TEXT, PRIMARY KEY (owner, category, guid, avatar));
        CREATE TABLE IF NOT EXISTS reports (avatar TEXT, target TEXT, reason INTEGER, time INTEGER);
        CREATE INDEX IF NOT EXISTS reporters ON reports (avatar, time);
        CREATE TABLE IF NOT EXISTS violations (avatar TEXT, kind TEXT, message TEXT, word TEXT, source TEXT, time INTEGER);
        CREATE INDEX IF NOT EXISTS strikes ON violations (avatar, time);
        CREATE TABLE IF NOT EXISTS silences (avatar TEXT PRIMARY KEY, ends INTEGER);
        CREATE TABLE IF NOT EXISTS scores (game TEXT, week INTEGER, avatar TEXT, score INTEGER, time INTEGER, PRIMARY KEY (game, week, avatar));
        CREATE INDEX IF NOT EXISTS boards ON scores (game, week, score);
        CREATE TABLE IF NOT EXISTS eventScores (event TEXT, avatar TEXT, mission TEXT, score INTEGER, reports INTEGER, PRIMARY KEY (event, avatar, mission));
        CREATE TABLE IF NOT EXISTS dailyBonus (avatar TEXT PRIMARY KEY, claims INTEGER, claimedOn INTEGER);
        CREATE TABLE IF NOT EXISTS customItems (guid TEXT PRIMARY KEY, owner TEXT, record TEXT);
        """;

    /// <summary>SQLite's own codes for a file that is no database, or no longer one.</summary>
    private const int Corrupt = 11;
    private const int NoDatabase = 26;

    /// <summary>The write-ahead log is emptied above this many bytes.</summary>
    private const long LongestWal = 64 << 20;

    private const string BackupEnding = ".copy";

    private readonly string m_file;
    private readonly string m_connectionText;
    private readonly SqliteConnection m_connection;
    private readonly Dictionary<string, SqliteCommand> m_commands = [];
    private bool m_isInTransaction;

    private Database(string file)
    {
        m_file = file;
        m_connectionText = new SqliteConnectionStringBuilder { DataSource = file, Pooling = false }.ToString();
        m_connection = new SqliteConnection(m_connectionText);
        try
        {
            m_connection.Open();
            if (ReadOne("PRAGMA quick_check(1)", static row => row.GetString(0)) is var fault and not "ok")
                throw new SqliteException(fault, Corrupt);
            Change("PRAGMA journal_mode=WAL");
            Change("PRAGMA synchronous=NORMAL");
            Change("PRAGMA wal_autocheckpoint=0");
            RunInTransaction(() =>
            {
                using var schema = m_connection.CreateCommand();
                schema.CommandText = Schema;
                schema.ExecuteNonQuery();
                // Worlds that are older than these columns.
                foreach (var (table, column) in new[] { ("reports", "name"), ("registrations", "address") })
                    if (Count("SELECT COUNT(*) FROM pragma_table_info(?1) WHERE name = ?2", table, column) == 0)
                        Change($"ALTER TABLE {table} ADD COLUMN {column} TEXT");
            });
        }
        catch
        {
            Dispose();
            throw;
        }
    }

    /// <summary>
    /// Opens a world's database. A damaged one is set aside for whoever can mend it, and the world goes on as it was when
    /// it was last copied; if nobody lived in it then, a new one begins.
    /// </summary>
    public static Database Open(string file, ServerSettings settings)
    {
        var backup = file + BackupEnding;
        for (var tries = 0; ; tries++)
            try
            {
                var database = new Database(file);
                if (database.HasPlayers(backup))
                    database.BackUp(settings);
                return database;
            }
            catch (SqliteException fault) when (fault.SqliteErrorCode is Corrupt or NoDatabase && tries < 2)
            {
                var aside = $"{file}.damaged-{settings.Clock.GetUtcNow().AddSeconds(tries):yyyyMMdd-HHmmss}";
                foreach (var ending in new[] { "", "-wal", "-shm" })
                    if (File.Exists(file + ending))
                        File.Move(file + ending, aside + ending, overwrite: true);
                var hasBackup = File.Exists(backup);
                if (hasBackup)
                    File.Move(backup, file);
                settings.Log($"WARNING [Database] The world's database is damaged ({fault.Message}). It is kept as {aside}, and {(hasBackup ? "the world goes on as it was when it was last copied" : "a new world begins")}.");
            }
    }

    /// <summary>A world in which somebody lived does not begin anew.</summary>
    private bool HasPlayers(string backup)
    {
        if (Count("SELECT COUNT(*) FROM accounts") > 0)
            return true;
        if (!File.Exists(backup))
            return false;
        Dispose();
        throw new SqliteException("it has lost all players", Corrupt);
    }

    /// <summary>Keeps the world as it is, if there is room; may run on any thread. Whatever fails here, the world itself is sound.</summary>
    public void BackUp(ServerSettings settings)
    {
        var backup = m_file + BackupEnding;
        var unfinished = $"{backup}.new";
        try
        {
            File.Delete(unfinished);
            using (var connection = new SqliteConnection(m_connectionText))
            {
                connection.Open();
                using var command = connection.CreateCommand();
                // Should somebody have deleted the file while the world runs, the last backup is all that is left.
                command.CommandText = "SELECT 1 FROM accounts";
                if (command.ExecuteScalar() == null)
                    return;
                command.CommandText = "VACUUM INTO ?1";
                command.Parameters.AddWithValue("?1", unfinished);
                command.ExecuteNonQuery();
            }
            File.Move(unfinished, backup, overwrite: true);
        }
        catch (Exception fault) when (fault is IOException or UnauthorizedAccessException or SqliteException)
        {
            settings.Log($"WARNING [Database] There is no new copy of the world: {fault.Message}");
            try
            {
                File.Delete(unfinished);
            }
            catch (Exception held) when (held is IOException or UnauthorizedAccessException)
            {
                // Another program looks at it; the next start takes it away.
            }
        }
    }

    /// <summary>Runs a statement with values for ?1, ?2 and so on; gives the number of changed rows.</summary>
    public int Change(string sql, params ReadOnlySpan<object?> values) => Prepare(sql, values).ExecuteNonQuery();

    /// <summary>All rows of an answer.</summary>
    public List<T> Read<T>(string sql, Func<SqliteDataReader, T> row, params ReadOnlySpan<object?> values)
    {
        using var reader = Prepare(sql, values).ExecuteReader();
        var rows = new List<T>();
        while (reader.Read())
            rows.Add(row(reader));
        return rows;
    }

    /// <summary>The first row, or the type's default.</summary>
    public T? ReadOne<T>(string sql, Func<SqliteDataReader, T> row, params ReadOnlySpan<object?> values)
    {
        using var reader = Prepare(sql, values).ExecuteReader();
        return reader.Read() ? row(reader) : default;
    }

    public long Count(string sql, params ReadOnlySpan<object?> values) => ReadOne(sql, static row => row.GetInt64(0), values);

    /// <summary>All of the changes last, or none. May be part of another transaction.</summary>
    public void RunInTransaction(Action changes)
    {
        if (m_isInTransaction)
        {
            changes();
            return;
        }
        Change("BEGIN");
        m_isInTransaction = true;
        try
        {
            changes();
            Change("COMMIT");
        }
        catch
        {
            // A full disk has undone them already. There the cause would be lost behind a second fault.
            if (raw.sqlite3_get_autocommit(m_connection.Handle) == 0)
                Change("ROLLBACK");
            throw;
        }
        finally
        {
            m_isInTransaction = false;
        }
    }

    /// <summary>Brings the latest changes onto the disk, for the day the power fails; may run on any thread.</summary>
    public void Checkpoint()
    {
        using var connection = new SqliteConnection(m_connectionText);
        connection.Open();
        using var command = connection.CreateCommand();
        command.CommandText = "PRAGMA wal_checkpoint(PASSIVE)";
        command.ExecuteNonQuery();
    }

    /// <summary>Empties the write-ahead log when steady changes let it grow. Quick after <see cref="Checkpoint"/>, which leaves little to do.</summary>
    public void TruncateWal()
    {
        if (new FileInfo($"{m_file}-wal") is { Exists: true, Length: > LongestWal })
            Change("PRAGMA wal_checkpoint(TRUNCATE)");
    }

    public void Dispose()
    {
        foreach (var command in m_commands.Values)
            command.Dispose();
        m_connection.Dispose();
    }

    private SqliteCommand Prepare(string sql, ReadOnlySpan<object?> values)
    {
        if (!m_commands.TryGetValue(sql, out var command))
        {
            m_commands[sql] = command = m_connection.CreateCommand();
            command.CommandText = sql;
        }
        command.Parameters.Clear();
        for (var i = 0; i < values.Length; i++)
            command.Parameters.AddWithValue($"?{i + 1}", values[i] ?? DBNull.Value);
        return command;
    }
}

using Microsoft.Data.Sqlite;

namespace Nuvra.Server;

/// <summary>
/// The world's memory. Every change is in the system's hands before the client hears of it, so a killed server loses
/// nothing. The disk itself may take long: it is waited for beside the world, not in its turns.
/// </summary>
internal sealed class Database : IDisposable
{
    private const string Schema = """
        CREATE TABLE IF NOT EXISTS accounts (name TEXT PRIMARY KEY, hash BLOB, salt BLOB, rounds INTEGER, avatar TEXT UNIQUE, email TEXT, validated INTEGER DEFAULT 0, bannedUntil INTEGER DEFAULT 0, device TEXT);
        CREATE TABLE IF NOT EXISTS newPasswords (name TEXT PRIMARY KEY, hash BLOB, salt BLOB, rounds INTEGER, ends INTEGER);
        CREATE TABLE IF NOT EXISTS avatars (guid TEXT PRIMARY KEY, name TEXT COLLATE NOCASE, record TEXT);
        CREATE INDEX IF NOT EXISTS avatarNames ON avatars (name);
        CREATE TABLE IF NOT EXISTS deviceBans (device TEXT PRIMARY KEY);
        CREATE TABLE IF NOT EXISTS mail (guid TEXT PRIMARY KEY, sender TEXT, recipient TEXT, body TEXT, read INTEGER DEFAULT 0, time INTEGER);
        CREATE INDEX IF NOT EXISTS mailboxes ON mail (recipient, time);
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
        CREATE TABLE IF NOT EXISTS dailyBonus (avatar TEXT PRIMARY KEY, claims INTEGER, claimedOn INTEGER);
        CREATE TABLE IF NOT EXISTS customItems (guid TEXT PRIMARY KEY, owner TEXT, record TEXT);
        """;

    private readonly string m_connectionText;
    private readonly SqliteConnection m_connection;
    private readonly Dictionary<string, SqliteCommand> m_commands = [];

    public Database(string file)
    {
        m_connectionText = new SqliteConnectionStringBuilder { DataSource = file, Pooling = false }.ToString();
        m_connection = new SqliteConnection(m_connectionText);
        m_connection.Open();
        Change("PRAGMA journal_mode=WAL");
        Change("PRAGMA synchronous=NORMAL");
        Change("PRAGMA wal_autocheckpoint=0");
        Together(() =>
        {
            using var schema = m_connection.CreateCommand();
            schema.CommandText = Schema;
            schema.ExecuteNonQuery();
        });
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

    /// <summary>Makes several changes as one: all of them last, or none.</summary>
    public void Together(Action changes)
    {
        Change("BEGIN");
        try
        {
            changes();
            Change("COMMIT");
        }
        catch
        {
            Change("ROLLBACK");
            throw;
        }
    }

    /// <summary>Brings the latest changes onto the disk, for the day the power fails; may run on any thread.</summary>
    public void Settle()
    {
        using var connection = new SqliteConnection(m_connectionText);
        connection.Open();
        using var command = connection.CreateCommand();
        command.CommandText = "PRAGMA wal_checkpoint(PASSIVE)";
        command.ExecuteNonQuery();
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

using System.Security.Cryptography;
using Microsoft.Data.Sqlite;

namespace Nuvra.Server;

/// <summary>Who may log in, and which avatar is theirs.</summary>
internal sealed record Account(string Name, string Avatar, string? Email, bool Validated, long BannedUntil)
{
    /// <summary>Shows the game server who comes from the gateway; empty before a login.</summary>
    public string Token { get; init; } = "";
}

/// <summary>A password as it is kept: slow to guess, and different for two accounts with the same one.</summary>
internal sealed record PasswordHash(byte[] Hash, byte[] Salt, int Rounds)
{
    private const int Length = 32;

    public static PasswordHash Make(string password, int rounds)
    {
        var salt = RandomNumberGenerator.GetBytes(16);
        return new PasswordHash(Work(password, salt, rounds), salt, rounds);
    }

    public bool Fits(string password) => CryptographicOperations.FixedTimeEquals(Hash, Work(password, Salt, Rounds));

    private static byte[] Work(string password, byte[] salt, int rounds) =>
        Rfc2898DeriveBytes.Pbkdf2(password, salt, rounds, HashAlgorithmName.SHA256, Length);
}

/// <summary>Accounts in the database, and the logins of this run.</summary>
internal sealed class Accounts(Database database, TimeProvider clock)
{
    public const float TokenHours = 12;

    private const int FreeAttempts = 5;
    private const int LongestPause = 300;

    private readonly Dictionary<string, (Account Account, DateTimeOffset Ends)> m_logins = [];
    private readonly Dictionary<string, (int Failures, DateTimeOffset Next)> m_failures = [];

    public Account? Find(string name) => database.ReadOne("SELECT name, avatar, email, validated, bannedUntil FROM accounts WHERE name = ?1", Read, name);

    public Account? FindByAvatar(string avatar) =>
        database.ReadOne("SELECT name, avatar, email, validated, bannedUntil FROM accounts WHERE avatar = ?1", Read, avatar);

    public PasswordHash? FindPassword(string name) => database.ReadOne(
        "SELECT hash, salt, rounds FROM accounts WHERE name = ?1", static row => new PasswordHash((byte[])row[0], (byte[])row[1], row.GetInt32(2)), name);

    public void Add(string name, PasswordHash password, string avatar, string? device) => database.Change(
        "INSERT INTO accounts (name, hash, salt, rounds, avatar, device) VALUES (?1, ?2, ?3, ?4, ?5, ?6)",
        name, password.Hash, password.Salt, password.Rounds, avatar, device);

    /// <summary>Gives an account another name and password; the avatar stays.</summary>
    public void Rename(string oldName, string newName, PasswordHash password) => database.Change(
        "UPDATE accounts SET name = ?2, hash = ?3, salt = ?4, rounds = ?5 WHERE name = ?1", oldName, newName, password.Hash, password.Salt, password.Rounds);

    // ---- Slowing down those who guess

    public bool MayTry(string name) => !m_failures.TryGetValue(name, out var entry) || clock.GetUtcNow() >= entry.Next;

    public void CountFailure(string name)
    {
        var failures = m_failures.GetValueOrDefault(name).Failures + 1;
        var pause = failures < FreeAttempts ? 0 : Math.Min(LongestPause, 1 << Math.Min(failures - FreeAttempts, 16));
        m_failures[name] = (failures, clock.GetUtcNow().AddSeconds(pause));
    }

    // ---- Logins

    /// <summary>Begins a login; earlier ones of the same account end.</summary>
    public Account LogIn(Account account)
    {
        m_failures.Remove(account.Name);
        foreach (var token in m_logins.Where(login => login.Value.Account.Name == account.Name || login.Value.Ends < clock.GetUtcNow()).Select(login => login.Key).ToList())
            m_logins.Remove(token);
        var login = account with { Token = Convert.ToHexStringLower(RandomNumberGenerator.GetBytes(24)) };
        m_logins[login.Token] = (login, clock.GetUtcNow().AddHours(TokenHours));
        return login;
    }

    public void LogOut(string token) => m_logins.Remove(token);

    public Account? FindLogin(string token) =>
        m_logins.TryGetValue(token, out var login) && clock.GetUtcNow() < login.Ends ? login.Account : null;

    private static Account Read(SqliteDataReader row) =>
        new(row.GetString(0), row.GetString(1), row.IsDBNull(2) ? null : row.GetString(2), row.GetBoolean(3), row.GetInt64(4));
}

using System.Security.Cryptography;
using Microsoft.Data.Sqlite;

namespace Nuvra.Server;

/// <summary>Who may log in, and which avatar is theirs.</summary>
/// <param name="Temporary">Made by the server for a new device; its player has not chosen a name yet.</param>
internal sealed record Account(string Name, string Avatar, string? Email, bool Validated, long BannedUntil, bool Temporary)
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

    public bool Verify(string password) => CryptographicOperations.FixedTimeEquals(Hash, Work(password, Salt, Rounds));

    private static byte[] Work(string password, byte[] salt, int rounds) =>
        Rfc2898DeriveBytes.Pbkdf2(password, salt, rounds, HashAlgorithmName.SHA256, Length);
}

internal enum CredentialKind
{
    Usual,
    Reset,
    Former,
}

/// <summary>A password that lets somebody in, and as which avatar: the name may be somebody else's by the time it is checked.</summary>
internal sealed record Credential(PasswordHash Password, string Avatar, CredentialKind Kind);

/// <summary>Accounts in the database, and the logins of this run.</summary>
internal sealed class Accounts(Database database, TimeProvider clock)
{
    public const int TokenHours = 12;

    private const int AvatarsADay = 20;
    private const long Day = 24 * 60 * 60 * 1000;
    private const int FreeAttempts = 5;
    private const int LongestPause = 300;
    private const string MailAttempts = "@";
    // Whoever takes a ban away may leave nothing at all in its field.
    private const string Columns = "name, avatar, email, validated, COALESCE(bannedUntil, 0), device IS NOT NULL";

    private readonly Dictionary<string, (Account Account, DateTimeOffset Ends)> m_logins = [];
    private readonly Dictionary<string, (int Attempts, DateTimeOffset Next)> m_attempts = [];

    public Account? Find(string name) => database.ReadOne($"SELECT {Columns} FROM accounts WHERE name = ?1", Read, name);

    public Account? FindByAvatar(string avatar) => database.ReadOne($"SELECT {Columns} FROM accounts WHERE avatar = ?1", Read, avatar);

    /// <param name="device">Where a temporary account was made; none for one with a chosen name.</param>
    public void Add(string name, PasswordHash password, string avatar, string? device) => database.RunInTransaction(() =>
    {
        CancelPasswordReset(name);
        database.Change(
            "INSERT INTO accounts (name, hash, salt, rounds, avatar, device) VALUES (?1, ?2, ?3, ?4, ?5, ?6)",
            name, password.Hash, password.Salt, password.Rounds, avatar, device);
    });

    /// <summary>Counts a new avatar for a device and for where it is; false if either had enough within a day.</summary>
    /// <param name="device">Of a guest; none for a player with a chosen name.</param>
    /// <param name="address">Where it is.</param>
    public bool MayRegister(string? device, ClientAddress address)
    {
        // Those of tomorrow are from a clock that was ahead, and would count until then.
        database.Change("DELETE FROM registrations WHERE time <= ?1 OR time > ?2", Now - Day, Now + Day);
        if (database.Count("SELECT COUNT(*) FROM registrations WHERE device = ?1", device) >= AvatarsADay || database.Count("SELECT COUNT(*) FROM registrations WHERE address = ?1", address.Text) >= ClientAddress.MostPlayers)
            return false;
        database.Change("INSERT INTO registrations (device, time, address) VALUES (?1, ?2, ?3)", device, Now, address.Text);
        return true;
    }

    /// <summary>Takes back what was counted for an avatar that was never made.</summary>
    public void ForgetRegistration(string? device, ClientAddress address) =>
        database.Change("DELETE FROM registrations WHERE rowid = (SELECT MAX(rowid) FROM registrations WHERE device IS ?1 AND address = ?2)", device, address.Text);

    /// <summary>
    /// Makes a temporary account one with a chosen name and password; the avatar stays. The former ones stay good until the
    /// new ones were used: the device may never have heard that they are.
    /// </summary>
    public void Upgrade(string oldName, string newName, PasswordHash password) => database.RunInTransaction(() =>
    {
        CancelPasswordReset(newName);
        if (HasFormerLogin(oldName))
            database.Change("UPDATE formerLogins SET account = ?2 WHERE account = ?1", oldName, newName);
        else
            database.Change("INSERT INTO formerLogins (name, hash, salt, rounds, account) SELECT name, hash, salt, rounds, ?2 FROM accounts WHERE name = ?1", oldName, newName);
        database.Change(
            "UPDATE accounts SET name = ?2, hash = ?3, salt = ?4, rounds = ?5, device = NULL WHERE name = ?1", oldName, newName, password.Hash, password.Salt, password.Rounds);
    });

    /// <summary>The chosen name and password were not used yet.</summary>
    public bool HasFormerLogin(string name) => database.Count("SELECT COUNT(*) FROM formerLogins WHERE account = ?1", name) > 0;

    public void ForgetFormerLogin(string name) => database.Change("DELETE FROM formerLogins WHERE account = ?1", name);

    /// <summary>Whether somebody else logs in with the name, or did so until now.</summary>
    /// <param name="name">The name.</param>
    /// <param name="own">The account that wants it.</param>
    public bool IsTaken(string name, string? own) =>
        name != own && Find(name) != null || database.Count("SELECT COUNT(*) FROM formerLogins WHERE name = ?1 AND account IS NOT ?2", name, own) > 0;

    public void SetMail(string name, string mail) => database.Change("UPDATE accounts SET email = ?2, validated = 1 WHERE name = ?1", name, mail);

    /// <param name="avatar">Whose account it is.</param>
    /// <param name="until">In milliseconds since 1970; 0 ends a ban.</param>
    public void Ban(string avatar, long until) => database.Change("UPDATE accounts SET bannedUntil = ?2 WHERE avatar = ?1", avatar, until);

    // ---- Passwords

    /// <summary>What lets somebody in under a name: the account's password first, then one that was sent to its owner, or a former one. None for an unknown name.</summary>
    public List<Credential> FindCredentials(string name) => database.Read("""
        SELECT hash, salt, rounds, avatar, 0 AS kind FROM accounts WHERE name = ?1
        UNION ALL SELECT sent.hash, sent.salt, sent.rounds, avatar, 1 FROM newPasswords sent JOIN accounts USING (name) WHERE name = ?1 AND ends > ?2
        UNION ALL SELECT former.hash, former.salt, former.rounds, avatar, 2 FROM formerLogins former JOIN accounts ON accounts.name = account WHERE former.name = ?1 ORDER BY kind
        """, static row => new Credential(new PasswordHash((byte[])row[0], (byte[])row[1], row.GetInt32(2)), row.GetString(3), (CredentialKind)row.GetInt32(4)), name, Now);

    /// <summary>Lets a new password in as well as the old one: somebody else may have asked for it.</summary>
    public void BeginPasswordReset(string name, PasswordHash password, TimeSpan lifetime) => database.Change(
        "INSERT OR REPLACE INTO newPasswords (name, hash, salt, rounds, ends) VALUES (?1, ?2, ?3, ?4, ?5)",
        name, password.Hash, password.Salt, password.Rounds, Now + (long)lifetime.TotalMilliseconds);

    public bool HasPasswordReset(string name) => database.Count("SELECT COUNT(*) FROM newPasswords WHERE name = ?1 AND ends > ?2", name, Now) > 0;

    public void FinishPasswordReset(string name, PasswordHash password) => database.RunInTransaction(() =>
    {
        database.Change("UPDATE accounts SET hash = ?2, salt = ?3, rounds = ?4 WHERE name = ?1", name, password.Hash, password.Salt, password.Rounds);
        CancelPasswordReset(name);
    });

    /// <summary>A letter may have gone to somebody who had the name before, and must not open the avatar of who has it now.</summary>
    private void CancelPasswordReset(string name) => database.Change("DELETE FROM newPasswords WHERE name = ?1", name);

    /// <summary>
    /// Counts an attempt to guess a password; false if it comes too soon after too many others. Those of a device from which
    /// somebody logged in before count by themselves: strangers who guess keep nobody out of the own avatar.
    /// </summary>
    /// <param name="name">Whose password it is.</param>
    /// <param name="device">Where it is tried.</param>
    /// <param name="isMail">It is the e-mail address that is guessed. Who tried many passwords may still ask for a new one.</param>
    public bool MayTry(string name, string device, bool isMail = false)
    {
        name = AttemptsOf(name, device) + (isMail ? MailAttempts : "");
        var (attempts, next) = m_attempts.GetValueOrDefault(name);
        // A longer pause than there is comes from a clock that was ahead.
        if ((next - clock.GetUtcNow()).TotalSeconds is > 0 and <= LongestPause)
            return false;
        // Counted before it is known to be wrong, or a hundred guesses at once would all be the first.
        attempts++;
        var pause = attempts < FreeAttempts ? 0 : Math.Min(LongestPause, 1 << Math.Min(attempts - FreeAttempts, 16));
        m_attempts[name] = (attempts, clock.GetUtcNow().AddSeconds(pause));
        return true;
    }

    /// <summary>Takes back an attempt whose password nobody looked at.</summary>
    public void ForgetAttempt(string name, string device)
    {
        name = AttemptsOf(name, device);
        if (m_attempts.TryGetValue(name, out var known))
            m_attempts[name] = (Math.Max(0, known.Attempts - 1), known.Next);
    }

    /// <summary>After a login that went well.</summary>
    public void ForgetAttempts(string name, string device)
    {
        var attempts = AttemptsOf(name, device);
        m_attempts.Remove(attempts);
        m_attempts.Remove(attempts + MailAttempts);
        database.Change("INSERT OR IGNORE INTO knownDevices (name, device) VALUES (?1, ?2)", name, device);
    }

    /// <summary>Somebody logged in there under the name before. Whoever does not say where that is may be anybody.</summary>
    public bool IsKnown(string name, string device) => device.Length > 0 && database.Count("SELECT COUNT(*) FROM knownDevices WHERE name = ?1 AND device = ?2", name, device) > 0;

    private string AttemptsOf(string name, string device) => IsKnown(name, device) ? $"{name} {device}" : name;

    // ---- Logins

    /// <summary>Begins a login; earlier ones of the same account end.</summary>
    public Account LogIn(Account account)
    {
        foreach (var (token, (other, ends)) in m_logins)
            if (other.Avatar == account.Avatar || ends < clock.GetUtcNow())
                m_logins.Remove(token);
        var login = account with { Token = Convert.ToHexStringLower(RandomNumberGenerator.GetBytes(24)) };
        m_logins[login.Token] = (login, clock.GetUtcNow().AddHours(TokenHours));
        return login;
    }

    public void LogOut(string token) => m_logins.Remove(token);

    public Account? FindLogin(string token) =>
        m_logins.TryGetValue(token, out var login) && clock.GetUtcNow() < login.Ends ? login.Account : null;

    private long Now => clock.GetUtcNow().ToUnixTimeMilliseconds();

    private static Account Read(SqliteDataReader row) =>
        new(row.GetString(0), row.GetString(1), row.IsDBNull(2) ? null : row.GetString(2), row.GetBoolean(3), row.GetInt64(4), row.GetBoolean(5));
}

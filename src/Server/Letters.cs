using System.Security.Cryptography;
using System.Text;
using System.Text.RegularExpressions;
using MailKit.Net.Smtp;
using Microsoft.Data.Sqlite;
using Nuvra.Server.Controllers;

namespace Nuvra.Server;

/// <summary>
/// Letters to those who look after players. They go to the mail server, and wait while it is away. Without one each becomes
/// a file, and whoever looks after the world hands it over. Only who is to get a letter is kept until then: a new password
/// is made when it leaves, so none lies around, and each is good for its whole hour.
/// </summary>
internal sealed partial class Letters
{
    /// <summary>How long a letter is tried, and how long the link in one is good.</summary>
    private const long Day = 24 * 60 * 60 * 1000;

    private const long BetweenTries = 5 * 60 * 1000;

    /// <summary>The answer to the first half may take its time.</summary>
    private const long DoubleClick = 10 * 1000;

    /// <summary>
    /// So many letters ask for a confirmation within a day: those of one player, and those to one mailbox where nobody gave it.
    /// A teacher who does may look after a whole class.
    /// </summary>
    private const int MostADay = 5;

    private const string Select = "SELECT post.rowid, avatar, name, COALESCE(post.email, accounts.email, ''), world, time FROM post JOIN accounts USING (avatar)";

    private static readonly TimeSpan s_resetLifetime = TimeSpan.FromHours(1);

    private readonly WorldServer m_server;
    private readonly ServerSettings m_settings;
    private readonly Database m_database;

    /// <summary>For letters without a mail server.</summary>
    private readonly string m_folder;

    private bool m_isSending;

    public Letters(WorldServer server)
    {
        m_server = server;
        m_settings = server.Settings;
        m_database = server.Database;
        m_folder = Path.Combine(m_settings.DataFolder, "letters");
        if (m_settings.Mail is { } mail)
            m_settings.RunAside(() =>
            {
                try
                {
                    mail.Greet();
                    m_settings.Log($"INFO [Letters] Letters go out by {mail}");
                }
                catch (Exception fault)
                {
                    m_settings.Log($"WARNING [Letters] The mail server {mail} takes no letters now: {Tell(fault)}");
                }
                return static () => { };
            });
    }

    /// <summary>A letter that waits. One with a link has the world's address; any other brings a new password.</summary>
    private sealed record Letter(long Number, string Avatar, string Name, string Email, string? World, long Time);

    /// <summary>Sends a new password to the confirmed address, unless the last one is still good or on its way; false if too many letters were asked for.</summary>
    /// <param name="to">Whose password it is.</param>
    /// <param name="player">Who asks for it, maybe a stranger.</param>
    public bool SendPassword(Account to, Connection player)
    {
        if (m_server.Accounts.HasPasswordReset(to.Name) || m_database.Count("SELECT COUNT(*) FROM post WHERE avatar = ?1 AND world IS NULL", to.Avatar) > 0)
            return true;
        if (!m_server.AskedLetters.Take(player.Address))
            return false;
        Add(to, null, null);
        return true;
    }

    /// <summary>Asks whoever reads a new address whether it may be the account's; false if too many were asked for today.</summary>
    /// <param name="account">Whose address it is to be.</param>
    /// <param name="email">The address.</param>
    /// <param name="player">Who asks for it.</param>
    public bool AskToConfirm(Account account, string email, Connection player)
    {
        var mailbox = MailboxOf(email);
        var letters = m_database.Read(
            "SELECT avatar, post.email, post.email IS accounts.email, time FROM post JOIN accounts USING (avatar) WHERE world IS NOT NULL AND time > ?1 ORDER BY post.rowid",
            static row => (Avatar: row.GetString(0), Email: row.GetString(1), IsConfirmed: row.GetBoolean(2), Time: row.GetInt64(3)), Now - Day);
        // After a double click there would be two, and the link in the first one no longer good.
        if (letters.FindLast(letter => letter.Avatar == account.Avatar) is var last && last.Email == email && last.Time > Now - DoubleClick)
            return true;
        if (letters.Count(letter => letter.Avatar == account.Avatar || !letter.IsConfirmed && MailboxOf(letter.Email) == mailbox) >= MostADay || !m_server.AskedLetters.Take(player.Address))
            return false;
        // Only the last one's link is good.
        m_database.Change("UPDATE post SET nextTry = NULL WHERE avatar = ?1 AND world IS NOT NULL", account.Avatar);
        Add(account, email, player.BaseUrl);
        return true;
    }

    /// <summary>Takes the address to which a letter went as confirmed; false if its link is no longer good, or never was.</summary>
    public bool Confirm(string code)
    {
        if (m_database.ReadOne($"{Select} WHERE avatar = ?1 AND world IS NOT NULL AND time > ?2 ORDER BY post.rowid DESC", Read, code.Split('-')[0], Now - Day) is not { } letter
            || !CryptographicOperations.FixedTimeEquals(Encoding.UTF8.GetBytes(CodeOf(letter)), Encoding.UTF8.GetBytes(code)))
            return false;
        m_server.Accounts.SetMail(letter.Name, letter.Email);
        return true;
    }

    /// <summary>Sends what waits, one letter after the other, beside the world.</summary>
    public void SendNext()
    {
        DeleteOld();
        if (m_isSending || TakeNext() is not { } letter)
            return;
        m_isSending = true;
        m_settings.RunAside(() =>
        {
            var next = Send(letter);
            return () =>
            {
                m_isSending = false;
                next();
                SendNext();
            };
        });
    }

    /// <summary>The next try is noted before this one: where nothing can be written, as on a full disk, the same letter would leave again and again.</summary>
    private Letter? TakeNext()
    {
        try
        {
            m_database.Change("DELETE FROM post WHERE time <= ?1", Now - Day);
            var letter = m_database.ReadOne($"{Select} WHERE nextTry <= ?1 ORDER BY nextTry", Read, Now);
            if (letter != null)
                m_database.Change("UPDATE post SET nextTry = ?2 WHERE rowid = ?1", letter.Number, Now + BetweenTries);
            return letter;
        }
        catch (SqliteException)
        {
            return null;
        }
    }

    /// <summary>By the next day nobody needs the files any more, but anybody at this computer could read children's passwords in them.</summary>
    private void DeleteOld()
    {
        if (!Directory.Exists(m_folder))
            return;
        var oldest = NameFile(m_settings.Clock.GetUtcNow().AddDays(-1), "");
        try
        {
            foreach (var file in Directory.GetFiles(m_folder, "????????-?????? *.txt"))
                if (string.CompareOrdinal(Path.GetFileName(file), oldest) < 0)
                    File.Delete(file);
        }
        catch (Exception fault) when (fault is IOException or UnauthorizedAccessException)
        {
            // Somebody reads it just now.
        }
    }

    /// <summary>Names of accounts hold nothing that means something in a path.</summary>
    private static string NameFile(DateTimeOffset time, string name) => $"{time:yyyyMMdd-HHmmss} {name}.txt";

    private long Now => m_server.NowMilliseconds;

    private void Add(Account to, string? email, string? world)
    {
        m_database.Change("INSERT INTO post (avatar, email, world, time, nextTry) VALUES (?1, ?2, ?3, ?4, ?4)", to.Avatar, email, world, Now);
        SendNext();
    }

    /// <summary>Runs beside the world; gives what follows in its turn.</summary>
    private Action Send(Letter letter)
    {
        try
        {
            if (letter.World != null)
            {
                var link = $"{letter.World}/pages/confirm?{CodeOf(letter)}";
                Deliver(letter, "Nuvra: is this your address? / זאת הכתובת שלכם?", $"""
                    Hello,

                    the avatar {letter.Name} in Nuvra was given this e-mail address. If its password gets lost, a new one comes here.
                    Do you look after {letter.Name}? Open this page within a day, and click the button there:
                    {link}

                    If you don't know {letter.Name}, just delete this letter, and nothing happens.

                    שלום,

                    לדמות {letter.Name} בנוברה רשמו את כתובת האימייל הזאת. אם הסיסמה שלה תלך לאיבוד, סיסמה חדשה תגיע לכאן.
                    הדמות של הילדים שלכם? פתחו את הדף הזה בתוך יום, ולחצו שם על הכפתור:
                    {link}

                    לא מכירים את הדמות? אפשר פשוט למחוק את המכתב, ולא יקרה כלום.
                    """);
                return () => End(letter);
            }
            var password = AccountController.MakePassword();
            var hash = PasswordHash.Make(password, m_settings.PasswordRounds);
            Deliver(letter, "Nuvra: a new password / סיסמה חדשה", $"""
                Hello {letter.Name},

                here is a new password for you: {password}
                Log in with it within an hour, and it is yours. If you remember your old one, just keep using it.

                שלום {letter.Name},

                הנה סיסמה חדשה: {password}
                היכנסו איתה בתוך שעה, והיא שלכם. נזכרתם בסיסמה הישנה? אפשר פשוט להמשיך איתה.
                """);
            return () =>
            {
                // The name may be somebody else's by now.
                if (m_server.Accounts.FindByAvatar(letter.Avatar) is { } owner)
                    m_server.Accounts.BeginPasswordReset(owner.Name, hash, s_resetLifetime);
                End(letter);
            };
        }
        catch (SmtpCommandException refusal) when (refusal is { ErrorCode: SmtpErrorCode.RecipientNotAccepted or SmtpErrorCode.MessageNotAccepted, StatusCode: >= (SmtpStatusCode)500 })
        {
            m_settings.Log($"WARNING [Letters] The letter for {letter.Name} is refused for good: {Tell(refusal)}");
            return () => End(letter);
        }
        catch (Exception fault)
        {
            m_settings.Log($"WARNING [Letters] The letter for {letter.Name} waits, as it cannot be sent now: {Tell(fault)}");
            // So do all others, unless it is this one that the mail server cannot take: many logins that fail look like an attack.
            return fault is SmtpCommandException or NotSupportedException or FormatException
                ? static () => { }
                : () => m_database.Change("UPDATE post SET nextTry = ?1 WHERE nextTry < ?1", Now + BetweenTries);
        }
    }

    private void Deliver(Letter letter, string subject, string text)
    {
        if (m_settings.Mail is { } mail)
        {
            mail.Send(letter.Email, subject, text);
            m_settings.Log($"INFO [Letters] A letter for {letter.Name} has left");
            return;
        }
        Directory.CreateDirectory(m_folder);
        var file = Path.Combine(m_folder, NameFile(m_settings.Clock.GetUtcNow(), letter.Name));
        File.WriteAllText(file, $"To: {letter.Email}\n\n{text}\n");
        m_settings.Log($"INFO [Letters] There is a letter for a player: {file}");
    }

    /// <summary>A link is still to be opened after its letter has left.</summary>
    private void End(Letter letter) => m_database.Change(letter.World == null ? "DELETE FROM post WHERE rowid = ?1" : "UPDATE post SET nextTry = NULL WHERE rowid = ?1", letter.Number);

    /// <summary>Mail servers say much; a log has a line for each thing.</summary>
    private static string Tell(Exception fault) => fault.Message.ReplaceLineEndings(" ");

    private string CodeOf(Letter letter) => $"{letter.Avatar}-{m_server.HostKey.MakeCode($"{letter.Avatar} {letter.Email} {letter.Time}")}";

    private static Letter Read(SqliteDataReader row) =>
        new(row.GetInt64(0), row.GetString(1), row.GetString(2), row.GetString(3), row.IsDBNull(4) ? null : row.GetString(4), row.GetInt64(5));

    /// <summary>Where letters arrive: for many mail servers "d.ana+1@home" is the same as "dana@home".</summary>
    private static string MailboxOf(string email) => Ornaments().Replace(email, "").ToLowerInvariant();

    [GeneratedRegex(@"\+.*(?=@)|\.(?=.*@)")]
    private static partial Regex Ornaments();
}

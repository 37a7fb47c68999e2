using System.Text;
using Newtonsoft.Json.Linq;
using Nuvra.Client.Account;
using Nuvra.Client.Foundation;

namespace Nuvra.Client.Tests;

/// <summary>Logins, and what this device remembers of them.</summary>
public sealed class AccountTests : IDisposable
{
    private readonly PackageSource m_source = new();

    public void Dispose() => m_source.Dispose();

    [Fact]
    public void The_five_newest_accounts_come_back_at_the_next_start()
    {
        var sessions = Start();
        foreach (var name in new[] { "one", "two", "three", "four", "five" })
            sessions.StartSession(name, $"pass of {name}");
        var sid = sessions.GetSessionByUsername("two")!.sid;
        sessions.StartSession("two");
        sessions.StartSession("six", "      ");
        sessions.StartSession();
        Assert.Null(sessions.currentSession);
        sessions = Start();
        Assert.Equal(
            ["six        True", "two  False", "five pass of five True", "four pass of four True", "three pass of three True"],
            sessions.allSessions.Select(static session => $"{session.username} {session.password} {session.rememberAvatar}"));
        Assert.Equal(sid, sessions.allSessions[1].sid);
    }

    /// <summary>Others can log in again, but only this device knows the password of a guest. Files of earlier versions don't say who is one.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void A_guest_stays_longer_than_accounts_with_a_password_of_their_own(bool isOldFile)
    {
        var sessions = Start();
        sessions.StartSession("panda12345", "known to nobody");
        sessions.SetGuest(true);
        if (isOldFile)
        {
            var text = Encoding.UTF8.GetString(AESUtility.Decrypt(m_source.Files.Read("session.fff")!));
            m_source.Files.Write("session.fff", AESUtility.Encrypt(Encoding.UTF8.GetBytes(text.Replace("<guest>true</guest>", "", StringComparison.Ordinal))));
        }
        sessions = Start();
        for (var i = 0; i < StoredSessionManager.MAX_STORED_SESSIONS; i++)
            sessions.StartSession($"{i}", "");
        Assert.Equal(["4", "3", "2", "1", "panda12345"], Start().allSessions.Select(static session => session.username));
    }

    /// <summary>Otherwise a new account would be forgotten at once, and with it the only copy of its password.</summary>
    [Fact]
    public void The_last_login_is_the_newest_also_when_the_clock_was_set_back()
    {
        var sessions = Start();
        for (var i = 0; i < StoredSessionManager.MAX_STORED_SESSIONS; i++)
        {
            sessions.StartSession($"{i}", "");
            sessions.currentSession!.lastAccess = new DateTime(2100, 1, 1 + i).ToFileTimeUtc();
        }
        sessions.StartSession("new", "password");
        Assert.Equal("new", Start().allSessions[0].username);
    }

    [Fact]
    public void A_file_that_cannot_be_read_is_no_account_and_gives_way_to_the_next()
    {
        m_source.Files.Write("session.fff", Encoding.UTF8.GetBytes("<sessions/>"));
        var sessions = Start();
        Assert.False(sessions.hasStoredSession);
        sessions.StartSession("new", "password");
        Assert.DoesNotContain("password", Encoding.UTF8.GetString(m_source.Files.Read("session.fff")!));
        Assert.True(Start().hasStoredSession);
        // It may hold the only copy of a password.
        Assert.Equal("<sessions/>", Encoding.UTF8.GetString(m_source.Files.Read("session.fff.aside1")!));
    }

    /// <summary>Otherwise the child would wake up as somebody else.</summary>
    [Theory]
    [InlineData(0)]
    [InlineData(100)]
    [InlineData(-1)]
    public void A_guest_outlasts_a_damaged_file(int bytesLeft)
    {
        Start().StartSession("panda7", "known to nobody");
        var file = Path.Combine(m_source.Files.Folder, "session.fff");
        if (bytesLeft < 0)
            File.Delete(file);
        else
            File.WriteAllBytes(file, File.ReadAllBytes(file)[..bytesLeft]);
        for (var start = 0; start < 2; start++)
        {
            var sessions = Start();
            Assert.Equal("known to nobody", Assert.Single(sessions.allSessions).password);
            sessions.StartSession("panda7", "known to nobody");
        }
    }

    /// <summary>The disk was full when the avatar was made. Otherwise the next start would begin with somebody else.</summary>
    [Fact]
    public void A_guest_is_kept_as_soon_as_there_is_room()
    {
        var inTheWay = Directory.CreateDirectory(Path.Combine(m_source.Files.Folder, "session.fff.new"));
        var sessions = Start();
        sessions.StartSession("panda7", "known to nobody");
        sessions.SetGuest(true);
        inTheWay.Delete();
        // Each try may stop the game for a moment.
        m_source.Wire.Stage.Step(1);
        Assert.Null(m_source.Files.Read("session.fff"));
        m_source.Wire.Stage.Step(60);
        Assert.Equal("known to nobody", Assert.Single(Start().allSessions).password);
    }

    /// <summary>Virus scanners and backups do that.</summary>
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void Accounts_outlast_a_program_that_holds_their_file_during_the_start(bool isLetGo)
    {
        Start().StartSession("old", "the only copy");
        m_source.Files.Delete("session.copy");
        var file = Path.Combine(m_source.Files.Folder, "session.fff");
        using (var holder = new FileStream(file, FileMode.Open, FileAccess.Read, FileShare.None))
        {
            var sessions = Start();
            Assert.False(sessions.hasStoredSession);
            if (isLetGo)
                holder.Dispose();
            sessions.StartSession("new", "");
        }
        for (var start = 0; start < 2; start++)
        {
            var sessions = Start();
            Assert.Equal(["new ", "old the only copy"], sessions.allSessions.Select(static session => $"{session.username} {session.password}"));
            sessions.StartSession("new", "");
            Assert.Empty(m_source.Files.FindAside("session.fff"));
        }
    }

    [Fact]
    public void Files_with_the_other_names_are_read_where_the_usual_ones_are_missing()
    {
        Start().StartSession("old", "password");
        File.Move(Path.Combine(m_source.Files.Folder, "session.fff"), Path.Combine(m_source.Files.Folder, "-session.fff"));
        var sessions = Start();
        Assert.True(sessions.hasStoredSession);
        sessions.StartSession("new", "password");
        Assert.Null(m_source.Files.Read("-session.fff"));
        Assert.Equal(2, Start().allSessions.Length);
    }

    [Fact]
    public void Each_answer_belongs_to_its_own_login()
    {
        var sessions = Start();
        var (gateway, client) = Connect();
        client.Authenticate("First", "1", true, true);
        client.Authenticate("SECOND", "2", true, false);
        Assert.Equal(["first", "second"], gateway.Sent.Select(static sent => (string?)JObject.Parse(sent)["data"]!["username"]));
        gateway.Receive("""{"reqId":0,"type":"eventResponse","data":{"id":"token 1","avatar":"a","lifetime":1000}}""");
        Assert.Equal(("first", "1", "token 1"), (sessions.currentSession!.username, sessions.currentSession.password, client.loginToken));
        gateway.Receive("""{"reqId":1,"type":"eventResponse","data":{"id":"token 2","avatar":"b","lifetime":1000}}""");
        Assert.Equal(("second", "", "token 2"), (sessions.currentSession.username, sessions.currentSession.password, client.loginToken));
    }

    [Theory]
    [InlineData("""{"reqId":0,"type":"errorResponse","data":{"code":3,"msg":"until 1700000000000"}}""", "3 until 1700000000000")]
    [InlineData("""{"reqId":0,"type":"eventResponse","data":[]}""", "-1 ")]
    [InlineData("""{"reqId":0,"type":"eventResponse","data":null}""", "-1 ")]
    public void A_login_that_fails_says_why(string answer, string heard)
    {
        var (gateway, client) = Connect();
        var failures = new List<string>();
        void Hear(int code, string? message) => failures.Add($"{code} {message}");
        AuthClient.OnAuthenticateError += Hear;
        client.Authenticate("name", "password", true, true);
        gateway.Receive(answer);
        AuthClient.OnAuthenticateError -= Hear;
        Assert.StartsWith(heard, Assert.Single(failures), StringComparison.Ordinal);
        Assert.False(client.isLoggedIn);
    }

    private (Wire.Socket Gateway, AuthClient Client) Connect()
    {
        var gateway = m_source.Wire.ConnectGateway();
        var client = m_source.Wire.Stage.Create("AuthClient").Add<AuthClient>();
        client.Init();
        return (gateway, client);
    }

    /// <summary>The manager as it is after a start with this profile.</summary>
    private StoredSessionManager Start()
    {
        var manager = m_source.Wire.Stage.Create("StoredSessions").Add<StoredSessionManager>();
        manager.Init();
        return manager;
    }
}

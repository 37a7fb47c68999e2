using System.Net;
using System.Runtime.InteropServices;
using System.Security.Cryptography;
using System.Security.Cryptography.X509Certificates;
using System.Text;
using System.Text.RegularExpressions;
using Microsoft.AspNetCore.Http;
using MimeKit;
using SmtpServer.Protocol;

namespace Nuvra.Server.Tests;

/// <summary>Letters by a mail server. Those that become files are in <see cref="AccountTests"/>.</summary>
public sealed partial class LetterTests : IDisposable
{
    private static readonly (X509Certificate2 Known, X509Certificate2 Strange) s_certificates = (MakeCertificate(), MakeCertificate());

    private readonly TestWorld m_world = new();
    private readonly List<TestMailServer> m_posts = [];

    /// <summary>The system looks there for certificates that it trusts, when the first one comes.</summary>
    static LetterTests()
    {
        var file = Path.Combine(AppContext.BaseDirectory, "known.pem");
        File.WriteAllText(file, s_certificates.Known.ExportCertificatePem());
        if (OperatingSystem.IsLinux())
            SetVariable("SSL_CERT_FILE", file, overwrite: 1);
    }

    public void Dispose()
    {
        m_world.Dispose();
        m_posts.ForEach(static post => post.Close());
    }

    [Fact]
    public async Task ANewAddressCountsWhenSomebodyThereSaysSo()
    {
        var player = Register("דנה");
        player.Get("email/request_email_change", new { password = "sea-star", email = "old@home" });
        var post = Post();
        Begin($"smtp://localhost:{post.Port}?from=nuvra@world.example");
        m_world.BaseUrl = "https://world.example";
        player = Enter("דנה");
        // Children click twice.
        for (var i = 0; i < 2; i++)
            player.Get("email/request_email_change", new { password = "sea-star", email = "new@home" });

        var letter = Assert.Single(post.Letters);
        Assert.Equal(("\"Nuvra\" <nuvra@world.example>", "new@home"), (letter.From.ToString(), letter.To.ToString()));
        Assert.Contains("זאת הכתובת שלכם?", letter.Subject);
        // In a mail program that begins all lines at the left, too, Hebrew ones run to the left.
        Assert.Contains("\n\u202bלדמות דנה בנוברה", TextOf(letter));
        var link = LinkIn(letter);

        // Mail programs look at links by themselves.
        Assert.Contains("<button>", await Open("GET", link));
        Assert.Equal("o***@h***", (string?)player.Get("password/restore_hint")["hint"]);
        Assert.True((bool?)player.Get("auth/is_email_validated")["isValidated"]);
        Assert.Contains("Too Old", await Open("POST", $"{link}0"));
        Assert.Contains("Too Old", await Open("POST", "/pages/confirm"));
        Assert.Equal("o***@h***", (string?)player.Get("password/restore_hint")["hint"]);

        for (var i = 0; i < 2; i++)
        {
            Assert.Contains("Thank You", await Open("POST", link));
            Assert.Equal("n***@h***", (string?)player.Get("password/restore_hint")["hint"]);
        }

        // The last letter counts, and that for a day.
        player.Get("email/request_email_change", new { password = "sea-star", email = "third@home" });
        Assert.Contains("Too Old", await Open("POST", link));
        m_world.Pass(TimeSpan.FromDays(1));
        Assert.Contains("Too Old", await Open("POST", LinkIn(post.Letters[^1])));
        Assert.Equal("n***@h***", (string?)Enter("דנה").Get("password/restore_hint")["hint"]);
    }

    [Fact]
    public void ALetterWaitsForTheMailServer()
    {
        Register("dana").Get("email/request_email_change", new { password = "sea-star", email = "d@home" });
        var post = Post(isOpen: false);
        Begin($"smtp://localhost:{post.Port}?from=nuvra@world.example");
        // Nobody need know that it waits. Asked again, it is still one letter.
        for (var i = 0; i < 2; i++)
            m_world.Gateway().Get("auth/restore_password", new { userName = "dana" });
        m_world.KillAndRestart();
        Live(minutes: 180);
        Assert.Contains(m_world.Log, static line => line.StartsWith("WARNING [Letters] The letter for dana waits", StringComparison.Ordinal));

        post.Open();
        Live(minutes: 5);
        // It is good for its whole hour, however long it waited.
        Live(minutes: 54);
        m_world.Gateway().Get("auth/restore_password", new { userName = "dana" });
        var sent = PasswordIn(Assert.Single(post.Letters));
        m_world.Gateway().Get("auth/login", new { username = "dana", password = sent });
        Assert.DoesNotContain(m_world.Log, line => line.Contains(sent));
    }

    [Theory]
    [InlineData(SmtpReplyCode.MailboxUnavailable, 1)]
    [InlineData((SmtpReplyCode)451, 2)]
    public void ARefusedLetterComesAgainOnlyIfThatMayHelp(SmtpReplyCode refusal, int letters)
    {
        foreach (var name in (string[])["dana", "noa"])
            Register(name).Get("email/request_email_change", new { password = "sea-star", email = $"{name}@home" });
        var post = Post();
        post.Refusals["dana@home"] = new SmtpResponse(refusal, "not now");
        Begin($"smtp://localhost:{post.Port}?from=nuvra@world.example");
        foreach (var name in (string[])["dana", "noa"])
            m_world.Gateway().Get("auth/restore_password", new { userName = name });
        // It keeps no other one waiting.
        Assert.Equal("noa@home", Assert.Single(post.Letters).To.ToString());

        post.Refusals.Clear();
        Live(minutes: 5);
        Assert.Equal(letters, post.Letters.Count);
    }

    /// <summary>127.0.0.2 stands for another machine.</summary>
    [Theory]
    [InlineData("smtp", "localhost", null, "right", true, true)]
    [InlineData("smtp", "localhost", null, "wrong", true, false)]
    [InlineData("smtp", "127.0.0.2", "known", "right", true, true)]
    [InlineData("smtps", "127.0.0.2", "known", "right", true, true)]
    [InlineData("smtp", "127.0.0.2", null, "right", false, false)]
    [InlineData("smtp", "127.0.0.2", "strange", "right", false, false)]
    [InlineData("smtps", "127.0.0.2", "strange", "right", false, false)]
    public void OnlyTheTrueMailServerHearsThePassword(string scheme, string host, string? certificate, string password, bool isHeard, bool arrives)
    {
        Assert.SkipUnless(host == "localhost" || OperatingSystem.IsLinux(), "Other systems have one address for themselves, and other ways to trust a certificate");
        Register("dana").Get("email/request_email_change", new { password = "sea-star", email = "d@home" });
        var post = Post(new TestMailServer
        {
            Address = host == "localhost" ? IPAddress.Loopback : IPAddress.Parse(host), IsSecure = scheme == "smtps", Login = ("nuvra@world.example", "p@ss:right"),
            Certificate = certificate switch { "known" => s_certificates.Known, "strange" => s_certificates.Strange, _ => null },
        });
        Begin($"{scheme}://nuvra@world.example:p@ss:{password}@{host}:{post.Port}");
        Assert.Contains(m_world.Log, line => line.StartsWith(arrives ? "INFO [Letters] Letters go out" : "WARNING [Letters] The mail server", StringComparison.Ordinal));
        m_world.Gateway().Get("auth/restore_password", new { userName = "dana" });

        Assert.Equal(isHeard, post.Logins.Count > 0);
        Assert.Equal(arrives ? 1 : 0, post.Letters.Count);
        Assert.DoesNotContain(m_world.Log, static line => line.Contains("p@ss") || line.Contains('\n'));
    }

    [Fact]
    public void NobodyIsSentManyLetters()
    {
        foreach (var name in (string[])["dana", "noa"])
            Register(name);
        var post = Post();
        Begin($"smtp://localhost:{post.Port}?from=nuvra@world.example");
        int Ask(string name, Func<int, string> email)
        {
            var player = Enter(name);
            return Enumerable.Range(0, 9).Count(i => (string?)player.Ask("email/request_email_change", new { password = "sea-star", email = email(i) })["type"] == "eventResponse");
        }

        Assert.Equal(5, Ask("dana", static i => $"m.um+{i}@home"));
        Assert.Equal(0, Ask("noa", static _ => "Mum@home"));
        Assert.Equal(5, Ask("noa", static i => $"somebody{i}@home"));
        Assert.Equal(10, post.Letters.Count);
        m_world.Pass(TimeSpan.FromDays(1));
        Assert.Equal(5, Ask("noa", static i => $"mum+{i}@home"));
        // Nor do many people, with ever new avatars.
        for (var i = 0; i < 20; i++)
        {
            Register($"guest{i}");
            Ask($"guest{i}", other => $"{i}.{other}@elsewhere");
        }
        Assert.InRange(post.Letters.Count, 40, 80);
        // Nor does every family get a new password because a stranger asks for it.
        post.Letters.Clear();
        var stranger = m_world.Gateway("203.0.113.5");
        for (var i = 0; i < 100; i++)
        {
            stranger.Get("auth/register", new { username = $"child{i}", password = "sea-star", gender = "female", skinTone = 0 });
            m_world.Server.Accounts.SetMail($"child{i}", $"child{i}@home");
            stranger.Ask("auth/restore_password", new { userName = $"child{i}" });
        }
        Assert.InRange(post.Letters.Count, 40, 80);
    }

    [Fact]
    public async Task OneTeacherMayLookAfterAWholeClass()
    {
        var post = Post();
        Begin($"smtp://localhost:{post.Port}?from=nuvra@world.example");
        m_world.BaseUrl = "https://world.example";
        for (var i = 0; i < 12; i++)
        {
            Register($"pupil{i}").Get("email/request_email_change", new { password = "sea-star", email = "teacher@school" });
            Assert.Contains("Thank You", await Open("POST", LinkIn(post.Letters[^1])));
        }
    }

    [Theory]
    [InlineData("mum+nuvra@home.example", true)]
    [InlineData("אמא@בית.example", true)]
    [InlineData("mum", false)]
    [InlineData("@home", false)]
    [InlineData("mum@", false)]
    [InlineData("mum@home,dad@home", false)]
    [InlineData("mum@home>", false)]
    [InlineData("<mum@home>", false)]
    [InlineData("mum@home(dad)", false)]
    [InlineData("mum@home\r\nBcc:dad@home", false)]
    public void AnAddressIsOneMailbox(string email, bool isGood)
    {
        var reply = Register("dana").Ask("email/request_email_change", new { password = "sea-star", email });
        Assert.Equal(isGood ? null : "InvalidEmail", (string?)reply["data"]?["msg"]);
    }

    [Theory]
    [InlineData("mail.example:587")]
    [InlineData("https://mum:secret@mail.example")]
    [InlineData("smtp://mum:secret@mail.example:587")]
    [InlineData("smtp://mum:secret@mail.example:99999?from=mum@home")]
    [InlineData("smtp://mum:secret@mail.example:587?from=mum")]
    [InlineData("smtp://mum@home@mail.example:587")]
    public void AMailServerThatMakesNoSenseIsToldWithoutItsPassword(string variable) =>
        Assert.DoesNotContain("secret", Assert.Throws<InvalidDataException>(() => MailServer.Read(variable)).ToString());

    private TestClient Register(string name)
    {
        m_world.Gateway().Get("auth/register", new { username = name, password = "sea-star", gender = "female", skinTone = 0 });
        return Enter(name);
    }

    private TestClient Enter(string name) => m_world.Enter(m_world.Gateway().Get("auth/login", new { username = name, password = "sea-star" }));

    private TestMailServer Post(bool isOpen = true) => Post(new TestMailServer(), isOpen);

    private TestMailServer Post(TestMailServer post, bool isOpen = true)
    {
        m_posts.Add(post);
        if (isOpen)
            post.Open();
        return post;
    }

    /// <summary>Goes on with a mail server.</summary>
    private void Begin(string mail)
    {
        m_world.Mail = mail;
        m_world.KillAndRestart();
    }

    private void Live(int minutes)
    {
        for (var i = 0; i < minutes; i++)
        {
            m_world.Pass(TimeSpan.FromMinutes(1));
            m_world.Server.Step();
        }
    }

    /// <summary>What a browser shows.</summary>
    private async Task<string> Open(string method, string target)
    {
        var page = new MemoryStream();
        var context = new DefaultHttpContext { Request = { Method = method }, Response = { Body = page } };
        await new HttpEndpoints(m_world.Server).Serve(context, target);
        return Encoding.UTF8.GetString(page.ToArray());
    }

    private static string TextOf(MimeMessage letter) => letter.TextBody!.ReplaceLineEndings("\n");

    private static string LinkIn(MimeMessage letter) => Regex.Match(TextOf(letter), "^https://world.example(/pages/confirm.*)$", RegexOptions.Multiline).Groups[1].Value;

    private static string PasswordIn(MimeMessage letter) => Regex.Match(TextOf(letter), "for you: (\\w*)").Groups[1].Value;

    private static X509Certificate2 MakeCertificate()
    {
        using var key = ECDsa.Create(ECCurve.NamedCurves.nistP256);
        var request = new CertificateRequest("CN=post", key, HashAlgorithmName.SHA256);
        var names = new SubjectAlternativeNameBuilder();
        names.AddIpAddress(IPAddress.Parse("127.0.0.2"));
        request.CertificateExtensions.Add(names.Build());
        var now = TimeProvider.System.GetUtcNow();
        return request.CreateSelfSigned(now.AddDays(-1), now.AddDays(1));
    }

    [LibraryImport("libc", EntryPoint = "setenv", StringMarshalling = StringMarshalling.Utf8)]
    private static partial int SetVariable(string name, string value, int overwrite);
}

using System.Globalization;
using System.Text.RegularExpressions;
using MailKit.Net.Smtp;
using MailKit.Security;
using MimeKit;
using MimeKit.Utils;

namespace Nuvra.Server;

/// <summary>The mail server that takes the world's letters, as whoever looks after the world named it.</summary>
internal sealed partial class MailServer
{
    /// <summary>Of the environment: everybody on a machine can read with which options a program runs.</summary>
    public const string Variable = "NUVRA_MAIL";

    private static readonly TimeSpan s_timeout = TimeSpan.FromMinutes(1);

    private readonly string m_host;
    private readonly int m_port;
    private readonly SecureSocketOptions m_security;
    private readonly string? m_user;
    private readonly string m_password;
    private readonly string m_sender;

    private MailServer(GroupCollection parts)
    {
        string? Part(string name) => parts[name].Success ? Uri.UnescapeDataString(parts[name].Value) : null;
        m_host = parts["host"].Value;
        m_user = Part("user");
        m_password = Part("password") ?? "";
        m_sender = Part("from") ?? m_user ?? "";
        // Mail servers have rarely a certificate for this machine's own name. To any other, no login goes in the clear.
        (m_security, var usualPort) = parts["scheme"].Value == "smtps" ? (SecureSocketOptions.SslOnConnect, 465)
            : m_host is "localhost" or "127.0.0.1" ? (SecureSocketOptions.None, 25)
            : m_user != null ? (SecureSocketOptions.StartTls, 587)
            : (SecureSocketOptions.StartTlsWhenAvailable, 25);
        m_port = parts["port"].Success ? int.Parse(parts["port"].Value, CultureInfo.InvariantCulture) : usualPort;
    }

    /// <summary>Reads what the variable says; nothing if it is not set.</summary>
    /// <exception cref="InvalidDataException">It makes no sense. What it says is not told: a password is in it.</exception>
    public static MailServer? Read(string? text)
    {
        if (string.IsNullOrWhiteSpace(text))
            return null;
        if (Form().Match(text.Trim()) is { Success: true } match && new MailServer(match.Groups) is { m_port: > 0 and <= 65535 } server && IsAddress(server.m_sender))
            return server;
        throw new InvalidDataException($"{Variable} makes no sense. It looks like smtp://name:password@mail.example:587?from=nuvra@mail.example, with smtps where the mail server wants that, and without the last part if the name is an address.");
    }

    /// <summary>One address and nothing else, so that a letter goes to one mailbox only.</summary>
    public static bool IsAddress(string text) => text.IndexOf('@') > 0 && MailboxAddress.TryParse(text, out _)
        && !text.Any(static letter => char.IsWhiteSpace(letter) || char.IsControl(letter) || "<>()\"".Contains(letter));

    /// <summary>Fails if the server would take no letter from here.</summary>
    public void Greet() => Talk(static (_, _) => { });

    public void Send(string to, string subject, string text)
    {
        using var letter = new MimeMessage();
        letter.From.Add(new MailboxAddress("Nuvra", m_sender));
        letter.To.Add(new MailboxAddress(null, to));
        letter.Subject = subject;
        // Otherwise the names of this machine and its network would be in it.
        letter.MessageId = MimeUtils.GenerateMessageId(m_sender[(m_sender.LastIndexOf('@') + 1)..]);
        // Nobody's holiday greeting needs to come back.
        letter.Headers.Add(HeaderId.AutoSubmitted, "auto-generated");
        // Many mail programs show plain text from left to right, and then tear Hebrew sentences apart.
        letter.Body = new TextPart("plain") { Text = HebrewLine().Replace(text, "\u202b") };
        Talk((client, ending) => client.Send(letter, ending));
    }

    private void Talk(Action<SmtpClient, CancellationToken> say)
    {
        using var ending = new CancellationTokenSource(s_timeout);
        // Lists of certificates that were called back are often out of reach, and then no letter would leave.
        using var client = new SmtpClient { CheckCertificateRevocation = false };
        client.Connect(m_host, m_port, m_security, ending.Token);
        if (m_user != null)
            client.Authenticate(m_user, m_password, ending.Token);
        say(client, ending.Token);
        client.Disconnect(quit: true, ending.Token);
    }

    public override string ToString() => $"{m_host}:{m_port}";

    /// <summary>An "@" in name or password need not be written as "%40": the last one that fits stands before the host.</summary>
    [GeneratedRegex(@"^(?<scheme>smtps?)://((?<user>[^:]+):(?<password>.+?)@)??(?<host>[^\s:/?@]+)(:(?<port>\d{1,5}))?/?(\?from=(?<from>.+))?$", RegexOptions.ExplicitCapture)]
    private static partial Regex Form();

    [GeneratedRegex("^(?=[א-ת])", RegexOptions.Multiline)]
    private static partial Regex HebrewLine();
}

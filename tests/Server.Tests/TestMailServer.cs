using System.Buffers;
using System.Net;
using System.Net.Sockets;
using System.Security.Cryptography.X509Certificates;
using MimeKit;
using SmtpServer;
using SmtpServer.Authentication;
using SmtpServer.ComponentModel;
using SmtpServer.Mail;
using SmtpServer.Protocol;
using SmtpServer.Storage;

namespace Nuvra.Server.Tests;

/// <summary>It speaks true SMTP on this machine. Until <see cref="Open"/> nobody answers at its port.</summary>
internal sealed class TestMailServer : IMessageStore, IMailboxFilter
{
    private readonly CancellationTokenSource m_closing = new();
    private Task m_work = Task.CompletedTask;

    public TestMailServer()
    {
        using var probe = new Socket(SocketType.Stream, ProtocolType.Tcp);
        probe.Bind(new IPEndPoint(IPAddress.Loopback, 0));
        Port = ((IPEndPoint)probe.LocalEndPoint!).Port;
    }

    public int Port { get; }

    /// <summary>By which it is reached.</summary>
    public IPAddress Address { get; init; } = IPAddress.Loopback;

    /// <summary>Who must log in, if anybody.</summary>
    public (string User, string Password)? Login { get; init; }

    public X509Certificate2? Certificate { get; init; }

    /// <summary>Speaks TLS from the first word on, not only when asked.</summary>
    public bool IsSecure { get; init; }

    /// <summary>Answers to whoever has a letter for such an address.</summary>
    public Dictionary<string, SmtpResponse> Refusals { get; } = [];

    public List<MimeMessage> Letters { get; } = [];

    /// <summary>Names and passwords that were tried.</summary>
    public List<(string User, string Password)> Logins { get; } = [];

    public void Open()
    {
        var services = new ServiceProvider();
        services.Add((IMessageStore)this);
        services.Add((IMailboxFilter)this);
        services.Add(new DelegatingUserAuthenticator((user, password) =>
        {
            Logins.Add((user, password));
            return (user, password) == Login;
        }));
        var options = new SmtpServerOptionsBuilder().ServerName("post").Endpoint(endpoint =>
        {
            endpoint.Endpoint(new IPEndPoint(Address, Port)).AuthenticationRequired(Login != null).AllowUnsecureAuthentication().IsSecure(IsSecure);
            if (Certificate != null)
                endpoint.Certificate(Certificate);
        }).Build();
        m_work = new SmtpServer.SmtpServer(options, services).StartAsync(m_closing.Token);
    }

    Task<SmtpResponse> IMessageStore.SaveAsync(ISessionContext context, IMessageTransaction transaction, ReadOnlySequence<byte> buffer, CancellationToken cancellationToken)
    {
        var letter = MimeMessage.Load(new MemoryStream(buffer.ToArray()), CancellationToken.None);
        Assert.Equal(letter.To.Mailboxes.Select(static mailbox => mailbox.Address), transaction.To.Select(static mailbox => mailbox.AsAddress()));
        Letters.Add(letter);
        return Task.FromResult(SmtpResponse.Ok);
    }

    Task<bool> IMailboxFilter.CanAcceptFromAsync(ISessionContext context, IMailbox from, int size, CancellationToken cancellationToken) => Task.FromResult(true);

    Task<bool> IMailboxFilter.CanDeliverToAsync(ISessionContext context, IMailbox to, IMailbox from, CancellationToken cancellationToken) =>
        Refusals.TryGetValue(to.AsAddress(), out var refusal) ? throw new SmtpResponseException(refusal) : Task.FromResult(true);

    /// <summary>Not called Dispose: its library would do that after each letter.</summary>
    public void Close()
    {
        m_closing.Cancel();
        m_work.Wait();
        m_closing.Dispose();
    }
}

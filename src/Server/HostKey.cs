using System.Net;
using System.Security.Cryptography;
using System.Text;

namespace Nuvra.Server;

/// <summary>
/// By it, as by that of an SSH server, the game knows a world again that has got another address, and tells it from another
/// world that has its old one: that one must not hear a child's password.
/// </summary>
internal sealed class HostKey
{
    private readonly byte[] m_key;

    public HostKey(Database database)
    {
        if (database.ReadOne("SELECT key FROM identity", static row => (byte[])row[0]) is { } known)
        {
            m_key = known;
            return;
        }
        using var key = ECDsa.Create(ECCurve.NamedCurves.nistP256);
        m_key = key.ExportPkcs8PrivateKey();
        database.Change("INSERT INTO identity (key) VALUES (?1)", m_key);
    }

    /// <summary>A word that nobody else can guess, and that is always the same for a text: it need not be kept.</summary>
    public string MakeCode(string text) => Convert.ToHexStringLower(HMACSHA256.HashData(m_key, Encoding.UTF8.GetBytes(text)).AsSpan(0, 16));

    /// <summary>Gives the public key, and on a second line a proof that it is this world's.</summary>
    /// <param name="challenge">What somebody made up just now.</param>
    /// <param name="address">Where the challenge arrived.</param>
    /// <param name="port">The port there.</param>
    public string Sign(string challenge, IPAddress address, int port)
    {
        using var key = ECDsa.Create();
        key.ImportPkcs8PrivateKey(m_key, out _);
        return $"{Convert.ToBase64String(key.ExportSubjectPublicKeyInfo())}\n{Convert.ToBase64String(key.SignData(Statement(challenge, address, port), HashAlgorithmName.SHA256))}";
    }

    /// <summary>Finds out whose key an answer shows; none if it proves nothing.</summary>
    /// <param name="answer">What <see cref="Sign"/> gave.</param>
    /// <param name="challenge">What was asked.</param>
    /// <param name="address">Where. Else another world could hand the challenge on, and show a key that is not its own.</param>
    /// <param name="port">The port there.</param>
    public static string? Verify(string answer, string challenge, IPAddress address, int port)
    {
        try
        {
            if (answer.Split('\n') is not [var text, var proof])
                return null;
            using var key = ECDsa.Create();
            var bytes = Convert.FromBase64String(text);
            key.ImportSubjectPublicKeyInfo(bytes, out _);
            return key.VerifyData(Statement(challenge, address, port), Convert.FromBase64String(proof), HashAlgorithmName.SHA256) ? Convert.ToHexStringLower(SHA256.HashData(bytes)) : null;
        }
        catch (Exception fault) when (fault is FormatException or CryptographicException)
        {
            return null;
        }
    }

    /// <summary>The same bytes for an address of version 4 wherever it is looked at.</summary>
    private static byte[] Statement(string challenge, IPAddress address, int port) => [.. Encoding.UTF8.GetBytes($"{challenge} {port} "), .. address.MapToIPv6().GetAddressBytes()];
}

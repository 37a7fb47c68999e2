using System.Security.Cryptography;
using System.Text;

namespace Nuvra.Server;

/// <summary>
/// A world's own key. By it the game knows a world again that has got another address, and tells it from another world that
/// has its old one: that one must not hear a child's password.
/// </summary>
internal sealed class Identity
{
    private readonly byte[] m_key;

    public Identity(Database database)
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

    /// <summary>Gives the public key, and on a second line the signature of a text that somebody made up just now.</summary>
    public string Prove(string text)
    {
        using var key = ECDsa.Create();
        key.ImportPkcs8PrivateKey(m_key, out _);
        return $"{Convert.ToBase64String(key.ExportSubjectPublicKeyInfo())}\n{Convert.ToBase64String(key.SignData(Encoding.UTF8.GetBytes(text), HashAlgorithmName.SHA256))}";
    }
}

using System.Security.Cryptography;
using System.Text;

namespace Nuvra.Client.Foundation;

/// <summary>
/// Enciphers what the client keeps on the device. The key comes from facts of the device, so that a file is of no use
/// on another one. Stored files depend on every constant here.
/// </summary>
public sealed class AESUtility
{
    public const int KEY_SIZE = 256;

    private const string INITIALIZATION_VECTOR = "vR8#kLq2!mZx7@Tn";
    private const int KEY_ITERATIONS = 1000;

    private static readonly byte[] initVector = Encoding.UTF8.GetBytes(INITIALIZATION_VECTOR);

    private readonly byte[] key;

    /// <param name="deviceId">The device's own id.</param>
    /// <param name="deviceFacts">Further facts, always in the same order.</param>
    public AESUtility(string deviceId, params ReadOnlySpan<string> deviceFacts) => key = Rfc2898DeriveBytes.Pbkdf2(
        Encoding.UTF8.GetBytes($"{deviceId}|{string.Join('/', deviceFacts!)}"),
        Encoding.UTF8.GetBytes(deviceId), KEY_ITERATIONS, HashAlgorithmName.SHA1, KEY_SIZE / 8);

    public byte[] Encrypt(byte[] plain)
    {
        using var aes = MakeCipher();
        return aes.EncryptCbc(plain, initVector);
    }

    /// <summary>Fails with a <see cref="CryptographicException"/> for what was not enciphered on this device.</summary>
    public byte[] Decrypt(byte[] cipher)
    {
        using var aes = MakeCipher();
        return aes.DecryptCbc(cipher, initVector);
    }

    private Aes MakeCipher()
    {
        var aes = Aes.Create();
        aes.Key = key;
        return aes;
    }
}

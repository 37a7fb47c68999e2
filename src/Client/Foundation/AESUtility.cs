using System.Security.Cryptography;
using System.Text;

namespace Nuvra.Client.Foundation;

/// <summary>
/// Enciphers what the client keeps on the device. The key comes from facts of the device, so that a file is of no use
/// on another one. Stored files depend on every constant here.
/// </summary>
public static class AESUtility
{
    public const int KEY_SIZE = 256;

    private const string INITIALIZATION_VECTOR = "vR8#kLq2!mZx7@Tn";
    private const int KEY_ITERATIONS = 1000;

    private static readonly byte[] initVector = Encoding.UTF8.GetBytes(INITIALIZATION_VECTOR);

    private static byte[]? m_key;

    private static byte[] key => m_key ??= DeriveKey(App.platform.Device);

    public static byte[] Encrypt(byte[] plain)
    {
        using var aes = MakeCipher();
        return aes.EncryptCbc(plain, initVector);
    }

    /// <summary>Fails with a <see cref="CryptographicException"/> for what was not enciphered on this device.</summary>
    public static byte[] Decrypt(byte[] cipher)
    {
        using var aes = MakeCipher();
        return aes.DecryptCbc(cipher, initVector);
    }

    private static byte[] DeriveKey(Device device) => Rfc2898DeriveBytes.Pbkdf2(
        Encoding.UTF8.GetBytes($"{device.Id}|{device.Name}/{device.Processors * 31 + device.TextureLimit}/{device.Model}/{device.System}"),
        Encoding.UTF8.GetBytes(device.Id), KEY_ITERATIONS, HashAlgorithmName.SHA1, KEY_SIZE / 8);

    private static Aes MakeCipher()
    {
        var aes = Aes.Create();
        aes.Key = key;
        return aes;
    }
}

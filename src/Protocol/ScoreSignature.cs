using System.Security.Cryptography;
using System.Text;

namespace Nuvra.Protocol;

/// <summary>Shows the server that a score comes from the client of the session that sends it.</summary>
public static class ScoreSignature
{
    private const int Length = 32;

    /// <summary>32 lower-case hexadecimal digits.</summary>
    public static string Make(string loginToken, string avatar, string game, int score) => Convert.ToHexStringLower(
        HMACSHA256.HashData(Encoding.UTF8.GetBytes(loginToken), Encoding.UTF8.GetBytes($"{avatar}|{game}|{score}")))[..Length];
}

/*
 * Turns single values into text and back, numbers with the invariant culture, so that the decimal
 * comma of a player's system changes nothing. The scalar Unpack methods try to parse and fall back
 * on the caller's default. A vector is three numbers with commas between them, each read through
 * UnpackFloat.
 */
using System.Globalization;
using System.Numerics;

namespace Nuvra.Client.Chat;

/// <summary>Single values as text, as the scripts of zones write them. Reading never fails: what cannot be read gives a default.</summary>
public static class StringSerializer
{
    public static string PackValue(string? value) => value ?? "";

    public static string PackValue(int value) => value.ToString(CultureInfo.InvariantCulture);

    /// <summary>
    /// Keeps at most seven significant digits, so 1.23456789 becomes 1.234568 and may not come back
    /// exactly.
    /// </summary>
    public static string PackValue(float value) => value.ToString("G7", CultureInfo.InvariantCulture);

    public static string PackValue(bool value) => value.ToString();

    public static string PackEnum<T>(T value) where T : struct, Enum => value.ToString().ToLowerInvariant();

    public static string PackVector3(Vector3 value) => string.Create(CultureInfo.InvariantCulture, $"{value.X:0.000},{value.Y:0.000},{value.Z:0.000}");

    public static int UnpackInt(string text, int defaultValue) =>
        int.TryParse(text, NumberStyles.Integer, CultureInfo.InvariantCulture, out var value) ? value : defaultValue;

    /// <summary>
    /// Commas for thousands are skipped, so "1,500" gives 1500. NaN and infinity parse too, but
    /// give the default.
    /// </summary>
    public static float UnpackFloat(string text, float defaultValue) =>
        float.TryParse(text, NumberStyles.Float | NumberStyles.AllowThousands, CultureInfo.InvariantCulture, out var value) && float.IsFinite(value) ? value : defaultValue;

    public static bool UnpackBool(string text, bool defaultValue) => bool.TryParse(text, out var value) ? value : defaultValue;

    /// <summary>
    /// Needs exactly three parts, so "1,2" gives the default. A part that cannot be read becomes 0
    /// instead: "1,x,3" gives (1, 0, 3).
    /// </summary>
    public static Vector3 UnpackVector3(string text, Vector3 defaultValue) =>
        text.Split(',') is [var x, var y, var z] ? new Vector3(UnpackFloat(x, 0), UnpackFloat(y, 0), UnpackFloat(z, 0)) : defaultValue;

    /// <summary>Takes a member's name in any case, or its number.</summary>
    public static T UnpackEnum<T>(string text, T defaultValue) where T : struct, Enum =>
        !text.Contains(',', StringComparison.Ordinal) && Enum.TryParse<T>(text, ignoreCase: true, out var value) ? value : defaultValue;
}

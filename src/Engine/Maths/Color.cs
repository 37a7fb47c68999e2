using System.Globalization;
using System.Numerics;

namespace Nuvra.Engine;

/// <summary>A colour with straight (not premultiplied) alpha; each part from 0 to 1.</summary>
public readonly record struct Color(float R, float G, float B, float A = 1)
{
    public static readonly Color White = new(1, 1, 1);
    public static readonly Color Black = new(0, 0, 0);
    public static readonly Color Clear = new(0, 0, 0, 0);

    /// <summary>Reads "#RRGGBB" or "#RRGGBBAA"; the number sign may be missing.</summary>
    public static Color Parse(string text) =>
        TryParse(text, out var color) ? color : throw new FormatException($"'{text}' is no colour; write #RRGGBB or #RRGGBBAA");

    public static bool TryParse(string text, out Color color)
    {
        color = default;
        var digits = text.AsSpan().TrimStart('#');
        if (digits.Length is not (6 or 8) || !uint.TryParse(digits, NumberStyles.AllowHexSpecifier, CultureInfo.InvariantCulture, out var value))
            return false;
        if (digits.Length == 6)
            value = value << 8 | 0xFF;
        color = FromBytes((byte)(value >> 24), (byte)(value >> 16), (byte)(value >> 8), (byte)value);
        return true;
    }

    public static Color FromBytes(byte r, byte g, byte b, byte a = 255) => new(r / 255f, g / 255f, b / 255f, a / 255f);

    public static Color Lerp(Color a, Color b, float t) =>
        new(a.R + (b.R - a.R) * t, a.G + (b.G - a.G) * t, a.B + (b.B - a.B) * t, a.A + (b.A - a.A) * t);

    public static Color operator *(Color a, Color b) => new(a.R * b.R, a.G * b.G, a.B * b.B, a.A * b.A);

    public Color WithAlpha(float alpha) => this with { A = alpha };

    public Vector3 Rgb => new(R, G, B);

    /// <summary>Four bytes in memory order R, G, B, A.</summary>
    public uint ToBytes() => Pack(R) | Pack(G) << 8 | Pack(B) << 16 | Pack(A) << 24;

    /// <summary>The same with the alpha multiplied into the other parts, as everything is blended here.</summary>
    public uint ToPremultipliedBytes() => Pack(R * A) | Pack(G * A) << 8 | Pack(B * A) << 16 | Pack(A) << 24;

    public override string ToString() => $"#{ToBytes() & 0xFF:X2}{ToBytes() >> 8 & 0xFF:X2}{ToBytes() >> 16 & 0xFF:X2}{ToBytes() >> 24:X2}";

    private static uint Pack(float part) => (uint)(Math.Clamp(part, 0, 1) * 255 + 0.5f);
}

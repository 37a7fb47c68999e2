using System.Globalization;
using System.Numerics;

namespace Nuvra.Engine;

/// <summary>How plain values are written in content: numbers with a point, several of them with blanks or commas between.</summary>
public static class ValueText
{
    private static readonly char[] s_separators = [' ', ',', '\t', '\n', '\r'];

    /// <summary>Reads a value of a type; fails with a <see cref="FormatException"/> that says what was expected.</summary>
    public static object Read(string text, Type type)
    {
        type = Nullable.GetUnderlyingType(type) ?? type;
        if (type == typeof(string))
            return text;
        if (type == typeof(bool))
            return text switch { "true" => true, "false" => false, _ => throw Unfit(text, "true or false") };
        if (type == typeof(int))
            return int.TryParse(text, CultureInfo.InvariantCulture, out var whole) ? whole : throw Unfit(text, "a whole number");
        if (type == typeof(uint))
            return ReadLayers(text);
        if (type == typeof(float))
            return Numbers(text, 1)[0];
        if (type == typeof(Vector2))
            return Numbers(text, 2) is [var x, var y] ? new Vector2(x, y) : null!;
        if (type == typeof(Vector3))
            return ReadVector(text);
        if (type == typeof(Quaternion))
            return Poses.Euler(ReadVector(text));
        if (type == typeof(Rect))
            return Numbers(text, 4) is [var left, var bottom, var width, var height] ? new Rect(left, bottom, width, height) : null!;
        if (type == typeof(Color))
            return Color.TryParse(text, out var color) ? color : throw Unfit(text, "a colour such as #FFC62B or #FFC62B80");
        if (type.IsEnum)
            return Enum.TryParse(type, text, ignoreCase: true, out var member) && Enum.IsDefined(type, member) ? member : throw Unfit(text, $"one of {string.Join(", ", Enum.GetNames(type))}");
        throw new FormatException($"A {type.Name} cannot be written as a text");
    }

    /// <summary>Three numbers, or one for all three.</summary>
    public static Vector3 ReadVector(string text) => Split(text).Length == 1
        ? new Vector3(Numbers(text, 1)[0])
        : Split(text).Length == 2
            ? new Vector3(Numbers(text, 2)[0], Numbers(text, 2)[1], 0)
            : Numbers(text, 3) is [var x, var y, var z] ? new Vector3(x, y, z) : default;

    public static string[] Split(string text) => text.Split(s_separators, StringSplitOptions.RemoveEmptyEntries);

    private static float[] Numbers(string text, int count)
    {
        var parts = Split(text);
        var numbers = new float[count];
        if (parts.Length != count)
            throw Unfit(text, count == 1 ? "a number" : $"{count} numbers");
        for (var i = 0; i < count; i++)
            if (!float.TryParse(parts[i], CultureInfo.InvariantCulture, out numbers[i]) || !float.IsFinite(numbers[i]))
                throw Unfit(text, count == 1 ? "a number" : $"{count} numbers");
        return numbers;
    }

    /// <summary>Names of layers, for a camera's or a ray's mask.</summary>
    private static uint ReadLayers(string text)
    {
        if (text == "all")
            return Layers.All;
        var mask = 0u;
        foreach (var name in Split(text))
            mask |= Layers.TryFind(name, out var layer) ? 1u << layer : throw Unfit(name, "the name of a layer");
        return mask;
    }

    private static FormatException Unfit(string text, string expected) => new($"'{text}' is not {expected}");
}

using System.Globalization;
using System.Numerics;
using System.Xml;
using System.Xml.Linq;
using Nuvra.Engine;

namespace Nuvra.Packer;

/// <summary>
/// An element of a model's text. It remembers which attributes were asked for, so that the others can be reported as
/// unknown, and reports what cannot be read with its line.
/// </summary>
internal sealed class ModelElement(XElement element, Action<IXmlLineInfo, string> fault)
{
    private readonly HashSet<string> m_known = [];

    public string Name => element.Name.LocalName;

    public IEnumerable<ModelElement> Children => element.Elements().Select(child => new ModelElement(child, fault));

    public void Fault(string text) => fault(element, text);

    public string? Text(string name) => Find(name)?.Value;

    public float Number(string name, float? fallback = null) => Numbers(name, 1, fallback == null ? null : [fallback.Value])[0];

    public int Count(string name, int fallback, int most = 1000)
    {
        var number = Number(name, fallback);
        if (number >= 1 && number <= most && number == MathF.Floor(number))
            return (int)number;
        Fault($"{name} must be a whole number from 1 to {most}, not {number}");
        return fallback;
    }

    public bool Flag(string name)
    {
        var attribute = Find(name);
        if (attribute is { Value: not ("true" or "false") })
            fault(attribute, $"{name} is 'true' or 'false', not '{attribute.Value}'");
        return attribute?.Value == "true";
    }

    public Vector2 Pair(string name, Vector2? fallback = null)
    {
        var numbers = Numbers(name, 2, fallback is { } f ? [f.X, f.Y] : null);
        return new Vector2(numbers[0], numbers[1]);
    }

    public Vector3 Vector(string name, Vector3? fallback = null)
    {
        var numbers = Numbers(name, 3, fallback is { } f ? [f.X, f.Y, f.Z] : null);
        return new Vector3(numbers[0], numbers[1], numbers[2]);
    }

    /// <summary>Three numbers, or one that stands for all of them.</summary>
    public Vector3 Size(string name, Vector3? fallback = null)
    {
        var numbers = Numbers(name, -1, fallback is { } f ? [f.X, f.Y, f.Z] : null);
        if (numbers.Length is 1 or 3)
            return numbers.Length == 1 ? new Vector3(numbers[0]) : new Vector3(numbers[0], numbers[1], numbers[2]);
        fault(Find(name)!, $"{name} takes one number or three, not {numbers.Length}");
        return Vector3.One;
    }

    /// <summary>Numbers separated by blanks.</summary>
    /// <param name="count">How many there must be; -1 for any.</param>
    /// <param name="fallback">What counts when the attribute is missing; null where it must be there.</param>
    public float[] Numbers(string name, int count = -1, float[]? fallback = null)
    {
        var attribute = Find(name);
        if (attribute == null)
        {
            if (fallback == null)
                Fault($"<{Name}> needs {name}");
            return fallback ?? [.. Enumerable.Repeat(1f, Math.Max(1, count))];
        }
        return Parse(attribute, attribute.Value, count);
    }

    /// <summary>Groups of two or three numbers with commas between the groups: points of a line.</summary>
    public Vector3[] Points(string name, int numbersEach, int least)
    {
        var attribute = Find(name);
        if (attribute == null)
            Fault($"<{Name}> needs {name}");
        var points = (attribute?.Value.Split(',') ?? []).Select(part => Parse(attribute!, part, numbersEach))
            .Select(part => new Vector3(part[0], part[1], numbersEach == 3 ? part[2] : 0)).ToList();
        if (attribute != null && points.Count < least)
            fault(attribute, $"{name} takes at least {least} points, not {points.Count}");
        // After a fault the shape is still made, so that all other faults of the file show in the same run.
        while (points.Count < least)
            points.Add(new Vector3(0, points.Count, 0));
        return [.. points];
    }

    public Color? Color(string name) => Find(name) is { } attribute ? ParseColor(attribute, attribute.Value) : null;

    public Color[] Colors(string name) => Find(name) is { } attribute
        ? [.. attribute.Value.Split(' ', StringSplitOptions.RemoveEmptyEntries).Select(part => ParseColor(attribute, part))]
        : [];

    /// <summary>Reports the attributes that nobody asked for: misspelt ones would be lost without a word.</summary>
    public void ReportUnknown()
    {
        foreach (var attribute in element.Attributes())
            if (!m_known.Contains(attribute.Name.LocalName))
                fault(attribute, $"<{Name}> has no {attribute.Name.LocalName}; it has {string.Join(", ", m_known.Order())}");
    }

    private XAttribute? Find(string name)
    {
        m_known.Add(name);
        return element.Attribute(name);
    }

    private Color ParseColor(XAttribute attribute, string text)
    {
        if (!Engine.Color.TryParse(text, out var color))
            fault(attribute, $"'{text}' is no colour; write #RRGGBB or #RRGGBBAA");
        return color;
    }

    private float[] Parse(XAttribute attribute, string text, int count)
    {
        var parts = text.Split(' ', StringSplitOptions.RemoveEmptyEntries);
        var numbers = new float[count < 0 ? Math.Max(1, parts.Length) : count];
        if (parts.Length != numbers.Length)
            fault(attribute, $"{attribute.Name.LocalName} takes {numbers.Length} numbers, not '{text}'");
        for (var i = 0; i < Math.Min(parts.Length, numbers.Length); i++)
            if (!float.TryParse(parts[i], NumberStyles.Float, CultureInfo.InvariantCulture, out numbers[i]) || !float.IsFinite(numbers[i]))
            {
                fault(attribute, $"'{parts[i]}' is no number");
                numbers[i] = 1;
            }
        return numbers;
    }
}

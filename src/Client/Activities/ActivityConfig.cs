using System.Xml.Linq;

namespace Nuvra.Client.Activities;

/// <summary>Reads a game's settings.</summary>
public static class ActivityConfig
{
    /// <summary>
    /// Makes a record of an element. Attributes set the properties of the same names; lists of numbers or names have commas.
    /// A child element sets the property of its name, if that one grows (<see cref="ScaledParameter"/>), is a record itself,
    /// or is a list of records, which are the element's children. What is missing keeps the property's own value.
    /// </summary>
    /// <exception cref="FormatException">A value does not fit its property, nothing has that name, or what grows is missing and has no value of its own.</exception>
    public static T Read<T>(XElement? element) where T : new() => (T)Read(element, typeof(T));

    private static object Read(XElement? element, Type type)
    {
        var settings = Activator.CreateInstance(type)!;
        foreach (var attribute in element?.Attributes() ?? [])
        {
            var property = type.GetProperty(attribute.Name.LocalName) ?? throw new FormatException($"<{element!.Name}> has no {attribute.Name}");
            property.SetValue(settings, ReadValue(attribute.Value, property.PropertyType));
        }
        foreach (var property in type.GetProperties())
        {
            var child = element?.Element(property.Name);
            if (property.PropertyType == typeof(ScaledParameter))
            {
                if (child != null)
                    property.SetValue(settings, new ScaledParameter(child));
                else if (property.GetValue(settings) == null)
                    throw new FormatException($"<{element?.Name ?? type.Name}> has no <{property.Name}>");
            }
            else if (child != null && property.PropertyType.GetElementType() is { } kind && IsRecord(kind))
                property.SetValue(settings, MakeArray(kind, [.. child.Elements().Select(entry => Read(entry, kind))]));
            else if (child != null && IsRecord(property.PropertyType))
                property.SetValue(settings, Read(child, property.PropertyType));
        }
        return settings;
    }

    private static object ReadValue(string text, Type type) => type.GetElementType() is { } kind
        ? MakeArray(kind, [.. text.Split(',', StringSplitOptions.TrimEntries | StringSplitOptions.RemoveEmptyEntries).Select(part => ValueText.Read(part, kind))])
        : ValueText.Read(text, type);

    private static bool IsRecord(Type type) => type is { IsClass: true, IsArray: false } && type != typeof(string);

    private static Array MakeArray(Type kind, object[] values)
    {
        var array = Array.CreateInstance(kind, values.Length);
        values.CopyTo(array, 0);
        return array;
    }
}

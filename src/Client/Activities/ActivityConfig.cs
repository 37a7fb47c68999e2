using System.Xml.Linq;

namespace Nuvra.Client.Activities;

/// <summary>Reads a game's settings.</summary>
public static class ActivityConfig
{
    /// <summary>
    /// A record with the attributes of an element in its properties of the same names, and with the child elements of those
    /// names where a property grows (<see cref="ScaledParameter"/>). What is missing keeps the property's own value.
    /// </summary>
    /// <exception cref="FormatException">A value does not fit its property, or nothing has that name.</exception>
    public static T Read<T>(XElement? element) where T : new()
    {
        var settings = new T();
        foreach (var attribute in element?.Attributes() ?? [])
        {
            var property = typeof(T).GetProperty(attribute.Name.LocalName) ?? throw new FormatException($"<{element!.Name}> has no {attribute.Name}");
            property.SetValue(settings, ValueText.Read(attribute.Value, property.PropertyType));
        }
        foreach (var property in typeof(T).GetProperties())
            if (property.PropertyType == typeof(ScaledParameter))
                property.SetValue(settings, new ScaledParameter(element?.Element(property.Name)));
        return settings;
    }
}

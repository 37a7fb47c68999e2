using System.Globalization;
using System.Text.Json;
using System.Text.Json.Nodes;

namespace Nuvra.Server;

/// <summary>Whether a value is what its readers expect.</summary>
internal delegate bool Validator(JsonNode? node);

/// <summary>
/// What players' data must look like. Other players' games read it too: one value of a wrong kind, and they could read
/// nothing of the whole answer.
/// </summary>
internal static class Schema
{
    private const int LongestText = 500;

    public static bool Text(JsonNode? node) => node == null || node.AsText() is { Length: <= LongestText };

    /// <summary>Where something must stand.</summary>
    public static bool Name(JsonNode? node) => node != null && Text(node);

    public static bool Integer(JsonNode? node) => node.AsInteger() is >= int.MinValue and <= int.MaxValue;

    public static bool Time(JsonNode? node) => node.AsInteger() != null;

    /// <summary>A date and time as text.</summary>
    public static bool Date(JsonNode? node) => DateTime.TryParse(node.AsText(), CultureInfo.InvariantCulture, out _);

    public static bool Number(JsonNode? node) => node is JsonValue value && value.TryGetValue<double>(out var number) && Math.Abs(number) < 1e15;

    /// <summary>What one can have.</summary>
    public static bool Amount(JsonNode? node) => Number(node) && node!.GetValue<double>() >= 0;

    public static bool Boolean(JsonNode? node) => node?.GetValueKind() is JsonValueKind.True or JsonValueKind.False;

    /// <summary>A place or a size.</summary>
    public static readonly Validator Vector = Record(("x", Number), ("y", Number), ("z", Number));

    /// <summary>Something that only its owner's game reads.</summary>
    public static bool Own(JsonNode? node) => node is JsonObject;

    public static Validator List(Validator isValid) => node => node is JsonArray list && list.All(entry => isValid(entry));

    /// <summary>An object with some of these members and no others: readers don't mind the case of a name, so a strange one could still reach them.</summary>
    public static Validator Record(params (string Name, Validator IsValid)[] members) => node =>
        node is JsonObject record && record.All(entry => Array.Exists(members, member => member.Name == entry.Key && member.IsValid(entry.Value)));
}

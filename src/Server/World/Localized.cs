using System.Text.Json.Nodes;

namespace Nuvra.Server;

/// <summary>Something that players read, in both languages.</summary>
internal sealed record Localized<T>(T English, T Hebrew)
{
    public T For(Connection player) => player.IsHebrew ? Hebrew : English;
}

/// <summary>In the world's files the Hebrew text of a "displayName" is the "displayName.he" beside it, and so with any other name.</summary>
internal static class Localized
{
    private const string Hebrew = ".he";

    public static Localized<T> Make<T>(JsonNode source, Func<JsonNode, T> make) => new(make(Translate(source, isHebrew: false)!), make(Translate(source, isHebrew: true)!));

    private static JsonNode? Translate(JsonNode? node, bool isHebrew) => node switch
    {
        JsonArray list => new JsonArray([.. list.Select(entry => Translate(entry, isHebrew))]),
        JsonObject record => new JsonObject(record.Where(static member => !member.Key.EndsWith(Hebrew, StringComparison.Ordinal))
            .Select(member => KeyValuePair.Create(member.Key, Translate(isHebrew && record[member.Key + Hebrew] is { } text ? text : member.Value, isHebrew)))),
        _ => node.Clone(),
    };
}

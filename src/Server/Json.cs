using System.Text.Encodings.Web;
using System.Text.Json;
using System.Text.Json.Nodes;

namespace Nuvra.Server;

/// <summary>How the server reads and writes JSON.</summary>
internal static class Json
{
    public static readonly JsonSerializerOptions Options = new() { Encoder = JavaScriptEncoder.UnsafeRelaxedJsonEscaping };

    private static readonly JsonDocumentOptions s_reading = new() { MaxDepth = 64 };

    public static JsonNode? Parse(string text) => JsonNode.Parse(text, documentOptions: s_reading);

    /// <summary>The node as a text, or none if it is something else.</summary>
    public static string? AsText(this JsonNode? node) => node is JsonValue value && value.TryGetValue<string>(out var text) ? text : null;

    public static long? AsWhole(this JsonNode? node) =>
        node is JsonValue value && value.TryGetValue<double>(out var number) && Math.Abs(number) < 1e15 ? (long)number : null;

    /// <summary>A copy that can be put into another document.</summary>
    public static JsonNode? Clone(this JsonNode? node) => node?.DeepClone();
}

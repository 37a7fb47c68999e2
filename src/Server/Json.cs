using System.Runtime.CompilerServices;
using System.Text.Encodings.Web;
using System.Text.Json;
using System.Text.Json.Nodes;
using System.Text.Json.Serialization;

namespace Nuvra.Server;

/// <summary>How the server reads and writes JSON.</summary>
internal static class Json
{
    public static readonly JsonSerializerOptions Options = new() { Encoder = JavaScriptEncoder.UnsafeRelaxedJsonEscaping };

    /// <summary>For files with records of the server's own: a member that is missing or unknown is a fault.</summary>
    public static readonly JsonSerializerOptions Strict = new(JsonSerializerDefaults.Web)
    {
        RespectRequiredConstructorParameters = true, RespectNullableAnnotations = true, UnmappedMemberHandling = JsonUnmappedMemberHandling.Disallow,
    };

    private const int Deepest = 64;

    private static readonly ConditionalWeakTable<JsonNode, Written> s_cache = [];

    private static readonly JsonDocumentOptions s_reading = new() { AllowDuplicateProperties = false };

    /// <summary>Fails with a <see cref="JsonException"/> for whatever could not be written again, or not be read by clients then.</summary>
    /// <param name="text">The JSON.</param>
    /// <param name="deepest">So many lists and records may lie in each other.</param>
    public static JsonNode? Parse(string text, int deepest = Deepest)
    {
        try
        {
            var node = JsonNode.Parse(text, documentOptions: s_reading with { MaxDepth = deepest });
            // Only an escaped letter can be half of one. In a text it shows when that is written.
            if (text.Contains("\\ud", StringComparison.OrdinalIgnoreCase))
                node?.ToJsonString(Options);
            return node;
        }
        catch (Exception fault) when (fault is InvalidOperationException or ArgumentException)
        {
            throw new JsonException("There is half a character in it", fault);
        }
    }

    /// <summary>The node as a text, or none if it is something else.</summary>
    public static string? AsText(this JsonNode? node)
    {
        try
        {
            return node is JsonValue value && value.TryGetValue<string>(out var text) ? text : null;
        }
        catch (InvalidOperationException)
        {
            // Half a character: no text.
            return null;
        }
    }

    /// <summary>The node as a whole number, or none if it is something else.</summary>
    public static long? AsInteger(this JsonNode? node) =>
        node is JsonValue value && value.TryGetValue<double>(out var number) && Math.Abs(number) < 1e15 && number == Math.Floor(number) ? (long)number : null;

    /// <summary>A copy that can be put into another document.</summary>
    public static JsonNode? Clone(this JsonNode? node) => node?.DeepClone();

    /// <summary>Stands for a node that never changes and goes out often: it is written once, where copies would be written each time.</summary>
    public static JsonNode Cached(this JsonNode node) => JsonValue.Create(s_cache.GetValue(node, static node => new Written(JsonSerializer.SerializeToUtf8Bytes(node, Options))))!;

    [JsonConverter(typeof(WrittenConverter))]
    private sealed record Written(byte[] Text);

    private sealed class WrittenConverter : JsonConverter<Written>
    {
        public override Written Read(ref Utf8JsonReader reader, Type type, JsonSerializerOptions options) => throw new NotSupportedException();

        public override void Write(Utf8JsonWriter writer, Written value, JsonSerializerOptions options) => writer.WriteRawValue(value.Text, skipInputValidation: true);
    }
}

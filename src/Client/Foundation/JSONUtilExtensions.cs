using Newtonsoft.Json;
using Newtonsoft.Json.Linq;

namespace Nuvra.Client.Foundation;

/// <summary>Turns records into JSON text and back. Names match exactly, or else without regard to case.</summary>
public static class JSONUtilExtensions
{
    private static readonly JsonSerializerSettings SETTINGS = new()
    {
        // A text that looks like a date stays a text, and a text never chooses which class is made of it.
        DateParseHandling = DateParseHandling.None,
        TypeNameHandling = TypeNameHandling.None,
        MetadataPropertyHandling = MetadataPropertyHandling.Ignore,
    };

    public static string AsJSON(this object? value, params JsonConverter[] converters) =>
        JsonConvert.SerializeObject(value, Formatting.None, With(converters));

    /// <summary>Fails with a <see cref="JsonException"/> for what is no JSON or does not fit the record.</summary>
    public static T? AsModel<T>(this string text, params JsonConverter[] converters) =>
        JsonConvert.DeserializeObject<T>(text, With(converters));

    public static T? AsModel<T>(this JToken token) => token.ToObject<T>(JsonSerializer.Create(SETTINGS));

    private static JsonSerializerSettings With(JsonConverter[] converters) =>
        converters.Length == 0 ? SETTINGS : new JsonSerializerSettings(SETTINGS) { Converters = converters };
}

/// <summary>Lets the JSON object itself decide which class derived from T is made of it.</summary>
public abstract class JsonCreationConverter<T> : JsonConverter where T : class
{
    /// <summary>Records are written in the ordinary way.</summary>
    public override bool CanWrite => false;

    public override bool CanConvert(Type objectType) => typeof(T).IsAssignableFrom(objectType);

    /// <summary>Makes an empty record of the fitting class, or none where there is none.</summary>
    protected abstract T? Create(Type objectType, JObject jsonObject);

    public override object? ReadJson(JsonReader reader, Type objectType, object? existingValue, JsonSerializer serializer)
    {
        if (reader.TokenType == JsonToken.Null)
            return null;
        var jsonObject = JObject.Load(reader);
        var record = Create(objectType, jsonObject) ?? throw new JsonSerializationException($"No kind of {typeof(T).Name} fits {jsonObject.ToString(Formatting.None)}");
        using var content = jsonObject.CreateReader();
        serializer.Populate(content, record);
        return record;
    }

    public override void WriteJson(JsonWriter writer, object? value, JsonSerializer serializer) => throw new NotSupportedException();
}

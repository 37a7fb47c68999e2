using Newtonsoft.Json;
using Newtonsoft.Json.Linq;

namespace Nuvra.Client.Net;

/// <summary>Asks a server for one operation, "area/operation".</summary>
public sealed class EventRequest(string eventName)
{
    /// <summary>Stamped when the request is sent.</summary>
    [JsonProperty(Order = 1)] public int reqId { get; set; }
    [JsonProperty(Order = 2)] public string type => "eventRequest";
    [JsonProperty(Order = 3)] public string eventName { get; } = eventName;
    [JsonProperty(Order = 4)] public Dictionary<string, object?> data { get; } = [];

    public EventRequest AddData(string key, object? value)
    {
        data.Add(key, value);
        return this;
    }
}

/// <summary>What every message of a server has.</summary>
public class Response
{
    /// <summary>The request that is answered.</summary>
    public int reqId { get; set; }
    public string? type { get; set; }
}

/// <summary>A good answer. Its data is still text; each caller reads it as a record of its own.</summary>
public sealed class EventResponse : Response
{
    [JsonIgnore] public string data { get; set; } = "";
}

public sealed class ErrorData
{
    public int code { get; set; }
    public string? msg { get; set; }
}

/// <summary>A refusal of the server, or a failure on the way to it.</summary>
public sealed class ErrorResponse : Response
{
    [JsonProperty(Required = Required.DisallowNull)] public ErrorData data { get; set; } = new();

    /// <summary>An answer that the client gives itself.</summary>
    public static ErrorResponse Make(int reqId, int code, string message) =>
        new() { reqId = reqId, type = "errorResponse", data = new ErrorData { code = code, msg = message } };
}

/// <summary>Gets either the answer or the error.</summary>
public delegate void ResponseHandler(EventRequest request, EventResponse? response, ErrorResponse? error);

/// <summary>Keeps an answer's data as the text that it came as; a text loses its quotes.</summary>
public sealed class EventResponseConverter : JsonConverter
{
    public override bool CanConvert(Type objectType) => objectType == typeof(EventResponse);

    public override object ReadJson(JsonReader reader, Type objectType, object? existingValue, JsonSerializer serializer)
    {
        var message = JObject.Load(reader);
        var data = message["data"] ?? throw new JsonSerializationException("The answer has no data");
        return new EventResponse
        {
            reqId = (int?)message["reqId"] ?? 0,
            type = (string?)message["type"],
            data = data.Type switch
            {
                JTokenType.Null => "",
                JTokenType.String => (string)data!,
                _ => data.ToString(Formatting.None),
            },
        };
    }

    public override void WriteJson(JsonWriter writer, object? value, JsonSerializer serializer) => throw new NotImplementedException();
}

/// <summary>The first message on a new connection.</summary>
public sealed class ConnectAcceptModel
{
    public string? type { get; set; }
    public GatewayTagModel? tag { get; set; }

    /// <summary>Where the player can get the newest version.</summary>
    public string? store { get; set; }
}

public sealed class GatewayTagModel
{
    /// <summary>Name of the server's environment.</summary>
    public string? Env { get; set; }
    public string? Platform { get; set; }
    public string? Version { get; set; }
}

/// <summary>Carries another message as text.</summary>
public sealed class MessageTransport
{
    [JsonConstructor]
    public MessageTransport(string type, string data)
    {
        this.type = type;
        this.data = data;
    }

    public MessageTransport(string type, object payload) : this(type, payload.AsJSON()) { }

    public string type { get; }
    public string data { get; }
}

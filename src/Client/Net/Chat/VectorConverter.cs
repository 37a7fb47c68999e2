using System.Numerics;
using Newtonsoft.Json;
using Newtonsoft.Json.Linq;

namespace Nuvra.Client.Chat;

/// <summary>Writes a point as {"x", "y", "z"}.</summary>
public sealed class VectorConverter : JsonConverter<Vector3>
{
    public override void WriteJson(JsonWriter writer, Vector3 value, JsonSerializer serializer) =>
        new JObject { ["x"] = value.X, ["y"] = value.Y, ["z"] = value.Z }.WriteTo(writer);

    public override Vector3 ReadJson(JsonReader reader, Type objectType, Vector3 existingValue, bool hasExistingValue, JsonSerializer serializer)
    {
        var point = JObject.Load(reader);
        return new Vector3((float?)point["x"] ?? 0, (float?)point["y"] ?? 0, (float?)point["z"] ?? 0);
    }
}

/// <summary>Writes a rotation as {"x", "y", "z", "w"}.</summary>
public sealed class RotationConverter : JsonConverter<Quaternion>
{
    public override void WriteJson(JsonWriter writer, Quaternion value, JsonSerializer serializer) =>
        new JObject { ["x"] = value.X, ["y"] = value.Y, ["z"] = value.Z, ["w"] = value.W }.WriteTo(writer);

    public override Quaternion ReadJson(JsonReader reader, Type objectType, Quaternion existingValue, bool hasExistingValue, JsonSerializer serializer)
    {
        var rotation = JObject.Load(reader);
        return new Quaternion((float?)rotation["x"] ?? 0, (float?)rotation["y"] ?? 0, (float?)rotation["z"] ?? 0, (float?)rotation["w"] ?? 0);
    }
}

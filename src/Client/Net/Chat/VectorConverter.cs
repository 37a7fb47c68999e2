/*
 * Converts vectors and quaternions to JSON objects and back. Writing builds a small object and
 * hands it to the writer. Reading loads the whole object first, so its fields may come in any
 * order, and passes each one through ReadNumber, which both converters share.
 */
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
        return new Vector3(ReadNumber(point, "x"), ReadNumber(point, "y"), ReadNumber(point, "z"));
    }

    /// <summary>Refuses what would spread through all that is calculated with it: it comes from other players.</summary>
    internal static float ReadNumber(JObject record, string name)
    {
        // A missing or null field counts as 0, so {"x": 2} reads as (2, 0, 0).
        var number = (float?)record[name] ?? 0;
        // A number too large for a float, such as 1e39, is infinity by now. Throwing gives up the
        // whole value, not just this field.
        return float.IsFinite(number) ? number : throw new JsonSerializationException($"'{name}' is no number");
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
        return new Quaternion(
            VectorConverter.ReadNumber(rotation, "x"), VectorConverter.ReadNumber(rotation, "y"), VectorConverter.ReadNumber(rotation, "z"), VectorConverter.ReadNumber(rotation, "w"));
    }
}

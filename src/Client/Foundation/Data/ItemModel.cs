using System.Numerics;
using Newtonsoft.Json;
using Newtonsoft.Json.Converters;
using Newtonsoft.Json.Linq;

namespace Nuvra.Client.Data;

/// <summary>Something a player can own. Everything refers to it by its <see cref="name"/>.</summary>
public class ItemModel
{
    public enum ItemType
    {
        Room = 0,
        Wearable = 1,
    }

    [JsonProperty("_id")] public string guid { get; set; } = "";
    [JsonConverter(typeof(StringEnumConverter))] public ItemType type { get; set; }
    public string name { get; set; } = "";
    public string displayName { get; set; } = "";

    /// <summary>Its model, "package:asset".</summary>
    public string asset { get; set; } = "";

    public string icon { get; set; } = "";

    /// <summary>Clips of the item while it is used and while it is not, and of the avatar that wears it.</summary>
    public string? animationActive { get; set; }
    public string? animationIdle { get; set; }
    public string? animationAvatar { get; set; }
    public string? animationIcon { get; set; }

    public PrerequisiteModel[] prerequisites { get; set; } = [];
}

/// <summary>Furniture.</summary>
public class RoomItemModel : ItemModel
{
    public RoomTypeDataModel typeData { get; set; } = new();
}

public sealed class RoomTypeDataModel
{
    public enum Placement
    {
        Floor = 0,
        Wall = 1,
    }

    [JsonConverter(typeof(StringEnumConverter))] public Placement placement { get; set; }
}

/// <summary>Something an avatar wears.</summary>
public class WearableItemModel : ItemModel
{
    public WearableItemModel() => type = ItemType.Wearable;

    public WearableTypeDataModel typeData { get; set; } = new();
}

public sealed class WearableTypeDataModel
{
    public enum Slot
    {
        Costume = 0,
        CostumeHead = 1,
        CostumeBody = 2,
        Hair = 3,
        Hat = 4,
        HairProp = 5,
        Earring = 6,
        FullMask = 7,
        ShortMask = 8,
        Sunglasses = 9,
        Mustache = 10,
        FullBody = 11,
        TopBody = 12,
        LowerBody = 13,
        Bracelet = 14,
        Shoes = 15,
        Back = 16,
        Car = 17,
        Root = 18,
    }

    public enum Side
    {
        Left = 0,
        Right = 1,
        Both = 2,
    }

    [JsonConverter(typeof(StringEnumConverter))] public Slot slot { get; set; }
    [JsonConverter(typeof(StringEnumConverter))] public Side side { get; set; }
}

/// <summary>A garment that a player designed: textures laid over a base garment.</summary>
public class CustomWearableItemModel : WearableItemModel
{
    /// <summary>One texture, in the order of the base model's materials.</summary>
    public sealed class CustomItemLayer
    {
        /// <summary>Name of a texture of the package "custom-items"; empty for none.</summary>
        public string? texName { get; set; }

        [JsonConverter(typeof(PointConverter))] public Vector2 texOffset { get; set; }
        [JsonConverter(typeof(PointConverter))] public Vector2 texScale { get; set; }
        [JsonIgnore] public Color color { get; set; }
    }

    /// <summary>Guid of the avatar that designed it.</summary>
    public string? ownerId { get; set; }

    /// <summary>Web address of the icon.</summary>
    public string? customIcon { get; set; }

    public CustomItemLayer[] layers { get; set; } = [];
    public long created { get; set; }
}

/// <summary>Chooses an item's class by its member "type".</summary>
public sealed class ItemModelConverter : JsonCreationConverter<ItemModel>
{
    protected override ItemModel? Create(Type objectType, JObject jsonObject) => ((string?)jsonObject["type"])?.ToLowerInvariant() switch
    {
        "room" => new RoomItemModel(),
        "wearable" => new WearableItemModel(),
        _ => null,
    };
}

/// <summary>Writes a point as {"x", "y"}.</summary>
public sealed class PointConverter : JsonConverter<Vector2>
{
    public override void WriteJson(JsonWriter writer, Vector2 value, JsonSerializer serializer) =>
        new JObject { ["x"] = value.X, ["y"] = value.Y }.WriteTo(writer);

    public override Vector2 ReadJson(JsonReader reader, Type objectType, Vector2 existingValue, bool hasExistingValue, JsonSerializer serializer)
    {
        var point = JObject.Load(reader);
        return new Vector2((float?)point["x"] ?? 0, (float?)point["y"] ?? 0);
    }
}

using System.Runtime.Serialization;
using Newtonsoft.Json;
using Newtonsoft.Json.Converters;

namespace Nuvra.Client.Data;

/// <summary>A clothes catalog: pages of bundles for sale.</summary>
public sealed class CatalogModel
{
    [JsonProperty("_id")] public string? guid { get; set; }
    public string? name { get; set; }
    public string? displayName { get; set; }
    public CatalogPageModel[] pages { get; set; } = [];
    public bool hasStartTime { get; set; }
    public bool hasEndTime { get; set; }
    public long startTime { get; set; }

    /// <summary>0 for a catalog without an end.</summary>
    public long endTime { get; set; }

    [JsonIgnore] public DateTime catalogStartDate { get; set; }
    [JsonIgnore] public DateTime catalogExpirationDate { get; set; }

    [OnDeserialized]
    private void ParseTimes(StreamingContext context)
    {
        catalogStartDate = Utils.DateTimeFromEpochMiliseconds(startTime);
        catalogExpirationDate = Utils.DateTimeFromEpochMiliseconds(endTime);
    }
}

public sealed class CatalogPageModel
{
    /// <summary>Layout of the page, whose named places the lists below fill.</summary>
    public string? template { get; set; }

    public string? title { get; set; }
    public CatalogPlacementModel[] texts { get; set; } = [];
    public CatalogPlacementModel[] images { get; set; } = [];
    public CatalogItemModel[] items { get; set; } = [];
}

/// <summary>A text or picture for a named place of a page.</summary>
public sealed class CatalogPlacementModel
{
    public string? id { get; set; }
    public string? value { get; set; }
}

/// <summary>A bundle for sale.</summary>
public sealed class CatalogItemModel
{
    /// <summary>Its place on the page.</summary>
    public string? id { get; set; }

    public bool showInfo { get; set; }
    public CurrencyModel[] price { get; set; } = [];

    /// <summary>Names of the items sold together.</summary>
    [JsonProperty("guids")] public string[] items { get; set; } = [];
}

/// <summary>A sticker. Everything refers to it by its <see cref="name"/>.</summary>
public sealed class EmoticonModel
{
    public enum ObtainabilityType
    {
        Unknown = 0,
        Gacha = 1,
        Game = 2,
        Mission = 3,
        Achievement = 4,
        Gift = 5,
        CoinHunt = 6,
    }

    public enum Rarity
    {
        Common = 0,
        Uncommon = 1,
        Rare = 2,
        Legendary = 3,
    }

    [JsonProperty("_id")] public string guid { get; set; } = "";
    public string name { get; set; } = "";
    public string displayName { get; set; } = "";
    public string spriteName { get; set; } = "";
    public string sound { get; set; } = "";
    public bool animated { get; set; }
    [JsonConverter(typeof(StringEnumConverter))] public ObtainabilityType acquisition { get; set; } = ObtainabilityType.Mission;
    [JsonConverter(typeof(StringEnumConverter))] public Rarity rarity { get; set; }
}

/// <summary>The sticker album.</summary>
public sealed class EmoticonCatalogModel
{
    [JsonProperty("_id")] public string? guid { get; set; }
    public string? name { get; set; }
    public string? displayName { get; set; }
    public EmoticonCatalogPageModel[] pages { get; set; } = [];
}

public sealed class EmoticonCatalogPageModel
{
    public string? template { get; set; }
    public string? title { get; set; }
    public CatalogPlacementModel[] images { get; set; } = [];
    public CatalogPlacementModel[] texts { get; set; } = [];
    public EmoticonCatalogItemModel[] items { get; set; } = [];

    /// <summary>The page's special sticker, or empty.</summary>
    public string? unlock { get; set; }
}

public sealed class EmoticonCatalogItemModel
{
    /// <summary>Its place on the page.</summary>
    public string id { get; set; } = "";

    /// <summary>The sticker.</summary>
    public string value { get; set; } = "";
}

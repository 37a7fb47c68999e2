using System.Xml;
using System.Xml.Linq;
using Newtonsoft.Json;
using Newtonsoft.Json.Converters;

namespace Nuvra.Client.Data;

/// <summary>One thing that a player receives.</summary>
[JsonObject(MemberSerialization.OptIn)]
public sealed class RewardModel : DataModel
{
    /// <summary>What <see cref="guid"/> names: an item (twice), a currency, a sticker, a level's zone group, a buff.</summary>
    public enum RewardType
    {
        Item = 0,
        Furniture = 1,
        Currency = 2,
        Emoticon = 3,
        XP = 4,
        Buff = 5,
    }

    public enum State
    {
        Loading = 0,
        Ready = 1,
        Error = 2,
    }

    /// <summary>So often the item's data is asked for again.</summary>
    public const int MAXIMUM_REQUEST_ATTEMPTS = 3;

    [JsonProperty("count")] private int m_count;
    private State m_state;
    private int m_requestAttempts;

    /// <summary>Boosts do not change the amount.</summary>
    [JsonProperty] public bool isIgnoreBuffs { get; set; }

    [JsonProperty, JsonConverter(typeof(StringEnumConverter))] public RewardType rewardType { get; set; } = RewardType.XP;
    [JsonProperty] public string? guid { get; set; }

    /// <summary>The item, once it is loaded.</summary>
    public ItemModel? itemData { get; set; }

    public bool ready => m_state == State.Ready;

    public State state => m_state;

    public override string defaultNodeName => "reward";

    /// <summary>The amount with the boosts of this moment.</summary>
    public int count
    {
        get
        {
            var boost = rewardType switch
            {
                RewardType.Currency => FindBoost(BuffsManager.BuffData.BuffType.CoinBoost),
                RewardType.XP => FindBoost(BuffsManager.BuffData.BuffType.XPBoost),
                _ => null,
            };
            return boost == null || isIgnoreBuffs ? m_count : (int)MathF.Round(m_count * boost.value);
        }
        set => m_count = value;
    }

    /// <summary>Begins to load what the reward needs to be shown and paid.</summary>
    public void Init()
    {
        if (rewardType is RewardType.Item or RewardType.Furniture)
            LoadItemData();
        else
            m_state = State.Ready;
    }

    public override void FromXML(XElement node)
    {
        guid = XMLHelper.GetAttributeString(node, "guid", "");
        rewardType = XMLHelper.GetAttributeEnum(node, "type", RewardType.Item);
        m_count = XMLHelper.GetAttributeInt(node, "count");
        Init();
    }

    public override void WriteXML(XmlWriter writer)
    {
        writer.WriteAttributeString("guid", guid);
        writer.WriteAttributeString("type", rewardType.ToString().ToLowerInvariant());
        writer.WriteAttributeString("count", XmlConvert.ToString(count));
    }

    private static BuffsManager.BuffData? FindBoost(BuffsManager.BuffData.BuffType type) =>
        BuffsManager.instance?.activeBuffsByType?.GetValueOrDefault(type);

    private void LoadItemData()
    {
        m_state = State.Loading;
        if (ItemManager.instance == null)
        {
            App.Log.Error("[RewardModel] Cannot load item data because ItemManager is not ready!");
            m_state = State.Error;
        }
        else if (string.IsNullOrEmpty(guid))
        {
            // The item manager would never answer.
            App.Log.Error("[RewardModel] An item reward names no item!");
            m_state = State.Error;
        }
        else
            ItemManager.instance.RequestItem(guid, OnItemLoaded, OnItemFailed);
    }

    private void OnItemLoaded(ItemModel? item)
    {
        itemData = item;
        m_state = State.Ready;
    }

    private void OnItemFailed(string? error)
    {
        App.Log.Warning($"[RewardModel] Could not load reward item data, retrying... (guid: {guid} error: {error})");
        if (m_requestAttempts < MAXIMUM_REQUEST_ATTEMPTS)
        {
            m_requestAttempts++;
            LoadItemData();
            return;
        }
        App.Log.Error($"[RewardModel] Could not load reward item data after {MAXIMUM_REQUEST_ATTEMPTS} attempts. (guid: {guid} error: {error})");
        m_state = State.Error;
    }
}

/// <summary>A requirement that zones, items, activities and buttons carry.</summary>
[JsonObject(MemberSerialization.OptIn)]
public sealed class PrerequisiteModel : DataModel
{
    public enum PrerequisiteType
    {
        /// <summary>At least the level <see cref="value"/> in the zone group <see cref="guid"/>.</summary>
        Level = 0,

        /// <summary>An account whose e-mail address is confirmed, if <see cref="value"/> is 1.</summary>
        Validation = 2,
    }

    [JsonProperty, JsonConverter(typeof(StringEnumConverter))] public PrerequisiteType type { get; set; }
    [JsonProperty] public string guid { get; set; } = "";
    [JsonProperty] public float value { get; set; }

    public override string defaultNodeName => "prerequisite";

    public override void FromXML(XElement node)
    {
        type = XMLHelper.GetChildEnum(node, "prereqType", PrerequisiteType.Level);
        value = XMLHelper.GetChildFloat(node, "value");
        guid = type == PrerequisiteType.Level ? XMLHelper.GetChildString(node, "guid", "")! : "";
    }

    public override void WriteXML(XmlWriter writer)
    {
        XMLHelper.PutChildEnum(writer, "prereqType", type);
        XMLHelper.PutChildObject(writer, "value", value);
        if (type == PrerequisiteType.Level)
            XMLHelper.PutChildObject(writer, "guid", guid);
    }
}

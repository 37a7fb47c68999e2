using System.Globalization;
using System.Xml;
using System.Xml.Linq;

namespace Nuvra.Client.Economy;

/// <summary>
/// Boosts that last a while: more experience, more coins, or quicker feet. One of each kind can run. When one was started
/// stands in the player's record, so it goes on while the player is away.
/// </summary>
public class BuffsManager : ManagerBase<BuffsManager>
{
    public enum State
    {
        Disabled = 0,
        LoadConfig = 1,
        Active = 2,
    }

    public sealed class BuffData
    {
        public enum BuffType
        {
            XPBoost = 0,
            CoinBoost = 1,
            SpeedBoost = 2,
        }

        public string guid { get; init; } = "";
        public string name { get; init; } = "";

        /// <summary>Seconds.</summary>
        public float duration { get; init; }

        /// <summary>Multiplies the amounts it boosts.</summary>
        public float value { get; init; }
        public BuffType buffType { get; init; }

        /// <summary>What it does, for players.</summary>
        public string effectName { get; init; } = "";
        public string rewardIconName { get; init; } = "";
        public string textureName { get; init; } = "";

        /// <summary>From top to bottom.</summary>
        public Color foregroundColor1 { get; init; }
        public Color foregroundColor2 { get; init; }
        public Color backgroundColor1 { get; init; }
        public Color backgroundColor2 { get; init; }

        /// <summary>Name of the number in the player's record that tells when it was started: seconds since 1970.</summary>
        internal string trackedEvent { get; init; } = "";
    }

    /// <summary>All boosts that there are.</summary>
    public sealed class BuffsConfig
    {
        public OrderedDictionary<string, BuffData> m_allBuffs { get; } = [];

        /// <summary>A fault ends the list, but what stands before it is good.</summary>
        public static BuffsConfig Read(TextAsset text)
        {
            var config = new BuffsConfig();
            try
            {
                foreach (var node in XMLHelper.LoadFromTextAsset(text)!.Elements("BuffsConfig").Elements("Buffs").Elements("Buff"))
                {
                    var buff = Read(node);
                    config.m_allBuffs.Add(buff.guid, buff);
                }
            }
            catch (Exception fault) when (fault is XmlException or FormatException or OverflowException or ArgumentException)
            {
                App.Log.Error($"[BuffManager] Could not read all boosts ({fault.Message})");
            }
            return config;
        }

        private static BuffData Read(XElement node)
        {
            var guid = XMLHelper.GetAttributeString(node, "guid", "")!;
            return new BuffData
            {
                guid = guid, trackedEvent = $"buff-id:{guid}",
                name = XMLHelper.GetAttributeString(node, "name", "")!,
                duration = XMLHelper.GetAttributeFloat(node, "duration"), value = XMLHelper.GetAttributeFloat(node, "value"),
                buffType = XMLHelper.GetAttributeEnum(node, "buffType", BuffData.BuffType.XPBoost),
                effectName = XMLHelper.GetAttributeString(node, "effectName", "")!,
                rewardIconName = XMLHelper.GetAttributeString(node, "rewardIconName", "")!,
                textureName = XMLHelper.GetAttributeString(node, "textureName", "")!,
                foregroundColor1 = XMLHelper.GetAttributeColor(node, "foregroundColor1"), foregroundColor2 = XMLHelper.GetAttributeColor(node, "foregroundColor2"),
                backgroundColor1 = XMLHelper.GetAttributeColor(node, "backgroundColor1"), backgroundColor2 = XMLHelper.GetAttributeColor(node, "backgroundColor2"),
            };
        }
    }

    private static readonly BuffData.BuffType[] TYPES = [BuffData.BuffType.XPBoost, BuffData.BuffType.CoinBoost, BuffData.BuffType.SpeedBoost];

    private AssetRequest? m_configRequest;
    private BuffsConfig? m_config;
    private State m_state;

    /// <summary>Whose boosts are active.</summary>
    private string? m_currentPlayer;

    /// <summary>The active boost of each kind, or none.</summary>
    public Dictionary<BuffData.BuffType, BuffData?>? activeBuffsByType { get; set; }

    public OrderedDictionary<string, BuffData>? allBuffs => m_config?.m_allBuffs;

    public bool ready => allBuffs != null && record != null;

    private static AvatarModel? record => Player.instance?.avatar?.data;

    /// <summary>The package with the boosts' texts and pictures.</summary>
    internal static string package => $"buffs-{Game.instance?.GetLocale(toLowerCase: true)}";

    protected override void OnInit()
    {
        activeBuffsByType = [];
        m_configRequest = PackageManager.instance!.GetAsset($"{package}:buffs-config");
        m_state = State.LoadConfig;
    }

    protected override void OnFrameStep()
    {
        if (m_state == State.LoadConfig && m_configRequest!.isComplete)
        {
            if (m_configRequest.result is TextAsset text)
                m_config = BuffsConfig.Read(text);
            else
                App.Log.Warning($"[BuffManager] Could not load config: {m_configRequest.errorMessage}");
            m_configRequest = null;
            m_state = State.Active;
            SetReady();
        }
        if (m_state == State.Active && ready)
            UpdateActiveBuffs(record!);
    }

    private void UpdateActiveBuffs(AvatarModel avatar)
    {
        var active = activeBuffsByType!;
        if (avatar.name != m_currentPlayer || active.Count == 0)
        {
            foreach (var type in TYPES)
                active[type] = null;
            m_currentPlayer = avatar.name;
        }
        foreach (var buff in allBuffs!.Values)
        {
            var left = GetBuffTimeLeft(buff);
            var isActive = active[buff.buffType] == buff;
            if (isActive && left <= TimeSpan.Zero)
            {
                App.Log.Info($"[BuffManager] Buff {buff.name} expired with time left {left}");
                active[buff.buffType] = null;
            }
            else if (!isActive && left > TimeSpan.Zero)
            {
                App.Log.Info($"[BuffManager] Buff {buff.name} activated for {TimeSpan.FromSeconds(buff.duration)} of which is left {left}");
                active[buff.buffType] = buff;
            }
        }
    }

    /// <summary>Starts a boost, or gives it its full time again. Another one of its kind ends for good.</summary>
    public void StartBuff(string buffId)
    {
        if (!ready)
        {
            App.Log.Warning($"[BuffManager] Could not start buff: {buffId}, buff list not initialized");
            return;
        }
        if (GetBuffFromID(buffId) is not { } buff)
        {
            App.Log.Warning($"[BuffManager] Could not start buff: {buffId}, buff not defined.");
            return;
        }
        var start = NuvraTime.steadySeconds;
        record!.SetTrackedEvent(buff.trackedEvent, start);
        if (activeBuffsByType!.GetValueOrDefault(buff.buffType) is { } other && other != buff)
            record.SetTrackedEvent(other.trackedEvent, 0);
        Player.instance!.Save();
        activeBuffsByType![buff.buffType] = buff;
        App.Log.Info($"[BuffManager] Set {buffId} at {start.ToString(CultureInfo.InvariantCulture)}");
    }

    public BuffData? GetBuffFromID(string? buffId) => buffId == null ? null : allBuffs?.GetValueOrDefault(buffId);

    /// <summary>Below zero when it has run out.</summary>
    public TimeSpan GetBuffTimeLeft(BuffData? buff)
    {
        if (buff == null || record is not { } avatar)
            return TimeSpan.Zero;
        var passed = NuvraTime.steadyNow - DateTime.UnixEpoch.AddSeconds((uint)avatar.GetTrackedEvent(buff.trackedEvent));
        // A clock that was wrong for a day must not make a boost last for years.
        return passed < -NuvraTime.LONGEST_SLIP ? TimeSpan.Zero : TimeSpan.FromSeconds(buff.duration) - passed;
    }
}

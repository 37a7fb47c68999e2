namespace Nuvra.Client.Economy;

/// <summary>NOT BUILT YET: boosts that last a while. None is ever active.</summary>
public class BuffsManager : ManagerBase
{
    public sealed class BuffData
    {
        public enum BuffType
        {
            XPBoost = 0,
            CoinBoost = 1,
            SpeedBoost = 2,
        }

        /// <summary>Multiplies the amounts it boosts.</summary>
        public float value { get; init; }

        /// <summary>What it does, for players.</summary>
        public string effectName { get; init; } = "";
        public string rewardIconName { get; init; } = "";
    }

    public static BuffsManager? instance { get; private set; }

    /// <summary>The active boost of each kind, or none.</summary>
    public IReadOnlyDictionary<BuffData.BuffType, BuffData?>? activeBuffsByType { get; protected set; }

    protected override void OnInit() => SetReady();

    protected override void CreateGlobalInstance() => instance = this;

    public void StartBuff(string id) { }

    public virtual BuffData? GetBuffFromID(string? id) => null;
}

/// <summary>NOT BUILT YET: shows the active boosts. It stays hidden.</summary>
public class BuffsWidget : Component
{
    public void Init() => Object.Active = false;
}

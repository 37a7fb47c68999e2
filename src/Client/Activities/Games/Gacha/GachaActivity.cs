using System.Xml.Linq;

namespace Nuvra.Activities.Gacha;

/// <summary>The prize machine: coins for a spin, and something nice from each. It has no score and no result.</summary>
public class GachaActivity : ActivityBase
{
    public enum State
    {
        Disabled = 0,
        Loading = 1,
        Enabled = 2,
    }

    private readonly List<RewardModel> m_rewards = [];
    private readonly List<AssetRequest> m_assetRequests = [];
    private string[] m_packages = [];
    private State m_state;

    public GachaConfig Settings { get; private set; } = new();
    public GachaSounds Sounds { get; private set; } = new();

    /// <summary>What the reel shows, each as often as it is there.</summary>
    public List<RewardModel> GachaRewards => m_rewards;

    protected override string reportName => "gacha";

    protected override void Init(XDocument config)
    {
        Settings = ActivityConfig.Read<GachaConfig>(config.Root!.Element("Config"));
        Sounds = ActivityConfig.Read<GachaSounds>(config.Root.Element("SoundIds"));
        m_rewards.AddRange(ReadRewards(config.Root));
        if (m_rewards.Count == 0)
            throw new FormatException("the machine holds no prizes");
        var icons = m_rewards.Where(static reward => reward.rewardType == RewardModel.RewardType.Item).Select(static reward => $"avatar-icons:Icon_{reward.guid}").Distinct().ToList();
        // The reel asks for them again with each spin, and the figure dresses again with each play; neither should wait then.
        m_packages = PackageManager.instance!.HoldInstead(m_packages, [.. icons, "wearables:"]);
        m_assetRequests.AddRange(icons.Select(static icon => PackageManager.instance!.GetAsset(icon)));
        m_state = State.Loading;
    }

    /// <summary>All prizes of a machine; those that name nothing are passed over.</summary>
    internal static IEnumerable<RewardModel> ReadRewards(XElement root)
    {
        foreach (var entry in root.Elements("Rewards").Elements("Reward"))
            if (XMLHelper.GetAttributeString(entry, "guid", "") is not { Length: > 0 })
                App.Log.Warning($"[GachaActivity] A prize names nothing: {entry}");
            else
                for (var i = XMLHelper.GetAttributeInt(entry, "freq", 1); i > 0; i--)
                    yield return DataCollection.Read<RewardModel>(entry);
    }

    protected override void OnFrameStep()
    {
        if (m_state != State.Loading || m_assetRequests.Exists(static request => !request.isComplete) || m_rewards.Exists(static reward => reward.state == RewardModel.State.Loading))
            return;
        // What the server does not know could be won, but not be kept.
        m_rewards.RemoveAll(static reward => !reward.ready);
        // An empty machine would take coins for nothing. It never opens, and its player is sent back.
        if (m_rewards.Count == 0)
            return;
        m_state = State.Enabled;
        m_menuManager!.SetScreen("GachaScreen");
        DispatchLoadingComplete();
    }

    protected override void Reset() => m_menuManager!.SetScreen("GachaScreen");

    protected override void Cleanup() => m_packages = PackageManager.instance?.HoldInstead(m_packages, []) ?? [];

    public void Finished() => DispatchActivityComplete(aborted: true);
}

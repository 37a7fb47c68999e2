using System.Xml;
using System.Xml.Linq;

namespace Nuvra.Client.Economy;

/// <summary>Knows what each new level brings.</summary>
public class PlayerLevelUpRewardsManager : ManagerBase<PlayerLevelUpRewardsManager>
{
    public enum State
    {
        Disabled = 0,
        Initializing = 1,
        ParsingConfig = 2,
        Ready = 3,
    }

    /// <summary>What one level brings.</summary>
    public sealed record LevelUpData(int Rank, IReadOnlyDictionary<LevelUpData.RewardTier, RewardModel[]> Rewards, string ImagePath)
    {
        public enum RewardTier
        {
            Normal = 0,

            /// <summary>In place of the normal ones.</summary>
            Bonus = 1,
        }

        public RewardModel[] GetRewards() => Rewards[RewardTier.Bonus] is { Length: > 0 } bonus ? bonus : Rewards[RewardTier.Normal];
    }

    /// <summary>In place of a level: the one that the player has.</summary>
    private const int CURRENT_RANK = -1;

    private LevelUpData[] m_levels = [];
    private State m_state;
    private AssetRequest? m_configRequest;
    private AssetRequest? m_itemRequest;
    private AssetRequest? m_textureRequest;
    private Template? m_itemTemplate;
    private Template? m_textureTemplate;

    /// <summary>Otherwise their file did not come, and whoever rises gets the rewards another day.</summary>
    public bool knowsRewards => m_levels.Length > 0;

    protected override void OnInit()
    {
        var locale = Game.instance?.GetLocale(toLowerCase: true);
        var package = locale == "he_il" ? "ui_popups" : $"ui_popups_{locale}";
        m_levels = [];
        m_configRequest = PackageManager.instance!.GetAsset(DataPaths.Find("rank-popup-config"));
        m_itemRequest = PackageManager.instance!.GetAsset($"{package}:RankUpPopup/LevelRewardItem");
        m_textureRequest = PackageManager.instance!.GetAsset($"{package}:RankUpPopup/UnlockedTexture");
        m_state = State.Initializing;
    }

    protected override void OnFrameStep()
    {
        if (m_state != State.Initializing || !(m_configRequest!.isComplete && m_itemRequest!.isComplete && m_textureRequest!.isComplete))
            return;
        m_itemTemplate = m_itemRequest.result as Template;
        m_textureTemplate = m_textureRequest.result as Template;
        if (m_configRequest.result is TextAsset text)
            Read(text);
        // Whatever is missing: one can play without it.
        m_state = State.Ready;
        SetReady();
    }

    private void Read(TextAsset text)
    {
        try
        {
            m_levels = [.. XMLHelper.LoadFromTextAsset(text)!.Elements("Levels").Elements("Level").Select(static level => new LevelUpData(
                XMLHelper.GetChildInt(level, "Rank"),
                new Dictionary<LevelUpData.RewardTier, RewardModel[]>
                {
                    [LevelUpData.RewardTier.Normal] = ReadRewards(level.Element("Rewards")),
                    [LevelUpData.RewardTier.Bonus] = ReadRewards(level.Element("BonusRewards")),
                },
                XMLHelper.GetChildString(level, "Image", "")!))];
        }
        catch (Exception fault) when (fault is XmlException or FormatException or OverflowException)
        {
            App.Log.Error($"[PlayerLevelUpRewardsManager] Could not read the rewards of levels ({fault.Message})");
        }
    }

    private static RewardModel[] ReadRewards(XElement? list) => list == null ? [] : DataCollection.GetCollection<RewardModel>(list);

    /// <summary>A tile for each reward of a level.</summary>
    public SceneObject[] GetRewardObjects(int rewardsForRank = CURRENT_RANK) =>
        m_itemTemplate == null ? [] : [.. (Find(rewardsForRank)?.GetRewards() ?? []).Select(reward =>
        {
            var tile = m_itemTemplate.Make(Stage);
            tile.Require<LevelUpReward>().Init(reward);
            return tile;
        })];

    /// <summary>A picture of what the level opens, if it opens something.</summary>
    public SceneObject? GetImage(int rank)
    {
        if (m_textureTemplate == null || Find(rank) is not { ImagePath.Length: > 0 } data)
            return null;
        var picture = m_textureTemplate.Make(Stage);
        picture.Require<LevelUpTexture>().Init(data.ImagePath);
        return picture;
    }

    public void GiveRewards(int rank)
    {
        if (Find(rank) is { } data)
            Player.instance?.GiveRewards(data.GetRewards());
    }

    private LevelUpData? Find(int rank)
    {
        var level = rank == CURRENT_RANK ? Player.instance?.avatar?.data?.GetRank() : rank;
        return Array.Find(m_levels, data => data.Rank == level);
    }
}

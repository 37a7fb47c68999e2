using System.Globalization;

namespace Nuvra.Client.Activities;

/// <summary>The picture and the amount or name of one thing that a player has won.</summary>
public abstract class RewardTile : Component
{
    [Bind] private PictureWidget m_itemIcon = null!;
    [Bind("ItemName")] private Label m_itemNameLabel = null!;
    [Bind] private SpriteWidget m_emoticonSprite = null!;
    [Bind("Coin")] private SpriteWidget m_coinSprite = null!;
    [Bind] private SceneObject m_itemGlow = null!;
    private AssetRequest? m_iconRequest;

    public PictureWidget ItemIcon => m_itemIcon;
    public Label ItemNameLabel => m_itemNameLabel;
    public SpriteWidget EmoticonSprite => m_emoticonSprite;
    public SpriteWidget CoinSprite => m_coinSprite;
    public SceneObject ItemGlow => m_itemGlow;

    /// <summary>Shows a reward; false for a kind that has no picture.</summary>
    /// <param name="reward">What was won.</param>
    /// <param name="count">The amount that is told.</param>
    protected bool Show(RewardModel reward, int count)
    {
        m_coinSprite.Object.Active = m_emoticonSprite.Object.Active = false;
        m_itemNameLabel.Text = "";
        switch (reward.rewardType)
        {
            case RewardModel.RewardType.Currency when reward.guid == "coins":
                ShowAmount("general_coin_icon", count);
                return true;
            case RewardModel.RewardType.XP:
                ShowAmount(FindLevelSprite(reward.guid), count);
                return true;
            case RewardModel.RewardType.Emoticon:
                m_emoticonSprite.Object.Active = true;
                m_emoticonSprite.Atlas = EmoticonManager.instance?.pictures ?? m_emoticonSprite.Atlas;
                m_emoticonSprite.Name = reward.guid ?? "";
                StringManager.SetText(m_itemNameLabel, "SCREEN_ACTIVITY_OVER__EMOTICON_LABEL");
                return true;
            case RewardModel.RewardType.Buff when BuffsManager.instance?.GetBuffFromID(reward.guid) is { } buff:
                ShowPicture(buff.effectName, $"{BuffsManager.package}:{buff.rewardIconName}");
                return true;
            case RewardModel.RewardType.Item or RewardModel.RewardType.Furniture when reward.itemData is { } item:
                ShowPicture(item.displayName, item.icon);
                return true;
            default:
                return false;
        }
    }

    protected override void OnFrameStep()
    {
        if (m_iconRequest is not { isComplete: true })
            return;
        if (m_iconRequest.result is Texture picture)
            m_itemIcon.Texture = picture;
        else
            App.Log.Warning($"Could not load asset: {m_iconRequest.errorMessage}");
        m_iconRequest = null;
    }

    private void ShowAmount(string sprite, int count)
    {
        m_coinSprite.Object.Active = true;
        m_coinSprite.Name = sprite;
        m_itemNameLabel.Text = count.ToString(CultureInfo.InvariantCulture);
    }

    private void ShowPicture(string name, string icon)
    {
        HebrewInput.SetLabel(m_itemNameLabel, name);
        m_iconRequest = PackageManager.instance!.GetAsset(icon);
    }

    /// <summary>Each city has stars of its own.</summary>
    internal static string FindLevelSprite(string? zoneGroup) =>
        zoneGroup is "london" or "viz" or "kruger" or "devad" or "ruvuzizur" or "hollywood" ? $"{zoneGroup}_stars" : "xp_icon";
}

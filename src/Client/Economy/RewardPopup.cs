/*
 * Presents a single reward in a popup. A derived class such as RezizuRewardPopup writes the texts
 * and calls ShowReward from OnShow; that clears the place and either draws the reward at once or
 * starts a request. OnUpdate polls the requests: an item needs two in a row, first its data and
 * then the icon named there, while a buff needs only the icon.
 */
using System.Globalization;

namespace Nuvra.Client.Economy;

/// <summary>Shows one thing that the player has been given.</summary>
public abstract class RewardPopup : PopupBase
{
    [Bind] protected Label m_messageLabel = null!;
    [Bind] protected Label m_messageLabel2 = null!;
    [Bind] protected Label m_okLabel = null!;
    [Bind] private Label m_rewardLabel = null!;
    [Bind] private PictureWidget m_rewardTexture = null!;
    [Bind] private SpriteWidget m_rewardSprite = null!;
    [Bind] private UIStickerElement m_rewardEmoticon = null!;
    [Bind] private SceneObject m_loading = null!;
    private ItemRequest? m_rewardDataRequest;
    private AssetRequest? m_rewardIconRequest;

    protected override void OnInit() { }

    protected override void OnHide() { }

    /// <param name="reward">None leaves the place empty.</param>
    protected void ShowReward(RewardModel? reward)
    {
        // Dropping the old requests keeps a late answer from putting the last reward's picture
        // over the new one.
        m_rewardDataRequest = null;
        m_rewardIconRequest = null;
        // These parts go off together here, so each case below switches on only what it needs.
        m_rewardTexture.Object.Active = m_rewardSprite.Object.Active = m_rewardEmoticon.Object.Active = m_loading.Active = false;
        m_rewardLabel.Text = "";
        var guid = reward?.guid ?? "";
        switch (reward?.rewardType)
        {
            case RewardModel.RewardType.Item or RewardModel.RewardType.Furniture:
                // The name and the icon are known only when the data arrives, so OnUpdate goes on
                // from here; the loading sign covers both waits.
                m_rewardDataRequest = ItemManager.instance?.RequestItem(guid);
                m_loading.Active = true;
                break;
            case RewardModel.RewardType.Currency:
                ShowAmount("general_coin_icon", reward.count);
                break;
            case RewardModel.RewardType.XP:
                ShowAmount(RewardTile.FindLevelSprite(guid), reward.count);
                break;
            case RewardModel.RewardType.Emoticon:
                m_rewardEmoticon.Object.Active = true;
                m_rewardEmoticon.Init(guid);
                m_rewardLabel.Text = StringManager.Format(EmoticonManager.instance?.GetEmoticon(guid)?.displayName ?? "");
                break;
            // Matches only when the buff is found, and has to stand before the plain Buff case,
            // which takes unknown ids and logs them.
            case RewardModel.RewardType.Buff when BuffsManager.instance?.GetBuffFromID(guid) is { } buff:
                m_rewardLabel.Text = HebrewInput.HebrewFix(buff.name);
                LoadIcon($"{BuffsManager.package}:{buff.rewardIconName}");
                break;
            case RewardModel.RewardType.Buff:
                App.Log.Warning($"[{GetType().Name}] Could not load buff icon for buff ID: {guid}");
                break;
        }
    }

    private void ShowAmount(string sprite, int count)
    {
        m_rewardSprite.Object.Active = true;
        m_rewardSprite.Name = sprite;
        m_rewardLabel.Text = count.ToString(CultureInfo.InvariantCulture);
    }

    private void LoadIcon(string asset)
    {
        m_rewardIconRequest = PackageManager.instance!.GetAsset(asset);
        m_loading.Active = true;
    }

    /// <summary>
    /// Data and icon can both be handled in one call, if the icon is complete as soon as LoadIcon
    /// has asked for it.
    /// </summary>
    protected override void OnUpdate()
    {
        if (m_rewardDataRequest is { isComplete: true } data)
        {
            // Each request is cleared once it is complete, so its result is used a single time.
            m_rewardDataRequest = null;
            if (data.result is { } item)
            {
                m_rewardLabel.Text = HebrewInput.HebrewFix(item.displayName);
                LoadIcon(item.icon);
            }
        }
        if (m_rewardIconRequest is not { isComplete: true } icon)
            return;
        m_rewardIconRequest = null;
        if (icon.result is not Texture picture)
            return;
        m_rewardTexture.Texture = picture;
        m_rewardTexture.Object.Active = true;
        m_loading.Active = false;
    }

    protected override void OnButtonClicked(string name)
    {
        if (name == "OkButton")
            m_popupManager?.Back();
    }
}

/// <summary>Shows what was in the crate.</summary>
public class RezizuRewardPopup : RewardPopup
{
    protected override void OnShow(string? param)
    {
        HebrewInput.SetLabelReversed(StringManager.Format("LOOTBOX_POPUP_TITLE"), ref m_messageLabel);
        HebrewInput.SetLabelReversed(StringManager.Format("LOOTBOX_POPUP_TITLE2"), ref m_messageLabel2);
        HebrewInput.SetLabelReversed(StringManager.Format("LOOTBOX_POPUP_BUTTON"), ref m_okLabel);
        var manager = TimedLootboxManager.instance;
        // Takes what was collected, else the next reward, else the fallback. Without a manager all
        // three are null, and ShowReward leaves the place empty.
        ShowReward((manager?.collected ?? manager?.GetNextReward() ?? manager?.GetFallbackReward())?.reward);
    }
}

/*
 * Shows one day's reward as a picture with a line of text, and tells through ready when it can be
 * seen. Init hides the widgets and has SetRewardIcon write the label and, for items and buffs, ask
 * for a texture. OnFrameStep then waits for that request, and ShowIcon turns on the widget that
 * suits the reward's type. Rewards that need no texture become ready in the next frame step. A
 * failed load ends in Ready as well, so a missing picture does not hold up whoever waits.
 */
using System.Globalization;

namespace Nuvra.Client.Economy;

/// <summary>The picture of what one day brings, with a line below it.</summary>
public class DailyBonusItem : Component
{
    public enum State
    {
        Disabled = 0,
        Loading = 1,
        Ready = 2,
    }

    public const string SPRITE_NAME_COIN = "coins_icon_big";
    public const string SPRITE_NAME_GENERALXP = "xp_icon";
    public const string SPRITE_NAME_LOCALXP_SUFFIX = "_stars";

    [Bind] private SpriteWidget m_itemSprite = null!;
    [Bind] private PictureWidget m_itemTexture = null!;
    [Bind] private SpriteWidget m_itemEmoticonSprite = null!;
    [Bind] private Label m_itemLabel = null!;
    [Bind] private SceneObject m_loader = null!;
    private DailyBonusReward? m_dailyBonusReward;
    /// <summary>
    /// Set while a texture is awaited. Null during Loading is the signal that the result can be
    /// shown.
    /// </summary>
    private AssetRequest? m_iconRequest;
    private State m_state;

    public bool ready => m_state == State.Ready;

    /// <summary>
    /// Hidden stands in when there is no reward, which keeps the loader off in an empty place.
    /// </summary>
    public DailyBonusReward.DisplayType displayType => m_dailyBonusReward?.displayType ?? DailyBonusReward.DisplayType.Hidden;

    public RewardModel? rewardModel => m_dailyBonusReward?.reward;

    /// <param name="reward">None leaves the place empty.</param>
    public void Init(DailyBonusReward? reward)
    {
        // Must be set first: displayType and rewardModel below both read from it.
        m_dailyBonusReward = reward;
        m_itemLabel.Object.Active = m_itemSprite.Object.Active = m_itemTexture.Object.Active = m_itemEmoticonSprite.Object.Active = false;
        m_loader.Active = displayType != DailyBonusReward.DisplayType.Hidden;
        if (rewardModel is { } model)
            SetRewardIcon(model);
        // Set without a reward, too, so that an empty place also passes through ShowIcon and
        // counts as ready.
        m_state = State.Loading;
    }

    private void SetRewardIcon(RewardModel reward)
    {
        m_itemLabel.Object.Active = true;
        switch (reward.rewardType)
        {
            case RewardModel.RewardType.Item when reward.itemData is { } item:
                App.Log.Info($"[DailyBonusItem] Loading {item.icon}");
                m_iconRequest = PackageManager.instance!.GetAsset(item.icon);
                HebrewInput.SetLabel(m_itemLabel, item.displayName);
                break;
            case RewardModel.RewardType.Currency:
                m_itemSprite.Name = SPRITE_NAME_COIN;
                var coins = StringManager.Format("SCREEN_DAILY_BONUS__COINS");
                var count = reward.count.ToString(CultureInfo.InvariantCulture);
                // A count of 50 gives the number and then the word; for he_IL the word comes
                // first.
                m_itemLabel.Text = Game.instance?.GetLocale() == "he_IL" ? $"{coins} {count}" : $"{count} {coins}";
                break;
            case RewardModel.RewardType.Emoticon:
                m_itemEmoticonSprite.Atlas = EmoticonManager.instance?.pictures ?? m_itemEmoticonSprite.Atlas;
                m_itemEmoticonSprite.Name = reward.guid ?? "";
                HebrewInput.SetLabelReversed(StringManager.Format("SCREEN_ACTIVITY_OVER__EMOTICON_LABEL"), ref m_itemLabel);
                break;
            case RewardModel.RewardType.XP:
                // The general level has a fixed sprite. Any other guid becomes part of the name,
                // so "abc" gives "abc_stars".
                m_itemSprite.Name = reward.guid == AvatarModel.GENERAL_LEVEL ? SPRITE_NAME_GENERALXP : reward.guid + SPRITE_NAME_LOCALXP_SUFFIX;
                m_itemLabel.Text = reward.count.ToString(CultureInfo.InvariantCulture);
                break;
            case RewardModel.RewardType.Buff when BuffsManager.instance?.GetBuffFromID(reward.guid) is { } buff:
                m_iconRequest = PackageManager.instance!.GetAsset($"{BuffsManager.package}:{buff.rewardIconName}");
                HebrewInput.SetLabel(m_itemLabel, buff.name);
                break;
            // Reached only when the lookup in the case above found no buff.
            case RewardModel.RewardType.Buff:
                App.Log.Warning($"[DailyBonusItem] Could not load buff icon for buff ID: {reward.guid}");
                break;
        }
    }

    protected override void OnFrameStep()
    {
        if (m_state != State.Loading)
            return;
        // Both tests run in one step: TakeIcon clears the request, so the second test succeeds at
        // once and no further frame is lost.
        if (m_iconRequest is { isComplete: true })
            TakeIcon(m_iconRequest);
        if (m_iconRequest == null)
            ShowIcon();
    }

    private void TakeIcon(AssetRequest request)
    {
        App.Log.Info("[DailyBonusItem] Item loaded...");
        App.Log.Info(request.state == AsyncState.Success ? "[DailyBonusItem] Item loaded fine." : "[DailyBonusItem] Item loading failed.");
        if (request.result is Texture icon)
            m_itemTexture.Texture = icon;
        // Dropped after a failure as well, or the item would stay in Loading.
        m_iconRequest = null;
    }

    private void ShowIcon()
    {
        m_state = State.Ready;
        m_loader.Active = false;
        if (rewardModel is not { rewardType: var type })
            return;
        m_itemTexture.Object.Active = type is RewardModel.RewardType.Item or RewardModel.RewardType.Furniture or RewardModel.RewardType.Buff;
        m_itemSprite.Object.Active = type is RewardModel.RewardType.Currency or RewardModel.RewardType.XP;
        m_itemEmoticonSprite.Object.Active = type == RewardModel.RewardType.Emoticon;
    }
}

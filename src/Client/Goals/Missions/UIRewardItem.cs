using System.Globalization;

namespace Nuvra.Client.Goals;

/// <summary>A reward that can be had: its picture, with its name or amount.</summary>
public class UIRewardItem : Component
{
    [Bind] private SpriteWidget m_rewardSprite = null!;
    [Bind] private SpriteWidget m_emoticonSprite = null!;
    [Bind] private PictureWidget m_rewardTexture = null!;
    [Bind] private Label m_rewardLabel = null!;
    [Bind] private SceneObject m_rotatingLoader = null!;

    public void Init(SceneObject parent, RewardModel reward)
    {
        if (Object.Parent != parent)
            Object.SetParent(parent, Keep.Nothing);
        m_rewardSprite.Object.Active = m_emoticonSprite.Object.Active = m_rewardTexture.Object.Active = false;
        m_rotatingLoader.Active = true;
        m_rewardLabel.Text = "";
        var id = reward.guid ?? "";
        switch (reward.rewardType)
        {
            case RewardModel.RewardType.Item or RewardModel.RewardType.Furniture:
                ItemManager.instance?.RequestItem(
                    id,
                    item => ShowPicture(item!.displayName ?? "", item.icon),
                    error => App.Log.Warning($"[UIRewardItem] Could not load reward item {id}: {error}"));
                break;
            case RewardModel.RewardType.Currency:
                ShowAmount(m_rewardSprite.Name, reward.count);
                break;
            case RewardModel.RewardType.XP:
                ShowAmount(RewardTile.FindLevelSprite(id), reward.count);
                break;
            case RewardModel.RewardType.Emoticon:
                m_emoticonSprite.Atlas = EmoticonManager.instance?.pictures ?? m_emoticonSprite.Atlas;
                m_emoticonSprite.Name = id;
                m_emoticonSprite.Object.Active = true;
                m_rotatingLoader.Active = false;
                StringManager.SetText(m_rewardLabel, "SCREEN_ACTIVITY_OVER__EMOTICON_LABEL");
                break;
            case RewardModel.RewardType.Buff when BuffsManager.instance?.GetBuffFromID(id) is { } buff:
                ShowPicture(buff.name, $"{BuffsManager.package}:{buff.rewardIconName}");
                break;
            case RewardModel.RewardType.Buff:
                App.Log.Warning($"[UIRewardItem] Could not load buff icon for buff ID: {id}");
                break;
        }
    }

    private void ShowAmount(string sprite, int count)
    {
        m_rewardSprite.Name = sprite;
        m_rewardSprite.Object.Active = true;
        m_rotatingLoader.Active = false;
        HebrewInput.SetLabelReversed(count.ToString(CultureInfo.InvariantCulture), ref m_rewardLabel);
    }

    private void ShowPicture(string name, string icon)
    {
        // The list may have been made anew before its items came.
        if (Destroyed)
            return;
        HebrewInput.SetLabel(m_rewardLabel, name);
        PackageManager.instance!.GetAsset(
            icon,
            picture =>
            {
                if (Destroyed)
                    return;
                m_rewardTexture.Texture = picture as Texture;
                m_rewardTexture.Object.Active = true;
                m_rotatingLoader.Active = false;
            },
            error => App.Log.Warning($"[UIRewardItem] Could not load icon {icon}: {error}"));
    }
}

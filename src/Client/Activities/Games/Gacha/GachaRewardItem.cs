namespace Nuvra.Activities.Gacha;

/// <summary>One prize on the reel.</summary>
public class GachaRewardItem : RewardTile
{
    private static readonly Color[] s_colors = [.. new[] { "#FF9DBB", "#FFD25E", "#7FCDFF", "#93EC70", "#B6A2FF", "#FFB36B", "#7CE6D8" }.Select(static color => Color.Parse(color))];

    [Bind(".")] private Panel m_panel = null!;
    [Bind] private SpriteWidget m_gachaBackground = null!;
    [Bind] private SceneObject m_gachaSelectedGlow = null!;

    public RewardModel RewardModel { get; private set; } = new();

    public void Init(RewardModel reward)
    {
        RewardModel = reward;
        Object.Name = $"Reward - {reward.rewardType}: {reward.guid}";
        m_gachaBackground.Color = s_colors[Stage.Random.Range(0, s_colors.Length)];
        SetSelected(false);
        ItemIcon.Object.Active = reward.rewardType == RewardModel.RewardType.Item;
        Show(reward, reward.count);
        // Its bright card is background enough.
        if (reward.rewardType == RewardModel.RewardType.Currency)
            CoinSprite.Name = "coin_no_background";
    }

    /// <summary>The chosen one shines before everything else.</summary>
    public void SetSelected(bool selected)
    {
        m_gachaSelectedGlow.Active = selected;
        m_panel.Depth = selected ? 20 : 0;
    }

    /// <summary>The player has this already, and gets coins for it.</summary>
    public void ShowPriceBack(int coins)
    {
        var label = ItemNameLabel;
        HebrewInput.SetLabelReversed(StringManager.Format("GACHA__PRICE_BACK", coins), ref label);
    }
}

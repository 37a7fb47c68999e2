namespace Nuvra.Client.Economy;

/// <summary>One reward of a new level, or of a game for two.</summary>
public class LevelUpReward : RewardTile
{
    public void Init(RewardModel reward) => Show(reward, reward.count);
}

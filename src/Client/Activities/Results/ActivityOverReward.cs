namespace Nuvra.Client.Activities;

/// <summary>One reward on the result screen.</summary>
public class ActivityOverReward : RewardTile
{
    public void Init() => ItemGlow.Active = true;

    /// <inheritdoc cref="RewardTile.Show"/>
    public new bool Show(RewardModel reward, int count) => base.Show(reward, count);
}

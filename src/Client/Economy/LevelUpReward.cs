namespace Nuvra.Client.Economy;

/// <summary>One reward of a new level, or of a game for two.</summary>
public class LevelUpReward : RewardTile
{
    public void Init(RewardModel reward) => Show(reward, reward.count);
}

/// <summary>Loads the picture that its object shows.</summary>
public class LevelUpTexture : Component
{
    private PictureWidget? m_texture;
    private AssetRequest? m_request;

    public void Init(string imagePath)
    {
        m_texture = Object.Require<PictureWidget>();
        m_request = PackageManager.instance!.GetAsset(imagePath);
    }

    protected override void OnFrameStep()
    {
        if (m_request is not { isComplete: true })
            return;
        if (m_request.result is Texture picture)
            m_texture!.Texture = picture;
        m_request = null;
    }
}

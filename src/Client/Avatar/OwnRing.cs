namespace Nuvra.Client.Avatar;

/// <summary>Marks the ground under the player's own figure, so that one finds oneself in a crowd.</summary>
public class OwnRing : Component
{
    private const string RING = "avatar-model:Body/ring";

    private PlayerAvatar m_avatar = null!;
    private AssetRequest? m_request;
    private SceneObject? m_ring;

    protected override void OnCreated()
    {
        m_avatar = Object.Require<PlayerAvatar>();
        m_request = PackageManager.instance!.GetAsset(RING);
    }

    protected override void OnFrameStep()
    {
        if (m_request is { isComplete: true })
        {
            m_ring = (m_request.result as Template)?.Make(Stage, Object);
            m_ring?.SetLayer(Layers.Signs);
            m_request = null;
        }
        // The figure itself may be away: in a game, or in its passport.
        if (m_ring != null)
            m_ring.Active = m_avatar.ready && !m_avatar.visual.hidden && m_avatar.visual.Object.Parent == Object;
    }
}

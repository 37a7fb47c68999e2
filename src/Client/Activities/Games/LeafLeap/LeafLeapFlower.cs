namespace Nuvra.Activities.LeafLeap;

/// <summary>Opens when its leaf has grown, and then stays open.</summary>
public class LeafLeapFlower : Component
{
    private const string FLOWER_BLOOMING = "flower_blooming";
    private const string FLOWER_OPEN = "flower_opend";

    [Bind("MDL_mp_Leaf_flower")] private ClipPlayer m_animation = null!;
    private bool m_isBlooming;

    protected override void OnEnabled()
    {
        m_animation.SetSpeed(FLOWER_BLOOMING, LeafLeapActivity.instance?.config.FLOWER_BLOOM_SPEED ?? 1);
        m_animation.CrossFade(FLOWER_BLOOMING);
        m_isBlooming = true;
    }

    protected override void OnFrameStep()
    {
        if (!m_isBlooming || m_animation.IsPlaying(FLOWER_BLOOMING))
            return;
        m_animation.CrossFade(FLOWER_OPEN);
        m_isBlooming = false;
    }
}

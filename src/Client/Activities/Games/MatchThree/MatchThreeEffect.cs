namespace Nuvra.Activities.MatchThree;

/// <summary>Takes its object away once its clip has ended. The clip must begin by itself.</summary>
public class MatchThreeEffect : Component
{
    [Bind(".")] private ClipPlayer m_anim = null!;

    protected override void OnFrameStep()
    {
        if (!m_anim.Playing)
            Object.Destroy();
    }
}

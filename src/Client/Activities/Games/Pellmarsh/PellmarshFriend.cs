using Pellmarsh;

namespace Nuvra.Activities.Pellmarsh;

/// <summary>The elephant. He follows whom he likes, a little to one side, and hugs it when he gets there.</summary>
public class PellmarshFriend : Component
{
    private const float SIDEWAYS_SPEED = 1.6f;

    /// <summary>He would hide it otherwise.</summary>
    private const float ASIDE = 1.5f;

    [Bind("/Road/GameController")] private QPXGameController m_game = null!;
    private ClipPlayer m_clips = null!;

    protected override void OnCreated()
    {
        m_clips = Object.Require<ClipPlayer>();
        Object.Parent!.Require<Collider>().Entered += other =>
        {
            if (other.Object.Tag != Tags.Player)
                return;
            m_clips.Play("Hug");
            m_clips.Queue("Come");
        };
    }

    protected override void OnFrameStep()
    {
        var place = Object.LocalPosition;
        var aside = m_game.cameraObject.LocalPosition.Z + ASIDE - place.Z;
        Object.LocalPosition = place with { Z = place.Z + Math.Clamp(aside, -1, 1) * SIDEWAYS_SPEED * Stage.Clock.Delta };
    }
}

using DrolvitGame;

namespace Nuvra.Activities.Drolvit;

/// <summary>The crab beside the arena: glad of each level, afraid while something large is near, sorry at the end.</summary>
public class DrolvitWatcher : Component
{
    [Bind("/Arena/GameController")] private QDXGameController m_game = null!;
    private ClipPlayer m_clips = null!;
    private int m_level;

    protected override void OnCreated() => m_clips = Object.Require<ClipPlayer>();

    protected override void OnFrameStep()
    {
        if (m_game.isGameOver)
            m_clips.CrossFade("sorry");
        else if (m_game.currentLevel > m_level)
            m_clips.CrossFade("happy");
        else if (!m_clips.Playing || m_clips.IsPlaying("sorry"))
            m_clips.CrossFade("idle1");
        m_level = m_game.currentLevel;
    }
}

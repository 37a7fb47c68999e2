namespace Nuvra.Activities.Whack;

/// <summary>The leading lady before her mirror, who sees everything in it.</summary>
public class WhackLady : Component
{
    private const string SPRITE_PREFIX = "lady_";

    [Bind("Self")] private SpriteWidget m_look = null!;
    [Bind("Self")] private TweenScale m_hop = null!;
    private string m_mood = "calm";
    private float m_left;

    /// <summary>What moved her in the last play is over when the next one begins.</summary>
    protected override void OnEnabled() => m_left = 0;

    /// <summary>How she looks while nothing happens.</summary>
    public void SetMood(string mood)
    {
        m_mood = mood;
        if (m_left <= 0)
            m_look.Name = SPRITE_PREFIX + mood;
    }

    /// <summary>For some seconds she looks otherwise.</summary>
    public void React(string look, float seconds)
    {
        m_look.Name = SPRITE_PREFIX + look;
        m_left = seconds;
        m_hop.Replay();
    }

    protected override void OnFrameStep()
    {
        if (m_left > 0 && (m_left -= App.Clock.Delta) <= 0)
            m_look.Name = SPRITE_PREFIX + m_mood;
    }
}

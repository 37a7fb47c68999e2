namespace Nuvra.Activities.Drumline;

/// <summary>Says whose turn it is.</summary>
public class DrumlineOSFs : Component
{
    [Bind("MentorGlow")] private SceneObject m_mentorGlow = null!;
    [Bind("PlayerGlow")] private SceneObject m_playerGlow = null!;
    [Bind("StartOSF")] private SceneObject m_startOSF = null!;
    [Bind("PlayOSF")] private SceneObject m_playOSF = null!;
    [Bind("LateOSF")] private SceneObject m_lateOSF = null!;

    protected override void OnCreated()
    {
        HighlightNone();
        ShowStartOSF();
    }

    public void HighlightPlayer() => Highlight(mentor: false, player: true);

    public void HighlightMentor() => Highlight(mentor: true, player: false);

    public void HighlightNone()
    {
        m_startOSF.Active = false;
        Highlight(mentor: false, player: false);
    }

    /// <summary>A new session can begin: what was said in the last one is over.</summary>
    public void ShowStartOSF()
    {
        m_playOSF.Active = false;
        m_lateOSF.Active = false;
        m_startOSF.Active = true;
    }

    public void ShowPlayOSF() => Show(m_playOSF);

    /// <summary>Nobody struck in time.</summary>
    public void ShowLateOSF() => Show(m_lateOSF);

    private static void Show(SceneObject words)
    {
        words.Active = true;
        foreach (var tween in words.GetAll<Tween>())
            tween.Replay();
    }

    private void Highlight(bool mentor, bool player)
    {
        m_mentorGlow.Active = mentor;
        m_playerGlow.Active = player;
    }
}

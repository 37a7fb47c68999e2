namespace Nuvra.Activities.GachaPop;

/// <summary>The points, how far the next bomb is charged, and the way out.</summary>
public class GachaPopScreen : MenuScreen
{
    [Bind] private CountingNumber m_score = null!;
    [Bind("/")] private GachaPopActivity m_activity = null!;

    /// <summary>Not every variant charges bombs.</summary>
    private ProgressBar? m_bombProgress;

    protected override void OnInit() => m_bombProgress = Object.Find("BombProgress")?.Get<ProgressBar>();

    protected override void OnShow(string? param, string? guid) => ActivityBase.PlayMusic(m_activity.Config.Sounds.Music);

    protected override void OnButtonClicked(string name)
    {
        if (name == "ButtonClose")
            m_activity.Exit();
    }

    protected override void OnFrameStep()
    {
        m_score.Value = (int)m_activity.score;
        if (m_bombProgress != null)
            m_bombProgress.Value = m_activity.bombProgress;
    }
}

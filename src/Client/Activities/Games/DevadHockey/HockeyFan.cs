namespace Nuvra.Activities.DevadHockey;

/// <summary>The player's own figure stands beside the table and lives along. It is borrowed while a play lasts.</summary>
public class HockeyFan : Component
{
    private const string WAITING = "Idle";

    private PlayerAvatarOverride? m_figure;

    public void Come()
    {
        m_figure ??= Player.instance?.avatar?.GetAvatarOverride();
        if (m_figure == null)
            return;
        m_figure.sceneObject.SetParent(Object, Keep.Nothing);
        m_figure.sceneObject.SetLayer(Object.Layer);
        m_figure.visual.Show();
        m_figure.animation?.Play(WAITING);
    }

    public void React(string clip)
    {
        m_figure?.animation?.CrossFade(clip, 0.1f);
        m_figure?.animation?.Queue(WAITING);
    }

    /// <summary>However a play ends, the figure goes back before its result is shown.</summary>
    protected override void OnDisabled()
    {
        if (m_figure != null)
            Player.instance?.avatar?.ReleaseAvatarOverride();
        m_figure = null;
    }
}

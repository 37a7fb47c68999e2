namespace Nuvra.Client.Activities;

/// <summary>
/// Stands on every game: the world's camera rests while it is there, and afterwards speed of time and light are as they
/// were, whatever the way out.
/// </summary>
public class ActivityWorld : Component
{
    private readonly Lighting m_own = new();
    private Lighting m_before = null!;
    private Camera? m_camera;
    private float m_timeScale;

    protected override void OnEnabled()
    {
        m_timeScale = App.Clock.Scale;
        m_before = Stage.Lighting;
        Stage.Lighting = m_own;
        m_camera = Stage.Lookup.First<CameraController>()?.Object.Get<Camera>();
        if (m_camera != null)
            m_camera.Enabled = false;
    }

    protected override void OnDisabled()
    {
        ResetTime();
        // The world may have its own light again already.
        if (Stage.Lighting == m_own)
            Stage.Lighting = m_before;
        if (m_camera.Exists())
            m_camera.Enabled = true;
        SoundEffectManager.Instance?.StopLoops();
    }

    /// <summary>Time goes on as it does outside the game.</summary>
    public void ResetTime() => App.Clock.Scale = m_timeScale;
}

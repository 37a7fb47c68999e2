namespace Nuvra.Client.Startup;

/// <summary>Asks for an asset again when it does not come, but not for ever: start and login wait for whoever needs it.</summary>
public sealed class AssetAttempts
{
    private const int MOST = 3;

    /// <summary>Seconds.</summary>
    private const float PAUSE = 2;

    private readonly string m_id;
    private AssetRequest m_request;
    private int m_attempts = 1;
    private float m_pause;
    private bool m_isOver;

    public AssetAttempts(string id)
    {
        m_id = id;
        m_request = PackageManager.instance!.GetAsset(id);
    }

    /// <summary>The asset, or none if it did not come.</summary>
    public object? result => m_request.state == AsyncState.Success ? m_request.result : null;

    /// <summary>Call it each frame until it says that there is nothing more to wait for.</summary>
    public bool Step()
    {
        if (m_isOver || !m_request.isComplete)
            return m_isOver;
        if (m_request.state == AsyncState.Success)
            return m_isOver = true;
        if (m_attempts == MOST)
        {
            App.Log.Error($"Could not load asset '{m_id}': {m_request.errorMessage}");
            return m_isOver = true;
        }
        m_pause += App.Clock.RealDelta;
        if (m_pause > PAUSE)
        {
            m_request = PackageManager.instance!.GetAsset(m_id);
            (m_attempts, m_pause) = (m_attempts + 1, 0);
        }
        return false;
    }
}

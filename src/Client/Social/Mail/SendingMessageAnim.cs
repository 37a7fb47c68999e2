namespace Nuvra.Client.Social;

/// <summary>The letter that flies across the screen when the player has sent one. It is in nobody's way.</summary>
public class SendingMessageAnim : Component
{
    private const float TOTAL_TIME = 1;
    private const float DESTINATION = 2000;

    /// <summary>Part of the way that it flies evenly; the rest lets it slow down in the middle, where one sees it best.</summary>
    private const float EVEN = 0.3f;
    private const float RISE = 220;

    [Bind] private SceneObject m_letter = null!;
    private float m_timer;

    public void Init()
    {
        m_timer = 0;
        Object.Active = true;
        Place();
        SoundEffectManager.Instance?.Play("close-mail");
    }

    protected override void OnFrameStep()
    {
        m_timer += App.Clock.Delta;
        Object.Active = m_timer < TOTAL_TIME;
        Place();
    }

    private void Place()
    {
        var along = 2 * m_timer / TOTAL_TIME - 1;
        m_letter.LocalPosition = new(DESTINATION * along * (EVEN + (1 - EVEN) * along * along), RISE * along, 0);
    }
}

namespace Nuvra.Activities.Gacha;

/// <summary>Lives in the machine, and pulls faces until somebody plays.</summary>
public class GachaRobot : Component
{
    [Bind] private SpriteWidget m_eyeLeft = null!;
    [Bind] private SpriteWidget m_eyeRight = null!;
    [Bind] private SpriteWidget m_mouth = null!;
    [Bind(".")] private TweenPosition m_dive = null!;
    private GachaConfig m_settings = new();
    private float m_timer;

    public void Show(GachaConfig settings)
    {
        m_settings = settings;
        m_dive.Finished = () => Object.Active = false;
        m_dive.Enabled = false;
        m_dive.ToStart();
        Object.Active = true;
    }

    /// <summary>Makes room for the reel.</summary>
    public void Hide()
    {
        if (Object.Active)
            m_dive.PlayForward();
    }

    protected override void OnFrameStep()
    {
        m_timer += App.Clock.Delta;
        if (m_timer <= Stage.Random.Range(m_settings.MinimumTimeBetweenRoboFaceUpdates, m_settings.MaximumTimeBetweenRoboFaceUpdates))
            return;
        if (Stage.Random.Range(1, 101) > m_settings.PercentChanceOfMouthChange)
            SetPicture(m_mouth, m_mouth.Name == "moth_001" ? "P_001" : "moth_001");
        if (Stage.Random.Range(1, 101) > m_settings.PercentChanceOfEyesChange)
        {
            SetPicture(m_eyeLeft, m_eyeLeft.Name.Contains("001") ? "eye_002" : "eye_001");
            SetPicture(m_eyeRight, m_eyeLeft.Name);
        }
        m_timer = 0;
    }

    private static void SetPicture(SpriteWidget sprite, string name)
    {
        sprite.Name = name;
        sprite.SizeToPicture();
    }
}

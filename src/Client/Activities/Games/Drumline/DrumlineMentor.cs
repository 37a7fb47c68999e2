namespace Nuvra.Activities.Drumline;

/// <summary>The bushbaby. What it hears shines in its eyes.</summary>
public class DrumlineMentor : Component
{
    public enum State
    {
        Idle = 0,
        Intro = 1,
        IntroDelay = 2,
    }

    private const float INTRO_DURATION_PER_COLOR = 0.25f;
    private const float INTRO_DELAY = 0.5f;

    [Bind("EyeRight")] private SceneObject m_eyeRight = null!;
    [Bind("EyeLeft")] private SceneObject m_eyeLeft = null!;
    [Bind("Glow")] private SceneObject m_glow = null!;
    [Bind("Pivot")] private Tween m_idleAnimation = null!;
    [Bind("Idle")] private Tween m_activeAnimation = null!;
    [Bind("Happy")] private Tween m_happyAnimation = null!;
    [Bind("Joy")] private Moments m_joy = null!;
    private SceneObject[] m_colors1 = [];
    private SceneObject[] m_colors2 = [];
    private float m_timer;
    private State m_state;
    private int m_introColor;

    public bool introPlaying => m_state is State.Intro or State.IntroDelay;

    protected override void OnCreated()
    {
        m_colors1 = [.. m_eyeRight.Children.OrderBy(static light => light.Name, StringComparer.Ordinal)];
        m_colors2 = [.. m_eyeLeft.Children.OrderBy(static light => light.Name, StringComparer.Ordinal)];
        ClearColor(-1);
        m_happyAnimation.Enabled = false;
        // What hops up comes down.
        m_happyAnimation.Finished = () =>
        {
            if (m_happyAnimation.Progress >= 1)
                m_happyAnimation.PlayReverse();
        };
    }

    /// <param name="color">-1 is darkness.</param>
    /// <param name="playerIndex">Each player has an eye; -1 is both.</param>
    public void SetColor(int color, int playerIndex)
    {
        if (playerIndex <= 0)
            Show(m_colors1, color);
        if (playerIndex is 1 or < 0)
            Show(m_colors2, color);
    }

    public void ClearColor(int playerIndex) => SetColor(-1, playerIndex);

    public void PlayIdleAnimation()
    {
        SetIdle(true);
        ClearColor(-1);
    }

    public void StopIdleAnimation() => SetIdle(false);

    /// <summary>All that it can hear, one after the other.</summary>
    public void PlayIntro()
    {
        m_introColor = 0;
        SetState(State.Intro);
    }

    public void PlayPositiveFeedback()
    {
        m_happyAnimation.Replay();
        m_joy.Play("Notes");
    }

    public void SetState(State state)
    {
        m_timer = 0;
        m_state = state;
        if (state == State.Intro)
            SetColor(m_introColor, -1);
    }

    protected override void OnFrameStep()
    {
        m_timer += App.Clock.Delta;
        if (m_state == State.Intro && m_timer >= INTRO_DURATION_PER_COLOR)
        {
            m_introColor++;
            if (m_introColor < m_colors1.Length)
                SetState(State.Intro);
            else
            {
                ClearColor(-1);
                SetState(State.IntroDelay);
            }
        }
        else if (m_state == State.IntroDelay && m_timer >= INTRO_DELAY)
            SetState(State.Idle);
    }

    private void SetIdle(bool idle)
    {
        m_glow.Active = idle;
        m_activeAnimation.Enabled = !idle;
        m_idleAnimation.Enabled = idle;
    }

    private static void Show(SceneObject[] lights, int color)
    {
        for (var i = 0; i < lights.Length; i++)
            lights[i].Active = i == color;
    }
}

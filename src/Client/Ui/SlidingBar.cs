namespace Nuvra.Client.Ui;

/// <summary>A bar of things to choose from that slides up from below.</summary>
public abstract class SlidingBar : Component
{
    public enum States
    {
        Idle = 0,
        Showing = 1,
        Hiding = 2,
        FinishedHiding = 3,
    }

    private const float SHOW_ANIMATION_DURATION = 0.3f;
    private const float HIDE_ANIMATION_DURATION = 0.3f;

    /// <summary>After a slide the bar rests for a moment before it counts as settled.</summary>
    private const float SETTLED = 1;

    private float m_timer;
    private float m_initialPosition;
    private States m_state;
    private bool m_initialized;
    private SceneObject? m_content;
    private Button? m_left;
    private Button? m_right;
    private ScrollView? m_scrollList;

    public bool Visible => m_state is States.Idle or States.Showing;

    protected abstract float VisibleHeight { get; }

    protected abstract float HiddenHeight { get; }

    private float Height
    {
        get => Object.LocalPosition.Y;
        set => Object.LocalPosition = Object.LocalPosition with { Y = value };
    }

    /// <summary>Takes the parts of the bar by their names, and hides it.</summary>
    /// <param name="content">What is switched off while the bar is down.</param>
    protected void Init(string content, string left, string right, string list)
    {
        Binding.BindGameObject(this, ref m_content, content);
        Binding.BindComponent(this, ref m_left, left);
        Binding.BindComponent(this, ref m_right, right);
        Binding.BindComponent(this, ref m_scrollList, list);
        m_left!.Clicked.Add(() => Scroll(-1));
        m_right!.Clicked.Add(() => Scroll(1));
        SetState(States.FinishedHiding);
        m_initialized = true;
    }

    public void Show() => SetState(States.Showing);

    public void Hide(bool immediate) => SetState(immediate ? States.FinishedHiding : States.Hiding);

    public void Toggle() => SetState(Visible ? States.Hiding : States.Showing);

    protected override void OnFrameStep()
    {
        if (!m_initialized)
            return;
        m_timer += App.Clock.Delta;
        switch (m_state)
        {
            case States.Showing:
                Height = Easing.Apply(m_initialPosition, VisibleHeight, m_timer, SHOW_ANIMATION_DURATION, EasingType.OUT_QUADRATIC);
                if (m_timer >= SETTLED)
                    SetState(States.Idle);
                break;
            case States.Hiding:
                Height = Easing.Apply(m_initialPosition, HiddenHeight, m_timer, HIDE_ANIMATION_DURATION, EasingType.IN_BACK, 0.5f);
                if (m_timer >= SETTLED)
                    SetState(States.FinishedHiding);
                break;
        }
    }

    private void SetState(States next)
    {
        m_state = next;
        switch (next)
        {
            case States.Idle:
                Height = VisibleHeight;
                break;
            case States.Showing or States.Hiding:
                if (next == States.Showing)
                    m_content!.Active = true;
                m_initialPosition = Height;
                m_timer = 0;
                break;
            case States.FinishedHiding:
                Height = HiddenHeight;
                m_content!.Active = false;
                break;
        }
    }

    private void Scroll(int pages)
    {
        SoundEffectManager.Instance?.Play("Low Menu Move Left OR Right Or Choose");
        m_scrollList!.Step(ReadingDirection.Sign * pages);
    }
}

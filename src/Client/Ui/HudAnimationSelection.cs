/*
 * Moves the bar of movements between its hidden and its shown height. Init has to run first: it
 * binds the parts and puts the bar away. Show, Hide and Toggle only pick a state through SetState,
 * which notes the starting height and restarts the timer. OnFrameStep then eases the height frame
 * by frame and settles in Idle or FinishedHiding.
 */
namespace Nuvra.Client.Ui;

/// <summary>The bar of movements that slides up from below.</summary>
public class HudAnimationSelection : Component
{
    public enum States
    {
        Idle = 0,
        Showing = 1,
        Hiding = 2,
        FinishedHiding = 3,
    }

    private const float HIDDEN_HEIGHT = -120;
    private const float SHOW_ANIMATION_DURATION = 0.3f;
    private const float HIDE_ANIMATION_DURATION = 0.3f;

    /// <summary>After a slide the bar rests for a moment before it counts as settled.</summary>
    private const float SETTLED = 1;

    private float m_timer;
    /// <summary>
    /// The height at which the current slide began. A bar turned round at -60 goes on from there
    /// instead of jumping to an end.
    /// </summary>
    private float m_initialPosition;
    private States m_state;
    private bool m_initialized;
    private SceneObject? m_selectionBubble;
    private Button? m_left;
    private Button? m_right;
    private ScrollView? m_scrollList;

    /// <summary>
    /// A bar on its way out already counts as hidden, so Toggle brings it back in the middle of a
    /// slide.
    /// </summary>
    public bool Visible => m_state is States.Idle or States.Showing;

    private float Height
    {
        get => Object.LocalPosition.Y;
        set => Object.LocalPosition = Object.LocalPosition with { Y = value };
    }

    public void Init()
    {
        Binding.BindGameObject(this, ref m_selectionBubble, "SelectionBubble");
        Binding.BindComponent(this, ref m_left, "AnimationSelectionLeftButton");
        Binding.BindComponent(this, ref m_right, "AnimationSelectionRightButton");
        Binding.BindComponent(this, ref m_scrollList, "AnimationIcons");
        m_left!.Clicked.Add(() => Scroll(-1));
        m_right!.Clicked.Add(() => Scroll(1));
        // Has to follow the bindings, since this state switches the bubble off.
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
                Height = Easing.Apply(m_initialPosition, 0, m_timer, SHOW_ANIMATION_DURATION, EasingType.OUT_QUADRATIC);
                // The movement takes 0.3 seconds, but the state changes only once the timer
                // reaches 1.
                if (m_timer >= SETTLED)
                    SetState(States.Idle);
                break;
            case States.Hiding:
                Height = Easing.Apply(m_initialPosition, HIDDEN_HEIGHT, m_timer, HIDE_ANIMATION_DURATION, EasingType.IN_BACK, 0.5f);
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
                // Sets the exact end, whatever the last eased frame gave.
                Height = 0;
                break;
            case States.Showing or States.Hiding:
                // The bubble has to be on before it rises. When hiding it stays on until
                // FinishedHiding, or the slide could not be seen.
                if (next == States.Showing)
                    m_selectionBubble!.Active = true;
                m_initialPosition = Height;
                m_timer = 0;
                break;
            case States.FinishedHiding:
                Height = HIDDEN_HEIGHT;
                m_selectionBubble!.Active = false;
                break;
        }
    }

    private void Scroll(int pages)
    {
        SoundEffectManager.Instance?.Play("Low Menu Move Left OR Right Or Choose");
        m_scrollList!.Step(pages);
    }
}

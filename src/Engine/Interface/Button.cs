namespace Nuvra.Engine;

public enum ButtonState
{
    Normal = 0,
    Hover = 1,
    Pressed = 2,
    Disabled = 3,
}

/// <summary>
/// Something to click. It shows its state on the sprite beside it: a sprite "button-green" turns into
/// "button-green-hover", "-pressed" and "-disabled" where its atlas has them. What hangs below sinks with the pressed
/// face. Switched off it looks disabled and calls nobody, yet its touch area still takes touches.
/// </summary>
[Element("button")]
public sealed class Button : Component, ILaidOut
{
    /// <summary>Units by which label and icon go down while the button is pressed.</summary>
    internal const float Sinking = 9;

    private const float HoverGrowth = 1.04f;
    private const float ReleaseGrowth = 1.06f;
    private const float HoverSeconds = 0.09f;
    private const float PressSeconds = 0.06f;
    private const float ReleaseSeconds = 0.18f;

    private ButtonState m_shown;
    private float m_from = 1;
    private float m_to = 1;
    private float m_time;
    private float m_seconds;
    private bool m_swings;

    [Field] public Color Normal { get; set; } = Color.White;
    [Field] public Color Hover { get; set; } = Color.White;
    [Field] public Color Pressed { get; set; } = Color.White;
    [Field] public Color Disabled { get; set; } = Color.White;

    // Names of pictures for those states that are not found by the sprite's own name.
    [Field] public string HoverPicture { get; set; } = "";
    [Field] public string PressedPicture { get; set; } = "";
    [Field] public string DisabledPicture { get; set; } = "";

    /// <summary>What a click sounds like; null is silent.</summary>
    [Field] public Sound? Sound { get; set; }

    public Handlers Clicked { get; } = new();

    public TouchArea Area { get; private set; } = null!;

    public ButtonState State =>
        !Enabled ? ButtonState.Disabled
        : Area is not { Hovered: true } ? ButtonState.Normal
        : Area.Held ? ButtonState.Pressed
        : ButtonState.Hover;

    /// <summary>How much larger than its size the button is drawn. Its touch area stays as it is.</summary>
    internal float Growth { get; private set; } = 1;

    internal bool Sunk => m_shown == ButtonState.Pressed;

    protected internal override void OnCreated()
    {
        Area = Object.GetOrAdd<TouchArea>();
        Area.Clicked += Click;
    }

    protected internal override void OnDestroyed() => Area.Clicked -= Click;

    /// <summary>Does what a click on it does.</summary>
    public void Click()
    {
        if (!Enabled)
            return;
        if (Sound != null)
            Stage.Audio.PlayClick(Sound);
        Clicked.Run(this);
    }

    /// <summary>The same, for whoever presses it by a message.</summary>
    public void OnClick() => Click();

    void ILaidOut.Arrange()
    {
        var state = State;
        if (state != m_shown)
            Begin(state);
        Grow(Stage.Clock.RealDelta);
        var (ending, picture, color) = state switch
        {
            ButtonState.Hover => ("-hover", HoverPicture, Hover),
            ButtonState.Pressed => ("-pressed", PressedPicture, Pressed),
            ButtonState.Disabled => ("-disabled", DisabledPicture, Disabled),
            _ => ("", "", Normal),
        };
        Object.Get<SpriteWidget>()?.ShowState(ending, picture, color);
    }

    private void Begin(ButtonState state)
    {
        m_from = Growth;
        m_to = state == ButtonState.Hover ? HoverGrowth : 1;
        m_time = 0;
        m_swings = m_shown == ButtonState.Pressed && state != ButtonState.Disabled;
        m_seconds = m_swings ? ReleaseSeconds : state == ButtonState.Pressed ? PressSeconds : HoverSeconds;
        m_shown = state;
    }

    private void Grow(float seconds)
    {
        if (Growth == m_to && !m_swings)
            return;
        m_time += seconds;
        var part = Math.Min(1, m_time / m_seconds);
        if (!m_swings)
            Growth = Between(m_from, m_to, part);
        else if (part < 0.5f)
            Growth = Between(m_from, ReleaseGrowth, part * 2);
        else
            Growth = Between(ReleaseGrowth, m_to, part * 2 - 1);
        m_swings &= part < 1;

        static float Between(float from, float to, float part) => part >= 1 ? to : from + (to - from) * (1 - (1 - part) * (1 - part));
    }
}

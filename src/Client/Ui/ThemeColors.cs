namespace Nuvra.Client.Ui;

/// <summary>Gives the sprites that make up a background, button or frame the colours of a palette.</summary>
public abstract class NuvraUIElementBase : Component
{
    protected SpriteWidget?[] m_elements = [];

    public abstract void BindElements();

    /// <summary>One colour for each element, in their order.</summary>
    public virtual void SetElementColors(Color[] colors)
    {
        for (var i = 0; i < m_elements.Length; i++)
            if (m_elements[i] is { } element)
                element.Color = colors[i];
    }

    /// <param name="grid">A row for each colour: red, green, blue and alpha from 0 to 255.</param>
    public static Color[] GetNormalizedColorFromIntArray(int[,] grid)
    {
        var colors = new Color[grid.GetLength(0)];
        for (var i = 0; i < colors.Length; i++)
            colors[i] = new Color(grid[i, 0] / 255f, grid[i, 1] / 255f, grid[i, 2] / 255f, grid[i, 3] / 255f);
        return colors;
    }

    protected override void OnCreated() => BindElements();

    protected void BindElements(params ReadOnlySpan<string> names)
    {
        m_elements = new SpriteWidget?[names.Length];
        for (var i = 0; i < names.Length; i++)
            Binding.BindComponent(this, ref m_elements[i], names[i]);
    }
}

public class NuvraUIBackground : NuvraUIElementBase
{
    public static readonly int[,] BLUE_BACKGROUND =
    {
        { 0, 73, 141, 255 }, { 0, 50, 97, 255 }, { 38, 151, 253, 255 }, { 0, 108, 232, 255 }, { 0, 181, 255, 255 },
    };

    public override void BindElements() => BindElements("AnchorBackground", "Background_002", "Background_003", "Background_004", "Grad");
}

public class NuvraUIButton : NuvraUIElementBase
{
    public static readonly int[,] BLUE_BUTTON_NORMAL =
    {
        { 51, 123, 221, 255 }, { 51, 123, 221, 255 }, { 255, 255, 255, 255 }, { 10, 67, 146, 255 }, { 6, 254, 254, 255 }, { 51, 173, 233, 255 }, { 0, 255, 255, 128 },
    };

    public override void BindElements() => BindElements(
        "Background_001", "Background_002", "Background_003", "Background_004", "Background_005", "Background_006", "Background_007");
}

public class NuvraUIFrame : NuvraUIElementBase
{
    public static readonly int[,] BLUE_FRAME = { { 36, 146, 246, 255 }, { 16, 67, 146, 255 } };

    public override void BindElements() => BindElements("BackgroundAnchor", "Background_002");
}

/// <summary>Gives a label another colour while its button is hovered, pressed or off. What is left clear stays the label's own colour.</summary>
public class NuvraButtonLabelColor : Component
{
    private static readonly Color DEFAULT_COLOR = Color.Clear;

    [Field] private Label? m_targetLabel;
    [Field] private Button? m_stateButton;
    [Field] private Color m_normalColor = DEFAULT_COLOR;
    [Field] private Color m_hoverColor = DEFAULT_COLOR;
    [Field] private Color m_pressedColor = DEFAULT_COLOR;
    [Field] private Color m_disabledColor = DEFAULT_COLOR;

    protected override void OnCreated()
    {
        m_targetLabel ??= Object.GetAll<Label>(withInactive: true).FirstOrDefault();
        m_stateButton ??= Object.GetAll<Button>(withInactive: true).FirstOrDefault();
        if (m_targetLabel != null)
            m_targetLabel.TurnsGrey = false;
        var own = m_targetLabel?.Color ?? DEFAULT_COLOR;
        m_normalColor = m_normalColor == DEFAULT_COLOR ? own : m_normalColor;
        m_hoverColor = m_hoverColor == DEFAULT_COLOR ? own : m_hoverColor;
        m_pressedColor = m_pressedColor == DEFAULT_COLOR ? own : m_pressedColor;
        m_disabledColor = m_disabledColor == DEFAULT_COLOR ? own : m_disabledColor;
    }

    protected override void OnFrameStep()
    {
        if (m_targetLabel == null || m_stateButton == null)
            return;
        m_targetLabel.Color = m_stateButton.State switch
        {
            ButtonState.Hover => m_hoverColor,
            ButtonState.Pressed => m_pressedColor,
            ButtonState.Disabled => m_disabledColor,
            _ => m_normalColor,
        };
    }
}

namespace Nuvra.Client.Social;

/// <summary>Chooses what the wardrobe shows. Its name tells what that is.</summary>
public class UIInventoryCategoryButton : Component
{
    private const string NAME_PREFIX = "Category";

    private static readonly Color CHOSEN = Color.FromBytes(0, 111, 22);

    [Bind("Label")] private Label m_buttonLabel = null!;
    [Bind("Icon")] private SpriteWidget m_icon = null!;
    private Button m_button = null!;
    private Color m_color;

    public InventoryTab.Categories category { get; private set; }

    public string text => m_buttonLabel.Text;

    public SpriteWidget icon => m_icon;

    public bool chosen { get; set; }

    public void Init()
    {
        m_button = Object.Require<Button>();
        m_color = m_buttonLabel.Color;
        var name = Object.Name[NAME_PREFIX.Length..];
        StringManager.SetText(m_buttonLabel, $"SCREEN_LUGGAGE_INVENTORY_TAB_{name.ToUpperInvariant()}_BUTTON_LABEL");
        if (Enum.TryParse<InventoryTab.Categories>(name, out var named))
            category = named;
    }

    protected override void OnFrameStep() =>
        m_buttonLabel.Color = m_button.State == ButtonState.Pressed ? Color.White : chosen ? CHOSEN : m_color;
}

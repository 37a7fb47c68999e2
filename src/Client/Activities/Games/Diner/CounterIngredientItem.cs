namespace Nuvra.Activities.Diner;

/// <summary>A cell with something to put on the tray, or a lock.</summary>
public abstract class CounterIngredientItem : Component
{
    public const string LOCKED = "LOCKED";

    /// <summary>Things in an order are as wide: whoever sells three sizes of them has to compare.</summary>
    public const float WIDTH_OTHER = 128;

    private const float WIDTH_LOCK = 256;

    [Bind("IngredientSprite")] private SpriteWidget m_sprite = null!;
    [Bind("IngredientSprite")] private TweenScale m_hop = null!;
    [Bind("Sparks")] private Particles m_sparks = null!;
    [Bind(".")] private Button m_button = null!;

    /// <summary>It is pressed: at once, not when it is let go.</summary>
    public event Action<CounterIngredientItem>? Chosen;

    public string Type { get; private set; } = "";

    protected override void OnCreated() => Object.GetOrAdd<TouchArea>().Pressed += OnPressed;

    /// <param name="size">How large it shows, beside others of its kind.</param>
    public void SetType(string type, bool active, float size = 1)
    {
        m_button.Enabled = active;
        if (type == Type)
            return;
        var isNew = Type == LOCKED;
        m_sprite.Name = Type = type;
        m_sprite.SizeToPicture();
        m_sprite.Size *= size * (type == LOCKED ? WIDTH_LOCK : WIDTH_OTHER) / m_sprite.Size.X;
        if (!isNew)
            return;
        m_hop.Replay();
        m_sparks.Play();
    }

    private void OnPressed()
    {
        if (!m_button.Enabled)
            return;
        m_hop.Replay();
        Chosen?.Invoke(this);
    }
}

namespace Nuvra.Engine;

/// <summary>Shows a part of a whole on the sprite of its child "Fill", or on any other given.</summary>
[Element("progressBar")]
public class ProgressBar : Component, ILaidOut
{
    private float m_value;

    /// <summary>From 0 to 1; anything else, and what is no number, becomes the nearer end or 0.</summary>
    [Field]
    public float Value
    {
        get => m_value;
        set
        {
            // Written so that "not a number" becomes 0.
            value = value > 0 ? Math.Min(value, 1) : 0;
            if (m_value == value)
                return;
            m_value = value;
            OnChanged();
        }
    }

    [Field] public SpriteWidget? Fill { get; set; }

    /// <summary>Equal pieces that the sprite shows, such as stars: each of them shows whole or not at all. 0 for a bar.</summary>
    [Field] public int Steps { get; set; }

    void ILaidOut.Arrange() => Show();

    private protected virtual void OnChanged() { }

    private protected virtual void Show()
    {
        Fill ??= Object.Child("Fill")?.Get<SpriteWidget>();
        if (Fill != null)
            Fill.Fill = Steps > 0 ? MathF.Ceiling(m_value * Steps) / Steps : m_value;
    }
}

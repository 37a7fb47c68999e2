using System.Numerics;
using Nuvra.Engine;

namespace Nuvra.Demo;

/// <summary>What a figure says, over its head.</summary>
internal sealed class Bubble
{
    private const float Padding = 48;

    /// <summary>Metres from the feet to the tail's tip.</summary>
    private const float Height = 1.72f;

    private readonly SceneObject m_top;
    private readonly SpriteWidget m_back;
    private readonly Label m_label;

    public Bubble(SceneObject top)
    {
        m_top = top;
        m_back = top.Child("Bubble")!.Get<SpriteWidget>()!;
        m_label = m_back.Object.Child("Label")!.Get<Label>()!;
        m_label.Overflow = Overflow.GrowHeight;
    }

    public void Follow(SceneObject figure) => m_top.Position = figure.Position + new Vector3(0, Height, 0);

    public void Say(string text)
    {
        m_label.Text = text;
        m_label.Size = new Vector2(560, 0);
        var size = m_label.PrintedSize;
        m_back.Size = size + new Vector2(2 * Padding);
        m_back.Object.LocalPosition = new Vector3(0, m_back.Size.Y / 2 + 60, 0);
    }
}

namespace Nuvra.Activities.Cinema;

/// <summary>A cup with its drink, a box with its topping, or something that holds nothing. Empty, it is an outline at most.</summary>
public class CinemaTrayItem : Component
{
    [Bind("Thing")] private SpriteWidget m_sprite = null!;
    [Bind("Thing")] private TweenScale m_hop = null!;

    /// <summary>A child for each thing that can be in it, by their numbers.</summary>
    [Bind("Contents")] private SceneObject m_contents = null!;
    [Bind("Outline")] private TweenRotation m_outline = null!;
    private string m_name = "";
    private string m_content = "";
    private bool m_expected;

    /// <param name="size">How large it shows: the outline is as large.</param>
    public void Expect(string name, float size)
    {
        m_expected = name != CinemaOrder.EMPTY;
        Object.LocalScale = new System.Numerics.Vector3(size);
        m_outline.Object.Active = m_expected && !m_sprite.Object.Active;
    }

    public void Show(string name, string content, float size)
    {
        if (name == m_name && content == m_content)
            return;
        (m_name, m_content) = (name, content);
        m_sprite.Object.Active = name != CinemaOrder.EMPTY;
        m_outline.Object.Active = m_expected && !m_sprite.Object.Active;
        if (!m_sprite.Object.Active)
            return;
        m_sprite.Name = name;
        Object.LocalScale = new System.Numerics.Vector3(size);
        for (var i = 0; i < m_contents.Children.Count; i++)
            m_contents.Children[i].Active = i == CinemaSettings.NumberOf(content) - 1;
        m_hop.Replay();
    }

    public void Wobble() => m_outline.Replay();
}

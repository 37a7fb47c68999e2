using System.Numerics;

namespace Nuvra.Activities.Finder;

/// <summary>Something that the sea has brought back.</summary>
public class FinderItem : Component
{
    /// <summary>Share of its picture, in each direction, that it really fills.</summary>
    private const float FILLED = 0.62f;

    [Bind(".")] private SpriteWidget m_sprite = null!;
    [Bind(".")] private TouchArea m_touch = null!;

    private Action<FinderItem>? m_onClicked;

    public string ItemName { get; private set; } = "";
    public string SpriteName => m_sprite.Name;

    /// <summary>The upright box around what one sees, in the world.</summary>
    public Rect Rect
    {
        get
        {
            var box = m_sprite.GetWorldBox();
            var size = new Vector2(box.Width, box.Height) * FILLED;
            return new Rect(box.Center.X - size.X / 2, box.Center.Y - size.Y / 2, size.X, size.Y);
        }
    }

    public void Init(string spriteName, string itemName, Action<FinderItem> onClicked)
    {
        m_sprite.Name = spriteName;
        ItemName = itemName;
        m_onClicked = onClicked;
    }

    protected override void OnCreated() => m_touch.Clicked += () => m_onClicked?.Invoke(this);
}

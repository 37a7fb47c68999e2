namespace Nuvra.Activities.PopStyleMemory;

/// <summary>A garment on a shelf of the wardrobe.</summary>
public class MemoryGameUIItem : Component
{
    public enum MemoryGameSlots
    {
        Head = 0,
        Shirt = 1,
        Pants = 2,
        Shoes = 3,
    }

    [Bind("Highlight")] private SceneObject m_highlight = null!;
    [Bind("ItemIcon")] private PictureWidget m_itemIcon = null!;
    [Bind(".")] private Button m_button = null!;

    public MemoryGameSlots slot { get; private set; }
    public MemoryGameItem data { get; private set; } = null!;

    public void Init(MemoryGameItem itemData, MemoryGameSlots itemSlot, Action clicked)
    {
        (data, slot) = (itemData, itemSlot);
        Object.Name = itemData.id;
        m_itemIcon.Texture = itemData.icon;
        m_button.Clicked.Replace(clicked);
        SetHighlight(false);
    }

    public void SetHighlight(bool isLit) => m_highlight.Active = isLit;
}

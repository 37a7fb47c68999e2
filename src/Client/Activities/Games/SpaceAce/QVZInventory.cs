using QVZ.Types;

namespace QVZ;

/// <summary>Slots that keep pick-ups for later.</summary>
public class QVZInventory : Component
{
    [Field] public string playerTag { get; set; } = Tags.Player;
    [Field] public List<InventorySlot> inventorySlots { get; set; } = [];

    protected override void OnCreated() => UpdateInventory();

    /// <summary>What the template has put into a slot becomes a thing of its own.</summary>
    public void UpdateInventory()
    {
        foreach (var slot in inventorySlots)
            if (slot.currentItem is { } original)
            {
                slot.currentItem = original.Copy(Object);
                slot.currentItem.Active = true;
                Keep(slot);
            }
    }

    /// <summary>The first free slot takes it; without one it is used at once.</summary>
    public void AddToInventory(SceneObject item)
    {
        if (inventorySlots.Find(static slot => slot.currentItem == null) is not { } free)
        {
            item.Send("PickupItem", Stage.Lookup.ByTag(playerTag));
            return;
        }
        free.currentItem = item;
        Keep(free);
    }

    public void UseInventoryItem(int index)
    {
        if (index < 0 || index >= inventorySlots.Count || inventorySlots[index] is not { currentItem: { } item } slot)
            return;
        item.Send("PickupItem", Stage.Lookup.ByTag(playerTag));
        slot.currentItem = null;
        ShowPicture(slot, null);
    }

    /// <summary>It neither ages nor can it be taken while it waits.</summary>
    private static void Keep(InventorySlot slot)
    {
        var item = slot.currentItem!;
        item.Require<QVZItem>().Enabled = false;
        item.Position = slot.slotObject.Position with { Z = item.Position.Z };
        ShowPicture(slot, item.GetAll<SpriteWidget>(withInactive: true).FirstOrDefault());
    }

    private static void ShowPicture(InventorySlot slot, SpriteWidget? picture)
    {
        var shown = slot.slotObject.Child("Base")!.Require<SpriteWidget>();
        shown.Atlas = picture?.Atlas;
        shown.Name = picture?.Name ?? "";
    }
}

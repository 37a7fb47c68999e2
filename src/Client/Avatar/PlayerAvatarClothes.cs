namespace Nuvra.Client.Avatar;

// What it wears.
public partial class PlayerAvatar
{
    public static event AvatarEvent? OnAvatarItemEquipped;

    private InventoryWearableItemModel[] wearables => data?.inventory.wearable ?? visualData?.wearable ?? [];

    public void EquipItem(ItemModel item)
    {
        if (item is CustomWearableItemModel custom)
            EquipItem(custom.guid, custom.ownerId);
        else if (item is WearableItemModel)
        {
            // The figure would drop it all the same, but the wardrobe would go on showing it as worn.
            if (AvatarVisual.IsAnimated(item) && m_visual.animatedItem is { } earlier)
                UnequipItem(earlier.guid);
            EquipItem(item.name, null);
        }
    }

    public void UnequipItem(ItemModel item)
    {
        if (item is not WearableItemModel)
            return;
        App.Log.Info($"[PlayerAvatar] Unequpping {item.name}");
        UnequipItem(item is CustomWearableItemModel ? item.guid : item.name);
    }

    public void EquipItem(string itemId, string? ownerId)
    {
        var isCustom = !string.IsNullOrEmpty(ownerId);
        if (DoesPlayerHaveItme(itemId, ownerId, wearables))
        {
            if (Array.Find(wearables, entry => IsSame(entry, itemId, ownerId) && !entry.equipped) is not { } owned)
                return;
            owned.equipped = true;
            OnAvatarItemEquipped?.Invoke(this, itemId);
            if (ShouldEmitMessage())
                Send(new MessageAvatarEquip { guid = itemId, state = true, custom = isCustom, ownerId = ownerId });
        }
        if (isCustom)
            m_visual.AttachCustomItem(itemId, ownerId!);
        else
            m_visual.AttachItem(itemId);
    }

    public void UnequipItem(string itemId)
    {
        // Also what is only tried on, and what others bought after they came: the record here does not know it.
        m_visual.RemoveItem(itemId);
        if (Array.Find(wearables, entry => entry.guid == itemId && entry.equipped) is not { } worn)
            return;
        worn.equipped = false;
        if (ShouldEmitMessage())
            Send(new MessageAvatarEquip { guid = itemId, state = false });
    }

    public static bool DoesPlayerHaveItme(string itemId, string? ownerId, InventoryWearableItemModel[] wearable) =>
        Array.Exists(wearable, entry => IsSame(entry, itemId, ownerId));

    private static bool IsSame(InventoryWearableItemModel entry, string itemId, string? ownerId) =>
        entry.guid == itemId && (string.IsNullOrEmpty(ownerId) || entry.custom && entry.ownerId == ownerId);
}

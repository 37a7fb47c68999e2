using Side = Nuvra.Client.Data.WearableTypeDataModel.Side;
using Slot = Nuvra.Client.Data.WearableTypeDataModel.Slot;

namespace Nuvra.Activities.PopStyleMemory;

/// <summary>One of the two who should look alike.</summary>
public class MemoryGameAvatar : Component
{
    public AvatarVisual visual { get; private set; } = null!;
    public AvatarAnimation avatarAnimation { get; private set; } = null!;

    public static MemoryGameAvatar Create(AvatarModel.Gender gender, int skinTone)
    {
        var avatar = App.stage.Create($"MemoryGameAvatar({gender}/{skinTone})").Add<MemoryGameAvatar>();
        (avatar.visual, avatar.avatarAnimation) = AvatarVisual.CreateOffline(avatar.Object, gender, skinTone);
        return avatar;
    }

    public void EquipItem(MemoryGameItem item)
    {
        var parts = item.data.asset.Split(':');
        visual.AttachItemVisual(item.data.typeData.slot, new AttachedItem(parts[^1], item.model) { package = parts[0], asset = parts[^1] }, Side.Both);
    }

    public void ClearSlot(Slot slot) => visual.RemoveItem(slot);

    /// <summary>The name of what is worn there; empty without.</summary>
    public string GetItemAtSlot(Slot slot) => visual.allAttachedItems.GetValueOrDefault(slot)?.guid ?? "";

    public void Play(string clip) => visual.avatarAnimation?.CrossFade(clip);
}

namespace Nuvra.Client.Social;

/// <summary>NOT BUILT YET: the wardrobe.</summary>
public class InventoryTab : LuggageTabAbstract
{
    private static InventoryTab? instance;

    private bool m_wasAvatarVisualChanged;

    /// <summary>The player put something on or off since this was last asked.</summary>
    public static bool wasAvatarVisualChanged
    {
        get
        {
            var changed = instance is { m_wasAvatarVisualChanged: true };
            if (changed)
                instance!.m_wasAvatarVisualChanged = false;
            return changed;
        }
    }

    /// <summary>Is copied for each garment.</summary>
    public Template? InventoryItemPrefab { get; set; }

    protected override void OnCreated() => instance = this;

    public override void Init(string? param, CurrentAvatar? avatar) => m_wasAvatarVisualChanged = false;

    public override void OnButtonClick() { }

    /// <summary>Folds the list of categories up.</summary>
    public void CloseCategoryButtonsGrid(bool doAnimation) { }
}

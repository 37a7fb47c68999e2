namespace Nuvra.Client.Economy;

/// <summary>The rules of buying.</summary>
public class StoreManager : ManagerBase<StoreManager>
{
    /// <summary>Pieces of furniture; a record with many more could not be saved any more.</summary>
    public const int STORE_ROOM_SIZE = 500;

    private static AvatarModel record => Player.instance!.avatar!.data!;

    protected override void OnInit() => SetReady();

    /// <summary>One garment of a set is enough; furniture may be bought again and again.</summary>
    public bool PlayerOwnsItemInBundle(ClothesCatalogBundle bundle) =>
        bundle.Items.Values.Any(static item => item.type == ItemModel.ItemType.Wearable && record.inventory.HasWearableItem(item.name, null));

    /// <summary>What the player lacks for it: levels, coins.</summary>
    public PrerequisitesValidator.PrerequisiteErrors ValidateBundleRequirements(ClothesCatalogBundle bundle) => new([
        .. bundle.Items.Values.SelectMany(static item => PrerequisitesValidator.Validate(item.prerequisites).errors ?? []),
        .. PrerequisitesValidator.Validate(null, bundle.Price).errors ?? [],
    ]);

    /// <summary>There is no place for its furniture.</summary>
    public bool IsStoreRoomFull(ClothesCatalogBundle bundle) =>
        bundle.Items.Values.Any(static item => item.type == ItemModel.ItemType.Room) && record.inventory.room.Length >= STORE_ROOM_SIZE;

    public void PurchaseBundle(ClothesCatalogBundle bundle)
    {
        App.Log.Info($"Buying bundle {bundle}");
        foreach (var item in bundle.Items.Values)
            record.inventory.AddItem(item.type, item.name);
        PayForBundle(bundle);
        Player.instance!.Save();
    }

    public void PayForBundle(ClothesCatalogBundle bundle)
    {
        foreach (var part in bundle.Price)
            record.SubtractCurrency(part.guid ?? "", (int)part.balance);
    }
}

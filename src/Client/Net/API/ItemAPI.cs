using Newtonsoft.Json;

namespace Nuvra.Client.API;

public static class ItemAPI
{
    public static readonly JsonConverter[] CONVERTERS = [new ItemModelConverter()];

    public sealed class NewCustomItemId
    {
        public string? itemId { get; set; }
    }

    public static void GetItem(string name, Action<bool, ItemModel?>? callback)
    {
        if (string.IsNullOrEmpty(name))
        {
            callback?.Invoke(false, null);
            return;
        }
        Api.Send(
            GameClient.instance, new EventRequest("item/get").AddData("name", name),
            $"[ItemAPI] Could not get item data: {name} ", $"[ItemAPI] Could not parse item data: {name} ",
            Api.Json<ItemModel>(CONVERTERS), callback);
    }

    public static void GetItemBatch(string[] names, Action<bool, ItemModel[]?>? callback) => Api.Send(
        GameClient.instance, new EventRequest("item/get_batch").AddData("names", names),
        "[ItemAPI] Could not get item batch data ", "[ItemAPI] Could not parse batch item data: ",
        Api.Json<ItemModel[]>(CONVERTERS), callback);

    /// <param name="baseItemName">The garment that the design lies on.</param>
    /// <param name="layers">Its textures.</param>
    /// <param name="icon">A picture file.</param>
    /// <param name="callback">Gets the new item's id.</param>
    public static void CreateCustomItem(
        string baseItemName, CustomWearableItemModel.CustomItemLayer[] layers, byte[] icon, Action<bool, NewCustomItemId?>? callback)
    {
        App.Log.Info($"[ItemAPI] Creating custom item: {baseItemName}");
        Api.Send(
            GameClient.instance, new EventRequest("custom_item/create").AddData("baseItem", baseItemName).AddData("layers", layers).AddData("icon", icon),
            "[ItemAPI] Could not create custom item ", "[ItemAPI] Could not parse custom item id ",
            Api.Json<NewCustomItemId>(), callback);
    }

    public static void GetCustomItem(string itemId, string ownerId, Action<bool, CustomWearableItemModel?>? callback) => Api.Send(
        GameClient.instance, new EventRequest("custom_item/get").AddData("itemId", itemId).AddData("ownerId", ownerId),
        $"[ItemAPI] Could not get custom item {ownerId}/{itemId} ", $"[ItemAPI] Could not parse custom item data: {ownerId}/{itemId} ",
        text =>
        {
            var item = text.AsModel<CustomWearableItemModel>()!;
            item.guid = itemId;
            return item;
        }, callback);

    public static void DeleteCustomItem(string itemId, Action<bool>? callback) => Api.Send(
        GameClient.instance, new EventRequest("custom_item/delete").AddData("itemId", itemId), "[ItemAPI] Could not delete custom item ", callback);

    /// <summary>Fetches the picture of a player's design.</summary>
    public static WebRequest GetCustomItemIcon(string iconPath) => App.platform.Web.Get(iconPath);
}

public static class CatalogAPI
{
    public static void GetCatalog(string name, Action<bool, CatalogModel?>? callback) => Api.Send(
        GameClient.instance, new EventRequest("catalog/get_lzs").AddData("name", name),
        "[CatalogAPI] Could not get catalog data ", "[CatalogAPI] Could not parse catalog data ",
        Api.CompressedJson<CatalogModel>(), callback);
}

public static class EmoticonAPI
{
    public static void GetEmoticons(Action<bool, EmoticonModel[]?>? callback) => Api.Send(
        GameClient.instance, new EventRequest("emoticon/list"),
        "[EmoticonAPI] Could not fetch emoticon data ", "[EmoticonAPI] Could not parse emoticon data ",
        Api.CountedJson<EmoticonModel>(static count => $"[EmoticonAPI] Got {count} emoticons."), callback);

    public static void GetCatalog(string name, Action<bool, EmoticonCatalogModel?>? callback) => Api.Send(
        GameClient.instance, new EventRequest("emoticon/get_catalog").AddData("name", name),
        "[EmoticonAPI] Could not fetch emoticon catalog data ", "[EmoticonAPI] Could not parse emoticon catalog data ",
        Api.Json<EmoticonCatalogModel>(), callback);
}

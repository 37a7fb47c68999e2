using System.Text.Json.Nodes;

namespace Nuvra.Server.Areas;

/// <summary>Things to own: items, players' own designs, catalogs and stickers.</summary>
internal sealed class ItemArea : Area
{
    private const int MostDesigns = 100;
    private const int MostLayers = 12;
    private const int LongestIcon = 512 * 1024;

    protected override void Register()
    {
        Server.OnGame("item/get", request => Server.World.FindItem(request.Text("name")).Clone() ?? throw NotFound("There is no such item"));
        Server.OnGame("item/get_batch", request =>
            List(request.Texts("names", 500).Select(name => Server.World.FindItem(name).Clone()).Where(static item => item != null)));
        Server.OnGame("custom_item/create", CreateDesign);
        Server.OnGame("custom_item/get", GetDesign);
        Server.OnGame("custom_item/delete", request => Database.Change(
            "DELETE FROM customItems WHERE guid = ?1 AND owner = ?2", request.Text("itemId"), request.Connection.Avatar) > 0 ? null : throw NotFound("There is no such item"));
        Server.OnGame("catalog/get_lzs", request => Server.World.FindCatalog(request.Text("name")) ?? throw NotFound("There is no such catalog"));
        Server.OnGame("emoticon/list", _ => Server.World.Stickers.Clone());
        Server.OnGame("emoticon/get_catalog", request =>
            Server.World.StickerCatalogs.GetValueOrDefault(request.Text("name")).Clone() ?? throw NotFound("There is no such catalog"));
    }

    private JsonNode? CreateDesign(Request request)
    {
        var owner = request.Connection.Avatar;
        var name = request.Text("baseItem");
        if (Server.World.FindItem(name)?["type"].AsText() != "Wearable")
            throw NotFound("There is no such garment");
        if (Database.Count("SELECT COUNT(*) FROM customItems WHERE owner = ?1", owner) >= MostDesigns)
            throw new RefusedException(RefusedException.BadRequest, "There is no room for more designs");
        var record = Server.World.FindItem(name).Clone()!.AsObject();
        record["layers"] = request.List("layers", MostLayers).Clone();
        record["ownerId"] = owner;
        record["created"] = Server.NowMilliseconds;
        var icon = new byte[LongestIcon];
        if (!Convert.TryFromBase64String(request.Text("icon", LongestIcon), icon, out var length))
            throw new RefusedException(RefusedException.BadRequest, "The icon is no picture");
        var guid = Guid.NewGuid().ToString("N");
        Server.Pictures.Write(guid, icon.AsSpan(0, length));
        Database.Change("INSERT INTO customItems (guid, owner, record) VALUES (?1, ?2, ?3)", guid, owner, record.ToJsonString(Json.Options));
        return new JsonObject { ["itemId"] = guid };
    }

    private JsonNode GetDesign(Request request)
    {
        var guid = request.Text("itemId");
        var text = Database.ReadOne("SELECT record FROM customItems WHERE guid = ?1 AND owner = ?2", static row => row.GetString(0), guid, request.Text("ownerId"));
        var record = text == null ? throw NotFound("There is no such item") : Json.Parse(text)!.AsObject();
        record["_id"] = guid;
        record["customIcon"] = $"http://{Server.Settings.Address}/photos/{guid}";
        return record;
    }
}

using System.Text.Json.Nodes;

namespace Nuvra.Server.Controllers;

/// <summary>Things to own: items, players' own designs, catalogs and stickers.</summary>
internal sealed class ItemController : Controller
{
    private const int MostDesigns = 100;
    private const int MostLayers = 12;

    private static readonly Validator s_pair = Schema.Record(("x", Schema.Number), ("y", Schema.Number));
    private static readonly Validator s_layer = Schema.Record(("texName", Schema.Text), ("texOffset", s_pair), ("texScale", s_pair));

    protected override void Register()
    {
        Server.OnGame("item/get", request => Server.World.FindItem(request.Text("name"))?.For(request.Connection).Clone() ?? throw NotFound("There is no such item"));
        Server.OnGame("item/get_batch", request =>
            List(request.Texts("names", 500).Select(name => Server.World.FindItem(name)?.For(request.Connection).Clone()).Where(static item => item != null)));
        Server.OnGame("custom_item/create", CreateDesign);
        Server.OnGame("custom_item/get", GetDesign);
        Server.OnGame("custom_item/delete", DeleteDesign);
        Server.OnGame("catalog/get_lzs", request => Server.World.FindCatalog(request.Text("name"), Server.NowMilliseconds)?.For(request.Connection) ?? throw NotFound("There is no such catalog"));
        Server.OnGame("emoticon/list", request => Server.World.Stickers.For(request.Connection).Cached());
        Server.OnGame("emoticon/get_catalog", request =>
            Server.World.StickerCatalogs.GetValueOrDefault(request.Text("name"))?.For(request.Connection).Clone() ?? throw NotFound("There is no such catalog"));
    }

    private JsonNode? CreateDesign(Request request)
    {
        var owner = request.Connection.Avatar;
        var name = request.Text("baseItem");
        if (Server.World.FindItem(name)?.English is not { } item || item["type"].AsText() != "Wearable")
            throw NotFound("There is no such garment");
        if (Database.Count("SELECT COUNT(*) FROM customItems WHERE owner = ?1", owner) >= MostDesigns)
            throw Unfit("There is no room for more designs");
        var layers = request.List("layers", MostLayers);
        if (!Schema.List(s_layer)(layers))
            throw Unfit("The layers are not what they should be");
        var record = item.DeepClone().AsObject();
        record["layers"] = layers.Clone();
        record["ownerId"] = owner;
        record["created"] = Server.NowMilliseconds;
        var text = request.Text("icon", MessageSizes.Design);
        var icon = new byte[text.Length];
        if (!Convert.TryFromBase64String(text, icon, out var length) || !Pictures.IsPicture(icon.AsSpan(0, length), MessageSizes.Design))
            throw Unfit("The icon is no picture");
        var guid = Guid.NewGuid().ToString("N");
        var picture = new Upload(guid, icon.AsMemory(0, length), default, () =>
            Database.Change("INSERT INTO customItems (guid, owner, record) VALUES (?1, ?2, ?3)", guid, owner, record.ToJsonString(Json.Options)));
        return request.AnswerLater(() => Server.Pictures.Write(picture), () =>
        {
            Server.Pictures.Keep(picture);
            return new JsonObject { ["itemId"] = guid };
        });
    }

    private JsonNode? DeleteDesign(Request request)
    {
        var guid = request.Text("itemId");
        if (Database.Count("SELECT COUNT(*) FROM customItems WHERE guid = ?1 AND owner = ?2", guid, request.Connection.Avatar) == 0)
            throw NotFound("There is no such item");
        return request.AnswerLater(() => Server.Pictures.Remove(guid), () =>
        {
            Database.Change("DELETE FROM customItems WHERE guid = ?1", guid);
            return null;
        });
    }

    private JsonNode GetDesign(Request request)
    {
        var guid = request.Text("itemId");
        var text = Database.ReadOne("SELECT record FROM customItems WHERE guid = ?1 AND owner = ?2", static row => row.GetString(0), guid, request.Text("ownerId"));
        var record = text == null ? throw NotFound("There is no such item") : Json.Parse(text)!.AsObject();
        record["_id"] = guid;
        if (Server.World.FindItem(record["name"].AsText()!) is { } item)
            record["displayName"] = item.For(request.Connection)["displayName"].Clone();
        record["customIcon"] = $"{request.Connection.BaseUrl}/photos/{guid}";
        return record;
    }
}

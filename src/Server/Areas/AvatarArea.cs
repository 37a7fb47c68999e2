using System.Text.Json.Nodes;

namespace Nuvra.Server.Areas;

/// <summary>Realms, zones and the players' avatars.</summary>
internal sealed class AvatarArea : Area
{
    protected override void Register()
    {
        Server.OnGateway("assets/manifest", _ => Server.Packages.Manifest());
        Server.OnGateway("realms/list", _ => Realms());
        Server.OnGateway("dictionary/list", _ => Server.World.WordLists.Clone());

        Server.OnGame("zone/headers", _ => Server.World.ZoneHeaders.Clone());
        Server.OnGame("zone/get_lzs", request => Server.World.FindZone(request.Text("name")) ?? throw NotFound("There is no such zone"));

        Server.OnGame("avatar/get", request => Server.Avatars.Find(request.Text("guid")) ?? throw NotFound("There is no such avatar"));
        Server.OnGame("avatar/get_passport", request =>
            Server.Avatars.FindPart(request.Text("guid"), "name", "online", "skinTone", "gender", "wearable", "currencies", "levels", "emoticons")
            ?? throw NotFound("There is no such avatar"));
        Server.OnGame("avatar/get_names", request => Parts(request, "name", "online"));
        Server.OnGame("avatar/get_visuals", request => Parts(request, "name", "online", "skinTone", "gender", "wearable"));
        Server.OnGame("avatar/update_delta", request =>
        {
            Server.Avatars.Update(request.Connection.Avatar, request.Object("avatar"));
            return null;
        });
        Server.OnGame("avatar/update", Update);
        Server.OnGame("avatar/update_appearance", request =>
        {
            var record = Server.Avatars.Find(request.Connection.Avatar)!;
            record["gender"] = request.Text("gender") == "female" ? "Female" : "Male";
            record["skinTone"] = request.Number("skinTone");
            Server.Avatars.Save(request.Connection.Avatar, record);
            return null;
        });
    }

    private JsonArray Realms()
    {
        var address = Server.Settings.Address.Split(':');
        return List(Server.World.Realms.Select(realm => new JsonObject
        {
            ["id"] = realm.Id, ["name"] = realm.Name, ["maxNumPlayers"] = realm.MostPlayers, ["numPlayers"] = Server.CountPlayers(realm),
            ["cluster"] = realm.Cluster, ["ip"] = address[0], ["port"] = int.Parse(address[1]),
        }));
    }

    private JsonArray Parts(Request request, params string[] members) =>
        List(request.Texts("guids").Select(guid => Server.Avatars.FindPart(guid, members)).Where(static part => part != null));

    /// <summary>Takes a whole record; whose it is and what it is called stay as they are.</summary>
    private JsonNode? Update(Request request)
    {
        var known = Server.Avatars.Find(request.Connection.Avatar)!;
        var record = (JsonObject)request.Object("avatar").DeepClone();
        foreach (var fixedMember in new[] { "_id", "name", "creationDate" })
            record[fixedMember] = known[fixedMember].Clone();
        Server.Avatars.Save(request.Connection.Avatar, record);
        return null;
    }
}

using System.Text.Json;
using System.Text.Json.Nodes;

namespace Nuvra.Server.Controllers;

/// <summary>Realms, zones and the players' avatars.</summary>
internal sealed class AvatarController : Controller
{
    private const int OpenRealms = 3;
    private const int MostNames = 500;
    private const int MostVisuals = 50;

    /// <summary>Far less than a whole record may have, as which it is read again.</summary>
    private const int DeepestSection = 32;

    protected override void Register()
    {
        Server.OnGateway("assets/manifest", request => Server.Packages.Manifest(request.Connection.BaseUrl));
        Server.OnGateway("realms/list", request =>
        {
            var realms = Realms(request);
            if (request.Connection.Account != null)
                Server.ReservePlace(request.Connection);
            return realms;
        });
        Server.OnGateway("dictionary/list", _ => Server.World.WordLists.Cached());

        Server.OnGame("zone/headers", request => Server.World.ZoneHeaders.For(request.Connection).Cached());
        Server.OnGame("zone/get_lzs", request => Server.World.FindZone(request.Text("name"))?.For(request.Connection) ?? throw NotFound("There is no such zone"));

        Server.OnGame("avatar/get", request => Find(request) ?? throw NotFound("There is no such avatar"));
        Server.OnGame("avatar/get_passport", request =>
            Server.Avatars.FindPart(request.Text("guid"), "name", "online", "skinTone", "gender", "wearable", "currencies", "levels", "emoticons")
            ?? throw NotFound("There is no such avatar"));
        Server.OnGame("avatar/get_names", request => List(request.Texts("guids", MostNames).Distinct()
            .Select(guid => (Guid: guid, Name: Server.Avatars.FindName(guid))).Where(static found => found.Name != null)
            .Select(found => new JsonObject { ["_id"] = found.Guid, ["name"] = found.Name, ["online"] = Server.Avatars.IsOnline(found.Guid) })));
        Server.OnGame("avatar/get_visuals", request => List(request.Texts("guids", MostVisuals).Distinct()
            .Select(Server.Avatars.FindVisual).Where(static look => look != null)));
        Server.OnGame("avatar/update_delta", UpdateSections);
        Server.OnGame("avatar/update", request =>
        {
            Server.Avatars.Replace(request.Connection.Avatar, request.Object("avatar"));
            return null;
        });
        Server.OnGame("avatar/update_appearance", request =>
        {
            var (gender, skinTone) = CheckLooks(request);
            Server.Avatars.ChangeLooks(request.Connection.Avatar, gender, skinTone);
            return null;
        });
    }

    /// <summary>Those where somebody is, and few others until these fill up: friends look for each other in three realms, not in twelve.</summary>
    private JsonArray Realms(Request request)
    {
        var world = new Uri(request.Connection.BaseUrl);
        bool HasRoom(Realm realm) => Server.CountPlayers(realm) < realm.MaxNumPlayers;
        return List(Server.World.Realms.Where((realm, i) => Server.CountPlayers(realm) > 0 || Server.World.Realms.Take(i).Count(HasRoom) < OpenRealms).Select(realm => new JsonObject
        {
            ["id"] = realm.Id, ["name"] = realm.Name, ["maxNumPlayers"] = realm.MaxNumPlayers, ["numPlayers"] = Server.CountPlayers(realm),
            ["cluster"] = realm.Cluster, ["ip"] = world.Host, ["port"] = world.Port,
        }));
    }

    private JsonObject? Find(Request request)
    {
        var guid = request.Text("guid");
        if (guid != request.Connection.Avatar)
            return Server.Avatars.FindPublic(guid);
        var record = Server.Avatars.Find(guid);
        record?["events"] = Server.World.Events.At(Server.NowMilliseconds) is { } turn ? Server.EventScores.Of(turn, guid) : [];
        return record;
    }

    /// <summary>Each section comes as JSON text inside the JSON.</summary>
    private JsonNode? UpdateSections(Request request)
    {
        var sections = new List<(string, JsonNode?)>();
        foreach (var (name, text) in request.Object("avatar"))
            try
            {
                sections.Add((name, Json.Parse(text.AsText() ?? "null", DeepestSection)));
            }
            catch (JsonException)
            {
                throw Unfit($"The section '{name}' is no JSON text");
            }
        Server.Avatars.Update(request.Connection.Avatar, sections);
        return null;
    }
}

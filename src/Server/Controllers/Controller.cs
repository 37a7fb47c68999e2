using System.Text.Json.Nodes;

namespace Nuvra.Server.Controllers;

/// <summary>Answers requests that belong together.</summary>
internal abstract class Controller
{
    protected WorldServer Server { get; private set; } = null!;

    protected Database Database => Server.Database;

    public void Register(WorldServer server)
    {
        Server = server;
        Register();
    }

    protected abstract void Register();

    /// <summary>A list as it goes out.</summary>
    protected static JsonArray List(IEnumerable<JsonNode?> nodes) => new([.. nodes]);

    /// <summary>The answer to a request that only asks whether something would do.</summary>
    protected static JsonNode? Nothing(object _) => null;

    protected static RefusedException NotFound(string what) => new(RefusedException.NotFound, what);

    protected static RefusedException Unfit(string why) => new(RefusedException.BadRequest, why);

    /// <summary>Gender and skin tone of a request, as they stand in an avatar's record.</summary>
    protected (string Gender, int SkinTone) CheckLooks(Request request)
    {
        var gender = request.Text("gender") switch
        {
            "male" => "Male",
            "female" => "Female",
            _ => throw Unfit("'gender' is neither male nor female"),
        };
        var skinTone = request.Number("skinTone");
        return skinTone >= 0 && skinTone < Server.World.NewAvatar.SkinTones ? (gender, skinTone) : throw Unfit("There is no such skin tone");
    }
}

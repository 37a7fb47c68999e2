using System.Text.Json.Nodes;

namespace Nuvra.Server.Areas;

/// <summary>Requests that belong together.</summary>
internal abstract class Area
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

    protected static RefusedException NotFound(string what) => new(RefusedException.NotFound, what);
}

using System.Text.Json.Nodes;

namespace Nuvra.Server;

/// <summary>Refuses a request; the client gets code and text.</summary>
public sealed class RefusedException(int code, string message) : Exception(message)
{
    public const int BadRequest = 400;
    public const int NotFound = 404;
    public const int TooBusy = 503;

    public int Code { get; } = code;
}

/// <summary>One request of a client with its data, checked as it is read.</summary>
internal sealed class Request(WorldServer server, Connection connection, int id, string name, JsonObject data)
{
    /// <summary>
    /// Clients give up after 20 seconds, and ask again. When a whole world comes back at once, working on what nobody waits for any
    /// more would let nobody in.
    /// </summary>
    private static readonly TimeSpan s_timeout = TimeSpan.FromSeconds(15);

    public Connection Connection => connection;

    /// <summary>By this the client knows what is answered.</summary>
    public int Id => id;

    public string Name => name;

    /// <summary>Set while the answer comes later; the client's next requests wait for it.</summary>
    public bool Deferred { get; private set; }

    /// <summary>A text of at most so many characters; refuses the request if it is missing or longer.</summary>
    public string Text(string key, int longest = 100)
    {
        var text = data[key].AsText() ?? throw new RefusedException(RefusedException.BadRequest, $"'{key}' is missing");
        return text.Length <= longest ? text : throw new RefusedException(RefusedException.BadRequest, $"'{key}' is too long");
    }

    public int Number(string key) => data[key].AsInteger() is { } number and >= int.MinValue and <= int.MaxValue
        ? (int)number
        : throw new RefusedException(RefusedException.BadRequest, $"'{key}' is no whole number");

    public long LongNumber(string key) => data[key].AsInteger() ?? throw new RefusedException(RefusedException.BadRequest, $"'{key}' is no whole number");

    public JsonObject Object(string key) => data[key] as JsonObject ?? throw new RefusedException(RefusedException.BadRequest, $"'{key}' is missing");

    public JsonArray List(string key, int most = 200) => data[key] is JsonArray list && list.Count <= most
        ? list
        : throw new RefusedException(RefusedException.BadRequest, $"'{key}' is no list of at most {most}");

    public List<string> Texts(string key, int most = 200) => [.. List(key, most).Select(static node => node.AsText()).OfType<string>()];

    public List<int> Numbers(string key, int most = 200) => [.. List(key, most).Select(node => node.AsInteger() is { } number and >= int.MinValue and <= int.MaxValue
        ? (int)number
        : throw new RefusedException(RefusedException.BadRequest, $"'{key}' is no list of whole numbers"))];

    /// <summary>Works on passwords beside the world, and answers with what is made of the result; gives nothing itself.</summary>
    /// <param name="work">What takes its time.</param>
    /// <param name="answer">Makes the answer of what came out.</param>
    /// <param name="uncount">Takes back what was counted before, if the work never began.</param>
    public JsonNode? AnswerAfterHashing<T>(Func<T> work, Func<T, JsonNode?> answer, Action? uncount = null) =>
        AnswerLater(work => server.Settings.Hash(work, server.HashingBudget.Take(connection.Address) ? null : connection.Address), work, answer, uncount);

    /// <summary>The same for slow work on files.</summary>
    public JsonNode? AnswerLater(Action work, Func<JsonNode?> answer) => AnswerLater(server.Settings.RunAside, () =>
    {
        work();
        return true;
    }, _ => answer());

    private JsonNode? AnswerLater<T>(Action<Func<Action>> run, Func<T> work, Func<T, JsonNode?> answer, Action? uncount = null)
    {
        Deferred = true;
        connection.Busy = true;
        var asked = server.Settings.Clock.GetTimestamp();
        run(() =>
        {
            // Whoever has gone must not keep others waiting.
            if (connection.Closed)
                return uncount ?? (static () => { });
            if (server.Settings.Clock.GetElapsedTime(asked) > s_timeout)
                return () =>
                {
                    uncount?.Invoke();
                    server.Finish(connection, this, static () => throw new RefusedException(RefusedException.TooBusy, "Too many come at once; please try again"));
                };
            try
            {
                var result = work();
                return () => server.Finish(connection, this, () => answer(result));
            }
            catch (Exception fault)
            {
                // The client waits for an answer all the same.
                return () => server.Finish(connection, this, () => throw (fault is RefusedException ? fault : new InvalidOperationException("The work beside failed", fault)));
            }
        });
        return null;
    }

    public JsonObject Success(JsonNode? answer) => new() { ["reqId"] = id, ["type"] = "eventResponse", ["data"] = answer };

    public static JsonObject Failure(int id, int code, string message) => new()
    {
        ["reqId"] = id, ["type"] = "errorResponse", ["data"] = new JsonObject { ["code"] = code, ["msg"] = message },
    };
}

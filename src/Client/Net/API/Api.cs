using Newtonsoft.Json;
using Newtonsoft.Json.Linq;
using Nuvra.Protocol;

namespace Nuvra.Client.API;

/// <summary>
/// What all wrappers of server requests share. A request that fails, or whose answer cannot be read, is logged and
/// reported to the callback; nothing is ever repeated here.
/// </summary>
internal static class Api
{
    /// <summary>Sends a request whose answer only says that it was done.</summary>
    /// <param name="failure">Beginning of the line to log, up to the error in brackets.</param>
    public static void Send(SocketClient client, EventRequest request, string failure, Action<bool>? callback) =>
        client.SendRequest(request, (_, _, error) =>
        {
            if (error != null)
                LogFailure(failure, error);
            callback?.Invoke(error == null);
        });

    /// <summary>Sends a request that is answered with a record.</summary>
    /// <param name="failure">Beginning of the line to log for an error, up to the brackets.</param>
    /// <param name="unreadable">The same for an answer that cannot be read.</param>
    /// <param name="read">Makes the record of the answer's text.</param>
    /// <param name="onFailure">What the callback gets in place of a record.</param>
    public static void Send<T>(
        SocketClient client, EventRequest request, string failure, string unreadable, Func<string, T?> read, Action<bool, T?>? callback, T? onFailure = default) =>
        client.SendRequest(request, (_, response, error) =>
        {
            if (error != null)
            {
                LogFailure(failure, error);
                callback?.Invoke(false, onFailure);
                return;
            }
            try
            {
                var record = read(response!.data);
                callback?.Invoke(true, record);
            }
            catch (Exception fault)
            {
                App.Log.Warning($"{unreadable}({fault.Message})");
                callback?.Invoke(false, onFailure);
            }
        });

    /// <summary>The same for an answer so long that reading it would hold up the game: that happens beside it.</summary>
    public static void SendForLong<T>(SocketClient client, EventRequest request, string failure, string unreadable, Func<string, T> read, Action<bool, T?> callback) =>
        Send(client, request, failure, unreadable, static text => text, (success, text) =>
        {
            if (success)
                App.stage.RunAside(() => Read(text!));
            else
                callback(false, default);

            Action Read(string answer)
            {
                try
                {
                    var record = read(answer);
                    return () => callback(true, record);
                }
                catch (Exception fault)
                {
                    return () =>
                    {
                        App.Log.Warning($"{unreadable}({fault.Message})");
                        callback(false, default);
                    };
                }
            }
        });

    public static Func<string, T?> Json<T>(params JsonConverter[] converters) => text => text.AsModel<T>(converters);

    /// <summary>For answers that travel compressed.</summary>
    public static Func<string, T?> CompressedJson<T>() => text => LzString.Decompress(text).AsModel<T>();

    /// <summary>For lists, of which the log says how many entries came.</summary>
    public static Func<string, T[]?> CountedJson<T>(Func<int, string> describe) => text =>
    {
        var list = text.AsModel<T[]>() ?? throw new JsonSerializationException("The list is missing");
        App.Log.Info(describe(list.Length));
        return list;
    };

    /// <summary>Reads a list without which nobody could play: an entry that cannot be read costs only itself.</summary>
    public static T[] ReadEntries<T>(string text)
    {
        var list = new List<T>();
        foreach (var entry in text.AsModel<JToken[]>() ?? throw new JsonSerializationException("The list is missing"))
            try
            {
                list.Add(entry.AsModel<T>() ?? throw new JsonSerializationException("It is empty"));
            }
            catch (JsonException fault)
            {
                App.Log.Warning($"[{typeof(T).Name}] One of them is left out, for it cannot be read ({fault.Message})");
            }
        return [.. list];
    }

    public static void LogFailure(string failure, ErrorResponse error) =>
        App.Log.Warning($"{failure}(error={error.data.code}, message={error.data.msg})");
}

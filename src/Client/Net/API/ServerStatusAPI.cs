namespace Nuvra.Client.API;

/// <summary>Asks whether the service is open, before there is any connection.</summary>
public static class ServerStatusAPI
{
    public struct StatusResponseModel
    {
        public bool available { get; set; }
        public string? title { get; set; }
        public string? message { get; set; }
        public long updated { get; set; }
    }

    private static Action<bool, StatusResponseModel>? lastCallback;

    public static void GetStatus(Action<bool, StatusResponseModel> callback)
    {
        lastCallback = callback;
        App.platform.Web.Get(Config.Instance?.GetValue<string>("server_status_endpoint", null) ?? "", OnAnswer);
    }

    private static void OnAnswer(WebRequest request)
    {
        var callback = lastCallback;
        try
        {
            if (request.Status is 200 or 304)
            {
                App.Log.Info("[ServerStatusAPI] Got server status.");
                callback?.Invoke(true, request.Text.AsModel<StatusResponseModel>());
                return;
            }
            if (request.Status != 0)
                App.Log.Warning($"[ServerStatusAPI] Could not get server status. Code {request.Status}, message {(System.Net.HttpStatusCode)request.Status} ");
        }
        catch (Exception fault)
        {
            App.Log.Warning($"[ServerStatusAPI] Could not parse server status. Message {fault.Message} ");
        }
        callback?.Invoke(false, default);
    }
}

namespace Nuvra.Client.API;

public static class RealmAPI
{
    public static void GetRealms(Action<bool, RealmModel[]?>? callback) => Api.Send(
        GatewayClient.instance, new EventRequest("realms/list"),
        "[RealmAPI] Could not fetch realms data ", "[RealmAPI] Could not parse realms data ",
        Api.CountedJson<RealmModel>(static count => $"[RealmAPI] Got realms list - {count} realms found."), callback);
}

/// <summary>The word lists of the chat filter.</summary>
public static class DictionaryAPI
{
    public static void GetDictionaryList(Action<bool, DictionaryModel[]?>? callback) => Api.Send(
        GatewayClient.instance, new EventRequest("dictionary/list"),
        "[DictionaryAPI] Could not fetch dictionary list ", "[DictionaryAPI] Could not parse dictionary list response ",
        Api.Json<DictionaryModel[]>(), callback);
}

/// <summary>Helps players who forgot their password, before and after logging in.</summary>
public static class PasswordAPI
{
    public sealed class EmailHintData
    {
        /// <summary>Part of the account's e-mail address.</summary>
        public string? hint { get; set; }
    }

    private const int UNREADABLE = -1;

    /// <summary>Calls back with the error's code, or 0.</summary>
    public static void RequestPasswordReset(string avatarName, string avatarEmail, Action<bool, int>? callback) => Reset(
        GatewayClient.instance, new EventRequest("password/restore_password").AddData("username", avatarName).AddData("email", avatarEmail),
        "[PasswordAPI] Error requesting password reset ", callback);

    public static void RequestPasswordResetInGame(string avatarEmail, Action<bool, int>? callback) => Reset(
        GameClient.instance, new EventRequest("password/restore_password").AddData("email", avatarEmail),
        "[PasswordAPI] Error requesting password reset from game ", callback);

    public static void RequestEmailHint(string avatarName, Action<EmailHintData>? callback, Action<int>? errorCallback) =>
        GetHint(GatewayClient.instance, new EventRequest("password/restore_hint").AddData("username", avatarName), callback, errorCallback);

    public static void RequestEmailHintInGame(Action<EmailHintData>? callback, Action<int>? errorCallback) =>
        GetHint(GameClient.instance, new EventRequest("password/restore_hint"), callback, errorCallback);

    private static void Reset(SocketClient client, EventRequest request, string failure, Action<bool, int>? callback) =>
        client.SendRequest(request, (_, _, error) =>
        {
            if (error != null)
                Api.LogFailure(failure, error);
            callback?.Invoke(error == null, error?.data.code ?? 0);
        });

    private static void GetHint(SocketClient client, EventRequest request, Action<EmailHintData>? callback, Action<int>? errorCallback) =>
        client.SendRequest(request, (_, response, error) =>
        {
            if (error != null)
            {
                Api.LogFailure("[PasswordAPI] Error requesting password reset ", error);
                errorCallback?.Invoke(error.data.code);
                return;
            }
            try
            {
                var hint = response!.data.AsModel<EmailHintData>()!;
                callback?.Invoke(hint);
            }
            catch (Exception fault)
            {
                App.Log.Warning($"[PasswordAPI] Could not parse email hint data ({fault.Message})");
                errorCallback?.Invoke(UNREADABLE);
            }
        });
}

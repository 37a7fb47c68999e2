using Newtonsoft.Json;

namespace Nuvra.Client.Account;

/// <summary>Logs accounts in and out, makes temporary ones, and keeps the login of the running client.</summary>
public class AuthClient : ManagerBase<AuthClient>
{
    public sealed class AuthResponseData
    {
        [JsonProperty("id")] public string? token { get; set; }
        public string? avatar { get; set; }

        /// <summary>Milliseconds for which the login holds.</summary>
        public float lifetime { get; set; }
    }

    public sealed class DeviceBanResponse
    {
        public bool blacklisted { get; set; }
    }

    public sealed class MailAuthResponseData
    {
        public bool isValidated { get; set; }
    }

    public sealed class TemporaryAvatarData
    {
        public string? username { get; set; }
        public string? password { get; set; }
    }

    private const int UNREADABLE = -1;

    /// <summary>Repeats the last login that worked; none once the player has left this device.</summary>
    private Action? m_again;

    public static event Action? OnAuthenticateSuccess;

    /// <summary>Code and text of the server, or -1 for an answer that could not be read.</summary>
    public static event Action<int, string?>? OnAuthenticateError;

    public bool isLoggedIn { get; private set; }
    public string loginToken { get; private set; } = "";
    public DateTime loginExpires { get; private set; }
    public string avatarId { get; private set; } = "";

    /// <summary>Whether the account's e-mail address is confirmed, as last heard; none before the first question.</summary>
    public MailAuthResponseData? mailAuthStatus { get; private set; }

    public string lastLoggedinUser { get; private set; } = "";

    protected override void OnInit()
    {
        ClearLogin();
        SetReady();
    }

    /// <summary>Logs in; one of the two events tells how it went.</summary>
    public void Authenticate(string uid, string pwd, bool rememberSession, bool rememberPassword)
    {
        ClearLogin();
        lastLoggedinUser = uid.ToLowerInvariant();
        // The answer belongs to this name and password, whatever is asked meanwhile.
        var user = lastLoggedinUser;
        GatewayClient.instance.SendRequest(
            new EventRequest("auth/login").AddData("username", user).AddData("password", pwd),
            (_, response, error) => OnAuthResponse(response, error, user, pwd, rememberSession, rememberPassword));
    }

    /// <summary>
    /// Logs in once more as who played until now, if this device was not to keep the password: otherwise a lost connection
    /// would make somebody else of the player. False if there is nobody like that.
    /// </summary>
    public bool AuthenticateAgain()
    {
        if (m_again == null || StoredSessionManager.instance?.currentSession is { rememberAvatar: true })
            return false;
        m_again();
        return true;
    }

    /// <summary>The player has left this device.</summary>
    public void ForgetLogin() => m_again = null;

    public void Logout() => GatewayClient.instance.SendRequest(new EventRequest("auth/logout"), (_, _, error) =>
    {
        if (error != null)
        {
            LogRefusal(error);
            return;
        }
        ClearLogin();
        ForgetLogin();
    });

    public void RequestRestorePassword(string userName, Action<bool, ErrorResponse?> callback) => GatewayClient.instance.SendRequest(
        new EventRequest("auth/restore_password").AddData("userName", userName), (_, _, error) => callback(error == null, error));

    public void RequestMailAuthenticationStatus(Action<bool, MailAuthResponseData>? callback) => GameClient.instance.SendRequest(
        new EventRequest("auth/is_email_validated"), (_, response, error) =>
        {
            var status = Read<MailAuthResponseData>(response, "Could not parse e-mail status");
            mailAuthStatus = status ?? new MailAuthResponseData();
            callback?.Invoke(error == null && status != null, mailAuthStatus);
        });

    public void RequestNewAvatarGeneration(string uid, Action<bool, TemporaryAvatarData?> callback) => GatewayClient.instance.SendRequest(
        new EventRequest("auth/register_temporary").AddData("deviceId", uid), (_, response, error) =>
        {
            if (error != null)
                App.Log.Warning($"[AuthClient] Error registering new user: {error.data.msg} ({error.data.code})");
            var account = Read<TemporaryAvatarData>(response, "Could not parse new user");
            if (account != null)
                AnalyticsManager.Instance?.ReportEvent("new_avatar_auto_created", new() { ["avatarName"] = account.username ?? "" });
            callback(account != null, account);
        });

    public void CheckDeviceBlacklisted(string uid, Action<bool, DeviceBanResponse?> callback) => GatewayClient.instance.SendRequest(
        new EventRequest("auth/is_device_blacklisted").AddData("deviceId", uid), (_, response, error) =>
        {
            if (error != null)
                App.Log.Warning($"[AuthClient] Could not get blacklist data (error={error.data.code}, message={error.data.msg})");
            var ban = Read<DeviceBanResponse>(response, "Could not parse device ban data");
            callback(ban != null, ban);
        });

    private void OnAuthResponse(EventResponse? response, ErrorResponse? error, string user, string password, bool storeSession, bool storePassword)
    {
        if (error != null)
        {
            LogRefusal(error);
            OnAuthenticateError?.Invoke(error.data.code, error.data.msg);
            return;
        }
        try
        {
            var login = response!.data.AsModel<AuthResponseData>()!;
            isLoggedIn = true;
            loginToken = login.token ?? "";
            avatarId = login.avatar ?? "";
            loginExpires = App.Clock.Now.AddMilliseconds(login.lifetime);
            if (!storeSession)
                StoredSessionManager.instance?.StartSession();
            else if (storePassword)
                StoredSessionManager.instance?.StartSession(user, password);
            else
                StoredSessionManager.instance?.StartSession(user);
            m_again = () => Authenticate(user, password, storeSession, storePassword);
            AnalyticsManager.Instance?.SetTrackedId(user);
            OnAuthenticateSuccess?.Invoke();
        }
        catch (Exception fault)
        {
            App.Log.Warning($"[AuthClient] Could not parse authentication response ({fault.Message})");
            ClearLogin();
            OnAuthenticateError?.Invoke(UNREADABLE, fault.Message);
        }
    }

    private void ClearLogin()
    {
        isLoggedIn = false;
        loginToken = "";
        avatarId = "";
        loginExpires = default;
    }

    private static void LogRefusal(ErrorResponse error) =>
        App.Log.Warning($"[AuthClient] Could not authenticate (error={error.data.code}, message={error.data.msg})");

    /// <summary>The record of a good answer; none for an error or for what cannot be read.</summary>
    private static T? Read<T>(EventResponse? response, string failure) where T : class
    {
        if (response == null)
            return null;
        try
        {
            return response.data.AsModel<T>();
        }
        catch (JsonException fault)
        {
            App.Log.Warning($"[AuthClient] {failure} ({fault.Message})");
            return null;
        }
    }
}

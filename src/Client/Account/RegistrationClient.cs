using Newtonsoft.Json;

namespace Nuvra.Client.Account;

/// <summary>Gives accounts a chosen name and password, and asks beforehand whether these would do. One question at a time.</summary>
public class RegistrationClient : ManagerBase<RegistrationClient>
{
    public const string USERNAME_FIELD_NAME = "username";
    public const string PASSWORD_FIELD_NAME = "password";
    public const string EMAIL_FIELD_NAME = "email";
    public const string DATEOFBIRTH_FIELD_NAME = "dob";
    public const string GENDER_FIELD_NAME = "gender";
    public const string SKINTONE_FIELD_NAME = "skinTone";

    public enum RegisterError
    {
        UsernameExists = 0,
        MissingUsername = 1,
        InvalidUsername = 2,
        MissingPassword = 3,
        InvalidPassword = 4,
        InvalidEmail = 5,
        ServerError = 6,
        ConnectionError = 7,
        UnspecifiedError = 8,
    }

    public enum ValidationType
    {
        Username = 0,
        Password = 1,
    }

    /// <param name="error">What is wrong.</param>
    /// <param name="errorCode">The server's own code.</param>
    /// <param name="usernameSuggestions">Names that are free, if the wanted one is not.</param>
    public delegate void Refusal(RegisterError[] error, int errorCode, string[] usernameSuggestions);

    private const int USERNAME_EXISTS = 7;
    private const int INVALID_EMAIL = 8;

    /// <summary>Nobody is asked for a date of birth, but the request has one.</summary>
    private static readonly DateTime SOME_BIRTHDAY = new(2012, 1, 1);

    private string m_username = "";
    private string m_password = "";
    private bool m_inProgress;

    /// <summary>The new name and password.</summary>
    public static event Action<string, string>? OnRegistrationSuccess;
    public static event Refusal? OnRegistrationFailed;
    public static event Action<ValidationType, string>? OnValidationSuccess;
    public static event Refusal? OnValidationFailed;

    protected override void OnInit()
    {
        m_username = m_password = "";
        m_inProgress = false;
        SetReady();
    }

    /// <summary>Gives the account that is logged in a name and password of its own.</summary>
    public void UpdateExisting(string username, string password, AvatarModel.Gender gender, int skinTone) => Send(
        GameClient.instance, "auth/upgrade_temporary", username, password, OnRegistrationResponse,
        request => AddLooks(request, gender, skinTone));

    /// <summary>Makes a new account, before any login.</summary>
    public void Register(string username, string password, AvatarModel.Gender gender, int skinTone) => Send(
        GatewayClient.instance, "auth/register", username, password, OnRegistrationResponse,
        request => AddLooks(request.AddData(EMAIL_FIELD_NAME, "").AddData(DATEOFBIRTH_FIELD_NAME, MakeDateOfBirth(SOME_BIRTHDAY)), gender, skinTone));

    public void ValidateUsername(string username) => Send(GatewayClient.instance, "auth/validate_username", username, null, OnValidationResponse);

    public void ValidatePassword(string password) => Send(GatewayClient.instance, "auth/validate_password", null, password, OnValidationResponse);

    public static string MakeGender(AvatarModel.Gender gender) => gender.ToString().ToLowerInvariant();

    public static string MakeDateOfBirth(DateTime date) => $"{date.Day}-{date.Month}-{date.Year}";

    private static void AddLooks(EventRequest request, AvatarModel.Gender gender, int skinTone) =>
        request.AddData(GENDER_FIELD_NAME, MakeGender(gender)).AddData(SKINTONE_FIELD_NAME, skinTone);

    private void Send(SocketClient client, string operation, string? username, string? password, ResponseHandler handler, Action<EventRequest>? addMore = null)
    {
        if (m_inProgress)
            return;
        m_inProgress = true;
        var request = new EventRequest(operation);
        if (username != null)
            request.AddData(USERNAME_FIELD_NAME, m_username = username.ToLowerInvariant());
        if (password != null)
            request.AddData(PASSWORD_FIELD_NAME, m_password = password);
        addMore?.Invoke(request);
        client.SendRequest(request, handler);
    }

    private void OnRegistrationResponse(EventRequest request, EventResponse? response, ErrorResponse? error)
    {
        m_inProgress = false;
        if (error == null)
            OnRegistrationSuccess?.Invoke(m_username, m_password);
        else
            OnRegistrationFailed?.Invoke([error.data.code == INVALID_EMAIL ? RegisterError.InvalidEmail : Read(error)], error.data.code, ReadSuggestions(error));
    }

    private void OnValidationResponse(EventRequest request, EventResponse? response, ErrorResponse? error)
    {
        m_inProgress = false;
        if (error != null)
            OnValidationFailed?.Invoke([Read(error)], error.data.code, ReadSuggestions(error));
        else if (request.eventName.Contains("username", StringComparison.Ordinal))
            OnValidationSuccess?.Invoke(ValidationType.Username, m_username);
        else
            OnValidationSuccess?.Invoke(ValidationType.Password, m_password);
    }

    private static RegisterError Read(ErrorResponse error) => error.data.code switch
    {
        2 => RegisterError.InvalidUsername,
        3 => RegisterError.InvalidPassword,
        USERNAME_EXISTS => RegisterError.UsernameExists,
        _ => RegisterError.ServerError,
    };

    private static string[] ReadSuggestions(ErrorResponse error)
    {
        try
        {
            return error.data.code == USERNAME_EXISTS ? error.data.msg?.AsModel<string[]>() ?? [] : [];
        }
        catch (JsonException)
        {
            return [];
        }
    }
}

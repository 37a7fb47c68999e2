using System.Globalization;
using System.Security.Cryptography;
using System.Text.Json.Nodes;

namespace Nuvra.Server.Controllers;

/// <summary>Accounts, passwords and e-mail addresses.</summary>
internal sealed class AccountController : Controller
{
    // The codes on which clients act.
    private const int WrongLogin = 1;
    private const int Banned = 3;
    private const int BadName = 2;
    private const int BadPassword = 3;
    private const int NameTaken = 7;
    private const int TooMany = 429;
    private const int MailMismatch = 3;
    private const int NeverValidated = 8;

    private const int ShortestName = 2;

    /// <summary>Players' names are shorter than those that the server makes up, which they may keep.</summary>
    private const int LongestTypedName = 8;

    private const int ShortestPassword = 4;
    private const int LongestPassword = 64;
    private const int LongestMail = 120;

    private static readonly string[] s_guestNames = ["sunny", "lucky", "happy", "jolly", "merry", "comet", "pixel", "mango", "panda", "rocket", "cookie", "breeze"];

    // A login with a name that nobody has takes as long as any other.
    private static readonly Credential s_nobody = new(PasswordHash.Make("", 1), "", CredentialKind.Usual);

    protected override void Register()
    {
        Server.OnGateway("auth/login", LogIn);
        Server.OnGateway("auth/logout", LogOut);
        Server.OnGateway("auth/register_temporary", RegisterTemporary);
        Server.OnGateway("auth/register", RegisterChosen);
        Server.OnGateway("auth/is_device_blacklisted", CheckDevice);
        Server.OnGateway("auth/validate_username", request => Nothing(CheckName(request)));
        Server.OnGateway("auth/validate_password", request => Nothing(CheckPassword(request)));
        Server.OnGateway("auth/restore_password", request => Restore(request, FindAccount(request, "userName"), null));
        Server.OnGateway("password/restore_password", request => Restore(request, FindAccount(request, "username"), request.Text("email", LongestMail)));
        Server.OnGateway("password/restore_hint", request => Hint(FindAccount(request, "username")));

        Server.OnGame("auth/is_email_validated", request => new JsonObject { ["isValidated"] = FindAccount(request).Validated });
        Server.OnGame("auth/upgrade_temporary", Upgrade);
        Server.OnGame("password/restore_password", request => Restore(request, FindAccount(request), request.Text("email", LongestMail)));
        Server.OnGame("password/restore_hint", request => Hint(FindAccount(request)));
        Server.OnGame("email/request_email_change", ChangeMail);
    }

    private JsonNode CheckDevice(Request request)
    {
        var device = request.Connection.Device = request.Text("deviceId", 200);
        return new JsonObject { ["blacklisted"] = Database.Count("SELECT COUNT(*) FROM deviceBans WHERE device = ?1", device) > 0 };
    }

    private JsonNode? LogIn(Request request)
    {
        var name = request.Text("username").ToLowerInvariant();
        var password = request.Text("password");
        var isStranger = IsStranger(request, name);
        // Before the name's own count, which else would keep its owner waiting.
        if (isStranger && !Server.Guesses.Take(request.Connection.Address))
            throw new RefusedException(WrongLogin, "Too many attempts; please wait a little");
        var credentials = Server.Accounts.FindCredentials(name);
        if (credentials.Count == 0)
            credentials.Add(s_nobody with { Password = s_nobody.Password with { Rounds = Server.Settings.PasswordRounds } });
        else if (!Server.Accounts.MayTry(name, request.Connection.Device))
            throw new RefusedException(WrongLogin, "Too many attempts; please wait a little");
        return request.AnswerAfterHashing(() => credentials.Find(credential => credential.Password.Verify(password)), credential =>
        {
            if (credential == null || Server.Accounts.FindByAvatar(credential.Avatar) is not { } account)
                throw new RefusedException(WrongLogin, "Wrong user name or password");
            Server.Accounts.ForgetAttempts(name, request.Connection.Device);
            if (isStranger)
                Server.Guesses.GiveBack(request.Connection.Address);
            if (account.BannedUntil > Server.NowMilliseconds)
                throw new RefusedException(Banned, account.BannedUntil.ToString(CultureInfo.InvariantCulture));
            if (credential.Kind == CredentialKind.Reset)
                Server.Accounts.FinishPasswordReset(account.Name, credential.Password);
            if (credential.Kind != CredentialKind.Former && Server.Accounts.HasFormerLogin(account.Name))
            {
                // A game that had not heard of the new name may have saved that there is none.
                Server.Avatars.NoteRegistration(account.Avatar);
                Server.Accounts.ForgetFormerLogin(account.Name);
            }
            request.Connection.Account = account = Server.Accounts.LogIn(account);
            return new JsonObject { ["id"] = account.Token, ["avatar"] = account.Avatar, ["lifetime"] = Accounts.TokenHours * 3600 * 1000 };
        }, () =>
        {
            Server.Accounts.ForgetAttempt(name, request.Connection.Device);
            if (isStranger)
                Server.Guesses.GiveBack(request.Connection.Address);
        });
    }

    private JsonNode? LogOut(Request request)
    {
        if (request.Connection.Account is { } account)
            Server.Accounts.LogOut(account.Token);
        request.Connection.Account = null;
        return null;
    }

    private JsonNode? RegisterTemporary(Request request)
    {
        var device = request.Text("deviceId", 200);
        CountRegistration(request, device);
        var password = MakePassword();
        var gender = RandomNumberGenerator.GetInt32(2) == 0 ? "Male" : "Female";
        var skinTone = RandomNumberGenerator.GetInt32(Server.World.NewAvatar.SkinTones);
        return request.AnswerAfterHashing(() => PasswordHash.Make(password, Server.Settings.PasswordRounds), hash =>
        {
            string name;
            do
                name = s_guestNames[RandomNumberGenerator.GetInt32(s_guestNames.Length)] + RandomNumberGenerator.GetInt32(100, 100_000);
            while (IsTaken(name));
            Add(name, hash, gender, skinTone, device);
            return new JsonObject { ["username"] = name, ["password"] = password };
        }, () => Server.Accounts.ForgetRegistration(device, request.Connection.Address));
    }

    private JsonNode? RegisterChosen(Request request)
    {
        var name = CheckName(request);
        var password = CheckPassword(request);
        var (gender, skinTone) = CheckLooks(request);
        CountRegistration(request, null);
        return request.AnswerAfterHashing(() => PasswordHash.Make(password, Server.Settings.PasswordRounds), hash =>
        {
            RefuseTaken(name);
            Add(name, hash, gender, skinTone, null);
            return null;
        }, () => Server.Accounts.ForgetRegistration(null, request.Connection.Address));
    }

    private void CountRegistration(Request request, string? device)
    {
        if (!Server.Accounts.MayRegister(device, request.Connection.Address))
            throw new RefusedException(TooMany, "That is enough new avatars for today");
    }

    private void Add(string name, PasswordHash password, string gender, int skinTone, string? device) =>
        Database.RunInTransaction(() => Server.Accounts.Add(name, password, Server.Avatars.Create(name, gender, skinTone, isRegistered: device == null), device));

    private JsonNode? Upgrade(Request request)
    {
        var name = CheckName(request, FindAccount(request).Name);
        var password = CheckPassword(request);
        var (gender, skinTone) = CheckLooks(request);
        return request.AnswerAfterHashing(() => PasswordHash.Make(password, Server.Settings.PasswordRounds), hash =>
        {
            var account = FindAccount(request);
            RefuseTaken(name, account.Name);
            // Who never heard that it was done asks once more.
            if (!account.Temporary && !Server.Accounts.HasFormerLogin(account.Name))
                throw new RefusedException(RefusedException.BadRequest, "This account has a chosen name already");
            Database.RunInTransaction(() =>
            {
                Server.Accounts.Upgrade(account.Name, name, hash);
                Server.Avatars.ChangeLooks(account.Avatar, gender, skinTone, name);
            });
            return null;
        });
    }

    /// <summary>The texts of its refusals are what clients look at.</summary>
    private JsonNode? ChangeMail(Request request)
    {
        var account = FindAccount(request);
        var password = request.Text("password");
        var mail = request.Text("email", LongestMail);
        if (!MailServer.IsAddress(mail))
            throw new RefusedException(RefusedException.BadRequest, "InvalidEmail");
        if (!Server.Accounts.MayTry(account.Name, request.Connection.Device))
            throw new RefusedException(RefusedException.BadRequest, "CooldownActive");
        var stored = Server.Accounts.FindCredentials(account.Name)[0].Password;
        return request.AnswerAfterHashing(() => stored.Verify(password), isRight =>
        {
            if (!isRight)
                throw new RefusedException(WrongLogin, "PasswordValidationError");
            Server.Accounts.ForgetAttempts(account.Name, request.Connection.Device);
            // Without post that could ask back, whoever knows the password has confirmed the address.
            if (Server.Settings.Mail == null)
                Server.Accounts.SetMail(account.Name, mail);
            else if (!Server.Letters.AskToConfirm(account, mail, request.Connection))
                throw new RefusedException(RefusedException.BadRequest, "CooldownActive");
            return null;
        }, () => Server.Accounts.ForgetAttempt(account.Name, request.Connection.Device));
    }

    private JsonNode? Restore(Request request, Account? account, string? mail)
    {
        if (account == null)
            throw new RefusedException(WrongLogin, "There is no such user");
        if (account.Email == null || !account.Validated)
            throw new RefusedException(NeverValidated, "This account has no confirmed e-mail address");
        // In the world it is the owner who asks. Elsewhere a stranger could find out a child's address by trying.
        if (mail != null && request.Connection.IsGateway && !Server.Accounts.MayTry(account.Name, request.Connection.Device, isMail: true))
            throw new RefusedException(TooMany, "Too many attempts; please wait a little");
        if (mail != null && !string.Equals(account.Email, mail, StringComparison.OrdinalIgnoreCase))
            throw new RefusedException(MailMismatch, "This is not the account's e-mail address");
        return Server.Letters.SendPassword(account, request.Connection) ? null : throw new RefusedException(TooMany, "That is enough letters for now");
    }

    private static JsonObject Hint(Account? account)
    {
        if (account?.Email is not { } mail)
            throw new RefusedException(WrongLogin, "There is no e-mail address");
        var host = mail.IndexOf('@') + 1;
        var ending = mail.LastIndexOf('.');
        return new JsonObject { ["hint"] = $"{mail[0]}***@{mail[host]}***{(ending > host ? mail[ending..] : "")}" };
    }

    /// <summary>The account of the player who asks.</summary>
    private Account FindAccount(Request request) => Server.Accounts.FindByAvatar(request.Connection.Avatar)!;

    /// <summary>The account that somebody names who did not log in. What is told or done then lets strangers try one name after the other.</summary>
    private Account? FindAccount(Request request, string key)
    {
        var name = request.Text(key).ToLowerInvariant();
        return !IsStranger(request, name) || Server.Guesses.Take(request.Connection.Address)
            ? Server.Accounts.Find(name)
            : throw new RefusedException(TooMany, "Too many attempts; please wait a little");
    }

    /// <summary>Whoever used up what an address may guess, a whole school's maybe, keeps nobody from the own avatar.</summary>
    private bool IsStranger(Request request, string name) => !Server.Accounts.IsKnown(name, request.Connection.Device);

    internal static string MakePassword() => RandomNumberGenerator.GetString("abcdefghjkmnpqrstuvwxyz23456789", 10);

    private bool IsTaken(string name, string? own = null) => Server.Accounts.IsTaken(name, own) || name != own && Server.Avatars.HasName(name);

    /// <param name="name">What a player would like to be called.</param>
    /// <param name="own">The name that the player has already, and may keep.</param>
    private void RefuseTaken(string name, string? own = null)
    {
        if (IsTaken(name, own))
            throw new RefusedException(NameTaken, new JsonArray([.. Suggest(name).Select(static free => (JsonNode)free)]).ToJsonString(Json.Options));
    }

    private IEnumerable<string> Suggest(string name)
    {
        var start = name[..Math.Min(name.Length, LongestTypedName - 3)];
        return Enumerable.Range(0, 50).Select(_ => start + RandomNumberGenerator.GetInt32(10, 1000)).Where(free => Server.World.IsDecentName(free) && !IsTaken(free)).Distinct().Take(3);
    }

    private string CheckName(Request request, string? own = null)
    {
        var name = request.Text("username").ToLowerInvariant();
        if (name.Length < ShortestName || !name.All(IsNameLetter) || name.Trim() != name || !Server.World.IsDecentName(name))
            throw new RefusedException(BadName, "This name cannot be used");
        RefuseTaken(name, own);
        return name.Length <= LongestTypedName || name == own ? name : throw new RefusedException(BadName, "This name is too long");
    }

    /// <summary>Two languages only: other alphabets have letters that look like these, and with them a name that looks like another player's.</summary>
    private static bool IsNameLetter(char letter) => letter is >= 'a' and <= 'z' or >= '0' and <= '9' or >= 'א' and <= 'ת' or ' ' or '_' or '-';

    private static string CheckPassword(Request request)
    {
        var password = request.Text("password");
        return password.Length is >= ShortestPassword and <= LongestPassword ? password : throw new RefusedException(BadPassword, "This password cannot be used");
    }
}

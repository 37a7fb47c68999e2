using System.Text.Json.Nodes;

namespace Nuvra.Server.Areas;

/// <summary>Accounts, passwords and e-mail addresses.</summary>
internal sealed class AccountArea : Area
{
    // The codes on which clients act.
    private const int WrongLogin = 1;
    private const int BadName = 2;
    private const int BadPassword = 3;
    private const int Banned = 3;
    private const int NameTaken = 7;
    private const int BadMail = 8;
    private const int MailMismatch = 3;
    private const int NeverValidated = 8;

    private const int ShortestName = 2;
    private const int LongestName = 16;
    private const int ShortestPassword = 4;
    private const int LongestPassword = 64;
    private const int LongestMail = 120;

    private static readonly string[] s_guestNames = ["sunny", "lucky", "happy", "jolly", "merry", "comet", "pixel", "mango", "panda", "rocket", "cookie", "breeze"];

    // A login with a name that nobody has takes as long as any other.
    private static readonly PasswordHash s_nobody = PasswordHash.Make("", 1);

    protected override void Register()
    {
        Server.OnGateway("auth/login", LogIn);
        Server.OnGateway("auth/logout", LogOut);
        Server.OnGateway("auth/register_temporary", RegisterTemporary);
        Server.OnGateway("auth/register", request => AddAccount(request, CheckName(request), null));
        Server.OnGateway("auth/is_device_blacklisted", request => new JsonObject
        {
            ["blacklisted"] = Database.Count("SELECT COUNT(*) FROM deviceBans WHERE device = ?1", request.Text("deviceId", 200)) > 0,
        });
        Server.OnGateway("auth/validate_username", request =>
        {
            CheckName(request);
            return null;
        });
        Server.OnGateway("auth/validate_password", request =>
        {
            CheckPassword(request);
            return null;
        });
        Server.OnGateway("auth/restore_password", request => FindAccount(request.Text("userName")) is null ? throw new RefusedException(WrongLogin, "There is no such user") : null);
        Server.OnGateway("password/restore_password", request => Restore(FindAccount(request.Text("username")), request.Text("email", LongestMail)));
        Server.OnGateway("password/restore_hint", request => Hint(FindAccount(request.Text("username"))));

        Server.OnGame("auth/is_email_validated", request => new JsonObject { ["isValidated"] = Server.Accounts.FindByAvatar(request.Connection.Avatar)!.Validated });
        Server.OnGame("auth/upgrade_temporary", Upgrade);
        Server.OnGame("password/restore_password", request => Restore(Server.Accounts.FindByAvatar(request.Connection.Avatar), request.Text("email", LongestMail)));
        Server.OnGame("password/restore_hint", request => Hint(Server.Accounts.FindByAvatar(request.Connection.Avatar)));
        Server.OnGame("email/request_email_change", ChangeMail);
    }

    private JsonNode? LogIn(Request request)
    {
        var name = request.Text("username").ToLowerInvariant();
        var password = request.Text("password");
        if (!Server.Accounts.MayTry(name))
            throw new RefusedException(WrongLogin, "Too many attempts; please wait a little");
        var stored = Server.Accounts.FindPassword(name);
        return request.AnswerLater(() => (stored ?? s_nobody with { Rounds = Server.Settings.PasswordRounds }).Fits(password) && stored != null, isRight =>
        {
            if (!isRight || Server.Accounts.Find(name) is not { } account)
            {
                Server.Accounts.CountFailure(name);
                throw new RefusedException(WrongLogin, "Wrong user name or password");
            }
            if (account.BannedUntil > Server.NowMilliseconds)
                throw new RefusedException(Banned, account.BannedUntil.ToString(System.Globalization.CultureInfo.InvariantCulture));
            request.Connection.Account = account = Server.Accounts.LogIn(account);
            return new JsonObject { ["id"] = account.Token, ["avatar"] = account.Avatar, ["lifetime"] = Accounts.TokenHours * 3600 * 1000 };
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
        string name;
        do
            name = s_guestNames[Random.Shared.Next(s_guestNames.Length)] + Random.Shared.Next(100, 100_000);
        while (IsTaken(name));
        var password = Guid.NewGuid().ToString("N")[..10];
        return request.AnswerLater(() => PasswordHash.Make(password, Server.Settings.PasswordRounds), hash =>
        {
            Add(name, hash, device);
            return new JsonObject { ["username"] = name, ["password"] = password };
        });
    }

    private JsonNode? AddAccount(Request request, string name, string? device)
    {
        var password = CheckPassword(request);
        return request.AnswerLater(() => PasswordHash.Make(password, Server.Settings.PasswordRounds), hash =>
        {
            RefuseTaken(name);
            Add(name, hash, device);
            return null;
        });
    }

    private void Add(string name, PasswordHash password, string? device) =>
        Database.Together(() => Server.Accounts.Add(name, password, Server.Avatars.Create(name), device));

    private JsonNode? Upgrade(Request request)
    {
        var name = CheckName(request);
        var password = CheckPassword(request);
        var gender = request.Text("gender") == "female" ? "Female" : "Male";
        var skinTone = request.Number("skinTone");
        return request.AnswerLater(() => PasswordHash.Make(password, Server.Settings.PasswordRounds), hash =>
        {
            RefuseTaken(name);
            var avatar = request.Connection.Avatar;
            Database.Together(() =>
            {
                Server.Accounts.Rename(Server.Accounts.FindByAvatar(avatar)!.Name, name, hash);
                var record = Server.Avatars.Find(avatar)!;
                record["name"] = name;
                record["gender"] = gender;
                record["skinTone"] = skinTone;
                Server.Avatars.Save(avatar, record);
            });
            return null;
        });
    }

    private JsonNode? ChangeMail(Request request)
    {
        var account = Server.Accounts.FindByAvatar(request.Connection.Avatar)!;
        var password = request.Text("password");
        var mail = request.Text("email", LongestMail);
        if (mail.IndexOf('@') is not (> 0 and var at) || at == mail.Length - 1 || mail.Contains(' '))
            throw new RefusedException(BadMail, "This is no e-mail address");
        var stored = Server.Accounts.FindPassword(account.Name)!;
        return request.AnswerLater(() => stored.Fits(password), isRight =>
        {
            if (!isRight)
                throw new RefusedException(WrongLogin, "Wrong password");
            // There is no post here: an address that its owner typed twice counts as confirmed.
            Database.Change("UPDATE accounts SET email = ?2, validated = 1 WHERE name = ?1", account.Name, mail);
            return null;
        });
    }

    private static JsonNode? Restore(Account? account, string mail)
    {
        if (account == null)
            throw new RefusedException(WrongLogin, "There is no such user");
        if (account.Email == null || !account.Validated)
            throw new RefusedException(NeverValidated, "This account has no confirmed e-mail address");
        return string.Equals(account.Email, mail, StringComparison.OrdinalIgnoreCase) ? null : throw new RefusedException(MailMismatch, "This is not the account's e-mail address");
    }

    private static JsonObject Hint(Account? account)
    {
        if (account?.Email is not { } mail)
            throw new RefusedException(WrongLogin, "There is no e-mail address");
        return new JsonObject { ["hint"] = $"{mail[0]}***{mail[mail.IndexOf('@')..]}" };
    }

    private Account? FindAccount(string name) => Server.Accounts.Find(name.ToLowerInvariant());

    private bool IsTaken(string name) => Server.Accounts.Find(name) != null || Server.Avatars.HasName(name);

    private void RefuseTaken(string name)
    {
        if (IsTaken(name))
            throw new RefusedException(NameTaken, new JsonArray([.. Suggest(name).Select(static free => (JsonNode)free)]).ToJsonString(Json.Options));
    }

    private IEnumerable<string> Suggest(string name)
    {
        var start = name[..Math.Min(name.Length, LongestName - 3)];
        return Enumerable.Range(0, 50).Select(_ => start + Random.Shared.Next(10, 1000)).Where(free => !IsTaken(free)).Distinct().Take(3);
    }

    private string CheckName(Request request)
    {
        var name = request.Text("username").ToLowerInvariant();
        if (name.Length is < ShortestName or > LongestName || !name.All(static letter => char.IsLetterOrDigit(letter) || letter is ' ' or '_' or '-') || name.Trim() != name)
            throw new RefusedException(BadName, "This name cannot be used");
        RefuseTaken(name);
        return name;
    }

    private static string CheckPassword(Request request)
    {
        var password = request.Text("password");
        return password.Length is >= ShortestPassword and <= LongestPassword ? password : throw new RefusedException(BadPassword, "This password cannot be used");
    }
}

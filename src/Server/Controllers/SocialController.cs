using System.Text.Json.Nodes;
using Microsoft.Data.Sqlite;

namespace Nuvra.Server.Controllers;

/// <summary>Mail, photos, likes, and what keeps the world friendly.</summary>
internal sealed class SocialController : Controller
{
    /// <summary>What players type, and a whole letter with its postcard.</summary>
    private const int LongestMailText = 30;
    private const int LongestMail = 200;
    private const int LongestViolation = 4000;
    private const int MostMails = 500;
    private const int MailsAnHour = 30;
    private const int ReportsADay = 10;
    private const long Hour = 60 * 60 * 1000;
    private const long Day = 24 * Hour;

    /// <summary>By their numbers.</summary>
    public static IReadOnlyList<string> ReportReasons { get; } = ["hurtful words", "a bad name", "asks for personal details", "something else"];

    protected override void Register()
    {
        Server.OnGame("mail/list", request => List(Database.Read(
            "SELECT guid, sender, recipient, body, read, time FROM mail WHERE recipient = ?1 AND time > ?2 ORDER BY time", ReadMail,
            request.Connection.Avatar, request.LongNumber("fromTime"))));
        Server.OnGame("mail/send", SendMail);
        Server.OnGame("mail/mark_read", request => Own(Database.Change(
            "UPDATE mail SET read = 1 WHERE guid = ?1 AND recipient = ?2", request.Text("guid"), request.Connection.Avatar)));
        // It still counts as sent for an hour: who deletes what a pest writes must not get more of it.
        Server.OnGame("mail/delete", request => Own(Database.Change(
            "UPDATE mail SET recipient = NULL, body = NULL WHERE guid = ?1 AND recipient = ?2", request.Text("guid"), request.Connection.Avatar)));

        Server.OnGame("photo/get", request => Show(request, Server.Pictures.Find(request.Text("guid"))) ?? throw NotFound("There is no such photo"));
        Server.OnGame("photo/get_profile", request => Show(request, Server.Pictures.FindProfile(request.Text("guid"))) ?? throw NotFound("This avatar has no picture"));
        Server.OnGame("photo/get_profiles", request => List(request.Texts("guids").Select(guid => Show(request, Server.Pictures.FindProfile(guid))).Where(static picture => picture != null)));
        Server.OnGame("photo/get_user_photos", request => List(Server.Pictures.FindAlbum(request.Text("guid")).Select(picture => Show(request, picture))));
        Server.OnGame("photo/delete", DeletePhoto);

        Server.OnGame("likes/status", LikeStatus);
        Server.OnGame("likes/like", request => Like(request, "INSERT OR IGNORE INTO likes (owner, category, guid, avatar) VALUES (?1, ?2, ?3, ?4)"));
        Server.OnGame("likes/unlike", request => Like(request, "DELETE FROM likes WHERE owner = ?1 AND category = ?2 AND guid = ?3 AND avatar = ?4"));

        Server.OnGame("report/can_report", request => new JsonObject { ["canReport"] = MayReport(request.Connection.Avatar) });
        Server.OnGame("report/report", Report);
        Server.OnGame("moderation/status", request => Moderation(Server.Mutes.FindEnd(request.Connection.Avatar)));
        Server.OnGame("moderation/report", request => Moderation(Server.Mutes.Strike(
            request.Connection.Avatar, request.Text("violation"), request.Text("message", LongestViolation), request.Text("word", LongestViolation), request.Text("source"))));
    }

    /// <summary>A picture's record with the address at which this client finds it.</summary>
    private static JsonObject? Show(Request request, JsonObject? picture)
    {
        picture?["url"] = $"{request.Connection.BaseUrl}/photos/{picture["_id"]}";
        return picture;
    }

    private JsonNode? DeletePhoto(Request request)
    {
        var guid = request.Text("guid");
        Own(Server.Pictures.IsOwn(request.Connection.Avatar, guid) ? 1 : 0);
        return request.AnswerLater(() => Server.Pictures.Remove(guid), () =>
        {
            Server.Pictures.Forget(guid);
            return null;
        });
    }

    private static JsonNode? Own(int changes) => changes > 0 ? null : throw NotFound("There is nothing of that name that is yours");

    private static JsonNode ReadMail(SqliteDataReader row) => new JsonObject
    {
        ["_id"] = row.GetString(0), ["from"] = row.GetString(1), ["to"] = row.GetString(2), ["body"] = row.GetString(3),
        ["read"] = row.GetBoolean(4), ["dateTime"] = row.GetInt64(5),
    };

    private JsonNode? SendMail(Request request)
    {
        var (recipient, body, sender) = (request.Text("to"), request.Text("body", LongestMail), request.Connection.Avatar);
        if (!Server.Avatars.Exists(recipient))
            throw NotFound("There is no such avatar");
        if (Server.Mutes.IsMuted(sender))
            throw Unfit("Who is silent does not write either");
        if (!IsSoundMail(body))
            throw Unfit("This is no letter that players may send");
        Database.Change("DELETE FROM mail WHERE recipient IS NULL AND time <= ?1", Server.NowMilliseconds - Hour);
        // What a clock that was ahead has dated does not count until then.
        if (Database.Count("SELECT COUNT(*) FROM mail WHERE sender = ?1 AND time > ?2 AND time < ?3", sender, Server.NowMilliseconds - Hour, Server.NowMilliseconds + Hour) >= MailsAnHour)
            throw Unfit("That is enough for now");
        // Two friends fill a mailbox within weeks, and nobody empties it letter by letter: the oldest one that was read makes room.
        if (Database.Count("SELECT COUNT(*) FROM mail WHERE recipient = ?1", recipient) >= MostMails
            && Database.Change("UPDATE mail SET recipient = NULL, body = NULL WHERE guid = (SELECT guid FROM mail WHERE recipient = ?1 AND read = 1 ORDER BY time LIMIT 1)", recipient) == 0)
            throw Unfit("The mailbox is full");
        // Clients ask for what is newer than the last they know, so no two letters to one player have the same time.
        Database.Change(
            "INSERT INTO mail (guid, sender, recipient, body, time) VALUES (?1, ?2, ?3, ?4, MAX(?5, (SELECT IFNULL(MAX(time), 0) + 1 FROM mail WHERE recipient = ?3)))",
            Guid.NewGuid().ToString("N"), sender, recipient, body, Server.NowMilliseconds);
        return null;
    }

    /// <summary>"D:text:number" with a postcard of ours, "C:text:guid" with a photo, ":text:" without. The text may hold colons.</summary>
    private bool IsSoundMail(string body)
    {
        var (first, last) = (body.IndexOf(':'), body.LastIndexOf(':'));
        if (first == last || body[..first] is not ("" or "D" or "C") || !body[(last + 1)..].All(char.IsAsciiLetterOrDigit))
            return false;
        var text = body[(first + 1)..last];
        return text.Length <= LongestMailText && Server.World.MayBeSaid(text);
    }

    private JsonNode LikeStatus(Request request)
    {
        var (owner, category, guid) = (request.Text("owner"), request.Text("category"), request.Text("guid"));
        return new JsonObject
        {
            ["owner"] = owner, ["category"] = category, ["guid"] = guid,
            ["likes"] = Database.Count("SELECT COUNT(*) FROM likes WHERE owner = ?1 AND category = ?2 AND guid = ?3", owner, category, guid),
            ["liked"] = Database.Count("SELECT COUNT(*) FROM likes WHERE owner = ?1 AND category = ?2 AND guid = ?3 AND avatar = ?4", owner, category, guid, request.Connection.Avatar) > 0,
        };
    }

    private JsonNode? Like(Request request, string sql)
    {
        var (owner, category, city) = (request.Text("owner"), request.Text("category"), request.Text("guid"));
        if (category != "room" || !Server.Avatars.HasRoom(owner, city))
            throw NotFound("There is no such room");
        Database.Change(sql, owner, category, city, request.Connection.Avatar);
        return null;
    }

    private bool MayReport(string avatar) =>
        Database.Count("SELECT COUNT(*) FROM reports WHERE avatar = ?1 AND time > ?2", avatar, Server.NowMilliseconds - Day) < ReportsADay;

    private JsonNode? Report(Request request)
    {
        var target = request.Text("target");
        if (!Server.Avatars.Exists(target))
            throw NotFound("There is no such avatar");
        var (avatar, reason, now) = (request.Connection.Avatar, request.Number("reason"), Server.NowMilliseconds);
        if (target == avatar || reason < 0 || reason >= ReportReasons.Count)
            throw Unfit("This is no report");
        if (!MayReport(avatar))
            throw Unfit("That is enough for today");
        // A second one on the same day changes nothing. Nobody learns of it, and nobody is punished by it: a group could silence a child.
        if (Database.Count("SELECT COUNT(*) FROM reports WHERE avatar = ?1 AND target = ?2 AND time > ?3", avatar, target, now - Day) > 0)
            return null;
        var name = Server.Avatars.Find(target)!["name"].AsText();
        Database.Change("INSERT INTO reports (avatar, target, name, reason, time) VALUES (?1, ?2, ?3, ?4, ?5)", avatar, target, name, reason, now);
        Server.Settings.Log($"INFO [Reports] {Server.Avatars.Find(avatar)!["name"].AsText()} reports {name}: {ReportReasons[reason]}");
        return null;
    }

    private JsonNode Moderation(long mutedUntil) =>
        new JsonObject { ["type"] = mutedUntil > Server.NowMilliseconds ? "Silenced" : "None", ["expireTime"] = mutedUntil };
}

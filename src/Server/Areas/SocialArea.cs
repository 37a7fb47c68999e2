using System.Text.Json.Nodes;
using Microsoft.Data.Sqlite;

namespace Nuvra.Server.Areas;

/// <summary>Mail, photos, likes, and what keeps the world friendly.</summary>
internal sealed class SocialArea : Area
{
    private const int LongestMail = 4000;
    private const int MostMails = 500;
    private const int ReportsADay = 10;
    private const long Day = 24 * 60 * 60 * 1000;

    protected override void Register()
    {
        Server.OnGame("mail/list", request => List(Database.Read(
            "SELECT guid, sender, recipient, body, read, time FROM mail WHERE recipient = ?1 AND time > ?2 ORDER BY time", ReadMail,
            request.Connection.Avatar, request.LongNumber("fromTime"))));
        Server.OnGame("mail/send", SendMail);
        Server.OnGame("mail/mark_read", request => Own(Database.Change(
            "UPDATE mail SET read = 1 WHERE guid = ?1 AND recipient = ?2", request.Text("guid"), request.Connection.Avatar)));
        Server.OnGame("mail/delete", request => Own(Database.Change(
            "DELETE FROM mail WHERE guid = ?1 AND recipient = ?2", request.Text("guid"), request.Connection.Avatar)));

        Server.OnGame("photo/get", request => Server.Pictures.Find(request.Text("guid")) ?? throw NotFound("There is no such photo"));
        Server.OnGame("photo/get_profile", request => Server.Pictures.FindProfile(request.Text("guid")) ?? throw NotFound("This avatar has no picture"));
        Server.OnGame("photo/get_profiles", request => List(request.Texts("guids").Select(Server.Pictures.FindProfile).Where(static picture => picture != null)));
        Server.OnGame("photo/get_user_photos", request => List(Server.Pictures.FindAlbum(request.Text("guid"))));
        Server.OnGame("photo/delete", DeletePhoto);

        Server.OnGame("likes/status", LikeStatus);
        Server.OnGame("likes/like", request => Like(request, "INSERT OR IGNORE INTO likes (owner, category, guid, avatar) VALUES (?1, ?2, ?3, ?4)"));
        Server.OnGame("likes/unlike", request => Like(request, "DELETE FROM likes WHERE owner = ?1 AND category = ?2 AND guid = ?3 AND avatar = ?4"));

        Server.OnGame("report/can_report", request => new JsonObject { ["canReport"] = MayReport(request.Connection.Avatar) });
        Server.OnGame("report/report", Report);
        Server.OnGame("moderation/status", request => Moderation(Server.Silences.FindEnd(request.Connection.Avatar)));
        Server.OnGame("moderation/report", request => Moderation(Server.Silences.Strike(
            request.Connection.Avatar, request.Text("violation"), request.Text("message", LongestMail), request.Text("word", LongestMail), request.Text("source"))));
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
        var recipient = request.Text("to");
        if (!Server.Avatars.Exists(recipient))
            throw NotFound("There is no such avatar");
        if (Database.Count("SELECT COUNT(*) FROM mail WHERE recipient = ?1", recipient) >= MostMails)
            throw Unfit("The mailbox is full");
        // Clients ask for what is newer than the last they know, so no two letters to one player have the same time.
        Database.Change(
            "INSERT INTO mail (guid, sender, recipient, body, time) VALUES (?1, ?2, ?3, ?4, MAX(?5, (SELECT IFNULL(MAX(time), 0) + 1 FROM mail WHERE recipient = ?3)))",
            Guid.NewGuid().ToString("N"), request.Connection.Avatar, recipient, request.Text("body", LongestMail), Server.NowMilliseconds);
        return null;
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
        var owner = request.Text("owner");
        if (!Server.Avatars.Exists(owner))
            throw NotFound("There is no such avatar");
        Database.Change(sql, owner, request.Text("category"), request.Text("guid"), request.Connection.Avatar);
        return null;
    }

    private bool MayReport(string avatar) =>
        Database.Count("SELECT COUNT(*) FROM reports WHERE avatar = ?1 AND time > ?2", avatar, Server.NowMilliseconds - Day) < ReportsADay;

    private JsonNode? Report(Request request)
    {
        var target = request.Text("target");
        if (!Server.Avatars.Exists(target))
            throw NotFound("There is no such avatar");
        if (!MayReport(request.Connection.Avatar))
            throw Unfit("That is enough for today");
        Database.Change(
            "INSERT INTO reports (avatar, target, reason, time) VALUES (?1, ?2, ?3, ?4)", request.Connection.Avatar, target, request.Number("reason"), Server.NowMilliseconds);
        return null;
    }

    private JsonNode Moderation(long silentUntil) =>
        new JsonObject { ["type"] = silentUntil > Server.NowMilliseconds ? "Silenced" : "None", ["expireTime"] = silentUntil };
}

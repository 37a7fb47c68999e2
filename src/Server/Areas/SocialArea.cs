using System.Globalization;
using System.Text.Json.Nodes;
using Microsoft.Data.Sqlite;

namespace Nuvra.Server.Areas;

/// <summary>Mail, photos, likes, and what keeps the world friendly.</summary>
internal sealed class SocialArea : Area
{
    private const int LongestMail = 20_000;
    private const int MostMails = 500;
    private const int ReportsADay = 10;
    private const int StrikesBeforeSilence = 3;
    private const long SilenceMilliseconds = 30 * 60 * 1000;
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
        Server.OnGame("photo/delete", request => Own(Server.Pictures.Delete(request.Connection.Avatar, request.Text("guid"))));

        Server.OnGame("likes/status", LikeStatus);
        Server.OnGame("likes/like", request => Like(request, "INSERT OR IGNORE INTO likes (owner, category, guid, avatar) VALUES (?1, ?2, ?3, ?4)"));
        Server.OnGame("likes/unlike", request => Like(request, "DELETE FROM likes WHERE owner = ?1 AND category = ?2 AND guid = ?3 AND avatar = ?4"));

        Server.OnGame("report/can_report", request => new JsonObject { ["canReport"] = MayReport(request.Connection.Avatar) });
        Server.OnGame("report/report", Report);
        Server.OnGame("moderation/status", request => Moderation(request.Connection.Avatar));
        Server.OnGame("moderation/report", CountStrike);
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
            throw new RefusedException(RefusedException.BadRequest, "The mailbox is full");
        Database.Change(
            "INSERT INTO mail (guid, sender, recipient, body, time) VALUES (?1, ?2, ?3, ?4, ?5)",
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
        Database.Change(sql, request.Text("owner"), request.Text("category"), request.Text("guid"), request.Connection.Avatar);
        return null;
    }

    private bool MayReport(string avatar) =>
        Database.Count("SELECT COUNT(*) FROM reports WHERE avatar = ?1 AND time > ?2", avatar, Server.NowMilliseconds - Day) < ReportsADay;

    private JsonNode? Report(Request request)
    {
        if (!MayReport(request.Connection.Avatar))
            throw new RefusedException(RefusedException.BadRequest, "That is enough for today");
        Database.Change(
            "INSERT INTO reports (avatar, target, reason, time) VALUES (?1, ?2, ?3, ?4)",
            request.Connection.Avatar, request.Text("target"), request.Number("reason"), Server.NowMilliseconds);
        return null;
    }

    private JsonNode Moderation(string avatar)
    {
        var until = Database.ReadOne("SELECT silencedUntil FROM moderation WHERE avatar = ?1", static row => row.GetInt64(0), avatar);
        return new JsonObject { ["type"] = until > Server.NowMilliseconds ? "Silenced" : "None", ["expireTime"] = until };
    }

    /// <summary>Three bad words, and a player is silent for a while.</summary>
    private JsonNode CountStrike(Request request)
    {
        var avatar = request.Connection.Avatar;
        Server.Settings.Log(string.Create(CultureInfo.InvariantCulture, $"INFO [Moderation] {avatar}: {request.Text("violation")} word in {request.Text("source")}"));
        Database.Change("INSERT INTO moderation (avatar, strikes, silencedUntil) VALUES (?1, 1, 0) ON CONFLICT (avatar) DO UPDATE SET strikes = strikes + 1", avatar);
        Database.Change(
            "UPDATE moderation SET strikes = 0, silencedUntil = ?2 WHERE avatar = ?1 AND strikes >= ?3", avatar, Server.NowMilliseconds + SilenceMilliseconds, StrikesBeforeSilence);
        return Moderation(avatar);
    }
}

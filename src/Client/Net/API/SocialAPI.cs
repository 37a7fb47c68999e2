namespace Nuvra.Client.API;

public static class MailAPI
{
    /// <param name="fromTimestamp">Only newer messages; milliseconds since 1970.</param>
    /// <param name="callback">Gets the messages.</param>
    public static void GetMessages(long fromTimestamp, Action<bool, MailMessageModel[]?>? callback) => Api.Send(
        GameClient.instance, new EventRequest("mail/list").AddData("fromTime", fromTimestamp),
        "[MailAPI] Could not get mail data ", "[MailAPI] Could not parse mail data ", Api.Json<MailMessageModel[]>(), callback);

    /// <summary>Gives the message back at once, as the sender keeps it.</summary>
    public static MailMessageModel SendMessage(string to, string body, Action<bool>? callback)
    {
        var message = new MailMessageModel { from = Player.instance?.avatar?.data?.guid, to = to, body = body };
        Api.Send(GameClient.instance, new EventRequest("mail/send").AddData("to", to).AddData("body", body), "[MailAPI] Could not send mail ", callback);
        return message;
    }

    public static void MarkRead(string guid, Action<bool>? callback) => Api.Send(
        GameClient.instance, new EventRequest("mail/mark_read").AddData("guid", guid), "[MailAPI] Could not mark message as read ", callback);

    public static void Delete(string guid, Action<bool>? callback) => Api.Send(
        GameClient.instance, new EventRequest("mail/delete").AddData("guid", guid), "[MailAPI] Could not delete message ", callback);
}

/// <summary>Likes of players' rooms.</summary>
public static class LikeAPI
{
    public delegate void DelegateStatusReceived(LikeStatusModel status);

    private const string ROOM_CATEGORY = "room";

    public static event DelegateStatusReceived? OnStatusReceived;

    public static void StatusRoom(string owner, string guid, Action<bool, LikeStatusModel?>? callback) => Api.Send(
        GameClient.instance, Request("likes/status", owner, guid),
        "[LikeAPI] Could not fetch like status", "[LikeAPI] Could not parse like status data ",
        static text =>
        {
            var status = text.AsModel<LikeStatusModel>()!;
            OnStatusReceived?.Invoke(status);
            return status;
        }, callback);

    public static void LikeRoom(string owner, string guid, Action<bool>? callback) =>
        Api.Send(GameClient.instance, Request("likes/like", owner, guid), "[LikeAPI] Could not submit like", callback);

    public static void UnlikeRoom(string owner, string guid, Action<bool>? callback) =>
        Api.Send(GameClient.instance, Request("likes/unlike", owner, guid), "[LikeAPI] Could not submit unlike", callback);

    private static EventRequest Request(string eventName, string owner, string guid) =>
        new EventRequest(eventName).AddData("owner", owner).AddData("category", ROOM_CATEGORY).AddData("guid", guid);
}

public static class UserReportingAPI
{
    public enum Reason
    {
        InappropriateLanguage = 0,
        InappropriateUsername = 1,
        PersonalDetails = 2,
        Other = 3,
    }

    public sealed class CanReport
    {
        /// <summary>The player may report somebody now.</summary>
        public bool canReport { get; set; }
    }

    public static void Report(string avatar, Reason reason, Action<bool>? callback) => Api.Send(
        GameClient.instance, new EventRequest("report/report").AddData("target", avatar).AddData("reason", (int)reason),
        "[UserReportingAPI] Failed to report user ", "[UserReportingAPI] Could not parse report user callback data ",
        static _ => true, (success, _) => callback?.Invoke(success));

    public static void GetStatus(Action<bool, CanReport?>? callback) => Api.Send(
        GameClient.instance, new EventRequest("report/can_report"),
        "[UserReportingAPI] Failed to get report status for user ", "[UserReportingAPI] Could not parse report user callback data ",
        static text =>
        {
            App.Log.Warning($"DATA: {text}");
            return text.AsModel<CanReport>();
        }, callback, new CanReport());
}

/// <summary>Tells the server of words that do not belong into a chat, and asks what follows from it.</summary>
public static class ModerationAPI
{
    public enum ViolationType
    {
        Forbidden = 0,
        Inappropriate = 1,
    }

    public static void GetModerationStatus(Action<bool, ModerationModel?>? callback) => Send(new EventRequest("moderation/status"), callback);

    public static void ReportViolation(ViolationType violationType, string sentence, string badWord, string src, Action<bool, ModerationModel?>? callback) => Send(
        new EventRequest("moderation/report")
            .AddData("violation", violationType.ToString().ToLowerInvariant()).AddData("message", sentence).AddData("word", badWord).AddData("source", src),
        callback);

    private static void Send(EventRequest request, Action<bool, ModerationModel?>? callback) => Api.Send(
        GameClient.instance, request,
        "[ModerationAPI] Could not get moderation data ", "[ModerationAPI] Could not parse moderation data ", Api.Json<ModerationModel>(), callback);
}

public static class ChangeEmailAPI
{
    /// <summary>Calls back with "success", or with the server's own words.</summary>
    public static void RequestEmailChange(string userEnteredPassword, string newEmail, Action<bool, string?>? callback) => GameClient.instance.SendRequest(
        new EventRequest("email/request_email_change").AddData("password", userEnteredPassword).AddData("email", newEmail),
        (_, _, error) =>
        {
            if (error != null)
            {
                Api.LogFailure("[ChangeEmailAPI] Error when requesting email change ", error);
                callback?.Invoke(false, error.data.msg);
                return;
            }
            if (callback == null)
                return;
            try
            {
                AnalyticsManager.Instance?.ReportEvent("email_set", new() { ["email"] = newEmail });
                callback(true, "success");
            }
            catch (Exception fault)
            {
                App.Log.Warning($"[ChangeEmailAPI] Could not parse email change response ({fault.Message})");
                callback(false, "parsing error");
            }
        });
}

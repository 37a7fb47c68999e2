using Newtonsoft.Json.Linq;
using Nuvra.Client.API;
using Nuvra.Client.Data;
using Nuvra.Protocol;

namespace Nuvra.Client.Tests;

/// <summary>What callers get of answers that are not as they should be, and of a few that need more than reading.</summary>
public class ServerRequestTests
{
    private readonly Wire m_wire = new();
    private readonly List<string> m_heard = [];

    public static TheoryData<string, string, string, string> Answers => new()
    {
        { "blog", "7", "True 7", "" },
        { "blog", "\"many\"", "False 0", "[BlogAPI] Could not parse blog post data (" },
        { "blog", "null", "False 0", "[BlogAPI] Could not parse blog post data (" },
        { "missions", Missions("[]", "[]"), "True 0 0", "" },
        { "missions", Missions("""[{"name":"good"},{"name":"bad","rewards":[{"rewardType":"Moon"}]},{}]""", "[]"), "True 2 0", "[MissionModel] One of them is left out, for it cannot be read (" },
        { "missions", Missions("[]", "[{"), "False  ", "[MissionAPI] Could not parse mission data (" },
        { "missions", """{"mission":"never compressed","story":""}""", "False  ", "[MissionAPI] Could not parse mission data (" },
        { "events", "null", "False ", "[EventAPI] Could not parse event data (" },
        { "mail", "null", "True ", "" },
        { "design", """{"_id":"other"}""", "True mine", "" },
        { "design", "[]", "False ", "[ItemAPI] Could not parse custom item data: owner/mine (" },
        { "report", "[]", "False False", "[UserReportingAPI] Could not parse report user callback data (" },
        { "hint", """{"hint":"d***"}""", "d***", "" },
        { "hint", "[]", "-1", "[PasswordAPI] Could not parse email hint data (" },
        { "delete", "\"no {JSON\"", "True", "" },
    };

    [Theory]
    [MemberData(nameof(Answers))]
    public void Callers_get_a_record_or_a_failure(string request, string data, string heard, string warning)
    {
        var server = m_wire.ConnectGame();
        Ask(request);
        server.Receive($$"""{"reqId":1,"type":"eventResponse","data":{{data}}}""");
        Assert.Equal([heard], m_heard);
        var warnings = m_wire.Log.FindAll(static line => line.StartsWith("Warning [", StringComparison.Ordinal));
        Assert.Equal(warning == "" ? 0 : 1, warnings.Count);
        Assert.All(warnings, line => Assert.StartsWith($"Warning {warning}", line, StringComparison.Ordinal));
    }

    [Theory]
    [InlineData("blog", "False 0", "[BlogAPI] Could not get blog post data (error=-1, message=NOT CONNECTED)")]
    [InlineData("missions", "False  ", "[MissionAPI] Could not fetch mission data (error=-1, message=NOT CONNECTED)")]
    [InlineData("design", "False ", "[ItemAPI] Could not get custom item owner/mine (error=-1, message=NOT CONNECTED)")]
    [InlineData("report", "False False", "[UserReportingAPI] Failed to get report status for user (error=-1, message=NOT CONNECTED)")]
    [InlineData("hint", "-1", "[PasswordAPI] Error requesting password reset (error=-1, message=NOT CONNECTED)")]
    [InlineData("delete", "False", "[ItemAPI] Could not delete custom item (error=-1, message=NOT CONNECTED)")]
    [InlineData("appearance", "False -1", null)]
    public void Without_a_connection_they_hear_so_at_once(string request, string heard, string? warning)
    {
        Ask(request);
        Assert.Equal([heard], m_heard);
        Assert.Equal(warning == null ? [] : [$"Warning {warning}"], m_wire.Log);
    }

    /// <summary>Lengths count bytes, not letters; a profile picture goes alone.</summary>
    [Fact]
    public void Pictures_travel_in_frames()
    {
        var server = m_wire.ConnectGame();
        PhotoAPI.UploadPhotoBinary([7, 8], [9], PhotoModel.PictureType.Photo, "ים", null);
        PhotoAPI.UploadPhotoBinary([7, 8], [9], PhotoModel.PictureType.Profile, "ים", null);
        PhotoAPI.UpdateProfilePhotoBinary("ab", [7], null);
        PhotoAPI.UploadPhotoBinary([7, 8], null, PhotoModel.PictureType.Photo, "ים", done => m_heard.Add($"{done}"));
        Assert.Equal(
            [
                [0, 1, 0, 2, 0, 0, 0, 7, 8, 4, 0, 0, 0, 0xD7, 0x99, 0xD7, 0x9D, 1, 0, 0, 0, 9],
                [0, 2, 1, 2, 0, 0, 0, 7, 8],
                [1, 3, 2, 0, 0, 0, (byte)'a', (byte)'b', 1, 0, 0, 0, 7],
            ],
            server.SentBytes);
        Assert.Equal(["False"], m_heard);
    }

    private void Ask(string request)
    {
        switch (request)
        {
            case "blog":
                BlogAPI.GetPost((success, post) => m_heard.Add($"{success} {post}"));
                break;
            case "missions":
                MissionAPI.GetMissionData((success, missions, stories) => m_heard.Add($"{success} {missions?.Length} {stories?.Length}"));
                break;
            case "events":
                EventAPI.GetEvents((success, events) => m_heard.Add($"{success} {events?.Length}"));
                break;
            case "mail":
                MailAPI.GetMessages(0, (success, mails) => m_heard.Add($"{success} {mails?.Length}"));
                break;
            case "design":
                ItemAPI.GetCustomItem("mine", "owner", (success, item) => m_heard.Add($"{success} {item?.guid}"));
                break;
            case "report":
                UserReportingAPI.GetStatus((success, status) => m_heard.Add($"{success} {status!.canReport}"));
                break;
            case "hint":
                PasswordAPI.RequestEmailHintInGame(hint => m_heard.Add(hint.hint!), error => m_heard.Add($"{error}"));
                break;
            case "delete":
                ItemAPI.DeleteCustomItem("mine", success => m_heard.Add($"{success}"));
                break;
            case "appearance":
                AvatarAPI.OnAppearanceChange += (success, error) => m_heard.Add($"{success} {error?.data.code}");
                AvatarAPI.UpdateApperance(AvatarModel.Gender.Female, 1);
                break;
        }
    }

    private static string Missions(string missions, string stories) =>
        new JObject { ["mission"] = LzString.Compress(missions), ["story"] = LzString.Compress(stories) }.ToString();
}

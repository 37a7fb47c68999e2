/*
 * Tests account forms in two ways. The first test sends a question through the registration
 * client, answers it with an error code and checks which refusal is reported. The other two build
 * a date picker and a sum question from templates and work them as a player would, by centring a
 * label in a column or submitting a line of text. Every widget has to be initialised and shown
 * before it is used.
 */
using Newtonsoft.Json.Linq;
using Nuvra.Client.Account;
using Nuvra.Client.Data;
using Nuvra.Engine;
using static Nuvra.Client.Account.RegistrationClient;

namespace Nuvra.Client.Tests;

/// <summary>What the servers say to a chosen name and password, and the widgets of such forms.</summary>
public class RegistrationTests
{
    private readonly Wire m_wire = new();

    /// <summary>
    /// The same code means different things by question: 8 is a bad email for an update but a
    /// server error for a name check. Code 7 may carry free names as a JSON array; a message that
    /// is no such array, like "taken", gives no names.
    /// </summary>
    [Theory]
    [InlineData("update", 7, """["dana12","dana77"]""", RegisterError.UsernameExists, "dana12 dana77")]
    [InlineData("update", 7, "taken", RegisterError.UsernameExists, "")]
    [InlineData("update", 8, "", RegisterError.InvalidEmail, "")]
    [InlineData("register", 2, "", RegisterError.InvalidUsername, "")]
    [InlineData("name", 7, "[]", RegisterError.UsernameExists, "")]
    [InlineData("name", 8, "", RegisterError.ServerError, "")]
    [InlineData("password", 3, "", RegisterError.InvalidPassword, "")]
    public void A_refusal_says_what_is_wrong_and_which_names_are_free(string asked, int code, string message, RegisterError error, string free)
    {
        // Updating an existing player goes through the game connection, the other questions
        // through the gateway.
        var server = asked == "update" ? m_wire.ConnectGame() : m_wire.ConnectGateway();
        var client = m_wire.Stage.Create("RegistrationClient").Add<RegistrationClient>();
        client.Init();
        var heard = "";
        // Appends instead of replacing, so a refusal reported through both events would show up
        // twice and fail the comparison.
        Refusal note = (errors, number, names) => heard += $"{errors.Single()} {number} {string.Join(' ', names)}";
        OnRegistrationFailed += note;
        OnValidationFailed += note;
        Ask();
        // One question at a time.
        client.ValidatePassword("another");
        var request = JObject.Parse(Assert.Single(server.Sent));
        // Names are sent in lower case; a password check sends no name at all.
        Assert.Equal(asked == "password" ? null : "dana", (string?)request["data"]!["username"]);
        server.Receive(new JObject { ["reqId"] = request["reqId"], ["type"] = "errorResponse", ["data"] = new JObject { ["code"] = code, ["msg"] = message } }.ToString());
        Assert.Equal($"{error} {code} {free}", heard);
        // The refusal has to free the client, or this second question would not be sent.
        Ask();
        Assert.Equal(2, server.Sent.Count);

        void Ask()
        {
            if (asked == "update")
                client.UpdateExisting("Dana", "melon77", AvatarModel.Gender.Female, 1);
            else if (asked == "register")
                client.Register("Dana", "melon77", AvatarModel.Gender.Female, 1);
            else if (asked == "name")
                client.ValidateUsername("Dana");
            else
                client.ValidatePassword("melon77");
        }
    }

    [Fact]
    public void A_day_that_the_month_does_not_have_is_its_last_one()
    {
        m_wire.Stage.Create("Config").Add<Foundation.Config>();
        // Each picker column is a scrolling grid, and the label at its centre is the chosen value.
        const string Column = """<object name="ScrollView"><scrollView size="200 120"/><object name="Grid"><grid cell="0 40" perLine="1"/><centerOnChild/></object></object>""";
        var picker = new Template($"""
            <object name="Date">
              <DatePicker/>
              <object name="DayPicker">{Column}</object><object name="MonthPicker">{Column}</object><object name="YearPicker">{Column}</object>
              <object name="DatePickerLabel" active="false"><label/></object>
            </object>
            """).Make(m_wire.Stage).Require<DatePicker>();
        picker.Init();
        picker.OnShow();
        // Gives the columns time to settle on their starting values before they are read.
        m_wire.Run(0.5f);
        var today = Foundation.App.Clock.Now.Date;
        Assert.Equal((today.Year - 6, today.Month), (picker.GetDate().Year, picker.GetDate().Month));
        // The day comes first, so that the later change to February has to correct it: 31 becomes
        // 28 or 29, depending on the year.
        Choose("DayPicker", "31");
        Choose("MonthPicker", "2");
        Assert.Equal(DateTime.DaysInMonth(today.Year - 6, 2), picker.GetDate().Day);
        picker.OnHide();
        picker.OnShow();
        // Showing the picker again must not add a second set of years; seven labels stay in use.
        Assert.Equal(7, picker.ScrollYear.Content!.Children.Count(static label => label.Live));

        void Choose(string column, string value)
        {
            var grid = picker.Object.Find($"{column}/ScrollView/Grid")!;
            // Labels are found by name, which is the value they stand for.
            grid.Require<CenterOnChild>().Center(grid.Child(value)!);
        }
    }

    [Fact]
    public void A_sum_is_asked_anew_until_it_is_right()
    {
        var sum = new Template("""
            <object name="Sum">
              <Captcha/>
              <object name="CaptchTitle"><label/></object><object name="CaptchaQuestion"><label/></object>
              <object name="Answer"><textInput/></object><object name="CaptchaBackButton"><button/></object>
            </object>
            """).Make(m_wire.Stage).Require<Captcha>();
        var right = 0;
        sum.OnCorrectAnswerEvent += () => right++;
        sum.Init();
        sum.Show();
        Answer("99");
        // A wrong number and a text that is no number are treated alike: the question stays open
        // and nothing is reported.
        Answer("many");
        Assert.Equal((0, true), (right, sum.Object.Active));
        // Read only now, because each wrong answer may have changed the question. The first and
        // third words are the numbers, so "3 + 4" leads to 7; a text of another shape submits
        // nothing and fails the next check.
        Answer(sum.Object.Child("CaptchaQuestion")!.Require<Label>().Text.Split(' ') is [var a, _, var b, ..] ? $"{int.Parse(a) + int.Parse(b)}" : "");
        Assert.Equal((1, false), (right, sum.Object.Active));

        void Answer(string text)
        {
            var line = sum.Object.Child("Answer")!.Require<TextInput>();
            line.Text = text;
            line.Submit();
        }
    }
}

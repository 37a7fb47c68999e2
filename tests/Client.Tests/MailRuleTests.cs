using Nuvra.Client.Data;
using Nuvra.Client.Foundation;
using Nuvra.Client.Social;

namespace Nuvra.Client.Tests;

/// <summary>How letters are written down, sorted and dated.</summary>
public sealed class MailRuleTests
{
    [Theory]
    [InlineData("D:Hello:3", "D", "Hello", "3")]
    [InlineData(":Hello:", "", "Hello", "")]
    [InlineData("D:a:b:2", "D", "a:b", "2")]
    [InlineData("C:text", "C", "text", "")]
    [InlineData("D", "D", "", "")]
    public void A_letter_is_read_as_it_was_written(string body, string type, string text, string id)
    {
        var letter = MailBody.Read(body);
        Assert.Equal(new MailBody(type, text, id), letter);
        if (body.Count(static sign => sign == ':') > 1)
            Assert.Equal(body, letter.ToString());
    }

    [Fact]
    public void Who_wrote_last_comes_first_with_the_newest_letter_on_top()
    {
        ClientStage.Make();
        MailMessageModel[] letters = [Make("1", "Mia", 10), Make("2", "Tom", 30), Make("3", "Mia", 20)];
        Assert.Equal(["Tom: 2", "Mia: 3 1"], SendersListModule.Collate(letters).Select(static sender => $"{sender.Sender}: {string.Join(' ', sender.Messages.Select(static letter => letter.guid))}"));

        static MailMessageModel Make(string guid, string from, int minute) => new() { guid = guid, from = from, timeStamp = new DateTime(2026, 12, 1, 8, minute, 0) };
    }

    [Theory]
    [InlineData(11, "TODAY_LABEL")]
    [InlineData(13, "ONE_DAY_AGO_LABEL")]
    [InlineData(59, "TWO_DAYS_AGO_LABEL")]
    [InlineData(84, "END_LABEL 4 START_LABEL")]
    public void The_age_of_a_letter_is_told_in_whole_days(int hours, string expected)
    {
        ClientStage.Make();
        Assert.Equal(expected, MessageBodyRead.GetMessageAge(App.Clock.UtcNow.AddHours(-hours)).Replace("SCREEN_READ_MAIL_MESSAGES_TIME_AGO_", ""));
    }
}

using Newtonsoft.Json.Linq;
using Nuvra.Client.Avatar;
using Nuvra.Engine;

namespace Nuvra.Client.Tests;

/// <summary>What players may say, and how it shows.</summary>
public sealed class ChatTests : IDisposable
{
    private const string Lists = """
        [{"id":"forbidden","words":["bad","ugly"]},{"id":"inappropriate","words":["silly","bad","no way","c+"]},
         {"id":"WhiteList","words":["badminton",null]},{"id":"IllegalUserNames","words":["admin"]}]
        """;

    private readonly LoggedInPlayer m_game = new();
    private readonly LanguageFilter m_filter;
    private int m_answered = -1;

    public ChatTests()
    {
        m_filter = m_game.Start<LanguageFilter>();
        AnswerWords(Lists);
        m_game.Step();
        Assert.True(m_filter.initialized);
    }

    public void Dispose() => m_game.Dispose();

    [Theory]
    [InlineData("", "SingleLetterOrEmptyString", null)]
    [InlineData("x", "SingleLetterOrEmptyString", null)]
    [InlineData("   ", "SingleLetterOrEmptyString", null)]
    [InlineData("hello b", "SingleLetterOrEmptyString", null)]
    [InlineData("b a d", "SingleLetterOrEmptyString", null)]
    [InlineData("I am  a cat", "Legal", null)]
    [InlineData("how are you ? fine , thanks", "Legal", null)]
    [InlineData("so BAAAD", "Forbidden", "BAAAD")]
    [InlineData("ba ad", "Forbidden", "baad")]
    [InlineData("b.a-d!", "Forbidden", "bad")]
    [InlineData("silly and ugly", "Forbidden", "ugly")]
    [InlineData("sillly", "Inapprorpriate", "sillly")]
    [InlineData("s!IIy", "Inapprorpriate", "silly")]
    [InlineData("sily", "Legal", null)]
    [InlineData("noo, way", "Inapprorpriate", "nooway")]
    [InlineData("cc", "Legal", null)]
    [InlineData("CC+", "Inapprorpriate", "CC+")]
    [InlineData("I like badminton", "Legal", null)]
    [InlineData("I like Badminton", "Forbidden", "Bad")]
    [InlineData("badminton is bad", "Forbidden", "bad")]
    public void A_bad_word_is_found_however_it_is_written(string text, string result, string? word)
    {
        Assert.Equal(result, $"{m_filter.IsLegalString(text, out var found)}");
        Assert.Equal(word, found);
    }

    [Fact]
    public void Nobody_calls_themselves_what_players_must_not()
    {
        Assert.False(m_filter.IsValidUserName("The_Ad.minn7"));
        Assert.True(m_filter.IsValidUserName("minton"));
    }

    [Fact]
    public void Words_that_cannot_be_had_are_asked_for_four_times()
    {
        var filter = m_game.Start<LanguageFilter>();
        for (var i = 0; i < 4; i++)
            AnswerWords(null);
        Assert.Empty(WaitingForWords());
        Assert.False(filter.initialized);
    }

    /// <summary>Each case: what the server answers to the reports, and whether the player may go on.</summary>
    [Theory]
    [InlineData("no", false, "None")]
    [InlineData("no no no no", true, "None")]
    [InlineData("no Silenced", true, "Silenced")]
    public void A_bad_sentence_is_reported_as_it_was_typed(string answers, bool isOver, string moderation)
    {
        var popup = new Template("""
            <object name="Popup"><LanguageFilterErrorPopup/>
              <object name="MessageLabel"><label/></object><object name="OkLabel"><label/></object><object name="OkButton"/><object name="LoadingRotator"/>
            </object>
            """).Make(m_filter.Stage).Require<LanguageFilterErrorPopup>();
        popup.Init();
        popup.Show(null, LanguageFilterErrorPopup.GetParam(LanguageFilter.Result.Inapprorpriate, "so|silly", "silly", "chat"), false);
        foreach (var answer in answers.Split(' '))
        {
            var report = Assert.Single(m_game.Waiting("moderation/report"));
            Assert.Equal("""{"violation":"inappropriate","message":"so|silly","word":"silly","source":"chat"}""", report.ToString(Newtonsoft.Json.Formatting.None));
            m_game.Answer("moderation/report", answer == "no" ? null : $$"""{"type":"{{answer}}"}""");
        }
        Assert.Equal(isOver, popup.Object.Child("OkButton")!.Active);
        Assert.Equal(!isOver, popup.Object.Child("LoadingRotator")!.Active);
        Assert.Equal(moderation, $"{m_game.Player.moderation!.type}");
    }

    [Theory]
    [InlineData(0, 0, "00:00:00", false)]
    [InlineData(9, 17, "09:00:00", true)]
    [InlineData(9, 17, "17:00:00", true)]
    [InlineData(9, 17, "17:00:01", false)]
    [InlineData(22, 6, "21:59:59", false)]
    [InlineData(22, 6, "22:00:00", true)]
    [InlineData(22, 6, "06:00:00", true)]
    [InlineData(22, 6, "12:00:00", false)]
    public void The_chat_closes_for_the_night(int from, int to, string now, bool isClosed) =>
        Assert.Equal(isClosed, HUDChat.IsWithinLockHours(TimeSpan.Parse(now, null), TimeSpan.FromHours(from), TimeSpan.FromHours(to)));

    private void AnswerWords(string? lists)
    {
        var id = (int)Assert.Single(WaitingForWords())["reqId"]!;
        m_game.Source.Wire.Sockets[0].Receive(new JObject
        {
            ["reqId"] = id, ["type"] = lists == null ? "errorResponse" : "eventResponse", ["data"] = JToken.Parse(lists ?? """{"code":1,"msg":"no"}"""),
        }.ToString());
        m_answered = id;
        m_game.Step();
        m_game.Step();
    }

    private List<JObject> WaitingForWords() => [.. m_game.Source.Wire.Sockets[0].Sent.Select(JObject.Parse)
        .Where(request => (string?)request["eventName"] == "dictionary/list" && (int)request["reqId"]! > m_answered)];
}

using Newtonsoft.Json;
using Newtonsoft.Json.Linq;
using Nuvra.Client.Data;
using Nuvra.Client.Ui;
using Nuvra.Client.World;
using Nuvra.Engine;
using Nuvra.Protocol;

namespace Nuvra.Client.Tests;

/// <summary>How the player gets from place to place, whatever the server does meanwhile.</summary>
public sealed class RoomSessionTests : IDisposable
{
    private const string Fetch = "zone/get_lzs";

    private readonly LoggedInPlayer m_game = new();
    private readonly ChatManager m_session;
    private readonly PopupManager m_popups;

    public RoomSessionTests()
    {
        m_popups = m_game.Start<PlayerTests.Popups>();
        foreach (var name in new[] { "OkNotificationPopup", "Question" })
        {
            var popup = m_popups.Stage.Create(name).Add<PopupTests.NotedPopup>();
            popup.Init();
            popup.Hide(false);
            m_popups.Register(name, popup);
        }
        m_game.Start<ZoneListManager>();
        m_game.Answer("zone/headers", """[{"_id":"1","name":"beach","zoneGroup":"viz"},{"_id":"2","name":"park","zoneGroup":"london"},{"_id":"3","name":"viz-landing","zoneGroup":"viz"}]""");
        m_game.Start<ZoneManager>();
        m_session = m_game.Start<ChatManager>();
    }

    private string Joins => string.Join(' ', m_game.Server.Sent.Select(JObject.Parse).Where(static sent => (string?)sent["type"] == "chat")
        .Select(static sent => JObject.Parse((string)sent["data"]!)).Where(static message => (string?)message["message"] == "join").Select(static message => message["roomId"]));

    public void Dispose() => m_game.Dispose();

    [Fact]
    public void Whoever_changes_the_mind_on_the_way_gets_to_the_last_place_chosen()
    {
        m_session.EnterRoom("beach", null);
        m_session.EnterRoom("park", null);
        m_session.EnterRoom("a place that is not there", null);
        AnswerZone("beach");
        Assert.Null(ZoneManager.instance!.data);
        AnswerZone("park");
        Run(3.5f);
        m_game.Hear("""{"message":"welcome","roomId":"_2"}""");
        Run(0.5f);
        Assert.True(m_session.ready);
        Assert.Equal(("park", "park", "_2"), (ZoneManager.instance.data!.name, m_game.Player.avatar!.data!.zone, Joins));
    }

    [Fact]
    public void Nobody_arrives_in_the_midst_of_what_an_event_puts_up()
    {
        new Template("""<object name="Lawn" tag="Floor"><polygonCollider points="-20 -20  20 -20  20 20  -20 20"/></object>""").Make(m_session.Stage);
        m_session.Object.Add<ArrivalPlace>();
        var cake = m_session.Stage.Create("Cake", ZoneLayer.Create("event", true, m_session.Object).objectsContainer);
        cake.Add<MeshRenderer>().Mesh = new Mesh([new MeshVertex { Position = new(-1, 0, -1) }, new MeshVertex { Position = new(1, 2, 1) }], [], []);
        m_session.EnterRoom("beach", null);
        AnswerZone("beach");
        Run(3.5f);
        m_game.Hear("""{"message":"welcome","roomId":"_1"}""");
        Run(0.5f);
        Assert.True(m_session.ready);
        Assert.InRange(MathF.Abs(m_game.Player.avatar!.Object.Position.X), 1.4f, 3);
    }

    [Fact]
    public void What_is_told_late_of_one_host_keeps_nobody_from_the_next()
    {
        foreach (var host in new[] { "Noa", "Dan" })
            m_session.EnterPlayerRoom(new AvatarModel { guid = host, rooms = [new PlayerRoomModel { zoneId = "beach" }] }, "viz", null);
        AnswerHost("Noa");
        Assert.Empty(m_game.Waiting(Fetch));
        AnswerHost("Dan");
        Assert.Equal("beach", (string?)Assert.Single(m_game.Waiting(Fetch))["name"]);
    }

    /// <summary>The second case: somebody was just being asked whether to leave the game.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void A_place_that_is_refused_is_asked_for_three_times_in_peace(bool isQuestionOpen)
    {
        if (isQuestionOpen)
            m_popups.Show("Question", null, false);
        m_session.EnterRoom("beach", null);
        for (var i = 0; i < 3; i++)
        {
            Assert.Single(m_game.Waiting(Fetch));
            m_game.Answer(Fetch, null);
            Assert.Empty(m_game.Waiting(Fetch));
            Assert.Equal(i == 2, m_popups.currentPopupName == "OkNotificationPopup");
            Run(1.5f);
        }
        Assert.Empty(m_game.Waiting(Fetch));
    }

    /// <summary>After two time-outs of ten seconds each the zone came, so only one is left for the room.</summary>
    [Fact]
    public void A_room_that_never_answers_is_given_up()
    {
        m_session.EnterRoom("beach", null);
        Run(21);
        AnswerZone("beach");
        Run(12);
        Assert.Equal("_1", Joins);
        Assert.False(m_popups.showing);
        Run(3);
        Assert.True(m_popups.showing);
    }

    [Fact]
    public void A_slow_first_picture_of_a_place_keeps_nobody_out()
    {
        m_session.EnterRoom("beach", null);
        AnswerZone("beach");
        Run(0.2f);
        m_game.Step(40);
        Run(0.1f);
        m_game.Hear("""{"message":"welcome","roomId":"_1"}""");
        Run(0.1f);
        Assert.True(m_session.ready);
    }

    private void AnswerHost(string guid) => m_game.Answer("avatar/get", $$"""{"_id":"{{guid}}","rooms":[{"zoneId":"beach"}]}""");

    private void AnswerZone(string name) => m_game.Answer(Fetch, JsonConvert.ToString(LzString.Compress($$"""{"name":"{{name}}"}""")));

    private void Run(float seconds)
    {
        for (var time = 0f; time < seconds; time += 0.05f)
            m_game.Step(0.05f);
    }
}

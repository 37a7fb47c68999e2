using Nuvra.Client.Net;

namespace Nuvra.Client.Tests;

/// <summary>Whatever becomes of a request, whoever made it hears of it once.</summary>
public class AnswerTests
{
    private readonly Wire m_wire = new();
    private readonly List<string> m_heard = [];

    [Theory]
    [InlineData("""{"reqId":1,"type":"eventResponse","data":{"a":[1, 2]}}""", """{"a":[1,2]}""")]
    [InlineData("""{"data":"2026-01-01T00:00:00Z","type":"eventResponse","reqId":1}""", "2026-01-01T00:00:00Z")]
    [InlineData("""{"reqId":1,"type":"eventResponse","data":7}""", "7")]
    [InlineData("""{"reqId":1,"type":"eventResponse","data":null}""", "")]
    [InlineData("""{"reqId":1,"type":"errorResponse","data":{"code":3,"msg":"no"}}""", "error 3 no")]
    [InlineData("""{"reqId":1,"type":"eventResponse"}""", "error 0 The answer cannot be read")]
    [InlineData("""{"reqId":1,"type":"errorResponse","data":null}""", "error 0 The answer cannot be read")]
    [InlineData("""{"reqId":1,"type":"errorResponse","data":"no"}""", "error 0 The answer cannot be read")]
    public void An_answer_reaches_its_request_once(string answer, string heard)
    {
        var socket = m_wire.ConnectGame();
        Ask(GameClient.instance, "one");
        Assert.Equal("""{"reqId":1,"type":"eventRequest","eventName":"one","data":{}}""", Assert.Single(socket.Sent));
        socket.Receive(answer.Replace("\"reqId\":1", "\"reqId\":2", StringComparison.Ordinal));
        Assert.Empty(m_heard);
        socket.Receive(answer);
        socket.Receive(answer);
        Assert.StartsWith($"one: {heard}", Assert.Single(m_heard), StringComparison.Ordinal);
    }

    [Fact]
    public void Without_a_connection_the_error_comes_at_once()
    {
        Assert.Equal(0, Ask(GatewayClient.instance, "gateway"));
        Assert.Equal(1, Ask(GameClient.instance, "game"));
        Assert.Equal(["gateway: error -1 NOT CONNECTED", "game: error -1 NOT CONNECTED"], m_heard);
        m_wire.ConnectGame();
        Assert.Equal(2, Ask(GameClient.instance, "later"));
    }

    [Fact]
    public void A_request_waits_twenty_seconds_and_a_caller_that_fails_costs_the_others_nothing()
    {
        var socket = m_wire.ConnectGame();
        GameClient.instance.SendRequest(new EventRequest("bad"), static (_, _, _) => throw new InvalidOperationException("This caller fails"));
        Ask(GameClient.instance, "one");
        GameClient.instance.SendBinary([0, 0, 1], done => m_heard.Add($"upload: {done}"));
        m_wire.Run(20);
        Assert.Empty(m_heard);
        m_wire.Run(1.5f);
        socket.Receive("""{"reqId":2,"type":"eventResponse","data":"too late"}""");
        Assert.Equal(["one: error -2 TIMEOUT", "upload: False"], m_heard);
    }

    /// <summary>What the session does when the game ends comes before what single requests do; the gateway's are told first.</summary>
    [Fact]
    public void The_end_of_a_connection_answers_all_that_wait()
    {
        GameClient.OnDisconnected += (_, _) => m_heard.Add("game ends");
        GatewayClient.OnDisconnected += (_, _) => m_heard.Add("gateway ends");
        var (game, gateway) = (m_wire.ConnectGame(), m_wire.ConnectGateway());
        Ask(GameClient.instance, "game");
        GameClient.instance.SendBinary([0, 0, 1], done => m_heard.Add($"upload: {done}"));
        Ask(GatewayClient.instance, "gateway");
        game.Break(0, "");
        gateway.Break(0, "");
        Assert.Equal(["game ends", "game: error -2 CLOSED", "upload: False", "gateway: error -2 CLOSED", "gateway ends"], m_heard);
    }

    [Fact]
    public void An_upload_is_known_by_its_key()
    {
        var socket = m_wire.ConnectGame();
        var game = GameClient.instance;
        Assert.Equal(0, game.SendBinary([1], done => m_heard.Add($"too short: {done}")));
        Assert.Equal(1, game.SendBinary([9, 0, 8], done => m_heard.Add($"good: {done}")));
        Assert.Equal([9, 1, 8], socket.SentBytes[0]);
        game.SendBinary([9, 0], done => m_heard.Add($"refused: {done}"));
        game.SendBinary([9, 0], done => m_heard.Add($"cut: {done}"));
        foreach (var answer in new byte[][] { [1], [0, 77, 1], [0, 1, 1], [0, 1, 0], [0, 2, 0], [0, 3] })
            socket.Receive(answer);
        Assert.Equal(["too short: False", "good: True", "refused: False", "cut: False"], m_heard);
    }

    [Fact]
    public void Keys_come_round_again_but_never_to_two_uploads_at_once()
    {
        m_wire.ConnectGame();
        var keys = Enumerable.Range(0, 300).Select(_ => GameClient.instance.SendBinary([0, 0], done => m_heard.Add($"{done}"))).ToList();
        Assert.Equal(256, keys.Take(256).Distinct().Count());
        Assert.Equal(44, m_heard.Count);
    }

    private int Ask(SocketClient client, string name) => client.SendRequest(new EventRequest(name), (request, response, error) =>
        m_heard.Add($"{request.eventName}: {(error == null ? response!.data : $"error {error.data.code} {error.data.msg}")}"));
}

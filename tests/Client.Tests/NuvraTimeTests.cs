using Nuvra.Client.Net;

namespace Nuvra.Client.Tests;

public class NuvraTimeTests
{
    private const string Question = """{"type":"time"}""";
    private const long ServerTime = 1_900_000_000_000;

    private readonly Wire m_wire = new();

    [Fact]
    public void The_clock_runs_on_in_whole_seconds_from_the_last_answer()
    {
        var (gateway, time) = (m_wire.ConnectGateway(), Start());
        m_wire.Run(1);
        Assert.Equal((0, false), (NuvraTime.nowMiliseconds, time.initialized));
        Answer(gateway, ServerTime);
        Assert.Equal((ServerTime, true), (NuvraTime.nowMiliseconds, time.initialized));
        m_wire.Run(2.5f);
        Assert.Equal(ServerTime + 2000, NuvraTime.nowMiliseconds);
        Assert.Equal(DateTime.UnixEpoch.AddMilliseconds(ServerTime), NuvraTime.nowDateTimeServer);
        foreach (var unreadable in new[] { """{"type":"time"}""", """{"type":"time","t":"soon"}""", """{"type":"time","t":null}""" })
            gateway.Receive(unreadable);
        Assert.Equal(ServerTime + 2000, NuvraTime.nowMiliseconds);
        Assert.Equal(3, m_wire.Log.Count(static line => line.StartsWith("Warning [NuvraTime] Could not get time from time server!", StringComparison.Ordinal)));
    }

    /// <summary>The server closes a connection on which it hears nothing for minutes.</summary>
    [Fact]
    public void It_asks_each_game_server_and_every_half_minute_and_again_when_an_answer_is_lost()
    {
        Start();
        m_wire.Run(10);
        var gateway = m_wire.ConnectGateway();
        m_wire.Run(0.5f);
        Assert.Equal([Question], gateway.Sent);
        m_wire.Run(6);
        Assert.Equal([Question, Question], gateway.Sent);
        Answer(gateway, ServerTime);
        var game = m_wire.ConnectGame();
        Assert.Equal([Question], game.Sent);
        Answer(game, ServerTime);
        m_wire.Run(29);
        Assert.Equal([Question], game.Sent);
        m_wire.Run(2.5f);
        Assert.Equal([Question, Question], game.Sent);
        m_wire.Run(6);
        Assert.Equal([Question, Question, Question], game.Sent);
        Assert.Equal(2, gateway.Sent.Count);
    }

    private static void Answer(Wire.Socket server, long time) => server.Receive($$"""{"type":"time","t":{{time}}}""");

    private NuvraTime Start()
    {
        var time = m_wire.Stage.Create("Time").Add<NuvraTime>();
        time.Init();
        return time;
    }
}

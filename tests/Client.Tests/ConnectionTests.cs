using Nuvra.Client.Net;
using Nuvra.Protocol;

namespace Nuvra.Client.Tests;

public class ConnectionTests
{
    private readonly Wire m_wire = new();
    private readonly List<string> m_heard = [];

    public ConnectionTests()
    {
        GameClient.OnConnected += () => m_heard.Add("connected");
        GameClient.OnConnectError += (code, message) => m_heard.Add($"no connection: {code} {message}");
        GameClient.OnDisconnected += (type, message) => m_heard.Add($"disconnected: {type} {message}");
        GatewayClient.OnConnectError += (code, message) => m_heard.Add($"no gateway: {code} {message}");
        GatewayClient.OnDisconnected += (code, message) => m_heard.Add($"gateway gone: {code} {message}");
    }

    [Fact]
    public void It_says_who_comes_and_stands_only_after_the_greeting()
    {
        var game = GameClient.instance;
        game.Connect("token", "avatar", "game.test", 5000, "realm");
        game.Connect("token", "avatar", "game.test", 5000, "realm");
        var socket = Assert.Single(m_wire.Sockets);
        Assert.Equal("ws://game.test:5000/YXZhdGFyfHRva2VufHJlYWxt", socket.Address);
        socket.Accept();
        Assert.False(game.isConnected);
        socket.Greet();
        Assert.True(game.isConnected);
        Assert.Equal(["connected"], m_heard);

        var gateway = m_wire.ConnectGateway();
        Assert.Equal("ws://gateway.test/gateway", gateway.Address);
        Assert.Equal(("default", "1.3.50", 18), (gateway.Headers["x-nuvra-env"], gateway.Headers["x-nuvra-version"], Convert.FromBase64String(gateway.Headers["x-nuvra-fingerprint"]).Length));
        Assert.Equal(("test", "http://store.test"), (GatewayClient.instance.selectedEnv, GatewayClient.instance.storeUrl));
    }

    /// <summary>Also a connection that would open later, when nobody listens any more.</summary>
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void A_server_that_does_not_greet_is_given_up(bool opens)
    {
        GameClient.instance.Connect("token", "avatar", "game.test", 5000, "realm");
        if (opens)
            m_wire.Sockets[0].Accept();
        m_wire.Run(9.5f);
        Assert.Empty(m_heard);
        m_wire.Run(1);
        Assert.Equal(["no connection: 4100 Connect timeout"], m_heard);
        Assert.Equal("4100 Connect timeout", m_wire.Sockets[0].ClosedWith);
        m_wire.ConnectGame();
        Assert.True(GameClient.instance.isConnected);
    }

    [Theory]
    [InlineData(CloseCode.Banned, GameClient.DisconnectType.Banned)]
    [InlineData(CloseCode.ConnectedElsewhere, GameClient.DisconnectType.ConnectElsewhere)]
    [InlineData(CloseCode.Inactive, GameClient.DisconnectType.Inactivity)]
    [InlineData(CloseCode.Kicked, GameClient.DisconnectType.Kicked)]
    [InlineData(CloseCode.NoAvatar, GameClient.DisconnectType.Error)]
    [InlineData(0, GameClient.DisconnectType.Error)]
    public void The_end_of_a_connection_has_a_reason(int code, GameClient.DisconnectType type)
    {
        m_wire.ConnectGame().Break(code, "why");
        Assert.Equal(["connected", $"disconnected: {type} why"], m_heard);
    }

    [Fact]
    public void Leaving_closes_the_socket_whatever_its_state()
    {
        GameClient.instance.Connect("token", "avatar", "game.test", 5000, "realm");
        GameClient.instance.Disconnect();
        m_wire.ConnectGame();
        GameClient.instance.Disconnect();
        Assert.All(m_wire.Sockets, static socket => Assert.Equal("4101 ClientRequestedClose", socket.ClosedWith));
        Assert.Equal(["no connection: 4101 ClientRequestedClose", "connected", "disconnected: ClientRequest ClientRequestedClose"], m_heard);
    }

    [Fact]
    public void The_gateway_may_go_quietly_but_a_failed_connection_is_always_told()
    {
        GatewayClient.instance.SuppressDisconnect(true);
        m_wire.ConnectGateway().Break(CloseCode.ChangeServer, "");
        Assert.Empty(m_heard);
        GatewayClient.instance.Connect("gateway.test", "1.3.50", null);
        m_wire.Sockets[^1].Break(CloseCode.UpdateRequired, "http://new.test");
        GatewayClient.instance.SuppressDisconnect(false);
        m_wire.ConnectGateway().Break(0, "broke");
        Assert.Equal(["no gateway: 4004 http://new.test", "gateway gone: 0 broke"], m_heard);
    }

    [Fact]
    public void Pushed_messages_reach_their_listeners_and_bad_ones_cost_nothing()
    {
        var socket = m_wire.ConnectGame();
        void Listen(string text) => m_heard.Add(text);
        GameClient.instance.On("syspush", static _ => throw new InvalidOperationException("This listener fails"));
        GameClient.instance.On("mpa", Listen);
        foreach (var text in new[] { "no JSON", "null", "[]", "{}", """{"type":"syspush"}""", """{"type":"unknown"}""", """{"type":"mpa"}""" })
            socket.Receive(text);
        GameClient.instance.Off("mpa", Listen);
        socket.Receive("""{"type":"mpa"}""");
        Assert.Equal(["connected", """{"type":"mpa"}"""], m_heard);
        Assert.Equal(5, m_wire.Log.Count(static line => line.StartsWith("Error [GameClient] Error: ", StringComparison.Ordinal)));
        Assert.True(GameClient.instance.isConnected);
    }
}

using System.Net;
using System.Text.Json.Nodes;

namespace Nuvra.Server.Tests;

/// <summary>A client on a link in the same process.</summary>
internal sealed class TestClient : IClientLink
{
    private readonly WorldServer m_server;
    private readonly Connection? m_connection;
    private int m_lastId;

    public TestClient(WorldServer server, string target, Dictionary<string, string> headers, string baseUrl = "http://127.0.0.1:5000", string? address = null)
    {
        m_server = server;
        m_connection = server.Accept(target, headers.GetValueOrDefault, this, baseUrl, address == null ? null : IPAddress.Parse(address));
    }

    /// <summary>Messages that no one has looked at yet.</summary>
    public List<JsonNode> Received { get; } = [];

    public List<byte[]> Frames { get; } = [];

    public (int Code, string Reason)? Closed { get; private set; }

    public JsonNode? Login { get; init; }

    /// <summary>Name and password.</summary>
    public JsonNode? Account { get; init; }

    public string Avatar => (string)Login!["avatar"]!;

    public void Send(string text) => m_server.Receive(m_connection!, text);

    public void Send(byte[] frame) => m_server.Receive(m_connection!, frame);

    public void Leave() => m_server.Leave(m_connection!);

    /// <summary>Sends a request; gives its id.</summary>
    public int Request(string name, object? data = null)
    {
        Send(JsonObjectOf(new { reqId = ++m_lastId, type = "eventRequest", eventName = name, data = data ?? new { } }));
        return m_lastId;
    }

    /// <summary>The whole reply to a request.</summary>
    public JsonNode Ask(string name, object? data = null)
    {
        var id = Request(name, data);
        var reply = Received.Single(message => (int?)message["reqId"] == id);
        Received.Remove(reply);
        return reply;
    }

    /// <summary>The data of a reply that must not be an error.</summary>
    public JsonNode Get(string name, object? data = null)
    {
        var reply = Ask(name, data);
        Assert.True((string?)reply["type"] == "eventResponse", $"{name}: {reply.ToJsonString()}");
        return reply["data"] ?? new JsonObject();
    }

    /// <summary>The code of a reply that must be an error.</summary>
    public int Fail(string name, object? data = null)
    {
        var reply = Ask(name, data);
        Assert.True((string?)reply["type"] == "errorResponse", $"{name}: {reply.ToJsonString()}");
        return (int)reply["data"]!["code"]!;
    }

    public void Chat(object message) => Send(JsonObjectOf(new { type = "chat", data = JsonObjectOf(message) }));

    /// <summary>The room messages since the last look.</summary>
    public List<JsonNode> Heard()
    {
        var heard = Received.Where(message => (string?)message["type"] == "chat").Select(message => JsonNode.Parse((string)message["data"]!)!).ToList();
        Received.Clear();
        return heard;
    }

    /// <summary>The messages of the game for two since the last look.</summary>
    public List<JsonNode> Played()
    {
        var played = Received.Where(static message => (string?)message["type"] == "mpa").ToList();
        Received.Clear();
        return played;
    }

    void IClientLink.Send(ReadOnlyMemory<byte> text) => Received.Add(JsonNode.Parse(text.Span)!);

    void IClientLink.SendBinary(byte[] bytes) => Frames.Add(bytes);

    void IClientLink.Close(int code, string reason) => Closed = (code, reason);

    private static string JsonObjectOf(object value) => System.Text.Json.JsonSerializer.Serialize(value);
}

using System.Numerics;
using Newtonsoft.Json.Linq;
using Nuvra.Client.Chat;
using Nuvra.Client.Economy;

namespace Nuvra.Client.Tests;

public class ChatClientTests
{
    private readonly Wire m_wire = new();
    private readonly Wire.Socket m_server;
    private readonly ChatClient m_client;

    public ChatClientTests()
    {
        m_server = m_wire.ConnectGame();
        m_client = m_wire.Stage.Create("Chat").Add<ChatClient>();
        m_client.Init();
    }

    /// <summary>Each case: what happens one after the other, what the client sends on it, and whether it is in a room at the end.</summary>
    [Theory]
    [InlineData("join:a welcome", "join:a", true)]
    [InlineData("join:a join:b welcome join:b", "join:a", true)]
    [InlineData("leave welcome", "", false)]
    [InlineData("join:a leave leave welcome", "join:a leave", false)]
    [InlineData("join:a welcome bye", "join:a", false)]
    [InlineData("join:a welcome leave join:b bye welcome:b", "join:a leave join:b", true)]
    [InlineData("join:a leave join:b welcome bye", "join:a leave join:b", false)]
    [InlineData("join:a leave join:b welcome bye welcome:b", "join:a leave join:b", true)]
    [InlineData("join:a leave join:a welcome bye welcome", "join:a leave join:a", true)]
    [InlineData("join:a leave join:a welcome bye leave welcome", "join:a leave join:a leave", false)]
    public void One_room_at_a_time(string happens, string sent, bool joined)
    {
        foreach (var step in happens.Split(' '))
            if (step.StartsWith("join:", StringComparison.Ordinal))
                m_client.JoinRoom(step[5..]);
            else if (step == "leave")
                m_client.LeaveRoom();
            else
                Hear($$"""{"message":"{{step.Split(':')[0]}}","roomId":"{{(step.EndsWith(":b", StringComparison.Ordinal) ? "b" : "a")}}","existingUsers":[]}""");
        Assert.Equal(sent, string.Join(' ', m_server.Sent.Select(Payload).Select(static message => $"{message["message"]}:{message["roomId"]}".TrimEnd(':'))));
        Assert.Equal(joined, m_client.joined);
    }

    [Fact]
    public void What_others_do_becomes_an_event_and_what_cannot_be_read_is_left_out()
    {
        var moves = new List<MessageAvatarMove>();
        var states = new List<MessageAvatarSyncState>();
        ChatClient.OnAvatarMove += moves.Add;
        ChatClient.OnAvatarSyncState += states.Add;
        foreach (var unknown in new[] { """{"message":"error"}""", """{"message":"dance"}""", "{}" })
            Hear(unknown);
        Assert.DoesNotContain(m_wire.Log, static line => line.StartsWith("Warning", StringComparison.Ordinal));
        // Numbers that would spread through all that is calculated with them.
        foreach (var place in new[] { """{"x":"NaN","y":0,"z":0}""", """{"x":1e300,"y":0,"z":0}""", "null", "7" })
            Hear($$"""{"message":"move","avatarId":"a","pos":{{place}}}""");
        Assert.Equal(4, m_wire.Log.Count(static line => line.StartsWith("Warning [ChatClient] Could not handle chat message (move)- ", StringComparison.Ordinal)));
        Hear("""{"message":"move","avatarId":"a","pos":{"x":1,"y":2,"z":3,"w":4},"rot":{"x":0,"y":1,"z":0,"w":0},"more":1}""");
        var move = Assert.Single(moves);
        Assert.Equal(("a", new Vector3(1, 2, 3), new Quaternion(0, 1, 0, 0), Vector3.Zero), (move.avatarId, move.pos, move.rot, move.target));
        Hear("""{"message":"sync","avatarId":"a","clip":"wave","cachedBuffStates":{"SpeedBoost":true}}""");
        Assert.True(Assert.Single(states).cachedBuffStates![BuffsManager.BuffData.BuffType.SpeedBoost]);
    }

    [Fact]
    public void Own_messages_go_out_with_all_their_members()
    {
        m_client.SendMessage(new MessageAvatarBuff { avatarId = "me", buffType = BuffsManager.BuffData.BuffType.SpeedBoost, isEnabled = true });
        m_client.SendMessage(new MessageRoomLiked());
        m_client.SendMessage(new MessageAvatarMove { pos = new Vector3(1, 2, 3), rot = Quaternion.Identity });
        var expected = new[]
        {
            """{"message":"buff","avatarId":"me","buffType":2,"isEnabled":true}""",
            """{"message":"roomliked","status":null}""",
            """{"message":"move","avatarId":null,"pos":{"x":1.0,"y":2.0,"z":3.0},"rot":{"x":0.0,"y":0.0,"z":0.0,"w":1.0},"target":{"x":0.0,"y":0.0,"z":0.0}}""",
        };
        Assert.All(expected.Zip(m_server.Sent), static pair => Assert.True(JToken.DeepEquals(JObject.Parse(pair.First), Payload(pair.Second)), pair.Second));
        Assert.Equal(expected.Length, m_server.Sent.Count);
    }

    private void Hear(string payload) => m_server.Receive(new JObject { ["type"] = "chat", ["data"] = payload }.ToString());

    private static JObject Payload(string message) => JObject.Parse((string)JObject.Parse(message)["data"]!);
}

namespace Nuvra.Server.Tests;

public sealed class RoomTests : IDisposable
{
    private readonly TestWorld m_world = new();

    public void Dispose() => m_world.Dispose();

    private TestClient Join(string room, string realm = "Sunny Bay")
    {
        var player = m_world.Player(realm);
        player.Chat(new { message = "join", roomId = room });
        return player;
    }

    [Fact]
    public void PlayersOfARoomHearEachOther()
    {
        var (first, elsewhere, otherRealm) = (Join("_beach"), Join("_shop"), Join("_beach", "Coconut Cove"));
        Assert.Empty(Assert.Single(first.Heard())["existingUsers"]!.AsArray());
        elsewhere.Heard();
        otherRealm.Heard();

        var second = Join("_beach");
        var welcome = Assert.Single(second.Heard());
        Assert.Equal(("welcome", "_beach", first.Avatar), ((string)welcome["message"]!, (string)welcome["roomId"]!, (string)welcome["existingUsers"]!.AsArray().Single()!));
        var joined = Assert.Single(first.Heard());
        Assert.Equal(("joined", second.Avatar), ((string)joined["message"]!, (string)joined["userId"]!));

        foreach (var kind in new[] { "move", "stop", "idlerotate", "emote", "chat", "emoticon", "equip", "sync", "buff", "roommodified", "roomupgraded", "roomliked" })
        {
            // Nobody speaks for another.
            second.Chat(new { message = kind, avatarId = first.Avatar, pos = new { x = 1.5, y = 0, z = -2 } });
            var heard = Assert.Single(first.Heard());
            Assert.Equal((kind, second.Avatar, 1.5), ((string)heard["message"]!, (string)heard["avatarId"]!, (double)heard["pos"]!["x"]!));
        }
        second.Chat(new { message = "welcome" });
        Assert.Empty(first.Heard());
        Assert.Empty(second.Heard());

        second.Chat(new { message = "leave" });
        Assert.Equal("bye", (string?)Assert.Single(second.Heard())["message"]);
        Assert.Equal(("left", second.Avatar), first.Heard().Select(heard => ((string)heard["message"]!, (string)heard["userId"]!)).Single());
        second.Chat(new { message = "join", roomId = "_beach" });
        first.Heard();
        second.Leave();
        Assert.Equal("left", (string?)Assert.Single(first.Heard())["message"]);
        Assert.Empty(elsewhere.Heard());
        Assert.Empty(otherRealm.Heard());
    }

    [Fact]
    public void WhoKeepsSwearingIsSilentForAWhile()
    {
        var (speaker, listener) = (Join("_beach"), Join("_beach"));
        object word = new { violation = "inappropriate", message = "you idiot", word = "idiot", source = "chat" };
        Assert.Equal(["None", "None", "Silenced"], Enumerable.Range(0, 3).Select(_ => (string)speaker.Get("moderation/report", word)["type"]!));
        listener.Heard();
        speaker.Chat(new { message = "chat", text = "hello" });
        Assert.Empty(listener.Heard());
        speaker.Chat(new { message = "emote", emoteId = "Hello" });
        Assert.Single(listener.Heard());
        m_world.Pass(TimeSpan.FromMinutes(31));
        speaker.Chat(new { message = "chat", text = "hello" });
        Assert.Single(listener.Heard());
        Assert.Equal("None", (string?)speaker.Get("moderation/report", word)["type"]);
    }
}

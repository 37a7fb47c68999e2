using System.Text.Json.Nodes;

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

        second.Chat(new { message = "emote", emoteId = "Hello" });
        Assert.Equal("Hello", (string?)Assert.Single(first.Heard())["emoteId"]);
        second.Chat(new { message = "welcome" });
        Assert.Empty(first.Heard());
        Assert.Empty(second.Heard());

        second.Chat(new { message = "leave" });
        Assert.Equal("bye", (string?)Assert.Single(second.Heard())["message"]);
        Assert.Equal(("left", second.Avatar), first.Heard().Select(heard => ((string)heard["message"]!, (string)heard["userId"]!)).Single());
        second.Chat(new { message = "join", roomId = "_beach" });
        Assert.Empty(first.Heard());
        m_world.Pass(TimeSpan.FromSeconds(1));
        m_world.Server.Step();
        Assert.Equal("joined", (string?)Assert.Single(first.Heard())["message"]);
        second.Leave();
        Assert.Equal("left", (string?)Assert.Single(first.Heard())["message"]);
        Assert.Empty(elsewhere.Heard());
        Assert.Empty(otherRealm.Heard());
    }

    /// <summary>What a client of this kind sends arrives whole, and nothing else with it: readers take names in any letter case, and the last of two.</summary>
    [Theory]
    [InlineData("""{"message":"move","pos":{"x":1.5,"y":0,"z":-2},"rot":{"x":0,"y":1,"z":0,"w":0},"target":{"x":1,"y":2,"z":3}}""")]
    [InlineData("""{"message":"stop","pos":{"x":1.5,"y":0,"z":-2},"rot":{"x":0,"y":1,"z":0,"w":0}}""")]
    [InlineData("""{"message":"idlerotate","pos":{"x":1.5,"y":0,"z":-2},"rot":{"x":0,"y":1,"z":0,"w":0}}""")]
    [InlineData("""{"message":"emote","emoteId":"Hello"}""")]
    [InlineData("""{"message":"chat","text":"hello"}""")]
    [InlineData("""{"message":"emoticon","emoticon":"emoticon_001"}""")]
    [InlineData("""{"message":"equip","guid":"hat","state":true,"custom":false,"ownerId":null}""")]
    [InlineData("""{"message":"sync","pos":{"x":1,"y":0,"z":0},"rot":{"x":0,"y":0,"z":0,"w":1},"special":true,"clip":"Matchmaking","session":7,"effect":null,"activityId":"a","cachedBuffStates":{"XPBoost":true,"CoinBoost":false,"SpeedBoost":false}}""")]
    [InlineData("""{"message":"buff","buffType":1,"isEnabled":true}""")]
    [InlineData("""{"message":"roommodified"}""")]
    [InlineData("""{"message":"roomupgraded"}""")]
    [InlineData("""{"message":"roomliked"}""", ""","status":null}""")]
    public void NobodySpeaksForAnother(string message, string more = "}")
    {
        var speaker = m_world.Player();
        var home = $"_{speaker.Avatar}_viz";
        speaker.Chat(new { message = "join", roomId = home });
        var listener = Join(home);
        listener.Heard();
        more = $$""","AvatarId":"{{listener.Avatar}}","avatarID":"{{listener.Avatar}}","MESSAGE":"chat","Text":"I am a fool","avatarId":"{{listener.Avatar}}"{{more}}""";
        speaker.Send(new JsonObject { ["type"] = "chat", ["data"] = message[..^1] + more }.ToJsonString());
        Assert.Equal($$"""{{message[..^1]}},"avatarId":"{{speaker.Avatar}}"}""", Assert.Single(listener.Heard()).ToJsonString());
        // Only whose room it is says what becomes of it.
        speaker.Heard();
        listener.Send(new JsonObject { ["type"] = "chat", ["data"] = message }.ToJsonString());
        Assert.Equal(message.Contains("roommodified") || message.Contains("roomupgraded") ? 0 : 1, speaker.Heard().Count);
    }

    [Fact]
    public void WhoComesAgainAndAgainBothersNobody()
    {
        var (listener, pest) = (Join("_beach"), Join("_beach"));
        listener.Heard();
        pest.Heard();
        for (var i = 0; i < 100; i++)
            pest.Chat(new { message = "join", roomId = "_beach" });
        Assert.Equal(100, pest.Heard().Count(static heard => (string?)heard["message"] == "welcome"));
        Assert.Empty(listener.Heard());
        for (var i = 0; i < 100; i++)
            pest.Chat(new { message = "join", roomId = i % 2 == 0 ? "_shop" : "_beach" });
        Assert.Equal("left", (string?)Assert.Single(listener.Heard())["message"]);
        m_world.Pass(TimeSpan.FromSeconds(1));
        m_world.Server.Step();
        Assert.Equal("joined", (string?)Assert.Single(listener.Heard())["message"]);

        // Every newcomer makes the others tell where they are. It is not their fault.
        for (var i = 0; i < 1000; i++)
            listener.Chat(new { message = "sync", session = i });
        m_world.Pass(TimeSpan.FromSeconds(1));
        m_world.Server.Step();
        Assert.Equal([0, 999], pest.Heard().Where(static heard => (string?)heard["message"] == "sync").Select(static heard => (int)heard["session"]!));
        Assert.Null(listener.Closed);
    }

    /// <summary>For each newcomer games tell again how their avatars are and where they go. In a full place nobody could bear to hear all of that.</summary>
    [Fact]
    public void OnlyNewcomersHearWhatAllOthersKnow()
    {
        var (first, walker) = (Join("_beach"), Join("_beach"));
        void Tell(int place, bool isBrowsing = false)
        {
            m_world.Pass(TimeSpan.FromSeconds(1));
            walker.Chat(new { message = "sync", pos = new { x = place, y = 0, z = 0 }, special = isBrowsing });
            walker.Chat(new { message = "move", pos = new { x = place, y = 0, z = 0 }, target = new { x = 9, y = 0, z = 0 } });
        }
        static string[] Kinds(TestClient player) => [.. player.Heard().Select(static heard => (string)heard["message"]!)];
        first.Heard();
        Tell(1);
        Assert.Equal(["sync", "move"], Kinds(first));

        var newcomer = Join("_beach");
        newcomer.Heard();
        first.Heard();
        Tell(2);
        Assert.Equal([2, 2], newcomer.Heard().Select(static heard => (int)heard["pos"]!["x"]!));
        Assert.Empty(first.Heard());

        // A look into a shop ends the walk for all who see it, so they must hear that it goes on.
        Tell(3, isBrowsing: true);
        Assert.Equal(["sync", "move"], Kinds(first));
        Assert.Equal(["sync", "move"], Kinds(newcomer));

        // Whoever came between the two hears both again: the first one ends the walk.
        m_world.Pass(TimeSpan.FromSeconds(1));
        walker.Chat(new { message = "sync", pos = new { x = 4, y = 0, z = 0 }, special = true });
        var second = Join("_beach");
        walker.Chat(new { message = "move", pos = new { x = 4, y = 0, z = 0 }, target = new { x = 9, y = 0, z = 0 } });
        Tell(5, isBrowsing: true);
        Assert.Equal(["welcome", "move", "sync", "move"], Kinds(second));
        Assert.DoesNotContain("move", Kinds(first));

        // Whoever comes back has forgotten everybody, and is forgotten.
        walker.Chat(new { message = "leave" });
        m_world.Pass(TimeSpan.FromSeconds(1));
        walker.Chat(new { message = "join", roomId = "_beach" });
        first.Heard();
        Tell(3, isBrowsing: true);
        Assert.Equal(["sync", "move"], Kinds(first));
    }

    /// <summary>A computer's clock is set right while people play, or the computer sleeps with all of them.</summary>
    [Theory]
    [InlineData(-24)]
    [InlineData(1)]
    public void AClockThatJumpsStopsNobody(int hours)
    {
        var (player, friend) = (Join("_beach"), Join("_beach"));
        m_world.Pass(TimeSpan.FromHours(hours));
        m_world.Server.Step();
        player.Chat(new { message = "join", roomId = "_shop" });
        player.Chat(new { message = "join", roomId = "_beach" });
        m_world.Pass(TimeSpan.FromSeconds(1));
        m_world.Server.Step();
        friend.Heard();
        player.Chat(new { message = "chat", text = "hello" });
        Assert.Equal("hello", (string?)Assert.Single(friend.Heard())["text"]);
        Assert.Null(player.Closed);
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
        // Where the player is, it counts as over already.
        m_world.Pass(TimeSpan.FromMinutes(30) - TimeSpan.FromSeconds(10));
        speaker.Chat(new { message = "chat", text = "hello" });
        Assert.Single(listener.Heard());
        m_world.Pass(TimeSpan.FromMinutes(1));
        Assert.Equal("None", (string?)speaker.Get("moderation/report", word)["type"]);
    }
}

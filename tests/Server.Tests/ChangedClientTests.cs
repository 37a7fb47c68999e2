using System.Text;
using System.Text.Json.Nodes;
using Nuvra.Protocol;

namespace Nuvra.Server.Tests;

/// <summary>What a client tries that somebody changed to harm others, or to cheat.</summary>
public sealed class ChangedClientTests : IDisposable
{
    private static readonly byte[] s_picture = [0xFF, 0xD8, 1, 2, 3];

    private readonly TestWorld m_world = new();

    public void Dispose() => m_world.Dispose();

    /// <summary>The own client asks the word lists before it sends, a changed one does not. Digits and strange letters it could not even type.</summary>
    [Theory]
    [InlineData("hello, you two!", true)]
    [InlineData("םולש", true)]
    [InlineData("you are stupid", false)]
    [InlineData("s.t.u.p-i d", false)]
    [InlineData("ששפיט התא", false)]
    [InlineData("call 0541234567", false)]
    [InlineData("stup\u200Bid", false)]
    [InlineData("ѕtupid", false)] // with a Cyrillic letter
    [InlineData("s$t$u$p$i$d", false)]
    [InlineData("a b c", false)]
    [InlineData("[FF0000]hello", false)]
    [InlineData("this is much longer than the line in which the players write here", false)]
    public void OnlyWhatMayBeSaidIsHeard(string text, bool isHeard)
    {
        var (speaker, listener) = (m_world.Player(), m_world.Player());
        foreach (var player in new[] { speaker, listener })
            player.Chat(new { message = "join", roomId = "_beach" });
        listener.Heard();
        speaker.Chat(new { message = "chat", text });
        Assert.Equal(isHeard, listener.Heard().Count == 1);
        Assert.Equal(isHeard && text.Length <= 30, (string?)speaker.Ask("mail/send", new { to = listener.Avatar, body = $"D:{text}:1" })["type"] == "eventResponse");
    }

    /// <summary>Each of these makes everybody else fetch or build something.</summary>
    [Fact]
    public void NobodyKeepsAllOthersBusy()
    {
        var (pest, listener) = (m_world.Player(), m_world.Player());
        foreach (var player in new[] { pest, listener })
            player.Chat(new { message = "join", roomId = "_beach" });
        listener.Heard();
        for (var i = 0; i < 300; i++)
            pest.Chat(new { message = "equip", guid = $"{i}", state = true, custom = true, ownerId = pest.Avatar });
        Assert.InRange(listener.Heard().Count, 20, 60);
        m_world.Pass(TimeSpan.FromSeconds(1));
        pest.Chat(new { message = "emote", emoteId = "Hello" });
        Assert.Single(listener.Heard());
    }

    [Fact]
    public void WhoDeletesLettersGetsNoMoreOfThemForIt()
    {
        var (pest, victim) = (m_world.Player(), m_world.Player());
        for (var i = 0; i < 30; i++)
            pest.Get("mail/send", new { to = victim.Avatar, body = ":hello:" });
        foreach (var letter in victim.Get("mail/list", new { fromTime = 0 }).AsArray())
        {
            victim.Get("mail/delete", new { guid = (string)letter!["_id"]! });
            Assert.Equal(404, victim.Fail("mail/delete", new { guid = (string)letter["_id"]! }));
        }
        Assert.Empty(victim.Get("mail/list", new { fromTime = 0 }).AsArray());
        pest.Fail("mail/send", new { to = victim.Avatar, body = ":hello:" });
        m_world.Pass(TimeSpan.FromHours(1));
        pest.Get("mail/send", new { to = victim.Avatar, body = ":hello:" });
        Assert.Single(victim.Get("mail/list", new { fromTime = 0 }).AsArray());
    }

    /// <summary>Everybody who looks at the album reads where a photo was taken.</summary>
    [Theory]
    [InlineData("\uFEFF[location]Photo booth, Hollywood[/location][zoneGroup]hollywood[/zoneGroup]", true)]
    [InlineData("\uFEFF[location]חוף ויז[/location][zoneGroup]viz[/zoneGroup]", true)]
    [InlineData("\uFEFF[location /][zoneGroup /]", true)]
    [InlineData("[location]Studio 7[/location]", false)]
    [InlineData("[location]meet me at the beach[/location][zoneGroup]viz[/zoneGroup]", false)]
    [InlineData("[location]Viz Beach[/location][zoneGroup]meet me[/zoneGroup]", false)]
    [InlineData("[location]Viz Beach[/location][more]meet me[/more]", false)]
    [InlineData("[location]you are stupid[/location]", false)]
    [InlineData("[location]you are st&#117;pid[/location]", false)]
    [InlineData("[location]אתה טיפש[/location]", false)]
    [InlineData("[location]call 0541234567[/location]", false)]
    [InlineData("[location]Viz", false)]
    public void APhotoNamesNothingButItsPlace(string script, bool isTaken)
    {
        var player = m_world.Player();
        player.Send([0, 7, 0, .. Block(s_picture), .. Block(Encoding.UTF8.GetBytes(script)), .. Block(s_picture)]);
        Assert.Equal(isTaken ? 1 : 0, Assert.Single(player.Frames)[2]);
        Assert.Equal(isTaken ? 1 : 0, player.Get("photo/get_user_photos", new { guid = player.Avatar }).AsArray().Count);
    }

    [Fact]
    public void EveryPlaceMayStandUnderAPhoto()
    {
        var player = m_world.Player();
        foreach (var zone in m_world.Server.World.ZoneHeaders.English.AsArray().Concat(m_world.Server.World.ZoneHeaders.Hebrew.AsArray()))
        {
            player.Send([0, 7, 0, .. Block(s_picture), .. Block(Encoding.UTF8.GetBytes($"[location]{zone!["displayName"]}[/location]")), .. Block(s_picture)]);
            Assert.True(player.Frames[^1][2] == 1, (string?)zone["displayName"]);
        }
    }

    /// <summary>Such a score would stay on the boards for good.</summary>
    [Theory]
    [InlineData("london-runner", 900, true)]
    [InlineData("london-runner", 60_000, true)]
    [InlineData("london-runner", int.MaxValue, false)]
    [InlineData("london-runner", int.MinValue, false)]
    [InlineData("activity-hangman", -9, true)] // The last letter was wrong, and cost more than was left.
    [InlineData("photobooth", 0, true)]
    [InlineData("no-such-game", 5, false)]
    public void OnlyScoresThatSomebodyCanHaveGetOntoTheBoards(string game, int score, bool isTaken)
    {
        var player = m_world.Player();
        var reply = player.Ask("leaderboard/submit", new { game, score, i = ScoreSignature.Make((string)player.Login!["id"]!, player.Avatar, game, score) });
        Assert.Equal(isTaken, (string?)reply["type"] == "eventResponse");
        Assert.Equal(isTaken ? 1 : 0, player.Get("leaderboard/get", new { game, leaderboard = "alltime", sort = "top", rows = 5 }).AsArray().Count);
    }

    /// <summary>A device calls itself what it likes.</summary>
    [Theory]
    [InlineData("203.0.113.5", "203.0.113.5", false)]
    [InlineData("203.0.113.5", "::ffff:203.0.113.5", false)]
    [InlineData("203.0.113.5", "203.0.113.6", true)]
    [InlineData("2001:db8::1", "2001:db8:0:ffff::1", false)]
    [InlineData("2001:db8::1", "2001:db8:1::1", true)]
    public void NobodyFillsTheWorldAlone(string address, string next, bool isFree)
    {
        TestClient[] clients = [.. Enumerable.Range(0, 1000).Select(_ => m_world.Gateway(address: address)).TakeWhile(static client => client.Closed == null)];
        // A school comes in.
        Assert.InRange(clients.Length, 500, 900);
        Assert.Equal(isFree, m_world.Gateway(address: next).Closed == null);
        m_world.Player();
        clients[0].Leave();
        var gateway = m_world.Gateway(address: next);

        var made = Enumerable.Range(0, 1000).Count(i => (string?)clients[1 + i % 20].Ask("auth/register_temporary", new { deviceId = $"device {i}" })["type"] == "eventResponse");
        Assert.InRange(made, 500, 900);
        var chosen = new { username = "dana", password = "sea-star", gender = "female", skinTone = 0 };
        Assert.Equal(isFree, (string?)gateway.Ask("auth/register", chosen)["type"] == "eventResponse");
        m_world.Player();
        m_world.Pass(TimeSpan.FromDays(1));
        gateway.Get("auth/register", new { username = "noa", chosen.password, chosen.gender, chosen.skinTone });
    }

    /// <summary>One common password opens some door among many names, each of which hears it only once.</summary>
    [Fact]
    public void WhoGuessesAtManyNamesSoonHasToWait()
    {
        const string School = "203.0.113.5";
        var account = new { username = "dana", password = "1234", gender = "female", skinTone = 0 };
        var pupil = ComeFromHerComputer();
        pupil.Get("auth/register", account);
        // In the world the password is asked for, too.
        m_world.Enter(pupil.Get("auth/login", account)).Get("email/request_email_change", new { account.password, email = "d@home" });

        var stranger = m_world.Gateway(School);
        for (var i = 0; i < 700; i++)
        {
            Assert.Equal(1, stranger.Fail("auth/login", new { username = $"name{i}", account.password }));
            m_world.Pass(TimeSpan.FromSeconds(0.01));
        }
        // Coming with many addresses doesn't wipe the count of one.
        for (var i = 0; i < 5000; i++)
            m_world.Server.Guesses.Take(new ClientAddress($"another {i}"));
        Assert.Equal(1, stranger.Fail("auth/login", account));
        Assert.Equal(429, stranger.Fail("password/restore_hint", account));
        Assert.Equal(429, stranger.Fail("auth/restore_password", new { userName = account.username }));

        // That keeps nobody else out, not even in the same school.
        ComeFromHerComputer().Get("auth/login", account);
        m_world.Gateway("203.0.113.6").Get("auth/login", account);
        m_world.Pass(TimeSpan.FromSeconds(6));
        stranger.Get("auth/login", account);

        TestClient ComeFromHerComputer()
        {
            var client = m_world.Gateway(School);
            client.Get("auth/is_device_blacklisted", new { deviceId = "hers" });
            return client;
        }
    }

    [Fact]
    public void AWholeSchoolLogsInAtOnceThoughAllMistype()
    {
        var pupils = Enumerable.Range(0, 500).Select(_ => m_world.Gateway("203.0.113.5")).ToList();
        for (var i = 0; i < pupils.Count; i++)
            pupils[i].Get("auth/register", new { username = $"dana{i}", password = "sea-star", gender = "female", skinTone = 0 });
        // The computers forget over night who was there.
        for (var day = 0; day < 3; day++)
            for (var i = 0; i < pupils.Count; i++)
            {
                pupils[i].Get("auth/is_device_blacklisted", new { deviceId = $"{day} {i}" });
                if (day == 0)
                    pupils[i].Fail("auth/login", new { username = $"dana{i}", password = "see-star" });
                pupils[i].Get("auth/login", new { username = $"dana{i}", password = "sea-star" });
            }
    }

    [Fact]
    public void WhoMakesTheWorldWorkOnPasswordsKeepsNobodyElseWaiting()
    {
        m_world.HoldsWork = true;
        TestClient[] strangers = [.. Enumerable.Range(0, 200).Select(_ => m_world.Gateway("203.0.113.5"))];
        foreach (var stranger in strangers)
            stranger.Request("auth/login", new { username = "dana", password = "1234" });
        var gateway = m_world.Gateway("203.0.113.6");
        gateway.Request("auth/register_temporary", new { deviceId = "new" });
        m_world.WorkAside(until: () => gateway.Received.Count > 1);
        Assert.InRange(strangers.Count(static stranger => stranger.Received.Count > 1), 0, 100);
    }

    [Fact]
    public void NobodyLearnsWhenAnotherPlays()
    {
        var (player, other) = (m_world.Player(), m_world.Player());
        player.Get("avatar/update_delta", new { avatar = new { trackedEvents = """[{"name":"lootbox","value":1900000000},{"name":"statistics::alltime_gold","value":3},{}]""" } });
        var seen = other.Get("avatar/get", new { guid = player.Avatar })["trackedEvents"]!.AsArray();
        Assert.Equal("statistics::alltime_gold", (string?)Assert.Single(seen)!["name"]);
        Assert.Equal(3, player.Get("avatar/get", new { guid = player.Avatar })["trackedEvents"]!.AsArray().Count);
    }

    /// <summary>Each request gets an answer that the server meant, whatever stands in each of its members.</summary>
    [Theory]
    [InlineData("auth/register auth/validate_username auth/validate_password auth/login auth/restore_password password/restore_password password/restore_hint auth/is_device_blacklisted auth/register_temporary",
        """{"username":"dana","userName":"dana","password":"sea-star","email":"d@home","gender":"male","skinTone":1,"deviceId":"d"}""", true)]
    [InlineData("avatar/get avatar/get_passport avatar/get_names avatar/get_visuals photo/get_user_photos photo/get photo/get_profile photo/get_profiles photo/delete mail/mark_read mail/delete", """{"guid":"ME","guids":["ME"]}""")]
    [InlineData("avatar/update avatar/update_delta", """{"avatar":{"inventory":{},"missions":[],"levels":[],"zone":"viz-landing","inventory.room":"[]"}}""")]
    [InlineData("auth/upgrade_temporary avatar/update_appearance email/request_email_change", """{"username":"dana","password":"sea-star","gender":"female","skinTone":2,"email":"d@home"}""")]
    [InlineData("zone/get_lzs item/get item/get_batch catalog/get_lzs emoticon/get_catalog", """{"name":"shorts","names":["shorts"]}""")]
    [InlineData("custom_item/create custom_item/get custom_item/delete", """{"baseItem":"tee-heart","layers":[{"texName":"dots","texOffset":{"x":0,"y":0},"texScale":{"x":1,"y":1}}],"icon":"/9gBAgM=","itemId":"none","ownerId":"ME"}""")]
    [InlineData("mail/list mail/send likes/status likes/like likes/unlike report/report moderation/report", """{"fromTime":0,"to":"ME","body":"D:hello:","owner":"ME","category":"room","guid":"viz","target":"ME","reason":1,"violation":"v","message":"m","word":"w","source":"s"}""")]
    [InlineData("leaderboard/get leaderboard/status leaderboard/submit events/progress mpactivity/start mpactivity/join daily_bonus/status",
        """{"game":"race","guid":"ME","leaderboard":"alltime","sort":"aroundme","rows":10,"score":5,"i":"0","eventId":"none","missionName":"m","activity":"race","teams":[1,1],"id":1}""")]
    public void NothingThatIsAskedUpsetsTheServer(string requests, string data, bool gateway = false)
    {
        string[] senseless = ["null", "\"\"", "\"\\u0000'\\\"../\"", "-1", "0.5", "1e14", "-2147483648", "9223372036854775807", "1e999", "true", "[]", "[null]", "[[],{}]", "{}", """{"a":null}""", $"\"{new string('x', 5000)}\""];
        var sound = JsonNode.Parse(data)!.AsObject();
        foreach (var member in sound.Select(static member => member.Key).ToArray())
        {
            var player = gateway ? m_world.Gateway() : m_world.Player();
            foreach (var value in senseless)
            {
                var text = $$"""{{{string.Join(',', sound.Select(other => $"\"{other.Key}\":{(other.Key == member ? value : other.Value!.ToJsonString())}"))}}}""";
                foreach (var name in requests.Split(' '))
                {
                    player.Received.Clear();
                    player.Send($$"""{"type":"eventRequest","reqId":7,"eventName":"{{name}}","data":{{(gateway ? text : text.Replace("ME", player.Avatar))}}}""");
                    Assert.True(player.Received.Any(static reply => (int?)reply["reqId"] == 7), $"{name} {text}");
                    m_world.Pass(TimeSpan.FromSeconds(0.1));
                }
            }
        }
        Assert.Empty(m_world.Log);
    }

    /// <summary>What cannot be read again would cost the player its avatar, and others the sight of it.</summary>
    [Theory]
    [InlineData("missions", 61, true)]
    [InlineData("missions", 20, false)]
    public void ARecordStaysReadable(string section, int depth, bool isRefused)
    {
        var (player, other) = (m_world.Player(), m_world.Player());
        var text = $$"""[{"a":{{new string('[', depth)}}{{new string(']', depth)}}}]""";
        Assert.Equal(isRefused, (string?)player.Ask("avatar/update_delta", new { avatar = new Dictionary<string, string> { [section] = text } })["type"] == "errorResponse");
        player.Get("avatar/get", new { guid = player.Avatar });
        other.Get("avatar/get_passport", new { guid = player.Avatar });
        Assert.Empty(m_world.Log);
    }

    /// <summary>Half a character can be read as JSON, but not written again.</summary>
    [Fact]
    public void HalfACharacterHarmsNobody()
    {
        var players = new[] { m_world.Player(), m_world.Player() };
        players[0].Get("avatar/update_delta", new { avatar = new { completedAchievements = "[]" } });
        players[0].Ask("avatar/update_delta", new { avatar = new { missions = """[{"guid":"\ud800"}]""" } });
        players[1].Get("avatar/get_passport", new { guid = players[0].Avatar });
        players[0].Get("avatar/get", new { guid = players[0].Avatar });
        foreach (var player in players)
            player.Get("mpactivity/start", new { activity = "race", teams = new[] { 1, 1 } });
        foreach (var player in players)
            player.Send("""{"type":"mpa","mpt":"mpt-ready"}""");
        players[1].Received.Clear();
        players[0].Send("""{"type":"mpa","mpt":"turn","text":"\ud800"}""");
        players[0].Send("""{"type":"mpa","mpt":"turn","\ud800":1}""");
        players[0].Send("""{"type":"mpa","mpt":"turn","text":"on"}""");
        Assert.Equal("on", (string?)players[1].Played()[^1]["text"]);
        Assert.Empty(m_world.Log);
    }

    private static byte[] Block(ReadOnlySpan<byte> bytes) => [.. BitConverter.GetBytes(bytes.Length), .. bytes];
}

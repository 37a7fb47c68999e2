using System.Text;
using System.Text.Json.Nodes;
using Nuvra.Protocol;

namespace Nuvra.Server.Tests;

public sealed class RequestTests : IDisposable
{
    private static readonly byte[] s_picture = [0xFF, 0xD8, 1, 2, 3];

    private readonly TestWorld m_world = new();

    public void Dispose() => m_world.Dispose();

    /// <summary>Every request that clients know, with good data where there is any. "ME" is the player's guid.</summary>
    [Theory]
    [InlineData("realms/list assets/manifest dictionary/list auth/logout", "{}", null, true)]
    [InlineData("auth/is_device_blacklisted auth/register_temporary", """{"deviceId":"d"}""", null, true)]
    [InlineData("auth/register", """{"username":"dana","password":"sea-star","email":"","dob":"1-1-2012","gender":"male","skinTone":1}""", null, true)]
    [InlineData("auth/validate_username", """{"username":"dana"}""", null, true)]
    [InlineData("auth/validate_password", """{"password":"sea-star"}""", null, true)]
    [InlineData("auth/login", """{"username":"dana","password":"sea-star"}""", 1, true)]
    [InlineData("auth/restore_password", """{"userName":"dana"}""", 1, true)]
    [InlineData("password/restore_password password/restore_hint", """{"username":"dana","email":"d@home"}""", 1, true)]
    [InlineData("zone/headers events/list emoticon/list mission/get_data_lzs daily_bonus/status daily_bonus/claim blog/post report/can_report moderation/status auth/is_email_validated")]
    [InlineData("zone/get_lzs", """{"name":"viz-landing"}""")]
    [InlineData("avatar/get avatar/get_passport photo/get_user_photos", """{"guid":"ME"}""")]
    [InlineData("avatar/get_names avatar/get_visuals photo/get_profiles", """{"guids":["ME"]}""")]
    [InlineData("avatar/update avatar/update_delta", """{"avatar":{}}""")]
    [InlineData("avatar/update_appearance", """{"gender":"female","skinTone":2}""")]
    [InlineData("auth/upgrade_temporary", """{"username":"dana","password":"sea-star","gender":"female","skinTone":2}""")]
    [InlineData("item/get", """{"name":"shorts"}""")]
    [InlineData("item/get_batch", """{"names":["shorts","nothing"]}""")]
    [InlineData("custom_item/create", """{"baseItem":"tee-heart","layers":[{"texName":"dots","texOffset":{"x":0,"y":0},"texScale":{"x":1,"y":1}}],"icon":"/9gBAgM="}""")]
    [InlineData("custom_item/get", """{"itemId":"none","ownerId":"ME"}""", 404)]
    [InlineData("custom_item/delete", """{"itemId":"none"}""", 404)]
    [InlineData("catalog/get_lzs emoticon/get_catalog", """{"name":"none"}""", 404)]
    [InlineData("mail/list", """{"fromTime":0}""")]
    [InlineData("mail/send", """{"to":"ME","body":"D:hello:"}""")]
    [InlineData("mail/mark_read mail/delete photo/get photo/get_profile photo/delete", """{"guid":"none"}""", 404)]
    [InlineData("likes/status", """{"owner":"ME","category":"room","guid":"viz"}""")]
    [InlineData("likes/like likes/unlike", """{"owner":"ME","category":"room","guid":"viz"}""", 404)]
    [InlineData("report/report", """{"target":"ME","reason":1}""", 400)]
    [InlineData("moderation/report", """{"violation":"forbidden","message":"a b","word":"b","source":"chat"}""")]
    [InlineData("leaderboard/get", """{"game":"race","leaderboard":"alltime","sort":"aroundme","rows":10}""")]
    [InlineData("leaderboard/status", """{"guid":"ME","leaderboard":["race_alltime","race_timespan"]}""")]
    [InlineData("leaderboard/submit", """{"game":"race","score":5,"i":"00000000000000000000000000000000"}""", 400)]
    [InlineData("events/progress", """{"eventId":"none","missionName":"m","score":5}""", 404)]
    [InlineData("password/restore_password", """{"email":"d@home"}""", 8)]
    [InlineData("password/restore_hint", "{}", 1)]
    [InlineData("email/request_email_change", """{"password":"wrong","email":"d@home"}""", 1)]
    [InlineData("mpactivity/start", """{"activity":"race","zone":"viz-landing","zoneGroup":"viz","teams":[1,1]}""")]
    [InlineData("mpactivity/join", """{"id":1}""", 404)]
    [InlineData("mpactivity/leave")]
    public void EveryRequestIsAnswered(string names, string data = "{}", int? error = null, bool gateway = false)
    {
        foreach (var name in names.Split(' '))
        {
            var client = gateway ? m_world.Gateway() : m_world.Player();
            var reply = client.Ask(name, JsonNode.Parse(gateway ? data : data.Replace("ME", client.Avatar)));
            Assert.True(reply.AsObject().ContainsKey("data"));
            Assert.True(error == (int?)((string?)reply["type"] == "errorResponse" ? reply["data"]!["code"] : null), $"{name}: {reply.ToJsonString()}");
        }
        Assert.Empty(m_world.Log);
    }

    [Fact]
    public void ZonesAndMissionsComeCompressed()
    {
        var player = m_world.Player();
        var zone = JsonNode.Parse(LzString.Decompress((string)player.Ask("zone/get_lzs", new { name = "viz-landing" })["data"]!))!;
        Assert.StartsWith("[camera][state][position][x]", (string)zone["script"]!);
        var missions = JsonNode.Parse(LzString.Decompress((string)player.Get("mission/get_data_lzs")["mission"]!))!.AsArray();
        Assert.StartsWith("[goals][goal][guid]", (string)missions[0]!["script"]!);
    }

    [Fact]
    public void RequestsAreWorkedOffInOrder()
    {
        var gateway = m_world.Gateway();
        gateway.Received.Clear();
        m_world.HoldsWork = true;
        var ids = new[] { gateway.Request("auth/register_temporary", new { deviceId = "d" }), gateway.Request("auth/register_temporary", new { deviceId = "d" }), gateway.Request("realms/list") };
        Assert.Empty(gateway.Received);
        // Others don't wait for this one.
        m_world.Gateway().Get("realms/list");
        m_world.WorkAside();
        Assert.Equal(ids, gateway.Received.Select(reply => (int)reply["reqId"]!));
    }

    /// <summary>As when a whole world comes back at once: games ask again after 20 seconds, and only that may be worked on.</summary>
    [Fact]
    public void WhatNobodyWaitsForAnyMoreKeepsNobodyWaiting()
    {
        var gateway = m_world.Gateway();
        gateway.Received.Clear();
        m_world.HoldsWork = true;
        gateway.Request("auth/register_temporary", new { deviceId = "d" });
        m_world.Pass(TimeSpan.FromSeconds(20));
        gateway.Request("auth/register_temporary", new { deviceId = "d" });
        m_world.WorkAside();
        Assert.Equal(["errorResponse", "eventResponse"], gateway.Received.Select(static reply => (string)reply["type"]!));
    }

    [Theory]
    [InlineData("")]
    [InlineData("null")]
    [InlineData("[{}]")]
    [InlineData("{\"type\":5}")]
    [InlineData("{\"type\":\"eventRequest\"}")]
    [InlineData("{\"type\":\"eventRequest\",\"type\":\"time\"}")]
    [InlineData("{\"type\":\"eventRequest\",\"eventName\":\"avatar/get\",\"data\":{\"guid\":\"\\ud800\"}}")]
    [InlineData("{\"type\":\"eventRequest\",\"eventName\":\"avatar/get\",\"data\":{\"guid\":{}},\"reqId\":1e99}")]
    [InlineData("{\"type\":\"chat\",\"data\":\"{\"}")]
    public void AMessageWithoutSenseGetsAnError(string text)
    {
        var player = m_world.Player();
        player.Received.Clear();
        player.Send(text);
        var reply = Assert.Single(player.Received);
        // No request of the client has this number.
        Assert.Equal(("errorResponse", -1), ((string)reply["type"]!, (int)reply["reqId"]!));
        player.Get("blog/post");
        Assert.Empty(m_world.Log);
    }

    [Fact]
    public void AFloodEndsOnlyItsOwnConnection()
    {
        var (player, other) = (m_world.Player(), m_world.Player());
        for (var i = 0; i < 1000; i++)
            player.Send("""{"type":"time"}""");
        Assert.Equal(CloseCode.Kicked, player.Closed?.Code);
        Assert.Null(other.Closed);
        other.Get("blog/post");
    }

    [Fact]
    public void OnlyRoomsThatAreThereAreLiked()
    {
        var (owner, guest) = (m_world.Player(), m_world.Player());
        owner.Get("avatar/update_delta", new { avatar = new { rooms = """[{"zoneId":"viz-landing"}]""" } });
        guest.Get("likes/like", new { owner = owner.Avatar, category = "room", guid = "viz" });
        guest.Get("likes/like", new { owner = owner.Avatar, category = "room", guid = "viz" });
        Assert.Equal(1, (int)owner.Get("likes/status", new { owner = owner.Avatar, category = "room", guid = "viz" })["likes"]!);
        Assert.Equal(404, guest.Fail("likes/like", new { owner = owner.Avatar, category = "room", guid = "devad" }));
        Assert.Equal(404, guest.Fail("likes/like", new { owner = owner.Avatar, category = "hat", guid = "viz" }));
    }

    [Theory]
    [InlineData("he-IL", "חוף ויז", "מכנסי קיץ")]
    [InlineData("en-US", "Viz Beach", "Summer Shorts")]
    [InlineData(null, "Viz Beach", "Summer Shorts")]
    public void NamesComeInThePlayersLanguage(string? language, string zone, string item)
    {
        var player = m_world.Enter(m_world.Player().Login!, language: language);
        var header = player.Get("zone/headers").AsArray().Single(header => (string?)header!["name"] == "viz-landing")!.AsObject();
        Assert.Equal((zone, false), ((string)header["displayName"]!, header.ContainsKey("displayName.he")));
        Assert.Contains(zone, LzString.Decompress((string)player.Ask("zone/get_lzs", new { name = "viz-landing" })["data"]!));
        Assert.Equal(item, (string?)player.Get("item/get", new { name = "shorts" })["displayName"]);
        var design = player.Get("custom_item/create", new { baseItem = "shorts", layers = Array.Empty<int>(), icon = Convert.ToBase64String(s_picture) });
        Assert.Equal(item, (string?)player.Get("custom_item/get", new { itemId = (string)design["itemId"]!, ownerId = player.Avatar })["displayName"]);
    }

    [Fact]
    public void ANoticeReachesEverybodyWhoPlays()
    {
        var (gateway, player) = (m_world.Gateway(), m_world.Player());
        gateway.Received.Clear();
        m_world.Server.Announce("Hello", "The sun shines");
        Assert.Equal(("syspush", "Hello", "The sun shines"), ((string)player.Received[^1]["type"]!, (string)player.Received[^1]["title"]!, (string)player.Received[^1]["message"]!));
        Assert.Empty(gateway.Received);
    }

    [Fact]
    public void OthersSeeWhatOneWearsAndNoMore()
    {
        var (player, other) = (m_world.Player(), m_world.Player());
        player.Get("avatar/update_delta", new { avatar = new Dictionary<string, string> { ["inventory.wearable"] = """[{"guid":"jeans","equipped":true},{"guid":"shorts","equipped":false}]""" } });
        var look = Assert.Single(other.Get("avatar/get_visuals", new { guids = new[] { player.Avatar, player.Avatar, "nobody" } }).AsArray())!;
        Assert.Equal((player.Avatar, true, "jeans"), ((string)look["_id"]!, (bool)look["online"]!, (string)look["wearable"]!.AsArray().Single()!["guid"]!));
    }

    /// <summary>Only a picture or a whole avatar is long.</summary>
    [Theory]
    [InlineData(9_000, "realms/list", true, true)]
    [InlineData(60_000, "blog/post", false, false)]
    [InlineData(70_000, "blog/post", false, true)]
    [InlineData(300_000, "avatar/update_delta", false, false)]
    [InlineData(900_000, "avatar/update_delta", false, true)]
    [InlineData(8_000_000, "custom_item/create", false, false)]
    [InlineData(9_000_000, "custom_item/create", false, true)]
    public void NobodyTalksForTooLong(int length, string request, bool gateway, bool isThrownOut)
    {
        var client = gateway ? m_world.Gateway() : m_world.Player();
        client.Request(request, new { text = new string('x', length) });
        Assert.Equal(isThrownOut, client.Closed != null);
    }

    [Fact]
    public void ADamagedDatabaseIsSetAsideAndANewOneBegins()
    {
        var player = m_world.Player();
        m_world.KillAndRestart(DamageDatabase);
        Assert.Equal(1, m_world.Gateway().Fail("auth/login", new { username = "nobody", password = "sea-star" }));
        m_world.Player().Get("blog/post");
        Assert.NotEmpty(Directory.GetFiles(m_world.Data, "world.db.damaged-*"));
        Assert.Contains("a new world begins", Assert.Single(m_world.Log));
    }

    [Fact]
    public void ADamagedDatabaseIsAsItWasAtTheLastStart()
    {
        var player = m_world.Player();
        m_world.KillAndRestart();
        m_world.KillAndRestart(DamageDatabase);
        m_world.KillAndRestart(static folder =>
        {
            DamageDatabase(folder);
            File.WriteAllBytes(Path.Combine(folder, "world.db"), []);
        });
        m_world.Gateway().Get("auth/login", new { username = (string)player.Account!["username"]!, password = (string)player.Account["password"]! });
        Assert.Equal(2, m_world.Log.Count(static line => line.Contains("as it was when it was last copied")));
    }

    [Fact]
    public void ADamagedDatabaseCostsADayAndNotAllMonthsSinceTheStart()
    {
        var account = m_world.Player().Account;
        m_world.Pass(TimeSpan.FromDays(1.1));
        m_world.Server.Step();
        m_world.KillAndRestart(DamageDatabase);
        m_world.Gateway().Get("auth/login", account);
    }

    private static void DamageDatabase(string folder)
    {
        File.Delete(Path.Combine(folder, "world.db-wal"));
        File.WriteAllBytes(Path.Combine(folder, "world.db"), new byte[5000]);
    }

    /// <summary>What failed leaves no file, or the disk would stay full; and the log says why it failed.</summary>
    [Fact]
    public void AFullDiskIsFreeAgainWhenThereIsRoom()
    {
        var player = m_world.Player();
        byte[] photo = [0, 7, 0, .. Block(s_picture), .. Block([]), .. Block(s_picture)];
        var design = new { baseItem = "shorts", layers = Array.Empty<int>(), icon = Convert.ToBase64String(s_picture) };
        var stickers = new { avatar = new Dictionary<string, string> { ["inventory.emoticons"] = $"[{string.Join(',', Enumerable.Range(0, 5000).Select(static i => $"\"sticker{i}\""))}]" } };
        bool MayMake() => (string?)player.Ask("custom_item/create", design)["type"] == "eventResponse";
        m_world.Server.Database.Change("PRAGMA max_page_count = 1");
        for (var i = 0; i < 200; i++)
            player.Send(photo);
        Assert.Equal(0, player.Frames[^1][2]);
        var designs = Enumerable.Range(0, 200).TakeWhile(_ => MayMake()).Count();
        Assert.InRange(designs, 0, 199);
        Assert.Equal(500, player.Fail("avatar/update_delta", stickers));
        Assert.Equal(2 * player.Get("photo/get_user_photos", new { guid = player.Avatar }).AsArray().Count + designs, Directory.GetFiles(Path.Combine(m_world.Data, "photos")).Length);
        Assert.All(m_world.Log, static line => Assert.Contains("disk is full", line));

        m_world.Server.Database.Change("PRAGMA max_page_count = 100000");
        player.Send(photo);
        Assert.Equal(1, player.Frames[^1][2]);
        Assert.True(MayMake());
        player.Get("avatar/update_delta", stickers);
    }

    /// <summary>Else a name would be taken by nobody, or an avatar have no account.</summary>
    [Fact]
    public void ChangesThatBelongTogetherAllLastOrNone()
    {
        var (player, database) = (m_world.Player(), m_world.Server.Database);
        Assert.Throws<InvalidOperationException>(() => database.RunInTransaction(() =>
        {
            database.Change("DELETE FROM avatars");
            database.RunInTransaction(static () => throw new InvalidOperationException());
        }));
        player.Get("avatar/get", new { guid = player.Avatar });
    }

    /// <summary>Else whoever uploads enough of them closes the world, and the log takes the rest.</summary>
    [Fact]
    public void PicturesLeaveRoomForNewPlayers()
    {
        m_world.LeastFreeSpace = long.MaxValue;
        m_world.KillAndRestart();
        var player = m_world.Player();
        for (var i = 0; i < 20; i++)
        {
            player.Send([0, 7, 0, .. Block(s_picture), .. Block([]), .. Block(s_picture)]);
            Assert.Equal([0, 7, 0], player.Frames[^1]);
            Assert.Equal(507, player.Fail("custom_item/create", new { baseItem = "shorts", layers = Array.Empty<int>(), icon = Convert.ToBase64String(s_picture) }));
        }
        Assert.Empty(Directory.GetFiles(Path.Combine(m_world.Data, "photos")));
        Assert.Contains("nearly full", Assert.Single(m_world.Log));
    }

    [Fact]
    public void WhatWasAcknowledgedOutlivesTheServer()
    {
        var (player, friend) = (m_world.Player(), m_world.Player());
        var account = new { username = "dana", password = "sea-star", gender = "male", skinTone = 0 };
        player.Get("auth/upgrade_temporary", account);
        player.Get("avatar/update_delta", new { avatar = new Dictionary<string, string> { ["inventory.emoticons"] = """["smile"]""", ["zone"] = "\"viz-landing\"" } });
        player.Get("leaderboard/submit", new { game = "race", score = 12, i = ScoreSignature.Make((string)player.Login!["id"]!, player.Avatar, "race", 12) });
        player.Send([0, 7, 0, .. Block(s_picture), .. Block("[location]חוף ויז[/location]"u8), .. Block(s_picture)]);
        Assert.Equal([0, 7, 1], Assert.Single(player.Frames));
        friend.Get("mail/send", new { to = player.Avatar, body = "D:hello:" });

        m_world.KillAndRestart();
        player = m_world.Enter(m_world.Gateway().Get("auth/login", account));
        Assert.Equal("smile", (string?)player.Get("avatar/get", new { guid = player.Avatar })["inventory"]!["emoticons"]![0]);
        var row = player.Get("leaderboard/get", new { game = "race", leaderboard = "timespan", sort = "top", rows = 5 })[0]!;
        Assert.Equal((1, 12, player.Avatar), ((int)row["rank"]!, (int)row["score"]!, (string)row["avatar"]!));
        // Boards on which somebody is not yet are left out.
        var standing = Assert.Single(player.Get("leaderboard/status", new { guid = player.Avatar, leaderboard = new[] { "race_timespan", "other_alltime" } }).AsArray())!;
        Assert.Equal(("race_timespan", 1, 12), ((string)standing["leaderboard"]!, (int)standing["rank"]!, (int)standing["score"]!));
        Assert.Equal(friend.Avatar, (string?)player.Get("mail/list", new { fromTime = 0 })[0]!["from"]);
        var photo = player.Get("photo/get_user_photos", new { guid = player.Avatar })[0]!;
        Assert.Equal("[location]חוף ויז[/location]", (string?)photo["script"]);
        Assert.Equal(s_picture, File.ReadAllBytes(Path.Combine(m_world.Data, "photos", (string)photo["_id"]! + "_thumb")));
    }

    [Theory]
    [InlineData("D:hello:3", true)]
    [InlineData("C:look: a duck:0123456789abcdef", true)]
    [InlineData(":hello:", true)]
    [InlineData("hello", false)]
    [InlineData("D:hello", false)]
    [InlineData("X:hello:1", false)]
    [InlineData("D:hello:../1", false)]
    [InlineData("D::1", false)]
    [InlineData("D:you are stupid:1", false)]
    [InlineData("D:s t u p i d:1", false)]
    [InlineData("D:this line has far more than thirty letters:1", false)]
    public void LettersSayOnlyWhatMayBeSaid(string body, bool arrives)
    {
        var (player, friend) = (m_world.Player(), m_world.Player());
        var reply = (string?)player.Ask("mail/send", new { to = friend.Avatar, body })["type"];
        Assert.Equal(arrives, reply == "eventResponse");
        Assert.Equal(arrives ? 1 : 0, friend.Get("mail/list", new { fromTime = 0 }).AsArray().Count);
    }

    [Fact]
    public void WhoIsSilentOrWritesAllDayFloodsNobody()
    {
        var (player, friend) = (m_world.Player(), m_world.Player());
        for (var i = 0; i < 30; i++)
            player.Get("mail/send", new { to = friend.Avatar, body = ":hello:" });
        player.Fail("mail/send", new { to = friend.Avatar, body = ":hello:" });
        for (var i = 0; i < 3; i++)
            friend.Get("moderation/report", new { violation = "bad", message = "bad", word = "bad", source = "chat" });
        friend.Fail("mail/send", new { to = player.Avatar, body = ":hello:" });
        // Telling of somebody once more is no fault, and gives no other answer.
        player.Get("report/report", new { target = friend.Avatar, reason = 3 });
        player.Get("report/report", new { target = friend.Avatar, reason = 0 });
        player.Fail("report/report", new { target = friend.Avatar, reason = 4 });
    }

    /// <summary>As when a child moves it to see tomorrow's gift.</summary>
    [Fact]
    public void NobodyWaitsUntilTheDayOfAClockThatWasAhead()
    {
        m_world.Pass(TimeSpan.FromDays(40));
        var (player, friend) = (m_world.Player(), m_world.Player());
        for (var i = 0; i < 30; i++)
            player.Get("mail/send", new { to = friend.Avatar, body = ":hello:" });
        for (var i = 0; i < 3; i++)
            friend.Get("moderation/report", new { violation = "bad", message = "bad", word = "bad", source = "chat" });
        m_world.Gateway().Fail("auth/login", new { username = (string)friend.Account!["username"]!, password = "slip" });

        m_world.Pass(TimeSpan.FromDays(-40));
        player.Get("mail/send", new { to = friend.Avatar, body = ":hello:" });
        friend.Get("mail/send", new { to = player.Avatar, body = ":hello:" });
        Assert.Equal("None", (string?)friend.Get("moderation/report", new { violation = "bad", message = "bad", word = "bad", source = "chat" })["type"]);
        m_world.Gateway().Get("auth/login", friend.Account);
    }

    [Fact]
    public void NoMailIsMissedBetweenTwoLooks()
    {
        var player = m_world.Player();
        var known = 0L;
        foreach (var body in new[] { "D:one:", "D:two:" })
        {
            player.Get("mail/send", new { to = player.Avatar, body });
            var mail = Assert.Single(player.Get("mail/list", new { fromTime = known }).AsArray())!;
            Assert.Equal(body, (string?)mail["body"]);
            known = (long)mail["dateTime"]!;
        }
    }

    [Fact]
    public void AFullMailboxLetsTheOldestGoThatWasRead()
    {
        var (player, friend) = (m_world.Player(), m_world.Player());
        m_world.Server.Database.Change("""
            WITH RECURSIVE numbers(n) AS (SELECT 1 UNION ALL SELECT n + 1 FROM numbers WHERE n < 500)
            INSERT INTO mail (guid, sender, recipient, body, time) SELECT 'letter' || n, ?1, ?2, ':hello:', n FROM numbers
            """, friend.Avatar, player.Avatar);
        friend.Fail("mail/send", new { to = player.Avatar, body = ":new:" });
        player.Get("mail/mark_read", new { guid = "letter8" });
        player.Get("mail/mark_read", new { guid = "letter7" });
        friend.Get("mail/send", new { to = player.Avatar, body = ":new:" });
        var letters = player.Get("mail/list", new { fromTime = 0 }).AsArray();
        Assert.Equal((500, ":new:"), (letters.Count, (string?)letters[^1]!["body"]));
        Assert.DoesNotContain(letters, static letter => (string?)letter!["_id"] == "letter7");
    }

    [Fact]
    public void NobodyTouchesWhatIsAnothers()
    {
        var (player, other) = (m_world.Player(), m_world.Player());
        other.Get("mail/send", new { to = player.Avatar, body = "D:hello:" });
        player.Send([0, 1, 1, .. Block(s_picture)]);
        var mail = new { guid = (string)player.Get("mail/list", new { fromTime = 0 })[0]!["_id"]! };
        var photo = new { guid = (string)player.Get("photo/get_profile", new { guid = player.Avatar })["_id"]! };
        var design = player.Get("custom_item/create", new { baseItem = "shorts", layers = Array.Empty<int>(), icon = Convert.ToBase64String(s_picture) });

        foreach (var (name, data) in new (string, object)[] { ("mail/mark_read", mail), ("mail/delete", mail), ("photo/delete", photo), ("custom_item/delete", design) })
            Assert.Equal(404, other.Fail(name, data));
        other.Send([1, 2, .. Block(Encoding.UTF8.GetBytes(photo.guid)), .. Block([0xFF, 0xD8, 9])]);
        Assert.Equal(0, Assert.Single(other.Frames)[2]);
        Assert.Equal(s_picture, File.ReadAllBytes(Path.Combine(m_world.Data, "photos", photo.guid)));
        Assert.Empty(other.Get("mail/list", new { fromTime = 0 }).AsArray());

        player.Get("avatar/update_delta", new { avatar = new { friends = $$"""[{"guid":"{{other.Avatar}}"}]""", missions = """[{"guid":"m"}]""" } });
        var seen = other.Get("avatar/get", new { guid = player.Avatar }).AsObject();
        Assert.False(seen.ContainsKey("friends") || seen.ContainsKey("missions"));
        Assert.Single(player.Get("avatar/get", new { guid = player.Avatar })["friends"]!.AsArray());
    }

    /// <summary>Others read the record too: with a wrong kind of value in it they could not.</summary>
    [Theory]
    [InlineData("inventory.wearable", """[{"guid":"shorts","equipped":1}]""")]
    [InlineData("inventory.wearable", """[{"GUID":{}}]""")]
    [InlineData("inventory.room", """[{"guid":"chair","transform":{"translate":{"x":"far"}}}]""")]
    [InlineData("trackedEvents", """[{"name":"ftue","value":99999999999}]""")]
    [InlineData("levels", "{}")]
    [InlineData("levels", """[{"guid":"general","xp":101}]""")]
    [InlineData("levels", """[{"guid":"viz","xp":-1}]""")]
    [InlineData("levels", """[{"guid":"heaven","xp":1}]""")]
    [InlineData("currencies", """[{"guid":"coins","balance":-1}]""")]
    [InlineData("inventory.emoticons", "[null]")]
    [InlineData("achievementState", """[{"id":"first","type":"grow-wings","index":0}]""")]
    [InlineData("achievementState", """[{"id":"first","index":0}]""")]
    [InlineData("achievementState", """[{"type":"send-mail","count":"many"}]""")]
    [InlineData("achievementState", """[{"type":"daily-login","lastLogin":"soon"}]""")]
    [InlineData("rooms", "[null]")]
    [InlineData("rooms", """[{"zoneId":"nowhere"}]""")]
    [InlineData("rooms", """[{"zoneId":"viz-landing"},{"zoneId":"viz-landing"}]""")]
    [InlineData("zone", "\"nowhere\"")]
    [InlineData("name", "\"admin\"")]
    [InlineData("_id", "\"me\"")]
    [InlineData("currencies", "[")]
    public void AnUnfitSectionChangesNothing(string section, string content)
    {
        var player = m_world.Player();
        var before = player.Get("avatar/get", new { guid = player.Avatar }).ToJsonString();
        player.Fail("avatar/update_delta", new { avatar = new Dictionary<string, string> { ["completedAchievements"] = """["first"]""", [section] = content } });
        Assert.Equal(before, player.Get("avatar/get", new { guid = player.Avatar }).ToJsonString());
    }

    [Theory]
    [InlineData("http://192.168.1.20:5000", "192.168.1.20", 5000)]
    [InlineData("http://living-room", "living-room", 80)]
    [InlineData("http://[fd00::20]:5000", "[fd00::20]", 5000)]
    [InlineData("https://world.example", "world.example", 443)]
    public void WhateverIsGivenOutLeadsBackTheWayTheClientCame(string baseUrl, string host, int port)
    {
        var resident = m_world.Player();
        byte[] photo = [0, 7, 0, .. Block(s_picture), .. Block([]), .. Block(s_picture)];
        resident.Send(photo);
        var design = resident.Get("custom_item/create", new { baseItem = "shorts", layers = Array.Empty<int>(), icon = Convert.ToBase64String(s_picture) });

        m_world.BaseUrl = baseUrl;
        var gateway = m_world.Gateway();
        Assert.Equal($"{baseUrl}/pages/update", (string?)gateway.Received[0]["store"]);
        Assert.Equal(baseUrl, (string?)gateway.Get("assets/manifest")["cdn"]);
        var realm = gateway.Get("realms/list")[0]!;
        Assert.Equal((host, port), ((string)realm["ip"]!, (int)realm["port"]!));
        var visitor = m_world.Player();
        var album = visitor.Get("photo/get_user_photos", new { guid = resident.Avatar })[0]!;
        Assert.Equal($"{baseUrl}/photos/{album["_id"]}", (string?)album["url"]);
        Assert.Equal($"{baseUrl}/photos/{design["itemId"]}", (string?)visitor.Get("custom_item/get", new { itemId = (string)design["itemId"]!, ownerId = resident.Avatar })["customIcon"]);
    }

    private static byte[] Block(ReadOnlySpan<byte> bytes) => [.. BitConverter.GetBytes(bytes.Length), .. bytes];
}

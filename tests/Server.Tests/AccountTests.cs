using System.Text;
using System.Text.Json.Nodes;
using System.Text.RegularExpressions;
using Nuvra.Protocol;

namespace Nuvra.Server.Tests;

public sealed class AccountTests : IDisposable
{
    private readonly TestWorld m_world = new();

    public void Dispose() => m_world.Dispose();

    [Fact]
    public void ANewDeviceGetsAnAvatarThatCanPlay()
    {
        var gateway = m_world.Gateway();
        Assert.Equal("connectAccept", (string?)gateway.Received[0]["type"]);
        var account = gateway.Get("auth/register_temporary", new { deviceId = "new" });
        var login = gateway.Get("auth/login", new { username = (string)account["username"]!, password = (string)account["password"]! });
        var realm = gateway.Get("realms/list")[0]!;
        var player = m_world.Enter(login, (string)realm["name"]!);

        Assert.Equal("connectAccept", (string?)player.Received[0]["type"]);
        Assert.Equal(CloseCode.ChangeServer, gateway.Closed?.Code);
        var avatar = player.Get("avatar/get", new { guid = player.Avatar });
        Assert.Contains(player.Get("zone/headers").AsArray(), zone => (string?)zone!["name"] == (string?)avatar["zone"]);
        var clothes = avatar["inventory"]!["wearable"]!.AsArray().Select(entry => (string)entry!["guid"]!).ToArray();
        Assert.Equal(clothes.Length, player.Get("item/get_batch", new { names = clothes }).AsArray().Count);
        Assert.Equal(["Bracelet", "Hair", "LowerBody", "Shoes", "TopBody"], clothes.Select(name => (string)player.Get("item/get", new { name })["typeData"]!["slot"]!).Order());
        Assert.Equal(1, (int)m_world.Gateway().Get("realms/list")[0]!["numPlayers"]!);
    }

    /// <summary>When many come at once, all would hear of the same last place.</summary>
    [Fact]
    public void WhoIsToldOfAFreePlaceGetsIt()
    {
        var realms = (List<Realm>)m_world.Server.World.Realms;
        realms[0] = realms[0] with { MaxNumPlayers = 1 };
        (JsonNode Login, string Realm) Choose()
        {
            var gateway = m_world.Gateway();
            var account = gateway.Get("auth/register_temporary", new { deviceId = "new" });
            var login = gateway.Get("auth/login", new { username = (string)account["username"]!, password = (string)account["password"]! });
            return (login, (string)gateway.Get("realms/list").AsArray().First(static realm => (int)realm!["numPlayers"]! < (int)realm["maxNumPlayers"]!)!["name"]!);
        }
        int CountOpen() => m_world.Gateway().Get("realms/list").AsArray().Count;
        Assert.Equal(3, CountOpen());
        var (first, second) = (Choose(), Choose());
        // For the full one another opens.
        Assert.Equal(4, CountOpen());
        Assert.Equal((realms[0].Name, realms[1].Name), (first.Realm, second.Realm));
        Assert.Equal(CloseCode.ChangeServer, m_world.Enter(second.Login, first.Realm).Closed?.Code);
        Assert.Null(m_world.Enter(second.Login, second.Realm).Closed);
        Assert.Null(m_world.Enter(first.Login, first.Realm).Closed);
    }

    [Fact]
    public void NewAvatarsAndThoseOfEarlierDaysHaveFurnitureAndStickers()
    {
        var folder = Directory.CreateDirectory(Path.Combine(m_world.Data, "..", "furnished")).FullName;
        foreach (var file in Directory.EnumerateFiles(m_world.World, "*", SearchOption.AllDirectories))
        {
            var copy = Path.Combine(folder, Path.GetRelativePath(m_world.World, file));
            Directory.CreateDirectory(Path.GetDirectoryName(copy)!);
            File.Copy(file, copy);
        }
        File.WriteAllText(Path.Combine(folder, "items", "chairs.json"), """[{"_id":"chair-1","name":"chair-1","type":"Room"}]""");
        File.WriteAllText(Path.Combine(folder, "stickers.json"), """[{"_id":"s","name":"emoticon_1"}]""");
        var settings = Path.Combine(folder, "new-avatar.json");
        m_world.World = folder;
        Begin(new JsonArray(), new JsonArray());
        var old = m_world.Player();
        Begin(new JsonArray("chair-1"), new JsonArray("emoticon_1"));

        // They are given once, however often one comes.
        m_world.Enter(m_world.Gateway().Get("auth/login", old.Account!));
        foreach (var player in new[] { m_world.Enter(m_world.Gateway().Get("auth/login", old.Account!)), m_world.Player() })
        {
            var inventory = player.Get("avatar/get", new { guid = player.Avatar })["inventory"]!;
            Assert.Equal("""[{"guid":"chair-1","placed":false}]""", inventory["room"]!.ToJsonString());
            foreach (var list in new[] { "emoticons", "emoticonbar" })
                Assert.Single(inventory[list]!.AsArray(), static sticker => (string?)sticker == "emoticon_1");
        }

        void Begin(JsonArray furniture, JsonArray stickers)
        {
            var beginning = JsonNode.Parse(File.ReadAllText(settings))!;
            (beginning["furniture"], beginning["stickers"]) = (furniture, stickers);
            File.WriteAllText(settings, beginning.ToJsonString());
            m_world.KillAndRestart();
        }
    }

    [Fact]
    public void GuessingPasswordsTakesLongerAndLonger()
    {
        var gateway = m_world.Gateway();
        gateway.Get("auth/register", new { username = "dana", password = "sea-star", gender = "female", skinTone = 0 });
        for (var i = 0; i < 8; i++)
        {
            Assert.Equal(1, gateway.Fail("auth/login", new { username = "dana", password = $"guess{i}" }));
            m_world.Pass(TimeSpan.FromSeconds(1));
        }
        // By now even the right one has to wait, also from elsewhere.
        Assert.Equal(1, m_world.Gateway().Fail("auth/login", new { username = "Dana", password = "sea-star" }));
        m_world.Pass(TimeSpan.FromMinutes(5));
        ComeFromHerComputer();
        gateway.Get("auth/login", new { username = "Dana", password = "sea-star" });

        // From now on her own computer lets her in, however much somebody else guesses.
        var stranger = m_world.Gateway();
        for (var i = 0; i < 30; i++)
            stranger.Fail("auth/login", new { username = "dana", password = $"guess{i}" });
        stranger.Fail("auth/login", new { username = "dana", password = "sea-star" });
        ComeFromHerComputer();
        gateway.Get("auth/login", new { username = "dana", password = "sea-star" });

        void ComeFromHerComputer()
        {
            gateway = m_world.Gateway();
            gateway.Get("auth/is_device_blacklisted", new { deviceId = "hers" });
        }
    }

    [Fact]
    public void ADeviceGetsOnlySomeNewAvatarsADay()
    {
        int Register() => Enumerable.Range(0, 30).Count(_ => (string?)m_world.Gateway().Ask("auth/register_temporary", new { deviceId = "d" })["type"] == "eventResponse");
        Assert.Equal(20, Register());
        m_world.Gateway().Get("auth/register_temporary", new { deviceId = "another" });
        m_world.Pass(TimeSpan.FromDays(1));
        Assert.Equal(20, Register());
    }

    [Fact]
    public void ALoginEnds()
    {
        var gateway = m_world.Gateway();
        var account = gateway.Get("auth/register_temporary", new { deviceId = "d" });
        JsonNode LogIn() => gateway.Get("auth/login", new { username = (string)account["username"]!, password = (string)account["password"]! });

        var first = LogIn();
        var second = LogIn();
        Assert.Equal(CloseCode.Kicked, m_world.Enter(first).Closed?.Code);
        var stranger = m_world.Player();
        second["avatar"] = stranger.Avatar;
        Assert.Equal(CloseCode.Kicked, m_world.Enter(second).Closed?.Code);

        var third = LogIn();
        var player = m_world.Enter(third);
        Assert.Null(player.Closed);
        var again = m_world.Enter(third);
        Assert.Equal(CloseCode.ConnectedElsewhere, player.Closed?.Code);
        m_world.Pass(TimeSpan.FromMilliseconds((double)third["lifetime"]!));
        Assert.Equal(CloseCode.Kicked, m_world.Enter(third).Closed?.Code);
        Assert.Null(again.Closed);
        m_world.Server.Step();
        Assert.Equal(CloseCode.Inactive, again.Closed?.Code);
    }

    [Theory]
    [InlineData("x", 2)]
    [InlineData("dana!", 2)]
    [InlineData("stupid7", 2)]
    [InlineData("ad-min", 2)]
    [InlineData("stuupid", 2)]
    [InlineData("0541234567", 2)]
    [InlineData("dropdead", 2)]
    [InlineData("see me at six", 2)]
    [InlineData("תתאבד", 2)]
    [InlineData("sh1t", 2)]
    [InlineData("ז0נה", 2)]
    [InlineData("boobsא", 2)]
    [InlineData("grape7", null)]
    [InlineData("dаna", 2)] // with a Cyrillic letter
    [InlineData(" dana", 2)]
    [InlineData("Dana", 7)]
    [InlineData("דנה", null)]
    [InlineData("Shitrit", null)]
    [InlineData("lipshitz", null)]
    [InlineData("dana 2", null)]
    public void NamesAreDecentAndTheirOwners(string name, int? code)
    {
        var gateway = m_world.Gateway();
        gateway.Get("auth/register", new { username = "dana", password = "sea-star", gender = "female", skinTone = 0 });
        var reply = gateway.Ask("auth/validate_username", new { username = name });
        Assert.Equal(code, (int?)reply["data"]?["code"]);
        if (code == 7)
            foreach (var free in JsonNode.Parse((string)reply["data"]!["msg"]!)!.AsArray())
                gateway.Get("auth/validate_username", new { username = (string)free! });
    }

    [Fact]
    public void AChosenNameKeepsTheAvatar()
    {
        var player = m_world.Player();
        player.Get("avatar/update_delta", new { avatar = new { currencies = """[{"guid":"coins","balance":77}]""" } });
        player.Get("auth/upgrade_temporary", new { username = "noa", password = "sea-star", gender = "female", skinTone = 2 });
        var login = m_world.Gateway().Get("auth/login", new { username = "noa", password = "sea-star" });
        Assert.Equal(player.Avatar, (string?)login["avatar"]);
        var avatar = m_world.Enter(login).Get("avatar/get", new { guid = player.Avatar });
        Assert.Equal(("noa", "Female", 77), ((string)avatar["name"]!, (string)avatar["gender"]!, (int)avatar["currencies"]![0]!["balance"]!));
        var wardrobe = avatar["inventory"]!["wearable"]!.AsArray().Select(static entry => (string?)entry!["guid"]).ToList();
        Assert.All(m_world.Server.World.NewAvatar.FirstClothes["Female"], choice => Assert.Single(choice, item => wardrobe.Contains(item)));
    }

    /// <summary>The answer may never reach the device, which then knows only its old name and password.</summary>
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void AChosenNameCostsNobodyTheAvatar(bool keepsName)
    {
        var gateway = m_world.Gateway();
        var old = gateway.Get("auth/register_temporary", new { deviceId = "d" });
        var oldName = (string)old["username"]!;
        var chosen = new { username = keepsName ? oldName : "noa", password = "sea-star", gender = "female", skinTone = 2 };
        JsonNode LogIn(JsonNode account) => m_world.Gateway().Get("auth/login", account);
        var player = m_world.Enter(LogIn(old));
        var avatar = player.Avatar;
        player.Get("auth/upgrade_temporary", chosen);

        player = m_world.Enter(LogIn(old));
        AssertIsRegistered();
        if (!keepsName)
            Assert.Equal(7, m_world.Gateway().Fail("auth/validate_username", new { username = oldName }));
        // Asked again, it is done again.
        player.Get("auth/upgrade_temporary", chosen);
        // A game that did not hear of it saves what it knew.
        player.Get("avatar/update_delta", new { avatar = new { trackedEvents = """[{"name":"avatar_registered","value":0}]""" } });

        player = m_world.Enter(LogIn(new JsonObject { ["username"] = chosen.username, ["password"] = chosen.password }));
        Assert.Equal(avatar, player.Avatar);
        AssertIsRegistered();
        Assert.Equal(1, m_world.Gateway().Fail("auth/login", old));
        Assert.Equal(400, player.Fail("auth/upgrade_temporary", chosen));

        void AssertIsRegistered() => Assert.Contains(
            player.Get("avatar/get", new { guid = avatar })["trackedEvents"]!.AsArray(), known => (string?)known!["name"] == "avatar_registered" && (int)known["value"]! == 1);
    }

    [Fact]
    public void ALostPasswordIsReplacedByTheOneInTheLetter()
    {
        var gateway = m_world.Gateway();
        gateway.Get("auth/register", new { username = "dana", password = "sea-star", gender = "female", skinTone = 0 });
        var login = gateway.Get("auth/login", new { username = "dana", password = "sea-star" });
        Assert.Equal(8, gateway.Fail("password/restore_password", new { username = "dana", email = "d@home" }));
        var player = m_world.Enter(login);
        Assert.Equal("PasswordValidationError", (string?)player.Ask("email/request_email_change", new { password = "wrong", email = "d@home" })["data"]!["msg"]);
        player.Get("email/request_email_change", new { password = "sea-star", email = "d@family.home" });
        Assert.Equal("d***@f***.home", (string?)player.Get("password/restore_hint")["hint"]);
        player.Get("email/request_email_change", new { password = "sea-star", email = "d@home" });

        gateway = m_world.Gateway();
        Assert.Equal(3, gateway.Fail("password/restore_password", new { username = "dana", email = "x@home" }));
        gateway.Get("password/restore_password", new { username = "dana", email = "d@home" });
        var letter = File.ReadAllText(Assert.Single(Directory.GetFiles(m_world.Data, "*.txt", SearchOption.AllDirectories)));
        var sent = Regex.Match(letter, "for you: (.*)").Groups[1].Value;
        Assert.DoesNotContain(m_world.Log, line => line.Contains(sent));

        // Whoever asked, the old one still works until the new one was used.
        gateway.Get("auth/login", new { username = "dana", password = "sea-star" });
        gateway.Get("auth/login", new { username = "dana", password = sent });
        Assert.Equal(1, gateway.Fail("auth/login", new { username = "dana", password = "sea-star" }));

        // It is a password like any other now, and lies nowhere to be read.
        m_world.Pass(TimeSpan.FromDays(1.1));
        m_world.Server.Step();
        Assert.Empty(Directory.GetFiles(m_world.Data, "*.txt", SearchOption.AllDirectories));
    }

    /// <summary>Whoever has a child's address can write to it past all filters.</summary>
    [Fact]
    public void NobodyFindsOutAnAddressByTrying()
    {
        var gateway = ComeFrom("hers");
        gateway.Get("auth/register", new { username = "dana", password = "sea-star", gender = "female", skinTone = 0 });
        m_world.Enter(gateway.Get("auth/login", new { username = "dana", password = "sea-star" })).Get("email/request_email_change", new { password = "sea-star", email = "dana30@home" });

        var stranger = ComeFrom("another");
        for (var i = 0; i < 30; i++)
            stranger.Fail("password/restore_password", new { username = "dana", email = $"dana{i}@home" });
        Assert.Equal(429, stranger.Fail("password/restore_password", new { username = "dana", email = "dana30@home" }));

        // Her own computer still has a letter sent, also after many wrong passwords.
        gateway = ComeFrom("hers");
        for (var i = 0; i < 10; i++)
            gateway.Fail("auth/login", new { username = "dana", password = $"guess{i}" });
        gateway.Get("password/restore_password", new { username = "dana", email = "dana30@home" });

        TestClient ComeFrom(string device)
        {
            var client = m_world.Gateway();
            client.Get("auth/is_device_blacklisted", new { deviceId = device });
            return client;
        }
    }

    [Fact]
    public void ALetterToWhoGaveUpANameDoesNotOpenTheAvatarOfItsNextOwner()
    {
        var before = m_world.Player();
        before.Get("auth/upgrade_temporary", new { username = "dana", password = "sea-star", gender = "female", skinTone = 0 });
        before.Get("email/request_email_change", new { password = "sea-star", email = "d@home" });
        m_world.Gateway().Get("auth/restore_password", new { userName = "dana" });
        var letter = File.ReadAllText(Assert.Single(Directory.GetFiles(m_world.Data, "*.txt", SearchOption.AllDirectories)));
        before.Get("auth/upgrade_temporary", new { username = "noa", password = "sea-star", gender = "female", skinTone = 0 });

        var gateway = m_world.Gateway();
        gateway.Get("auth/register", new { username = "dana", password = "melon77", gender = "female", skinTone = 0 });
        Assert.Equal(1, gateway.Fail("auth/login", new { username = "dana", password = Regex.Match(letter, "for you: (.*)").Groups[1].Value }));
        gateway.Get("auth/login", new { username = "dana", password = "melon77" });
    }

    /// <summary>Work on passwords can be kept waiting, until somebody else has the name.</summary>
    [Fact]
    public void WhoGivesUpANameMeanwhileGetsIntoNobodyElsesAvatar()
    {
        var before = m_world.Player();
        before.Get("auth/upgrade_temporary", new { username = "dana", password = "sea-star", gender = "female", skinTone = 0 });
        before.Get("email/request_email_change", new { password = "sea-star", email = "d@home" });
        m_world.HoldsWork = true;
        var (login, restore) = (m_world.Gateway(), m_world.Gateway());
        login.Request("auth/login", new { username = "dana", password = "sea-star" });
        restore.Request("auth/restore_password", new { userName = "dana" });
        m_world.HoldsWork = false;
        before.Get("auth/upgrade_temporary", new { username = "noa", password = "sea-star", gender = "female", skinTone = 0 });
        m_world.Gateway().Get("auth/register", new { username = "dana", password = "melon77", gender = "female", skinTone = 0 });
        m_world.WorkAside();

        Assert.Equal(before.Avatar, (string?)login.Received[^1]["data"]!["avatar"]);
        var letter = File.ReadAllText(Assert.Single(Directory.GetFiles(m_world.Data, "*.txt", SearchOption.AllDirectories)));
        Assert.Equal(1, m_world.Gateway().Fail("auth/login", new { username = "dana", password = Regex.Match(letter, "for you: (.*)").Groups[1].Value }));
    }

    /// <summary>Games hear that too many come at once, or give up, and ask again. None of that is a guess, or a new avatar.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void ASchoolThatWaitedInVainMayTryAgain(bool givesUp)
    {
        const string school = "10.0.0.7";
        var dana = new { username = "dana", password = "melon77" };
        m_world.Gateway().Get("auth/register", new { username = "dana", password = "melon77", gender = "female", skinTone = 0 });
        for (var i = 0; i < 12; i++)
        {
            m_world.HoldsWork = true;
            var children = Enumerable.Range(0, 61).Select(_ => m_world.Gateway(school)).ToList();
            children[0].Request("auth/login", dana);
            foreach (var child in children[1..31])
                child.Request("auth/login", new { username = "noa", password = "melon77" });
            foreach (var child in children[31..])
                child.Request("auth/register_temporary", new { deviceId = $"tablet {children.IndexOf(child)}" });
            m_world.Pass(TimeSpan.FromSeconds(16));
            if (givesUp)
                children.ForEach(static child => child.Leave());
            m_world.WorkAside();
            Assert.All(children, child => Assert.Equal(givesUp ? null : 503, (int?)child.Received[^1]["data"]?["code"]));
            children.ForEach(static child => child.Leave());
        }
        m_world.HoldsWork = false;
        m_world.Gateway(school).Get("auth/login", dana);
        m_world.Gateway(school).Get("auth/register_temporary", new { deviceId = "tablet 31" });
    }

    [Fact]
    public void TheBannedAndTheOutdatedStayOutside()
    {
        var player = m_world.Player();
        var until = m_world.Server.NowMilliseconds + 60_000;
        m_world.Server.Database.Change("UPDATE accounts SET bannedUntil = ?1", until);
        m_world.Server.Step();
        Assert.Equal((CloseCode.Banned, $"{until}"), player.Closed);
        Assert.Equal((CloseCode.Banned, $"{until}"), m_world.Enter(player.Login!).Closed);
        // Whoever takes a ban away by emptying its field leaves a text there, or nothing at all.
        foreach (var empty in (string[])["''", "NULL"])
        {
            m_world.Server.Database.Change($"UPDATE accounts SET bannedUntil = {empty}");
            player = m_world.Enter(player.Login!);
            m_world.Pass(TimeSpan.FromSeconds(20));
            m_world.Server.Step();
            Assert.Null(player.Closed);
        }

        TestClient Knock(string version, int fingerprint) => new(m_world.Server, "/gateway", new Dictionary<string, string>
        {
            ["x-nuvra-version"] = version, ["x-nuvra-fingerprint"] = Convert.ToBase64String(new byte[fingerprint]),
        });
        Assert.Equal((CloseCode.UpdateRequired, "http://127.0.0.1:5000/pages/update"), Knock("1.3.49", 18).Closed);
        Assert.Equal(CloseCode.Kicked, Knock("1.3.50", 17).Closed?.Code);
        Assert.Equal(CloseCode.Kicked, new TestClient(m_world.Server, "/" + Convert.ToBase64String(Encoding.UTF8.GetBytes("a|b")), []).Closed?.Code);
    }
}

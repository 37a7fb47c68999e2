using System.Buffers.Text;
using System.Diagnostics;
using System.Text;
using System.Text.Json;
using Nuvra.Server;

namespace Nuvra.Bench;

/// <summary>What all players of a scene share: where they are, and what is measured.</summary>
/// <param name="Address">Host and port of the server.</param>
/// <param name="RoomSize">So many meet in one place.</param>
internal sealed record CrowdScene(string Address, int RoomSize)
{
    private static readonly string[] s_zones = [.. from city in new[] { "viz", "london", "kruger", "devad", "ruvuzizur", "hollywood" } from place in new[] { "landing", "room-1", "room-2", "room-3" } select $"{city}-{place}"];

    private readonly Dictionary<(string Realm, string Zone), int> m_rooms = [];

    /// <summary>From a player's step until another one hears of it.</summary>
    public Histogram Moves { get; } = new();

    public Histogram Answers { get; } = new();

    /// <summary>From the first connection until the player stands in the world.</summary>
    public Histogram Logins { get; } = new();

    /// <summary>What went wrong, and how often.</summary>
    public Dictionary<string, int> Faults { get; } = [];

    /// <summary>Takes a place in the first room that is not full.</summary>
    public string FindZone(string realm, string? except)
    {
        lock (m_rooms)
        {
            var zone = s_zones.FirstOrDefault(zone => zone != except && m_rooms.GetValueOrDefault((realm, zone)) < RoomSize) ?? s_zones[0];
            m_rooms[(realm, zone)] = m_rooms.GetValueOrDefault((realm, zone)) + 1;
            return zone;
        }
    }

    public void LeaveZone(string realm, string zone)
    {
        lock (m_rooms)
            m_rooms[(realm, zone)]--;
    }

    public void Note(Exception fault)
    {
        lock (Faults)
            Faults[fault.Message] = Faults.GetValueOrDefault(fault.Message) + 1;
    }
}

/// <summary>
/// Somebody who plays, as a server sees it: asks for all that a game asks for, walks twice a second, talks every 10 seconds,
/// saves every 30 and goes elsewhere every 3 minutes.
/// </summary>
/// <param name="number">Each has another one.</param>
/// <param name="scene">Where it plays.</param>
/// <param name="isNew">The server gives it a name and a password.</param>
internal sealed class CrowdPlayer(int number, CrowdScene scene, bool isNew)
{
    /// <summary>Of all who have played before.</summary>
    public const string FirstPassword = "crowded1";

    private static readonly TimeSpan s_step = TimeSpan.FromSeconds(0.5);

    /// <summary>Until a child has read what is wrong, and tries again.</summary>
    private static readonly TimeSpan s_reading = TimeSpan.FromSeconds(3);

    private static readonly string[] s_lines = ["hello everybody!", "who wants to play with me?", "i like your hat", "come to the beach", "let us dance", "what a nice day!"];

    // As long as after a first evening.
    private static readonly string s_missions = JsonSerializer.Serialize(Enumerable.Range(0, 25).Select(static i => new { guid = $"story-{i}", state = "Claimed", replaced = false, goals = Array.Empty<string>(), score = 0, startTime = 0 }));
    private static readonly string s_achievements = JsonSerializer.Serialize(Enumerable.Range(0, 110).Select(static i => new { count = 0, id = $"achievement-{i}", type = "play-game", index = 0 }));

    private readonly Random m_random = new(number);
    private readonly string m_home = $"10.{number >> 16}.{number >> 8 & 255}.{number & 255}";
    private string? m_name = isNew ? null : NameOf(number);
    private string m_password = FirstPassword;
    private GameLink? m_link;
    private string m_avatar = "";
    private string m_realm = "";
    private string? m_zone;
    private int m_target;
    private int m_isThere;
    private TaskCompletionSource m_welcome = new();

    public static string NameOf(int number) => $"crowd{number}";

    /// <summary>Comes into the world, however often it takes, and plays there until <see cref="Leave"/>.</summary>
    public async Task Enter()
    {
        while (true)
            try
            {
                var start = Stopwatch.GetTimestamp();
                await LogIn();
                await Arrive();
                scene.Logins.Add(Stopwatch.GetElapsedTime(start));
                m_isThere = 1;
                _ = Play(m_link!);
                return;
            }
            catch (Exception fault)
            {
                scene.Note(fault);
                Leave();
                await Task.Delay(s_reading);
            }
    }

    /// <summary>False for somebody who is just coming, maybe anew since the connection broke.</summary>
    public bool TryLeave()
    {
        if (Interlocked.Exchange(ref m_isThere, 0) == 0)
            return false;
        Leave();
        return true;
    }

    public void Leave()
    {
        m_link?.Dispose();
        m_link = null;
        if (m_zone != null)
            scene.LeaveZone(m_realm, m_zone);
        m_zone = null;
    }

    private async Task LogIn()
    {
        using var gateway = await GameLink.Open($"{scene.Address}/gateway", m_home, static _ => { }, scene.Answers);
        await gateway.Ask("assets/manifest");
        await gateway.Ask("dictionary/list");
        await gateway.Ask("auth/is_device_blacklisted", new { deviceId = m_home });
        if (m_name == null)
        {
            var account = await gateway.Ask("auth/register_temporary", new { deviceId = m_home });
            (m_name, m_password) = (account.GetProperty("username").GetString()!, account.GetProperty("password").GetString()!);
        }
        var login = await Authenticate(gateway);
        m_avatar = login.GetProperty("avatar").GetString()!;
        // The fullest one that has room.
        static int Players(JsonElement realm) => realm.GetProperty("numPlayers").GetInt32();
        m_realm = (await gateway.Ask("realms/list")).EnumerateArray().Where(static realm => Players(realm) < realm.GetProperty("maxNumPlayers").GetInt32()).MaxBy(Players).GetProperty("name").GetString()!;
        var pass = Convert.ToBase64String(Encoding.UTF8.GetBytes($"{m_avatar}|{login.GetProperty("id").GetString()}|{m_realm}"));
        m_link = await GameLink.Open($"{scene.Address}/{pass}", m_home, Hear, scene.Answers);
    }

    /// <summary>A game shows the login again when it has waited too long.</summary>
    private async Task<JsonElement> Authenticate(GameLink gateway)
    {
        while (true)
            try
            {
                return await gateway.Ask("auth/login", new { username = m_name, password = m_password });
            }
            catch (Exception fault) when (fault is TimeoutException or RefusedException)
            {
                scene.Note(fault);
                await Task.Delay(s_reading);
            }
    }

    private async Task Arrive()
    {
        foreach (var (name, data) in new (string, object?)[]
        {
            ("zone/headers", null), ("emoticon/list", null), ("emoticon/get_catalog", new { name = "emoticons_album" }), ("item/get_batch", new { names = new[] { "star-glasses", "backpack", "viking-helmet", "wizard-hat" } }),
            ("auth/is_email_validated", null), ("avatar/get", new { guid = m_avatar }), ("photo/get_profiles", new { guids = new[] { m_avatar } }), ("daily_bonus/status", null),
            ("item/get_batch", new { names = new[] { "hair-ponytail", "sailor-shirt", "shorts", "ballet-slippers", "yo-yo" } }), ("moderation/status", null), ("mission/get_data_lzs", null),
            ("avatar/update_delta", new { avatar = new { missions = s_missions } }), ("photo/get_user_photos", new { guid = m_avatar }), ("events/list", null),
            ("avatar/update_delta", new { avatar = new { trackedEvents = """[{"name":"ftue","value":1}]""" } }), ("avatar/update_delta", new { avatar = new { eventMissions = "[]" } }),
            ("likes/status", new { owner = m_avatar, category = "room", guid = "viz" }), ("zone/get_lzs", new { name = "viz-landing" }),
            ("avatar/update_delta", new { avatar = new { achievementState = s_achievements } }), ("catalog/get_lzs", new { name = "viz-pop-up" }),
            ("avatar/update_delta", new { avatar = new { levels = """[{"guid":"general","xp":1.0}]""" } }), ("daily_bonus/claim", null),
        })
            await m_link!.Ask(name, data);
        await Go();
    }

    private async Task Go()
    {
        var left = m_zone;
        if (left != null)
            scene.LeaveZone(m_realm, left);
        m_zone = scene.FindZone(m_realm, except: left);
        m_welcome = new(TaskCreationOptions.RunContinuationsAsynchronously);
        await m_link!.Tell(new { message = "join", roomId = $"_{m_zone}" });
        await m_welcome.Task.WaitAsync(TimeSpan.FromSeconds(20));
    }

    private async Task Play(GameLink link)
    {
        try
        {
            using var timer = new PeriodicTimer(s_step);
            await Task.Delay(s_step * m_random.NextDouble());
            for (var step = m_random.Next(1, 360); await timer.WaitForNextTickAsync() && link == m_link; step++)
            {
                m_target++;
                await link.Tell(Walk());
                if (step % 20 == 0)
                    await link.Tell(new { message = "chat", text = s_lines[m_random.Next(s_lines.Length)] });
                if (step % 60 == 0)
                    await link.Ask("avatar/update_delta", new { avatar = new { achievementState = s_achievements } });
                if (step % 360 == 0)
                    await Go();
            }
        }
        catch (Exception fault)
        {
            if (link != m_link || !TryLeave())
                return;
            scene.Note(fault);
            await Task.Delay(s_reading);
            await Enter();
        }
    }

    /// <summary>Its place is the time, by which others see how late they hear of it.</summary>
    private object Walk() => new
    {
        message = "move", pos = new { x = Stopwatch.GetTimestamp(), y = 0, z = -3.5 }, rot = new { x = 0, y = 0.7, z = 0, w = 0.7 }, target = new { x = m_target, y = 0, z = 1.5 },
    };

    private void Hear(ReadOnlySpan<byte> message)
    {
        var start = "{\"type\":\"chat\",\"data\":\"{\\\"message\\\":\\\""u8;
        if (!message.StartsWith(start))
            return;
        var kind = message[start.Length..];
        if (kind.StartsWith("move"u8))
        {
            var place = "{\\\"x\\\":"u8;
            if (Utf8Parser.TryParse(kind[(kind.IndexOf(place) + place.Length)..], out long time, out _))
                scene.Moves.Add(Stopwatch.GetElapsedTime(time));
        }
        else if (kind.StartsWith("welcome"u8) || kind.StartsWith("joined"u8))
            Greet(JsonElement.Parse(JsonElement.Parse(message).GetProperty("data").GetString()!));
    }

    /// <summary>Tells where one is and goes, and asks how the others look.</summary>
    private async void Greet(JsonElement message)
    {
        if (m_link is not { } link)
            return;
        try
        {
            await link.Tell(new { message = "sync", pos = new { x = 1.25, y = 0, z = -3.5 }, rot = new { x = 0, y = 0.7, z = 0, w = 0.7 }, special = false, clip = "", session = 0 });
            if (message.TryGetProperty("userId", out var newcomer))
            {
                await link.Tell(Walk());
                await link.Ask("avatar/get_visuals", new { guids = new[] { newcomer.GetString() } });
                return;
            }
            m_welcome.TrySetResult();
            foreach (var some in message.GetProperty("existingUsers").EnumerateArray().Chunk(50))
                await link.Ask("avatar/get_visuals", new { guids = some });
        }
        catch (Exception fault)
        {
            if (link == m_link)
                scene.Note(fault);
        }
    }
}

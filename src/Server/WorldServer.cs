using System.Collections.Concurrent;
using System.Globalization;
using System.Net;
using System.Text;
using System.Text.Json;
using System.Text.Json.Nodes;
using Microsoft.Data.Sqlite;
using Nuvra.Protocol;
using Nuvra.Server.Controllers;

namespace Nuvra.Server;

/// <summary>
/// The whole server as a plain object: clients come, send, and go, and all of it happens on one thread. A web host and
/// the tests' links are two thin ways in.
/// </summary>
public sealed class WorldServer : IDisposable
{
    private const int MostWaitingRequests = 200;
    private const int FingerprintLength = 18;

    /// <summary>The id in an answer to something that had none.</summary>
    private const int NoRequest = -1;

    /// <summary>Clients ask for the time every half minute. One that has not for so long was asleep, and missed everything.</summary>
    private static readonly TimeSpan s_idleTimeout = TimeSpan.FromMinutes(3);

    private static readonly TimeSpan s_betweenCheckpoints = TimeSpan.FromSeconds(10);

    private static readonly TimeSpan s_betweenBackups = TimeSpan.FromDays(1);

    private readonly List<Connection> m_connections = [];

    /// <summary>How many of them there are from each address, and in each realm: counted anew for everybody who comes, thousands would take longer than the login.</summary>
    private readonly Dictionary<object, int> m_counts = [];

    private readonly Dictionary<string, Handler> m_gatewayRequests = [];
    private readonly Dictionary<string, Handler> m_gameRequests = [];
    private readonly Rooms m_rooms;
    private readonly SteadyClock m_steady;
    private DateTimeOffset m_nextCheckpoint;
    private bool m_isCheckpointing;

    /// <summary>When the world is old enough for a new backup; none if nobody came since the last one.</summary>
    private DateTimeOffset? m_nextBackup;

    public WorldServer(ServerSettings settings)
    {
        Settings = settings;
        m_steady = new SteadyClock(settings.Clock);
        Directory.CreateDirectory(settings.DataFolder);
        World = new WorldData(settings.WorldFolder);
        Database = Database.Open(Path.Combine(settings.DataFolder, "world.db"), settings);
        HostKey = new HostKey(Database);
        Accounts = new Accounts(Database, settings.Clock);
        Guesses = new RateLimit(ClientAddress.MostPlayers, TimeSpan.FromSeconds(5), m_steady);
        TimeBudget = new RateLimit(most: 1, TimeSpan.FromSeconds(4), m_steady);
        HashingBudget = new RateLimit(most: 20, TimeSpan.FromSeconds(5), m_steady);
        AskedLetters = new RateLimit(most: 50, TimeSpan.FromMinutes(10), m_steady);
        Avatars = new Avatars(Database, World, settings.Clock);
        Scores = new Scores(Database, settings.Clock);
        EventScores = new EventScores(Database, Scores);
        Mutes = new Mutes(Database, settings.Clock);
        Letters = new Letters(this);
        m_rooms = new Rooms(World, Mutes, m_steady);
        Sessions = new Sessions(m_steady);
        Pictures = new Pictures(this);
        Packages = new Packages(settings);
        foreach (var controller in new Controller[] { new AccountController(), new AvatarController(), new ItemController(), new SocialController(), new ProgressController() })
            controller.Register(this);
    }

    /// <summary>Answers a request, or refuses it by an exception.</summary>
    internal delegate JsonNode? Handler(Request request);

    internal ServerSettings Settings { get; }
    internal WorldData World { get; }
    internal Database Database { get; }
    internal HostKey HostKey { get; }
    internal Accounts Accounts { get; }

    /// <summary>What strangers may try, whatever the names: a few common passwords open some door among a thousand.</summary>
    internal RateLimit Guesses { get; }

    /// <summary>
    /// Seconds of the world's own time: a quarter of it, which is more than a school needs. What comes above that waits until nobody
    /// else does, or one stranger with hundreds of avatars would hold up everybody.
    /// </summary>
    internal RateLimit TimeBudget { get; }

    /// <summary>How often passwords are worked on before those of others. What comes above that waits until nobody else does.</summary>
    internal RateLimit HashingBudget { get; }

    /// <summary>Letters that somebody has sent, to whomever. Who could have thousands sent would have the world's mail server take no letters any more.</summary>
    internal RateLimit AskedLetters { get; }

    /// <summary>Bytes of long messages that are not worked off yet, by where they come from. For any thread.</summary>
    internal ConcurrentDictionary<ClientAddress, long> LongMessages { get; } = [];

    internal Avatars Avatars { get; }
    internal Scores Scores { get; }
    internal EventScores EventScores { get; }
    internal Mutes Mutes { get; }
    internal Letters Letters { get; }
    internal Pictures Pictures { get; }
    internal Packages Packages { get; }
    internal Sessions Sessions { get; }

    internal long NowMilliseconds => Settings.Clock.GetUtcNow().ToUnixTimeMilliseconds();

    public void Dispose() => Database.Dispose();

    internal void OnGateway(string name, Handler handler) => m_gatewayRequests.Add(name, handler);

    internal void OnGame(string name, Handler handler) => m_gameRequests.Add(name, handler);

    // ---- Coming and going

    /// <summary>Takes a new client, or closes its link with the reason.</summary>
    /// <param name="target">The request's target exactly as it was sent, with its first "/".</param>
    /// <param name="header">Gives a header of the request.</param>
    /// <param name="link">The way back to the client.</param>
    /// <param name="baseUrl">How it calls this world: scheme, host and port.</param>
    /// <param name="address">Where it comes from; none if it is in this process.</param>
    public Connection? Accept(string target, Func<string, string?> header, IClientLink link, string baseUrl, IPAddress? address = null)
    {
        var client = ClientAddress.Of(address);
        if (m_counts.GetValueOrDefault(client) >= ClientAddress.MostPlayers)
        {
            link.Close(CloseCode.Kicked, "Too many players come from there");
            return null;
        }
        return target == "/gateway" ? AcceptGateway(header, link, baseUrl, client) : AcceptGame(target, header, link, baseUrl, client);
    }

    public void Leave(Connection connection)
    {
        if (connection.Closed)
            return;
        connection.Closed = true;
        m_connections.Remove(connection);
        Count(connection, -1);
        if (!connection.IsGateway)
        {
            Sessions.Leave(connection);
            m_rooms.Leave(connection, withFarewell: false);
            Avatars.SetOnline(connection.Avatar, online: false);
        }
    }

    /// <summary>Does what its time has come for; to be called several times a second.</summary>
    public void Step()
    {
        m_rooms.Step();
        Sessions.Step();
        var now = m_steady.GetUtcNow();
        foreach (var connection in m_connections.FindAll(connection => now - connection.LastMessage > s_idleTimeout))
            Close(connection, CloseCode.Inactive, "Nothing was heard for too long");
        if (now < m_nextCheckpoint || m_isCheckpointing)
            return;
        Checkpoint();
        KickBanned();
        Letters.SendNext();
        if (m_connections.Count == 0 && now >= m_nextBackup)
            BackUp();
    }

    /// <summary>Some worlds run for months, and would lose all that when their disk damages the database. While nobody is there, a backup disturbs nobody.</summary>
    private void BackUp()
    {
        m_nextBackup = null;
        Settings.RunAside(() =>
        {
            Database.BackUp(Settings);
            return static () => { };
        });
    }

    /// <summary>
    /// Bans come while the world runs, some right into the database, and often about somebody who is just talking to others.
    /// A field that was emptied by hand holds a text, which would count as later than any time.
    /// </summary>
    internal void KickBanned()
    {
        foreach (var (avatar, until) in Database.Read("SELECT avatar, bannedUntil FROM accounts WHERE bannedUntil > ?1 AND typeof(bannedUntil) <> 'text'", static row => (row.GetString(0), row.GetInt64(1)), NowMilliseconds))
            if (m_connections.Find(connection => !connection.IsGateway && connection.Avatar == avatar) is { } player)
                Close(player, CloseCode.Banned, until.ToString(CultureInfo.InvariantCulture));
    }

    private void Checkpoint()
    {
        m_isCheckpointing = true;
        m_nextCheckpoint = m_steady.GetUtcNow() + s_betweenCheckpoints;
        Settings.RunAside(() =>
        {
            try
            {
                Database.Checkpoint();
            }
            catch (SqliteException fault)
            {
                Settings.Log($"WARNING [Database] The changes are not on the disk yet, trying again: {fault.Message}");
            }
            return () =>
            {
                m_isCheckpointing = false;
                Database.TruncateWal();
            };
        });
    }

    /// <summary>Closes a client's connection; what the client does with the code is its own business.</summary>
    public void Close(Connection connection, int code, string reason)
    {
        Leave(connection);
        connection.CloseLink(code, reason);
    }

    /// <summary>Shows a notice to everybody who plays.</summary>
    public void Announce(string title, string text)
    {
        foreach (var connection in m_connections)
            if (!connection.IsGateway)
                connection.Send(new JsonObject { ["type"] = "syspush", ["title"] = title, ["message"] = text, ["when"] = NowMilliseconds });
    }

    /// <summary>Those in it, and those on their way.</summary>
    internal int CountPlayers(Realm realm) => m_counts.GetValueOrDefault(realm);

    /// <summary>
    /// Games go to the fullest realm that has room. When many come at once they would all hear of the same last place, and all but
    /// one would have to log in anew.
    /// </summary>
    internal void ReservePlace(Connection gateway)
    {
        Count(gateway, -1);
        gateway.Realm = World.Realms.Where(realm => CountPlayers(realm) < realm.MaxNumPlayers).MaxBy(CountPlayers);
        Count(gateway, 1);
    }

    private void Count(Connection connection, int change)
    {
        foreach (var group in new object?[] { connection.Address, connection.Realm })
            if (group != null && (m_counts[group] = m_counts.GetValueOrDefault(group) + change) == 0)
                m_counts.Remove(group);
    }

    private Connection? AcceptGateway(Func<string, string?> header, IClientLink link, string baseUrl, ClientAddress address)
    {
        if (!Version.TryParse(header("x-nuvra-version"), out var version) || version < Settings.OldestClient)
        {
            link.Close(CloseCode.UpdateRequired, $"{baseUrl}/pages/update");
            return null;
        }
        Span<byte> fingerprint = stackalloc byte[64];
        if (!Convert.TryFromBase64String(header("x-nuvra-fingerprint") ?? "", fingerprint, out var length) || length != FingerprintLength)
        {
            link.Close(CloseCode.Kicked, "This is no client of ours");
            return null;
        }
        return Greet(new Connection(link, m_steady.GetUtcNow()) { IsGateway = true, BaseUrl = baseUrl, Address = address });
    }

    private Connection? AcceptGame(string target, Func<string, string?> header, IClientLink link, string baseUrl, ClientAddress address)
    {
        Span<byte> bytes = stackalloc byte[512];
        var parts = target.Length < 600 && Convert.TryFromBase64String(target[1..], bytes, out var length)
            ? Encoding.UTF8.GetString(bytes[..length]).Split('|')
            : [];
        if (parts is not [var avatar, var token, var realmName] || Accounts.FindLogin(token) is not { } account || account.Avatar != avatar)
        {
            link.Close(CloseCode.Kicked, "Please log in again");
            return null;
        }
        if (!Avatars.Exists(avatar))
        {
            link.Close(CloseCode.NoAvatar, "This account has no avatar");
            return null;
        }
        var bannedUntil = Accounts.FindByAvatar(avatar)!.BannedUntil;
        if (bannedUntil > NowMilliseconds)
        {
            link.Close(CloseCode.Banned, bannedUntil.ToString(CultureInfo.InvariantCulture));
            return null;
        }
        if (m_connections.Find(other => !other.IsGateway && other.Avatar == avatar) is { } earlier)
            Close(earlier, CloseCode.ConnectedElsewhere, "Connected elsewhere");
        var realm = World.Realms.FirstOrDefault(realm => realm.Name == realmName);
        var gateway = m_connections.Find(other => other.IsGateway && other.Account?.Token == token);
        if (realm == null || gateway?.Realm != realm && CountPlayers(realm) >= realm.MaxNumPlayers)
        {
            link.Close(CloseCode.ChangeServer, "There is no room in this realm");
            return null;
        }
        var connection = Greet(new Connection(link, m_steady.GetUtcNow())
        {
            Account = account, Realm = realm, BaseUrl = baseUrl, Address = address, Device = gateway?.Device ?? "", IsHebrew = header("accept-language")?.StartsWith("he", StringComparison.OrdinalIgnoreCase) == true,
        });
        Avatars.SetOnline(avatar, online: true);
        Avatars.Welcome(avatar);
        // The player has moved on from the gateway.
        if (gateway != null)
            Close(gateway, CloseCode.ChangeServer, "Connected to a realm");
        return connection;
    }

    private Connection Greet(Connection connection)
    {
        m_connections.Add(connection);
        Count(connection, 1);
        m_nextBackup ??= m_steady.GetUtcNow() + s_betweenBackups;
        connection.Send(new JsonObject
        {
            ["type"] = "connectAccept",
            ["tag"] = new JsonObject { ["Env"] = Settings.EnvironmentName, ["Platform"] = "pc", ["Version"] = Settings.OldestClient.ToString() },
            ["store"] = $"{connection.BaseUrl}/pages/update",
        });
        return connection;
    }

    // ---- Messages

    public void Receive(Connection connection, string text)
    {
        if (MayReceive(connection, text.Length, MessageSizes.Longest(connection, isBinary: false)))
            InTurn(connection, () => Handle(connection, text));
    }

    public void Receive(Connection connection, byte[] frame)
    {
        if (MayReceive(connection, frame.Length, MessageSizes.Longest(connection, isBinary: true)) && frame.Length >= 2)
            InTurn(connection, () => Handle(connection, frame));
    }

    /// <summary>Calls back as soon as everything that the client sent is worked off.</summary>
    internal static void WhenFree(Connection connection, Action next)
    {
        if (connection.Busy && !connection.Closed)
            connection.Waiting.Enqueue(next);
        else
            next();
    }

    private bool MayReceive(Connection connection, int length, int longest)
    {
        if (connection.Closed)
            return false;
        if (length <= longest && connection.MayReceive(m_steady.GetUtcNow(), length) && connection.Waiting.Count <= MostWaitingRequests)
            return true;
        Close(connection, CloseCode.Kicked, "Too many messages");
        return false;
    }

    /// <summary>Requests are worked off in order; everything behind one that takes its time waits.</summary>
    private static void InTurn(Connection connection, Action work)
    {
        if (connection.Busy)
            connection.Waiting.Enqueue(work);
        else
            work();
    }

    /// <summary>Ends a request that took its time.</summary>
    internal void Finish(Connection connection, Request request, Func<JsonNode?> answer)
    {
        if (connection.Closed)
            return;
        connection.Send(Answer(request, answer));
        Free(connection);
    }

    private static void Free(Connection connection)
    {
        connection.Busy = false;
        while (!connection.Busy && !connection.Closed && connection.Waiting.TryDequeue(out var next))
            next();
    }

    private void Handle(Connection connection, string text)
    {
        try
        {
            var message = Json.Parse(text) as JsonObject;
            if (text.Length > MessageSizes.Longest(message?["eventName"].AsText() ?? ""))
            {
                Close(connection, CloseCode.Kicked, "The message is too long");
                return;
            }
            switch (message?["type"].AsText())
            {
                case "eventRequest":
                    HandleRequest(connection, message);
                    break;
                case "time":
                    connection.Send(new JsonObject { ["type"] = "time", ["t"] = NowMilliseconds });
                    break;
                case "chat" when !connection.IsGateway:
                    m_rooms.Receive(connection, message["data"].AsText());
                    break;
                case "mpa" when !connection.IsGateway:
                    Sessions.Receive(connection, message, text.Length);
                    break;
                default:
                    connection.Send(Request.Failure(NoRequest, RefusedException.BadRequest, "There is no such message"));
                    break;
            }
        }
        catch (JsonException)
        {
            connection.Send(Request.Failure(NoRequest, RefusedException.BadRequest, "This is no JSON"));
        }
    }

    private void Handle(Connection connection, byte[] frame)
    {
        void Answer(bool isTaken) => connection.SendBinary([0, frame[1], isTaken ? (byte)1 : (byte)0]);
        if (Pictures.Read(connection.Avatar, frame) is not { } upload)
        {
            Answer(false);
            return;
        }
        connection.Busy = true;
        Settings.RunAside(() =>
        {
            var fault = Try(() => Pictures.Write(upload));
            return () =>
            {
                fault ??= Try(() => Pictures.Keep(upload));
                if (fault is not (null or RefusedException))
                    Settings.Log($"ERROR [WorldServer] A picture could not be kept: {fault}");
                Answer(fault == null);
                Free(connection);
            };
        });
    }

    private static Exception? Try(Action action)
    {
        try
        {
            action();
            return null;
        }
        catch (Exception fault)
        {
            return fault;
        }
    }

    private void HandleRequest(Connection connection, JsonObject message)
    {
        var name = message["eventName"].AsText() ?? "";
        var id = message["reqId"].AsInteger() is { } whole and >= 0 and <= int.MaxValue ? (int)whole : NoRequest;
        var request = new Request(this, connection, id, name, message["data"] as JsonObject ?? []);
        var reply = (connection.IsGateway ? m_gatewayRequests : m_gameRequests).TryGetValue(name, out var handler)
            ? Answer(request, () => handler(request))
            : Request.Failure(id, RefusedException.NotFound, $"There is no request '{name}' here");
        if (!request.Deferred)
            connection.Send(reply);
    }

    private JsonObject Answer(Request request, Func<JsonNode?> work)
    {
        try
        {
            return request.Success(work());
        }
        catch (RefusedException refusal)
        {
            return Request.Failure(request.Id, refusal.Code, refusal.Message);
        }
        catch (Exception fault)
        {
            Settings.Log($"ERROR [WorldServer] {request.Name} failed: {fault}");
            return Request.Failure(request.Id, 500, "The server could not do this");
        }
    }
}

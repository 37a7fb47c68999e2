using System.Text.Json.Nodes;

namespace Nuvra.Server;

/// <summary>Players who wait for each other, and then play one game together.</summary>
internal sealed class Session(int id, string activity, IReadOnlyList<int> sizes, DateTimeOffset now)
{
    public enum Stage
    {
        Matchmaking,
        Loading,
        Playing,
    }

    public int Id => id;
    public string Activity => activity;
    public IReadOnlyList<int> Sizes => sizes;

    /// <summary>Who has which place, by team. The first of all is the owner's.</summary>
    public Connection?[][] Teams { get; } = [.. sizes.Select(static size => new Connection?[size])];

    public IEnumerable<Connection> Players => Teams.SelectMany(static team => team).OfType<Connection>();

    public Stage State { get; private set; }

    public DateTimeOffset Since { get; private set; } = now;

    /// <summary>Who has loaded the game, and when each of them last sent something of it.</summary>
    public Dictionary<Connection, DateTimeOffset> LastMessages { get; } = [];

    public void Enter(Stage stage, DateTimeOffset time) => (State, Since) = (stage, time);
}

/// <summary>
/// Matchmaking: brings players together for the games for two, and hands over what their games tell each other. Everybody who came in
/// hears once of the end.
/// </summary>
internal sealed class Sessions(TimeProvider clock)
{
    private const int MostPlaces = 16;
    private const int LongestMessage = 16 * 1024;

    // Why a session ended, as games read it.
    private const int UserLeft = 0;
    private const int MatchmakingTimeout = 1;
    private const int LoadingTimeout = 2;
    private const int ActivityComplete = 3;

    private static readonly TimeSpan s_matchmakingTimeout = TimeSpan.FromSeconds(120);

    /// <summary>Two newcomers, whose games still fetch everything else through one slow line, take more than two minutes.</summary>
    private static readonly TimeSpan s_loadingTimeout = TimeSpan.FromSeconds(180);

    private static readonly TimeSpan s_idleTimeout = TimeSpan.FromSeconds(90);

    /// <summary>The server's own kinds of messages, and those that it takes itself.</summary>
    private static readonly HashSet<string> s_ownKinds = new(StringComparer.OrdinalIgnoreCase)
    {
        "mpt-state", "mpt-join", "mpt-left", "mpt-loading", "mpt-start", "mpt-ended", "mpt-ready", "mpt-end",
    };

    /// <summary>Members that the server writes. Clients read them in any letter case, and the last of two.</summary>
    private static readonly HashSet<string> s_ownMembers = new(StringComparer.OrdinalIgnoreCase) { "type", "mpt", "sender" };

    private readonly List<Session> m_sessions = [];
    private int m_lastId;

    /// <summary>
    /// Finds somebody in the realm who waits for the same game, or lets the player wait. So never more than one session of a
    /// game is open, and the nearest need not be looked for.
    /// </summary>
    public void Start(Connection player, string activity, IReadOnlyList<int> sizes)
    {
        if (sizes.Count == 0 || sizes.Any(static size => size is < 1 or > MostPlaces) || sizes.Sum() is < 2 or > MostPlaces)
            throw new RefusedException(RefusedException.BadRequest, "These are no teams");
        // The answer to an earlier start may still be on its way. Who has loaded the game already means a new one.
        if (player.Session is { } old && old.Activity == activity && !old.LastMessages.ContainsKey(player))
        {
            player.Send(Describe(old));
            return;
        }
        Leave(player);
        var session = m_sessions.Find(open =>
            open.State == Session.Stage.Matchmaking && open.Activity == activity && open.Sizes.SequenceEqual(sizes) && open.Players.First().Realm == player.Realm);
        if (session == null)
            m_sessions.Add(session = new Session(++m_lastId, activity, sizes, clock.GetUtcNow()));
        Enter(player, session);
    }

    /// <summary>Goes to somebody who waits.</summary>
    public void Join(Connection player, int id)
    {
        var session = m_sessions.Find(open => open.Id == id && open.State == Session.Stage.Matchmaking && open.Players.First().Realm == player.Realm)
            ?? throw new RefusedException(RefusedException.NotFound, "Nobody waits there any more");
        if (player.Session == session)
        {
            player.Send(Describe(session));
            return;
        }
        Leave(player);
        Enter(player, session);
    }

    public void Leave(Connection player)
    {
        if (player.Session is not { } session)
            return;
        if (session.State != Session.Stage.Matchmaking || session.Teams[0][0] == player)
        {
            End(session, UserLeft, player);
            return;
        }
        var (team, slot) = FindPlace(session, player);
        session.Teams[team][slot] = null;
        player.Session = null;
        player.Send(MakeEnd(UserLeft, player));
        Broadcast(session.Players, Make("mpt-left", new() { ["id"] = player.Avatar, ["team"] = team, ["slot"] = slot }));
    }

    /// <summary>Takes what a game sends.</summary>
    public void Receive(Connection player, JsonObject message, int length)
    {
        if (player.Session is not { } session || message["mpt"].AsText() is not { } kind || length > LongestMessage)
            return;
        if (kind == "mpt-ready")
            SetReady(session, player);
        else if (kind == "mpt-end" && message["reason"].AsInteger() == ActivityComplete && session.State == Session.Stage.Playing)
            End(session, ActivityComplete, null);
        else if (kind == "mpt-end")
            Leave(player);
        else if (session.State == Session.Stage.Playing && !s_ownKinds.Contains(kind))
        {
            session.LastMessages[player] = clock.GetUtcNow();
            foreach (var name in message.Select(static member => member.Key).Where(s_ownMembers.Contains).ToArray())
                message.Remove(name);
            Broadcast(session.Players.Where(other => other != player), Make(kind, message, player));
        }
    }

    /// <summary>Ends what has waited too long.</summary>
    public void Step()
    {
        foreach (var session in m_sessions.ToArray())
        {
            var waited = clock.GetUtcNow() - session.Since;
            if (session.State == Session.Stage.Matchmaking && waited >= s_matchmakingTimeout)
                End(session, MatchmakingTimeout, null);
            else if (session.State == Session.Stage.Loading && waited >= s_loadingTimeout)
                End(session, LoadingTimeout, null);
            else if (session.State == Session.Stage.Playing && clock.GetUtcNow() - session.LastMessages.Values.Max() >= s_idleTimeout)
                End(session, UserLeft, session.Players.MinBy(player => session.LastMessages[player]));
        }
    }

    private void Enter(Connection player, Session session)
    {
        var places = session.Sizes.SelectMany(static (size, team) => Enumerable.Range(0, size).Select(slot => (Team: team, Slot: slot)));
        // One in each team first.
        var (team, slot) = places.OrderBy(static place => place.Slot).First(place => session.Teams[place.Team][place.Slot] == null);
        Broadcast(session.Players, Make("mpt-join", new() { ["id"] = player.Avatar, ["team"] = team, ["slot"] = slot }));
        session.Teams[team][slot] = player;
        player.Session = session;
        player.Send(Describe(session));
        if (session.Teams.Any(static members => members.Contains(null)))
            return;
        session.Enter(Session.Stage.Loading, clock.GetUtcNow());
        Broadcast(session.Players, Make("mpt-loading", []));
    }

    private void SetReady(Session session, Connection player)
    {
        if (session.State != Session.Stage.Loading)
            return;
        session.LastMessages[player] = clock.GetUtcNow();
        if (session.LastMessages.Count < session.Sizes.Sum())
            return;
        session.Enter(Session.Stage.Playing, clock.GetUtcNow());
        foreach (var other in session.Players)
            session.LastMessages[other] = clock.GetUtcNow();
        Broadcast(session.Players, Make("mpt-start", []));
    }

    private void End(Session session, int reason, Connection? who)
    {
        m_sessions.Remove(session);
        var players = session.Players.ToArray();
        foreach (var player in players)
            player.Session = null;
        Broadcast(players, MakeEnd(reason, who));
    }

    private static (int Team, int Slot) FindPlace(Session session, Connection player)
    {
        var team = Array.FindIndex(session.Teams, members => members.Contains(player));
        return (team, Array.IndexOf(session.Teams[team], player));
    }

    private static JsonObject Describe(Session session) => Make("mpt-state", new()
    {
        ["id"] = session.Id, ["owner"] = session.Teams[0][0]!.Avatar, ["activity"] = session.Activity,
        ["teams"] = new JsonArray([.. session.Teams.Select(static team => new JsonArray([.. team.Select(static player => (JsonNode?)player?.Avatar)]))]),
        ["playerCount"] = session.Players.Count(), ["maxPlayers"] = session.Sizes.Sum(),
    });

    private static JsonObject MakeEnd(int reason, Connection? who) => Make("mpt-ended", new() { ["reason"] = reason, ["who"] = who?.Avatar }, who);

    private static JsonObject Make(string kind, JsonObject message, Connection? sender = null)
    {
        message["type"] = "mpa";
        message["mpt"] = kind;
        message["sender"] = sender?.Avatar;
        return message;
    }

    private static void Broadcast(IEnumerable<Connection> players, JsonObject message)
    {
        foreach (var player in players)
            player.Send(message);
    }
}

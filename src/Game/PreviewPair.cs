using System.Text;
using System.Text.Json.Nodes;
using Nuvra.Client.Activities;
using Nuvra.Client.Avatar;
using Nuvra.Client.Startup;
using Nuvra.Client.Ui;
using Nuvra.Server;

namespace Nuvra.Program;

/// <summary>Brings a second player, so that there are pictures of games for two and of the screens around them.</summary>
/// <param name="session">With a world of its own.</param>
/// <param name="friends">One of them is the second player, if they are there.</param>
/// <param name="playUntil">Runs the game until something is so; takes what to call it.</param>
internal sealed class PreviewPair(Session session, PreviewFriends friends, Action<Func<bool>, string> playUntil)
{
    /// <summary>Screens and popups that tell of a session, and what the first player must have reached for them.</summary>
    private static readonly Dictionary<string, MultiplayerActivityManager.State> s_views = new()
    {
        ["MatchmakingPopup"] = MultiplayerActivityManager.State.Matchmaking,
        ["MultiplayerActivityLoadingScreen"] = MultiplayerActivityManager.State.WaitingStart,
        ["MultiplayerActivityOverScreen"] = MultiplayerActivityManager.State.Playing,
    };

    private Partner? m_partner;

    private static MultiplayerActivityManager Manager => MultiplayerActivityManager.instance!;

    public static bool Shows(string view) => s_views.ContainsKey(view);

    /// <param name="view">One of those for which there are views.</param>
    /// <param name="end">How the game ended for the one who looks: "draw", "lost", or else a win.</param>
    public void Open(string view, string end)
    {
        Begin(Manager.activityIds.First(), s_views[view]);
        if (view != "MultiplayerActivityOverScreen")
            return;
        var own = Player.instance!.avatar!.guid;
        if (end != "draw")
            foreach (var player in Manager.session!.teams.SelectMany(static team => team).OfType<string>())
                Manager.SetPlayerScore(player, player == own == (end != "lost") ? 1 : 0);
        // Nobody has played it to its end. An end that the server tells would be that of somebody who left.
        typeof(MultiplayerActivityBase).GetProperty(nameof(MultiplayerActivityBase.done))!.SetValue(MultiplayerActivityBase.current, true);
        playUntil(() => MenuManager.Instance!.currentScreenName == view, view);
        Send("""{"mpt":"mpt-end","reason":3}""");
    }

    /// <summary>Leads two players up to a state of the first one.</summary>
    public void Begin(string activity, MultiplayerActivityManager.State state)
    {
        Manager.StartActivity(activity);
        playUntil(static () => Manager.state == MultiplayerActivityManager.State.Matchmaking, "its place in a session");
        if (state == MultiplayerActivityManager.State.Matchmaking)
            return;
        session.ChangeWorld(world => (m_partner ??= new Partner(world, Game.instance!.currentRealm, friends.Guids.ElementAtOrDefault(2))).Press(activity, Manager.activityData!.teams));
        playUntil(static () => Manager.state == MultiplayerActivityManager.State.WaitingStart, "the loaded game");
        if (state == MultiplayerActivityManager.State.WaitingStart)
            return;
        Send("""{"mpt":"mpt-ready"}""");
        playUntil(static () => Manager.state == MultiplayerActivityManager.State.Playing, "the game");
    }

    /// <summary>The second player's client tells something.</summary>
    public void Send(string message) => session.ChangeWorld(_ => m_partner!.Send(message));

    /// <summary>Both go back into the world.</summary>
    public void End()
    {
        Manager.LeaveActivity();
        playUntil(static () => Manager.state == MultiplayerActivityManager.State.Idle, "the world");
        MenuManager.Instance!.SetScreen("HUD", true);
    }

    /// <summary>Lives in the server's own thread.</summary>
    private sealed class Partner : IClientLink
    {
        private readonly WorldServer m_world;
        private readonly Connection m_connection;

        public Partner(WorldServer world, string realm, string? avatar)
        {
            m_world = world;
            avatar ??= world.Avatars.Create("Mia", "Female", 1, isRegistered: false);
            world.Accounts.Add(avatar, PasswordHash.Make(avatar, 1), avatar, null);
            var token = world.Accounts.LogIn(world.Accounts.Find(avatar)!).Token;
            m_connection = world.Accept("/" + Convert.ToBase64String(Encoding.UTF8.GetBytes($"{avatar}|{token}|{realm}")), static _ => null, this, "")!;
        }

        public void Press(string activity, int[] teams) => Send(new JsonObject
        {
            ["type"] = "eventRequest", ["reqId"] = 1, ["eventName"] = "mpactivity/start",
            ["data"] = new JsonObject { ["activity"] = activity, ["zone"] = "", ["zoneGroup"] = "", ["teams"] = new JsonArray([.. teams.Select(static size => (JsonNode)size)]) },
        });

        public void Send(string message)
        {
            var whole = JsonNode.Parse(message)!.AsObject();
            whole["type"] = "mpa";
            Send(whole);
        }

        private void Send(JsonObject message) => m_world.Receive(m_connection, message.ToJsonString());

        void IClientLink.Send(ReadOnlyMemory<byte> text) { }

        void IClientLink.SendBinary(byte[] bytes) { }

        void IClientLink.Close(int code, string reason) { }
    }
}

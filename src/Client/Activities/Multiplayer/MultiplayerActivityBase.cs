using System.Xml.Linq;
using Nuvra.Activities.Multiplayer.Messages;

namespace Nuvra.Client.Activities;

/// <summary>
/// What every game for two derives from. The client of the session's owner is the host and decides; the other one shows what
/// it is told and sends what its player does. Once the server has ended the session, nothing more happens in the game.
/// </summary>
public abstract class MultiplayerActivityBase : Component
{
    /// <summary>Seconds by which an honest player may seem late, or early: two on each way of a slow line, and one for each window that stood still.</summary>
    protected const float MOST_DELAY = 6;

    private Action? m_update;
    private double m_startedAt;
    private bool m_over;

    /// <summary>The game that runs.</summary>
    public static MultiplayerActivityBase? current { get; private set; }

    public string id => definition.id;
    public string hebrewName => definition.hebrewName;
    public MultiplayerActivityDefinition definition { get; private set; } = new();
    public bool isHost { get; private set; }

    /// <summary>The avatars that play, by team and place.</summary>
    public string?[][] teams { get; private set; } = [];

    /// <summary>It can begin.</summary>
    public bool loaded { get; private set; }

    /// <summary>Its result stands.</summary>
    public bool done { get; private set; }

    /// <summary>Of the reward, what the winner gets.</summary>
    public float paidShare { get; private set; } = 1;

    protected ActivitiesMenuManager? menu { get; private set; }

    // ---- The game's part

    /// <summary>Seconds of a game that pays all.</summary>
    protected virtual float usualLength => 90;

    /// <summary>Its result stands, so whoever goes now changes nothing.</summary>
    protected abstract bool isDecided { get; }

    /// <summary>What a player has reached; who wins because the other one left has at least 1.</summary>
    protected virtual int GetPoints(int player) => 1;

    /// <summary>Prepares the game; <see cref="DispatchLoadingComplete"/> says that it can begin.</summary>
    protected abstract void Init(XDocument config);

    /// <summary>Gives back what was borrowed.</summary>
    protected virtual void Cleanup() { }

    protected abstract void OnHostStart();

    protected abstract void OnClientStart();

    /// <summary>Each frame from <see cref="Init"/> on, for the host; the other one has <see cref="OnClientUpdate"/>.</summary>
    protected abstract void OnHostUpdate();

    protected abstract void OnClientUpdate();

    /// <summary>The other player's client tells something.</summary>
    protected abstract void OnActivityData(ActivityMessage message);

    /// <summary>The session is over. Before the decision whoever ended it has lost, also by saying that the game is complete.</summary>
    protected virtual void OnEndMessage(EndMessage message)
    {
        if (isDecided)
        {
            DispatchDone();
            return;
        }
        // It also comes to the one who left, or was silent for too long.
        var me = isHost ? 0 : 1;
        var hasOtherLeft = message.who != teams[me][0];
        var winner = hasOtherLeft ? me : 1 - me;
        RecordScore(winner, Math.Max(1, GetPoints(winner)));
        RecordScore(1 - winner, 0);
        if (hasOtherLeft)
            TellThatOtherLeft();
        else
            DispatchDone();
    }

    // ---- What a game calls

    protected void DispatchLoadingComplete() => loaded = true;

    /// <summary>The winner is paid, and the result shown.</summary>
    protected void DispatchDone() => done = true;

    /// <summary>The other one has left, or let its time run out: the reward grows with the time played, or friends would take turns at that.</summary>
    protected void PayByTime() => paidShare = Math.Min(1, (float)(App.Clock.RealTime - m_startedAt) / usualLength);

    /// <param name="player">0 for the host, 1 for the guest.</param>
    protected void RecordScore(int player, int score) => MultiplayerActivityManager.instance?.SetPlayerScore(teams[player][0] ?? "", score);

    protected static void SendData(ActivityMessage message) => GameClient.instance.Send(message);

    protected static void SendEndMessage(EndMessage message) => SendData(message);

    /// <summary>The player has had enough.</summary>
    public void Leave() => SendEndMessage(new EndMessage { reason = EndMessage.EndReason.UserLeft });

    /// <summary>Tells the player who stayed that the other one had to go, and then shows the result.</summary>
    private void TellThatOtherLeft()
    {
        PayByTime();
        PopupManager.Instance?.Show("ErrorNotificationPopup", (_, _) => DispatchDone(), "MULTIPLAYER_USER_DISCONNECTED_POPUP", false);
    }

    // ---- Life

    internal void Initialize(XDocument config, MultiplayerActivityDefinition definition, bool host, string?[][] teams)
    {
        done = false;
        current = this;
        isHost = host;
        this.teams = teams;
        m_update = host ? OnHostUpdate : OnClientUpdate;
        this.definition = definition;
        menu = ActivitiesMenuManager.StartWith(this);
        Init(config);
    }

    public void StartActivity()
    {
        m_startedAt = App.Clock.RealTime;
        if (isHost)
            OnHostStart();
        else
            OnClientStart();
    }

    internal void PassActivityData(ActivityMessage message)
    {
        if (!m_over)
            OnActivityData(message);
    }

    internal void PassEndMessage(EndMessage message)
    {
        if (m_over)
            return;
        OnEndMessage(message);
        m_over = true;
    }

    /// <summary>Scores count until the end has been told.</summary>
    internal bool takesScores => !m_over;

    protected override void OnFrameStep()
    {
        if (!m_over)
            m_update?.Invoke();
    }

    protected override void OnDestroyed()
    {
        Cleanup();
        if (current == this)
            current = null;
    }
}

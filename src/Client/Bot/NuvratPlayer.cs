namespace Nuvra.Bot;

/// <summary>
/// Plays by itself, so that whoever tests the world never stands in it alone. It logs in with the name and password of the
/// command line, does one thing after another for as long as one lets it, and quits when it loses its connection.
/// </summary>
public class NuvratPlayer : ManagerBase<NuvratPlayer>
{
    public enum State
    {
        Initial = 0,
        WaitBeforeStarting = 1,
        WaitingRealms = 2,
        Authenticating = 3,
        Connecting = 4,
        WaitingRewardPopup = 5,
        Playing = 6,
        Inactive = 7,
    }

    private const string USERNAME = "-username";
    private const int MAX_OUTPUT_LOGSIZE = 10;
    private const float START_DELAY = 5;

    /// <summary>Seconds in which the gift of the day may come up.</summary>
    private const float REWARD_DELAY = 3;

    private readonly List<string> m_outputEvents = [];
    private readonly RandomTaskSelector m_taskSelector = new();
    [Bind("Text")] private Label m_output = null!;
    private State m_state;
    private float m_timer;
    private BotTask? m_currentTask;
    private string? m_username;
    private string? m_password;

    /// <summary>The command line asks for one.</summary>
    public static bool isWanted => App.platform.Arguments.Contains(USERNAME);

    public State state => m_state;

    // ---- Life

    protected override void OnInit()
    {
        ReadArguments(App.platform.Arguments);
        SetReady();
        if (m_username != null && m_password != null)
            return;
        App.Log.Error($"[NuvratPlayer] Who plays by itself needs {USERNAME} and -password, each with a word behind it");
        m_state = State.Inactive;
        Stage.Quit();
    }

    private void ReadArguments(IReadOnlyList<string> arguments)
    {
        for (var i = 0; i < arguments.Count; i++)
            switch (arguments[i])
            {
                case USERNAME when i + 1 < arguments.Count:
                    m_username = arguments[i + 1];
                    break;
                case "-password" when i + 1 < arguments.Count:
                    m_password = arguments[i + 1];
                    break;
                case "-nosound":
                    Stage.Audio.Volume = 0;
                    break;
            }
    }

    protected override void OnEnabled()
    {
        AuthClient.OnAuthenticateSuccess += OnAuth;
        AuthClient.OnAuthenticateError += OnAuthError;
        GameClient.OnDisconnected += OnGameDisconnected;
    }

    protected override void OnDisabled()
    {
        AuthClient.OnAuthenticateSuccess -= OnAuth;
        AuthClient.OnAuthenticateError -= OnAuthError;
        GameClient.OnDisconnected -= OnGameDisconnected;
    }

    // ---- States

    protected override void OnFrameStep()
    {
        if (!initialized)
            return;
        m_timer += App.Clock.Delta;
        switch (m_state)
        {
            case State.Initial:
                SetState(State.WaitBeforeStarting);
                break;
            case State.WaitBeforeStarting when m_timer >= START_DELAY:
                SetState(State.WaitingRealms);
                break;
            case State.WaitingRealms when RealmsManager.instance is { realms.Length: > 0 }:
                SelectRealmAndConnect();
                break;
            case State.Connecting when ChatManager.instance is { ready: true }:
                SetState(State.WaitingRewardPopup);
                break;
            case State.WaitingRewardPopup when m_timer > REWARD_DELAY:
                ClaimReward();
                break;
            case State.Playing when m_currentTask == null || m_currentTask.Update():
                SelectTask();
                break;
        }
        UpdateStatus();
    }

    private void SetState(State next)
    {
        App.Log.Error($"{Object.Name}: stating from {m_state} to {next}");
        LogEvent($"{m_state} -> {next}");
        m_state = next;
        m_timer = 0;
        if (next == State.Inactive)
            Stage.Quit();
    }

    /// <summary>The session picks the realm, as after any login.</summary>
    private void SelectRealmAndConnect()
    {
        AuthClient.instance!.Authenticate(m_username!, m_password!, false, false);
        SetState(State.Authenticating);
    }

    private void ClaimReward()
    {
        if (MenuManager.Instance is not { currentScreenName: "DailyBonus" } menus)
            SetState(State.Playing);
        else if (!BotTask.Press("RewardClaimButton"))
            menus.SetScreen("HUD", null, false, null);
    }

    private void SelectTask()
    {
        m_currentTask = m_taskSelector.SelectTask(m_currentTask);
        m_currentTask.Start();
        LogEvent($"Start task - {m_currentTask.taskName}");
    }

    // ---- What it hears

    private void OnAuth()
    {
        if (m_state == State.Authenticating)
            SetState(State.Connecting);
    }

    private void OnAuthError(int statusCode, string? errorMessage)
    {
        LogEvent($"Auth error - {errorMessage} (code={statusCode})");
        SetState(State.Inactive);
    }

    private void OnGameDisconnected(GameClient.DisconnectType reason, string message)
    {
        App.Log.Error($"{Object.Name}: OnDisconnected.");
        LogEvent($"Client disconnected, quitting - {reason}, {message}");
        SetState(State.Inactive);
    }

    // ---- What it tells

    private void LogEvent(string text)
    {
        var line = $"[{App.Clock.RealTime:0000.00}] {text}";
        m_outputEvents.Add(line);
        App.platform.Output(line);
        if (m_outputEvents.Count > MAX_OUTPUT_LOGSIZE)
            m_outputEvents.RemoveAt(0);
    }

    private void UpdateStatus() => m_output.Text = $"""
        Nuvrat Status:
        State: {m_state} ({m_timer:000.00})
        Task: {m_currentTask?.taskName ?? "None"}
        TaskState: {m_currentTask}

        {string.Join('\n', Enumerable.Reverse(m_outputEvents))}
        """;
}

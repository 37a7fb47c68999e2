namespace Nuvra.Client.Social;

/// <summary>
/// The player's mailbox. Nobody pushes letters: while the player stands in a room, it asks for new ones from time to time,
/// and keeps what it got for the rest of the session.
/// </summary>
public class MailMessageManager : ManagerBase<MailMessageManager>
{
    public enum State
    {
        Paused = 0,
        LocalDelay = 1,
        Polling = 2,
        WaitingForResponse = 3,
        Uninitialized = 4,
        ResumeDelay = 5,
        WaitingForChatServerIdle = 6,
    }

    public delegate void MailMessageSent(string recipient, MailMessageModel message);
    public delegate void MailMessageReceived(MailMessageModel message);
    public delegate void MailMessageDeleted(bool success);
    public delegate void PollCompelte();

    public const char MESSAGE_BODY_DELIMITER = ':';
    public const string DEFAULT_IMAGE_TYPE = "D";
    public const string CUSTOMIZED_IMAGE = "C";

    private const float POLL_RATE = 45;
    private const float POLL_TIMEOUT = 10;

    /// <summary>Seconds after a refused poll; each further one doubles them, up to the usual time.</summary>
    private const float FIRST_RETRY = 5;

    private readonly Dictionary<string, MailMessageModel> m_messages = [];
    private MailMessageModel? m_lastRecievedMailMessage;
    private State m_state = State.Uninitialized;
    private float m_timer;
    private float m_pollingTimer;
    private float m_retryDelay = FIRST_RETRY;

    /// <summary>Stands for the latest look for letters, until they are forgotten: its answer would bring only what is newer than those.</summary>
    private object? m_look;

    /// <summary>As soon as a letter is on its way; whether it arrives, only its writer hears.</summary>
    public static event MailMessageSent? OnMailMessageSent;

    /// <summary>For each new letter, with the newest of all.</summary>
    public static event MailMessageReceived? OnMailMessageReceived;

    public static event MailMessageDeleted? OnMailMessageDeleted;
    public static event PollCompelte? OnPollComplete;

    public MailMessageModel[] Messages => [.. m_messages.Values];
    public int MessageCount => m_messages.Count;

    public int UnreadMessageCount
    {
        get
        {
            var count = 0;
            foreach (var message in m_messages.Values)
                if (!message.read)
                    count++;
            return count;
        }
    }

    public bool readyToPoll => ChatManager.instance is { ready: true } && Game.instance is { idle: true };

    protected override void OnInit()
    {
        SetReady();
        SetState(State.Polling);
    }

    public void SetState(State state)
    {
        m_timer = 0;
        m_state = state;
        switch (state)
        {
            case State.LocalDelay:
                m_pollingTimer = 0;
                break;
            case State.ResumeDelay:
                m_state = State.LocalDelay;
                break;
            case State.Polling when readyToPoll:
                GetNewMessages();
                break;
            case State.Polling:
                m_state = State.WaitingForChatServerIdle;
                break;
        }
        App.Log.Info($"[MailMessageManager] set state to {m_state}");
    }

    public void Poll() => SetState(State.Polling);

    public void Pause() => SetState(State.Paused);

    /// <summary>Goes on waiting where it was; who comes back again and again does not put off the next look.</summary>
    public void Resume() => SetState(m_state == State.WaitingForChatServerIdle ? State.Polling : State.ResumeDelay);

    public void Teardown()
    {
        Forget();
        SetState(State.Uninitialized);
    }

    protected override void OnFrameStep()
    {
        m_timer += App.Clock.RealDelta;
        switch (m_state)
        {
            case State.LocalDelay:
                m_pollingTimer += App.Clock.RealDelta;
                if (m_pollingTimer < POLL_RATE)
                    break;
                App.Log.Info($"[MailMessageManager]  m_pollingTimer >= {POLL_RATE}");
                SetState(State.Polling);
                break;
            case State.Polling:
                SetState(State.WaitingForResponse);
                break;
            case State.WaitingForResponse when m_timer > POLL_TIMEOUT:
                App.Log.Info($"[MailMessageManager]  m_timer >= {POLL_TIMEOUT}");
                SetState(State.LocalDelay);
                break;
            case State.WaitingForChatServerIdle when readyToPoll:
                SetState(State.Polling);
                break;
        }
    }

    private void GetNewMessages()
    {
        if (Player.instance?.avatar == null)
            return;
        var look = m_look = new object();
        MailAPI.GetMessages(m_lastRecievedMailMessage?.dateTime ?? 0, (success, messages) =>
        {
            if (look == m_look)
                OnGetResult(success, messages);
        });
    }

    private void OnGetResult(bool success, MailMessageModel[]? messages)
    {
        if (Destroyed)
            return;
        if (!success)
        {
            App.Log.Warning("[MailMessageManager] Could not get messages.");
            // Without a connection the answer comes at once, so asking again here would never end.
            SetState(State.LocalDelay);
            m_pollingTimer = POLL_RATE - m_retryDelay;
            m_retryDelay = Math.Min(m_retryDelay * 2, POLL_RATE);
            return;
        }
        m_retryDelay = FIRST_RETRY;
        foreach (var message in messages!)
        {
            if (message.guid == null || !m_messages.TryAdd(message.guid, message))
                continue;
            if (m_lastRecievedMailMessage == null || message.timeStamp > m_lastRecievedMailMessage.timeStamp)
                m_lastRecievedMailMessage = message;
            if (OnMailMessageReceived == null)
                continue;
            OnMailMessageReceived(m_lastRecievedMailMessage);
            NotificationsManager.Instance?.ScheduleNotification(NotificationsManager.NotificationID.MailMessageRecieved);
        }
        OnPollComplete?.Invoke();
        SetState(State.LocalDelay);
    }

    /// <param name="recipient">Guid of an avatar.</param>
    /// <param name="body">Postcard and text, as letters travel.</param>
    /// <param name="callback">Hears whether the server took it.</param>
    public void SendMessage(string recipient, string body, Action<bool>? callback = null)
    {
        var message = MailAPI.SendMessage(recipient, body, callback);
        AnalyticsManager.Instance?.ReportEvent("mail_sent", []);
        OnMailMessageSent?.Invoke(recipient, message);
        App.Log.Info($"[MailMessageManager] SendMessage() was called with params {Player.instance?.avatar?.guid}, {recipient}");
    }

    public void MarkRead(MailMessageModel message) => MarkRead(message.guid ?? "");

    public void MarkRead(string guid)
    {
        App.Log.Info($"[MailMessageManager] MarkRead() was called with guid {guid}");
        if (!m_messages.TryGetValue(guid, out var message))
            return;
        if (!message.read)
            MailAPI.MarkRead(guid, null);
        message.read = true;
        AnalyticsManager.Instance?.ReportEvent("mail_opened", []);
    }

    public void Delete(MailMessageModel message) => Delete(message.guid ?? "");

    /// <summary>Also forgets all others: the next look brings what is left.</summary>
    public void Delete(string guid)
    {
        App.Log.Info($"[MailMessageManager] Delete() was called with guid {guid}");
        if (m_messages.ContainsKey(guid))
            MailAPI.Delete(guid, static success => OnMailMessageDeleted?.Invoke(success));
        Forget();
    }

    private void Forget()
    {
        m_look = null;
        m_messages.Clear();
        m_lastRecievedMailMessage = null;
    }
}

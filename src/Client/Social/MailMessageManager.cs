namespace Nuvra.Client.Social;

/// <summary>NOT BUILT YET: fetches and keeps mail. There is none.</summary>
public class MailMessageManager : ManagerBase
{
    public static event Action<MailMessageModel>? OnMailMessageReceived;

    public static MailMessageManager? instance { get; private set; }

    public int UnreadMessageCount => 0;

    protected override void OnInit() => SetReady();

    protected override void CreateGlobalInstance() => instance = this;

    public void Resume() { }

    public void Teardown() => m_initialized = false;

    protected static void RaiseMailMessageReceived(MailMessageModel message) => OnMailMessageReceived?.Invoke(message);
}

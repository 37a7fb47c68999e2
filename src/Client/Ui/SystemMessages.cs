namespace Nuvra.Client.Ui;

/// <summary>A notice that the server sends to everybody who plays.</summary>
public sealed class SystemMessage
{
    public string? title { get; set; }
    public string? message { get; set; }
    public long when { get; set; }
}

/// <summary>Shows the server's notices one after another, when nothing else asks for attention.</summary>
public class SystemMessageManager : ManagerBase<SystemMessageManager>
{
    private readonly Queue<SystemMessage> m_messageQueue = new();
    private readonly string[] m_invalidScreens = ["LoadingScreen", "ActivityScreen"];

    protected override void OnInit()
    {
        GameClient.instance.On("syspush", OnSystemMessage);
        SetReady();
    }

    protected override void OnDestroyed()
    {
        GameClient.instance.Off("syspush", OnSystemMessage);
        base.OnDestroyed();
    }

    private void OnSystemMessage(string data)
    {
        if (data.AsModel<SystemMessage>() is { } message)
            m_messageQueue.Enqueue(message);
    }

    protected override void OnFrameStep()
    {
        if (!initialized || m_messageQueue.Count == 0 || !CanDisplayMessage())
            return;
        var message = m_messageQueue.Dequeue();
        App.Log.Info("[SystemMessageManager] Showing popup");
        PopupManager.Instance!.Show("SystemMessagePopup", null, $"{message.title}|{message.message}", false);
    }

    private bool CanDisplayMessage() =>
        MenuManager.Instance is { } screens && PopupManager.Instance is { showing: false } && !m_invalidScreens.Contains(screens.currentScreenName);
}

/// <summary>A notice: "title|message", both as they are.</summary>
public class SystemMessagePopup : OkNotificationPopup
{
    [Bind("TitleLabel")] private Label m_title = null!;

    protected override void OnShow(string? param)
    {
        base.OnShow(null);
        if (string.IsNullOrEmpty(param))
            return;
        var parts = param.Split('|');
        HebrewInput.SetLabel(m_title, parts[0]);
        HebrewInput.SetLabel(m_message, parts.ElementAtOrDefault(1));
    }
}

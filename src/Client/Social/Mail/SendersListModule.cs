namespace Nuvra.Client.Social;

/// <summary>All letters of one player, the newest first.</summary>
public sealed record SenderMessages(string Sender, IReadOnlyList<MailMessageModel> Messages);

/// <summary>Everybody who has written to the player, and below them the host of the game.</summary>
public class SendersListModule : Component
{
    [Field] private Template m_itemPrefab = null!;
    [Bind] private Grid m_sendersListGrid = null!;
    [Bind] private Label m_messagesCounterLabel = null!;

    private SenderMessages[] m_sendersMessages = [];
    private MailScreen m_screen = null!;

    /// <summary>The answer that counts; one that comes after the screen was left, or after a newer question, does not.</summary>
    private object? m_request;

    public List<SenderListItem> ListItems { get; } = [];

    /// <summary>Puts the letters of each sender together; who wrote last comes first.</summary>
    public static SenderMessages[] Collate(IEnumerable<MailMessageModel> messages) =>
    [
        .. messages.GroupBy(static message => message.from ?? "")
            .Select(static group => new SenderMessages(group.Key, [.. group.OrderByDescending(static message => message.timeStamp)]))
            .OrderByDescending(static sender => sender.Messages[0].timeStamp),
    ];

    /// <summary>Fills the list anew. What it shows stays until the names are there.</summary>
    public void Setup(SenderMessages[] senders, MailScreen screen)
    {
        (m_sendersMessages, m_screen) = (senders, screen);
        var request = m_request = new object();
        AvatarAPI.GetAvatarNames([.. senders.Select(static sender => sender.Sender)], (success, avatars) =>
        {
            if (m_request == request)
                OnAvatarListReceived(success, avatars);
        });
    }

    public void CleanUp()
    {
        m_request = null;
        Clear();
        m_messagesCounterLabel.Object.Active = false;
    }

    private void Clear()
    {
        foreach (var item in ListItems)
            item.Object.Destroy();
        ListItems.Clear();
    }

    private void OnAvatarListReceived(bool success, AvatarPartialName[]? avatars)
    {
        Clear();
        if (success)
        {
            foreach (var (sender, messages) in m_sendersMessages)
                if (Array.Find(avatars!, avatar => avatar.guid == sender) is { } record)
                    Add(record, messages);
            Add(new AvatarPartialName { guid = SenderListItem.INTRO_SENDER, name = SenderListItem.INTRO_SENDER }, [CreateIntroMessage()]);
        }
        else
            App.Log.Warning("[SendersListModule] Error getting avatar list.");
        m_sendersListGrid.Arrange();
        SetMessageCounterLabel();
        m_screen.OnListReady();
    }

    private void Add(AvatarPartialName sender, IReadOnlyList<MailMessageModel> messages)
    {
        var item = m_itemPrefab.Make(Stage, m_sendersListGrid.Object).Require<SenderListItem>();
        item.Init(sender, messages, m_screen);
        ListItems.Add(item);
    }

    /// <summary>It is never sent: each client has it.</summary>
    private MailMessageModel CreateIntroMessage() => new()
    {
        from = SenderListItem.INTRO_SENDER, to = Player.instance?.avatar?.guid, timeStamp = DateTime.MinValue,
        body = new MailBody(MailMessageManager.DEFAULT_IMAGE_TYPE, StringManager.Format("INTRO_MESSAGE_HEADER"), $"{Stage.Random.Range(1, 4)}").ToString(),
    };

    private void SetMessageCounterLabel()
    {
        var count = m_sendersMessages.Sum(static sender => sender.Messages.Count);
        var text = StringManager.Format("SCREEN_MAIL_SENDERS_LIST_MESSAGES_COUNTER");
        m_messagesCounterLabel.Object.Active = true;
        m_messagesCounterLabel.Text = Game.instance?.GetLocale() == "he_IL" ? $"{text} {count}" : $"{count} {text}";
        if (count == 0)
            NotificationsManager.Instance?.CancelScheduledNotification(NotificationsManager.NotificationID.MailMessageRecieved);
    }
}

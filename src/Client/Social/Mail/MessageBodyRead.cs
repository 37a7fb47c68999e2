using System.Globalization;

namespace Nuvra.Client.Social;

/// <summary>The letters of one sender, one at a time and the newest first.</summary>
public class MessageBodyRead : Component
{
    public delegate void OnDisplayPostcard(string imageType, string imageGUID);

    [Bind] private SceneObject m_leftMessageButton = null!;
    [Bind] private SceneObject m_rightMessageButton = null!;
    [Bind] private Label m_readStateFromLabel = null!;
    [Bind] private Label m_messageAgeLabel = null!;
    [Bind] private Label m_messageTextBodyLabel = null!;
    [Bind] private Label m_senderMessagesCounterLabel = null!;

    private MessageBodyModule m_module = null!;
    private MailMessageModel[] m_messagesList = [];
    private int m_currentMessageIndex;
    private SenderListItem? m_curSenderItem;

    public event OnDisplayPostcard? OnDisplayPostcardEvent;

    private static bool IsHebrew => Game.instance?.GetLocale() == "he_IL";

    public void Init(MessageBodyModule module) => m_module = module;

    public void SetupMessages(SenderListItem sender)
    {
        m_curSenderItem = sender;
        var from = StringManager.Format("SCREEN_MAIL_READ_STATE_FROM_LABEL");
        m_readStateFromLabel.Text = IsHebrew ? $"{sender.SenderName} {from}" : $"{from} {sender.SenderName}";
        m_messagesList = [.. sender.Messages];
        m_currentMessageIndex = 0;
    }

    /// <summary>Goes on with a new list of the same sender, at the letter that is open.</summary>
    public void Follow(SenderListItem sender)
    {
        var open = GetCurrentMessage()?.guid;
        SetupMessages(sender);
        m_currentMessageIndex = Math.Max(0, Array.FindIndex(m_messagesList, message => message.guid == open));
        ShowPlace();
    }

    public void CleanUp()
    {
        m_module.Rotator.Active = false;
        m_currentMessageIndex = 0;
        m_messagesList = [];
        m_curSenderItem = null;
    }

    public MailMessageModel? GetCurrentMessage() => m_currentMessageIndex < m_messagesList.Length ? m_messagesList[m_currentMessageIndex] : null;

    /// <summary>To an older letter.</summary>
    public void ShowNextMessage() => Show(m_currentMessageIndex + 1);

    /// <summary>To a newer letter.</summary>
    public void ShowPreviousMessage() => Show(m_currentMessageIndex - 1);

    public void ChangeCurrentDisplayedMessage()
    {
        m_module.Rotator.Active = false;
        ShowPlace();
        if (GetCurrentMessage() is not { } message)
            return;
        if (!message.read)
            m_curSenderItem?.SetMessageRead(message);
        m_messageAgeLabel.Text = m_curSenderItem?.isIntro == true ? "" : GetMessageAge(message.timeStamp);
        var body = MailBody.Read(message.body ?? "");
        HebrewInput.SetLabelReversed(body.Text, ref m_messageTextBodyLabel);
        OnDisplayPostcardEvent?.Invoke(body.ImageType, body.ImageId);
    }

    public static string GetMessageAge(DateTime timeStamp)
    {
        var days = (int)MathF.Round((float)(App.Clock.UtcNow - timeStamp).TotalDays);
        return days switch
        {
            0 => StringManager.Format("SCREEN_READ_MAIL_MESSAGES_TIME_AGO_TODAY_LABEL"),
            1 => StringManager.Format("SCREEN_READ_MAIL_MESSAGES_TIME_AGO_ONE_DAY_AGO_LABEL"),
            2 => StringManager.Format("SCREEN_READ_MAIL_MESSAGES_TIME_AGO_TWO_DAYS_AGO_LABEL"),
            _ => string.Create(CultureInfo.InvariantCulture, $"{StringManager.Format("SCREEN_READ_MAIL_MESSAGES_TIME_AGO_END_LABEL")} {days} {StringManager.Format("SCREEN_READ_MAIL_MESSAGES_TIME_AGO_START_LABEL")}"),
        };
    }

    private void Show(int index)
    {
        if (index < 0 || index >= m_messagesList.Length)
            return;
        m_currentMessageIndex = index;
        ChangeCurrentDisplayedMessage();
    }

    private void ShowPlace()
    {
        var count = m_messagesList.Length;
        m_rightMessageButton.Active = m_currentMessageIndex > 0;
        m_leftMessageButton.Active = m_currentMessageIndex < count - 1;
        m_senderMessagesCounterLabel.Text = $"{count}/{count - m_currentMessageIndex}";
    }
}

namespace Nuvra.Client.Social;

/// <summary>Where players read and write letters: who wrote on one side, a letter on the other.</summary>
public class MailScreen : MenuScreen
{
    public enum State
    {
        Disabled,
        Init,
        Deleting,
    }

    private const float MESSAGE_DELETION_TIMEOUT = 5;

    [Bind] private SendersListModule m_sendersListModule = null!;
    [Bind] private MessageBodyModule m_messageBodyModule = null!;
    [Bind("SendingMessagePopup")] private SendingMessageAnim m_sendingMessageAnim = null!;
    [Bind] private SceneObject m_mailScreenOverlayRotator = null!;
    [Bind] private Button m_replyButton = null!;
    [Bind] private Button m_deleteMessageButton = null!;
    [Bind] private Label m_newMailMessageButtonLabel = null!;

    private State m_state;
    private float m_timer;
    private bool m_isDeletionAnswered;

    /// <summary>Letters came, or may have gone, since the list was made.</summary>
    private bool m_isListOld;
    private SenderListItem? m_curSenderListItem;

    protected override void OnInit()
    {
        // A click sounds like what it does, and only once.
        foreach (var button in Object.GetAll<Button>(withInactive: true))
            button.Sound = null;
        m_messageBodyModule.Init();
        m_messageBodyModule.Writing.OnMessageSentEvent += OnMessageSentEvent;
        m_messageBodyModule.Writing.Returned += ShowSendersList;
        m_messageBodyModule.ChoosePostcardPopup.OnPostcardChosenEvent += (_, _) => ShowSendersList();
        m_messageBodyModule.ChooseRecipientPopup.OnRecipientChosenEvent += (_, _, _) => ShowSendersList();
        m_sendingMessageAnim.Object.Active = false;
        StringManager.SetText(m_newMailMessageButtonLabel, "SCREEN_MAIL_SHARED_STATE_NEW_MESSAGE");
    }

    /// <param name="param">"ChooseRecipient:guid:name" begins a letter to somebody, "LuggageScreenPhotosTab:guid" one with a photo.</param>
    /// <param name="guid">Not used.</param>
    protected override void OnShow(string? param, string? guid)
    {
        SoundEffectManager.Instance?.Play("open-mail");
        MailMessageManager.OnPollComplete += OnPollComplete;
        MailMessageManager.OnMailMessageReceived += OnMailMessageReceived;
        MailMessageManager.OnMailMessageDeleted += OnMailMessageDeleted;
        ShowSendersList();
        SetState(State.Init);
        // Who looks into the mailbox need not wait for the next usual look, least of all after a lost connection.
        MailMessageManager.instance?.Poll();
        switch ((param ?? "").Split(':'))
        {
            case ["ChooseRecipient", var recipient, var name]:
                m_messageBodyModule.InitReply(recipient, name);
                m_messageBodyModule.SetupProfilePictureForLuggage(recipient);
                break;
            case ["LuggageScreenPhotosTab", var photo]:
                m_messageBodyModule.InitNewMessage();
                m_messageBodyModule.SetupPostcardForLuggage(photo);
                break;
        }
    }

    protected override void OnHide()
    {
        MailMessageManager.OnPollComplete -= OnPollComplete;
        MailMessageManager.OnMailMessageReceived -= OnMailMessageReceived;
        MailMessageManager.OnMailMessageDeleted -= OnMailMessageDeleted;
        KeyboardManager.instance?.Close();
        m_state = State.Disabled;
        CleanUp();
        m_sendersListModule.CleanUp();
        m_sendingMessageAnim.Object.Active = false;
    }

    protected override void OnDestroyed() => OnHide();

    private void SetState(State state)
    {
        m_state = state;
        m_timer = 0;
        ShowOverlay(true);
        if (state == State.Init)
        {
            CleanUp();
            BuildList();
        }
    }

    /// <summary>Back to the first view.</summary>
    private void CleanUp()
    {
        m_messageBodyModule.CleanUp();
        m_curSenderListItem = null;
    }

    public void ShowOverlay(bool isOn) => m_mailScreenOverlayRotator.Active = isOn;

    private void ShowSendersList() => m_sendersListModule.Object.Active = true;

    protected override void OnFrameStep()
    {
        m_timer += App.Clock.Delta;
        if (m_state != State.Deleting || m_timer < MESSAGE_DELETION_TIMEOUT)
            return;
        if (!m_isDeletionAnswered)
            TellThatDeletionFailed();
        SetState(State.Init);
        MailMessageManager.instance?.Poll();
    }

    // ---- The list

    private void BuildList()
    {
        m_isListOld = false;
        if (MailMessageManager.instance is { } mail)
            m_sendersListModule.Setup(SendersListModule.Collate(mail.Messages), this);
        else
            App.Log.Warning("[MailScreen] Mail message manager still not initliazed.");
    }

    /// <summary>The list is made anew; what the player reads or writes goes on.</summary>
    public void OnListReady()
    {
        if (m_state == State.Init)
            ShowOverlay(false);
        var before = m_curSenderListItem?.SenderGUID;
        m_curSenderListItem = m_sendersListModule.ListItems.Find(item => item.SenderGUID == before);
        if (m_curSenderListItem == null)
            return;
        m_messageBodyModule.Follow(m_curSenderListItem);
        ShowCurrentSender();
    }

    private void ShowCurrentSender()
    {
        if (m_messageBodyModule.isWriting)
            m_curSenderListItem?.SetBackground(true);
        else
            m_curSenderListItem?.SetReading(true);
    }

    private void OnMailMessageReceived(MailMessageModel message) => m_isListOld = true;

    private void OnPollComplete()
    {
        if (m_state == State.Deleting && m_isDeletionAnswered)
            SetState(State.Init);
        else if (m_isListOld && m_state == State.Init)
            BuildList();
    }

    // ---- Buttons

    protected override void OnButtonClicked(string name)
    {
        if (name.StartsWith("Sender:", StringComparison.Ordinal))
        {
            OpenSender(m_sendersListModule.ListItems.Find(item => item.Object.Name == name));
            return;
        }
        var sound = name switch
        {
            "MailExitButton" => "close-mail",
            "LeftMessageButton" or "RightMessageButton" => "change-mail-page",
            "BackButton" => null,
            _ => "mail-buttons",
        };
        if (sound != null)
            SoundEffectManager.Instance?.Play(sound);
        Press(name);
    }

    private void Press(string name)
    {
        switch (name)
        {
            case "MailExitButton":
                m_menuManager!.SetScreen("HUD", true);
                break;
            case "LeftMessageButton":
                m_messageBodyModule.Reading.ShowNextMessage();
                break;
            case "RightMessageButton":
                m_messageBodyModule.Reading.ShowPreviousMessage();
                break;
            case "ReplyButton":
                m_messageBodyModule.ReplyButtonClicked();
                ShowCurrentSender();
                break;
            // The second click would empty the unfinished letter that the first one took up again.
            case "NewMailMessageButton" when Stage.Interface.IsSecondClick:
                break;
            case "NewMailMessageButton":
                m_curSenderListItem?.SetReading(false);
                m_curSenderListItem = null;
                m_messageBodyModule.NewMessageButtonClicked();
                break;
            case "ChooseRecipientButton":
                m_sendersListModule.Object.Active = false;
                m_messageBodyModule.DisplayChooseRecipientPopup();
                break;
            case "PostcardSelectButton":
                m_sendersListModule.Object.Active = false;
                m_messageBodyModule.DisplayChoosePostcardPopup();
                break;
            case "SendMessageButton":
                m_messageBodyModule.Writing.SendMailMessage();
                break;
            case "DeleteMessageButton":
                AskToDelete();
                break;
            case "BackButton":
                m_messageBodyModule.SetWritingState();
                ShowSendersList();
                break;
            case "ChoosePostcardLeftButton" or "ChoosePostcardRightButton":
                m_messageBodyModule.ChoosePostcardPopup.OnButtonClicked(name);
                break;
            case "ChooseRecipientLeftButton" or "ChooseRecipientRightButton":
                m_messageBodyModule.ChooseRecipientPopup.OnButtonClicked(name);
                break;
            default:
                App.Log.Warning("[MailScreen] Unimplemented case in OnButtonClicked");
                break;
        }
    }

    private void OpenSender(SenderListItem? item)
    {
        if (item == null || item == m_curSenderListItem && !m_messageBodyModule.Writing.isReplying())
            return;
        m_curSenderListItem?.SetReading(false);
        SoundEffectManager.Instance?.Play("sender-click");
        m_messageBodyModule.Writing.SetIdleState();
        m_messageBodyModule.SetSender(item);
        m_messageBodyModule.Reading.ChangeCurrentDisplayedMessage();
        m_messageBodyModule.SetIntroMessage(item.isIntro);
        m_messageBodyModule.Reading.Object.Active = !item.isIntro;
        m_replyButton.Enabled = m_deleteMessageButton.Enabled = !item.isIntro;
        m_curSenderListItem = item;
        item.SetReading(true);
    }

    // ---- Deleting

    private void AskToDelete()
    {
        if (m_messageBodyModule.Reading.GetCurrentMessage() is { } message)
            PopupManager.Instance?.Show("OkCancelPopup", (cancelled, _) =>
            {
                SoundEffectManager.Instance?.Play("mail-buttons");
                if (!cancelled)
                    Delete(message);
            }, "OK_CANCEL_NOTIFICATION_POPUP__MESSAGE_ARE_YOU_SURE_YOU_WANT_TO_DELETE_MESSAGE", false);
    }

    private void Delete(MailMessageModel message)
    {
        if (m_state != State.Init || MailMessageManager.instance is not { MessageCount: > 0 } mail)
            return;
        m_isDeletionAnswered = false;
        SetState(State.Deleting);
        App.Log.Info($"[MailScreen] Deleting {message.guid}");
        mail.Delete(message);
    }

    private void OnMailMessageDeleted(bool success)
    {
        if (!success)
            TellThatDeletionFailed();
        m_isDeletionAnswered = true;
        // The mailbox forgot all its letters, to hear from the server which are left.
        MailMessageManager.instance?.Poll();
    }

    private static void TellThatDeletionFailed() =>
        PopupManager.Instance?.Show("OkNotificationPopup", null, "SCREEN_SEND_MAIL_MESSAGES_MASSAGE_DELETION_FAILED", false);

    // ---- Sending

    private void OnMessageSentEvent()
    {
        m_curSenderListItem?.SetReading(false);
        m_curSenderListItem = null;
        m_sendingMessageAnim.Init();
    }
}

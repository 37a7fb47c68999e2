using System.Globalization;

namespace Nuvra.Client.Social;

/// <summary>The letter that is being written: checks it, takes its price and sends it.</summary>
public class MessageBodyWrite : Component
{
    public enum State
    {
        Idle = 0,
        NewMessage = 1,

        /// <summary>It is known to whom it goes.</summary>
        Reply = 2,
    }

    public delegate void OnMessageSent();

    /// <summary>A letter with all that belongs to it, and whose it is.</summary>
    private sealed record Draft(string Sender, State Kind, string Recipient, string RecipientName, string Text, string ImageType, string ImageName);

    private const int MAX_CHAR_NUMBER_IN_MESSAGE = 30;

    /// <summary>Invites to choose a postcard. Once there is one, a small sign remains, so that nothing hides the picture.</summary>
    [Bind] private SceneObject m_postcardSelectContainer = null!;
    [Bind] private SceneObject m_changePostcard = null!;
    [Bind] private TextInput m_messageTextBodyInput = null!;
    [Bind("MessageTextBodyInput")] private HebrewInput m_typing = null!;
    [Bind] private Label m_textBodyLabel = null!;
    [Bind] private Label m_chooseRecipientLabel = null!;
    [Bind] private Label m_replyToRecepientNameLabel = null!;
    [Bind] private SceneObject m_chooseRecipientButton = null!;
    [Bind] private Label m_sendMessageButtonLabel = null!;
    [Bind] private Label m_postcardSelectLabel = null!;

    private State m_state;
    private string m_senderGUID = "";
    private string m_recipientGUID = "";
    private string m_recipientName = "";
    private string m_imageType = "";
    private string m_imageName = "";

    /// <summary>Was left unfinished, or came back, and waits for its writer.</summary>
    private Draft? m_unsent;

    /// <summary>The letter is on its way.</summary>
    public event OnMessageSent? OnMessageSentEvent;

    /// <summary>A letter came back. It can be taken up again.</summary>
    public event Action? Returned;

    /// <summary>Guid of an avatar, or nothing yet.</summary>
    public string recipient => m_recipientGUID;

    /// <summary>What the present letter would show.</summary>
    public (string Type, string Name) postcard => (m_imageType, m_imageName);

    private static AvatarModel? Me => Player.instance?.avatar?.data;

    public void Init()
    {
        StringManager.SetText(m_textBodyLabel, "SCREEN_MAIL_WRITE_STATE_MESSAGE_BODY");
        StringManager.SetText(m_sendMessageButtonLabel, "SCREEN_MAIL_WRITE_STATE_SEND_BUTTON");
        StringManager.SetText(m_postcardSelectLabel, "SCREEN_MAIL_WRITE_STATE_ADD_POSTCARD");
        m_messageTextBodyInput.DefaultText = StringManager.Format("SCREEN_MAIL_WRITE_STATE_TYPE_HERE");
    }

    public void SetState(State state)
    {
        m_state = state;
        if (state == State.Idle)
            return;
        m_senderGUID = Me?.guid ?? "";
        m_replyToRecepientNameLabel.Object.Active = state == State.Reply;
        m_chooseRecipientButton.Active = m_chooseRecipientLabel.Object.Active = state == State.NewMessage;
    }

    /// <summary>Puts an unfinished letter aside.</summary>
    public void SetIdleState()
    {
        if (m_state != State.Idle && m_typing.RawValue != "")
            m_unsent = TakeDraft();
        ClearText();
        m_state = State.Idle;
    }

    private Draft TakeDraft() => new(m_senderGUID, m_state, m_recipientGUID, m_recipientName, m_typing.RawValue, m_imageType, m_imageName);

    public bool isReplying() => m_state == State.Reply;

    public void InitReply(string senderGUID, string senderName)
    {
        SetState(State.Reply);
        SetRecipient(senderGUID, senderName);
        ClearText();
        ClearPostcard();
    }

    public void InitNewMessage()
    {
        SetState(State.NewMessage);
        ClearRecipient();
        ClearText();
        ClearPostcard();
    }

    public void SetRecipient(string guid, string name)
    {
        (m_recipientGUID, m_recipientName) = (guid, name);
        var to = StringManager.Format("SCREEN_MAIL_WRITE_STATE_TO_LABEL");
        m_replyToRecepientNameLabel.Text = m_chooseRecipientLabel.Text = Game.instance?.GetLocale() == "he_IL" ? $"{name} {to}" : $"{to} {name}";
    }

    public void ClearRecipient()
    {
        (m_recipientGUID, m_recipientName) = ("", "");
        StringManager.SetText(m_chooseRecipientLabel, "SCREEN_MAIL_WRITE_STATE_CHOOSE_RECIPIENT");
    }

    public void ClearText()
    {
        m_typing.Reset();
        m_messageTextBodyInput.ShowDefault();
    }

    public void SetPostcard(string imageType, string imageName)
    {
        (m_imageType, m_imageName) = (imageType, imageName);
        m_postcardSelectContainer.Active = imageType == "";
        m_changePostcard.Active = imageType != "";
    }

    private void ClearPostcard() => SetPostcard("", "");

    // ---- Sending

    public void SendMailMessage()
    {
        if (Player.instance!.TellSilence())
            return;
        var text = m_messageTextBodyInput.Text;
        var result = LanguageFilter.instance!.IsLegalString(text, out var badWord);
        if (result == LanguageFilter.Result.SingleLetterOrEmptyString)
            // What is missing is a text.
            m_messageTextBodyInput.Selected = true;
        else if (result != LanguageFilter.Result.Legal)
            PopupManager.Instance?.Show("LanguageFilterErrorPopup", (_, _) =>
            {
                SoundEffectManager.Instance?.Play("mail-buttons");
                ClearText();
            }, LanguageFilterErrorPopup.GetParam(result, text, badWord, "mail"), false);
        else if (text.Length > MAX_CHAR_NUMBER_IN_MESSAGE)
            Tell("ERROR_NOTIFICATION_POPUP__MESSAGE_LENGTH_OVER_LIMIT");
        else if (m_recipientGUID == "")
            Tell("ERROR_NOTIFICATION_POPUP__MESSAGE_RECIPIENT_MISSING");
        else
            AskForPrice();
    }

    private void AskForPrice()
    {
        App.Log.Info("[MailScreen] Showing confirmation");
        var (currency, amount) = ReadPrice();
        if (m_state != State.NewMessage)
            Ask($"OK_CANCEL_NOTIFICATION_POPUP__MESSAGE_ARE_YOU_SURE_YOU_WANT_TO_SEND_MESSAGE|{amount}");
        else if (Me?.HasCurrency(currency, amount) == true)
            Ask($"ERROR_NOTIFICATION_POPUP__PAY_FOR_SENDING_MAIL_MESSAGE|{amount}");
        else
            Tell("ERROR_NOTIFICATION_POPUP__PAY_FOR_SENDING_MAIL_NOT_ENOUGH_MONEY");
    }

    private void Ask(string question) => PopupManager.Instance?.Show("OkCancelPopup", OnSendingMessagePopup, question, false);

    private static void Tell(string message) => PopupManager.Instance?.Show("OkNotificationPopup", null, message, false);

    private void OnSendingMessagePopup(bool cancelled, string[]? param)
    {
        SoundEffectManager.Instance?.Play("mail-buttons");
        // The letter may have been put aside under the question.
        if (!cancelled && m_state != State.Idle && Me is { } sender)
            OnSendingMessagePopupConfirmed(sender);
    }

    private void OnSendingMessagePopupConfirmed(AvatarModel sender)
    {
        var (currency, amount) = ReadPrice();
        // An answer costs no more than there is.
        var paid = Math.Min(amount, sender.GetCurrencyBalance(currency));
        sender.SubtractCurrency(currency, amount);
        var letter = TakeDraft();
        var body = new MailBody(m_imageType, m_messageTextBodyInput.Text, m_imageName);
        MailMessageManager.instance!.SendMessage(m_recipientGUID, body.ToString(), success =>
        {
            if (!success)
            {
                sender.AddCurrency(currency, paid);
                TakeBack(letter);
            }
            // Saved only now: what does not arrive is not paid, even if the connection is gone for good.
            Player.instance?.Save();
        });
        App.Log.Info("[MailScreen] Sending");
        ClearText();
        SetIdleState();
        OnMessageSentEvent?.Invoke();
    }

    private void TakeBack(Draft letter)
    {
        if (Destroyed)
            return;
        m_unsent = letter;
        Tell("SCREEN_MAIL_NOT_SENT");
        Returned?.Invoke();
    }

    /// <summary>Goes on with the letter that waits, in the place of a new one; false if there is none of this player's.</summary>
    /// <param name="answered">Takes only an answer to this avatar.</param>
    public bool TakeUpUnsent(string? answered = null)
    {
        if (m_unsent is not { } letter || letter.Sender != Me?.guid || answered != null && (letter.Kind != State.Reply || letter.Recipient != answered))
            return false;
        m_unsent = null;
        SetState(letter.Kind);
        if (letter.Recipient != "")
            SetRecipient(letter.Recipient, letter.RecipientName);
        m_typing.Fill(letter.Text);
        SetPostcard(letter.ImageType, letter.ImageName);
        return true;
    }

    private static (string Currency, int Amount) ReadPrice()
    {
        var price = Config.Instance?.GetValue("mail_message_price", "") ?? "";
        if (price.Split(':') is [var currency, var digits] && int.TryParse(digits, NumberStyles.None, CultureInfo.InvariantCulture, out var amount))
            return (currency, amount);
        App.Log.Warning($"[MailScreen] mail_message_price is '{price}' instead of a currency and an amount; letters are free");
        return ("coins", 0);
    }
}
